/*
 * Keeps the switch, the volume and the sounds of a group. The switch and the volume are read from
 * the player's settings on first use and then cached in isOn and level. The setters update the
 * cache, store the value for groups that have a setting, and pass the resulting volume to the
 * mixer through ApplyVolume(). Switching a group off leaves its level untouched, so switching it
 * on again restores the old volume.
 */
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

constexpr float silentLevel = 0.0001f; // the lowest volume of a group

// Returns a copy, so changing the result saves nothing. Without a GameDataManager or its settings,
// the defaults of UserSettings are used.
static UserSettings CurrentSettings() {
    const GameDataManager* data = GameDataManager::instance;
    return data && data->userSettings ? *data->userSettings : UserSettings{};
}

// Stores a value in the player's settings. Only the groups "BGM" and "SFX" have settings of their own.
template <class T> static void StoreSetting(const std::string& groupId, T UserSettings::*musicSetting, T UserSettings::*soundSetting, T value) {
    const GameDataManager* data = GameDataManager::instance;
    if (!data || !data->userSettings) return;
    UserSettings& settings = *data->userSettings;
    if (groupId == "BGM") settings.*musicSetting = value;
    if (groupId == "SFX") settings.*soundSetting = value;
}

void BaseGroupMixer::Describe(Fields& fields) {
    fields("audioMixerGroup", audioMixerGroup)("volumeOfMusicMixer", volumeOfMusicMixer)("audioCollection", audioCollection)("parentGO", parentGO);
}

// ---- settings ----

bool BaseGroupMixer::IsOn() {
    // After the first call, the cached value counts, and changes made directly in the settings are
    // no longer noticed.
    if (!isOn) {
        const UserSettings settings = CurrentSettings();
        if (id == "BGM") isOn = settings.Music;
        else if (id == "SFX" || id == "AMBIENT") isOn = settings.Sound;
        else isOn = false;
    }
    return *isOn;
}

void BaseGroupMixer::SetIsOn(bool newIsOn) {
    isOn = newIsOn;
    StoreSetting(id, &UserSettings::Music, &UserSettings::Sound, newIsOn);
    OnToggleChanged(newIsOn);
    ApplyVolume(newIsOn ? Level() : silentLevel);
}

float BaseGroupMixer::Level() {
    if (!level) {
        const UserSettings settings = CurrentSettings();
        if (id == "BGM") level = settings.MusicLevel;
        else if (id == "SFX" || id == "AMBIENT") level = settings.SoundLevel;
        else level = 1;
    }
    return *level;
}

void BaseGroupMixer::SetLevel(float newLevel) {
    level = newLevel;
    StoreSetting(id, &UserSettings::MusicLevel, &UserSettings::SoundLevel, newLevel);
    OnVolumeChanged();
    // While the group is off, the new level is only remembered. If it is set to 0.3, the mixer
    // stays at silentLevel until SetIsOn(true) applies 0.3.
    if (IsOn()) ApplyVolume(newLevel);
}

void BaseGroupMixer::ApplyVolume(float volume) {
    AudioManager* manager = AudioManager::Instance();
    const bool canChangeVolume = manager && audioMixerGroup && !volumeOfMusicMixer.empty();
    // A level of 0 reaches the mixer as 0.0001, but the cached level stays 0.
    if (canChangeVolume) manager->SetMixerVolume(volumeOfMusicMixer, std::max(volume, silentLevel));
}

// ---- sounds ----

void BaseGroupMixer::Init() {
    // A group that already has sounds keeps them, and its mixer volume isn't applied again.
    if (!audioDataList.empty()) return;
    SetAudioCollection(audioCollection);
    ApplyVolume(IsOn() ? Level() : silentLevel);
}

void BaseGroupMixer::SetAudioCollection(const Asset<AudioCollection>& collection) {
    if (!collection || collection->audioEntities.empty()) return;
    // Data that was handed out earlier stays valid, because its holders share ownership.
    audioDataList.clear();
    for (const AudioData& data : collection->audioEntities) audioDataList.push_back(std::make_shared<AudioData>(data));
}

void BaseGroupMixer::SetSouceToThis(AudioSource& source) { source.output = audioMixerGroup; }

std::shared_ptr<const AudioData> BaseGroupMixer::GetAudioDataFor(SoundType type) const {
    // The first enabled entry wins; a disabled entry doesn't hide a later one of the same type.
    for (const auto& data : audioDataList)
        if (data->soundType == type && data->enableAudioData) return data;
    return nullptr;
}

std::shared_ptr<const AudioClip> BaseGroupMixer::LoadClip(const std::string& path) { return AssetFiles::Exists(path) ? LoadAsset<AudioClip>(path) : nullptr; }

} // namespace zento

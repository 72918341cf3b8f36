#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

constexpr float quietest = 0.0001f; // a level that is as good as off

static UserSettings CurrentSettings() {
    const GameDataManager* data = GameDataManager::instance;
    return data && data->userSettings ? *data->userSettings : UserSettings{};
}

// Where a group's value is kept for the next run; the other groups follow these.
template <class T> static void Keep(const std::string& id, T UserSettings::*music, T UserSettings::*sound, T value) {
    const GameDataManager* data = GameDataManager::instance;
    if (!data || !data->userSettings) return;
    if (id == "BGM") (*data->userSettings).*music = value;
    if (id == "SFX") (*data->userSettings).*sound = value;
}

void BaseGroupMixer::Describe(Fields& fields) {
    fields("audioMixerGroup", audioMixerGroup)("volumeOfMusicMixer", volumeOfMusicMixer)("audioCollection", audioCollection)("parentGO", parentGO);
}

bool BaseGroupMixer::IsOn() {
    if (!isOn) {
        const UserSettings settings = CurrentSettings();
        isOn = id == "BGM" ? settings.Music : (id == "SFX" || id == "AMBIENT") && settings.Sound;
    }
    return *isOn;
}

void BaseGroupMixer::SetIsOn(bool on) {
    isOn = on;
    Keep(id, &UserSettings::Music, &UserSettings::Sound, on);
    OnToggleChanged(on);
    WriteVolume(on ? Level() : quietest);
}

float BaseGroupMixer::Level() {
    if (!level) {
        const UserSettings settings = CurrentSettings();
        level = id == "BGM" ? settings.MusicLevel : id == "SFX" || id == "AMBIENT" ? settings.SoundLevel : 1;
    }
    return *level;
}

void BaseGroupMixer::SetLevel(float newLevel) {
    level = newLevel;
    Keep(id, &UserSettings::MusicLevel, &UserSettings::SoundLevel, newLevel);
    OnVolumeChanged();
    if (IsOn()) WriteVolume(newLevel);
}

void BaseGroupMixer::WriteVolume(float newLevel) {
    AudioManager* manager = AudioManager::Instance();
    if (manager && audioMixerGroup && !volumeOfMusicMixer.empty()) manager->SetMixerVolume(volumeOfMusicMixer, std::max(newLevel, quietest));
}

void BaseGroupMixer::Init() {
    if (!audioDataList.empty()) return;
    SetAudioCollection(audioCollection);
    WriteVolume(IsOn() ? Level() : quietest);
}

void BaseGroupMixer::SetAudioCollection(const Asset<AudioCollection>& collection) {
    if (!collection || collection->audioEntities.empty()) return;
    audioDataList.clear();
    for (const AudioData& data : collection->audioEntities) audioDataList.push_back(std::make_shared<AudioData>(data));
}

void BaseGroupMixer::SetSouceToThis(AudioSource& source) { source.output = audioMixerGroup; }

std::shared_ptr<const AudioData> BaseGroupMixer::GetAudioDataFor(SoundType type) const {
    for (const auto& data : audioDataList)
        if (data->soundType == type && data->enableAudioData) return data;
    return nullptr;
}

std::shared_ptr<const AudioClip> BaseGroupMixer::LoadClip(const std::string& path) { return AssetFiles::Exists(path) ? LoadAsset<AudioClip>(path) : nullptr; }

} // namespace zento

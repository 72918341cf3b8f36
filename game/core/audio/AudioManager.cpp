#include "game/core/audio/AudioManager.h"

#include "engine/audio/Audio.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/audio/SoundEffectBGM.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<AudioManager> audioManager("AudioManager");

static void LeaveMenus() {
    if (MenuSounds* sounds = MenuSounds::instance) sounds->ClearCurrentScreen();
}

void AudioManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mixer", mixer)("MainMenuSnapShot", MainMenuSnapShot)("InGameSnapShot", InGameSnapShot)("OnGameIntroSnapShot", OnGameIntroSnapShot);
    fields("OngamePauseSnapShot", OngamePauseSnapShot)("OnGameFinishSnapShot", OnGameFinishSnapShot);
    fields("filterMixer", filterMixer)("filterSnapshots", filterSnapshots)("filterThreshold", filterThreshold);
    fields("masterGrp", masterGrp)("bgmGrp", bgmGrp)("sfxGrp", sfxGrp)("ambientGrp", ambientGrp);
    fields("loadAudiosOnStart", loadAudiosOnStart)("poolSize", poolSize);
}

void AudioManager::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    object.name = "AudioManager";
    MenuSounds::instance = &object.Add<MenuSounds>();
}

void AudioManager::FirstFrame() {
    Audio::configurationChanged.Add(this, &AudioManager::OnAudioConfigurationChanged);
    if (loadAudiosOnStart) InitAudioData();
}

// The player has one switch for all but music. The world's sounds run on unheard: whether they run is for a race's pause to say.
static void SetWorldIsHeard(const AmbientGroupMixer& world, bool isHeard) {
    if (const auto& group = world.GetAudioMixerGroup()) group->volume = isHeard ? 0 : silentDecibels;
}

void AudioManager::InitAudioData() {
    cacheAudios.clear();
    audioPool.clear();
    for (int i = 0; i < poolSize; ++i) audioPool.push_back(CreateNewAudioSource());
    bgmGrp.Init();
    sfxGrp.Init();
    ambientGrp.Init();
    SetWorldIsHeard(ambientGrp, sfxGrp.IsOn());
}

SoundEffect* AudioManager::CreateNewAudioSource() {
    SceneObject& made = World::CreateObject("TempAudio", &object);
    made.name += std::to_string(made.InstanceId());
    SoundEffect& effect = made.Add<SoundEffect>();
    effect.SetAudioSource(&made.Add<AudioSource>());
    return &effect;
}

void AudioManager::ReleaseClip(const AssetHandle<AudioClip>& clip) {
    if (AddressableManager* content = AddressableManager::Instance()) content->Release(clip);
    else clip.Release();
}

// ---- switches and levels ----

BaseGroupMixer& AudioManager::GroupOf(AudioComponentSettingType type) {
    switch (type) {
    case AudioComponentSettingType::Bgm: return bgmGrp;
    case AudioComponentSettingType::Sfx: return sfxGrp;
    case AudioComponentSettingType::Ambient: return ambientGrp;
    default: return masterGrp;
    }
}

void AudioManager::SetVolumeIsOn(AudioComponentSettingType type, bool isOn) {
    GroupOf(type).SetIsOn(isOn);
    if (type == AudioComponentSettingType::Sfx) SetWorldIsHeard(ambientGrp, isOn);
}
bool AudioManager::GetVolumeIsOn(AudioComponentSettingType type) { return GroupOf(type).IsOn(); }
void AudioManager::SetVolumeLevelSetting(AudioComponentSettingType type, float level) { GroupOf(type).SetLevel(level); }
float AudioManager::GetVolumeLevelSetting(AudioComponentSettingType type) { return GroupOf(type).Level(); }

void AudioManager::SetMixerVolume(const std::string& volumeName, float level) {
    if (const auto loaded = AudioMixer::Load(mixer)) loaded->SetVolume(volumeName, GainToDecibels(level));
}

// ---- phases of the game ----

void AudioManager::JustStopSounds() {
    LeaveMenus();
    introduction.Stop();
    bgmGrp.Stop();
    ambientGrp.StopAllSFX();
}

void AudioManager::PlayOnMainMenuSounds(SoundType type) {
    JustStopSounds();
    ambientGrp.SetMainMenuCollection();
    bgmGrp.PlayBGM(BgmPlayOrder::Random, false, type);
    BlendMainmenuSnapshots(3);
}

void AudioManager::PlayOnGameIntroSounds() {
    BlendOnGameIntroSnapShots(0.5f);
    LeaveMenus();
    ambientGrp.StopAllSFX();
    ambientGrp.SetInGameCollection(); // at once: the track may be there before the menu's music has ended
    introduction.Stop();
    introduction = StartRoutine(StopSoundsOfMenu());
}

Routine AudioManager::StopSoundsOfMenu() {
    co_await RealSeconds(0.5f);
    bgmGrp.Stop();
}

void AudioManager::PlayOnInGameSounds(SoundType type) {
    introduction.Stop();
    bgmGrp.Stop();
    bgmGrp.PlayBGM(BgmPlayOrder::Random, true, type);
    BlendInGameSnapshots(1.5f);
}

void AudioManager::PlayOnGamePauseSounds(bool isPause) {
    if (isPause) {
        ambientGrp.PauseAllSFX();
        BlendOnGamePauseSnapshots(0.5f);
    } else {
        ambientGrp.ResumeAllSFX();
        BlendInGameSnapshots(0.25f);
    }
}

void AudioManager::PlayOnGameFinishSounds() {
    ambientGrp.StopAllSFX();
    BlendGameFinishSnapshots(1.5f);
}

void AudioManager::MoveTo(const std::string& snapshot, float blendDuration) {
    const auto loaded = snapshot.empty() ? nullptr : AudioMixer::Load(mixer);
    if (loaded) loaded->TransitionTo(snapshot, blendDuration);
}

void AudioManager::BlendMainmenuSnapshots(float blendDuration) { MoveTo(MainMenuSnapShot, blendDuration); }
void AudioManager::BlendInGameSnapshots(float blendDuration) { MoveTo(InGameSnapShot, blendDuration); }
void AudioManager::BlendOnGameIntroSnapShots(float blendDuration) { MoveTo(OnGameIntroSnapShot, blendDuration); }
void AudioManager::BlendGameFinishSnapshots(float blendDuration) { MoveTo(OnGameFinishSnapShot, blendDuration); }
void AudioManager::BlendOnGamePauseSnapshots(float blendDuration) { MoveTo(OngamePauseSnapShot, blendDuration); }

void AudioManager::BlendSnapshots(float playerHealth) {
    const auto loaded = filterSnapshots.size() == 2 ? AudioMixer::Load(filterMixer) : nullptr;
    if (!loaded) return;
    const float health = std::max(playerHealth, 0.0f), damage = std::max(filterThreshold - playerHealth, 0.0f);
    loaded->Blend({{filterSnapshots[0], health}, {filterSnapshots[1], damage}}, 0.2f);
}

// ---- what is heard ----

std::shared_ptr<const AudioClip> AudioManager::CurrentMusicClip() const {
    const SoundEffectBGM* player = bgmGrp.soundEffect();
    return player ? player->audioSource->clip.value : nullptr;
}

bool AudioManager::IsMusicPlaying() const {
    const SoundEffectBGM* player = bgmGrp.soundEffect();
    return player && player->audioSource->IsPlaying();
}

void AudioManager::OnAudioConfigurationChanged(bool deviceWasChanged) {
    if (deviceWasChanged) {
        Audio::Configuration configuration = Audio::CurrentConfiguration();
        configuration.bufferSize = 256;
        Audio::Reset(configuration);
        return;
    }
    bgmGrp.Pause();
    PlayOnGamePauseSounds(true);
    StartRoutine(ResumeAfterChange());
}

Routine AudioManager::ResumeAfterChange() {
    co_await RealSeconds(0.2f);
    const GameDataManager* data = GameDataManager::instance;
    const UserSettings settings = data && data->userSettings ? *data->userSettings : UserSettings{};
    if (settings.Music) bgmGrp.Resume();
    if (settings.Sound) PlayOnGamePauseSounds(false);
}

// A button and what it does may both ask for a click, which is one clip at many pitches: it is heard once.
void PlaySfx(SoundType type) {
    static int frame;
    static std::vector<const AudioClip*> begun; // in this frame
    AudioManager* audio = AudioManager::Instance();
    const auto data = audio ? audio->sfxGrp.GetAudioDataFor(type) : nullptr;
    if (!data) return;
    if (frame != Time::FrameCount()) begun.clear();
    frame = Time::FrameCount();
    const AudioClip* clip = data->audioClip.value.get();
    if (clip && std::ranges::find(begun, clip) != begun.end()) return;
    begun.push_back(clip);
    audio->sfxGrp.PlaySFX(data, true);
}

} // namespace zento

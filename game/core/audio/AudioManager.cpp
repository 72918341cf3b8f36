/*
 * Runs the game's sound from one place: it owns the volume groups and a pool of sound effects, and
 * switches music, ambient sounds and mixer snapshots together when the game moves between menu,
 * intro, race, pause and finish. Settings reach a group through FindGroup. The music of the menu
 * stops with a delay, in a routine that later phases must cancel before they start their own
 * music. PlaySfx is the way in for sounds of the user interface.
 */
#include "game/core/audio/AudioManager.h"

#include "engine/audio/Audio.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/audio/SoundEffectBGM.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<AudioManager> audioManager("AudioManager");

void AudioManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mixer", mixer)("MainMenuSnapShot", MainMenuSnapShot)("InGameSnapShot", InGameSnapShot)("OnGameIntroSnapShot", OnGameIntroSnapShot);
    fields("OngamePauseSnapShot", OngamePauseSnapShot)("OnGameFinishSnapShot", OnGameFinishSnapShot);
    fields("filterMixer", filterMixer)("filterSnapshots", filterSnapshots)("filterThreshold", filterThreshold);
    fields("masterGrp", masterGrp)("bgmGrp", bgmGrp)("sfxGrp", sfxGrp)("ambientGrp", ambientGrp);
    fields("loadAudiosOnStart", loadAudiosOnStart)("poolSize", poolSize);
}

void AudioManager::Created() {
    // A second manager stops here, so MenuSounds::instance keeps pointing to the first manager's
    // component.
    if (!RegisterSingleton(*this, instance)) return;
    object.name = "AudioManager";
    MenuSounds::instance = &object.Add<MenuSounds>();
}

void AudioManager::FirstFrame() {
    Audio::configurationChanged.Add(this, &AudioManager::OnAudioConfigurationChanged);
    if (loadAudiosOnStart) InitAudioData();
}

// In the settings, one switch turns off all sounds except the music. The ambient sounds then keep playing at zero volume, because only the pause of a race may
// pause them.
static void SetAmbientSoundsAudible(const AmbientGroupMixer& ambientGroup, bool isAudible) {
    const auto& mixerGroup = ambientGroup.GetAudioMixerGroup();
    // The volume is in decibels, so 0 means unchanged loudness, not silence.
    if (mixerGroup) mixerGroup->volume = isAudible ? 0 : silentDecibels;
}

void AudioManager::InitAudioData() {
    cacheAudios.clear();
    audioPool.clear();
    for (int i = 0; i < poolSize; ++i) audioPool.push_back(CreateNewAudioSource());
    bgmGrp.Init();
    sfxGrp.Init();
    ambientGrp.Init();
    // The switch for sound effects also governs the ambient sounds, so apply it once both groups
    // are initialized.
    SetAmbientSoundsAudible(ambientGrp, sfxGrp.IsOn());
}

SoundEffect* AudioManager::CreateNewAudioSource() {
    SceneObject& effectObject = World::CreateObject("TempAudio", &object);
    effectObject.name += std::to_string(effectObject.InstanceId());
    SoundEffect& effect = effectObject.Add<SoundEffect>();
    effect.SetAudioSource(&effectObject.Add<AudioSource>());
    return &effect;
}

void AudioManager::ReleaseClip(const AssetHandle<AudioClip>& clip) {
    // If the content manager is already gone, the handle is released directly, so that it isn't
    // held any longer.
    if (AddressableManager* content = AddressableManager::Instance()) content->Release(clip);
    else clip.Release();
}

// ---- settings ----

BaseGroupMixer& AudioManager::FindGroup(AudioComponentSettingType type) {
    switch (type) {
    case AudioComponentSettingType::Bgm: return bgmGrp;
    case AudioComponentSettingType::Sfx: return sfxGrp;
    case AudioComponentSettingType::Ambient: return ambientGrp;
    // Master and any unknown number end up here, so the callers get a group in every case.
    default: return masterGrp;
    }
}

void AudioManager::SetVolumeIsOn(AudioComponentSettingType type, bool isOn) {
    FindGroup(type).SetIsOn(isOn);
    if (type == AudioComponentSettingType::Sfx) SetAmbientSoundsAudible(ambientGrp, isOn);
}
bool AudioManager::GetVolumeIsOn(AudioComponentSettingType type) { return FindGroup(type).IsOn(); }
void AudioManager::SetVolumeLevelSetting(AudioComponentSettingType type, float level) { FindGroup(type).SetLevel(level); }
float AudioManager::GetVolumeLevelSetting(AudioComponentSettingType type) { return FindGroup(type).Level(); }

void AudioManager::SetMixerVolume(const std::string& volumeName, float level) {
    const auto mainMixer = AudioMixer::Load(mixer);
    // The level is a linear gain: 1 becomes 0 dB and 0.1 becomes -20 dB.
    if (mainMixer) mainMixer->SetVolume(volumeName, GainToDecibels(level));
}

// ---- phases of the game ----

static void ResetMenuSounds() {
    if (MenuSounds* menuSounds = MenuSounds::instance) menuSounds->ResetCurrentSounds();
}

void AudioManager::JustStopSounds() {
    ResetMenuSounds();
    // Cancel the delayed stop of the menu music; otherwise it could silence music that starts
    // within the next half second.
    stoppingMenuMusic.Stop();
    bgmGrp.Stop();
    ambientGrp.StopAllSFX();
}

void AudioManager::PlayOnMainMenuSounds(SoundType type) {
    JustStopSounds();
    // This releases downloaded clips, so the sounds that may use them have to be stopped before.
    ambientGrp.SetMainMenuCollection();
    bgmGrp.PlayBGM(BgmPlayOrder::Random, false, type);
    BlendMainmenuSnapshots(3);
}

void AudioManager::PlayOnGameIntroSounds() {
    BlendOnGameIntroSnapShots(0.5f);
    ResetMenuSounds();
    ambientGrp.StopAllSFX();
    ambientGrp.SetInGameCollection(); // don't wait for the end of the music, because the race may be loaded earlier
    stoppingMenuMusic.Stop();
    // Keep the routine, so that the next phase can cancel it if the race is ready within the half
    // second.
    stoppingMenuMusic = StartRoutine(StopMenuMusicSoon());
}

Routine AudioManager::StopMenuMusicSoon() {
    co_await RealSeconds(0.5f);
    bgmGrp.Stop();
}

void AudioManager::PlayOnInGameSounds(SoundType type) {
    stoppingMenuMusic.Stop();
    bgmGrp.Stop();
    bgmGrp.PlayBGM(BgmPlayOrder::Random, true, type);
    BlendInGameSnapshots(1.5f);
}

// The music isn't paused here; it plays on under the pause snapshot. OnAudioConfigurationChanged
// therefore pauses it separately.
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

// ---- snapshots of the mixers ----

void AudioManager::BlendTo(const std::string& snapshot, float blendDuration) {
    // An empty name means that no snapshot is set for this phase; the mixer then stays as it is.
    const auto mainMixer = snapshot.empty() ? nullptr : AudioMixer::Load(mixer);
    if (mainMixer) mainMixer->TransitionTo(snapshot, blendDuration);
}

void AudioManager::BlendMainmenuSnapshots(float blendDuration) { BlendTo(MainMenuSnapShot, blendDuration); }
void AudioManager::BlendInGameSnapshots(float blendDuration) { BlendTo(InGameSnapShot, blendDuration); }
void AudioManager::BlendOnGameIntroSnapShots(float blendDuration) { BlendTo(OnGameIntroSnapShot, blendDuration); }
void AudioManager::BlendGameFinishSnapshots(float blendDuration) { BlendTo(OnGameFinishSnapShot, blendDuration); }
void AudioManager::BlendOnGamePauseSnapshots(float blendDuration) { BlendTo(OngamePauseSnapShot, blendDuration); }

void AudioManager::BlendSnapshots(float playerHealth) {
    const bool hasFilter = filterSnapshots.size() == 2;
    const auto filter = hasFilter ? AudioMixer::Load(filterMixer) : nullptr;
    if (!filter) return;
    const float clearWeight = std::max(playerHealth, 0.0f);
    // The muffled snapshot joins in only below the threshold. With a threshold of 50, a health of
    // 80 gives the weights 80 and 0, and a health of 20 gives 20 and 30.
    const float muffledWeight = std::max(filterThreshold - playerHealth, 0.0f);
    filter->Blend({{filterSnapshots[0], clearWeight}, {filterSnapshots[1], muffledWeight}}, 0.2f);
}

// ---- state of the music ----

std::shared_ptr<const AudioClip> AudioManager::CurrentMusicClip() const {
    const SoundEffectBGM* musicPlayer = bgmGrp.soundEffect();
    return musicPlayer ? musicPlayer->audioSource->clip.value : nullptr;
}

bool AudioManager::IsMusicPlaying() const {
    const SoundEffectBGM* musicPlayer = bgmGrp.soundEffect();
    return musicPlayer && musicPlayer->audioSource->IsPlaying();
}

// ---- changes of the audio device ----

void AudioManager::OnAudioConfigurationChanged(bool deviceWasChanged) {
    // A new device is only given the buffer size here; pausing and resuming belongs to a
    // notification without a device change.
    if (deviceWasChanged) {
        Audio::Configuration configuration = Audio::CurrentConfiguration();
        configuration.bufferSize = 256;
        Audio::Reset(configuration);
        return;
    }
    bgmGrp.Pause();
    PlayOnGamePauseSounds(true);
    StartRoutine(ResumeAfterConfigurationChange());
}

Routine AudioManager::ResumeAfterConfigurationChange() {
    co_await RealSeconds(0.2f);
    const GameDataManager* data = GameDataManager::instance;
    // If no settings are loaded, the defaults apply, in which music and sound are on, so the game
    // doesn't stay silent.
    const UserSettings settings = data && data->userSettings ? *data->userSettings : UserSettings{};
    if (settings.Music) bgmGrp.Resume();
    if (settings.Sound) PlayOnGamePauseSounds(false);
}

// ---- sounds of the user interface ----

void PlaySfx(SoundType type) {
    AudioManager* audio = AudioManager::Instance();
    const auto data = audio ? audio->sfxGrp.GetAudioDataFor(type) : nullptr;
    if (!data) return;

    // Play each clip only once per frame. A button and the action that it starts may both request a click, and all clicks use the same clip.
    static int lastFrame;
    static std::vector<const AudioClip*> clipsOfLastFrame;
    // The list covers one frame only, so the first request in a new frame empties it.
    if (lastFrame != Time::FrameCount()) clipsOfLastFrame.clear();
    lastFrame = Time::FrameCount();
    const AudioClip* clip = data->audioClip.value.get();
    // A sound without a built-in clip has a null pointer here and is never held back, because two
    // such sounds can't be told apart.
    const bool wasPlayed = clip && std::ranges::find(clipsOfLastFrame, clip) != clipsOfLastFrame.end();
    if (wasPlayed) return;
    clipsOfLastFrame.push_back(clip);
    audio->sfxGrp.PlaySFX(data, true);
}

} // namespace zento

#pragma once
#include "game/core/audio/AmbientGroupMixer.h"
#include "game/core/audio/BGMGroupMixer.h"
#include "game/core/audio/SFXGroupMixer.h"
#include "game/core/content/AddressableManager.h"

#include <deque>
#include <map>

namespace zento {

enum class AudioComponentSettingType : int { Master = 0, Bgm = 1, Sfx = 2, Ambient = 3 };
std::span<const EnumName> NamesOf(AudioComponentSettingType);

// All sound of the game: its groups, the shared sources, and the mixer's snapshot for each phase.
class AudioManager : public Component {
public:
    static inline Ref<AudioManager> instance;
    static AudioManager* Instance() { return instance; }

    BaseGroupMixer masterGrp{"MASTER"};
    BGMGroupMixer bgmGrp;
    SFXGroupMixer sfxGrp;
    AmbientGroupMixer ambientGrp;
    std::deque<Ref<SoundEffect>> audioPool;                  // idle ones
    std::map<SoundType, AssetHandle<AudioClip>> cacheAudios; // downloaded, until the next collection
    static void ReleaseClip(const AssetHandle<AudioClip>& clip);

    void SetVolumeIsOn(AudioComponentSettingType type, bool isOn);
    bool GetVolumeIsOn(AudioComponentSettingType type);
    void SetVolumeLevelSetting(AudioComponentSettingType type, float level);
    float GetVolumeLevelSetting(AudioComponentSettingType type);

    SoundEffect* CreateNewAudioSource();
    void InitAudioData();

    // ---- phases of the game ----
    void JustStopSounds();
    void PlayOnMainMenuSounds(SoundType type);
    void PlayOnGameIntroSounds();
    void PlayOnInGameSounds(SoundType type);
    void PlayOnGamePauseSounds(bool isPause);
    void PlayOnGameFinishSounds();
    void BlendMainmenuSnapshots(float blendDuration);
    void BlendInGameSnapshots(float blendDuration);
    void BlendOnGameIntroSnapShots(float blendDuration);
    void BlendGameFinishSnapshots(float blendDuration);
    void BlendOnGamePauseSnapshots(float blendDuration);
    void BlendSnapshots(float playerHealth);                         // of the filter
    void SetMixerVolume(const std::string& volumeName, float level); // 0 to 1
    void SaveAllPrefs() {}                                           // switches and levels are saved with the player's settings

    std::shared_ptr<const AudioClip> CurrentMusicClip() const;
    bool IsMusicPlaying() const;
    float MusicVolume() { return bgmGrp.Level(); }
    float SoundVolume() { return sfxGrp.Level(); }
    bool IsMusicOn() { return bgmGrp.IsOn(); }
    bool IsSoundOn() { return sfxGrp.IsOn(); }
    bool IsMasterMute() { return !masterGrp.IsOn(); }
    BGMGroupMixer& GetBGM() { return bgmGrp; }
    SFXGroupMixer& GetSfx() { return sfxGrp; }
    AmbientGroupMixer& GetAmbient() { return ambientGrp; }

    void OnAudioConfigurationChanged(bool deviceWasChanged);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;

private:
    BaseGroupMixer& GroupOf(AudioComponentSettingType type);
    void MoveTo(const std::string& snapshot, float blendDuration);
    Routine StopSoundsOfMenu();
    Routine ResumeAfterChange();
    RoutineHandle introduction;     // to a race: the menu's sounds end in a moment
    std::string mixer, filterMixer; // assets
    std::string MainMenuSnapShot, InGameSnapShot, OnGameIntroSnapShot, OngamePauseSnapShot, OnGameFinishSnapShot;
    std::vector<std::string> filterSnapshots;
    float filterThreshold = 50; // what the two weights of the filter add up to
    bool loadAudiosOnStart = true;
    int poolSize = 3;
};

// Plays an effect of the interface, if there is an audio manager.
void PlaySfx(SoundType type);

} // namespace zento

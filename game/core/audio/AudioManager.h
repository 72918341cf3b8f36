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

// Plays all music and sounds. To play a sound of the user interface, call PlaySfx(). For a sound of the world, use ambientGrp.
//
// The sounds belong to groups, which share the audio sources in audioPool. For each phase of the game, the mixer has a snapshot with the volumes of the
// groups. This class blends from one snapshot to the next.
class AudioManager : public Component {
public:
    static inline Ref<AudioManager> instance;
    static AudioManager* Instance() { return instance; }

    BaseGroupMixer masterGrp{"MASTER"};
    BGMGroupMixer bgmGrp;         // music
    SFXGroupMixer sfxGrp;         // sounds of the user interface
    AmbientGroupMixer ambientGrp; // sounds of the world

    std::deque<Ref<SoundEffect>> audioPool;                  // idle sound effects
    std::map<SoundType, AssetHandle<AudioClip>> cacheAudios; // downloaded clips; released when ambientGrp switches its collection
    static void ReleaseClip(const AssetHandle<AudioClip>& clip);

    void SetVolumeIsOn(AudioComponentSettingType type, bool isOn);
    bool GetVolumeIsOn(AudioComponentSettingType type);
    void SetVolumeLevelSetting(AudioComponentSettingType type, float level);
    float GetVolumeLevelSetting(AudioComponentSettingType type);

    SoundEffect* CreateNewAudioSource();
    void InitAudioData();

    // ---- phases of the game ----
    void JustStopSounds();
    void PlayOnMainMenuSounds(SoundType type); // `type` selects the music
    void PlayOnGameIntroSounds();              // call this when a race starts to load
    void PlayOnInGameSounds(SoundType type);
    void PlayOnGamePauseSounds(bool isPause);
    void PlayOnGameFinishSounds();
    void BlendMainmenuSnapshots(float blendDuration);
    void BlendInGameSnapshots(float blendDuration);
    void BlendOnGameIntroSnapShots(float blendDuration);
    void BlendGameFinishSnapshots(float blendDuration);
    void BlendOnGamePauseSnapshots(float blendDuration);
    void BlendSnapshots(float playerHealth);                         // muffles the sound while the player's health is low
    void SetMixerVolume(const std::string& volumeName, float level); // `level` is from 0 to 1
    void SaveAllPrefs() {}                                           // does nothing: GameDataManager saves the settings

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
    BaseGroupMixer& FindGroup(AudioComponentSettingType type);
    void BlendTo(const std::string& snapshot, float blendDuration);
    Routine StopMenuMusicSoon();
    Routine ResumeAfterConfigurationChange();
    RoutineHandle stoppingMenuMusic; // runs StopMenuMusicSoon()

    std::string mixer;       // path of the main mixer
    std::string filterMixer; // path of a second mixer, which muffles the sound
    std::string MainMenuSnapShot, InGameSnapShot, OnGameIntroSnapShot, OngamePauseSnapShot, OnGameFinishSnapShot; // snapshots of the main mixer
    std::vector<std::string> filterSnapshots; // snapshots of filterMixer: clear, then muffled
    float filterThreshold = 50;               // the sound is muffled if the player's health is below this value
    bool loadAudiosOnStart = true;
    int poolSize = 3;
};

// Plays a sound of the user interface. If several calls in the same frame use the same clip, it is only played once.
void PlaySfx(SoundType type);

} // namespace zento

#pragma once
#include "engine/time/Tween.h"
#include "game/core/audio/BaseGroupMixer.h"

namespace zento {

class SoundEffect;
class SoundEffectBGM;

enum class BgmPlayOrder : int { Random = 0, InOrder = 1, Reverse = 2 };

// Plays the music. There is a list of tracks for each part of the game. After a track, the next one starts.
class BGMGroupMixer : public BaseGroupMixer {
public:
    BGMGroupMixer() : BaseGroupMixer("BGM") {}
    void Init() override;
    void OnToggleChanged(bool isOn) override;
    // Starts the list of tracks for races if isGamePlayBGM is true, otherwise the list for this sound type.
    void PlayBGM(BgmPlayOrder playOrder, bool isGamePlayBGM, SoundType sound_type);
    // Fades the sound out and then calls onFaded. If it isn't playing, calls onFaded immediately. Doesn't call onFaded if the music is stopped or changed
    // during the fade. `seconds` is the duration of a fade from full volume.
    void FadeOut(SoundEffect* sound, float seconds, Action onFaded);
    void Stop();
    void Pause();
    void Resume();
    SoundEffectBGM* soundEffect() const { return musicPlayer; }
    void Describe(Fields& fields) override;
    std::shared_ptr<const AudioData> GetAudioClip(SoundType type); // moves on to the next track and returns it; returns null if there are no tracks

private:
    using Tracks = std::vector<std::shared_ptr<AudioData>>;
    const Tracks& TracksFor(SoundType type) const;
    int NextTrackIndex(int trackCount) const;
    void PlayNextTrack(SoundType type);

    Ref<SoundEffectBGM> musicPlayer;
    Tween fade;
    TransitionMode transitionMode = TransitionMode::None; // this value and the next two are copied into each track
    float transitionDelay = 0, fadeDuration = 0;          // seconds
    int nextClip = 0;                                     // index of the current track; -1 before the first track
    Tracks audioNonGamingList, audioInGamingList, audioIngarageList, audioInLoginScreenList;
    bool isGamePlayBGM = false; // true while the tracks for races are playing
    BgmPlayOrder playOrder = BgmPlayOrder::InOrder;
};

} // namespace zento

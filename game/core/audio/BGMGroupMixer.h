#pragma once
#include "engine/time/Tween.h"
#include "game/core/audio/BaseGroupMixer.h"

namespace zento {

class SoundEffect;
class SoundEffectBGM;

enum class BgmPlayOrder : int { Random = 0, InOrder = 1, Reverse = 2 };

// Music: endless lists of tracks.
class BGMGroupMixer : public BaseGroupMixer {
public:
    BGMGroupMixer() : BaseGroupMixer("BGM") {}
    void Init() override;
    void OnToggleChanged(bool isOn) override;
    void PlayBGM(BgmPlayOrder playOrder, bool isGamePlayBGM, SoundType sound_type);
    // Fades `playing` out, and then runs the action, unless the music is stopped or other music starts meanwhile.
    // `seconds`: from full volume; at once when nothing is heard.
    void FadeOut(SoundEffect* playing, float seconds, Action then);
    void Stop();
    void Pause();
    void Resume();
    SoundEffectBGM* soundEffect() const { return player; }
    void Describe(Fields& fields) override;
    std::shared_ptr<const AudioData> GetAudioClip(SoundType type); // the next one of the type's list; none when that is empty

private:
    using Tracks = std::vector<std::shared_ptr<AudioData>>;
    void PlayNext(SoundType type);

    Ref<SoundEffectBGM> player;
    Tween fade;
    TransitionMode transitionMode = TransitionMode::None;
    float transitionDelay = 0, fadeDuration = 0; // seconds, copied into each track
    int nextClip = 0;
    Tracks audioNonGamingList, audioInGamingList, audioIngarageList, audioInLoginScreenList;
    bool isGamePlayBGM = false;
    BgmPlayOrder playOrder = BgmPlayOrder::InOrder;
};

} // namespace zento

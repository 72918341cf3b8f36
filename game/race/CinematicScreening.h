#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

#include <array>

namespace zento {

enum class ScreenPos : int { CLOSE = 0, MID = 1, OPEN = 2, HIDE = 3 };

// The bars above and below the picture of a race, with the countdown, the skip button and the story's dialogue.
class CinematicScreening : public Component {
public:
    float moveDuration = 1;                         // s that the bars take
    float midPos = 410, closePos = 0, openPos = 650;
    ScreenPos currentPos = ScreenPos::CLOSE;        // asked for last
    bool currentPosReached = false;
    bool skipIntro = false;                         // the player asked for it
    bool storyEnded = true;                         // no dialogue is running

    void ChangeScreenPos(ScreenPos position);
    void EnableSkipButton(bool isShown);
    void SkipIntro();
    void PlayCountdownAnimationScale(int step);     // 0 three, 1 two, 2 one, 3 GO
    void ShowCountdown(int step, bool isShown);
    bool IsCountdownShown(int step) const;
    void ShowStory(int storyType, Action action);   // 0 before the race, 1 after it

    void Describe(Fields& fields) override;
    void FirstFrame() override;

private:
};

} // namespace zento

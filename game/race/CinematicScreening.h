#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiRect.h"
#include "game/Game.h"

#include <array>

namespace zento {

enum class ScreenPos : int { CLOSE = 0, MID = 1, OPEN = 2, HIDE = 3 };

// The bars above and below the picture of a race, with the countdown, the skip button and the story's dialogue.
class CinematicScreening : public Component {
public:
    float moveDuration = 1; // s that the bars take
    float midPos = 410, closePos = 0, openPos = 650;
    ScreenPos currentPos = ScreenPos::CLOSE; // asked for last
    bool currentPosReached = false;
    bool skipIntro = false; // the player asked for it
    bool storyEnded = true; // no dialogue is running

    void ChangeScreenPos(ScreenPos position);
    void EnableSkipButton(bool isShown);
    void SkipIntro();
    void PlayCountdownAnimationScale(int step); // 0 three, 1 two, 2 one, 3 GO
    void ShowCountdown(int step, bool isShown);
    bool IsCountdownShown(int step) const;
    void ShowStory(int storyType, Action action); // 0 before the race, 1 after it

    void Describe(Fields& fields) override;
    void FirstFrame() override;

private:
    struct Layer { // of a countdown picture: width and height as it comes, stands and goes
        Ref<Picture> picture;
        std::array<Vector2, 3> sizes;
        void Describe(Fields& fields) { fields("picture", picture)("sizes", sizes); }
    };
    struct Countdown {
        Ref<SceneObject> shown;
        Layer outline, filled;
        void Describe(Fields& fields) { fields("shown", shown)("outline", outline)("filled", filled); }
    };
    void MoveBars(float newOffset, ScreenPos position);
    void PlaceBars(); // at once
    float OffsetOnScreen() const;
    Routine OpenStory(std::string line, Action action); // once the race is seen
    void CloseStory(Action action);

    Ref<UiRect> topPanel, bottomPanel, skipButton;
    float offset = openPos; // where the bars are, or are going
    float inPos = -111;     // of the skip button
    std::array<Countdown, 4> countdowns;
    bool isGarage = false;
    RoutineHandle reaching;

    Ref<SceneObject> storyPanel;
    Ref<UiRect> storyTextField, storyCharField;
    Ref<Button> storyNextButton;
    Ref<Picture> storyCharacter;
    Ref<Label> storyNameText, storyDialogueText, storyTapAnywhereText;
    Sequence storyCharIn;
};

} // namespace zento

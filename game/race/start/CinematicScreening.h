#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiRect.h"
#include "game/Game.h"

#include <array>

namespace zento {

enum class ScreenPos : int {
    CLOSE = 0, // the bars cover the whole screen
    MID = 1,   // one bar covers the top of the screen, and the other one covers the bottom
    OPEN = 2,  // the bars are outside the screen
    HIDE = 3,  // the bars are switched off, and stay off
};

// The two black bars that give a race the look of a film. They close and open between scenes, for example during a recovery. This component also
// shows the countdown, the button that skips the intro, and the dialogues of story levels.
class CinematicScreening : public Component {
public:
    // Steps of the countdown: 0 shows "3", 1 shows "2", 2 shows "1", and 3 shows "GO".
    static constexpr int countdownStepCount = 4, goStep = 3;
    // Values of `storyType`, which tells when a dialogue takes place.
    static constexpr int beforeRace = 0, afterRace = 1;

    float moveDuration = 1; // seconds that the bars take to move
    // Distance of each bar from the middle of the screen in UI units. A positive closePos moves each closed bar past the middle.
    float midPos = 410, closePos = 0, openPos = 650;
    ScreenPos currentPos = ScreenPos::CLOSE; // where the bars are, or where they are moving to
    bool currentPosReached = false;          // false while the bars are moving
    bool skipIntro = false;                  // true if the intro must end now
    bool storyEnded = true;                  // false while a dialogue is open

    void ChangeScreenPos(ScreenPos position);
    void EnableSkipButton(bool isShown); // multiplayer races have no skip button
    void SkipIntro();
    void PlayCountdownAnimationScale(int step);
    void SetCountdownStepVisible(int step, bool isVisible);
    bool IsCountdownStepVisible(int step) const;
    // Opens the dialogue of the story level. After the race, `action` runs when the player has closed it, or at once if there is no dialogue.
    // Before the race, `action` is ignored.
    void ShowStory(int storyType, Action action);

    void Describe(Fields& fields) override;
    void FirstFrame() override;

private:
    struct CountdownPicture {
        Ref<Picture> picture;
        std::array<Vector2, 3> sizes; // when the picture appears, after its fast start, and at the end of the animation
        void Describe(Fields& fields) { fields("picture", picture)("sizes", sizes); }
    };
    struct CountdownStep {
        Ref<SceneObject> shown; // the object that contains both pictures
        CountdownPicture outline, filled;
        void Describe(Fields& fields) { fields("shown", shown)("outline", outline)("filled", filled); }
    };
    void MoveBars(float newOffset, ScreenPos position);
    void PlaceBars(); // puts the bars at their offset without an animation
    float OffsetForScreenHeight() const;
    Routine OpenStory(std::string line, Action action);
    void EnableStoryNextButton(const Action& action);
    void CloseStory(Action action);

    Ref<UiRect> topPanel, bottomPanel, skipButton;
    float offset = openPos; // distance of the bars from the middle of the screen, or the distance that they are moving to
    float inPos = -111;     // x position of the skip button while it is visible
    std::array<CountdownStep, countdownStepCount> countdowns;
    bool isGarage = false;      // true in the garage, where there is no skip button
    RoutineHandle barMoveTimer; // sets currentPosReached when the bars have arrived

    // The dialogue: a picture of the opponent slides in, and a text box unfolds beside it.
    Ref<SceneObject> storyPanel;
    Ref<UiRect> storyTextField, storyCharField;
    Ref<Button> storyNextButton;
    Ref<Picture> storyCharacter;
    Ref<Label> storyNameText, storyDialogueText, storyTapAnywhereText;
    Sequence storyCharIn; // animation that opens or closes the dialogue
};

} // namespace zento

/*
 * Slides two bars over the screen, shows the skip button and the countdown pictures, and plays a
 * story dialogue before or after a race. Bar movements go from ChangeScreenPos to MoveBars, which
 * stores the offset so that PlaceBars can use it again when the window changes its size. A
 * dialogue runs from ShowStory through OpenStory and the next button to CloseStory. Progress is
 * recorded in flags such as currentPosReached, skipIntro and storyEnded.
 */
#include "game/race/start/CinematicScreening.h"

#include "engine/app/Window.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/race/story/StoryObjectiveTracking.h"

namespace zento {

static const RegisterComponent<CinematicScreening> cinematicScreening("CinematicScreening");

void CinematicScreening::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("moveDuration", moveDuration)("midPos", midPos)("closePos", closePos)("openPos", openPos)("topPanel", topPanel)("bottomPanel", bottomPanel);
    fields("skipButton", skipButton)("inPos", inPos)("countdowns", countdowns)("isGarage", isGarage);
    fields("storyPanel", storyPanel)("storyTextField", storyTextField)("storyCharField", storyCharField)("storyNextButton", storyNextButton);
    fields("storyCharacter", storyCharacter)("storyNameText", storyNameText)("storyDialogueText", storyDialogueText);
    fields("storyTapAnywhereText", storyTapAnywhereText);
    fields.Operation("SkipIntro", &CinematicScreening::SkipIntro, this);
}

void CinematicScreening::FirstFrame() {
    PlaceBars();
    Window::sizeChanged.Add(this, &CinematicScreening::PlaceBars);
    if (isGarage || !skipButton) return;
    const GameDataManager* data = GameDataManager::instance;
    // With game data, the button is available only after the onboarding; without any data, it is
    // shown. It starts outside the screen, from where EnableSkipButton slides it in.
    skipButton->object.SetActive(!data || data->playerData->_isOnBoardingComplete);
    constexpr float outsideScreen = 1200;
    skipButton->SetAnchoredPosition({outsideScreen, skipButton->AnchoredPosition().y});
}

// ---- the bars ----

void CinematicScreening::ChangeScreenPos(ScreenPos position) {
    switch (position) {
    case ScreenPos::CLOSE: MoveBars(-closePos, position); break;
    case ScreenPos::MID: MoveBars(midPos, position); break;
    case ScreenPos::OPEN: MoveBars(openPos, position); break;
    // Only switches the bars off. The stored offset and currentPos stay, and MoveBars doesn't
    // switch the bars on again.
    case ScreenPos::HIDE:
        for (UiRect* bar : {topPanel.Get(), bottomPanel.Get()})
            if (bar) bar->object.SetActive(false);
        break;
    }
}

// The offsets in the template are meant for a normal screen. On a higher screen, such as a tablet's, the bars move further out. This way, the
// visible part of each bar always has the same height.
float CinematicScreening::OffsetForScreenHeight() const {
    // Each bar takes half of the additional height: on a screen 1440 high, an offset of 200
    // becomes 200 + 360 / 2 = 380. Lower screens change nothing. An offset of 0 or less is kept,
    // which is the case for CLOSE with a positive closePos.
    constexpr float normalHeight = 1080;
    const UiRect* screen = UiRect::On(object);
    if (!screen || offset <= 0) return offset;
    return offset + std::max(0.0f, screen->Height() - normalHeight) / 2;
}

void CinematicScreening::PlaceBars() {
    const auto placeBar = [](UiRect* bar, float y) {
        if (!bar) return;
        // A running tween would otherwise move the bar on to the target for the old window size.
        // The bar jumps to its final place instead.
        Tweens::StopTweensOf(*bar);
        bar->SetAnchoredPosition({bar->AnchoredPosition().x, y});
    };
    placeBar(topPanel, OffsetForScreenHeight());
    placeBar(bottomPanel, -OffsetForScreenHeight());
}

void CinematicScreening::MoveBars(float newOffset, ScreenPos position) {
    offset = newOffset;
    object.MoveToFront();
    currentPos = position;
    currentPosReached = false;
    if (topPanel) TweenAnchoredPosition(*topPanel, Axis::Y, OffsetForScreenHeight(), moveDuration);
    if (bottomPanel) TweenAnchoredPosition(*bottomPanel, Axis::Y, -OffsetForScreenHeight(), moveDuration);
    // The timer of an interrupted move would otherwise report the new position as reached too
    // early.
    barMoveTimer.Stop();
    barMoveTimer = CallAfter(moveDuration, [this] { currentPosReached = true; });
}

// ---- the skip button ----

void CinematicScreening::SkipIntro() { skipIntro = true; }

// Has no effect in multiplayer. Showing only slides the button and doesn't activate it, so a
// button that FirstFrame has hidden stays hidden.
void CinematicScreening::EnableSkipButton(bool isShown) {
    if (!skipButton || GameManager::instance->Is_Multiplayer) return;
    constexpr float slideSeconds = 2;
    if (isShown) TweenAnchoredPosition(*skipButton, Axis::X, inPos, slideSeconds);
    else skipButton->object.SetActive(false);
}

// ---- the countdown ----

void CinematicScreening::SetCountdownStepVisible(int step, bool isVisible) {
    // The step is used as an index without a check, so it must be within countdowns. A step
    // without pictures is ignored here and counts as not visible below.
    if (SceneObject* pictures = countdowns[size_t(step)].shown) pictures->SetActive(isVisible);
}

bool CinematicScreening::IsCountdownStepVisible(int step) const {
    const SceneObject* pictures = countdowns[size_t(step)].shown;
    return pictures && pictures->IsActive();
}

// The pictures appear quickly, and then keep changing their size slowly until the step is switched off.
void CinematicScreening::PlayCountdownAnimationScale(int step) {
    constexpr float fastSeconds = 0.25f, slowSeconds = 12;
    constexpr float faintAlpha = 0.65f, strongAlpha = 0.85f;
    const CountdownStep& countdown = countdowns[size_t(step)];
    Sequence sequence = TweenSequence(this);
    for (const CountdownPicture* layer : {&countdown.filled, &countdown.outline}) {
        if (!layer->picture) continue;
        UiRect& rect = *UiRect::On(layer->picture->object);
        const auto& [firstSize, middleSize, lastSize] = layer->sizes;
        // Size and alpha are reset first, so a repeated step starts from the same state.
        rect.SetSize(firstSize);
        layer->picture->SetAlpha(faintAlpha);
        // Inserting at fixed times lets both layers run together. The slow part starts at 0.25 s,
        // when the fast one ends, and the whole sequence lasts 12.25 s.
        sequence.Insert(0, TweenSize(rect, middleSize, fastSeconds));
        sequence.Insert(0, TweenAlpha(*layer->picture, strongAlpha, fastSeconds));
        sequence.Insert(fastSeconds, TweenSize(rect, lastSize, slowSeconds));
        sequence.Insert(fastSeconds, TweenAlpha(*layer->picture, faintAlpha, slowSeconds));
    }
    sequence.InRealTime();
}

// ---- the dialogue of a story level ----

constexpr float characterOutsideX = -600, characterInsideX = 230, characterY = 384; // positions of the character's picture
constexpr float characterSeconds = 0.4f, textBoxSeconds = 0.3f, textSeconds = 0.3f; // durations of the animations

void CinematicScreening::ShowStory(int storyType, Action action) {
    const auto story = StoryObjectiveTracking::instance;
    const StoryDialogueData dialogues = story ? story->lvlDetails.storyDialogues : StoryDialogueData{};
    const auto& lines = storyType == beforeRace ? dialogues.preMatchDialogues : dialogues.postMatchDialogues;
    // Without a panel or a line, the action after a race runs at once, so that the game goes on.
    // Before a race, the action is never used.
    if (!storyPanel || lines.empty()) {
        if (storyType == afterRace && action) action();
        return;
    }
    storyEnded = false;
    // Only the first line is shown. It is copied into the routine, because the local dialogues end
    // with this function.
    StartRoutine(OpenStory(lines.front(), storyType == afterRace ? std::move(action) : nullptr));
}

// Takes its arguments by value, since the routine continues after its caller has returned and
// references could be invalid by then.
Routine CinematicScreening::OpenStory(std::string line, Action action) {
    const auto isLoadingScreenClosed = [] { return !ScreensManager::instance || !ScreensManager::instance->isLoadingOpened; };
    co_await Until(isLoadingScreenClosed);
    // Fetched again, because the object may have disappeared during the wait.
    const auto story = StoryObjectiveTracking::instance;
    if (!story) co_return;
    // Everything is put into its hidden state before the panel is switched on, so the finished
    // dialogue doesn't flash up.
    storyCharField->SetAnchoredPosition({characterOutsideX, characterY});
    storyTextField->transform.SetLocalScale({0, 1, 1});
    storyDialogueText->SetAlpha(0);
    storyTapAnywhereText->SetAlpha(0);
    storyPanel->SetActive(true);
    storyNextButton->SetInteractable(false);
    storyDialogueText->SetText(line);
    storyCharacter->SetSprite(story->bossSprite);
    storyNameText->SetText(story->bossName);

    storyCharIn.Stop();
    storyCharIn = TweenSequence(this);
    storyCharIn.Append(TweenAnchoredPosition(*storyCharField, Axis::X, characterInsideX, characterSeconds));
    storyCharIn.Append(TweenScale(storyTextField->transform, Axis::X, 1, textBoxSeconds));
    storyCharIn.Append(TweenAlpha(*storyDialogueText, 1, textSeconds)).Join(TweenAlpha(*storyTapAnywhereText, 1, textSeconds));
    // Runs after 0.4 + 0.3 + 0.3 = 1 second. Until then, the button can't be pressed.
    storyCharIn.Call([this, action] { EnableStoryNextButton(action); });
}

void CinematicScreening::EnableStoryNextButton(const Action& action) {
    storyNextButton->SetInteractable(true);
    // Removes the callback of an earlier dialogue, whose action would otherwise run again.
    storyNextButton->clicked.Clear();
    storyNextButton->clicked.Add(this, [this, action] { CloseStory(action); });
}

void CinematicScreening::CloseStory(Action action) {
    // Blocks a second click, which would restart the closing animation.
    storyNextButton->SetInteractable(false);
    storyCharIn.Stop();
    storyCharIn = TweenSequence(this);
    // Plays the opening in reverse: texts, text box, then character.
    storyCharIn.Append(TweenAlpha(*storyDialogueText, 0, textSeconds)).Join(TweenAlpha(*storyTapAnywhereText, 0, textSeconds));
    storyCharIn.Append(TweenScale(storyTextField->transform, Axis::X, 0, textBoxSeconds));
    storyCharIn.Append(TweenAnchoredPosition(*storyCharField, Axis::X, characterOutsideX, characterSeconds));
    storyCharIn.Call([this, action] {
        // The flag and the panel are updated before the action, so the action finds the dialogue
        // closed.
        storyEnded = true;
        storyPanel->SetActive(false);
        if (action) action();
    });
}

} // namespace zento

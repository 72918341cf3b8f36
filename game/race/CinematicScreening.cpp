/*
 * Moves the two bars that frame the picture, and runs the countdown pictures, the skip button and
 * the story dialogue. The place of the bars comes from one offset, which the top bar takes as it
 * is and the bottom bar takes negated, so that both can be placed again when the window changes.
 * Callers start something and then watch the public flags: currentPosReached for the bars,
 * skipIntro for the player's wish and storyEnded for the dialogue. A dialogue opens in a routine,
 * whose tween sequence ends by unlocking the button that closes it.
 */
#include "game/race/CinematicScreening.h"

#include "engine/app/Window.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/race/StoryObjectiveTracking.h"

namespace zento {

static const RegisterComponent<CinematicScreening> cinematicScreening("CinematicScreening");

void CinematicScreening::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("moveDuration", moveDuration)("midPos", midPos)("closePos", closePos)("openPos", openPos)("topPanel", topPanel)("bottomPanel", bottomPanel);
    fields("skipButton", skipButton)("inPos", inPos)("countdowns", countdowns)("isGarage", isGarage);
    fields("storyPanel", storyPanel)("storyTextField", storyTextField)("storyCharField", storyCharField)("storyNextButton", storyNextButton);
    fields("storyCharacter", storyCharacter)("storyNameText", storyNameText)("storyDialogueText", storyDialogueText)("storyTapAnywhereText",
                                                                                                                     storyTapAnywhereText);
    fields.Operation("SkipIntro", &CinematicScreening::SkipIntro, this);
}

void CinematicScreening::FirstFrame() {
    PlaceBars();
    Window::sizeChanged.Add(this, &CinematicScreening::PlaceBars);
    if (isGarage || !skipButton) return;
    const GameDataManager* data = GameDataManager::instance;
    // The skip button is kept from players who haven't completed the onboarding. Without a
    // GameDataManager it stays available.
    skipButton->object.SetActive(!data || data->playerData->_isOnBoardingComplete);
    // The button waits out here until EnableSkipButton slides it to inPos, by default from x 1200
    // to -111.
    constexpr float outside = 1200;
    skipButton->SetAnchoredPosition({outside, skipButton->AnchoredPosition().y});
}

// ---- the bars ----

void CinematicScreening::ChangeScreenPos(ScreenPos position) {
    switch (position) {
    case ScreenPos::CLOSE: return MoveBars(-closePos, position);
    case ScreenPos::MID: return MoveBars(midPos, position);
    case ScreenPos::OPEN: return MoveBars(openPos, position);
    case ScreenPos::HIDE:
        for (UiRect* bar : {topPanel.Get(), bottomPanel.Get()})
            if (bar) bar->object.SetActive(false);
    }
}

// What lies between the bars stays as far from the edges on a tablet's screen, which is higher than the offsets are for.
float CinematicScreening::OffsetOnScreen() const {
    constexpr float authoredHeight = 1080;
    const UiRect* screen = UiRect::On(object);
    // An offset of 0 gets no addition, or closed bars would stand apart on a high screen. At a
    // height of 1440, 410 becomes 410 + 360 / 2 = 590; at 1080 or less it stays 410.
    return screen && offset > 0 ? offset + std::max(0.0f, screen->Height() - authoredHeight) / 2 : offset;
}

void CinematicScreening::PlaceBars() {
    for (const auto& [bar, way] : {std::pair{topPanel.Get(), 1.0f}, {bottomPanel.Get(), -1.0f}}) {
        if (!bar) continue;
        // A running tween would pull the bar away again. The offset already holds the destination,
        // so a resize in mid-move puts the bars there at once, while currentPosReached still waits
        // for its timer.
        Tweens::StopTweensOf(*bar);
        bar->SetAnchoredPosition({bar->AnchoredPosition().x, way * OffsetOnScreen()});
    }
}

void CinematicScreening::MoveBars(float newOffset, ScreenPos position) {
    offset = newOffset;
    object.MoveToFront();
    currentPos = position;
    currentPosReached = false;
    if (topPanel) TweenAnchoredPosition(*topPanel, Axis::Y, OffsetOnScreen(), moveDuration);
    if (bottomPanel) TweenAnchoredPosition(*bottomPanel, Axis::Y, -OffsetOnScreen(), moveDuration);
    // The timer of an earlier move must not report this one as reached, which it would do if a
    // second move began before the first was over.
    reaching.Stop();
    reaching = CallAfter(moveDuration, [this] { currentPosReached = true; });
}

// Only raises the flag; nothing here ends the intro. CountdownCamera_Multiplayer lowers it again
// when its intro ends.
void CinematicScreening::SkipIntro() { skipIntro = true; }

void CinematicScreening::EnableSkipButton(bool isShown) {
    // In multiplayer the button stays where FirstFrame put it. Showing only slides it and doesn't
    // activate it, so a button that FirstFrame switched off stays hidden.
    if (!skipButton || GameManager::instance->Is_Multiplayer) return;
    if (isShown) TweenAnchoredPosition(*skipButton, Axis::X, inPos, 2);
    else skipButton->object.SetActive(false);
}

// ---- the countdown ----

void CinematicScreening::ShowCountdown(int step, bool isShown) {
    // The step must be from 0 to 3, as the index isn't checked.
    if (SceneObject* shown = countdowns[size_t(step)].shown) shown->SetActive(isShown);
}
bool CinematicScreening::IsCountdownShown(int step) const {
    const SceneObject* shown = countdowns[size_t(step)].shown;
    return shown && shown->IsActive();
}

// Comes in fast, stands for a moment, and drifts on until it is switched off.
void CinematicScreening::PlayCountdownAnimationScale(int step) {
    const Countdown& countdown = countdowns[size_t(step)];
    Sequence sequence = TweenSequence(this);
    for (const Layer* layer : {&countdown.filled, &countdown.outline}) {
        if (!layer->picture) continue;
        UiRect& rect = *UiRect::On(layer->picture->object);
        rect.SetSize(layer->sizes[0]);
        layer->picture->SetAlpha(0.65f);
        constexpr float coming = 0.25f, going = 12; // s
        // Size and opacity start together at 0 s, and the slow drift takes over at 0.25 s, just
        // when the fast part ends.
        sequence.Insert(0, TweenSize(rect, layer->sizes[1], coming)).Insert(0, TweenAlpha(*layer->picture, 0.85f, coming));
        sequence.Insert(coming, TweenSize(rect, layer->sizes[2], going)).Insert(coming, TweenAlpha(*layer->picture, 0.65f, going));
    }
    sequence.InRealTime();
}

// ---- the story's dialogue ----

void CinematicScreening::ShowStory(int storyType, Action action) {
    const auto story = StoryObjectiveTracking::instance;
    const StoryDialogueData dialogues = story ? story->lvlDetails.storyDialogues : StoryDialogueData{};
    const auto& lines = storyType == 0 ? dialogues.preMatchDialogues : dialogues.postMatchDialogues;
    // With nothing to show, the action after a race runs at once, so that what follows isn't held
    // up. An action passed with type 0 is never run.
    if (!storyPanel || lines.empty()) {
        if (storyType == 1 && action) action();
        return;
    }
    // Lowered before the routine starts, so that the countdown camera already holds still while
    // the loading screen is open.
    storyEnded = false;
    // Only the first line is shown. The routine takes it by value, because the local dialogues are
    // gone while it still waits.
    StartRoutine(OpenStory(lines.front(), storyType == 1 ? std::move(action) : nullptr));
}

Routine CinematicScreening::OpenStory(std::string line, Action action) {
    const auto isSeen = [] { return !ScreensManager::instance || !ScreensManager::instance->isLoadingOpened; };
    co_await Until(isSeen);
    // Looked up again, since the wait may have been long enough for the instance to go.
    const auto story = StoryObjectiveTracking::instance;
    if (!story) co_return;
    // The opening starts from the closed state: the character off to the side, the text field
    // folded to no width and the texts transparent. It then takes 0.4 + 0.3 + 0.3 = 1 s.
    storyCharField->SetAnchoredPosition({-600, 384});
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
    storyCharIn.Append(TweenAnchoredPosition(*storyCharField, Axis::X, 230, 0.4f)).Append(TweenScale(storyTextField->transform, Axis::X, 1, 0.3f));
    storyCharIn.Append(TweenAlpha(*storyDialogueText, 1, 0.3f)).Join(TweenAlpha(*storyTapAnywhereText, 1, 0.3f)).Call([this, action] {
        storyNextButton->SetInteractable(true);
        // A handler left from an earlier dialogue would otherwise run its own action on the same
        // click.
        storyNextButton->clicked.Clear();
        storyNextButton->clicked.Add(this, [this, action] { CloseStory(action); });
    });
}

void CinematicScreening::CloseStory(Action action) {
    // A second click during the closing would start it over.
    storyNextButton->SetInteractable(false);
    storyCharIn.Stop();
    storyCharIn = TweenSequence(this);
    storyCharIn.Append(TweenAlpha(*storyDialogueText, 0, 0.3f)).Join(TweenAlpha(*storyTapAnywhereText, 0, 0.3f));
    storyCharIn.Append(TweenScale(storyTextField->transform, Axis::X, 0, 0.3f)).Append(TweenAnchoredPosition(*storyCharField, Axis::X, -600, 0.4f));
    storyCharIn.Call([this, action] {
        // Raised before the action runs, so that the action already finds the dialogue ended.
        storyEnded = true;
        storyPanel->SetActive(false);
        if (action) action();
    });
}

} // namespace zento

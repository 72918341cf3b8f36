/*
 * Opens and closes a popup with two tween sequences: `sq` plays the show and hide animations,
 * `sq1` the repeating shine. Show puts the parts into their hidden state, unfolds them and then
 * starts the shine. Hide plays the steps in reverse and ends in FinishHide, which restores the
 * open layout and deactivates the object. `isHiding` and `hideActions` are shared by these
 * functions, so that several Hide calls use one animation and Show can cut it short.
 */
#include "game/core/ui/Screen_Base_Anim.h"

#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiTweens.h"

namespace zento {

namespace {
constexpr float foldedTitleY = -150;
constexpr float shineStartX = -80, shineEndX = 80;
constexpr float hideStepSeconds = 0.15f; // the hide animation has three steps of this length

void SetLocalY(UiRect& rect, float y) {
    Vector3 position = rect.transform.LocalPosition();
    position.y = y;
    rect.transform.SetLocalPosition(position);
}
void FoldTitle(UiRect& title) {
    title.SetAnchoredPosition({title.AnchoredPosition().x, foldedTitleY});
    title.transform.SetLocalScale({0, 1, 0});
}
} // namespace

void Screen_Base_Anim::Created() {
    if (_bodyRect) {
        defaultPosY = _bodyRect->transform.LocalPosition().y;
        // The body's height plus 100 units below zero: a height of 500 gives -600. Both positions
        // are measured here, before any animation moves the body.
        hidePosY = -(_bodyRect->Height() + 100);
    }
    Screen_Base::Created();
}

void Screen_Base_Anim::Show() {
    // Must come before Screen_Base::Show, because FinishHide deactivates the object. It also runs
    // the actions that still wait for the hide animation.
    if (isHiding) FinishHide();
    sq.Stop();
    sq1.Stop();
    Screen_Base::Show();

    const float stepSeconds = inAnimationDuration;
    sq = TweenSequence(this);
    sq.InRealTime();
    if (_popupClose_Btn) _popupClose_Btn->SetInteractable(true);
    if (_titleRect) {
        FoldTitle(*_titleRect);
        sq.Insert(0, TweenScale(_titleRect->transform, Axis::X, 1, stepSeconds));
        sq.Insert(0, TweenAnchoredPosition(*_titleRect, Axis::Y, 0, stepSeconds));
    }
    if (_titleText) {
        _titleText->SetAlpha(0);
        sq.Insert(stepSeconds, TweenAlpha(*_titleText, 1, stepSeconds));
    }
    if (_bodyRect) {
        SetLocalY(*_bodyRect, hidePosY);
        sq.Insert(stepSeconds, TweenLocalPosition(_bodyRect->transform, Axis::Y, defaultPosY, stepSeconds));
    }
    if (_shineGlow_Rect) _shineGlow_Rect->SetAnchoredPosition({shineStartX, _shineGlow_Rect->AnchoredPosition().y});
    if (_shineGlow_Img) _shineGlow_Img->SetAlpha(0);
    // The title unfolds during the first step, and the text and body appear during the second, so
    // everything is in place after two steps.
    sq.CallAt(2 * stepSeconds, [this] {
        StartShine();
        CallOnce(_showAnimComplete);
    });
}

void Screen_Base_Anim::StartShine() {
    sq1.Stop();
    if (!_shineGlow_Rect || !_shineGlow_Img) return;
    // The glow moves from second 1 to 4. It fades in from second 1 and out from 2 to 3.3, so it is
    // invisible for the last 0.7 seconds of the movement.
    constexpr float startSeconds = 1, fadeOutStartSeconds = 2;
    constexpr float moveSeconds = 3, fadeSeconds = 1.3f;
    sq1 = TweenSequence(this);
    sq1.Insert(startSeconds, TweenAnchoredPosition(*_shineGlow_Rect, Axis::X, shineEndX, moveSeconds));
    sq1.Insert(startSeconds, TweenAlpha(*_shineGlow_Img, 1, fadeSeconds));
    sq1.Insert(fadeOutStartSeconds, TweenAlpha(*_shineGlow_Img, 0, fadeSeconds));
    sq1.Repeat(endless);
}

void Screen_Base_Anim::Hide(Action OnAnimComplete) {
    // A call during a running hide animation only adds its action; all collected actions run when
    // that animation ends.
    if (OnAnimComplete) hideActions.push_back(std::move(OnAnimComplete));
    if (isHiding) return;
    isHiding = true;
    StopRoutines();
    SlideOut();
    sq.CallAt(3 * hideStepSeconds, [this] { FinishHide(); });
}

// Reverses the order of Show: the body leaves until 0.15 seconds, the text fades until 0.3, and
// the title folds until 0.45, when Hide calls FinishHide.
void Screen_Base_Anim::SlideOut() {
    if (_popupClose_Btn) _popupClose_Btn->SetInteractable(false);
    sq.Stop();
    sq = TweenSequence(this);
    sq.InRealTime();
    if (_bodyRect) sq.Insert(0, TweenLocalPosition(_bodyRect->transform, Axis::Y, hidePosY, hideStepSeconds));
    if (_titleText) sq.Insert(hideStepSeconds, TweenAlpha(*_titleText, 0, hideStepSeconds));
    if (_titleRect) {
        sq.Insert(2 * hideStepSeconds, TweenAnchoredPosition(*_titleRect, Axis::Y, foldedTitleY, hideStepSeconds));
        sq.Insert(2 * hideStepSeconds, TweenScale(_titleRect->transform, Axis::X, 0, hideStepSeconds));
    }
}

void Screen_Base_Anim::FinishHide() {
    isHiding = false;
    sq.Stop();
    sq1.Stop();
    // Reset all positions, because a derived class may show the popup without the animation.
    if (_bodyRect) SetLocalY(*_bodyRect, defaultPosY);
    if (_titleText) _titleText->SetAlpha(1);
    if (_titleRect) {
        _titleRect->SetAnchoredPosition({_titleRect->AnchoredPosition().x, 0});
        _titleRect->transform.SetLocalScale({1, 1, 1});
    }
    // Empties the member before the actions run, so an action that calls Hide again adds to a new
    // list and not to the one in the loop.
    const std::vector<Action> actions = std::exchange(hideActions, {});
    Screen_Base::Hide([actions] {
        for (const Action& action : actions) action();
    });
}

// The callbacks in the sequences capture `this`, so they must not run after the component is gone.
void Screen_Base_Anim::Destroyed() {
    sq.Stop();
    sq1.Stop();
}

void Screen_Base_Anim::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("_bodyRect", _bodyRect)("_titleRect", _titleRect)("_titleText", _titleText);
    fields("_shineGlow_Rect", _shineGlow_Rect)("_shineGlow_Img", _shineGlow_Img)("_popupClose_Btn", _popupClose_Btn);
    fields("easeType", easeType)("inAnimationDuration", inAnimationDuration);
}

static const RegisterComponent<Screen_Base_Anim> screenBaseAnim("Screen_Base_Anim");

} // namespace zento

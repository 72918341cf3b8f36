#include "game/core/ui/Screen_Base_Anim.h"

#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiTweens.h"

namespace zento {

namespace {
constexpr float foldedTitleY = -150;
constexpr float shineStartX = -80, shineEndX = 80;
constexpr float hideStep = 0.15f; // seconds, of each of the three

void PlaceLocalY(UiRect& rect, float y) {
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
        hidePosY = -(_bodyRect->Height() + 100);
    }
    Screen_Base::Created();
}

void Screen_Base_Anim::Show() {
    if (isHiding) FinishHide();
    sq.Stop();
    sq1.Stop();
    Screen_Base::Show();

    const float step = inAnimationDuration;
    sq = TweenSequence(this);
    sq.InRealTime();
    if (_popupClose_Btn) _popupClose_Btn->SetInteractable(true);
    if (_titleRect) {
        FoldTitle(*_titleRect);
        sq.Insert(0, TweenScale(_titleRect->transform, Axis::X, 1, step)).Insert(0, TweenAnchoredPosition(*_titleRect, Axis::Y, 0, step));
    }
    if (_titleText) {
        _titleText->SetAlpha(0);
        sq.Insert(step, TweenAlpha(*_titleText, 1, step));
    }
    if (_bodyRect) {
        PlaceLocalY(*_bodyRect, hidePosY);
        sq.Insert(step, TweenLocalPosition(_bodyRect->transform, Axis::Y, defaultPosY, step));
    }
    if (_shineGlow_Rect) _shineGlow_Rect->SetAnchoredPosition({shineStartX, _shineGlow_Rect->AnchoredPosition().y});
    if (_shineGlow_Img) _shineGlow_Img->SetAlpha(0);
    sq.CallAt(2 * step, [this] {
        ShineLoop();
        CallOnce(_showAnimComplete);
    });
}

void Screen_Base_Anim::ShineLoop() {
    sq1.Stop();
    if (!_shineGlow_Rect || !_shineGlow_Img) return;
    sq1 = TweenSequence(this);
    sq1.Insert(1, TweenAnchoredPosition(*_shineGlow_Rect, Axis::X, shineEndX, 3));
    sq1.Insert(1, TweenAlpha(*_shineGlow_Img, 1, 1.3f)).Insert(2, TweenAlpha(*_shineGlow_Img, 0, 1.3f));
    sq1.Repeat(endless);
}

void Screen_Base_Anim::Hide(Action OnAnimComplete) {
    if (OnAnimComplete) _hideAnimComplete.push_back(std::move(OnAnimComplete));
    if (isHiding) return;
    isHiding = true;
    StopRoutines();
    SlideOut();
    sq.CallAt(3 * hideStep, [this] { FinishHide(); });
}

void Screen_Base_Anim::SlideOut() {
    if (_popupClose_Btn) _popupClose_Btn->SetInteractable(false);
    sq.Stop();
    sq = TweenSequence(this);
    sq.InRealTime();
    if (_bodyRect) sq.Insert(0, TweenLocalPosition(_bodyRect->transform, Axis::Y, hidePosY, hideStep));
    if (_titleText) sq.Insert(hideStep, TweenAlpha(*_titleText, 0, hideStep));
    if (_titleRect) {
        sq.Insert(2 * hideStep, TweenAnchoredPosition(*_titleRect, Axis::Y, foldedTitleY, hideStep));
        sq.Insert(2 * hideStep, TweenScale(_titleRect->transform, Axis::X, 0, hideStep));
    }
}

void Screen_Base_Anim::FinishHide() {
    isHiding = false;
    sq.Stop();
    sq1.Stop();
    // It lies hidden where it belongs, for whoever shows it without sliding it in.
    if (_bodyRect) PlaceLocalY(*_bodyRect, defaultPosY);
    if (_titleText) _titleText->SetAlpha(1);
    if (_titleRect) {
        _titleRect->SetAnchoredPosition({_titleRect->AnchoredPosition().x, 0});
        _titleRect->transform.SetLocalScale({1, 1, 1});
    }
    Screen_Base::Hide([actions = std::exchange(_hideAnimComplete, {})] {
        for (const Action& action : actions) action();
    });
}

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

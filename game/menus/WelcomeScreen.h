#pragma once
#include "engine/math/Ease.h"
#include "game/Game.h"

namespace zento {

class CustomToggle;

// The pages that introduce the game to a new player. They are part of the login screen, and appear only until the player has reached the end
// once. A button or a swipe turns the pages.
class WelcomeScreen : public Component {
public:
    void WelcomeToZento();               // resets the pages and slides them in
    void WelcomeToZentoNew();            // slides the pages in without resetting them
    void WelcomeToZentoOnClickNextBtn(); // shows the next page; after the last page, continues with the login
    void OnSwipeLeft() { ChangePage(1); }
    void OnSwipeRight() { ChangePage(-1); }
    void DetectSwipe();                // changes the page if the last touch was a horizontal swipe
    float HorizontalMoveValue() const; // horizontal length of the last touch, in pixels
    float VerticalMoveValue() const;   // vertical length of the last touch, in pixels

    void Activated() override;
    void Deactivated() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    void ChangePage(int step); // step is 1 for the next page and -1 for the previous one
    void Finish();
    void UpdateButtonText();
    void UpdatePageDots();
    UiRect* CurrentPage() const { return size_t(index) < _WelcomeImg_Rect.size() ? _WelcomeImg_Rect[size_t(index)].Get() : nullptr; }

    static constexpr Ease easeType = Ease::OutQuad;
    int index = 0;               // index of the current page
    Vector2 fingerUpPos;         // where the last touch started, despite the name
    Vector2 fingerDownPos;       // the latest position of this touch
    bool hasPressedNext = false; // true if the last touch has pressed the button, and therefore isn't a swipe

    // ---- set in the template ----
    bool detectSwipeAfterRelease = true; // true if fingerDownPos is only updated when the finger is lifted
    float swipe_Threshold = 20;          // minimum length of a swipe in pixels
    Ref<UiRect> _WelcomeScreenBG_Rect;   // contains the pages, the dots and the button
    Ref<UiRect> nextBtnPanel_Rect;       // the button
    Ref<Label> nextBtn_Text;
    std::vector<Ref<UiRect>> _WelcomeImg_Rect;          // the pages
    std::vector<Ref<CustomToggle>> _WelcomeToogle_Rect; // the dots; there is one for each page
};

} // namespace zento

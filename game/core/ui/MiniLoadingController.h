#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/PointerEvents.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// The small loading overlay, with four animated dots. Call ScreensManager::ShowLoading to show it. It blocks clicks at once, but only becomes visible if
// the player has to wait. Otherwise, the screen would flash with each short request.
class MiniLoadingController : public Screen_Base, public ClickListener {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void Frame() override { UpdateAlpha(); }
    void DeviceBack() override {}
    void OnPointerClick(PointerEvent& event) override; // passes clicks on to back and close buttons behind the overlay
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void UpdateAlpha(); // fades the overlay in when the player has waited for a moment

    Ref<UiGroup> group;                             // everything that the overlay shows
    std::vector<Ref<Picture>> miniLoadingBar_Image; // the dots, from left to right
    Sequence sq;                                    // the animation of the dots
    double waitStart = 0;                           // real time at which the player's wait began
    double hideTime = -1;                           // real time at which the overlay was last hidden
};

} // namespace zento

#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/PointerEvents.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// The small loading overlay, with four animated dots. Call ScreensManager::ShowLoading to show it.
class MiniLoadingController : public Screen_Base, public ClickListener {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void OnPointerClick(PointerEvent& event) override; // passes clicks on to back and close buttons behind the overlay
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    std::vector<Ref<Picture>> miniLoadingBar_Image; // the dots, from left to right
    Sequence sq;                                    // the animation of the dots
};

} // namespace zento

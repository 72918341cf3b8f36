#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/PointerEvents.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// The small loading overlay: four dots.
class MiniLoadingController : public Screen_Base, public ClickListener {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void OnPointerClick(PointerEvent& event) override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    std::vector<Ref<Picture>> miniLoadingBar_Image;
    Sequence sq;
};

} // namespace zento

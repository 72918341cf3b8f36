#include "engine/ui/UiRect.h"
#include "game/core/ui/DeviceNotchManager.h"

namespace zento {

// Four bars around the part of the screen that has the proportions of the interface, or around what of that is free of
// notches, too.
class ScreenBars : public Component {
public:
    Ref<UiRect> left, right, top, bottom;
    bool isSafe = false;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("left", left)("right", right)("top", top)("bottom", bottom)("isSafe", isSafe);
    }
    void FirstFrame() override {
        DeviceNotchManager::Instance()->OnSafeAreaChange.Add(this, [this](Vector2, Vector2) { Place(); });
        Place();
    }

private:
    void Place() {
        DeviceNotchManager& device = *DeviceNotchManager::Instance();
        if (isSafe) device.ApplyToSafeScreenAspect(*left, *right, *top, *bottom);
        else device.ApplyToScreenAspect(*left, *right, *top, *bottom);
    }
};
static const RegisterComponent<ScreenBars> screenBars("ScreenBars");

} // namespace zento

#include "engine/ui/UiRect.h"
#include "game/core/ui/DeviceNotchManager.h"

namespace zento {

// Places four bars around the area of the screen that the user interface uses. Shows developers where this area is on different devices.
class ScreenBars : public Component {
public:
    Ref<UiRect> left, right, top, bottom;
    bool isSafe = false; // true: the area also excludes notches

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("left", left)("right", right)("top", top)("bottom", bottom)("isSafe", isSafe);
    }
    void FirstFrame() override {
        DeviceNotchManager::Instance()->OnSafeAreaChange.Add(this, [this](Vector2, Vector2) { PlaceBars(); });
        PlaceBars();
    }

private:
    void PlaceBars() {
        DeviceNotchManager& device = *DeviceNotchManager::Instance();
        if (isSafe) device.ApplyToSafeScreenAspect(*left, *right, *top, *bottom);
        else device.ApplyToScreenAspect(*left, *right, *top, *bottom);
    }
};
static const RegisterComponent<ScreenBars> screenBars("ScreenBars");

} // namespace zento

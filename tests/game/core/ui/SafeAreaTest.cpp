#include "engine/app/Window.h"
#include "engine/object/Template.h"
#include "engine/ui/SafeArea.h"
#include "engine/ui/UiRect.h"
#include "game/core/ui/DeviceNotchManager.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class ScreenAreaTest : public TestWorld {
public:
    void TearDown() override {
        EXPECT_EQ(complaints, std::vector<std::string>());
        SafeArea::SetInsets(0, 0, 0, 0);
        Window::Resize(1280, 720);
    }
};

void ExpectRect(const Rect& rect, const Rect& expected) {
    EXPECT_NEAR(rect.x, expected.x, 1e-4f);
    EXPECT_NEAR(rect.y, expected.y, 1e-4f);
    EXPECT_NEAR(rect.width, expected.width, 1e-4f);
    EXPECT_NEAR(rect.height, expected.height, 1e-4f);
}

// The areas are fractions of the screen, measured from the lower left corner.
TEST_F(ScreenAreaTest, SafeAreaFollowsTheSizeNotchAndOrientationOfTheScreen) {
    Window::Resize(2400, 1080);
    constexpr const char* canvasJson = R"({"name": "Canvas", "components": [
        {"type": "Canvas", "referenceSize": [1920, 1080]}, {"type": "DeviceNotchManager"}, {"type": "DeviceOrientationHelper"}, {"type": "DeviceRectChangeHelper"}],
        "children": [{"name": "Safe", "components": [{"type": "UiRect", "size": [0, 0]}, {"type": "SafeAreaHelper"}]}]})";
    const auto canvasTemplate = Template::FromJson(canvasJson, "test");
    SceneObject* canvas = canvasTemplate->Instantiate();
    DeviceNotchManager& manager = *DeviceNotchManager::Instance();
    EXPECT_FALSE(manager.IsLandscape); // the orientation isn't known yet
    Step(60);
    EXPECT_TRUE(manager.IsLandscape);
    ExpectRect(manager.screenAspectRect, {0.1f, 0, 0.8f, 1});
    ExpectRect(manager.safeAreaRect, {0, 0, 1, 1});
    ExpectRect(manager.safeScreenAspectRect, {0, 0, 1, 1});

    constexpr float notchWidth = 100; // pixels
    SafeArea::SetInsets(notchWidth, 0, 0, 0);
    ExpectRect(manager.safeAreaRect, {notchWidth / 2400, 0, 1 - notchWidth / 2400, 1});
    EXPECT_NEAR(UiRect::On(*canvas->Find("Safe"))->ScreenRect().x, notchWidth, 0.1f);
    manager.safeAreaPadding = 0.5f; // keeps 1.5 times the width of the notch free
    manager.CalculateSafeArea();
    EXPECT_NEAR(manager.safeAreaAnchorMin.x, 0.0625f, 1e-4f);
    manager.leftEdge = false;
    manager.CalculateSafeArea();
    EXPECT_EQ(manager.safeAreaAnchorMin.x, 0);

    SafeArea::SetInsets(0, 0, 0, 0);
    Window::Resize(1600, 1200);
    Step();
    ExpectRect(manager.screenAspectRect, {0, 0.125f, 1, 0.75f});
    Window::Resize(1080, 2400);
    Step(30);
    EXPECT_FALSE(manager.IsLandscape);
    ExpectRect(manager.screenAspectRect, {0, 0.1f, 1, 0.8f});

    canvasTemplate->Instantiate();
    EXPECT_EQ(DeviceNotchManager::Instance(), &manager) << "a second manager must not replace the first one";
}

} // namespace
} // namespace zento

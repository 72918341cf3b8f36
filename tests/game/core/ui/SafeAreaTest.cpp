#include "engine/app/Window.h"
#include "engine/object/Template.h"
#include "engine/ui/SafeArea.h"
#include "engine/ui/UiRect.h"
#include "game/core/ui/DeviceNotchManager.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

// All areas are fractions of the screen, measured from the lower left corner.
class ScreenAreaTest : public TestWorld {
public:
    static constexpr int wideScreenWidth = 2400, wideScreenHeight = 1080; // pixels
    std::shared_ptr<const Template> canvasTemplate;
    SceneObject* canvas = nullptr;
    DeviceNotchManager* manager = nullptr;

    void SetUp() override {
        Window::Resize(wideScreenWidth, wideScreenHeight);
        constexpr const char* json = R"({
            "name": "Canvas",
            "components": [
                {"type": "Canvas", "referenceSize": [1920, 1080]},
                {"type": "DeviceNotchManager"}, {"type": "DeviceOrientationHelper"}, {"type": "DeviceRectChangeHelper"}
            ],
            "children": [{"name": "Safe", "components": [{"type": "UiRect", "size": [0, 0]}, {"type": "SafeAreaHelper"}]}]
        })";
        canvasTemplate = Template::FromJson(json, "test");
        canvas = canvasTemplate->Instantiate();
        manager = DeviceNotchManager::Instance();
        EXPECT_FALSE(manager->IsLandscape); // the orientation isn't known yet
        Step(60);                           // until the orientation is known
        EXPECT_TRUE(manager->IsLandscape);
    }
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

TEST_F(ScreenAreaTest, ScreenAspectIsTheLargestAreaWithTheProportionsOfTheCanvas) {
    // 1920 of 2400 pixels are used, so 240 are left on each side.
    ExpectRect(manager->screenAspectRect, {.x = 0.1f, .y = 0, .width = 0.8f, .height = 1});

    // 900 of 1200 pixels are used, so 150 are left above and below.
    Window::Resize(1600, 1200);
    Step();
    ExpectRect(manager->screenAspectRect, {.x = 0, .y = 0.125f, .width = 1, .height = 0.75f});

    // The player turns the device upright. The proportions of the area are now 1080 to 1920.
    Window::Resize(1080, 2400);
    Step(30); // the orientation is checked every 0.5 s
    EXPECT_FALSE(manager->IsLandscape);
    ExpectRect(manager->screenAspectRect, {.x = 0, .y = 0.1f, .width = 1, .height = 0.8f});
}

TEST_F(ScreenAreaTest, SafeAreaLeavesOutTheNotch) {
    const Rect wholeScreen{.x = 0, .y = 0, .width = 1, .height = 1};
    ExpectRect(manager->safeAreaRect, wholeScreen);
    ExpectRect(manager->safeScreenAspectRect, wholeScreen);

    constexpr float notchPixels = 100;
    constexpr float notchWidth = notchPixels / wideScreenWidth;
    SafeArea::SetInsets(notchPixels, 0, 0, 0);
    ExpectRect(manager->safeAreaRect, {.x = notchWidth, .y = 0, .width = 1 - notchWidth, .height = 1});
    EXPECT_NEAR(UiRect::On(*canvas->Find("Safe"))->ScreenRect().x, notchPixels, 0.1f);

    manager->safeAreaPadding = 0.5f; // keeps 1.5 times the width of the notch free
    manager->CalculateSafeArea();
    EXPECT_NEAR(manager->safeAreaAnchorMin.x, 1.5f * notchWidth, 1e-4f);

    manager->leftEdge = false; // uses the whole width in spite of the notch
    manager->CalculateSafeArea();
    EXPECT_EQ(manager->safeAreaAnchorMin.x, 0);
}

TEST_F(ScreenAreaTest, SecondManagerDoesNotReplaceTheFirstOne) {
    canvasTemplate->Instantiate();
    EXPECT_EQ(DeviceNotchManager::Instance(), manager);
}

} // namespace
} // namespace zento

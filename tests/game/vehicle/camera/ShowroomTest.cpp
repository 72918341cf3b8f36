#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/LandingScreenRotation.h"
#include "tests/support/TestWorld.h"

#include <cmath>

namespace zento {

// Tests the camera that shows the player's car in the main menu.
class ShowroomTest : public TestWorld {
public:
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    LandingScreenRotation* pivot = nullptr; // turns about the origin, together with the camera
    Camera* camera = nullptr;
    static constexpr Vector2 middle{0.5f, 0.5f}; // of the screen; see Drag

    ShowroomTest() {
        const World::ConstructionScope construction;
        SceneObject& pivotObject = World::CreateObject("Pivot");
        SceneObject& cameraObject = World::CreateObject("Camera", &pivotObject);
        cameraObject.transform.SetLocalPosition({5, 1, 0});
        camera = &cameraObject.Add<Camera>();
        pivot = &pivotObject.Add<LandingScreenRotation>();
    }
    void SetUp() override {
        Step();
        screens.currentScreen = ScreenName::MainMenu;
    }
    // Returns how far the pivot has turned since it had this angle, from -180 to 180 degrees.
    float AngleTurnedSince(float startAngle) const { return std::remainder(pivot->transform.Euler().y - startAngle, 360.0f); }

    // Drags a finger sideways over the screen. Positions and distances are fractions of the screen. Returns how many degrees the pivot turns
    // meanwhile and in the following second.
    float Drag(Vector2 start, float distance) {
        const Vector2 screenSize{float(Window::Width()), float(Window::Height())};
        const Vector2 startPixel = start * screenSize, movement{distance * screenSize.x, 0};
        const float startAngle = pivot->transform.Euler().y;
        Input::SimulateTouch(1, Touch::Phase::Began, startPixel);
        Step();
        for (int i = 1; i <= 5; ++i) {
            Input::SimulateTouch(1, Touch::Phase::Moved, startPixel + movement * (float(i) / 5));
            Step();
        }
        Step(); // the finger rests before it is lifted
        Input::SimulateTouch(1, Touch::Phase::Ended, startPixel + movement);
        Step(50);
        return AngleTurnedSince(startAngle);
    }
};

TEST_F(ShowroomTest, DraggingTheMiddleOfTheScreenTurnsTheView) {
    constexpr float maxIdleAngle = 6; // degrees that the view turns by itself during a drag
    EXPECT_GT(Drag(middle, 0.3f), maxIdleAngle);
    EXPECT_LT(Drag(middle, -0.3f), -maxIdleAngle);

    const Vector2 left{0.1f, 0.5f}, top{0.5f, 0.9f}, bottom{0.5f, 0.1f};
    for (const Vector2 start : {left, top, bottom}) EXPECT_LE(std::abs(Drag(start, 0.3f)), maxIdleAngle) << start.x << " " << start.y;
    EXPECT_EQ(camera->transform.LocalPosition().y, 1);
}

TEST_F(ShowroomTest, OtherScreensAndLoadingOverlaysStopTheView) {
    constexpr float maxRoundingError = 0.01f; // degrees
    Drag(middle, 0.3f);
    Step(50); // from now on, the view only turns slowly by itself

    screens.currentScreen = ScreenName::Settings;
    EXPECT_NEAR(Drag(middle, 0.3f), 0, maxRoundingError);

    screens.currentScreen = ScreenName::MainMenu;
    screens.isLoadingOpened = true;
    EXPECT_NEAR(Drag(middle, 0.3f), 0, maxRoundingError);
}

TEST_F(ShowroomTest, ViewKeepsTurningInTheDirectionOfTheLastDrag) {
    const auto turnWithoutInput = [this] {
        const float startAngle = pivot->transform.Euler().y;
        Step(500); // 10 s
        return AngleTurnedSince(startAngle);
    };
    Drag(middle, 0.3f);
    EXPECT_GT(turnWithoutInput(), 10);
    Drag(middle, -0.3f);
    EXPECT_LT(turnWithoutInput(), -10);
}

TEST_F(ShowroomTest, DraggingTurnsACarOnAPodiumInsteadOfTheView) {
    SceneObject& podium = World::CreateObject("Podium");
    podium.tag = "Podium";
    SceneObject& car = World::CreateObject("Car");

    // A car that is loaded on the login screen stands on the podium. The camera looks down at it from a fixed side.
    screens.currentScreen = ScreenName::LoginScreen;
    CarMaker::OnCarCompleted.Raise("PLAYER", car);
    constexpr float cameraPitch = 12, cameraSide = 270; // degrees
    EXPECT_NEAR(camera->transform.LocalEuler().x, cameraPitch, 0.01f);

    screens.currentScreen = ScreenName::MainMenu;
    Drag(middle, 0.3f);
    EXPECT_LT(std::remainder(car.transform.Euler().y, 360.0f), -10);
    EXPECT_NEAR(podium.transform.Euler().y, car.transform.Euler().y, 1);
    EXPECT_NEAR(pivot->transform.Euler().y, cameraSide, 0.01f);

    // For a car that is loaded in the main menu, the view turns again.
    CarMaker::OnCarCompleted.Raise("Player", car);
    EXPECT_EQ(pivot->horizontalReference.Get(), &pivot->object);
}

TEST_F(ShowroomTest, MouseWheelAndPinchGestureZoomWithinLimits) {
    const auto cameraDistance = [&] { return camera->transform.LocalPosition().x; };
    const auto turnWheel = [this](float notchesPerFrame) {
        for (int frame = 0; frame < 60; ++frame) {
            Input::SimulateWheel({0, notchesPerFrame});
            Step();
        }
    };
    constexpr float minDistance = 4, initialDistance = 5, maxDistance = 6; // m

    // A single notch of the wheel only moves the camera a part of the way.
    Input::SimulateWheel({0, -1});
    Step(30);
    EXPECT_GT(cameraDistance(), initialDistance + 0.1f);
    EXPECT_LT(cameraDistance(), maxDistance - 0.2f);

    turnWheel(1);
    EXPECT_NEAR(cameraDistance(), minDistance, 0.05f);
    turnWheel(-1);
    EXPECT_NEAR(cameraDistance(), maxDistance, 0.05f);

    // Moving two fingers apart zooms in.
    const Vector2 screenCentre{float(Window::Width()) / 2, float(Window::Height()) / 2};
    const auto touchWithTwoFingers = [&](Touch::Phase phase, float distance) {
        const Vector2 offset{distance / 2, 0};
        Input::SimulateTouch(1, phase, screenCentre - offset);
        Input::SimulateTouch(2, phase, screenCentre + offset);
        Step();
    };
    constexpr float startGap = 60, endGap = 460; // pixels between the fingers
    touchWithTwoFingers(Touch::Phase::Began, startGap);
    for (float gap = startGap + 20; gap <= endGap; gap += 20) touchWithTwoFingers(Touch::Phase::Moved, gap);
    touchWithTwoFingers(Touch::Phase::Ended, endGap);
    Step(30);
    EXPECT_LT(cameraDistance(), initialDistance);
}

} // namespace zento

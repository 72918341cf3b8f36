#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/LandingScreenRotation.h"
#include "tests/support/TestWorld.h"

#include <cmath>

namespace zento {

// Tests the camera that shows the player's car in the main menu.
class ShowroomTest : public TestWorld {
public:
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    LandingScreenRotation* pivot = nullptr; // turns about the origin, together with the camera
    Camera* camera = nullptr;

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
    const Vector2 middle{0.5f, 0.5f}, left{0.1f, 0.5f}, top{0.5f, 0.9f}, bottom{0.5f, 0.1f};
    enum Direction { None, Positive, Negative };
    const struct {
        Vector2 start;
        float distance;
        Direction expectedDirection;
    } cases[] = {{middle, 0.3f, Positive}, {middle, -0.3f, Negative}, {left, 0.3f, None}, {top, 0.3f, None}, {bottom, 0.3f, None}};
    for (const auto& [start, distance, expectedDirection] : cases) {
        const float turnedAngle = Drag(start, distance);
        constexpr float maxIdleAngle = 6; // degrees that the view turns by itself in this time
        Direction direction = None;
        if (turnedAngle > maxIdleAngle) direction = Positive;
        if (turnedAngle < -maxIdleAngle) direction = Negative;
        EXPECT_EQ(direction, expectedDirection) << start.x << " " << start.y << ": " << turnedAngle;
    }

    // Other screens and loading overlays stop the view.
    screens.currentScreen = ScreenName::Settings;
    EXPECT_EQ(Drag(middle, 0.3f), 0);
    screens.currentScreen = ScreenName::MainMenu;
    screens.isLoadingOpened = true;
    EXPECT_EQ(Drag(middle, 0.3f), 0);
    screens.isLoadingOpened = false;

    // Afterwards, the view keeps turning slowly in the direction of the last drag.
    for (const float distance : {0.3f, -0.3f}) {
        Drag(middle, distance);
        const float startAngle = pivot->transform.Euler().y;
        Step(500);
        EXPECT_GT(AngleTurnedSince(startAngle) * distance, 3);
    }
    EXPECT_EQ(camera->transform.LocalPosition().y, 1);
}

TEST_F(ShowroomTest, DraggingTurnsACarOnAPodiumInsteadOfTheView) {
    SceneObject& podium = World::CreateObject("Podium");
    podium.tag = "Podium";
    SceneObject& car = World::CreateObject("Car");
    screens.currentScreen = ScreenName::LoginScreen;
    CarMaker::OnCarCompleted.Raise("PLAYER", car);
    EXPECT_NEAR(camera->transform.LocalEuler().x, 12, 0.01f);

    screens.currentScreen = ScreenName::MainMenu;
    Drag({0.5f, 0.5f}, 0.3f);
    EXPECT_LT(std::remainder(car.transform.Euler().y, 360.0f), -10);
    EXPECT_NEAR(podium.transform.Euler().y, car.transform.Euler().y, 1);
    EXPECT_NEAR(pivot->transform.Euler().y, 270, 0.01f);

    CarMaker::OnCarCompleted.Raise("Player", car);
    EXPECT_EQ(pivot->horizontalReference.Get(), &pivot->object);
}

TEST_F(ShowroomTest, MouseWheelAndPinchGestureZoomWithinLimits) {
    const auto cameraDistance = [&] { return camera->transform.LocalPosition().x; };

    // A single notch of the wheel only moves the camera a part of the way.
    Input::SimulateWheel({0, -1});
    Step(30);
    EXPECT_GT(cameraDistance(), 5.1f);
    EXPECT_LT(cameraDistance(), 5.8f);

    const struct { float notchesPerFrame, expectedLimit; } cases[] = {{1, 4}, {-1, 6}};
    for (const auto& [notchesPerFrame, expectedLimit] : cases) {
        for (int i = 0; i < 60; ++i) {
            Input::SimulateWheel({0, notchesPerFrame});
            Step();
        }
        EXPECT_NEAR(cameraDistance(), expectedLimit, 0.05f);
    }

    // Moving two fingers apart zooms in.
    const Vector2 screenCentre{float(Window::Width()) / 2, float(Window::Height()) / 2};
    const auto touchWithTwoFingers = [&](Touch::Phase phase, float distance) {
        const Vector2 offset{distance / 2, 0};
        Input::SimulateTouch(1, phase, screenCentre - offset);
        Input::SimulateTouch(2, phase, screenCentre + offset);
        Step();
    };
    touchWithTwoFingers(Touch::Phase::Began, 60);
    for (int i = 1; i <= 20; ++i) touchWithTwoFingers(Touch::Phase::Moved, 60 + 20 * float(i));
    touchWithTwoFingers(Touch::Phase::Ended, 460);
    Step(30);
    EXPECT_LT(cameraDistance(), 5);
}

} // namespace zento

#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/LandingScreenRotation.h"
#include "tests/support/TestWorld.h"

#include <cmath>

namespace zento {

class ShowroomTest : public TestWorld {
public:
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    LandingScreenRotation* pivot = nullptr;
    Camera* camera = nullptr;

    ShowroomTest() {
        const World::ConstructionScope construction;
        SceneObject& top = World::CreateObject("Pivot");
        SceneObject& view = World::CreateObject("Camera", &top);
        view.transform.SetLocalPosition({5, 1, 0});
        camera = &view.Add<Camera>();
        pivot = &top.Add<LandingScreenRotation>();
    }
    void SetUp() override {
        Step();
        screens.currentScreen = ScreenName::MainMenu;
    }
    // Degrees that the pivot turns while a finger moves, and for a second after it.
    float Drag(float x, float y, float byX) {
        const Vector2 screen{float(Window::Width()), float(Window::Height())};
        const float before = pivot->transform.Euler().y;
        Input::SimulateTouch(1, Touch::Phase::Began, {x * screen.x, y * screen.y});
        Step();
        for (int i = 1; i <= 5; ++i) {
            Input::SimulateTouch(1, Touch::Phase::Moved, {(x + byX * float(i) / 5) * screen.x, y * screen.y});
            Step();
        }
        Step(); // it rests before it leaves
        Input::SimulateTouch(1, Touch::Phase::Ended, {(x + byX) * screen.x, y * screen.y});
        Step(50);
        return std::remainder(pivot->transform.Euler().y - before, 360.0f);
    }
};

TEST_F(ShowroomTest, APlayerTurnsTheView) {
    constexpr float idle = 6; // degrees at most that it turns by itself meanwhile
    const struct {
        float x, y, byX;
        int turns;
    } drags[] = {{0.5f, 0.5f, 0.3f, 1}, {0.5f, 0.5f, -0.3f, -1}, {0.1f, 0.5f, 0.3f, 0}, {0.5f, 0.9f, 0.3f, 0}, {0.5f, 0.1f, 0.3f, 0}};
    for (const auto& [x, y, byX, turns] : drags) {
        const float turned = Drag(x, y, byX);
        EXPECT_EQ(turned > idle ? 1 : turned < -idle ? -1 : 0, turns) << x << " " << y << ": " << turned;
    }
    screens.currentScreen = ScreenName::Settings;
    EXPECT_EQ(Drag(0.5f, 0.5f, 0.3f), 0);
    screens.currentScreen = ScreenName::MainMenu;
    screens.isLoadingOpened = true;
    EXPECT_EQ(Drag(0.5f, 0.5f, 0.3f), 0);
    screens.isLoadingOpened = false;

    for (const float byX : {0.3f, -0.3f}) {
        Drag(0.5f, 0.5f, byX);
        const float before = pivot->transform.Euler().y;
        Step(500); // left alone, it goes on that way
        EXPECT_GT(std::remainder(pivot->transform.Euler().y - before, 360.0f) * byX, 3);
    }
    EXPECT_EQ(camera->transform.LocalPosition().y, 1);
}

TEST_F(ShowroomTest, ACarOnAPodiumTurnsInTheOtherDirection) {
    SceneObject& podium = World::CreateObject("Podium");
    podium.tag = "Podium";
    SceneObject& car = World::CreateObject("Car");
    screens.currentScreen = ScreenName::LoginScreen;
    CarMaker::OnCarCompleted.Raise("PLAYER", car);
    EXPECT_NEAR(camera->transform.LocalEuler().x, 12, 0.01f);
    screens.currentScreen = ScreenName::MainMenu;
    Drag(0.5f, 0.5f, 0.3f);
    EXPECT_LT(std::remainder(car.transform.Euler().y, 360.0f), -10);
    EXPECT_NEAR(podium.transform.Euler().y, car.transform.Euler().y, 1);
    EXPECT_NEAR(pivot->transform.Euler().y, 270, 0.01f);
    CarMaker::OnCarCompleted.Raise("Player", car);
    EXPECT_EQ(pivot->horizontalReference.Get(), &pivot->object);
}

TEST_F(ShowroomTest, TheWheelAndTwoFingersZoomWithinLimits) {
    const auto distance = [&] { return camera->transform.LocalPosition().x; };
    Input::SimulateWheel({0, -1});
    Step(30);
    EXPECT_GT(distance(), 5.1f);
    EXPECT_LT(distance(), 5.8f) << "a notch goes a part of the way";
    for (const auto& [wheel, limit] : {std::pair{1.0f, 4.0f}, {-1.0f, 6.0f}}) {
        for (int i = 0; i < 60; ++i) {
            Input::SimulateWheel({0, wheel});
            Step();
        }
        EXPECT_NEAR(distance(), limit, 0.05f);
    }
    const float middle = float(Window::Width()) / 2, height = float(Window::Height()) / 2;
    const auto touch = [&](Touch::Phase phase, float apart) {
        for (const int finger : {1, 2}) Input::SimulateTouch(finger, phase, {middle + (finger == 1 ? -apart : apart) / 2, height});
        Step();
    };
    touch(Touch::Phase::Began, 60);
    for (int i = 1; i <= 20; ++i) touch(Touch::Phase::Moved, 60 + 20 * float(i));
    touch(Touch::Phase::Ended, 460);
    Step(30);
    EXPECT_LT(distance(), 5);
}

} // namespace zento

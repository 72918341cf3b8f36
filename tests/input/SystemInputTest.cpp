#include "engine/app/Window.h"
#include "engine/input/ActionMaps.h"
#include "engine/input/Input.h"
#include "tests/support/TestWorld.h"

#include <SDL2/SDL.h>

namespace engine {

// The windowing system's own events, with a window that nobody sees.
class SystemInputTest : public TestWorld {
public:
    void SetUp() override {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
        ASSERT_TRUE(Window::Open("Test", 800, 600));
        Step();
    }
    void TearDown() override {
        Window::Close();
        Window::Resize(1280, 720); // as other tests find it
        Window::focusChanged.Raise(false);
        Step(2);
    }
    void Push(Uint32 type, const std::function<void(SDL_Event&)>& fill) {
        SDL_Event event{};
        event.type = type;
        fill(event);
        SDL_PushEvent(&event);
    }
};

TEST_F(SystemInputTest, KeysMouseAndFingersArrive) {
    Push(SDL_KEYDOWN, [](SDL_Event& e) { e.key.keysym.scancode = SDL_SCANCODE_UP; });
    Push(SDL_MOUSEBUTTONDOWN, [](SDL_Event& e) { e.button = {SDL_MOUSEBUTTONDOWN, 0, 0, 0, SDL_BUTTON_LEFT, SDL_PRESSED, 1, 0, 10, 0}; });
    Push(SDL_FINGERDOWN, [](SDL_Event& e) {
        e.tfinger.fingerId = 77123;
        e.tfinger.x = 0.5f;
        e.tfinger.y = 0.25f;
    });
    Push(SDL_MOUSEBUTTONDOWN, [](SDL_Event& e) {
        e.button.which = SDL_TOUCH_MOUSEID;
        e.button.button = SDL_BUTTON_LEFT;
    }); // the finger again
    Step();
    EXPECT_TRUE(Input::IsKeyDown("upArrow"));
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].position, (Vector2{10, 599})); // the top row
    EXPECT_EQ(Input::Touches()[1].position, (Vector2{400, 450}));
    EXPECT_EQ(Input::Touches()[1].id, 1);
}

TEST_F(SystemInputTest, TheGameIsToldWhenNobodySeesIt) {
    std::string told;
    const int listener = Window::pausedChanged.Add([&](bool paused) { told += paused ? "paused " : "back "; });
    for (const Uint8 change : {SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED, SDL_WINDOWEVENT_RESTORED})
        Push(SDL_WINDOWEVENT, [&](SDL_Event& e) { e.window.event = change; });
    Step();
    Window::pausedChanged.Remove(listener);
    EXPECT_EQ(told, "paused back ");
}

TEST_F(SystemInputTest, GamepadsComeAndGoWhileTheGameRuns) {
    const auto asset = InputActionAsset::Load("input/driving.json");
    ASSERT_TRUE(asset);
    asset->Enable();
    int horns = 0;
    asset->FindAction("Horn")->canceled.Add([&](const ActionContext&) { ++horns; });

    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    Step(2);
    SDL_Joystick* gamepad = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index));
    ASSERT_TRUE(gamepad);
    SDL_JoystickSetVirtualAxis(gamepad, SDL_CONTROLLER_AXIS_LEFTX, -32768);
    SDL_JoystickSetVirtualButton(gamepad, SDL_CONTROLLER_BUTTON_RIGHTSTICK, 1);
    Step(2);
    EXPECT_EQ(asset->FindAction("Steer")->Value(), -1);
    EXPECT_TRUE(asset->FindAction("Horn")->IsPressed());
    SDL_JoystickSetVirtualAxis(gamepad, SDL_CONTROLLER_AXIS_LEFTX, 2500); // does not rest in the middle
    Step(2);
    EXPECT_EQ(asset->FindAction("Steer")->Value(), 0);
    SDL_JoystickDetachVirtual(index);
    Step(2);
    EXPECT_EQ(horns, 1); // what it held is let go
}

} // namespace engine

/*
 * Checks how SDL events and a virtual SDL gamepad reach the game as keys, touches, pauses and
 * input actions. SetUp opens a window that needs no screen, and TearDown closes it and restores
 * the state that other tests rely on. SendEvent puts an event into SDL's queue, so a test sends
 * its input first, calls Step to have it handled, and then looks at the result.
 */
#include "engine/app/Window.h"
#include "engine/input/ActionMaps.h"
#include "engine/input/Input.h"
#include "tests/support/TestWorld.h"

#include <SDL2/SDL.h>

namespace engine {

// Sends events of the windowing system to an invisible window.
class SystemInputTest : public TestWorld {
public:
    static constexpr int width = 800, height = 600; // pixels

    void SetUp() override {
        // SDL reads this hint when its video part starts, so it must be set before the window is
        // opened.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
        ASSERT_TRUE(Window::Open("Test", width, height));
        Step();
    }
    void TearDown() override {
        Window::Close();
        Window::Resize(1280, 720); // the size that other tests expect
        Window::focusChanged.Raise(false);
        // The first frame reports touches that are still held as cancelled, and the second one
        // removes them.
        Step(2);
    }
    void SendEvent(Uint32 type, const std::function<void(SDL_Event&)>& setFields) {
        SDL_Event event{};
        event.type = type;
        setFields(event);
        SDL_PushEvent(&event);
    }
};

TEST_F(SystemInputTest, ReceivesKeysMouseAndTouches) {
    SendEvent(SDL_KEYDOWN, [](SDL_Event& event) { event.key.keysym.scancode = SDL_SCANCODE_UP; });
    SendEvent(SDL_MOUSEBUTTONDOWN, [](SDL_Event& event) {
        event.button.button = SDL_BUTTON_LEFT;
        event.button.state = SDL_PRESSED;
        event.button.clicks = 1;
        event.button.x = 10;
        event.button.y = 0;
    });
    SendEvent(SDL_FINGERDOWN, [](SDL_Event& event) {
        event.tfinger.fingerId = 77123;
        event.tfinger.x = 0.5f;
        event.tfinger.y = 0.25f;
    });
    // The system also reports the touch as a mouse click, which must be ignored.
    SendEvent(SDL_MOUSEBUTTONDOWN, [](SDL_Event& event) {
        event.button.which = SDL_TOUCH_MOUSEID;
        event.button.button = SDL_BUTTON_LEFT;
    });
    Step();

    EXPECT_TRUE(Input::IsKeyDown("upArrow"));
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].position, (Vector2{10, height - 1})); // SDL counts from the top, the game from the bottom
    // SDL gives a finger's position as a fraction of the window: 0.25 from the top of 600 pixels
    // is 450 from the bottom.
    EXPECT_EQ(Input::Touches()[1].position, (Vector2{0.5f * width, 0.75f * height}));
    EXPECT_EQ(Input::Touches()[1].id, 1);
}

TEST_F(SystemInputTest, GameIsPausedOnceWhenItsWindowIsMinimized) {
    std::string changes;
    const int listener = Window::pausedChanged.Add([&](bool isPaused) { changes += isPaused ? "paused " : "continued "; });
    // Each change arrives twice before the next frame, but listeners must be told once.
    for (const Uint8 windowEvent : {SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED, SDL_WINDOWEVENT_RESTORED})
        SendEvent(SDL_WINDOWEVENT, [&](SDL_Event& event) { event.window.event = windowEvent; });
    Step();
    Window::pausedChanged.Remove(listener);
    EXPECT_EQ(changes, "paused continued ");
}

TEST_F(SystemInputTest, GamepadCanBeConnectedAndDisconnectedWhileTheGameRuns) {
    const auto asset = InputActionAsset::Load("input/driving.json");
    ASSERT_TRUE(asset);
    asset->Enable();
    int cancelledHorns = 0;
    asset->FindAction("Horn")->canceled.Add([&](const ActionContext&) { ++cancelledHorns; });

    // The window may lack the focus, and SDL then ignores gamepads unless this hint is set.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    Step(2);
    // SDL finds a joystick by its instance ID once it has been opened, so this also checks that
    // the engine opened it during the two frames.
    SDL_Joystick* gamepad = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index));
    ASSERT_TRUE(gamepad);

    SDL_JoystickSetVirtualAxis(gamepad, SDL_CONTROLLER_AXIS_LEFTX, SDL_JOYSTICK_AXIS_MIN);
    SDL_JoystickSetVirtualButton(gamepad, SDL_CONTROLLER_BUTTON_RIGHTSTICK, 1);
    Step(2);
    EXPECT_EQ(asset->FindAction("Steer")->Value(), -1);
    EXPECT_TRUE(asset->FindAction("Horn")->IsPressed());

    // 2500 of 32767 is about 0.08, which must count as exactly 0.
    SDL_JoystickSetVirtualAxis(gamepad, SDL_CONTROLLER_AXIS_LEFTX, 2500); // a worn stick doesn't return exactly to the middle
    Step(2);
    EXPECT_EQ(asset->FindAction("Steer")->Value(), 0);

    SDL_JoystickDetachVirtual(index);
    Step(2);
    EXPECT_EQ(cancelledHorns, 1); // the button was still held
}

} // namespace engine

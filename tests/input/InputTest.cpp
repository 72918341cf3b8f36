#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "tests/support/TestWorld.h"

namespace engine {

class InputTest : public TestWorld {
    void SetUp() override {
        Window::focusChanged.Raise(false); // lets go of what an earlier test held
        Step(3);
    }
};

TEST_F(InputTest, EveryTouchShowsItsPhasesOneFrameEach) {
    Input::SimulateTouch(1, Touch::Phase::Began, {100, 50});
    Input::SimulateTouch(1, Touch::Phase::Ended, {100, 50}); // a tap quicker than a frame
    Input::SimulateTouch(1, Touch::Phase::Began, {300, 50}); // and the next one at once
    Input::SimulateTouch(2, Touch::Phase::Began, {10, 20});
    Input::SimulateTouch(2, Touch::Phase::Moved, {15, 20});
    std::string seen;
    for (int frame = 0; frame < 4; ++frame) {
        Step();
        for (const Touch& touch : Input::Touches())
            seen += std::to_string(touch.id) + "BMSEC"[int(touch.phase)] + "@" + std::to_string(int(touch.position.x)) + " ";
        seen += "| ";
    }
    EXPECT_EQ(seen, "1B@100 2B@15 | 1E@100 2S@15 | 2S@15 1B@300 | 2S@15 1S@300 | ");
    Window::focusChanged.Raise(false);
    Step();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Cancelled);
    Step();
    EXPECT_TRUE(Input::Touches().empty());
}

TEST_F(InputTest, KeysTellPressHoldAndReleaseAndFallWithTheFocus) {
    std::string heard;
    const int listener = Input::keyChanged.Add(
        [&](const KeyEvent& press) { heard += press.key + (press.isDown ? press.isRepeat ? "=" : "+" : "-") + (press.shift ? "s " : " "); });
    Input::SimulateKey("leftShift", true);
    Input::SimulateKey("w", true);
    Input::SimulateKey("w", true);
    EXPECT_FALSE(Input::IsKeyDown("w")); // not before the next update
    Step();
    EXPECT_TRUE(Input::IsKeyDown("w") && Input::WasKeyPressed("w") && Input::IsKeyDown("shift"));
    Step();
    EXPECT_TRUE(Input::IsKeyDown("w") && !Input::WasKeyPressed("w"));
    Window::focusChanged.Raise(false);
    Step();
    EXPECT_TRUE(!Input::IsKeyDown("w") && Input::WasKeyReleased("w") && !Input::IsKeyDown("shift"));
    EXPECT_EQ(heard, "leftShift+s w+s w=s ");
    Input::keyChanged.Remove(listener);
    Input::SimulateKey("wow", true);
    EXPECT_EQ(complaints, std::vector<std::string>{"Input: there is no key \"wow\"."});
}

} // namespace engine

#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "tests/support/TestWorld.h"

namespace engine {

class InputTest : public TestWorld {
    void SetUp() override {
        Window::focusChanged.Raise(false); // releases the keys and touches that the previous test held
        Step(3);
    }
};

TEST_F(InputTest, EachPhaseOfATouchLastsAtLeastOneFrame) {
    Input::SimulateTouch(1, Touch::Phase::Began, {100, 50});
    Input::SimulateTouch(1, Touch::Phase::Ended, {100, 50}); // this touch begins and ends in the same frame
    Input::SimulateTouch(1, Touch::Phase::Began, {300, 50}); // a second touch with the same ID
    Input::SimulateTouch(2, Touch::Phase::Began, {10, 20});
    Input::SimulateTouch(2, Touch::Phase::Moved, {15, 20});

    const char* phaseNames[] = {"began", "moved", "stationary", "ended", "cancelled"};
    const auto describeTouches = [&] {
        std::string text;
        for (const Touch& touch : Input::Touches()) text += Join(touch.id, " ", phaseNames[int(touch.phase)], " at ", int(touch.position.x), "; ");
        return text;
    };
    const char* expectedTouchesInEachFrame[] = {
        "1 began at 100; 2 began at 15; ", // the movement of finger 2 is included in its beginning
        "1 ended at 100; 2 stationary at 15; ",
        "2 stationary at 15; 1 began at 300; ", // the second touch with ID 1 has waited until the first one was over
        "2 stationary at 15; 1 stationary at 300; ",
    };
    for (const char* expectedTouches : expectedTouchesInEachFrame) {
        Step();
        EXPECT_EQ(describeTouches(), expectedTouches);
    }

    Window::focusChanged.Raise(false);
    Step();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Cancelled);
    Step();
    EXPECT_TRUE(Input::Touches().empty());
}

TEST_F(InputTest, KeysReportPressesAndRepeatsAndAreReleasedWhenFocusIsLost) {
    std::string events;
    const int listener = Input::keyChanged.Add([&](const KeyEvent& event) {
        if (event.shift) events += "shift+";
        events += event.key;
        if (!event.isDown) events += " released";
        else if (event.isRepeat) events += " repeated";
        else events += " pressed";
        events += "; ";
    });

    Input::SimulateKey("leftShift", true);
    Input::SimulateKey("w", true);
    Input::SimulateKey("w", true);
    EXPECT_FALSE(Input::IsKeyDown("w")); // the key only changes at the next update
    Step();
    EXPECT_TRUE(Input::IsKeyDown("w"));
    EXPECT_TRUE(Input::WasKeyPressed("w"));
    EXPECT_TRUE(Input::IsKeyDown("shift"));
    Step();
    EXPECT_TRUE(Input::IsKeyDown("w"));
    EXPECT_FALSE(Input::WasKeyPressed("w")); // only in the first frame

    Window::focusChanged.Raise(false);
    Step();
    EXPECT_FALSE(Input::IsKeyDown("w"));
    EXPECT_TRUE(Input::WasKeyReleased("w"));
    EXPECT_FALSE(Input::IsKeyDown("shift"));
    EXPECT_EQ(events, "shift+leftShift pressed; shift+w pressed; shift+w repeated; ");
    Input::keyChanged.Remove(listener);
}

TEST_F(InputTest, UnknownKeyIsReported) {
    Input::SimulateKey("wow", true);
    EXPECT_EQ(complaints, std::vector<std::string>{"Input: there is no key \"wow\"."});
}

} // namespace engine

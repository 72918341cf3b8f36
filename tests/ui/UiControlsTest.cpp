/*
 * Tests the controls of the user interface from the outside. Simulated fingers touch, move and
 * lift at positions in the window, and the tests check what the game would notice: a stick's axes,
 * held keys, the position of a content, or change events. The canvases are built from JSON, and
 * their objects are looked up by path. Fingers are placed in window pixels but the JSON uses
 * canvas units, so expected distances have to be converted between the two.
 */
#include "engine/input/Devices.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/OnScreenStick.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiTweens.h"
#include "engine/ui/VisibleText.h"
#include "tests/ui/UiTest.h"

namespace engine {

// ---- controls for driving ----

class OnScreenStickTest : public UiTest {
public:
    static constexpr float radius = 50; // pixels; 100 canvas units
    Vector2 centre;

    void SetUp() override {
        UiTest::SetUp();
        CreateCanvas(R"({
            "name": "Stick",
            "components": [
                {"type": "UiRect", "anchor": "bottomLeft", "size": [400, 400]},
                {"type": "Picture"},
                {"type": "OnScreenStick", "control": "<Gamepad>/leftStick", "knob": "Knob", "radius": 100}
            ],
            "children": [{"name": "Knob", "components": [{"type": "UiRect"}]}]
        })");
        centre = CentreOf("Stick");
    }
    // Checks the position of the gamepad's stick, from -1 to 1, and that the knob shows it.
    void ExpectStickAt(float x, float y, const char* situation) {
        Step();
        const InputDevice& gamepad = Devices::Default("Gamepad");
        EXPECT_NEAR(gamepad.Control("leftStick/x"), x, 1e-4) << situation;
        EXPECT_NEAR(gamepad.Control("leftStick/y"), y, 1e-4) << situation;
        EXPECT_LT(Distance(CentreOf("Stick/Knob"), centre + Vector2{x, y} * radius), 0.01f) << situation;
    }
};

TEST_F(OnScreenStickTest, FollowsOneFingerWithinItsRadius) {
    PutFinger(centre + Vector2{radius / 2, 0});
    ExpectStickAt(0.5f, 0, "touched");

    // If the stick followed this finger, it would report 0 and 1. Lifting the finger must not
    // release the stick either.
    const Vector2 top = centre + Vector2{0, radius};
    PutFinger(top, 2);
    LiftFinger(top, 2);
    ExpectStickAt(0.5f, 0, "touched by a second finger");

    // The offset is 500 pixels long, ten times the radius. Only its direction counts then, so the
    // stick reports -300 / 500 = -0.6 and 400 / 500 = 0.8.
    const Vector2 farOutside = centre + Vector2{-300, 400};
    MoveFinger(farOutside);
    ExpectStickAt(-0.6f, 0.8f, "dragged far outside");
    LiftFinger(farOutside);
    ExpectStickAt(0, 0, "released");
}

TEST_F(OnScreenStickTest, ReturnsToTheMiddleWhenItIsHidden) {
    PutFinger(centre - Vector2{0, radius / 5});
    ExpectStickAt(0, -0.2f, "touched");
    // The finger is still down, so hiding alone has to bring the axes and the knob back to the
    // middle. Otherwise the game would keep reading -0.2.
    canvas->Find("Stick")->SetActive(false);
    ExpectStickAt(0, 0, "hidden");
    LiftFinger(centre);
}

// Tests four buttons that act like the keys A, D, W and C. Only A and D accept fingers that slide from one button to another.
class OnScreenButtonTest : public UiTest {
public:
    void SetUp() override {
        UiTest::SetUp();
        // The buttons are 200 units wide with gaps of 100 units, which are 100 and 50 pixels. The
        // finger positions in the tests rely on this.
        CreateCanvas(R"(
            {
                "name": "a",
                "components": [
                    {"type": "UiRect", "anchor": "left", "position": [0, 0], "size": [200, 200]},
                    {"type": "Picture"},
                    {"type": "OnScreenButton", "control": "<Keyboard>/a", "acceptsSlide": true}
                ]
            },
            {
                "name": "d",
                "components": [
                    {"type": "UiRect", "anchor": "left", "position": [300, 0], "size": [200, 200]},
                    {"type": "Picture"},
                    {"type": "OnScreenButton", "control": "<Keyboard>/d", "acceptsSlide": true}
                ]
            },
            {
                "name": "w",
                "components": [
                    {"type": "UiRect", "anchor": "left", "position": [600, 0], "size": [200, 200]},
                    {"type": "Picture"},
                    {"type": "OnScreenButton", "control": "<Keyboard>/w", "takesResting": true}
                ]
            },
            {
                "name": "c",
                "components": [
                    {"type": "UiRect", "anchor": "left", "position": [900, 0], "size": [200, 200]},
                    {"type": "Picture"},
                    {"type": "OnScreenButton", "control": "<Keyboard>/c", "isTap": true}
                ]
            }
        )");
    }
    // Joins the held keys in the order a, d, w, c, so the expected text has to use the same order:
    // "dw" can match, "wd" can't.
    void ExpectHeldKeys(const std::string& expectedKeys, const char* situation) {
        Step(2);
        std::string heldKeys;
        for (const char* key : {"a", "d", "w", "c"})
            if (Input::IsKeyDown(key)) heldKeys += key;
        EXPECT_EQ(heldKeys, expectedKeys) << situation;
    }
};

TEST_F(OnScreenButtonTest, FingerCanSlideToAnotherButton) {
    PutFinger(CentreOf("a"));
    PutFinger(CentreOf("w"), 2);
    ExpectHeldKeys("aw", "two fingers");
    // The button reaches 50 pixels from its centre and the next one begins at 100, so 62 is in the
    // gap. There, the finger keeps its key. It only gives it up for another button that accepts
    // slides.
    MoveFinger(CentreOf("a") + Vector2{62, 0});
    ExpectHeldKeys("aw", "moved off the button");
    MoveFinger(CentreOf("d"));
    ExpectHeldKeys("dw", "moved onto another button that accepts slides");

    MoveFinger(CentreOf("w"));
    // This releases W. The first finger is on that button now but doesn't press it, and keeps
    // holding D instead.
    LiftFinger(CentreOf("w"), 2);
    ExpectHeldKeys("d", "moved onto a button that doesn't accept slides");
    LiftFinger(CentreOf("w"));
    ExpectHeldKeys("", "lifted");
}

TEST_F(OnScreenButtonTest, TapButtonReleasesItsKeyAlthoughTheFingerStays) {
    // The key is already up again when the held keys are checked, so the presses are counted:
    // there has to be one, and not one for each frame that the finger stays.
    int keyPresses = 0;
    const int listener = Input::keyChanged.Add([&](const KeyEvent& event) {
        if (event.key == "c" && event.isDown) ++keyPresses;
    });
    PutFinger(CentreOf("c"));
    Step(4);
    ExpectHeldKeys("", "the finger stays");
    LiftFinger(CentreOf("c"));
    Step(2);
    // The listener refers to a local variable, and keyChanged outlives this test, so the listener
    // must not stay registered.
    Input::keyChanged.Remove(listener);
    EXPECT_EQ(keyPresses, 1);
}

TEST_F(OnScreenButtonTest, FingersCanStayWhileTheButtonsAreHidden) {
    PutFinger(CentreOf("w"));
    PutFinger(CentreOf("a"), 2);
    PutFinger(CentreOf("c"), 3);
    Step(2);

    // While the buttons are hidden, one finger moves to another button, and one is added.
    canvas->SetActive(false);
    ExpectHeldKeys("", "hidden");
    MoveFinger(CentreOf("d"), 2);
    PutFinger(CentreOf("w"), 4);
    canvas->SetActive(true);
    MoveFinger(CentreOf("w") + Vector2{1, 1}); // a thumb never rests completely
    // Finger 2 now holds D instead of A, and W takes the fingers that are already on it. The tap
    // button C isn't held, although finger 3 has never left it.
    ExpectHeldKeys("dw", "shown again");

    LiftFinger(CentreOf("w"));
    ExpectHeldKeys("dw", "one of two fingers on the same button is lifted");
    for (const int finger : {2, 3, 4}) LiftFinger({}, finger);
    ExpectHeldKeys("", "all fingers are lifted");
}

TEST_F(OnScreenButtonTest, FurtherFingersAreIgnoredWithoutMultiTouch) {
    // This setting is shared by all tests and is set back in the last line. Don't use ASSERT in
    // between: a failure would leave the test before that.
    Ui::allowsMultiTouch = false;
    PutFinger(CentreOf("a"));
    PutFinger(CentreOf("w"), 2);
    ExpectHeldKeys("a", "only one finger is allowed");
    LiftFinger(CentreOf("w"), 2);
    canvas->Find("a")->SetActive(false);
    ExpectHeldKeys("", "the button is hidden");
    LiftFinger(CentreOf("a"));
    Ui::allowsMultiTouch = true;
}

// ---- scrolling ----

// Tests a view of 400 x 400 units with a content that is 1400 units high. At first, it shows the upper end.
class ScrollViewTest : public UiTest {
public:
    // These repeat the sizes in the JSON. The content can move by their difference, 1000 units.
    // Position 1 is the upper end, with the content at y = 0, and position 0 is the lower end,
    // with y = 1000.
    static constexpr float viewHeight = 400, contentHeight = 1400; // canvas units
    ScrollView* view = nullptr;
    UiRect* content = nullptr;
    Vector2 centre; // of the view, in window pixels

    void SetUp() override {
        UiTest::SetUp();
        CreateCanvas(R"({
            "name": "View",
            "components": [
                {"type": "UiRect", "size": [400, 400]},
                {"type": "Picture"},
                {"type": "ScrollView", "content": "Content", "verticalBar": "Bar"}
            ],
            "children": [
                {"name": "Content", "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 1400]}]},
                {
                    "name": "Bar",
                    "components": [{"type": "UiRect", "anchor": "stretchRight", "size": [20, 0]}, {"type": "Picture"}, {"type": "ScrollBar", "handle": "Handle"}],
                    "children": [{"name": "Handle", "components": [{"type": "UiRect", "size": [0, 0], "anchorMin": [0, 0], "anchorMax": [1, 1]}]}]
                }
            ]
        })");
        view = &Get<ScrollView>("View");
        content = view->Content();
        centre = CentreOf("View");
    }
    // Returns how far the content has moved up, in canvas units.
    float ContentY() const { return content->AnchoredPosition().y; }
};

TEST_F(ScrollViewTest, ScrollBarFollowsTheViewAndMovesIt) {
    EXPECT_EQ(view->VerticalPosition(), 1);
    float reportedPosition = -1;
    view->changed.Add([&](Vector2 position) { reportedPosition = position.y; });

    ScrollBar& bar = Get<ScrollBar>("View/Bar");
    view->SetVerticalPosition(0.25f);
    Step();
    // A position of 0.25 is three quarters of the way down, so the content has moved up by 0.75 *
    // 1000 = 750 units.
    EXPECT_EQ(content->AnchoredPosition(), (Vector2{0, 0.75f * (contentHeight - viewHeight)}));
    EXPECT_FLOAT_EQ(reportedPosition, 0.25f);
    EXPECT_FLOAT_EQ(bar.Value(), 0.25f);
    // The handle's size is the visible share of the content, 400 / 1400 or about 0.29.
    EXPECT_FLOAT_EQ(bar.HandleSize(), viewHeight / contentHeight);

    bar.SetValue(1);
    EXPECT_EQ(view->VerticalPosition(), 1);
}

TEST_F(ScrollViewTest, ContentSpringsBackAfterItWasDraggedPastItsEnd) {
    constexpr float draggedPixels = 80;
    // The view starts at its upper end, so dragging down pulls the content past it and makes y
    // negative. The finger moves by 160 canvas units, and the content has to follow by more than
    // 20 but less than 160.
    const Vector2 draggedTo = centre - Vector2{0, draggedPixels};
    PutFinger(centre);
    MoveFinger(draggedTo);
    EXPECT_LT(ContentY(), -20);
    EXPECT_GT(ContentY(), -draggedPixels * unitsPerPixel); // the content only follows for a part of the distance

    LiftFinger(draggedTo);
    Step(60); // until the content is at rest
    EXPECT_NEAR(ContentY(), 0, 0.1);
}

TEST_F(ScrollViewTest, SecondFingerOnlyDragsAfterTheFirstOneIsLifted) {
    // With inertia, the content could go on moving after the first finger is lifted, and the
    // comparison with previousY would fail.
    view->hasInertia = false;
    PutFinger(centre);
    MoveFinger(centre + Vector2{0, 60});

    PutFinger(centre, 2);
    const float previousY = ContentY();
    MoveFinger(centre + Vector2{0, 50}, 2);
    EXPECT_EQ(ContentY(), previousY);

    LiftFinger(centre + Vector2{0, 60});
    MoveFinger(centre + Vector2{0, 70}, 2);
    const float pixelsToStartDrag = Ui::dragThreshold * height;
    // The second finger counts from where it was when the first one was lifted, at 50 pixels. From
    // its last 20 pixels, the distance that starts a drag is subtracted. If that were 5 pixels,
    // the content would move by 15 pixels, or 30 units.
    EXPECT_NEAR(ContentY(), previousY + (70 - 50 - pixelsToStartDrag) * unitsPerPixel, 1);
    LiftFinger(centre + Vector2{0, 70}, 2);
}

TEST_F(ScrollViewTest, ContentKeepsMovingAfterAFastDragEvenWhileTheGameIsPaused) {
    Time::SetScale(0);
    PutFinger(centre);
    for (const float y : {20.0f, 40.0f, 60.0f, 80.0f}) MoveFinger(centre + Vector2{0, y});
    LiftFinger(centre + Vector2{0, 80});
    const float releasedAtY = ContentY();
    Step(10); // 0.2 s
    EXPECT_GT(ContentY(), releasedAtY + 20);

    view->StopMoving();
    const float stoppedAtY = ContentY();
    Step(10); // 0.2 s
    EXPECT_EQ(ContentY(), stoppedAtY);
}

TEST_F(ScrollViewTest, ScrollPositionCanBeAnimatedWhileTheGameIsPaused) {
    Time::SetScale(0);
    // The tween goes from the upper end to the lower one. Without InRealTime, it would stand still
    // at a time scale of 0.
    TweenVerticalPosition(*view, 0, 0.2f).InRealTime();
    Step(15); // 0.3 s
    EXPECT_NEAR(view->VerticalPosition(), 0, 0.001);
}

TEST_F(ScrollViewTest, SmallContentIsAlignedByItsPivot) {
    // Starts at the lower end, where the content is 1000 units above its first position, so it has
    // to come back once it no longer fills the view.
    view->SetVerticalPosition(0);
    Step();
    content->SetHeight(100);
    Step(60); // until the content is at rest
    EXPECT_EQ(view->VerticalPosition(), 0);

    // The pivot is at the top.
    const Rect contentRect = content->ScreenRect();
    const Rect viewRect = Get<UiRect>("View").ScreenRect();
    // y grows upwards, so y plus height is the upper edge. The content has to touch the top of the
    // view, although a position of 0 otherwise means the lower end.
    EXPECT_NEAR(contentRect.y + contentRect.height, viewRect.y + viewRect.height, 0.1);
}

// ---- choices ----

class ToggleGroupTest : public UiTest {
public:
    Toggle *a = nullptr, *b = nullptr; // A is on at first
    std::string events;

    void SetUp() override {
        UiTest::SetUp();
        CreateCanvas(R"({
            "name": "Tabs",
            "components": [{"type": "UiRect"}, {"type": "ToggleGroup"}],
            "children": [
                {
                    "name": "A",
                    "components": [{"type": "UiRect", "anchor": "topLeft"}, {"type": "Picture"}, {"type": "Toggle", "group": "..", "isOn": true}]
                },
                {
                    "name": "B",
                    "components": [{"type": "UiRect", "anchor": "topLeft", "position": [200, 0]}, {"type": "Picture"}, {"type": "Toggle", "group": ".."}]
                }
            ]
        })");
        a = &Get<Toggle>("Tabs/A");
        b = &Get<Toggle>("Tabs/B");
        // The listeners are added after the canvas was created, so the events begin empty although
        // A is on.
        a->changed.Add([this](bool isOn) { events += isOn ? "A on " : "A off "; });
        b->changed.Add([this](bool isOn) { events += isOn ? "B on " : "B off "; });
    }
};

TEST_F(ToggleGroupTest, PlayerAlwaysChoosesExactlyOneToggle) {
    Tap(CentreOf("Tabs/B"));
    EXPECT_EQ(events, "A off B on ");

    // The toggle that is on can't be turned off.
    events.clear();
    WaitForNextTap();
    Tap(CentreOf("Tabs/B"));
    EXPECT_TRUE(b->IsOn());
    EXPECT_EQ(events, "");

    // If the group allows it, no toggle needs to be on.
    b->Group()->SetAllowsNone(true);
    WaitForNextTap();
    Tap(CentreOf("Tabs/B"));
    EXPECT_EQ(b->Group()->Chosen(), nullptr);
}

TEST_F(ToggleGroupTest, GameCanChangeTogglesWithoutEvents) {
    // This turns A off just as a tap on B would, but neither toggle reports it.
    b->SetOnWithoutNotify(true);
    EXPECT_FALSE(a->IsOn());
    b->SetOnWithoutNotify(false); // unlike the player, the game can turn off the last toggle
    EXPECT_EQ(b->Group()->Chosen(), nullptr);
    EXPECT_EQ(events, "");

    Tap(CentreOf("Tabs/A"));
    EXPECT_EQ(events, "A on ");
}

TEST_F(UiTest, DropDownShowsTheChosenOptionAndClosesAfterATapOutside) {
    CreateCanvas(R"({
        "name": "Quality",
        "components": [
            {"type": "UiRect", "anchor": "bottomLeft"},
            {"type": "Picture"},
            {"type": "DropDown", "options": ["Low", "High"], "label": "Caption", "list": "List", "item": "List/Item"}
        ],
        "children": [
            {"name": "Caption", "components": [{"type": "Label"}]},
            {
                "name": "List",
                "active": false,
                "components": [{"type": "UiRect", "position": [300, 100]}, {"type": "Canvas", "order": 9}, {"type": "RowLayout", "isColumn": true}],
                "children": [{
                    "name": "Item",
                    "components": [{"type": "UiRect", "size": [100, 40]}, {"type": "Picture"}, {"type": "Button"}],
                    "children": [{"name": "Text", "components": [{"type": "Label"}]}]
                }]
            }
        ]
    })");
    DropDown& quality = Get<DropDown>("Quality");
    int chosenOption = -1;
    quality.changed.Add([&](int option) { chosenOption = option; });

    Tap(CentreOf("Quality"));
    ASSERT_TRUE(quality.IsOpen());
    Step();
    // The names in the list count from 1, but the event counts from 0: "Option2" is "High" and is
    // reported as 1.
    EXPECT_EQ(*VisibleText(*canvas->Find("Quality/List/Option2")), "High");
    Tap(CentreOf("Quality/List/Option2"));
    EXPECT_EQ(chosenOption, 1);
    EXPECT_FALSE(quality.IsOpen());
    EXPECT_EQ(*VisibleText(quality.object), "High");

    // A tap outside the list closes it without choosing an option.
    WaitForNextTap();
    Tap(CentreOf("Quality"));
    EXPECT_TRUE(quality.IsOpen());
    const Vector2 upperRightCorner{width - 10, height - 10};
    Tap(upperRightCorner);
    EXPECT_FALSE(quality.IsOpen());
    EXPECT_EQ(chosenOption, 1);
}

} // namespace engine

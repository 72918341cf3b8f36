#include "engine/ui/Ui.h"

#include "engine/app/Window.h"
#include "engine/device/ScreenKeyboard.h"
#include "engine/input/Devices.h"
#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/OnScreenStick.h"
#include "engine/ui/SafeArea.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/VisibleText.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiGroup.h"
#include "engine/ui/UiPainter.h"
#include "engine/ui/UiTweens.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace engine {

namespace {

// Records the pointer events of its object, and counts the changes of its size.
class EventRecorder : public Component, public PressListener, public HoverListener {
public:
    std::string pointerEvents;
    int sizeChanges = 0;

    void OnPointerDown(PointerEvent&) override { pointerEvents += "down "; }
    void OnPointerUp(PointerEvent&) override { pointerEvents += "up "; }
    void OnPointerEnter(PointerEvent&) override { pointerEvents += "enter "; }
    void OnPointerExit(PointerEvent&) override { pointerEvents += "exit "; }
    void RectSizeChanged() override { ++sizeChanges; }
};
const RegisterComponent<EventRecorder> eventRecorder("UiEventRecorder");

} // namespace

// The window has 1000 x 500 pixels, and the canvas is 2000 x 1000 units large. So two units are one pixel.
class UiTest : public TestWorld {
public:
    SceneObject* canvas = nullptr;

    void SetUp() override { Window::Resize(1000, 500); }
    void TearDown() override {
        EXPECT_EQ(complaints, std::vector<std::string>());
        Window::Resize(1280, 720);
    }

    // Creates a canvas with these children. They are templates in JSON, separated by commas.
    SceneObject& CreateCanvas(const std::string& children) {
        const auto canvasTemplate = Template::FromJson(
            R"({"name": "Canvas", "components": [{"type": "Canvas", "referenceSize": [2000, 1000]}], "children": [)" + children + "]}", "test");
        canvas = canvasTemplate ? canvasTemplate->Instantiate() : nullptr;
        if (!canvas) throw std::runtime_error("The canvas cannot be created: see the error above."); // ends the test
        Step(2);
        return *canvas;
    }
    // Returns a component of an object on the canvas.
    template <class T> T& Get(const char* path) { return *canvas->Find(path)->Get<T>(); }
    // Returns the middle of an object in window pixels.
    Vector2 CentreOf(const char* path) { return Get<UiRect>(path).ScreenRect().Centre(); }

    // ---- input; each of these functions runs at least one frame ----
    void PutFinger(Vector2 position, int finger = 1) { SendTouch(Touch::Phase::Began, position, finger); }
    void MoveFinger(Vector2 position, int finger = 1) { SendTouch(Touch::Phase::Moved, position, finger); }
    void LiftFinger(Vector2 position, int finger = 1) { SendTouch(Touch::Phase::Ended, position, finger); }
    void Tap(Vector2 position) {
        PutFinger(position);
        LiftFinger(position);
    }
    void TypeText(const std::string& text) {
        Input::SimulateText(text);
        Step();
    }
    void PressKey(const std::string& key) {
        Input::SimulateKey(key, true);
        Step();
        Input::SimulateKey(key, false);
        Step();
    }

private:
    void SendTouch(Touch::Phase phase, Vector2 position, int finger) {
        Input::SimulateTouch(finger, phase, position);
        Step();
    }
};

static void ExpectNear(const Rect& actual, const Rect& expected, const char* description) {
    constexpr float tolerance = 0.01f;
    const bool isNear = std::abs(actual.x - expected.x) < tolerance && std::abs(actual.y - expected.y) < tolerance &&
                        std::abs(actual.width - expected.width) < tolerance && std::abs(actual.height - expected.height) < tolerance;
    EXPECT_TRUE(isNear) << description << ": " << actual.x << ", " << actual.y << ", " << actual.width << " x " << actual.height;
}

TEST_F(UiTest, RectsFollowTheirAnchorsWhenTheWindowIsResized) {
    const struct {
        const char* fields;
        Rect pixels;              // in a window of 1000 x 500
        Rect pixelsAfterResizing; // in a window of 1200 x 600
    } cases[] = {
        {R"("anchor": "topLeft", "position": [20, -10], "size": [100, 50])", {10, 470, 50, 25}, {12, 564, 60, 30}},
        {R"("anchor": "bottomRight", "size": [100, 50])", {950, 0, 50, 25}, {1140, 0, 60, 30}},
        {R"("anchor": "stretch", "margins": [100, 40, 20, 60])", {50, 30, 940, 450}, {60, 36, 1128, 540}},
        {R"("anchorMin": [0, 0.5], "anchorMax": [0.5, 0.5], "pivot": [0, 0], "size": [-200, 100], "position": [40, 0])",
         {20, 250, 400, 50},
         {24, 300, 480, 60}},
    };
    for (const auto& [fields, pixels, pixelsAfterResizing] : cases) {
        CreateCanvas(std::string(R"({"name": "Box", "components": [{"type": "UiRect", )") + fields + "}]}");
        ExpectNear(Get<UiRect>("Box").ScreenRect(), pixels, fields);
        Window::Resize(1200, 600);
        ExpectNear(Get<UiRect>("Box").ScreenRect(), pixelsAfterResizing, fields);

        Window::Resize(1000, 500);
        World::DestroyNow(canvas);
    }
}

TEST_F(UiTest, SafeAreaLeavesOutTheInsetsInEveryWindowSize) {
    CreateCanvas(R"({"name": "Safe", "components": [{"type": "SafeArea", "keepsBottom": false}]})");
    SafeArea::SetInsets(100, 0, 50, 20);
    ExpectNear(Get<UiRect>("Safe").ScreenRect(), {100, 0, 850, 500}, "with a notch");
    Window::Resize(1200, 600);
    ExpectNear(Get<UiRect>("Safe").ScreenRect(), {100, 0, 1050, 600}, "with a notch, in a larger window");
    SafeArea::SetInsets(0, 0, 0, 0);
    ExpectNear(Get<UiRect>("Safe").ScreenRect(), {0, 0, 1200, 600}, "without a notch");
}

TEST_F(UiTest, AnchoredAndLocalPositionsStayConsistentWhenRectsMoveOrResize) {
    CreateCanvas(R"({"name": "Panel", "components": [{"type": "UiRect", "size": [400, 200], "pivot": [0, 0]}], "children": [
        {"name": "Corner", "components": [{"type": "UiRect", "anchor": "topRight", "size": [10, 10], "position": [-5, -5]}, {"type": "UiEventRecorder"}]},
        {"name": "Top", "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 20]}, {"type": "UiEventRecorder"}]}]})");
    UiRect& panel = Get<UiRect>("Panel");
    UiRect& corner = Get<UiRect>("Panel/Corner"); // at the upper right corner of the panel
    UiRect& top = Get<UiRect>("Panel/Top");       // as wide as the panel
    EXPECT_EQ(corner.transform.LocalPosition(), (Vector3{395, 195, 0}));
    corner.transform.SetLocalPosition({390, 150, 0});
    EXPECT_EQ(corner.AnchoredPosition(), (Vector2{-10, -50}));

    panel.SetSize({600, 300});
    EXPECT_EQ(corner.transform.LocalPosition(), (Vector3{590, 250, 0}));
    EXPECT_EQ(top.Size(), (Vector2{600, 20}));
    EXPECT_EQ(top.object.Get<EventRecorder>()->sizeChanges, 1);
    EXPECT_EQ(corner.object.Get<EventRecorder>()->sizeChanges, 0);

    const Rect previousRect = top.ScreenRect();
    top.object.SetParent(canvas); // the rectangle stays where it is on the screen
    ExpectNear(top.ScreenRect(), previousRect, "moved to another parent");
    top.object.SetParent(&panel.object, SceneObject::KeepPose::Local);
    EXPECT_EQ(top.OffsetMax().x - top.OffsetMin().x, top.SizeOffset().x);

    // Points on the screen are converted correctly, even if the panel is rotated and scaled.
    panel.transform.SetLocalEuler({0, 0, 90});
    panel.transform.SetLocalScale(2);
    const Vector2 cornerCentre = panel.ToLocalPoint(corner.ScreenRect().Centre());
    EXPECT_LT(Distance(cornerCentre, {590 - 5, 250 - 5}), 0.01f);
}

TEST_F(UiTest, LayoutsArrangeTheirChildrenAndFitTheirSizeToThem) {
    CreateCanvas(R"({"name": "Column",
          "components": [
            {"type": "UiRect", "anchor": "topLeft", "size": [300, 0]},
            {"type": "ContentFitter"},
            {"type": "RowLayout", "isColumn": true, "spacing": 10, "padding": [20, 5, 20, 5], "sizesWidth": true, "sizesHeight": true, "fillsWidth": true}],
          "children": [
            {"name": "Text", "components": [{"type": "Label", "isWrapped": true, "text": "one two three four five six seven eight nine ten eleven twelve"}]},
            {"name": "Fixed", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [50, 40]}]},
            {"name": "Hidden", "active": false, "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [50, 400]}]}]},
        {"name": "Row",
          "components": [{"type": "UiRect", "size": [500, 100]}, {"type": "RowLayout", "spacing": 10, "sizesWidth": true}],
          "children": [
            {"name": "Fixed", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [90, -1]}]},
            {"name": "Flexible", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [100, -1], "flexible": [1, -1]}]}]},
        {"name": "Grid",
          "components": [{"type": "UiRect", "size": [230, 10]}, {"type": "ContentFitter"}, {"type": "GridLayout", "cellSize": [50, 40], "spacing": [10, 10]}],
          "children": [
            {"name": "1", "components": [{"type": "UiRect"}]},
            {"name": "2", "components": [{"type": "UiRect"}]},
            {"name": "3", "components": [{"type": "UiRect"}]},
            {"name": "4", "components": [{"type": "UiRect"}]},
            {"name": "5", "components": [{"type": "UiRect"}]}]})");
    constexpr float padding = 5, spacing = 10, fixedHeight = 40;
    constexpr float columnHeightWithoutText = padding + spacing + fixedHeight + padding;
    const UiRect &column = Get<UiRect>("Column"), &text = Get<UiRect>("Column/Text");
    EXPECT_EQ(text.Width(), 260);
    EXPECT_GT(Get<Label>("Column/Text").ShownLayout().lines.size(), 2u);
    EXPECT_FLOAT_EQ(column.Height(), text.Height() + columnHeightWithoutText);
    EXPECT_EQ(Get<UiRect>("Column/Fixed").AnchoredPosition().y, -padding - text.Height() - spacing - fixedHeight / 2);
    EXPECT_EQ(Get<UiRect>("Row/Flexible").Width(), 400);
    EXPECT_EQ(Get<UiRect>("Grid").Height(), 90); // two rows
    EXPECT_EQ(Get<UiRect>("Grid/5").AnchoredPosition(), (Vector2{25, -70}));

    Get<Label>("Column/Text").SetText("short");
    Ui::LayOutNow(*canvas);
    EXPECT_EQ(Get<Label>("Column/Text").ShownLayout().lines.size(), 1u);
    EXPECT_FLOAT_EQ(column.Height(), text.Height() + columnHeightWithoutText);
}

TEST_F(UiTest, TapClicksTheTopmostButtonAndDragClicksNothing) {
    CreateCanvas(R"({"name": "List",
          "components": [{"type": "UiRect", "size": [600, 400]}, {"type": "Picture"}, {"type": "ScrollView", "content": "Content"}],
          "children": [{"name": "Content", "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 1200]}], "children": [
            {"name": "Button", "components": [
              {"type": "UiRect", "anchor": "topLeft", "size": [200, 100]}, {"type": "Picture"}, {"type": "Button"}, {"type": "UiEventRecorder"}]}]}]},
        {"name": "Group",
          "components": [{"type": "UiRect", "anchor": "topLeft", "size": [100, 100]}, {"type": "UiGroup"}],
          "children": [{"name": "Button", "components": [{"type": "UiRect", "anchor": "stretch"}, {"type": "Picture"}, {"type": "Button"}]}]})");
    int listClicks = 0, groupClicks = 0;
    Get<Button>("List/Content/Button").clicked.Add([&] { ++listClicks; });
    Get<Button>("Group/Button").clicked.Add([&] { ++groupClicks; });
    const Vector2 listButton = CentreOf("List/Content/Button"), groupButton = CentreOf("Group/Button");

    Tap(listButton);
    EXPECT_EQ(listClicks, 1);
    EXPECT_EQ(Get<EventRecorder>("List/Content/Button").pointerEvents, "enter down up exit ");

    // Dragging the button scrolls the list.
    const Vector2 draggedTo = listButton + Vector2{0, 30};
    PutFinger(listButton);
    EXPECT_TRUE(Ui::IsPointerOver());
    MoveFinger(draggedTo);
    LiftFinger(draggedTo);
    EXPECT_EQ(listClicks, 1);
    EXPECT_GT(Get<UiRect>("List/Content").AnchoredPosition().y, 20);
    EXPECT_FALSE(Ui::IsPointerOver());
    Tap(draggedTo); // this tap only stops the list, which is still moving
    EXPECT_EQ(listClicks, 1);
    Get<ScrollView>("List").SetVerticalPosition(1);
    Step(30);

    // Two fingers can press different buttons at the same time.
    Input::SimulateTouch(1, Touch::Phase::Began, listButton);
    Input::SimulateTouch(2, Touch::Phase::Began, groupButton);
    Step(2);
    Input::SimulateTouch(2, Touch::Phase::Ended, groupButton);
    Input::SimulateTouch(1, Touch::Phase::Ended, listButton);
    Step(2);
    EXPECT_EQ(listClicks, 2);
    EXPECT_EQ(groupClicks, 1);

    UiGroup& group = Get<UiGroup>("Group");
    group.SetInteractable(false);
    Tap(groupButton);
    EXPECT_EQ(groupClicks, 1);
    EXPECT_EQ(Ui::ObjectAt(groupButton), canvas->Find("Group/Button"));
    group.SetBlocksPointers(false);
    Step();
    EXPECT_EQ(Ui::ObjectAt(groupButton), nullptr);

    // A covered button can't be clicked with the enter key. When the cover disappears, further quick taps don't click the button either: the player
    // may not have noticed that the cover is gone.
    Get<Button>("List/Content/Button").Select();
    const auto coverTemplate = Template::FromJson(
        R"({"name": "Cover", "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Picture"}, {"type": "Button"}]})", "cover");
    SceneObject* cover = coverTemplate->Instantiate(canvas);
    cover->Get<Button>()->clicked.Add([cover] { cover->SetActive(false); });
    Step();
    PressKey("enter");
    EXPECT_EQ(listClicks, 2);
    for (int i = 0; i < 3; ++i) Tap(listButton);
    EXPECT_EQ(listClicks, 2);
    Step(30);
    Tap(listButton);
    EXPECT_EQ(listClicks, 3);
}

TEST_F(UiTest, DoubleClickCountsOnceUnlessTheButtonTakesQuickTaps) {
    CreateCanvas(R"({"name": "Normal", "components": [{"type": "UiRect", "anchor": "left"}, {"type": "Picture"}, {"type": "Button"}]},
            {"name": "Quick", "components": [{"type": "UiRect", "anchor": "right"}, {"type": "Picture"}, {"type": "Button", "takesQuickTaps": true}]})");
    for (const auto& [name, clicksOfDoubleClick] : {std::pair("Normal", 1), std::pair("Quick", 2)}) {
        Button& button = Get<Button>(name);
        int clicks = 0;
        button.clicked.Add([&] { ++clicks; });

        // A tap before the button accepts input isn't part of the double click.
        button.SetInteractable(false);
        Tap(CentreOf(name));
        button.SetInteractable(true);
        Tap(CentreOf(name));
        Tap(CentreOf(name));
        EXPECT_EQ(clicks, clicksOfDoubleClick) << name;

        // The enter key and a later tap always count.
        clicks = 0;
        PressKey("enter");
        Step(30);
        Tap(CentreOf(name));
        EXPECT_EQ(clicks, 2) << name;
    }
}

TEST_F(UiTest, OnScreenStickFollowsOneFingerWithinItsRadius) {
    CreateCanvas(R"({"name": "Stick",
        "components": [
            {"type": "UiRect", "anchor": "bottomLeft", "size": [400, 400]},
            {"type": "Picture"},
            {"type": "OnScreenStick", "control": "<Gamepad>/leftStick", "knob": "Knob", "radius": 100}],
        "children": [{"name": "Knob", "components": [{"type": "UiRect"}]}]})");
    const UiRect& knob = Get<UiRect>("Stick/Knob");
    const Vector2 centre = CentreOf("Stick");
    constexpr float radius = 50; // pixels
    const auto expectStickAt = [&](float x, float y, const char* situation) {
        Step();
        const InputDevice& gamepad = Devices::Default("Gamepad");
        EXPECT_NEAR(gamepad.Control("leftStick/x"), x, 1e-4) << situation;
        EXPECT_NEAR(gamepad.Control("leftStick/y"), y, 1e-4) << situation;
        EXPECT_LT(Distance(knob.ScreenRect().Centre(), centre + Vector2{x, y} * radius), 0.01f) << situation;
    };

    PutFinger(centre + Vector2{25, 0});
    expectStickAt(0.5f, 0, "touched");
    PutFinger(centre + Vector2{0, 50}, 2);
    LiftFinger(centre + Vector2{0, 50}, 2);
    expectStickAt(0.5f, 0, "touched by a second finger");
    const Vector2 farOutside = centre + Vector2{-300, 400};
    MoveFinger(farOutside);
    expectStickAt(-0.6f, 0.8f, "dragged far outside");
    LiftFinger(farOutside);
    expectStickAt(0, 0, "released");

    PutFinger(centre - Vector2{0, 10});
    expectStickAt(0, -0.2f, "touched again");
    canvas->Find("Stick")->SetActive(false);
    expectStickAt(0, 0, "hidden");
    canvas->Find("Stick")->SetActive(true);
    MoveFinger(centre);
    LiftFinger(centre);
}

TEST_F(UiTest, OnScreenButtonsHoldTheirKeysWhileFingersTouchThem) {
    const auto buttonJson = [](const std::string& key, int x, const std::string& option) {
        return R"({"name": ")" + key + R"(", "components": [{"type": "UiRect", "anchor": "left", "position": [)" + std::to_string(x) +
               R"(, 0], "size": [200, 200]}, {"type": "Picture"}, {"type": "OnScreenButton", "control": "<Keyboard>/)" + key + R"(", ")" + option +
               R"(": true}]})";
    };
    CreateCanvas(buttonJson("a", 0, "acceptsSlide") + "," + buttonJson("d", 300, "acceptsSlide") + "," + buttonJson("w", 600, "takesResting") + "," +
                 buttonJson("c", 900, "isTap"));
    const auto expectHeldKeys = [&](const std::string& expectedKeys, const char* situation) {
        Step(2);
        std::string heldKeys;
        for (const char* key : {"a", "d", "w", "c"})
            if (Input::IsKeyDown(key)) heldKeys += key;
        EXPECT_EQ(heldKeys, expectedKeys) << situation;
    };

    PutFinger(CentreOf("a"));
    PutFinger(CentreOf("w"), 2);
    expectHeldKeys("aw", "two fingers");
    MoveFinger(CentreOf("a") + Vector2{62, 0});
    expectHeldKeys("aw", "moved off the button");
    MoveFinger(CentreOf("d"));
    expectHeldKeys("dw", "moved onto another button that accepts slides");
    MoveFinger(CentreOf("w"));
    LiftFinger(CentreOf("w"), 2);
    expectHeldKeys("d", "moved onto a button that doesn't accept slides");
    LiftFinger(CentreOf("w"));
    expectHeldKeys("", "lifted");

    // With isTap, the key is released although the finger stays.
    int keyPresses = 0;
    const int listener = Input::keyChanged.Add([&](const KeyEvent& event) {
        if (event.key == "c" && event.isDown) ++keyPresses;
    });
    PutFinger(CentreOf("c"));
    Step(4);
    expectHeldKeys("", "tap button");
    LiftFinger(CentreOf("c"));
    Step(2);
    Input::keyChanged.Remove(listener);
    EXPECT_EQ(keyPresses, 1);

    // Hide the buttons while fingers touch them. Meanwhile, one finger stays where it is, one moves to another button, and one is added.
    PutFinger(CentreOf("w"));
    PutFinger(CentreOf("a"), 2);
    PutFinger(CentreOf("c"), 3);
    Step(2);
    canvas->SetActive(false);
    expectHeldKeys("", "hidden");
    MoveFinger(CentreOf("d"), 2);
    PutFinger(CentreOf("w"), 4);
    canvas->SetActive(true);
    MoveFinger(CentreOf("w") + Vector2{1, 1}); // a thumb never rests completely
    expectHeldKeys("dw", "shown again");
    LiftFinger(CentreOf("w"));
    expectHeldKeys("dw", "one of two fingers on the same button is lifted");
    for (const int finger : {2, 3, 4}) LiftFinger({}, finger);
    expectHeldKeys("", "all fingers are lifted");

    Ui::allowsMultiTouch = false;
    PutFinger(CentreOf("a"));
    PutFinger(CentreOf("w"), 2);
    expectHeldKeys("a", "only one finger is allowed");
    LiftFinger(CentreOf("w"), 2);
    canvas->Find("a")->SetActive(false);
    expectHeldKeys("", "the button is hidden");
    LiftFinger(CentreOf("a"));
    Ui::allowsMultiTouch = true;
}

TEST_F(UiTest, PainterCutsOffMeshesAndTheirTexturesAtTheClipArea) {
    UiPainter painter;
    painter.state.clip = {.left = 10, .bottom = 20, .right = 50, .top = 1000};
    const auto texture = Texture::FromPixels({1, 1, {0xFFFFFFFFu}}, false);
    const Rect partlyVisible{0, 0, 100, 100}, invisible{60, 0, 100, 100};
    for (const Rect& rect : {partlyVisible, invisible}) {
        UiMesh mesh;
        mesh.AddQuad(rect, {0, 1}, {1, 0}, Colour::White());
        painter.Add(mesh, texture);
    }

    const UiGeometry geometry = painter.Finish();

    float visibleArea = 0;
    for (size_t i = 0; i + 2 < geometry.indices.size(); i += 3) {
        const auto corner = [&](size_t number) { return geometry.vertices[geometry.indices[i + number]].position; };
        const Vector2 side1 = corner(1) - corner(0), side2 = corner(2) - corner(0);
        visibleArea += std::abs(side1.x * side2.y - side1.y * side2.x) / 2;
    }
    EXPECT_NEAR(visibleArea, 40 * 80, 0.1f);
    for (const UiGeometry::Vertex& vertex : geometry.vertices) {
        EXPECT_TRUE(vertex.position.x >= 10 && vertex.position.x <= 50 && vertex.position.y >= 20);
        EXPECT_LT(Distance(vertex.uv, {vertex.position.x / 100, 1 - vertex.position.y / 100}), 1e-4f);
    }
}

TEST_F(UiTest, ScrollViewFollowsFingersSpringsBackAndKeepsMoving) {
    CreateCanvas(R"({"name": "View",
        "components": [
            {"type": "UiRect", "size": [400, 400]},
            {"type": "Picture"},
            {"type": "ScrollView", "content": "Content", "verticalBar": "Bar"}],
        "children": [
            {"name": "Content", "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 1400]}]},
            {"name": "Bar",
                "components": [{"type": "UiRect", "anchor": "stretchRight", "size": [20, 0]}, {"type": "Picture"}, {"type": "ScrollBar", "handle": "Handle"}],
                "children": [{"name": "Handle", "components": [{"type": "UiRect", "size": [0, 0], "anchorMin": [0, 0], "anchorMax": [1, 1]}]}]}]})");
    ScrollView& view = Get<ScrollView>("View");
    ScrollBar& bar = Get<ScrollBar>("View/Bar");
    UiRect& content = *view.Content();
    const auto contentY = [&] { return content.AnchoredPosition().y; };
    EXPECT_EQ(view.VerticalPosition(), 1);

    float reportedPosition = -1;
    view.changed.Add([&](Vector2 position) { reportedPosition = position.y; });
    view.SetVerticalPosition(0.25f);
    Step();
    EXPECT_EQ(content.AnchoredPosition(), (Vector2{0, 750}));
    EXPECT_FLOAT_EQ(reportedPosition, 0.25f);
    EXPECT_FLOAT_EQ(bar.Value(), 0.25f);
    EXPECT_FLOAT_EQ(bar.HandleSize(), 400.0f / 1400);
    bar.SetValue(1);
    EXPECT_EQ(view.VerticalPosition(), 1);

    // The content can be dragged past its end, but only by a part of the distance. Then it springs back.
    const Vector2 centre = CentreOf("View");
    PutFinger(centre);
    MoveFinger(centre - Vector2{0, 80});
    EXPECT_LT(contentY(), -20);
    EXPECT_GT(contentY(), -160);
    LiftFinger(centre - Vector2{0, 80});
    Step(60);
    EXPECT_NEAR(contentY(), 0, 0.1);

    // The content follows the first finger. When that finger is lifted, the content follows the second one.
    PutFinger(centre);
    MoveFinger(centre + Vector2{0, 60});
    PutFinger(centre, 2);
    const float contentYBefore = contentY();
    MoveFinger(centre + Vector2{0, 50}, 2);
    EXPECT_EQ(contentY(), contentYBefore);
    view.hasInertia = false;
    LiftFinger(centre + Vector2{0, 60});
    MoveFinger(centre + Vector2{0, 70}, 2);
    EXPECT_NEAR(contentY(), contentYBefore + 28, 1); // 20 pixels are 40 units, less what it takes to start a drag
    LiftFinger(centre + Vector2{0, 70}, 2);
    view.hasInertia = true;

    // The content keeps moving after a fast drag, even while the game is paused.
    Time::SetScale(0);
    PutFinger(centre);
    for (int i = 1; i <= 4; ++i) MoveFinger(centre + Vector2{0, 20.0f * float(i)});
    LiftFinger(centre + Vector2{0, 80});
    const float contentYAtRelease = contentY();
    Step(10);
    EXPECT_GT(contentY(), contentYAtRelease + 20);
    view.StopMoving();
    const float contentYAtStop = contentY();
    Step(10);
    EXPECT_EQ(contentY(), contentYAtStop);

    TweenVerticalPosition(view, 0, 0.2f).InRealTime();
    Step(15);
    EXPECT_NEAR(view.VerticalPosition(), 0, 0.001);

    // Content that is smaller than the view is aligned by its pivot, which is at the top.
    content.SetHeight(100);
    Step(60);
    const Rect contentRect = content.ScreenRect(), viewRect = Get<UiRect>("View").ScreenRect();
    EXPECT_NEAR(contentRect.y + contentRect.height, viewRect.y + 200, 0.1);
    EXPECT_EQ(view.VerticalPosition(), 0);
}

TEST_F(UiTest, TextLayoutAppliesMarkupButNotInPlayerNamesOrInvalidText) {
    const struct {
        const char *text, *textWithoutMarkup;
        size_t lineCount, markCount;
    } cases[] = {
        {"a <b>b</b> <i>c<color=#F00> d</i> e", "a b c d e", 1, 0},
        {"1<size=35>ST", "1ST", 1, 0},
        {"a<br>b\nc\n", "a\nb\nc\n", 4, 0},
        {"x < y > z <unknown> <3", "x < y > z <unknown> <3", 1, 0},
        {"<mark=#E5AD0F50 padding='22,22,5,5'><align=right><line-height=1.1em>Hi</align></mark><line-height=0.5em><br>", "Hi\n", 2, 1},
        {"</b></color><size=bad>fine", "fine", 1, 0},
        {"\xff\xfe broken \xe2\x82", "\xEF\xBF\xBD\xEF\xBF\xBD broken \xEF\xBF\xBD", 1, 0}, // invalid UTF-8
        {"\xe0\x80\xbc/b>x", "\xEF\xBF\xBD/b>x", 1, 0},                                     // a "<" that is encoded with more bytes than necessary
        {"", "", 1, 0},
    };
    TextLayout::Style style;
    style.font = &Font::Default();
    style.hasMarkup = true;
    for (const auto& [text, textWithoutMarkup, lineCount, markCount] : cases) {
        EXPECT_EQ(WithoutMarkup(text), textWithoutMarkup);
        const TextLayout layout = TextLayout::Make(text, style);
        EXPECT_EQ(layout.lines.size(), lineCount) << text;
        EXPECT_EQ(layout.marks.size(), markCount) << text;
    }

    // LiteralText shows a player's name unchanged, alone and inside another text. Only line breaks and invisible control characters are removed.
    const struct {
        const char *name, *shownName;
    } names[] = {
        {"<b>me</b>", "<b>me</b>"}, {"<size=90>x", "<size=90>x"}, {"two\r\nlines", "two  lines"}, {"\u202Eevil\u2069\u2066", "evil"}, {"\uFDD1<b>", "<b>"}};
    for (const auto& [name, shownName] : names)
        for (const bool hasMarkup : {true, false}) {
            style.hasMarkup = hasMarkup;
            EXPECT_EQ(WithoutMarkup(LiteralText(name), hasMarkup), shownName);
            const std::string before = "1 < ", after = " > 0";
            const TextLayout layout = TextLayout::Make(before + LiteralText(name) + after, style);
            EXPECT_EQ(layout.lines.size(), 1u) << name;
            EXPECT_EQ(layout.glyphs.size(), before.size() + DecodeUtf8(shownName).size() + after.size()) << name;
            EXPECT_EQ(layout.glyphs.back().size, style.size) << name;
        }
    style.hasMarkup = true;

    const TextLayout sizes = TextLayout::Make("a<size=200%>b<size=10>c</size>d</size>e", style);
    EXPECT_EQ(sizes.glyphs[1].size, 60);
    EXPECT_EQ(sizes.glyphs[2].size, 10);
    EXPECT_EQ(sizes.glyphs[3].size, 60);
    EXPECT_EQ(sizes.glyphs[4].size, 30);

    const float width = 400;
    const TextLayout alignments = TextLayout::Make("<align=right>r</align><br><align=center>c</align><br><align=flush><margin-left=2em>f f f", style, width);
    const TextLayout::Line &rightLine = alignments.lines[0], &centredLine = alignments.lines[1], &flushLine = alignments.lines[2];
    EXPECT_NEAR(rightLine.left + rightLine.width, width, 0.01);
    EXPECT_NEAR(centredLine.left + centredLine.left + centredLine.width, width, 0.01);
    EXPECT_NEAR(flushLine.left, 60, 0.01);
    EXPECT_NEAR(flushLine.left + flushLine.width, width, 0.01);
}

TEST_F(UiTest, HighlightsOfNeighbouringLinesDoNotOverlap) {
    TextLayout::Style style;
    style.font = &Font::Default();
    style.hasMarkup = true;
    const TextLayout layout = TextLayout::Make("<mark=#FF000080 padding='9,9,9,9'>a long line<br>short<br>again a long line", style);
    const std::vector<Rect> selectionRects = layout.AreasOfCharacters(3, 25);
    std::vector<Rect> markRects;
    for (const TextLayout::Mark& mark : layout.marks) markRects.push_back(mark.area);

    const auto overlapSize = [](const Rect& a, const Rect& b) { // the smaller side of the area that both share; negative if they don't touch
        const float width = std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x);
        const float height = std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y);
        return std::min(width, height);
    };
    for (const auto& rects : {selectionRects, markRects}) {
        EXPECT_GE(rects.size(), 3u);
        for (size_t i = 0; i < rects.size(); ++i)
            for (size_t other = 0; other < i; ++other) EXPECT_LE(overlapSize(rects[i], rects[other]), 0.01f) << i << " and " << other;
    }

    // There is no gap between two lines either.
    EXPECT_EQ(selectionRects[1].y + selectionRects[1].height, selectionRects[0].y);
}

TEST_F(UiTest, AllScriptsAndEmojiAreShapedCorrectly) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    const std::shared_ptr<const Font> font = LoadAsset<Font>("ui/fonts/text.json");
    TextLayout::Style style;
    style.font = font.get();
    const struct {
        const char* text;
        size_t glyphCount; // less than the number of characters if some of them are joined
        bool isRightToLeft;
        bool isColoured;
    } cases[] = {
        {"Ada", 3, false, false}, {"Ёж", 2, false, false},      {"漢字", 2, false, false}, {"क्ष", 1, false, false},
        {"سلام", 3, true, false}, // the second and third letter are joined
        {"שלום", 4, true, false}, {"e\u0301", 1, false, false}, {"😀🔥", 2, false, true},    {"👨‍👩‍👧", 1, false, true},
        {"🇮🇳", 1, false, true},   {"❤️", 1, false, true},
    };
    for (const auto& [text, glyphCount, isRightToLeft, isColoured] : cases) {
        const TextLayout layout = TextLayout::Make(text, style);
        size_t visibleGlyphCount = 0;
        for (const TextLayout::Glyph& glyph : layout.glyphs) {
            const GlyphAtlas::Image& image = GlyphAtlas::FindOrDraw(glyph.glyph, 40, 0);
            if (image.width > 0) ++visibleGlyphCount;
            EXPECT_EQ(glyph.glyph.isColoured, isColoured) << text;
            EXPECT_NE(glyph.glyph.index, font->FindGlyph('?').index) << text; // "?" would stand for a missing character
        }
        EXPECT_EQ(visibleGlyphCount, glyphCount) << text;
        const bool runsToTheLeft = layout.CaretPosition(1).x < layout.CaretPosition(0).x;
        EXPECT_EQ(runsToTheLeft, isRightToLeft) << text;
        for (const int caretIndex : {0, layout.lines[0].lastCharacter}) EXPECT_EQ(layout.CaretIndexAt(layout.CaretPosition(caretIndex)), caretIndex) << text;
    }

    // The same Arabic letter has different shapes at the beginning, in the middle and at the end of a word.
    std::set<uint32_t> shapes;
    for (const TextLayout::Glyph& glyph : TextLayout::Make("ههه", style).glyphs) shapes.insert(glyph.glyph.index);
    EXPECT_GE(shapes.size(), 3u);

    // Numbers run from left to right, even after an Arabic word.
    const TextLayout mixedDirections = TextLayout::Make("سباق 42", style);
    EXPECT_LT(mixedDirections.CaretPosition(5).x, mixedDirections.CaretPosition(6).x);
    EXPECT_LT(mixedDirections.CaretPosition(6).x, mixedDirections.CaretPosition(0).x);
}

TEST_F(UiTest, HugeTextsOnlyCreateALimitedNumberOfGlyphs) {
    std::string hugeText;
    while (hugeText.size() < 5'000'000) hugeText += "<All of it> is far too long to read. ";
    CreateCanvas(R"({"name": "Ellipsis", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label", "isWrapped": true, "fit": "ellipsis"}]},
        {"name": "Shrink", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label", "isWrapped": true, "fit": "shrink"}]},
        {"name": "SingleLine", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label"}]})");
    for (const char* name : {"Ellipsis", "Shrink", "SingleLine"}) Get<Label>(name).SetText(hugeText);
    Step(2);

    const TextLayout& ellipsisLayout = Get<Label>("Ellipsis").ShownLayout();
    EXPECT_LT(ellipsisLayout.glyphs.size(), 500u);
    EXPECT_EQ(ellipsisLayout.glyphs.back().code, U'.');
    EXPECT_LE(ellipsisLayout.size.y, 200.5f);
    for (const char* name : {"Shrink", "SingleLine"}) EXPECT_LE(Get<Label>(name).ShownLayout().glyphs.size(), TextLayout::maxTextLength) << name;
}

TEST_F(UiTest, LabelShrinksOrShortensTextThatIsTooLong) {
    CreateCanvas(R"({"name": "Shrink", "components": [
            {"type": "UiRect", "size": [200, 50]},
            {"type": "Label", "size": 40, "fit": "shrink", "text": "a rather long caption"}]},
        {"name": "Ellipsis", "components": [
            {"type": "UiRect", "size": [200, 50]},
            {"type": "Label", "size": 40, "fit": "ellipsis", "align": "centre", "text": "a rather long caption"}]})");
    for (const char* name : {"Shrink", "Ellipsis"}) {
        const TextLayout& layout = Get<Label>(name).ShownLayout();
        EXPECT_LE(layout.size.x, 200.5f) << name;
        EXPECT_GT(layout.size.x, 140) << name;
        EXPECT_GE(layout.lines[0].left, -0.01f) << name;
    }
    EXPECT_LT(Get<Label>("Shrink").ShownLayout().glyphs[0].size, 30);
    EXPECT_EQ(Get<Label>("Ellipsis").ShownLayout().glyphs[0].size, 40);
    EXPECT_EQ(*VisibleText(*canvas->Find("Ellipsis")), "a rather long caption");
}

TEST_F(UiTest, InputFieldFiltersAndLimitsTypedText) {
    CreateCanvas(R"({"name": "Field",
          "components": [
            {"type": "UiRect", "size": [400, 60]},
            {"type": "Picture"},
            {"type": "InputField", "label": "Text", "placeholder": "Hint", "characterLimit": 6}],
          "children": [
            {"name": "Text", "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Label"}]},
            {"name": "Hint", "components": [{"type": "Label", "text": "Your code"}]}]},
        {"name": "Other", "components": [{"type": "UiRect", "anchor": "topLeft"}, {"type": "Picture"}, {"type": "Button"}]})");
    InputField& field = Get<InputField>("Field");
    std::string changedEvents, endedEvents;
    field.changed.Add([&](const std::string& text) { changedEvents += text + "|"; });
    field.ended.Add([&](const std::string& text) { endedEvents += text + "|"; });
    // Converts letters to upper case. Rejects other characters, and a space at the start or after another space.
    field.validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        if (character == ' ') return position > 0 && !InputField::IsSecondSpace(text, position, character) ? character : 0;
        return character >= 'a' && character <= 'z' ? character - 32 : 0;
    };
    EXPECT_EQ(*VisibleText(field.object), "Your code");
    TypeText("x");
    EXPECT_EQ(field.Text(), ""); // the field isn't selected yet

    Tap(CentreOf("Field"));
    TypeText("ab  1c");
    EXPECT_EQ(field.Text(), "AB C");
    PressKey("leftArrow");
    PressKey("backspace");
    TypeText("xyzw");
    EXPECT_EQ(field.Text(), "ABXYZC"); // the w is beyond the limit of 6 characters
    EXPECT_EQ(changedEvents, "AB C|ABC|ABXYZC|");
    EXPECT_EQ(*VisibleText(field.object), "ABXYZC");
    EXPECT_FALSE(canvas->Find("Field/Hint")->IsActive());
    Tap(CentreOf("Other"));
    EXPECT_EQ(endedEvents, "ABXYZC|");

    field.SetTextWithoutNotify("");
    field.SetContent(InputField::Content::Password);
    field.Focus();
    TypeText("pass");
    EXPECT_EQ(field.Text(), "PASS");
    EXPECT_EQ(Get<Label>("Field/Text").Text(), "••••");
    EXPECT_EQ(*VisibleText(field.object), "••••");
    PressKey("enter");
    EXPECT_EQ(endedEvents, "ABXYZC|PASS|");
    EXPECT_FALSE(field.IsFocused());
}

TEST_F(UiTest, TextWithSeveralLinesCanBeEditedWithTheKeyboard) {
    CreateCanvas(R"({"name": "Field",
        "components": [
            {"type": "UiRect", "anchor": "bottom", "size": [400, 200]},
            {"type": "Picture"},
            {"type": "InputField", "label": "Text", "hasSeveralLines": true}],
        "children": [{"name": "Text", "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Label", "isWrapped": true}]}]})");
    InputField& field = Get<InputField>("Field");
    field.SetText("abcdef\n\nghijkl");
    field.Focus();
    const auto pressKeyWith = [&](const char* modifier, const std::string& key) {
        Input::SimulateKey(modifier, true);
        PressKey(key);
        Input::SimulateKey(modifier, false);
        Step();
    };
    // Presses the key, and returns the text with a "|" at the new position of the caret.
    const auto caretAfter = [&](const char* key) {
        PressKey(key);
        TypeText("|");
        const std::string textWithCaret = field.Text();
        PressKey("backspace");
        return textWithCaret;
    };

    PressKey("home");
    EXPECT_EQ(caretAfter("rightArrow"), "abcdef\n\ng|hijkl");
    EXPECT_EQ(caretAfter("upArrow"), "abcdef\n|\nghijkl");
    EXPECT_EQ(caretAfter("upArrow"), "|abcdef\n\nghijkl");
    EXPECT_EQ(caretAfter("end"), "abcdef|\n\nghijkl");
    PressKey("downArrow");
    EXPECT_EQ(caretAfter("downArrow"), "abcdef\n\nghijkl|"); // the caret returns to the end of a line after passing the empty line

    pressKeyWith("leftShift", "upArrow"); // selects the text from the empty line to the end
    pressKeyWith("leftCtrl", "x");
    EXPECT_EQ(field.Text(), "abcdef\n");
    pressKeyWith("leftCtrl", "v");
    pressKeyWith("leftCtrl", "v");
    EXPECT_EQ(field.Text(), "abcdef\n\nghijkl\nghijkl");

    // A password can't be copied, so the clipboard keeps the previous text.
    field.SetContent(InputField::Content::Password);
    pressKeyWith("leftCtrl", "a");
    pressKeyWith("leftCtrl", "c");
    field.SetContent(InputField::Content::Any);
    pressKeyWith("leftCtrl", "v");
    EXPECT_EQ(field.Text(), "\nghijkl");

    // The caret passes an emoji or a letter with its accents in one step. Backspace deletes a whole emoji, but only the last accent of a letter.
    field.SetText("a👨‍👩‍👧कि");
    EXPECT_EQ(caretAfter("leftArrow"), "a👨‍👩‍👧|कि");
    EXPECT_EQ(caretAfter("leftArrow"), "a|👨‍👩‍👧कि");
    PressKey("end");
    PressKey("backspace");
    EXPECT_EQ(field.Text(), "a👨‍👩‍👧क");
    PressKey("backspace");
    PressKey("backspace");
    EXPECT_EQ(field.Text(), "a");
}

TEST_F(UiTest, CanvasMovesUpIfTheScreenKeyboardWouldCoverTheSelectedField) {
    CreateCanvas(R"({"name": "LowField", "components": [
            {"type": "UiRect", "anchor": "bottom", "size": [400, 60], "position": [0, 40]}, {"type": "Picture"}, {"type": "InputField"}]},
        {"name": "HighField", "components": [
            {"type": "UiRect", "anchor": "top", "size": [400, 60]}, {"type": "Picture"}, {"type": "InputField"}]},
        {"name": "Send", "components": [
            {"type": "UiRect", "anchor": "bottomRight", "size": [200, 60], "position": [0, 40]}, {"type": "Picture"}, {"type": "Button"}]})");
    const Vector2 lowPosition = CentreOf("LowField"), highPosition = CentreOf("HighField");
    constexpr float keyboardHeight = 240; // pixels
    ScreenKeyboard::SetCoveredHeight(keyboardHeight);
    Step(2);
    EXPECT_EQ(CentreOf("LowField"), lowPosition); // no field is selected yet

    Tap(lowPosition);
    Step();
    const Rect liftedRect = Get<UiRect>("LowField").ScreenRect();
    EXPECT_GT(liftedRect.y, keyboardHeight);
    EXPECT_LT(liftedRect.y, keyboardHeight + 30);
    EXPECT_EQ(Ui::ObjectAt(liftedRect.Centre()), canvas->Find("LowField"));

    // Tapping the button deselects the field. The canvas must not move down before the button has been clicked.
    bool isSent = false;
    Get<Button>("Send").clicked.Add([&] { isSent = true; });
    Tap(CentreOf("Send"));
    EXPECT_TRUE(isSent);
    Step(2);
    EXPECT_EQ(CentreOf("LowField"), lowPosition);

    // The keyboard doesn't reach the upper field, so the canvas stays.
    Get<InputField>("HighField").Focus();
    Step(2);
    EXPECT_EQ(CentreOf("HighField"), highPosition);

    // The canvas also moves back when the selected field is hidden.
    Get<InputField>("LowField").Focus();
    Step(2);
    canvas->Find("LowField")->SetActive(false);
    Step(2);
    EXPECT_FALSE(ScreenKeyboard::IsShown());
    EXPECT_EQ(CentreOf("HighField"), highPosition);
    ScreenKeyboard::SetCoveredHeight(0);
}

TEST_F(UiTest, ToggleGroupAndDropDownKeepExactlyOneChoice) {
    CreateCanvas(R"({"name": "Tabs",
          "components": [{"type": "UiRect"}, {"type": "ToggleGroup"}],
          "children": [
            {"name": "A", "components": [
              {"type": "UiRect", "anchor": "topLeft"}, {"type": "Picture"}, {"type": "Toggle", "group": "..", "isOn": true}]},
            {"name": "B", "components": [
              {"type": "UiRect", "anchor": "topLeft", "position": [200, 0]}, {"type": "Picture"}, {"type": "Toggle", "group": ".."}]}]},
        {"name": "Quality",
          "components": [
            {"type": "UiRect", "anchor": "bottomLeft"},
            {"type": "Picture"},
            {"type": "DropDown", "options": ["Low", "High"], "label": "Caption", "list": "List", "item": "List/Item"}],
          "children": [
            {"name": "Caption", "components": [{"type": "Label"}]},
            {"name": "List", "active": false,
              "components": [{"type": "UiRect", "position": [300, 100]}, {"type": "Canvas", "order": 9}, {"type": "RowLayout", "isColumn": true}],
              "children": [{"name": "Item",
                "components": [{"type": "UiRect", "size": [100, 40]}, {"type": "Picture"}, {"type": "Button"}],
                "children": [{"name": "Text", "components": [{"type": "Label"}]}]}]}]})");
    Toggle &a = Get<Toggle>("Tabs/A"), &b = Get<Toggle>("Tabs/B");
    std::string events;
    a.changed.Add([&](bool isOn) { events += isOn ? "A on " : "A off "; });
    b.changed.Add([&](bool isOn) { events += isOn ? "B on " : "B off "; });
    Tap(CentreOf("Tabs/B"));
    EXPECT_EQ(events, "A off B on ");
    events.clear();
    Tap(CentreOf("Tabs/B"));
    EXPECT_TRUE(b.IsOn()); // the player can't turn off the last toggle

    a.SetOnWithoutNotify(true);
    EXPECT_FALSE(b.IsOn());
    EXPECT_EQ(events, "");
    a.SetOnWithoutNotify(false); // the game can turn off the last toggle
    Tap(CentreOf("Tabs/A"));
    EXPECT_EQ(events, "A on ");

    a.Group()->SetAllowsNone(true);
    Step(30);
    Tap(CentreOf("Tabs/A"));
    EXPECT_EQ(a.Group()->Chosen(), nullptr);

    DropDown& quality = Get<DropDown>("Quality");
    int chosenOption = -1;
    quality.changed.Add([&](int option) { chosenOption = option; });
    Tap(CentreOf("Quality"));
    ASSERT_TRUE(quality.IsOpen());
    Step();
    EXPECT_EQ(*VisibleText(*canvas->Find("Quality/List/Option2")), "High");
    Tap(CentreOf("Quality/List/Option2"));
    EXPECT_EQ(chosenOption, 1);
    EXPECT_FALSE(quality.IsOpen());
    EXPECT_EQ(*VisibleText(quality.object), "High");

    // A tap outside the list closes it without choosing an option.
    Tap(CentreOf("Quality"));
    Tap(CentreOf("Tabs/A"));
    EXPECT_FALSE(quality.IsOpen());
    EXPECT_EQ(chosenOption, 1);
}

} // namespace engine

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

// Hears every pointer event beside a button, as the game's own controls do.
class Witness : public Component, public PressListener, public HoverListener {
public:
    std::string heard;
    void OnPointerDown(PointerEvent&) override { heard += "down "; }
    void OnPointerUp(PointerEvent&) override { heard += "up "; }
    void OnPointerEnter(PointerEvent&) override { heard += "enter "; }
    void OnPointerExit(PointerEvent&) override { heard += "exit "; }
    void RectSizeChanged() override { ++resizes; }
    int resizes = 0;
};
const RegisterComponent<Witness> witness("UiWitness");

} // namespace

// The window is 1000 x 500 and a canvas unit half a pixel.
class UiTest : public TestWorld {
public:
    SceneObject* canvas = nullptr;

    void SetUp() override { Window::Resize(1000, 500); }
    void TearDown() override {
        EXPECT_EQ(complaints, std::vector<std::string>());
        Window::Resize(1280, 720);
    }
    SceneObject& Show(const std::string& children) {
        const auto made = Template::FromJson(
            R"({"name": "Canvas", "components": [{"type": "Canvas", "referenceSize": [2000, 1000]}], "children": [)" + children + "]}", "test");
        canvas = made ? made->Instantiate() : nullptr;
        if (!canvas) throw std::runtime_error("the test's template is broken");
        Step(2);
        return *canvas;
    }
    template <class T> T& At(const char* path) { return *canvas->Find(path)->Get<T>(); }
    Vector2 Middle(const char* path) { return At<UiRect>(path).ScreenRect().Centre(); }
    void Touch(Touch::Phase phase, Vector2 position, int id = 1) {
        Input::SimulateTouch(id, phase, position);
        Step();
    }
    void Tap(Vector2 position) {
        Touch(Touch::Phase::Began, position);
        Touch(Touch::Phase::Ended, position);
    }
    void Type(const std::string& text) {
        Input::SimulateText(text);
        Step();
    }
    void Key(const std::string& key) {
        Input::SimulateKey(key, true);
        Step();
        Input::SimulateKey(key, false);
        Step();
    }
};
using Phase = engine::Touch::Phase;

static void ExpectNear(const Rect& found, const Rect& wanted, const char* what) {
    const bool isNear = std::abs(found.x - wanted.x) < 0.01f && std::abs(found.y - wanted.y) < 0.01f && std::abs(found.width - wanted.width) < 0.01f &&
                        std::abs(found.height - wanted.height) < 0.01f;
    EXPECT_TRUE(isNear) << what << ": " << found.x << ", " << found.y << ", " << found.width << " x " << found.height;
}

TEST_F(UiTest, RectanglesHangOnTheirAnchors) {
    const struct {
        const char* fields;
        Rect pixels, after; // in a window of 1000 x 500, and of 1200 x 600
    } cases[] = {
        {R"("anchor": "topLeft", "position": [20, -10], "size": [100, 50])", {10, 470, 50, 25}, {12, 564, 60, 30}},
        {R"("anchor": "bottomRight", "size": [100, 50])", {950, 0, 50, 25}, {1140, 0, 60, 30}},
        {R"("anchor": "stretch", "margins": [100, 40, 20, 60])", {50, 30, 940, 450}, {60, 36, 1128, 540}},
        {R"("anchorMin": [0, 0.5], "anchorMax": [0.5, 0.5], "pivot": [0, 0], "size": [-200, 100], "position": [40, 0])",
         {20, 250, 400, 50},
         {24, 300, 480, 60}},
    };
    for (const auto& test : cases) {
        Show(std::string(R"({"name": "A", "components": [{"type": "UiRect", )") + test.fields + "}]}");
        ExpectNear(At<UiRect>("A").ScreenRect(), test.pixels, test.fields);
        Window::Resize(1200, 600);
        ExpectNear(At<UiRect>("A").ScreenRect(), test.after, test.fields);
        Window::Resize(1000, 500);
        World::DestroyNow(canvas);
    }
}

TEST_F(UiTest, TheSafeAreaFollowsDeviceAndWindow) {
    Show(R"({"name": "Safe", "components": [{"type": "SafeArea", "keepsBottom": false}]})");
    SafeArea::SetInsets(100, 0, 50, 20);
    ExpectNear(At<UiRect>("Safe").ScreenRect(), {100, 0, 850, 500}, "with a notch");
    Window::Resize(1200, 600);
    ExpectNear(At<UiRect>("Safe").ScreenRect(), {100, 0, 1050, 600}, "in another window");
    SafeArea::SetInsets(0, 0, 0, 0);
    ExpectNear(At<UiRect>("Safe").ScreenRect(), {0, 0, 1200, 600}, "without");
}

TEST_F(UiTest, PlacesAreSeenFromTheAnchorsAndFromTheParent) {
    Show(R"({"name": "Panel", "components": [{"type": "UiRect", "size": [400, 200], "pivot": [0, 0]}], "children": [
        {"name": "Corner", "components": [{"type": "UiRect", "anchor": "topRight", "size": [10, 10], "position": [-5, -5]}, {"type": "UiWitness"}]},
        {"name": "Wide", "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 20]}, {"type": "UiWitness"}]}]})");
    UiRect &panel = At<UiRect>("Panel"), &corner = At<UiRect>("Panel/Corner"), &wide = At<UiRect>("Panel/Wide");
    EXPECT_EQ(corner.transform.LocalPosition(), (Vector3{395, 195, 0}));
    corner.transform.SetLocalPosition({390, 150, 0});
    EXPECT_EQ(corner.AnchoredPosition(), (Vector2{-10, -50}));
    panel.SetSize({600, 300});
    EXPECT_EQ(corner.transform.LocalPosition(), (Vector3{590, 250, 0})); // the distance to its corner stays
    EXPECT_EQ(wide.Size(), (Vector2{600, 20}));
    EXPECT_EQ(wide.object.Get<Witness>()->resizes, 1);
    EXPECT_EQ(corner.object.Get<Witness>()->resizes, 0);

    const Rect before = wide.ScreenRect();
    wide.object.SetParent(canvas); // keeps its place on the screen
    ExpectNear(wide.ScreenRect(), before, "moved to another parent");
    wide.object.SetParent(&panel.object, SceneObject::KeepPose::Local);
    EXPECT_EQ(wide.OffsetMax().x - wide.OffsetMin().x, wide.SizeOffset().x);

    panel.transform.SetLocalEuler({0, 0, 90});
    panel.transform.SetLocalScale(2);
    const Vector2 local = panel.ToLocalPoint(corner.ScreenRect().Centre()), expected{590 - 5, 250 - 5};
    EXPECT_LT(Distance(local, expected), 0.01f);
}

TEST_F(UiTest, LayoutsArrangeAndFitTheirContent) {
    Show(R"({"name": "Column", "components": [{"type": "UiRect", "anchor": "topLeft", "size": [300, 0]}, {"type": "ContentFitter"},
          {"type": "RowLayout", "isColumn": true, "spacing": 10, "padding": [20, 5, 20, 5], "sizesWidth": true, "sizesHeight": true, "fillsWidth": true}], "children": [
            {"name": "Text", "components": [{"type": "Label", "isWrapped": true, "text": "one two three four five six seven eight nine ten eleven twelve"}]},
            {"name": "Fixed", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [50, 40]}]},
            {"name": "Hidden", "active": false, "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [50, 400]}]}]},
        {"name": "Row", "components": [{"type": "UiRect", "size": [500, 100]}, {"type": "RowLayout", "spacing": 10, "sizesWidth": true}], "children": [
            {"name": "A", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [90, -1]}]},
            {"name": "B", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [100, -1], "flexible": [1, -1]}]}]},
        {"name": "Grid", "components": [{"type": "UiRect", "size": [230, 10]}, {"type": "ContentFitter"}, {"type": "GridLayout", "cellSize": [50, 40], "spacing": [10, 10]}], "children": [
            {"name": "1", "components": [{"type": "UiRect"}]}, {"name": "2", "components": [{"type": "UiRect"}]}, {"name": "3", "components": [{"type": "UiRect"}]},
            {"name": "4", "components": [{"type": "UiRect"}]}, {"name": "5", "components": [{"type": "UiRect"}]}]})");
    const UiRect &column = At<UiRect>("Column"), &text = At<UiRect>("Column/Text");
    EXPECT_EQ(text.Width(), 260);
    EXPECT_GT(At<Label>("Column/Text").ShownLayout().lines.size(), 2u);
    EXPECT_EQ(column.Height(), text.Height() + 10 + 40 + 10);
    EXPECT_EQ(At<UiRect>("Column/Fixed").AnchoredPosition().y, -5 - text.Height() - 10 - 20);
    EXPECT_EQ(At<UiRect>("Row/B").Width(), 400);
    EXPECT_EQ(At<UiRect>("Grid").Height(), 90);
    EXPECT_EQ(At<UiRect>("Grid/5").AnchoredPosition(), (Vector2{25, -70}));

    At<Label>("Column/Text").SetText("short");
    Ui::LayOutNow(*canvas);
    EXPECT_EQ(column.Height(), text.Height() + 60);
    EXPECT_EQ(At<Label>("Column/Text").ShownLayout().lines.size(), 1u);
}

TEST_F(UiTest, PointersReachWhatLiesOnTopAndDragsAreNoClicks) {
    Show(
        R"({"name": "List", "components": [{"type": "UiRect", "size": [600, 400]}, {"type": "Picture"}, {"type": "ScrollView", "content": "Content"}], "children": [
          {"name": "Content", "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 1200]}], "children": [
            {"name": "Button", "components": [{"type": "UiRect", "anchor": "topLeft", "size": [200, 100]}, {"type": "Picture"}, {"type": "Button"}, {"type": "UiWitness"}]}]}]},
        {"name": "Group", "components": [{"type": "UiRect", "anchor": "topLeft", "size": [100, 100]}, {"type": "UiGroup"}], "children": [
            {"name": "Other", "components": [{"type": "UiRect", "anchor": "stretch"}, {"type": "Picture"}, {"type": "Button"}]}]})");
    int clicks = 0, others = 0;
    At<Button>("List/Content/Button").clicked.Add([&] { ++clicks; });
    At<Button>("Group/Other").clicked.Add([&] { ++others; });
    Witness& heard = At<Witness>("List/Content/Button");
    const Vector2 button = Middle("List/Content/Button"), other = Middle("Group/Other");

    Tap(button);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(std::exchange(heard.heard, ""), "enter down up exit ");

    Touch(Phase::Began, button);
    EXPECT_TRUE(Ui::IsPointerOver());
    Touch(Phase::Moved, button + Vector2{0, 30});
    Touch(Phase::Ended, button + Vector2{0, 30});
    EXPECT_EQ(clicks, 1);
    EXPECT_GT(At<UiRect>("List/Content").AnchoredPosition().y, 20);
    EXPECT_FALSE(Ui::IsPointerOver());
    Tap(button + Vector2{0, 30}); // stops the list, which glides
    EXPECT_EQ(clicks, 1);
    At<ScrollView>("List").SetVerticalPosition(1);
    Step(30);

    // Two fingers at once, each with its own button.
    Input::SimulateTouch(1, Phase::Began, button);
    Input::SimulateTouch(2, Phase::Began, other);
    Step(2);
    Input::SimulateTouch(2, Phase::Ended, other);
    Input::SimulateTouch(1, Phase::Ended, button);
    Step(2);
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(others, 1);

    UiGroup& group = At<UiGroup>("Group");
    group.SetInteractable(false);
    Tap(other);
    EXPECT_EQ(others, 1);
    EXPECT_EQ(Ui::ObjectAt(other), canvas->Find("Group/Other"));
    group.SetBlocksPointers(false);
    Step();
    EXPECT_EQ(Ui::ObjectAt(other), nullptr);

    At<Button>("List/Content/Button").Select();
    const auto cover = Template::FromJson(
        R"({"name": "Cover", "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Picture"}, {"type": "Button"}]})", "cover");
    cover->Instantiate(canvas)->Get<Button>()->clicked.Add([&] { canvas->Find("Cover")->SetActive(false); });
    Step();
    Key("enter");
    EXPECT_EQ(clicks, 2);
    for (int i = 0; i < 3; ++i) Tap(button); // the cover goes with the first one
    EXPECT_EQ(clicks, 2);
    Step(30);
    Tap(button);
    EXPECT_EQ(clicks, 3);
}

TEST_F(UiTest, ADoubleClickIsOneClickUnlessEveryTapCounts) {
    Show(R"({"name": "Once", "components": [{"type": "UiRect", "anchor": "left"}, {"type": "Picture"}, {"type": "Button"}]},
            {"name": "Each", "components": [{"type": "UiRect", "anchor": "right"}, {"type": "Picture"}, {"type": "Button", "takesQuickTaps": true}]})");
    for (const auto& [name, clicksOfDoubleClick] : {std::pair("Once", 1), std::pair("Each", 2)}) {
        Button& button = At<Button>(name);
        int clicks = 0;
        button.clicked.Add([&] { ++clicks; });
        button.SetInteractable(false);
        Tap(Middle(name));
        button.SetInteractable(true);
        Tap(Middle(name)); // the first tap that the button accepts
        Tap(Middle(name));
        EXPECT_EQ(std::exchange(clicks, 0), clicksOfDoubleClick) << name;
        Key("enter");
        Step(30);
        Tap(Middle(name));
        EXPECT_EQ(clicks, 2) << name;
    }
}

TEST_F(UiTest, AStickFollowsOneFingerWithinItsRadius) {
    Show(R"({"name": "Stick", "components": [{"type": "UiRect", "anchor": "bottomLeft", "size": [400, 400]}, {"type": "Picture"},
        {"type": "OnScreenStick", "control": "<Gamepad>/leftStick", "knob": "Knob", "radius": 100}], "children": [{"name": "Knob", "components": [{"type": "UiRect"}]}]})");
    const UiRect& knob = At<UiRect>("Stick/Knob");
    const Vector2 middle = Middle("Stick");
    const auto expect = [&](float x, float y, const char* when) {
        Step();
        const auto& gamepad = Devices::Default("Gamepad");
        EXPECT_NEAR(gamepad.Control("leftStick/x"), x, 1e-4) << when;
        EXPECT_NEAR(gamepad.Control("leftStick/y"), y, 1e-4) << when;
        EXPECT_LT(Distance(knob.ScreenRect().Centre(), middle + Vector2{x, y} * 50), 0.01f) << when;
    };
    Touch(Phase::Began, middle + Vector2{25, 0});
    expect(0.5f, 0, "put down");
    Touch(Phase::Began, middle + Vector2{0, 50}, 2);
    Touch(Phase::Ended, middle + Vector2{0, 50}, 2);
    expect(0.5f, 0, "beside a second finger");
    Touch(Phase::Moved, middle + Vector2{-300, 400}); // beyond its rim, and off the object
    expect(-0.6f, 0.8f, "dragged away");
    Touch(Phase::Ended, middle + Vector2{-300, 400});
    expect(0, 0, "let go");
    Touch(Phase::Began, middle - Vector2{0, 10});
    expect(0, -0.2f, "put down again");
    canvas->Find("Stick")->SetActive(false);
    expect(0, 0, "gone");
    canvas->Find("Stick")->SetActive(true);
    Touch(Phase::Moved, middle);
    Touch(Phase::Ended, middle);
}

TEST_F(UiTest, ButtonsOnTheScreenHoldTheirKeysAndLetAFingerSlide) {
    const auto button = [](const char* name, int x, const char* more) {
        return std::string(R"({"name": ")") + name + R"(", "components": [{"type": "UiRect", "anchor": "left", "position": [)" + std::to_string(x) +
               R"(, 0], "size": [200, 200]}, {"type": "Picture"}, {"type": "OnScreenButton", "control": "<Keyboard>/)" + name + "\"" + more + "}]}";
    };
    Show(button("a", 0, R"(, "acceptsSlide": true)") + "," + button("d", 300, R"(, "acceptsSlide": true)") + "," +
         button("w", 600, R"(, "takesResting": true)") + "," + button("c", 900, R"(, "isTap": true)"));
    const auto expect = [&](const std::string& held, const char* when) {
        Step(2);
        std::string down;
        for (const char* key : {"a", "d", "w", "c"})
            if (Input::IsKeyDown(key)) down += key;
        EXPECT_EQ(down, held) << when;
    };
    Touch(Phase::Began, Middle("a"));
    Touch(Phase::Began, Middle("w"), 2);
    expect("aw", "two fingers");
    Touch(Phase::Moved, Middle("a") + Vector2{62, 0});
    expect("aw", "beside the button");
    Touch(Phase::Moved, Middle("d"));
    expect("dw", "slid to the other one");
    Touch(Phase::Moved, Middle("w"));
    Touch(Phase::Ended, Middle("w"), 2);
    expect("d", "slid to one that takes no slide");
    Touch(Phase::Ended, Middle("w"));
    expect("", "let go");

    int taps = 0;
    const int listener = Input::keyChanged.Add([&](const KeyEvent& key) { taps += key.key == "c" && key.isDown; });
    Touch(Phase::Began, Middle("c"));
    Step(4);
    expect("", "a tap, though the finger stays");
    Touch(Phase::Ended, Middle("c"));
    Step(2);
    Input::keyChanged.Remove(listener);
    EXPECT_EQ(taps, 1);

    // Hidden for a while: fingers stay, move on, or come meanwhile.
    Touch(Phase::Began, Middle("w"));
    Touch(Phase::Began, Middle("a"), 2);
    Touch(Phase::Began, Middle("c"), 3);
    Step(2);
    canvas->SetActive(false);
    expect("", "hidden");
    Touch(Phase::Moved, Middle("d"), 2);
    Touch(Phase::Began, Middle("w"), 4);
    taps = 0;
    canvas->SetActive(true);
    Touch(Phase::Moved, Middle("w") + Vector2{1, 1});
    expect("dw", "shown again, under thumbs that never rest");
    Touch(Phase::Ended, Middle("w"));
    expect("dw", "one of two fingers is lifted");
    for (const int finger : {2, 3, 4}) Touch(Phase::Ended, {}, finger);
    expect("", "all are lifted");

    Ui::allowsMultiTouch = false;
    Touch(Phase::Began, Middle("a"));
    Touch(Phase::Began, Middle("w"), 2);
    expect("a", "one finger at a time");
    Touch(Phase::Ended, Middle("w"), 2);
    canvas->Find("a")->SetActive(false);
    expect("", "gone");
    Touch(Phase::Ended, Middle("a"));
    Ui::allowsMultiTouch = true;
}

TEST_F(UiTest, WhatReachesOutOfItsFrameIsCutOffWithItsPicture) {
    UiPainter painter;
    painter.state.clip = {.left = 10, .bottom = 20, .right = 50, .top = 1000};
    const auto texture = Texture::FromPixels({1, 1, {0xFFFFFFFFu}}, false);
    for (const Rect area : {Rect{0, 0, 100, 100}, Rect{60, 0, 100, 100}}) { // the second lies beside it
        UiMesh quad;
        quad.AddQuad(area, {0, 1}, {1, 0}, Colour::White());
        painter.Add(quad, texture);
    }
    const UiGeometry picture = painter.Finish();
    float covered = 0;
    for (size_t i = 0; i + 2 < picture.indices.size(); i += 3) {
        const auto at = [&](size_t corner) { return picture.vertices[picture.indices[i + corner]].position; };
        const Vector2 a = at(1) - at(0), b = at(2) - at(0);
        covered += std::abs(a.x * b.y - a.y * b.x) / 2;
    }
    EXPECT_NEAR(covered, 40 * 80, 0.1f);
    for (const UiGeometry::Vertex& corner : picture.vertices) {
        EXPECT_TRUE(corner.position.x >= 10 && corner.position.x <= 50 && corner.position.y >= 20);
        EXPECT_LT(Distance(corner.uv, {corner.position.x / 100, 1 - corner.position.y / 100}), 1e-4f);
    }
}

TEST_F(UiTest, ScrollViewsHoldTheirContentAndTellWhereTheyAre) {
    Show(
        R"({"name": "View", "components": [{"type": "UiRect", "size": [400, 400]}, {"type": "Picture"}, {"type": "ScrollView", "content": "Content", "verticalBar": "Bar"}], "children": [
          {"name": "Content", "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 1400]}]},
          {"name": "Bar", "components": [{"type": "UiRect", "anchor": "stretchRight", "size": [20, 0]}, {"type": "Picture"}, {"type": "ScrollBar", "handle": "Handle"}],
            "children": [{"name": "Handle", "components": [{"type": "UiRect", "size": [0, 0], "anchorMin": [0, 0], "anchorMax": [1, 1]}]}]}]})");
    ScrollView& view = At<ScrollView>("View");
    ScrollBar& bar = At<ScrollBar>("View/Bar");
    UiRect& content = *view.Content();
    EXPECT_EQ(view.VerticalPosition(), 1);
    float told = -1;
    view.changed.Add([&](Vector2 position) { told = position.y; });
    view.SetVerticalPosition(0.25f);
    Step();
    EXPECT_EQ(content.AnchoredPosition(), (Vector2{0, 750}));
    EXPECT_FLOAT_EQ(told, 0.25f);
    EXPECT_FLOAT_EQ(bar.Value(), 0.25f);
    EXPECT_FLOAT_EQ(bar.HandleSize(), 400.0f / 1400);
    bar.SetValue(1);
    EXPECT_EQ(view.VerticalPosition(), 1);

    // Pulled beyond its end it gives way, and returns.
    const Vector2 middle = Middle("View");
    Touch(Phase::Began, middle);
    Touch(Phase::Moved, middle - Vector2{0, 80});
    EXPECT_LT(content.AnchoredPosition().y, -20);
    EXPECT_GT(content.AnchoredPosition().y, -160);
    Touch(Phase::Ended, middle - Vector2{0, 80});
    Step(60);
    EXPECT_NEAR(content.AnchoredPosition().y, 0, 0.1);

    // Of two fingers the first one moves it, and the other one when that is lifted.
    Touch(Phase::Began, middle);
    Touch(Phase::Moved, middle + Vector2{0, 60});
    Touch(Phase::Began, middle, 2);
    const float byFirst = content.AnchoredPosition().y;
    Touch(Phase::Moved, middle + Vector2{0, 50}, 2);
    EXPECT_EQ(content.AnchoredPosition().y, byFirst);
    view.hasInertia = false;
    Touch(Phase::Ended, middle + Vector2{0, 60});
    Touch(Phase::Moved, middle + Vector2{0, 70}, 2);
    EXPECT_NEAR(content.AnchoredPosition().y, byFirst + 28, 1); // and what it takes to become a drag
    Touch(Phase::Ended, middle + Vector2{0, 70}, 2);
    view.hasInertia = true;

    // Thrown, it rolls out; with the game standing still as well.
    Time::SetScale(0);
    Touch(Phase::Began, middle);
    for (int i = 1; i <= 4; ++i) Touch(Phase::Moved, middle + Vector2{0, 20.0f * float(i)});
    Touch(Phase::Ended, middle + Vector2{0, 80});
    const float released = content.AnchoredPosition().y;
    Step(10);
    EXPECT_GT(content.AnchoredPosition().y, released + 20);
    view.StopMoving();
    const float stopped = content.AnchoredPosition().y;
    Step(10);
    EXPECT_EQ(content.AnchoredPosition().y, stopped);

    TweenVerticalPosition(view, 0, 0.2f).InRealTime();
    Step(15);
    EXPECT_NEAR(view.VerticalPosition(), 0, 0.001);

    content.SetHeight(100); // smaller than the view: rests by its pivot, at the top
    Step(60);
    EXPECT_NEAR(content.ScreenRect().y + content.ScreenRect().height, At<UiRect>("View").ScreenRect().y + 200, 0.1);
    EXPECT_EQ(view.VerticalPosition(), 0);
}

TEST_F(UiTest, MarkupFormsTextAndOddTextsSurvive) {
    const struct {
        const char *text, *plain;
        size_t lines, marks;
    } cases[] = {
        {"a <b>b</b> <i>c<color=#F00> d</i> e", "a b c d e", 1, 0},
        {"1<size=35>ST", "1ST", 1, 0},
        {"a<br>b\nc\n", "a\nb\nc\n", 4, 0},
        {"x < y > z <unknown> <3", "x < y > z <unknown> <3", 1, 0},
        {"<mark=#E5AD0F50 padding='22,22,5,5'><align=right><line-height=1.1em>Hi</align></mark><line-height=0.5em><br>", "Hi\n", 2, 1},
        {"</b></color><size=bad>fine", "fine", 1, 0},
        {"\xff\xfe broken \xe2\x82", "\xEF\xBF\xBD\xEF\xBF\xBD broken \xEF\xBF\xBD", 1, 0},
        {"\xe0\x80\xbc/b>x", "\xEF\xBF\xBD/b>x", 1, 0}, // a "<" that is encoded with more bytes than necessary
        {"", "", 1, 0},
    };
    TextLayout::Style style;
    style.font = &Font::Default();
    style.hasMarkup = true;
    for (const auto& test : cases) {
        EXPECT_EQ(WithoutMarkup(test.text), test.plain);
        const TextLayout layout = TextLayout::Make(test.text, style);
        EXPECT_EQ(layout.lines.size(), test.lines) << test.text;
        EXPECT_EQ(layout.marks.size(), test.marks) << test.text;
    }
    // Names as players write them, alone and inside a text of the game.
    const char* const names[][2] = {
        {"<b>me</b>", "<b>me</b>"}, {"<size=90>x", "<size=90>x"}, {"two\r\nlines", "two  lines"}, {"\u202Eevil\u2069\u2066", "evil"}, {"\uFDD1<b>", "<b>"}};
    for (const auto& [name, shown] : names)
        for (const bool hasMarkup : {true, false}) {
            style.hasMarkup = hasMarkup;
            EXPECT_EQ(WithoutMarkup(LiteralText(name), hasMarkup), shown);
            const TextLayout layout = TextLayout::Make("1 < " + LiteralText(name) + " > 0", style);
            EXPECT_EQ(layout.lines.size(), 1u) << name;
            EXPECT_EQ(layout.glyphs.size(), DecodeUtf8(shown).size() + 8) << name;
            EXPECT_EQ(layout.glyphs.back().size, style.size) << name;
        }
    style.hasMarkup = true;

    const TextLayout sized = TextLayout::Make("a<size=200%>b<size=10>c</size>d</size>e", style);
    EXPECT_EQ(sized.glyphs[1].size, 60);
    EXPECT_EQ(sized.glyphs[2].size, 10);
    EXPECT_EQ(sized.glyphs[3].size, 60);
    EXPECT_EQ(sized.glyphs[4].size, 30);

    // Lines keep to their margins and sides; a flush line reaches both.
    const float width = 400;
    const TextLayout sides = TextLayout::Make("<align=right>r</align><br><align=center>c</align><br><align=flush><margin-left=2em>f f f", style, width);
    const auto end = [&](int line) { return sides.lines[size_t(line)].left + sides.lines[size_t(line)].width; };
    EXPECT_NEAR(end(0), width, 0.01);
    EXPECT_NEAR(sides.lines[1].left + end(1), width, 0.01);
    EXPECT_NEAR(sides.lines[2].left, 60, 0.01);
    EXPECT_NEAR(end(2), width, 0.01);
}

TEST_F(UiTest, GroundsOfNeighbouringLinesDoNotOverlap) {
    TextLayout::Style style;
    style.font = &Font::Default();
    style.hasMarkup = true;
    const TextLayout layout = TextLayout::Make("<mark=#FF000080 padding='9,9,9,9'>a long line<br>short<br>again a long line", style);
    std::vector<Rect> areas = layout.AreasOfCharacters(3, 25), marks;
    for (const TextLayout::Mark& mark : layout.marks) marks.push_back(mark.area);
    for (const auto& rects : {areas, marks}) {
        EXPECT_GE(rects.size(), 3u);
        for (size_t i = 0; i < rects.size(); ++i)
            for (size_t k = 0; k < i; ++k) {
                const float wide = std::min(rects[i].x + rects[i].width, rects[k].x + rects[k].width) - std::max(rects[i].x, rects[k].x);
                const float high = std::min(rects[i].y + rects[i].height, rects[k].y + rects[k].height) - std::max(rects[i].y, rects[k].y);
                EXPECT_LE(std::min(wide, high), 0.01f) << i << " and " << k;
            }
    }
    EXPECT_EQ(areas[1].y + areas[1].height, areas[0].y); // nor is there a gap
}

TEST_F(UiTest, EveryScriptIsDrawnAsItIsWritten) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    const std::shared_ptr<const Font> font = LoadAsset<Font>("ui/fonts/text.json");
    TextLayout::Style style;
    style.font = font.get();
    const struct {
        const char* text;
        size_t glyphs; // fewer than characters where they join into one
        bool runsLeft; // the second character stands left of the first
        bool isColoured;
    } cases[] = {
        {"Ada", 3, false, false}, {"Ёж", 2, false, false},      {"漢字", 2, false, false}, {"क्ष", 1, false, false},
        {"سلام", 3, true, false}, // lam and alef are one
        {"שלום", 4, true, false}, {"e\u0301", 1, false, false}, {"😀🔥", 2, false, true},    {"👨‍👩‍👧", 1, false, true},
        {"🇮🇳", 1, false, true},   {"❤️", 1, false, true},
    };
    for (const auto& test : cases) {
        const TextLayout layout = TextLayout::Make(test.text, style);
        std::vector<TextLayout::Glyph> drawn;
        for (const TextLayout::Glyph& glyph : layout.glyphs) {
            const GlyphAtlas::Image& image = GlyphAtlas::FindOrDraw(glyph.glyph, 40, 0);
            if (image.width > 0) drawn.push_back(glyph);
            EXPECT_EQ(glyph.glyph.isColoured, test.isColoured) << test.text;
        }
        EXPECT_EQ(drawn.size(), test.glyphs) << test.text;
        EXPECT_EQ(layout.CaretPosition(1).x < layout.CaretPosition(0).x, test.runsLeft) << test.text;
        for (const TextLayout::Glyph& glyph : layout.glyphs) EXPECT_NE(glyph.glyph.index, font->FindGlyph('?').index) << test.text;
        // The caret finds its way back to where it is drawn.
        for (const int place : {0, layout.lines[0].lastCharacter}) EXPECT_EQ(layout.CaretIndexAt(layout.CaretPosition(place)), place) << test.text;
    }
    // Letters take the shape that their place in the word asks for, and numbers keep their direction.
    const auto shapes = [&](const char* text) {
        std::set<uint32_t> indices;
        for (const TextLayout::Glyph& glyph : TextLayout::Make(text, style).glyphs) indices.insert(glyph.glyph.index);
        return indices.size();
    };
    EXPECT_GE(shapes("ههه"), 3u);
    const TextLayout mixed = TextLayout::Make("سباق 42", style);
    EXPECT_LT(mixed.CaretPosition(5).x, mixed.CaretPosition(6).x);
    EXPECT_LT(mixed.CaretPosition(6).x, mixed.CaretPosition(0).x);
}

TEST_F(UiTest, HugeTextsCostWhatCanBeSeen) {
    std::string text;
    while (text.size() < 5'000'000) text += "<All of it> is far too long to read. ";
    Show(R"({"name": "A", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label", "isWrapped": true, "fit": "ellipsis"}]},
        {"name": "B", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label", "isWrapped": true, "fit": "shrink"}]},
        {"name": "C", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label"}]})");
    for (const char* name : {"A", "B", "C"}) At<Label>(name).SetText(text);
    Step(2);
    EXPECT_LT(At<Label>("A").ShownLayout().glyphs.size(), 500u);
    EXPECT_EQ(At<Label>("A").ShownLayout().glyphs.back().code, U'.');
    EXPECT_LE(At<Label>("A").ShownLayout().size.y, 200.5f);
    for (const char* name : {"B", "C"}) EXPECT_LE(At<Label>(name).ShownLayout().glyphs.size(), TextLayout::maxTextLength) << name;
}

TEST_F(UiTest, LabelsFitTheirBox) {
    Show(
        R"({"name": "Small", "components": [{"type": "UiRect", "size": [200, 50]}, {"type": "Label", "size": 40, "fit": "shrink", "text": "a rather long caption"}]},
        {"name": "Cut", "components": [{"type": "UiRect", "size": [200, 50]}, {"type": "Label", "size": 40, "fit": "ellipsis", "align": "centre", "text": "a rather long caption"}]})");
    for (const char* name : {"Small", "Cut"}) {
        const TextLayout& layout = At<Label>(name).ShownLayout();
        EXPECT_LE(layout.size.x, 200.5f) << name;
        EXPECT_GT(layout.size.x, 140) << name;
        EXPECT_GE(layout.lines[0].left, -0.01f) << name;
    }
    EXPECT_LT(At<Label>("Small").ShownLayout().glyphs[0].size, 30);
    EXPECT_EQ(At<Label>("Cut").ShownLayout().glyphs[0].size, 40);
    EXPECT_EQ(*VisibleText(*canvas->Find("Cut")), "a rather long caption");
}

TEST_F(UiTest, InputFieldsTakeWhatTheyMay) {
    Show(R"({"name": "Field", "components": [{"type": "UiRect", "size": [400, 60]}, {"type": "Picture"},
          {"type": "InputField", "label": "Text", "placeholder": "Hint", "characterLimit": 6}], "children": [
          {"name": "Text", "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Label"}]},
          {"name": "Hint", "components": [{"type": "Label", "text": "Your code"}]}]},
        {"name": "Other", "components": [{"type": "UiRect", "anchor": "topLeft"}, {"type": "Picture"}, {"type": "Button"}]})");
    InputField& field = At<InputField>("Field");
    std::string changes, ends;
    field.changed.Add([&](const std::string& text) { changes += text + "|"; });
    field.ended.Add([&](const std::string& text) { ends += text + "|"; });
    // Capital letters only, and no two spaces.
    field.validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        if (character == ' ') return position > 0 && !InputField::IsSecondSpace(text, position, character) ? character : 0;
        return character >= 'a' && character <= 'z' ? character - 32 : 0;
    };
    EXPECT_EQ(*VisibleText(field.object), "Your code");
    Type("x");
    EXPECT_EQ(field.Text(), ""); // not chosen yet

    Tap(Middle("Field"));
    Type("ab  1c");
    EXPECT_EQ(field.Text(), "AB C");
    Key("leftArrow");
    Key("backspace");
    Type("xyzw");
    EXPECT_EQ(field.Text(), "ABXYZC"); // full
    EXPECT_EQ(changes, "AB C|ABC|ABXYZC|");
    EXPECT_EQ(*VisibleText(field.object), "ABXYZC");
    EXPECT_FALSE(canvas->Find("Field/Hint")->IsActive());
    Tap(Middle("Other"));
    EXPECT_EQ(ends, "ABXYZC|");

    field.SetTextWithoutNotify("");
    field.SetContent(InputField::Content::Password);
    field.Focus();
    Type("pass");
    EXPECT_EQ(field.Text(), "PASS");
    EXPECT_EQ(At<Label>("Field/Text").Text(), "••••");
    EXPECT_EQ(*VisibleText(field.object), "••••");
    Key("enter");
    EXPECT_EQ(ends, "ABXYZC|PASS|");
    EXPECT_FALSE(field.IsFocused());
}

TEST_F(UiTest, MessagesAreEditedLineByLine) {
    Show(
        R"({"name": "Field", "components": [{"type": "UiRect", "anchor": "bottom", "size": [400, 200]}, {"type": "Picture"}, {"type": "InputField", "label": "Text", "hasSeveralLines": true}],
        "children": [{"name": "Text", "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Label", "isWrapped": true}]}]})");
    InputField& field = At<InputField>("Field");
    field.SetText("abcdef\n\nghijkl");
    field.Focus();
    const auto hold = [&](const char* held, const std::string& key) {
        Input::SimulateKey(held, true);
        Key(key);
        Input::SimulateKey(held, false);
        Step();
    };
    const auto typed = [&](const char* key) {
        Key(key);
        Type("|");
        const std::string text = field.Text();
        Key("backspace");
        return text;
    };
    Key("home");
    EXPECT_EQ(typed("rightArrow"), "abcdef\n\ng|hijkl");
    EXPECT_EQ(typed("upArrow"), "abcdef\n|\nghijkl");
    EXPECT_EQ(typed("upArrow"), "|abcdef\n\nghijkl");
    EXPECT_EQ(typed("end"), "abcdef|\n\nghijkl");
    Key("downArrow");
    EXPECT_EQ(typed("downArrow"), "abcdef\n\nghijkl|"); // as far along the line as it began

    hold("leftShift", "upArrow");
    hold("leftCtrl", "x");
    EXPECT_EQ(field.Text(), "abcdef\n");
    hold("leftCtrl", "v");
    hold("leftCtrl", "v");
    EXPECT_EQ(field.Text(), "abcdef\n\nghijkl\nghijkl");
    field.SetContent(InputField::Content::Password);
    hold("leftCtrl", "a");
    hold("leftCtrl", "c"); // secrets are not copied
    field.SetContent(InputField::Content::Any);
    hold("leftCtrl", "v");
    EXPECT_EQ(field.Text(), "\nghijkl");

    // What is read as one sign is passed and deleted as one; an accent goes alone, as it was typed.
    field.SetText("a👨‍👩‍👧कि");
    EXPECT_EQ(typed("leftArrow"), "a👨‍👩‍👧|कि");
    EXPECT_EQ(typed("leftArrow"), "a|👨‍👩‍👧कि");
    Key("end");
    Key("backspace");
    EXPECT_EQ(field.Text(), "a👨‍👩‍👧क");
    Key("backspace");
    Key("backspace");
    EXPECT_EQ(field.Text(), "a");
}

TEST_F(UiTest, FieldsMoveClearOfAKeyboardOnTheScreen) {
    Show(
        R"({"name": "Low", "components": [{"type": "UiRect", "anchor": "bottom", "size": [400, 60], "position": [0, 40]}, {"type": "Picture"}, {"type": "InputField"}]},
        {"name": "High", "components": [{"type": "UiRect", "anchor": "top", "size": [400, 60]}, {"type": "Picture"}, {"type": "InputField"}]},
        {"name": "Send", "components": [{"type": "UiRect", "anchor": "bottomRight", "size": [200, 60], "position": [0, 40]}, {"type": "Picture"}, {"type": "Button"}]})");
    const Vector2 low = Middle("Low"), high = Middle("High");
    ScreenKeyboard::SetCoveredHeight(240);
    Step(2);
    EXPECT_EQ(Middle("Low"), low); // nothing is shown yet
    Tap(low);
    Step();
    const Rect field = At<UiRect>("Low").ScreenRect();
    EXPECT_GT(field.y, 240);
    EXPECT_LT(field.y, 270);
    EXPECT_EQ(Ui::ObjectAt(field.Centre()), canvas->Find("Low"));
    bool isSent = false;
    At<Button>("Send").clicked.Add([&] { isSent = true; });
    Tap(Middle("Send")); // leaves the field; the button must not slip away from under the finger
    EXPECT_TRUE(isSent);
    Step(2);
    EXPECT_EQ(Middle("Low"), low);
    At<InputField>("High").Focus(); // which is clear of it anyway
    Step(2);
    EXPECT_EQ(Middle("High"), high);
    At<InputField>("Low").Focus();
    Step(2);
    canvas->Find("Low")->SetActive(false);
    Step(2);
    EXPECT_FALSE(ScreenKeyboard::IsShown());
    EXPECT_EQ(Middle("High"), high);
    ScreenKeyboard::SetCoveredHeight(0);
}

TEST_F(UiTest, TogglesAndChoicesKeepToTheirRules) {
    Show(R"({"name": "Tabs", "components": [{"type": "UiRect"}, {"type": "ToggleGroup"}], "children": [
          {"name": "A", "components": [{"type": "UiRect", "anchor": "topLeft"}, {"type": "Picture"}, {"type": "Toggle", "group": "..", "isOn": true}]},
          {"name": "B", "components": [{"type": "UiRect", "anchor": "topLeft", "position": [200, 0]}, {"type": "Picture"}, {"type": "Toggle", "group": ".."}]}]},
        {"name": "Choice", "components": [{"type": "UiRect", "anchor": "bottomLeft"}, {"type": "Picture"},
            {"type": "DropDown", "options": ["Low", "High"], "label": "Caption", "list": "List", "item": "List/Item"}], "children": [
          {"name": "Caption", "components": [{"type": "Label"}]},
          {"name": "List", "active": false, "components": [{"type": "UiRect", "position": [300, 100]}, {"type": "Canvas", "order": 9}, {"type": "RowLayout", "isColumn": true}], "children": [
            {"name": "Item", "components": [{"type": "UiRect", "size": [100, 40]}, {"type": "Picture"}, {"type": "Button"}], "children": [
              {"name": "Text", "components": [{"type": "Label"}]}]}]}]})");
    Toggle &a = At<Toggle>("Tabs/A"), &b = At<Toggle>("Tabs/B");
    std::string heard;
    a.changed.Add([&](bool on) { heard += on ? "A" : "a"; });
    b.changed.Add([&](bool on) { heard += on ? "B" : "b"; });
    Tap(Middle("Tabs/B"));
    EXPECT_EQ(std::exchange(heard, ""), "aB");
    Tap(Middle("Tabs/B")); // one stays on
    EXPECT_TRUE(b.IsOn());
    a.SetOnWithoutNotify(true);
    EXPECT_FALSE(b.IsOn());
    EXPECT_EQ(heard, "");
    a.SetOnWithoutNotify(false); // as a list does whose chosen cell shows another item now
    Tap(Middle("Tabs/A"));
    EXPECT_EQ(heard, "A");
    a.Group()->SetAllowsNone(true);
    Step(30);
    Tap(Middle("Tabs/A"));
    EXPECT_EQ(a.Group()->Chosen(), nullptr);

    DropDown& choice = At<DropDown>("Choice");
    int chosen = -1;
    choice.changed.Add([&](int value) { chosen = value; });
    Tap(Middle("Choice"));
    ASSERT_TRUE(choice.IsOpen());
    Step();
    EXPECT_EQ(*VisibleText(*canvas->Find("Choice/List/Option2")), "High");
    Tap(Middle("Choice/List/Option2"));
    EXPECT_EQ(chosen, 1);
    EXPECT_FALSE(choice.IsOpen());
    EXPECT_EQ(*VisibleText(choice.object), "High");
    Tap(Middle("Choice"));
    Tap(Middle("Tabs/A")); // elsewhere
    EXPECT_FALSE(choice.IsOpen());
    EXPECT_EQ(chosen, 1);
}

} // namespace engine

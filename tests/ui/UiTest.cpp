/*
 * These tests build small canvases from JSON templates and check where rectangles and layouts end
 * up, how pointers reach buttons, and what the painter emits. Tests that need a canvas call
 * CreateCanvas first, which stores it in the fixture and runs two frames, because Get and CentreOf
 * look up their paths from that canvas. They then resize the window, change components or simulate
 * touches and keys, and read the results back. Layout values are in canvas units, while ScreenRect
 * and touches use window pixels, at half a pixel per unit in the initial window. PanelTest and
 * TapTest extend the fixture with a shared scene. The painter test works without a canvas.
 */
#include "engine/ui/Ui.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/SafeArea.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiGroup.h"
#include "engine/ui/UiPainter.h"
#include "tests/ui/UiTest.h"

namespace engine {

namespace {

// Records the pointer events of its object, and counts the changes of its size.
class EventRecorder : public Component, public PressListener, public HoverListener {
public:
    // Each event appends its name and a space, so one comparison checks both the order and the
    // number of events. Expected strings therefore end with a space too.
    std::string pointerEvents;
    int sizeChanges = 0;

    void OnPointerDown(PointerEvent&) override { pointerEvents += "down "; }
    void OnPointerUp(PointerEvent&) override { pointerEvents += "up "; }
    void OnPointerEnter(PointerEvent&) override { pointerEvents += "enter "; }
    void OnPointerExit(PointerEvent&) override { pointerEvents += "exit "; }
    void RectSizeChanged() override { ++sizeChanges; }
};
// Registering the type under this name lets the JSON templates below add a recorder to an object.
const RegisterComponent<EventRecorder> eventRecorder("UiEventRecorder");

void ExpectNear(const Rect& actual, const Rect& expected, const char* description) {
    constexpr float tolerance = 0.01f;
    // A NaN in any of the four values makes its comparison false, so a broken rectangle fails here
    // rather than slipping through.
    const bool isNear = std::abs(actual.x - expected.x) < tolerance && std::abs(actual.y - expected.y) < tolerance &&
                        std::abs(actual.width - expected.width) < tolerance && std::abs(actual.height - expected.height) < tolerance;
    EXPECT_TRUE(isNear) << description << ": " << actual.x << ", " << actual.y << ", " << actual.width << " x " << actual.height;
}

} // namespace

// ---- rectangles ----

TEST_F(UiTest, RectsFollowTheirAnchorsWhenTheWindowIsResized) {
    constexpr float canvasWidth = 2000, canvasHeight = 1000; // units
    // A named anchor also places the pivot, so the position is the offset of the matching corner.
    // For topLeft, the upper edge is 10 units below the canvas top, and the lower edge is at 1000
    // - 10 - 50 = 940. In the last case the anchors span 1000 units, and the size of -200 is added
    // to that span, which leaves 800.
    const struct {
        const char* component;
        Rect expectedUnits; // from the lower left corner of the canvas
    } cases[] = {
        {
            .component = R"({"type": "UiRect", "anchor": "topLeft", "position": [20, -10], "size": [100, 50]})",
            .expectedUnits = {.x = 20, .y = canvasHeight - 10 - 50, .width = 100, .height = 50},
        },
        {
            .component = R"({"type": "UiRect", "anchor": "bottomRight", "size": [100, 50]})",
            .expectedUnits = {.x = canvasWidth - 100, .y = 0, .width = 100, .height = 50},
        },
        {
            .component = R"({"type": "UiRect", "anchor": "stretch", "margins": [100, 40, 20, 60]})", // left, top, right and bottom
            .expectedUnits = {.x = 100, .y = 60, .width = canvasWidth - 100 - 20, .height = canvasHeight - 40 - 60},
        },
        {
            // The anchors cover the left half of the canvas, at half of its height.
            .component = R"({
                "type": "UiRect", "anchorMin": [0, 0.5], "anchorMax": [0.5, 0.5], "pivot": [0, 0], "size": [-200, 100], "position": [40, 0]
            })",
            .expectedUnits = {.x = 40, .y = canvasHeight / 2, .width = canvasWidth / 2 - 200, .height = 100},
        },
    };
    // Looks up the box on every call, because each case builds a new canvas. At 0.5 pixels per
    // unit, the topLeft box is expected at 10, 470 with a size of 50 x 25 pixels.
    const auto expectBoxAt = [&](const Rect& units, float pixelsPerUnit, const char* description) {
        const Rect expectedPixels{units.x * pixelsPerUnit, units.y * pixelsPerUnit, units.width * pixelsPerUnit, units.height * pixelsPerUnit};
        ExpectNear(Get<UiRect>("Box").ScreenRect(), expectedPixels, description);
    };
    for (const auto& [component, expectedUnits] : cases) {
        CreateCanvas(ReplacePlaceholder(R"({"name": "Box", "components": [UI_RECT]})", "UI_RECT", component));
        expectBoxAt(expectedUnits, width / canvasWidth, component);

        // The canvas grows with the window.
        Window::Resize(1200, 600);
        // No frame runs between the resize and this check, so ScreenRect has to reflect the new
        // window at once. The scale is now 0.6 pixels per unit.
        expectBoxAt(expectedUnits, 1200 / canvasWidth, component);

        // The next case expects the initial size again. The old canvas has to go as well, since
        // CreateCanvas only overwrites the pointer and would leave it in the world. Until then,
        // Get must not be used.
        Window::Resize(int(width), int(height));
        World::DestroyNow(canvas);
    }
}

TEST_F(UiTest, SafeAreaLeavesOutTheInsetsInEveryWindowSize) {
    CreateCanvas(R"({"name": "Safe", "components": [{"type": "SafeArea", "keepsBottom": false}]})");
    constexpr float left = 100, top = 0, right = 50, bottom = 20; // pixels; the lower inset is ignored
    // The insets change after the canvas exists, so the component has to react to the new values
    // and not just read them on creation.
    SafeArea::SetInsets(left, top, right, bottom);
    ExpectNear(Get<UiRect>("Safe").ScreenRect(), {left, 0, width - left - right, height}, "with a notch");
    Window::Resize(1200, 600);
    // Insets are pixels and don't scale with the window: the width is 1200 - 100 - 50 = 1050,
    // where the smaller window gave 850.
    ExpectNear(Get<UiRect>("Safe").ScreenRect(), {left, 0, 1200 - left - right, 600}, "with a notch, in a larger window");
    SafeArea::SetInsets(0, 0, 0, 0);
    ExpectNear(Get<UiRect>("Safe").ScreenRect(), {0, 0, 1200, 600}, "without a notch");
}

// Tests rectangles on a panel of 400 x 200 units. The pivot of the panel is its lower left corner.
class PanelTest : public UiTest {
public:
    // The pointers are fetched once in SetUp, so they still work after a test moves an object to
    // another parent, when its old path no longer leads to it.
    UiRect* panel = nullptr;
    UiRect* badge = nullptr; // a square of 10 units; its pivot is its upper right corner, 5 units from the upper and the right edge of the panel
    UiRect* title = nullptr; // at the upper edge of the panel, and as wide as the panel

    void SetUp() override {
        // The base class sets the window size that the canvas scale depends on, so it has to run
        // before the canvas is created.
        UiTest::SetUp();
        CreateCanvas(R"({
            "name": "Panel",
            "components": [{"type": "UiRect", "size": [400, 200], "pivot": [0, 0]}],
            "children": [
                {
                    "name": "Badge",
                    "components": [{"type": "UiRect", "anchor": "topRight", "size": [10, 10], "position": [-5, -5]}, {"type": "UiEventRecorder"}]
                },
                {
                    "name": "Title",
                    "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 20]}, {"type": "UiEventRecorder"}]
                }
            ]
        })");
        panel = &Get<UiRect>("Panel");
        badge = &Get<UiRect>("Panel/Badge");
        title = &Get<UiRect>("Panel/Title");
    }
};

TEST_F(PanelTest, AnchoredAndLocalPositionsStayConsistent) {
    // Local positions are measured from the pivot of the panel, its lower left corner, whereas
    // anchored positions start at the anchor. Moving the badge to 390, 150 thus gives 390 - 400 =
    // -10 and 150 - 200 = -50.
    EXPECT_EQ(badge->transform.LocalPosition(), (Vector3{400 - 5, 200 - 5, 0}));
    badge->transform.SetLocalPosition({400 - 10, 200 - 50, 0});
    EXPECT_EQ(badge->AnchoredPosition(), (Vector2{-10, -50}));
}

TEST_F(PanelTest, ChildrenMoveOrGrowWithThePanel) {
    panel->SetSize({600, 300});
    EXPECT_EQ(badge->transform.LocalPosition(), (Vector3{600 - 5, 300 - 5, 0}));
    EXPECT_EQ(title->Size(), (Vector2{600, 20}));
    // The badge only moves, so it must not be told about a new size. The title gets wider and must
    // be told exactly once, although both dimensions of the panel change. The counters aren't
    // reset after SetUp, so notifications during creation would fail these checks too.
    EXPECT_EQ(badge->object.Get<EventRecorder>()->sizeChanges, 0);
    EXPECT_EQ(title->object.Get<EventRecorder>()->sizeChanges, 1);
}

TEST_F(PanelTest, RectCanMoveToAnotherParent) {
    const Rect previousRect = title->ScreenRect();
    // Without a second argument, SetParent keeps the pose on the screen, so the rectangle has to
    // be recalculated relative to the canvas.
    title->object.SetParent(canvas);
    ExpectNear(title->ScreenRect(), previousRect, "stays where it is on the screen");

    title->object.SetParent(&panel->object, SceneObject::KeepPose::Local);
    // Compares two ways to read the same width offset, so the check holds for whatever values the
    // two moves leave behind.
    EXPECT_FLOAT_EQ(title->OffsetMax().x - title->OffsetMin().x, title->SizeOffset().x);
}

TEST_F(PanelTest, ScreenPointsAreConvertedIfThePanelIsRotatedAndScaled) {
    panel->transform.SetLocalEuler({0, 0, 90});
    panel->transform.SetLocalScale(2);
    // Goes from the badge to the screen and back into the panel, so the rotation and the scale
    // must cancel out. The badge extends 10 units to the left of and below its pivot at 395, 195,
    // which puts its centre at 390, 190. The rotation causes rounding errors, hence the tolerance.
    const Vector2 centreOfBadge = panel->ToLocalPoint(badge->ScreenRect().Centre());
    EXPECT_LT(Distance(centreOfBadge, {400 - 5 - 5, 200 - 5 - 5}), 0.01f);
}

// ---- layouts ----

TEST_F(UiTest, ColumnIsAsHighAsItsVisibleChildren) {
    CreateCanvas(R"({
        "name": "Column",
        "components": [
            {"type": "UiRect", "anchor": "topLeft", "size": [300, 0]},
            {"type": "ContentFitter"},
            {"type": "RowLayout", "isColumn": true, "spacing": 10, "padding": [20, 5, 20, 5], "sizesWidth": true, "sizesHeight": true, "fillsWidth": true}
        ],
        "children": [
            {
                "name": "Text",
                "components": [{"type": "Label", "isWrapped": true, "text": "one two three four five six seven eight nine ten eleven twelve"}]
            },
            {"name": "Fixed", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [50, 40]}]},
            {"name": "Hidden", "active": false, "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [50, 400]}]}
        ]
    })");
    constexpr float sidePadding = 20, padding = 5, spacing = 10, fixedHeight = 40;
    // The spacing counts once, between the two visible children: 5 + 10 + 40 + 5 = 60. The hidden
    // child must add neither its 400 units nor another gap.
    constexpr float heightWithoutText = padding + spacing + fixedHeight + padding;
    const UiRect& column = Get<UiRect>("Column");
    const UiRect& text = Get<UiRect>("Column/Text");
    Label& label = Get<Label>("Column/Text");
    EXPECT_EQ(text.Width(), 300 - 2 * sidePadding);
    // The text has to wrap into at least three lines. Otherwise the height check wouldn't show
    // that the column follows a wrapped label.
    EXPECT_GT(label.ShownLayout().lines.size(), 2u);
    EXPECT_FLOAT_EQ(column.Height(), text.Height() + heightWithoutText);
    // The position refers to the middle of the child and is negative below the upper edge of the
    // column, hence half of the fixed height: -5 - text height - 10 - 20.
    EXPECT_EQ(Get<UiRect>("Column/Fixed").AnchoredPosition().y, -padding - text.Height() - spacing - fixedHeight / 2);

    label.SetText("short");
    // No frame runs after the text changes, so the test requests the layout itself before it reads
    // the heights.
    Ui::LayOutNow(*canvas);
    EXPECT_EQ(label.ShownLayout().lines.size(), 1u);
    EXPECT_FLOAT_EQ(column.Height(), text.Height() + heightWithoutText);
}

TEST_F(UiTest, FlexibleChildTakesTheRestOfTheRow) {
    CreateCanvas(R"({
        "name": "Row",
        "components": [{"type": "UiRect", "size": [500, 100]}, {"type": "RowLayout", "spacing": 10, "sizesWidth": true}],
        "children": [
            {"name": "Fixed", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [90, -1]}]},
            {"name": "Flexible", "components": [{"type": "UiRect"}, {"type": "LayoutElement", "preferred": [100, -1], "flexible": [1, -1]}]}
        ]
    })");
    constexpr float rowWidth = 500, fixedWidth = 90, spacing = 10;
    // The flexible child grows beyond its preferred width of 100, to 500 - 90 - 10 = 400.
    EXPECT_EQ(Get<UiRect>("Row/Flexible").Width(), rowWidth - fixedWidth - spacing);
}

TEST_F(UiTest, GridStartsANewRowWhenTheFirstOneIsFull) {
    CreateCanvas(R"({
        "name": "Grid",
        "components": [{"type": "UiRect", "size": [230, 10]}, {"type": "ContentFitter"}, {"type": "GridLayout", "cellSize": [50, 40], "spacing": [10, 10]}],
        "children": [
            {"name": "1", "components": [{"type": "UiRect"}]},
            {"name": "2", "components": [{"type": "UiRect"}]},
            {"name": "3", "components": [{"type": "UiRect"}]},
            {"name": "4", "components": [{"type": "UiRect"}]},
            {"name": "5", "components": [{"type": "UiRect"}]}
        ]
    })");
    // Four cells fit into a row, so the fifth one is at the left of the second row.
    constexpr float cellWidth = 50, cellHeight = 40, spacing = 10;
    // The width is an exact fit: 4 * 50 + 3 * 10 = 230, with no spacing after the last cell. A
    // layout that counted a fourth gap would put only three cells into a row. The fitter replaces
    // the initial height of 10 by 2 * 40 + 10 = 90.
    EXPECT_EQ(Get<UiRect>("Grid").Height(), 2 * cellHeight + spacing);
    // Measured from the upper left corner to the middle of the cell, which gives 25, -70.
    EXPECT_EQ(Get<UiRect>("Grid/5").AnchoredPosition(), (Vector2{cellWidth / 2, -cellHeight - spacing - cellHeight / 2}));
}

// ---- taps ----

// Tests a button in a list that can be scrolled, and a button in a UiGroup.
class TapTest : public UiTest {
public:
    int listClicks = 0, groupClicks = 0;
    // These are taken once in SetUp and don't follow the list when it scrolls.
    Vector2 listButton, groupButton; // the middle of each button in window pixels

    void SetUp() override {
        UiTest::SetUp();
        CreateCanvas(R"({
            "name": "List",
            "components": [{"type": "UiRect", "size": [600, 400]}, {"type": "Picture"}, {"type": "ScrollView", "content": "Content"}],
            "children": [{
                "name": "Content",
                "components": [{"type": "UiRect", "anchor": "stretchTop", "size": [0, 1200]}],
                "children": [{
                    "name": "Button",
                    "components": [
                        {"type": "UiRect", "anchor": "topLeft", "size": [200, 100]},
                        {"type": "Picture"},
                        {"type": "Button"},
                        {"type": "UiEventRecorder"}
                    ]
                }]
            }]
        },
        {
            "name": "Group",
            "components": [{"type": "UiRect", "anchor": "topLeft", "size": [100, 100]}, {"type": "UiGroup"}],
            "children": [{
                "name": "Button",
                "components": [{"type": "UiRect", "anchor": "stretch"}, {"type": "Picture"}, {"type": "Button"}]
            }]
        })");
        // Both buttons have the same name, so only the full path tells them apart. The counters
        // belong to the fixture, and each test starts with a new one at zero.
        Get<Button>("List/Content/Button").clicked.Add([this] { ++listClicks; });
        Get<Button>("Group/Button").clicked.Add([this] { ++groupClicks; });
        listButton = CentreOf("List/Content/Button");
        groupButton = CentreOf("Group/Button");
    }
};

TEST_F(TapTest, TapClicksTheButton) {
    Tap(listButton);
    EXPECT_EQ(listClicks, 1);
    // A touch doesn't hover, so the pointer enters as the finger lands and leaves once it is
    // lifted.
    EXPECT_EQ(Get<EventRecorder>("List/Content/Button").pointerEvents, "enter down up exit ");
}

TEST_F(TapTest, DraggingAButtonScrollsTheListInsteadOfClicking) {
    // 30 pixels are 60 units, more than half the height of the button.
    const Vector2 draggedTo = listButton + Vector2{0, 30};
    PutFinger(listButton);
    EXPECT_TRUE(Ui::IsPointerOver());
    MoveFinger(draggedTo);
    LiftFinger(draggedTo);
    EXPECT_EQ(listClicks, 0);
    // The full drag is 60 units. The lower limit of 20 leaves room for a part of the movement that
    // doesn't scroll the content.
    EXPECT_GT(Get<UiRect>("List/Content").AnchoredPosition().y, 20);
    // The last touch position still lies over the list, but a lifted finger no longer counts as a
    // pointer.
    EXPECT_FALSE(Ui::IsPointerOver());

    // The list is still moving. A tap only stops it.
    Tap(draggedTo);
    EXPECT_EQ(listClicks, 0);
}

TEST_F(TapTest, TwoFingersCanPressDifferentButtonsAtTheSameTime) {
    // Calls Input directly, because PutFinger would run a frame between the two touches. Both
    // fingers land in the same frame here, and they are lifted in the opposite order, so each
    // release has to be matched to its button by the finger number.
    Input::SimulateTouch(1, Touch::Phase::Began, listButton);
    Input::SimulateTouch(2, Touch::Phase::Began, groupButton);
    Step(2);
    Input::SimulateTouch(2, Touch::Phase::Ended, groupButton);
    Input::SimulateTouch(1, Touch::Phase::Ended, listButton);
    Step(2);
    EXPECT_EQ(listClicks, 1);
    EXPECT_EQ(groupClicks, 1);
}

TEST_F(TapTest, GroupCanIgnoreTapsOrLetThemThrough) {
    UiGroup& group = Get<UiGroup>("Group");
    group.SetInteractable(false);
    Tap(groupButton);
    EXPECT_EQ(groupClicks, 0);
    // The disabled button is still found at this point, so it swallows the tap instead of passing
    // it on to something behind it.
    EXPECT_EQ(Ui::ObjectAt(groupButton), canvas->Find("Group/Button"));

    group.SetBlocksPointers(false);
    Step();
    // Nothing else on the canvas lies at this point, so the result is null once the group lets
    // pointers through.
    EXPECT_EQ(Ui::ObjectAt(groupButton), nullptr);
}

TEST_F(TapTest, CoveredButtonIsNotClicked) {
    // Selected before the cover exists, so that the enter key has a target that is then covered.
    Get<Button>("List/Content/Button").Select();
    const char* coverJson = R"({
        "name": "Cover",
        "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Picture"}, {"type": "Button"}]
    })";
    // The cover becomes the last child of the canvas, so it lies in front of the list and the
    // group.
    SceneObject* cover = Template::FromJson(coverJson, "cover")->Instantiate(canvas);
    // The cover is only deactivated, not destroyed, because its own button is still running this
    // callback.
    cover->Get<Button>()->clicked.Add([cover] { cover->SetActive(false); });
    Step();

    // The enter key would click the selected button if it weren't covered.
    PressKey("enter");
    EXPECT_EQ(listClicks, 0);

    // The first tap hides the cover. The other ones don't click the button, because the player may not have noticed that the cover is gone.
    Tap(listButton);
    Tap(listButton);
    Tap(listButton);
    EXPECT_EQ(listClicks, 0);

    // The earlier taps followed each other within a few frames. Only after this pause does a tap
    // at the same place count for the uncovered button.
    WaitForNextTap();
    Tap(listButton);
    EXPECT_EQ(listClicks, 1);
}

TEST_F(UiTest, DoubleClickCountsOnceUnlessTheButtonTakesQuickTaps) {
    CreateCanvas(R"(
        {"name": "Normal", "components": [{"type": "UiRect", "anchor": "left"}, {"type": "Picture"}, {"type": "Button"}]},
        {"name": "Quick", "components": [{"type": "UiRect", "anchor": "right"}, {"type": "Picture"}, {"type": "Button", "takesQuickTaps": true}]}
    )");
    const struct {
        const char* name;
        // How many of two quick taps must arrive as clicks.
        int clicksOfDoubleClick;
    } buttons[] = {{"Normal", 1}, {"Quick", 2}};
    for (const auto& [name, clicksOfDoubleClick] : buttons) {
        Button& button = Get<Button>(name);
        int clicks = 0;
        button.clicked.Add([&] { ++clicks; });

        // A tap before the button accepts input isn't part of the double click.
        button.SetInteractable(false);
        Tap(CentreOf(name));
        button.SetInteractable(true);
        // Deliberately without WaitForNextTap after the ignored tap. If that tap counted as the
        // first half of a double click, the normal button would end up with 0 clicks instead of 1.
        Tap(CentreOf(name));
        Tap(CentreOf(name));
        EXPECT_EQ(clicks, clicksOfDoubleClick) << name;

        // The enter key and a later tap always count.
        clicks = 0;
        // The test never calls Select, so the key reaches this button because the taps selected
        // it. It is pressed right after the double click, without a pause, to show that the limit
        // on quick taps doesn't apply to keys.
        PressKey("enter");
        WaitForNextTap();
        Tap(CentreOf(name));
        EXPECT_EQ(clicks, 2) << name;
    }
}

// ---- drawing ----

static float TriangleArea(Vector2 a, Vector2 b, Vector2 c) {
    // Half the length of the cross product. The absolute value makes the result independent of the
    // winding order. For the corners 0, 0 and 4, 0 and 0, 3 it is |4 * 3 - 0 * 0| / 2 = 6.
    const Vector2 side1 = b - a, side2 = c - a;
    return std::abs(side1.x * side2.y - side1.y * side2.x) / 2;
}

// Returns the area of all triangles together, in square pixels.
static float AreaOf(const UiGeometry& geometry) {
    // Takes a place in the index list, not the number of a vertex.
    const auto positionOf = [&](size_t indexNumber) { return geometry.vertices[geometry.indices[indexNumber]].position; };
    float area = 0;
    // Adding 2 on the left avoids subtracting from an unsigned size, which would wrap around for
    // an empty list. Overlapping triangles count twice, so geometry that is drawn double shows up
    // in the sum.
    for (size_t first = 0; first + 2 < geometry.indices.size(); first += 3)
        area += TriangleArea(positionOf(first), positionOf(first + 1), positionOf(first + 2));
    return area;
}

TEST_F(UiTest, PainterCutsOffMeshesAndTheirTexturesAtTheClipArea) {
    constexpr float left = 10, bottom = 20, right = 50; // edges of the clip area
    UiPainter painter;
    // The upper edge is far above both quads, so only the other three edges can cut.
    painter.state.clip = {.left = left, .bottom = bottom, .right = right, .top = 1000};
    const auto texture = Texture::FromPixels({1, 1, {0xFFFFFFFFu}}, false);
    // The second quad starts at x = 60, beyond the right edge at 50, and must add no area.
    const Rect partlyVisible{0, 0, 100, 100}, invisible{60, 0, 100, 100};
    for (const Rect& rect : {partlyVisible, invisible}) {
        UiMesh mesh;
        mesh.AddQuad(rect, {0, 1}, {1, 0}, Colour::White());
        painter.Add(mesh, texture);
    }

    const UiGeometry geometry = painter.Finish();

    // The visible part is 40 x 80 = 3200 square pixels. This check is also needed because the loop
    // below would pass if nothing were drawn at all.
    EXPECT_NEAR(AreaOf(geometry), (right - left) * (100 - bottom), 0.1f);
    for (const UiGeometry::Vertex& vertex : geometry.vertices) {
        EXPECT_GE(vertex.position.x, left);
        EXPECT_LE(vertex.position.x, right);
        EXPECT_GE(vertex.position.y, bottom);
        // Clipping has to move the texture coordinates along with the corners, or the picture
        // would be squeezed into the visible part. The corner at 10, 20 needs 0.1, 0.8.
        const Vector2 expectedUv{vertex.position.x / 100, 1 - vertex.position.y / 100}; // the texture covers 100 x 100 pixels, and v goes down
        EXPECT_LT(Distance(vertex.uv, expectedUv), 1e-4f);
    }
}

} // namespace engine

/*
 * Checks the custom layouts of the touch controls, first as stored text and then along the whole
 * way from dragging a control in the editing screen, through the saved user settings, to the
 * controls of the race. Layouts are kept separately for tilting and for buttons, and hold each
 * control's offset from its default position. In the second test the order of the steps matters,
 * because each drag starts where the previous one left the control.
 */
#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/Slider.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/vehicle/CustomizableInputUIHandler.h"
#include "game/vehicle/CustomizableUIScreen.h"
#include "tests/support/TestWorld.h"

namespace zento {

class TouchLayoutTest : public TestWorld {
public:
    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); }
};

TEST_F(TouchLayoutTest, InvalidStoredLayoutsAreReplacedByDefaults) {
    constexpr int controlId = 7, tiltMode = 0, buttonMode = 1;
    // Text that is empty, broken or without a mode gives the defaults for both modes. In the
    // fourth case, the entry without an ID is dropped, the size 90 is limited to 3 and the opacity
    // -3 to 0, while the offset is kept. In the last one, 1e99 doesn't fit into a float, so y
    // becomes 0 but x stays -3, and the empty list for buttons is filled with the default.
    const struct {
        const char* storedLayouts;
        UIRectData expectedForButtons, expectedForTilt; // ID, size, opacity, and the distance from the default position
    } cases[] = {{"", {7}, {7}},
                 {"{broken", {7}, {7}},
                 {R"({"controls": [{"coords": [{"id": 7, "s": 2}]}]})", {7}, {7}}, // has no mode
                 {R"({"controls": [{"mode": 1, "coords": [{"s": 2, "x": 5}, {"id": 7, "s": 90, "a": -3, "x": 12.5, "y": 4}]}]})", {7, 3, 0, 12.5f, 4}, {7}},
                 {R"({"controls": [{"mode": 0, "coords": [{"id": 7, "s": 0.8, "a": 0.5, "x": -3, "y": 1e99}]}, {"mode": 1, "coords": []}]})",
                  {7},
                  {7, 0.8f, 0.5f, -3, 0}}};
    for (const auto& [storedLayouts, expectedForButtons, expectedForTilt] : cases) {
        const auto layouts = UIRectDataInputUtiltity::Parse(storedLayouts, {controlId});
        // Saving and reading again must not change the result, so both versions are compared with
        // the same expectation.
        const auto layoutsAfterSaving = UIRectDataInputUtiltity::Parse(layouts.ToText(), {controlId});
        for (const auto& parsedLayouts : {layouts, layoutsAfterSaving})
            for (const int mode : {tiltMode, buttonMode}) {
                const UIRectData& expectedRect = mode == buttonMode ? expectedForButtons : expectedForTilt;
                const auto rect = parsedLayouts.Find(mode, controlId);
                // Must stop the test on failure, because the next line dereferences the result.
                ASSERT_TRUE(rect) << storedLayouts;
                // As text, all written fields are compared at once, and a failure shows both
                // records.
                EXPECT_EQ(WriteJson(WriteRecord(*rect)), WriteJson(WriteRecord(expectedRect))) << storedLayouts << " " << mode;
            }
    }
}

// Creates a canvas with this template, and returns the template's object.
static SceneObject& CreateOnCanvas(const std::string& templatePath) {
    // The path is pasted into the JSON as it is, so it must not contain quotes or backslashes.
    const auto canvas =
        Template::FromJson(R"({"name": "Canvas", "components": [{"type": "Canvas"}], "children": [{"template": ")" + templatePath + R"("}]})", "test");
    return *canvas->Instantiate()->Child(0);
}

static bool IsNear(Vector2 a, Vector2 b) { return Distance(a, b) < 0.1f; }

TEST_F(TouchLayoutTest, ControlsCanBeDraggedToFreePositionsAndStayThereInTheRace) {
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    CreateOnCanvas("ui/screens/MessageBox.json");
    SceneObject& screenObject = CreateOnCanvas("ui/screens/CustomizableScreen.json");
    CustomizableUIScreen& screen = *screenObject.Get<CustomizableUIScreen>();
    screen.Show();
    Step(30);
    // The name appears twice in the path because each control sits inside a parent of the same
    // name; the inner object is the one measured.
    const auto centreOf = [&](const std::string& control) {
        return UiRect::On(*screenObject.Find("Area/Layouts/Buttons/" + control + "/" + control))->ScreenRect().Centre();
    };
    // Drags a control, and returns how far it has moved in the end.
    const auto drag = [&](const char* control, Vector2 movement) {
        const Vector2 start = centreOf(control);
        Input::SimulateTouch(1, Touch::Phase::Began, start);
        Step();
        // The finger moves in quarters, so a movement of 90 passes through 22.5, 45 and 67.5
        // before it ends.
        for (int i = 1; i <= 4; ++i) {
            Input::SimulateTouch(1, Touch::Phase::Moved, start + movement * (float(i) / 4));
            Step();
        }
        Input::SimulateTouch(1, Touch::Phase::Ended, start + movement);
        Step(2);
        return centreOf(control) - start;
    };

    // If a control is dropped on something else, it returns to its previous position.
    const Vector2 ontoNextControl{85, -90}, ontoTools{-300, 230}, ontoTrigger{0, 140};
    EXPECT_TRUE(IsNear(drag("Horn", {0, 90}), {0, 90}));
    // A result of zero means back to where this drag began, which for the horn is 90 above its
    // default position, not the default itself.
    EXPECT_TRUE(IsNear(drag("Horn", ontoNextControl), {0, 0}));
    EXPECT_TRUE(IsNear(drag("Nitrous", ontoTools), {0, 0}));
    EXPECT_TRUE(IsNear(drag("Nitrous", ontoTrigger), {0, 0}));  // the trigger only exists in the race, and can't be moved
    // Of the 70 asked for, only the part up to the edge is covered. The range leaves room for
    // changes of the exact margin.
    const float distanceToEdge = drag("Accelerate", {70, 0}).x; // controls stop at the edge
    EXPECT_GT(distanceToEdge, 5);
    EXPECT_LT(distanceToEdge, 40);

    screen.DeviceBack(); // asks whether to save the changes
    PopupManager::instance->OnClick_Yes();
    Step(50);
    screen.Hide();
    // The rest depends on the saved layout, so there is no point in going on without it.
    ASSERT_FALSE(data.userSettings->customUIRectPosDatas.empty());

    // The race uses the new layout for steering with buttons. The layout for tilting is unchanged.
    SceneObject& raceControls = CreateOnCanvas("ui/race/controls.json");
    Step(2);
    const UiRect& horn = *UiRect::On(*raceControls.Find("Buttons/Horn/Horn"));
    // The horn was dragged by 90 on the screen. Its anchored position is in the layout's own
    // units, 1.5 for each unit on the screen, which gives 135. The rejected second drag must not
    // have added anything.
    EXPECT_TRUE(IsNear(horn.AnchoredPosition(), {0, 135})) << data.userSettings->customUIRectPosDatas;
    data.userSettings->touchControls = TouchControls::TILT;
    raceControls.Get<CustomizableInputUIHandler>()->ApplyInputChange();
    EXPECT_TRUE(raceControls.Find("Tilt/Horn/Horn"));
    // `horn` still refers to the rect that was found under Buttons before the change. At zero, it
    // shows that the offset saved for buttons isn't used for tilting.
    EXPECT_TRUE(IsNear(horn.AnchoredPosition(), {0, 0}));
    // Tilting replaces the steering buttons, so they are hidden in this mode.
    EXPECT_FALSE(raceControls.Find("Buttons/SteerLeft/SteerLeft")->IsActive());
}

} // namespace zento

#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/Slider.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/vehicle/controls/CustomizableInputUIHandler.h"
#include "game/vehicle/controls/CustomizableUIScreen.h"
#include "tests/support/TestWorld.h"

namespace zento {

class TouchLayoutTest : public TestWorld {
public:
    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); }

    static void ExpectRect(const std::shared_ptr<UIRectData>& rect, const UIRectData& expectedRect) {
        ASSERT_TRUE(rect);
        EXPECT_EQ(WriteJson(WriteRecord(*rect)), WriteJson(WriteRecord(expectedRect)));
    }
};

TEST_F(TouchLayoutTest, InvalidStoredLayoutsAreReplacedByDefaults) {
    constexpr int controlId = 7;                // "id" in the layouts
    constexpr int tiltMode = 0, buttonMode = 1; // values of "mode"
    const UIRectData defaultRect{.id = controlId};
    const struct {
        const char* storedLayouts;
        UIRectData expectedForButtons, expectedForTilt;
    } cases[] = {
        {.storedLayouts = "", .expectedForButtons = defaultRect, .expectedForTilt = defaultRect},
        {.storedLayouts = "{broken", .expectedForButtons = defaultRect, .expectedForTilt = defaultRect},
        {
            // The layout has no mode.
            .storedLayouts = R"({"controls": [{"coords": [{"id": 7, "s": 2}]}]})",
            .expectedForButtons = defaultRect,
            .expectedForTilt = defaultRect,
        },
        {
            // The first control has no ID. The second one is too large, and its opacity is negative. The nearest valid values are 3 and 0.
            .storedLayouts = R"({
                "controls": [{
                    "mode": 1,
                    "coords": [{"s": 2, "x": 5}, {"id": 7, "s": 90, "a": -3, "x": 12.5, "y": 4}]
                }]
            })",
            .expectedForButtons = {.id = controlId, .Size = 3, .Alpha = 0, .PosX = 12.5f, .PosY = 4},
            .expectedForTilt = defaultRect,
        },
        {
            // The y coordinate is too large, so it is replaced by the default.
            .storedLayouts = R"({
                "controls": [
                    {"mode": 0, "coords": [{"id": 7, "s": 0.8, "a": 0.5, "x": -3, "y": 1e99}]},
                    {"mode": 1, "coords": []}
                ]
            })",
            .expectedForButtons = defaultRect,
            .expectedForTilt = {.id = controlId, .Size = 0.8f, .Alpha = 0.5f, .PosX = -3, .PosY = 0},
        },
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.storedLayouts);
        const auto layouts = UIRectDataInputUtiltity::Parse(test.storedLayouts, {controlId});
        const auto layoutsAfterSaving = UIRectDataInputUtiltity::Parse(layouts.ToText(), {controlId});
        for (const auto& parsedLayouts : {layouts, layoutsAfterSaving}) {
            ExpectRect(parsedLayouts.Find(buttonMode, controlId), test.expectedForButtons);
            ExpectRect(parsedLayouts.Find(tiltMode, controlId), test.expectedForTilt);
        }
    }
}

// Creates a canvas with this template, and returns the template's object.
static SceneObject& CreateOnCanvas(const std::string& templatePath) {
    Value canvas = ParseJson(R"({"name": "Canvas", "components": [{"type": "Canvas"}]})").value;
    const Value child = Value::Members{{"template", templatePath}};
    canvas.Set("children", Value::List{child});
    return *Template::FromJson(WriteJson(canvas), "test")->Instantiate()->Child(0);
}

static bool IsNear(Vector2 a, Vector2 b) { return Distance(a, b) < 0.1f; }

// The screen where players arrange the controls of the race.
class LayoutScreenTest : public TouchLayoutTest {
public:
    GameDataManager* data = nullptr;
    CustomizableUIScreen* screen = nullptr;

    void SetUp() override {
        TouchLayoutTest::SetUp();
        data = &World::CreateObject("Data").Add<GameDataManager>();
        CreateOnCanvas("ui/screens/MessageBox.json");
        screen = CreateOnCanvas("ui/screens/CustomizableScreen.json").Get<CustomizableUIScreen>();
        screen->Show();
        Step(30); // the screen slides in
    }
    // Returns the centre of a control on the screen, in pixels.
    Vector2 CentreOf(const std::string& control) const {
        SceneObject& object = *screen->object.Find("Area/Layouts/Buttons/" + control + "/" + control);
        return UiRect::On(object)->ScreenRect().Centre();
    }
    // Drags a control, and returns how far it has moved in the end, in pixels.
    Vector2 Drag(const char* control, Vector2 movement) {
        const Vector2 start = CentreOf(control);
        Input::SimulateTouch(1, Touch::Phase::Began, start);
        Step();
        for (int i = 1; i <= 4; ++i) {
            Input::SimulateTouch(1, Touch::Phase::Moved, start + movement * (float(i) / 4));
            Step();
        }
        Input::SimulateTouch(1, Touch::Phase::Ended, start + movement);
        Step(2);
        return CentreOf(control) - start;
    }
};

TEST_F(LayoutScreenTest, ControlsCanBeDraggedToFreePositionsAndStayThereInTheRace) {
    // These movements are in pixels. Where they end depends on the positions of the controls in the template of the screen.
    const Vector2 notMoved{0, 0}, upwards{0, 90};
    EXPECT_TRUE(IsNear(Drag("Horn", upwards), upwards));

    // If a control is dropped on something else, it returns to its previous position.
    const Vector2 ontoNextControl{85, -90}, ontoTools{-300, 230};
    const Vector2 ontoTrigger{0, 140}; // the trigger only exists in the race, and can't be moved
    EXPECT_TRUE(IsNear(Drag("Horn", ontoNextControl), notMoved));
    EXPECT_TRUE(IsNear(Drag("Nitrous", ontoTools), notMoved));
    EXPECT_TRUE(IsNear(Drag("Nitrous", ontoTrigger), notMoved));

    // Controls stop at the edge.
    const float distanceToEdge = Drag("Accelerate", {70, 0}).x;
    EXPECT_GT(distanceToEdge, 5);
    EXPECT_LT(distanceToEdge, 40);

    // Leave the screen. It asks whether to save the changes.
    screen->DeviceBack();
    PopupManager::instance->OnClick_Yes();
    Step(50); // the message box slides out
    screen->Hide();
    ASSERT_FALSE(data->userSettings->customUIRectPosDatas.empty());

    // The race uses the new layout for steering with buttons. The layout for tilting is unchanged.
    SceneObject& raceControls = CreateOnCanvas("ui/race/controls.json");
    Step(2);
    const UiRect& horn = *UiRect::On(*raceControls.Find("Buttons/Horn/Horn"));
    constexpr float unitsPerPixel = 1920 / 1280.0f; // width of the canvas / width of the window
    EXPECT_TRUE(IsNear(horn.AnchoredPosition(), upwards * unitsPerPixel)) << data->userSettings->customUIRectPosDatas;
    data->userSettings->touchControls = TouchControls::TILT;
    raceControls.Get<CustomizableInputUIHandler>()->ApplyInputChange();
    EXPECT_TRUE(raceControls.Find("Tilt/Horn/Horn"));
    EXPECT_TRUE(IsNear(horn.AnchoredPosition(), notMoved));
    EXPECT_FALSE(raceControls.Find("Buttons/SteerLeft/SteerLeft")->IsActive());
}

} // namespace zento

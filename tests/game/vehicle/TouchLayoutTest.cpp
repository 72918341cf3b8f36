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

TEST_F(TouchLayoutTest, EveryControlHasARectangleWhateverIsStored) {
    const struct {
        const char* stored;
        UIRectData buttons, tilt;
    } cases[] = {{"", {7}, {7}},
                 {"{broken", {7}, {7}},
                 {R"({"controls": [{"coords": [{"id": 7, "s": 2}]}]})", {7}, {7}}, // of no mode
                 {R"({"controls": [{"mode": 1, "coords": [{"s": 2, "x": 5}, {"id": 7, "s": 90, "a": -3, "x": 12.5, "y": 4}]}]})", {7, 3, 0, 12.5f, 4}, {7}},
                 {R"({"controls": [{"mode": 0, "coords": [{"id": 7, "s": 0.8, "a": 0.5, "x": -3, "y": 1e99}]}, {"mode": 1, "coords": []}]})",
                  {7},
                  {7, 0.8f, 0.5f, -3, 0}}};
    for (const auto& each : cases) {
        // Also after it has been stored again.
        const auto read = UIRectDataInputUtiltity::Parse(each.stored, {7});
        for (const auto& layouts : {read, UIRectDataInputUtiltity::Parse(read.ToText(), {7})})
            for (const int mode : {0, 1}) {
                const UIRectData& expected = mode == 1 ? each.buttons : each.tilt;
                const auto rect = layouts.Find(mode, 7);
                ASSERT_TRUE(rect) << each.stored;
                EXPECT_EQ(WriteJson(WriteRecord(*rect)), WriteJson(WriteRecord(expected))) << each.stored << " " << mode;
            }
    }
}

TEST_F(TouchLayoutTest, ControlsGoWhereTheyAreDraggedUnlessSomethingIsThere) {
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    const auto show = [](const char* path) {
        return Template::FromJson(std::string(R"({"name": "Canvas", "components": [{"type": "Canvas"}], "children": [{"template": ")") + path + R"("}]})",
                                  "test")
            ->Instantiate()
            ->Child(0);
    };
    show("ui/screens/MessageBox.json");
    SceneObject& made = *show("ui/screens/CustomizableScreen.json");
    CustomizableUIScreen& screen = *made.Get<CustomizableUIScreen>();
    screen.Show();
    Step(30);
    const auto place = [&](const char* name) { return UiRect::On(*made.Find(std::string("Area/Layouts/Buttons/") + name + "/" + name)); };
    const auto drag = [&](const char* name, Vector2 way) {
        const Vector2 from = place(name)->ScreenRect().Centre();
        Input::SimulateTouch(1, Touch::Phase::Began, from);
        Step();
        for (int i = 1; i <= 4; ++i) {
            Input::SimulateTouch(1, Touch::Phase::Moved, from + way * (float(i) / 4));
            Step();
        }
        Input::SimulateTouch(1, Touch::Phase::Ended, from + way);
        Step(2);
        return place(name)->ScreenRect().Centre() - from;
    };
    const auto near = [](Vector2 a, Vector2 b) { return Distance(a, b) < 0.1f; };
    EXPECT_TRUE(near(drag("Horn", {0, 90}), {0, 90}));
    EXPECT_TRUE(near(drag("Horn", {85, -90}), {0, 0}));      // onto the next one
    EXPECT_TRUE(near(drag("Nitrous", {-300, 230}), {0, 0})); // onto the tools
    EXPECT_TRUE(near(drag("Nitrous", {0, 140}), {0, 0}));    // onto the trigger, which the race has there
    const float right = drag("Accelerate", {70, 0}).x;       // as far as the edge
    EXPECT_GT(right, 5);
    EXPECT_LT(right, 40);

    screen.DeviceBack(); // asks whether to keep them
    PopupManager::instance->OnClick_Yes();
    Step(50);
    screen.Hide();
    ASSERT_FALSE(data.userSettings->customUIRectPosDatas.empty());

    // and there they are in the race
    SceneObject& race = *show("ui/race/controls.json");
    Step(2);
    const UiRect& horn = *UiRect::On(*race.Find("Buttons/Horn/Horn"));
    EXPECT_TRUE(near(horn.AnchoredPosition(), {0, 135})) << data.userSettings->customUIRectPosDatas;
    data.userSettings->touchControls = TouchControls::TILT;
    race.Get<CustomizableInputUIHandler>()->ApplyInputChange();
    EXPECT_TRUE(race.Find("Tilt/Horn/Horn"));
    EXPECT_TRUE(near(horn.AnchoredPosition(), {0, 0}));
    EXPECT_FALSE(race.Find("Buttons/SteerLeft/SteerLeft")->IsActive());
}

} // namespace zento

#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Toggle.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomMenuToggle.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/Toggle_UI.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The controls of the game's theme. The tests touch them as a player does.
class ControlsTest : public TestWorld {
public:
    SceneObject* canvas = nullptr;

    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); } // contains the fonts and icons
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    // Creates a canvas with these controls, which are given as JSON objects.
    void ShowControls(const std::string& controls) {
        const auto canvasTemplate =
            Template::FromJson(R"({"name": "Canvas", "components": [{"type": "Canvas"}, {"type": "ToggleGroup"}], "children": [)" + controls + "]}", "test");
        canvas = canvasTemplate ? canvasTemplate->Instantiate() : nullptr;
        if (!canvas) throw std::runtime_error("the test's template is broken");
        Step(2);
    }
    template <class T> T& Find(const char* path) { return *canvas->Find(path)->Get<T>(); }
    bool IsShown(const std::string& path) { return canvas->Find(path)->IsActive(); }
    Vector2 CentreOf(const char* path) { return Find<UiRect>(path).ScreenRect().Centre(); }
    void TapAt(Vector2 position) {
        for (const Touch::Phase phase : {Touch::Phase::Began, Touch::Phase::Ended}) {
            Input::SimulateTouch(1, phase, position);
            Step();
        }
    }
    void Tap(const char* path) { TapAt(CentreOf(path)); }
};

namespace {

TEST_F(ControlsTest, ButtonShowsItsStateAndReportsClicks) {
    ShowControls(R"({"template": "ui/theme/buttonPrimary.json"})");
    CustomButton& button = Find<CustomButton>("Button");
    int clickCount = 0;
    button.onClick.Add([&] { ++clickCount; });
    Input::SimulateMouse(CentreOf("Button"));
    Step();
    EXPECT_TRUE(IsShown("Button/Hover"));
    EXPECT_FALSE(IsShown("Button/Default"));
    Tap("Button");
    EXPECT_EQ(clickCount, 1);

    button.SetInteractable(false);
    Tap("Button");
    EXPECT_EQ(clickCount, 1);
    EXPECT_TRUE(IsShown("Button/Off"));
    EXPECT_FALSE(IsShown("Button/Default") || IsShown("Button/Hover"));
    EXPECT_EQ(button.text->GetColour(), button.disabledColor);

    // The state can change while the button is hidden.
    button.object.SetActive(false);
    button.SetInteractable(true);
    button.object.SetActive(true);
    Step();
    EXPECT_TRUE(IsShown("Button/Default"));
    EXPECT_FALSE(IsShown("Button/Off"));
    Input::SimulateMouse({0, 0});
    Step(20);
    EXPECT_EQ(button.transform.LocalScale().x, 1);
}

TEST_F(ControlsTest, DefaultPictureMarksADisabledButtonIfThereIsNoOtherPicture) {
    ShowControls(R"({"name": "Plain", "components": [{"type": "UiRect"}, {"type": "Button"}, {"type": "CustomButton", "defaultObj": "Face"}],
             "children": [{"name": "Face"}]})");
    Find<CustomButton>("Plain").SetInteractable(false);
    EXPECT_TRUE(IsShown("Plain/Face"));
    Find<CustomButton>("Plain").SetInteractable(true);
    EXPECT_FALSE(IsShown("Plain/Face"));
}

TEST_F(ControlsTest, SelectableButtonStaysSelectedUntilItIsShownAgain) {
    ShowControls(R"({"template": "ui/theme/buttonPrimary.json", "set": {"CustomButton.isButtonSelectable": true}})");
    Tap("Button");
    EXPECT_TRUE(Find<CustomButton>("Button").isSelectedUI);
    const bool wasHoverShown = IsShown("Button/Hover");
    Input::SimulateMouse({0, 0});
    Step();
    EXPECT_EQ(IsShown("Button/Hover"), wasHoverShown);

    canvas->Find("Button")->SetActive(false);
    canvas->Find("Button")->SetActive(true);
    EXPECT_FALSE(Find<CustomButton>("Button").isSelectedUI);
    EXPECT_TRUE(IsShown("Button/Default"));
}

TEST_F(ControlsTest, TabsShowWhichTabIsSelected) {
    ShowControls(R"({"template": "ui/theme/tab.json", "name": "A", "set": {"Toggle.group": "..", "Toggle.isOn": true}},
            {"template": "ui/theme/tab.json", "name": "B", "set": {"Toggle.group": "..", "UiRect.position": [300, 0]}})");
    CustomMenuToggle& tabA = Find<CustomMenuToggle>("A");
    CustomMenuToggle& tabB = Find<CustomMenuToggle>("B");
    std::string events;
    tabA.onValueChanged.Add([&](bool isOn) { events += isOn ? "A on " : "A off "; });
    tabB.onValueChanged.Add([&](bool isOn) { events += isOn ? "B on " : "B off "; });
    const auto expectOnlyTabShownAsOn = [&](const std::string& tabThatIsOn, const std::string& otherTab) {
        EXPECT_TRUE(IsShown(tabThatIsOn + "/On") && IsShown(otherTab + "/Default"));
        EXPECT_FALSE(IsShown(tabThatIsOn + "/Default") || IsShown(otherTab + "/On"));
    };
    expectOnlyTabShownAsOn("A", "B");
    tabB.ToggleNotificationIcon(true);
    Tap("B");
    expectOnlyTabShownAsOn("B", "A");
    EXPECT_EQ(events, "A off B on ");
    EXPECT_FALSE(IsShown("B/Dot/Mark")) << "opening a tab must remove its notification";

    tabA.SetOnWithoutNotify(true);
    expectOnlyTabShownAsOn("A", "B");
    canvas->SetActive(false);
    canvas->SetActive(true);
    expectOnlyTabShownAsOn("A", "B");

    constexpr bool changesOnlyTheLook = true;
    tabB.SetOnWithoutNotify(true, changesOnlyTheLook);
    EXPECT_TRUE(IsShown("B/On"));
    EXPECT_FALSE(tabB.isOn() || tabB.isSelectedUI);
    EXPECT_EQ(events, "A off B on ");
}

TEST_F(ControlsTest, ProgressButtonIgnoresInputWhileItFillsUp) {
    ShowControls(R"({"template": "ui/theme/buttonProgress.json"})");
    ProgressAnimButton& button = Find<ProgressAnimButton>("Button");
    int clickCount = 0;
    button.onClick.Add([&] { ++clickCount; });
    button.ToggleFillAnim(true, "Wait");
    EXPECT_EQ(button.text->Text(), "Wait");
    button.SetInteractable(true);
    Tap("Button");
    EXPECT_EQ(clickCount, 0);
    EXPECT_TRUE(IsShown("Button/Progress"));

    button.ToggleFillAnim(false);
    EXPECT_EQ(button.text->Text(), "Claim");
    button.ToggleFillAnim(true);
    EXPECT_EQ(button.text->Text(), "Claim");
    button.ToggleFillAnim(false);
    Tap("Button");
    EXPECT_EQ(clickCount, 1);
}

TEST_F(ControlsTest, AllControlsIgnoreInputForAMomentAfterAClick) {
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    ShowControls(R"({"template": "ui/theme/buttonPrimary.json", "name": "A"},
            {"template": "ui/theme/buttonPrimary.json", "name": "B", "set": {"UiRect.position": [0, 200]}},
            {"template": "ui/theme/buttonPrimary.json", "name": "Off", "set": {"UiRect.position": [0, 400], "CustomButton.isInteractable": false}},
            {"template": "ui/theme/checkBox.json", "name": "Check", "set": {"UiRect.position": [0, -200]}},
            {"template": "ui/theme/buttonPrimary.json", "name": "Gone", "set": {"UiRect.position": [0, -400]}})");
    std::string clickedButtons;
    for (const char* name : {"A", "B", "Off"}) Find<CustomButton>(name).onClick.Add([&clickedButtons, name] { clickedButtons += name; });
    Tap("A");
    Tap("B");
    Tap("Check");
    EXPECT_EQ(clickedButtons, "A");
    EXPECT_FALSE(Find<Toggle>("Check").IsOn());
    EXPECT_FALSE(IsShown("B/Off")) << "the other buttons must not look disabled";

    World::DestroyNow(canvas->Find("Gone")); // a control can be destroyed during the cool-down
    Step(30);
    Tap("Off");
    Tap("B");
    EXPECT_EQ(clickedButtons, "AB");
    Step(30);
    Tap("Check");
    EXPECT_TRUE(Find<Toggle>("Check").IsOn());
    EXPECT_FALSE(game.globalCoolDown.IsCoolDownComplete());
}

// The coin covers the toggle. Touches on the transparent corners of the coin's picture must reach the toggle.
TEST_F(ControlsTest, RoundButtonLetsTouchesThroughAtItsCornersAndDriverSlidesIn) {
    ShowControls(R"({"name": "Under", "components": [{"type": "UiRect", "size": [200, 200]}, {"type": "Picture"}, {"type": "Toggle"},
                {"type": "Toggle_UI", "_graphic": ".", "defaultColor": "#FF0000", "highLightColor": "#00FF00"}]},
             {"name": "Coin", "components": [{"type": "UiRect", "size": [200, 200]}, {"type": "Picture", "sprite": "ui/emblems/coin-zc.png"},
                {"type": "Button"}, {"type": "ButtonResizer"}]},
             {"name": "Driver", "components": [{"type": "UiRect", "position": [-900, 40]}, {"type": "Picture", "colour": "#FFFFFF00"},
                {"type": "TavoImage_anim", "girlImage": "."}]})");
    int coinClickCount = 0;
    Find<Button>("Coin").clicked.Add([&] { ++coinClickCount; });
    Toggle_UI& toggle = Find<Toggle_UI>("Under");
    int sumOfReportedIndices = 0;
    constexpr int toggleIndex = 7;
    toggle.AddListener([&](int index) { sumOfReportedIndices += index; }, toggleIndex);
    Tap("Coin");
    EXPECT_EQ(coinClickCount, 1);
    EXPECT_FALSE(toggle.isOn());

    const Colour red{1, 0, 0, 1}, green{0, 1, 0, 1};
    const struct {
        Colour toggleColour;
        int sumOfReportedIndices; // the listener is only called when the toggle is switched on
    } taps[] = {{green, 7}, {red, 7}, {green, 14}};
    const float distanceToCorner = Find<UiRect>("Coin").ScreenRect().width * 0.46f;
    const Vector2 cornerOfCoin = CentreOf("Coin") + Vector2{distanceToCorner, distanceToCorner};
    for (const auto& tap : taps) {
        Step(30); // otherwise, two taps would count as a double click, and thus as one click
        TapAt(cornerOfCoin);
        EXPECT_EQ(Find<Picture>("Under").GetColour(), tap.toggleColour);
        EXPECT_EQ(sumOfReportedIndices, tap.sumOfReportedIndices);
    }
    toggle.SetIsOnWithoutNotify(false);
    EXPECT_EQ(Find<Picture>("Under").GetColour(), green);
    EXPECT_EQ(coinClickCount, 1);

    // The picture of the driver has slid in.
    Step(110);
    EXPECT_EQ(Find<UiRect>("Driver").AnchoredPosition(), Vector2());
    EXPECT_EQ(Find<Picture>("Driver").GetAlpha(), 1);
}

} // namespace
} // namespace zento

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
#include "tests/support/Placeholder.h"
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
        const char* canvasJson = R"({
            "name": "Canvas",
            "components": [{"type": "Canvas"}, {"type": "ToggleGroup"}],
            "children": [CONTROLS]
        })";
        const auto canvasTemplate = Template::FromJson(ReplacePlaceholder(canvasJson, "CONTROLS", controls), "test");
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
    // After a click, all controls ignore input for half a second if there is a GameManager.
    void WaitForCoolDown() { Step(30); }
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

    // A disabled button ignores clicks.
    button.SetInteractable(false);
    Tap("Button");
    EXPECT_EQ(clickCount, 1);
    EXPECT_TRUE(IsShown("Button/Off"));
    EXPECT_FALSE(IsShown("Button/Default"));
    EXPECT_FALSE(IsShown("Button/Hover"));
    EXPECT_EQ(button.text->GetColour(), button.disabledColor);

    // The button is enabled again while it is hidden.
    button.object.SetActive(false);
    button.SetInteractable(true);
    button.object.SetActive(true);
    Step();
    EXPECT_TRUE(IsShown("Button/Default"));
    EXPECT_FALSE(IsShown("Button/Off"));

    // The button changes its size when it is pressed. Afterwards, it must have its normal size again.
    Input::SimulateMouse({0, 0});
    Step(20); // until the animation is over
    EXPECT_EQ(button.transform.LocalScale().x, 1);
}

TEST_F(ControlsTest, DefaultPictureMarksADisabledButtonIfThereIsNoOtherPicture) {
    ShowControls(R"({
        "name": "Plain",
        "components": [{"type": "UiRect"}, {"type": "Button"}, {"type": "CustomButton", "defaultObj": "Face"}],
        "children": [{"name": "Face"}]
    })");
    Find<CustomButton>("Plain").SetInteractable(false);
    EXPECT_TRUE(IsShown("Plain/Face"));
    Find<CustomButton>("Plain").SetInteractable(true);
    EXPECT_FALSE(IsShown("Plain/Face"));
}

TEST_F(ControlsTest, SelectableButtonStaysSelectedUntilItIsShownAgain) {
    ShowControls(R"({"template": "ui/theme/buttonPrimary.json", "set": {"CustomButton.isButtonSelectable": true}})");
    Tap("Button");
    EXPECT_TRUE(Find<CustomButton>("Button").isSelectedUI);
    EXPECT_TRUE(IsShown("Button/Hover"));
    Input::SimulateMouse({0, 0});
    Step();
    EXPECT_TRUE(IsShown("Button/Hover")) << "moving the mouse must not change the look of a selected button";

    canvas->Find("Button")->SetActive(false);
    canvas->Find("Button")->SetActive(true);
    EXPECT_FALSE(Find<CustomButton>("Button").isSelectedUI);
    EXPECT_TRUE(IsShown("Button/Default"));
}

TEST_F(ControlsTest, TabsShowWhichTabIsSelected) {
    ShowControls(R"(
        {"template": "ui/theme/tab.json", "name": "A", "set": {"Toggle.group": "..", "Toggle.isOn": true}},
        {"template": "ui/theme/tab.json", "name": "B", "set": {"Toggle.group": "..", "UiRect.position": [300, 0]}}
    )");
    CustomMenuToggle& tabA = Find<CustomMenuToggle>("A");
    CustomMenuToggle& tabB = Find<CustomMenuToggle>("B");
    std::vector<std::string> events;
    tabA.onValueChanged.Add([&](bool isOn) { events.push_back(isOn ? "A on" : "A off"); });
    tabB.onValueChanged.Add([&](bool isOn) { events.push_back(isOn ? "B on" : "B off"); });
    const auto expectOnlyTabShownAsOn = [&](const std::string& tabThatIsOn, const std::string& otherTab) {
        EXPECT_TRUE(IsShown(tabThatIsOn + "/On"));
        EXPECT_FALSE(IsShown(tabThatIsOn + "/Default"));
        EXPECT_FALSE(IsShown(otherTab + "/On"));
        EXPECT_TRUE(IsShown(otherTab + "/Default"));
    };
    expectOnlyTabShownAsOn("A", "B");

    // The player opens the other tab.
    tabB.ToggleNotificationIcon(true);
    Tap("B");
    expectOnlyTabShownAsOn("B", "A");
    EXPECT_EQ(events, (std::vector<std::string>{"A off", "B on"}));
    EXPECT_FALSE(IsShown("B/Dot/Mark")) << "opening a tab must remove its notification";

    // The game opens the first tab without notifying the listeners. The tab stays open when its screen is hidden and shown again.
    events.clear();
    tabA.SetOnWithoutNotify(true);
    expectOnlyTabShownAsOn("A", "B");
    canvas->SetActive(false);
    canvas->SetActive(true);
    expectOnlyTabShownAsOn("A", "B");

    constexpr bool changesOnlyTheLook = true;
    tabB.SetOnWithoutNotify(true, changesOnlyTheLook);
    EXPECT_TRUE(IsShown("B/On"));
    EXPECT_FALSE(tabB.isOn());
    EXPECT_FALSE(tabB.isSelectedUI);
    EXPECT_EQ(events, std::vector<std::string>());
}

TEST_F(ControlsTest, ProgressButtonIgnoresInputWhileItFillsUp) {
    ShowControls(R"({"template": "ui/theme/buttonProgress.json"})");
    ProgressAnimButton& button = Find<ProgressAnimButton>("Button");
    int clickCount = 0;
    button.onClick.Add([&] { ++clickCount; });
    button.ToggleFillAnim(true, "Wait");
    EXPECT_EQ(button.text->Text(), "Wait");
    button.SetInteractable(true); // must have no effect
    Tap("Button");
    EXPECT_EQ(clickCount, 0);
    EXPECT_TRUE(IsShown("Button/Progress"));

    // The normal caption of this button is "Claim". It also stays if no other caption is given.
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
    ShowControls(R"(
        {"template": "ui/theme/buttonPrimary.json", "name": "A"},
        {"template": "ui/theme/buttonPrimary.json", "name": "B", "set": {"UiRect.position": [0, 200]}},
        {"template": "ui/theme/buttonPrimary.json", "name": "Off", "set": {"UiRect.position": [0, 400], "CustomButton.isInteractable": false}},
        {"template": "ui/theme/checkBox.json", "name": "Check", "set": {"UiRect.position": [0, -200]}},
        {"template": "ui/theme/buttonPrimary.json", "name": "Gone", "set": {"UiRect.position": [0, -400]}}
    )");
    std::vector<std::string> clickedButtons;
    for (const char* name : {"A", "B", "Off"}) Find<CustomButton>(name).onClick.Add([&clickedButtons, name] { clickedButtons.push_back(name); });

    // Only the first tap counts.
    Tap("A");
    Tap("B");
    Tap("Check");
    EXPECT_EQ(clickedButtons, std::vector<std::string>{"A"});
    EXPECT_FALSE(Find<Toggle>("Check").IsOn());
    EXPECT_FALSE(IsShown("B/Off")) << "the other buttons must not look disabled";

    World::DestroyNow(canvas->Find("Gone")); // a control can be destroyed during the cool-down
    WaitForCoolDown();
    Tap("Off"); // is still disabled, so this doesn't start another cool-down
    Tap("B");
    EXPECT_EQ(clickedButtons, (std::vector<std::string>{"A", "B"}));

    // Toggles use the same cool-down.
    WaitForCoolDown();
    Tap("Check");
    EXPECT_TRUE(Find<Toggle>("Check").IsOn());
    EXPECT_FALSE(game.globalCoolDown.IsCoolDownComplete());
}

// The coin covers the toggle. Touches on the transparent corners of the coin's picture must reach the toggle.
TEST_F(ControlsTest, RoundButtonLetsTouchesThroughAtItsCorners) {
    ShowControls(R"(
        {
            "name": "Under",
            "components": [
                {"type": "UiRect", "size": [200, 200]}, {"type": "Picture"}, {"type": "Toggle"},
                {"type": "Toggle_UI", "_graphic": ".", "defaultColor": "#FF0000", "highLightColor": "#00FF00"}
            ]
        },
        {
            "name": "Coin",
            "components": [
                {"type": "UiRect", "size": [200, 200]}, {"type": "Picture", "sprite": "ui/emblems/coin-zc.png"},
                {"type": "Button"}, {"type": "ButtonResizer"}
            ]
        }
    )");
    int coinClickCount = 0;
    Find<Button>("Coin").clicked.Add([&] { ++coinClickCount; });
    Toggle_UI& toggle = Find<Toggle_UI>("Under");
    std::vector<int> reportedIndices; // one for each time that the toggle was switched on
    constexpr int toggleIndex = 7;
    toggle.AddListener([&](int index) { reportedIndices.push_back(index); }, toggleIndex);
    Tap("Coin");
    EXPECT_EQ(coinClickCount, 1);
    EXPECT_FALSE(toggle.isOn());

    const Picture& togglePicture = Find<Picture>("Under");
    const Colour red{1, 0, 0, 1}, green{0, 1, 0, 1}; // off and on
    const auto tapCornerOfCoin = [&] {
        Step(30); // otherwise, two taps would count as a double click, and thus as one click
        const float distanceToCorner = Find<UiRect>("Coin").ScreenRect().width * 0.46f;
        TapAt(CentreOf("Coin") + Vector2{distanceToCorner, distanceToCorner});
    };
    tapCornerOfCoin();
    EXPECT_EQ(togglePicture.GetColour(), green);
    EXPECT_EQ(reportedIndices, (std::vector<int>{toggleIndex}));
    tapCornerOfCoin();
    EXPECT_EQ(togglePicture.GetColour(), red);
    EXPECT_EQ(reportedIndices, (std::vector<int>{toggleIndex}));
    tapCornerOfCoin();
    EXPECT_EQ(togglePicture.GetColour(), green);
    EXPECT_EQ(reportedIndices, (std::vector<int>{toggleIndex, toggleIndex}));
    EXPECT_EQ(coinClickCount, 1);

    toggle.SetIsOnWithoutNotify(false);
    EXPECT_EQ(togglePicture.GetColour(), green); // the colour only changes with a notification
}

TEST_F(ControlsTest, PictureOfTheDriverSlidesInAndAppears) {
    ShowControls(R"({
        "name": "Driver",
        "components": [
            {"type": "UiRect", "position": [-900, 40]}, {"type": "Picture", "colour": "#FFFFFF00"},
            {"type": "TavoImage_anim", "girlImage": "."}
        ]
    })");
    Step(110); // the animation takes 2 s
    EXPECT_EQ(Find<UiRect>("Driver").AnchoredPosition(), Vector2());
    EXPECT_EQ(Find<Picture>("Driver").GetAlpha(), 1);
}

} // namespace
} // namespace zento

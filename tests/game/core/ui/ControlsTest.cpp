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

// The theme's own controls, touched as a player does.
class ControlsTest : public TestWorld {
public:
    SceneObject* canvas = nullptr;

    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); } // with fonts and icons
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }
    SceneObject& Show(const std::string& children) {
        const auto made =
            Template::FromJson(R"({"name": "Canvas", "components": [{"type": "Canvas"}, {"type": "ToggleGroup"}], "children": [)" + children + "]}", "test");
        canvas = made ? made->Instantiate() : nullptr;
        if (!canvas) throw std::runtime_error("the test's template is broken");
        Step(2);
        return *canvas;
    }
    template <class T> T& At(const char* path) { return *canvas->Find(path)->Get<T>(); }
    bool IsShown(const char* path) { return canvas->Find(path)->IsActive(); }
    Vector2 Middle(const char* path) { return At<UiRect>(path).ScreenRect().Centre(); }
    void Tap(const char* path) {
        const Vector2 place = Middle(path);
        for (const Touch::Phase phase : {Touch::Phase::Began, Touch::Phase::Ended}) {
            Input::SimulateTouch(1, phase, place);
            Step();
        }
    }
};

namespace {

TEST_F(ControlsTest, ButtonsShowTheirStatesAndTellOfClicks) {
    Show(R"({"template": "ui/theme/buttonPrimary.json"})");
    CustomButton& button = At<CustomButton>("Button");
    int clicks = 0;
    button.onClick.Add([&] { ++clicks; });
    Input::SimulateMouse(Middle("Button"));
    Step();
    EXPECT_TRUE(IsShown("Button/Hover"));
    EXPECT_FALSE(IsShown("Button/Default"));
    Tap("Button");
    EXPECT_EQ(clicks, 1);

    button.SetInteractable(false);
    Tap("Button");
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(IsShown("Button/Off"));
    EXPECT_FALSE(IsShown("Button/Default") || IsShown("Button/Hover"));
    EXPECT_EQ(button.text->GetColour(), button.disabledColor);

    // Whether it may be used can be said before it is ever shown, and outlasts being hidden.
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

TEST_F(ControlsTest, WithoutADisabledPictureTheDefaultOneIsInverted) {
    Show(R"({"name": "Plain", "components": [{"type": "UiRect"}, {"type": "Button"}, {"type": "CustomButton", "defaultObj": "Face"}],
             "children": [{"name": "Face"}]})");
    At<CustomButton>("Plain").SetInteractable(false);
    EXPECT_TRUE(IsShown("Plain/Face"));
    At<CustomButton>("Plain").SetInteractable(true);
    EXPECT_FALSE(IsShown("Plain/Face"));
}

TEST_F(ControlsTest, ALatchedButtonKeepsItsLookUntilItIsShownAgain) {
    Show(R"({"template": "ui/theme/buttonPrimary.json", "set": {"CustomButton.isButtonSelectable": true}})");
    Tap("Button");
    EXPECT_TRUE(At<CustomButton>("Button").isSelectedUI);
    const bool wasHovered = IsShown("Button/Hover");
    Input::SimulateMouse({0, 0});
    Step();
    EXPECT_EQ(IsShown("Button/Hover"), wasHovered);
    canvas->Find("Button")->SetActive(false);
    canvas->Find("Button")->SetActive(true);
    EXPECT_FALSE(At<CustomButton>("Button").isSelectedUI);
    EXPECT_TRUE(IsShown("Button/Default"));
}

TEST_F(ControlsTest, TabsShowWhichOneIsOn) {
    Show(R"({"template": "ui/theme/tab.json", "name": "A", "set": {"Toggle.group": "..", "Toggle.isOn": true}},
            {"template": "ui/theme/tab.json", "name": "B", "set": {"Toggle.group": "..", "UiRect.position": [300, 0]}})");
    CustomMenuToggle& a = At<CustomMenuToggle>("A");
    CustomMenuToggle& b = At<CustomMenuToggle>("B");
    std::string heard;
    a.onValueChanged.Add([&](bool isOn) { heard += isOn ? "a on " : "a off "; });
    b.onValueChanged.Add([&](bool isOn) { heard += isOn ? "b on " : "b off "; });
    const auto expectOn = [&](const char* on, const char* off) {
        EXPECT_TRUE(IsShown((std::string(on) + "/On").c_str()) && IsShown((std::string(off) + "/Default").c_str()));
        EXPECT_FALSE(IsShown((std::string(on) + "/Default").c_str()) || IsShown((std::string(off) + "/On").c_str()));
    };
    expectOn("A", "B");
    b.ToggleNotificationIcon(true);
    Tap("B");
    expectOn("B", "A");
    EXPECT_EQ(heard, "a off b on ");
    EXPECT_FALSE(IsShown("B/Dot/Mark"));

    a.SetOnWithoutNotify(true); // the other one has to look off as well
    expectOn("A", "B");
    canvas->SetActive(false);
    canvas->SetActive(true);
    expectOn("A", "B");
    b.SetOnWithoutNotify(true, true); // only its look
    EXPECT_TRUE(IsShown("B/On"));
    EXPECT_FALSE(b.isOn() || b.isSelectedUI);
    EXPECT_EQ(heard, "a off b on ");
}

TEST_F(ControlsTest, AButtonThatFillsUpTakesNoInputMeanwhile) {
    Show(R"({"template": "ui/theme/buttonProgress.json"})");
    ProgressAnimButton& button = At<ProgressAnimButton>("Button");
    int clicks = 0;
    button.onClick.Add([&] { ++clicks; });
    button.ToggleFillAnim(true, "Wait");
    EXPECT_EQ(button.text->Text(), "Wait");
    button.SetInteractable(true);
    Tap("Button");
    EXPECT_EQ(clicks, 0);
    EXPECT_TRUE(IsShown("Button/Progress"));
    button.ToggleFillAnim(false);
    EXPECT_EQ(button.text->Text(), "Claim");
    button.ToggleFillAnim(true);
    EXPECT_EQ(button.text->Text(), "Claim");
    button.ToggleFillAnim(false);
    Tap("Button");
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, OneClickBlocksAllControlsForAWhile) {
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    Show(R"({"template": "ui/theme/buttonPrimary.json", "name": "A"},
            {"template": "ui/theme/buttonPrimary.json", "name": "B", "set": {"UiRect.position": [0, 200]}},
            {"template": "ui/theme/buttonPrimary.json", "name": "Off", "set": {"UiRect.position": [0, 400], "CustomButton.isInteractable": false}},
            {"template": "ui/theme/checkBox.json", "name": "Check", "set": {"UiRect.position": [0, -200]}},
            {"template": "ui/theme/buttonPrimary.json", "name": "Gone", "set": {"UiRect.position": [0, -400]}})");
    std::string heard;
    for (const char* name : {"A", "B", "Off"}) At<CustomButton>(name).onClick.Add([&heard, name] { heard += name; });
    Tap("A");
    Tap("B");
    Tap("Check");
    EXPECT_EQ(heard, "A");
    EXPECT_FALSE(At<Toggle>("Check").IsOn());
    EXPECT_FALSE(IsShown("B/Off")); // nothing flickers
    World::DestroyNow(canvas->Find("Gone"));
    Step(30);
    Tap("Off");
    Tap("B");
    EXPECT_EQ(heard, "AB");
    Step(30);
    Tap("Check");
    EXPECT_TRUE(At<Toggle>("Check").IsOn());
    EXPECT_FALSE(game.globalCoolDown.IsCoolDownComplete());
}

TEST_F(ControlsTest, SmallPartsDoTheirWork) {
    Show(R"({"name": "Under", "components": [{"type": "UiRect", "size": [200, 200]}, {"type": "Picture"}, {"type": "Toggle"},
                {"type": "Toggle_UI", "_graphic": ".", "defaultColor": "#FF0000", "highLightColor": "#00FF00"}]},
             {"name": "Coin", "components": [{"type": "UiRect", "size": [200, 200]}, {"type": "Picture", "sprite": "ui/emblems/coin-zc.png"},
                {"type": "Button"}, {"type": "ButtonResizer"}]},
             {"name": "Driver", "components": [{"type": "UiRect", "position": [-900, 40]}, {"type": "Picture", "colour": "#FFFFFF00"},
                {"type": "TavoImage_anim", "girlImage": "."}]})");
    int coins = 0, chosen = 0;
    At<Button>("Coin").clicked.Add([&] { ++coins; });
    Toggle_UI& toggle = At<Toggle_UI>("Under");
    toggle.AddListener([&](int index) { chosen += index; }, 7);
    const auto tap = [&](Vector2 offset) {
        for (const Touch::Phase phase : {Touch::Phase::Began, Touch::Phase::Ended}) {
            Input::SimulateTouch(1, phase, Middle("Coin") + offset);
            Step();
        }
    };
    tap({});
    EXPECT_EQ(coins, 1);
    EXPECT_FALSE(toggle.isOn());
    const float corner = At<UiRect>("Coin").ScreenRect().width * 0.46f; // where the round picture is clear
    const Colour red{1, 0, 0, 1}, green{0, 1, 0, 1};
    for (const auto& [colour, total] : {std::pair(green, 7), std::pair(red, 7), std::pair(green, 14)}) {
        Step(30); // a double click would count as one click
        tap({corner, corner});
        EXPECT_EQ(At<Picture>("Under").GetColour(), colour);
        EXPECT_EQ(chosen, total);
    }
    toggle.SetIsOnWithoutNotify(false);
    EXPECT_EQ(At<Picture>("Under").GetColour(), green);
    EXPECT_EQ(coins, 1);

    Step(110);
    EXPECT_EQ(At<UiRect>("Driver").AnchoredPosition(), Vector2());
    EXPECT_EQ(At<Picture>("Driver").GetAlpha(), 1);
}

} // namespace
} // namespace zento

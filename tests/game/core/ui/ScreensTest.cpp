#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiRect.h"
#include "game/core/EventTimer.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/LoadingScreen.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

namespace {

std::string screenCalls; // the calls that the TestScreens have received, for example "MainMenu.show Inbox.hide "

class TestScreen : public Screen_Base {
public:
    float hideSeconds = 0; // duration of the hide animation

    void OnInitiateShow() override { RecordCall("init"); }
    void Show() override {
        RecordCall("show");
        Screen_Base::Show();
    }
    void ShowAgain(ScreenName previousScreen) override {
        RecordCall("again(" + NameOf(previousScreen) + ")");
        Screen_Base::Show();
    }
    void Hide(Action onHidden) override {
        RecordCall("hide");
        if (hideSeconds == 0) Screen_Base::Hide(onHidden);
        else CallAfter(hideSeconds, [this, onHidden] { Screen_Base::Hide(onHidden); });
    }
    void GoToBackground(ScreenName topScreen) override { RecordCall("behind(" + NameOf(topScreen) + ")"); }
    void NextScreen(ScreenName nextScreen) override { RecordCall("next(" + NameOf(nextScreen) + ")"); }
    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("hideSeconds", hideSeconds);
    }

private:
    void RecordCall(const std::string& call) const { screenCalls += NameOf(_screenName) + "." + call + " "; }
};
const RegisterComponent<TestScreen> testScreen("TestScreen");

// Returns a template with a TestScreen, as JSON. `fields` are further fields of the component, which begin with a comma.
std::string TestScreenJson(const std::string& name, const std::string& fields = {}) {
    return R"({"name": ")" + name + R"(", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": ")" + name + "\"" + fields + "}]}";
}

} // namespace

class ScreensTest : public TestWorld {
public:
    ScreensManager* screens = nullptr;
    PopupManager* messageBox = nullptr;
    SceneObject* root = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        std::string testScreens;
        for (const std::string& screen : {
                 TestScreenJson("MainMenu"),
                 TestScreenJson("ShopScreen"),
                 TestScreenJson("Help", R"(, "overLapPopup": true)"),
                 TestScreenJson("Inbox", R"(, "showAsPopup": true)"),
                 TestScreenJson("Missions", R"(, "showAsPopup": true, "overLapPopup": true)"),
                 TestScreenJson("Profile", R"(, "showAsPopup": true, "hideSeconds": 0.4)"),
             })
            testScreens += screen + ",";
        const std::string json = R"({"name": "Root", "components": [{"type": "Canvas"}, {"type": "ScreensManager", "screensHolder": "Screens"}],
            "children": [{"template": "ui/screens/MessageBox.json"}, {"name": "Screens", "active": false, "components": [{"type": "UiRect"}], "children": [)" +
                                 testScreens + R"(
            {"template": "ui/theme/popup.json", "name": "Animated", "components": [{"type": "Screen_Base_Anim", "_screenName": "SpinWheelPopup",
                "showAsPopup": true, "_bodyRect": "Body", "_titleRect": "Head/Title", "_titleText": "Head/Title/Text",
                "_shineGlow_Rect": "Head/Title/Shine", "_shineGlow_Img": "Head/Title/Shine", "_popupClose_Btn": "Body/Close"}]},
            {"template": "ui/screens/LoadingScreen.json"}, {"template": "ui/screens/MiniLoadingScreen.json"}]}]})";
        const auto rootTemplate = Template::FromJson(json, "test");
        root = rootTemplate ? rootTemplate->Instantiate() : nullptr;
        ASSERT_TRUE(root);
        Step();
        screens = ScreensManager::instance;
        messageBox = PopupManager::instance;
        ASSERT_TRUE(screens && messageBox);
        screens->HideLoading();
        screenCalls.clear();
    }
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    // Returns the open screens, and then the current and the previous screen: "MainMenu Inbox | Inbox < MainMenu".
    std::string DescribeScreens() const {
        std::string description;
        for (const ScreenName name : screens->activeScreens) description += NameOf(name) + " ";
        return description + "| " + NameOf(screens->currentScreen) + " < " + NameOf(screens->previousScreen);
    }
    bool IsVisible(ScreenName name) const { return screens->GetScreen(name)->object.IsActive(); }
    void PressBackKey() {
        Input::SimulateKey("escape", true);
        Step();
        Input::SimulateKey("escape", false);
        Step();
    }
    void WaitForMessageBoxAnimation() { Step(25); }
    template <class T> T& Find(const std::string& path) { return *root->Find(path)->Get<T>(); }
    std::string TextOf(const std::string& path) { return Find<Label>(path).Text(); }
    std::string MessageText() { return TextOf("MessageBox/Box/Panel/Message"); }
};

TEST_F(ScreensTest, ScreensAndPopupsOpenAndCloseInTheRightOrder) {
    const struct {
        const char* description;
        std::function<void()> act;
        const char* openScreens; // see DescribeScreens
        const char* calls;       // see screenCalls
    } steps[] = {
        {"a loading overlay can't be opened as a screen", [&] { screens->ShowScreen(ScreenName::LoadingScreen); }, "| None < None", ""},
        {"the first screen", [&] { screens->ShowScreen(ScreenName::MainMenu); }, "MainMenu | MainMenu < None", "MainMenu.init MainMenu.show "},
        {"a popup opens on top", [&] { screens->ShowScreen(ScreenName::Inbox); }, "MainMenu Inbox | Inbox < MainMenu",
         "Inbox.init MainMenu.behind(Inbox) Inbox.show "},
        {"the popup closes", [&] { screens->ShowPreviousScreen(); }, "MainMenu | MainMenu < Inbox",
         "MainMenu.init Inbox.next(MainMenu) Inbox.hide MainMenu.again(Inbox) "},
        {"a full screen replaces the menu", [&] { screens->ShowScreen(ScreenName::Help); }, "MainMenu Help | Help < MainMenu",
         "Help.init MainMenu.next(Help) MainMenu.hide Help.show "},
        {"a popup replaces a screen with overLapPopup", [&] { screens->ShowScreen(ScreenName::Missions); }, "MainMenu Help Missions | Missions < Help",
         "Missions.init Help.next(Missions) Help.hide Missions.show "},
        {"a popup with overLapPopup is closed when it is replaced", [&] { screens->ShowScreen(ScreenName::Inbox); }, "MainMenu Help Inbox | Inbox < Help",
         "Inbox.init Missions.next(Inbox) Missions.hide Inbox.show "},
        {"only the top screen closes, and the one below isn't shown again", [&] { screens->HideTopScreen(); }, "MainMenu Help | Help < Inbox", "Inbox.hide "},
        {"a screen that is already open isn't opened twice", [&] { screens->ShowScreen(ScreenName::MainMenu); }, "MainMenu | MainMenu < Inbox",
         "MainMenu.init Help.next(MainMenu) Help.hide MainMenu.again(Inbox) "},
        {"prepare several open screens",
         [&] {
             screens->ShowScreen(ScreenName::ShopScreen);
             screens->ShowScreen(ScreenName::Inbox);
             screenCalls.clear();
         },
         "MainMenu ShopScreen Inbox | Inbox < ShopScreen", ""},
        {"all screens above the menu close", [&] { screens->CloseScreensTill(ScreenName::MainMenu, false); }, "MainMenu | MainMenu < ShopScreen",
         "Inbox.hide ShopScreen.hide MainMenu.again(ShopScreen) "},
        {"the menu moves above the shop",
         [&] {
             screens->ShowScreen(ScreenName::ShopScreen);
             screens->ShowScreen(ScreenName::MainMenu);
             screenCalls.clear();
         },
         "ShopScreen MainMenu | MainMenu < ShopScreen", ""},
        {"a popup above the menu closes",
         [&] {
             screens->ShowScreen(ScreenName::Inbox);
             screens->ShowPreviousScreen();
             screenCalls.clear();
         },
         "ShopScreen MainMenu | MainMenu < Inbox", ""},
        {"all screens close", [&] { screens->CloseScreensTill(ScreenName::None, true); }, "| None < ShopScreen", "MainMenu.hide ShopScreen.hide "},
    };
    for (const auto& step : steps) {
        screenCalls.clear();
        step.act();
        EXPECT_EQ(DescribeScreens(), step.openScreens) << step.description;
        EXPECT_EQ(screenCalls, step.calls) << step.description;
    }
}

// Hiding the profile takes 0.4 s.
TEST_F(ScreensTest, OpeningAScreenEndsTheHideAnimationOfAnother) {
    int hiddenCount = 0;
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Profile);
    screens->RegisterHideAnimCompleteEvent([&] { ++hiddenCount; });
    screens->ShowPreviousScreen();
    screens->ShowPreviousScreen(); // does nothing during the animation
    EXPECT_EQ(DescribeScreens(), "MainMenu Profile | Profile < MainMenu");
    screens->ShowScreen(ScreenName::Inbox);
    EXPECT_EQ(DescribeScreens(), "MainMenu Inbox | Inbox < MainMenu");
    Step(30);
    EXPECT_EQ(DescribeScreens(), "MainMenu Inbox | Inbox < MainMenu");
    EXPECT_FALSE(IsVisible(ScreenName::Profile));
    EXPECT_EQ(hiddenCount, 1);

    screens->ShowScreen(ScreenName::Profile);
    screens->ShowPreviousScreen();
    screens->CloseScreensTill(ScreenName::MainMenu, false);
    Step(30);
    EXPECT_EQ(screens->activeScreens, std::vector{ScreenName::MainMenu});
    EXPECT_TRUE(IsVisible(ScreenName::MainMenu));
}

TEST_F(ScreensTest, ScreenBehindAPopupDoesNotRepeatItsOpeningAnimation) {
    const Label& title = *screens->GetScreen<Screen_Base_Anim>(ScreenName::SpinWheelPopup)->_titleText; // the opening animation fades it in
    const struct {
        const char* description;
        ScreenName otherScreen;
        int framesWithOtherScreen;
        std::function<void()> returnToWheel;
        bool isAnimationRepeated;
    } cases[] = {
        {"a popup has closed", ScreenName::Inbox, 30, [&] { screens->ShowPreviousScreen(); }, false},
        {"the screen is opened again", ScreenName::Inbox, 30, [&] { screens->ShowScreen(ScreenName::SpinWheelPopup); }, true},
        {"a full screen has closed", ScreenName::ShopScreen, 30, [&] { screens->ShowPreviousScreen(); }, true},
        {"the screen was still being hidden", ScreenName::ShopScreen, 1, [&] { screens->CloseScreensTill(ScreenName::SpinWheelPopup, false); }, true},
    };
    for (const auto& test : cases) {
        screens->ShowScreen(ScreenName::MainMenu);
        screens->ShowScreen(ScreenName::SpinWheelPopup);
        Step(30);
        screens->ShowScreen(test.otherScreen);
        Step(test.framesWithOtherScreen);
        test.returnToWheel();
        EXPECT_EQ(title.GetAlpha(), test.isAnimationRepeated ? 0 : 1) << test.description;
        Step(40);
        EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup) && title.GetAlpha() == 1) << test.description;

        screens->CloseScreensTill(ScreenName::None, true);
        Step(40);
    }
}

TEST_F(ScreensTest, ScreenIsLoadedWhenItIsFirstShown) {
    Files::Write("content/catalog.json", R"({"bundles": [], "keys": [{"key": "SettingsPopUp", "type": "template", "path": "settings.json"}]})");
    Files::Write("content/settings.json", TestScreenJson("Settings"));
    AssetFiles::SetBuiltInFolder(Files::DataFolder() + "/content");
    Content::Reset();
    Content::Start("");
    World::CreateObject("Content").Add<AddressableManager>();

    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Settings);
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), 2);
    EXPECT_TRUE(StepUntil([&] { return !screens->isLoadingOpened; }));
    EXPECT_EQ(DescribeScreens(), "MainMenu Settings | Settings < MainMenu");
    EXPECT_TRUE(IsVisible(ScreenName::Settings));
    EXPECT_EQ(screens->screensHolder->Children().back()->name, "LoadingScreen"); // drawn above the new screen
    ASSERT_EQ(complaints, std::vector<std::string>());

    screens->ShowScreen(ScreenName::LeaderBoard); // the content doesn't contain this screen
    EXPECT_TRUE(StepUntil([&] { return !screens->isLoadingOpened; }));
    EXPECT_EQ(DescribeScreens(), "MainMenu Settings | Settings < MainMenu");
    EXPECT_EQ(complaints.size(), 1u);
    complaints.clear();
    Content::Reset();
}

TEST_F(ScreensTest, AnimatedPopupSlidesInAndOutEvenIfTheGameIsPaused) {
    constexpr float heightOutsideScreen = -820;
    auto& popup = *screens->GetScreen<Screen_Base_Anim>(ScreenName::SpinWheelPopup);
    const auto bodyHeight = [&] { return popup._bodyRect->transform.LocalPosition().y; };
    Time::SetScale(0);
    screens->ShowScreen(ScreenName::SpinWheelPopup);
    EXPECT_EQ(bodyHeight(), heightOutsideScreen);
    Step(9);
    EXPECT_EQ(bodyHeight(), heightOutsideScreen) << "the title must unfold first";
    EXPECT_GT(popup._titleRect->transform.LocalScale().x, 0.5f);
    Step(13);
    EXPECT_EQ(bodyHeight(), popup.defaultPosY);
    EXPECT_EQ(popup._titleRect->AnchoredPosition().y, 0);
    EXPECT_EQ(popup._titleText->GetAlpha(), 1);

    screens->HideTopScreen();
    EXPECT_FALSE(popup._popupClose_Btn->IsInteractable());
    Step(10);
    EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup));
    screens->ShowScreen(ScreenName::SpinWheelPopup); // during the hide animation
    Step(50);
    EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup));
    EXPECT_TRUE(popup._popupClose_Btn->IsInteractable());
    EXPECT_EQ(bodyHeight(), popup.defaultPosY);

    screens->HideTopScreen();
    Step(24);
    EXPECT_FALSE(IsVisible(ScreenName::SpinWheelPopup));
    EXPECT_EQ(bodyHeight(), popup.defaultPosY) << "the popup may be shown without an animation next time";
    Time::SetScale(1);
}

TEST_F(ScreensTest, MessageBoxRunsOneActionAndShowsMessagesOneByOne) {
    std::string actions; // the names of the actions that have run
    const auto recordAction = [&](const char* name) { return [&actions, name] { actions += name; }; };
    using Button = void (PopupManager::*)();
    const struct {
        const char* noText;
        bool showsCloseButton, hasCloseAction;
        Button button;
        const char* action;
    } cases[] = {
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = true, .button = &PopupManager::OnClick_Yes, .action = "yes"},
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = true, .button = &PopupManager::OnClick_No, .action = "no"},
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = true, .button = &PopupManager::OnClick_Close, .action = "close"},
        {.noText = "No", .showsCloseButton = false, .hasCloseAction = false, .button = &PopupManager::HidePopup, .action = "no"},
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = false, .button = &PopupManager::HidePopup, .action = ""},
        {.noText = "", .showsCloseButton = true, .hasCloseAction = true, .button = &PopupManager::OnClick_Close, .action = "yes"},
    };
    for (const auto& test : cases) {
        actions.clear();
        const Action closeAction = test.hasCloseAction ? recordAction("close") : Action();
        messageBox->ShowPopup("Text", "Title", "Yes", test.noText, test.showsCloseButton, recordAction("yes"), recordAction("no"), closeAction);
        WaitForMessageBoxAnimation();
        (messageBox->*test.button)();
        messageBox->OnClick_Yes(); // too late
        EXPECT_TRUE(messageBox->isActive());
        EXPECT_EQ(actions, "");
        WaitForMessageBoxAnimation();
        EXPECT_FALSE(messageBox->isActive());
        EXPECT_EQ(actions, test.action);
    }

    // Further messages wait until the open one is answered. A message from the action of a button comes before them.
    actions.clear();
    const auto showSecondMessage = [&] { messageBox->ShowPopup("Second", "", "Ok", "", false, recordAction("second")); };
    messageBox->ShowPopup("First", "Title", "Ok", "", false, showSecondMessage);
    EXPECT_EQ(TextOf("MessageBox/Box/Panel/Title/Text"), "TITLE");
    messageBox->ShowPopup("Third", "", "Ok", "No", false, recordAction("third"), recordAction("no"));
    EXPECT_EQ(MessageText(), "First");
    messageBox->OnClick_Yes();
    messageBox->ShowPopup("Fourth", "", "Ok", "", false, recordAction("fourth"));
    WaitForMessageBoxAnimation();
    EXPECT_EQ(MessageText(), "Second");
    EXPECT_FALSE(root->Find("MessageBox/Box/Panel/Title")->IsActive());
    messageBox->OnClick_Yes();
    WaitForMessageBoxAnimation();
    EXPECT_EQ(MessageText(), "Third");
    messageBox->OnClick_No();
    WaitForMessageBoxAnimation();
    EXPECT_EQ(MessageText(), "Fourth");
    messageBox->ShowPopup("Fifth", "", "Ok", "", false, recordAction("fifth"));
    messageBox->DismissAll();
    WaitForMessageBoxAnimation();
    EXPECT_FALSE(messageBox->isActive());
    EXPECT_EQ(actions, "secondno");

    // When a race starts to load, all animations stop. Messages must still appear and be answerable.
    messageBox->ShowPopup("Sixth", "", "Ok");
    messageBox->OnClick_Yes();
    Tweens::StopAll();
    messageBox->ShowPopup("Seventh", "", "Ok");
    EXPECT_EQ(MessageText(), "Seventh");
    Step(2);
    Tweens::StopAll();
    messageBox->ShowPopup("Eighth", "", "Ok");
    EXPECT_EQ(Find<UiRect>("MessageBox/Box/Panel").AnchoredPosition().y, 0);
}

TEST_F(ScreensTest, MaintenanceMessageCountsDownAndThenOffersARestart) {
    World::CreateObject("Timers").Add<EventTimer>();
    const auto wait = [&](int seconds) { Step(seconds * 10, 0.1f); };
    bool hasQuit = false;
    screens->ShowScreen(ScreenName::MainMenu);
    const auto showMaintenanceMessage = [&] {
        messageBox->DismissAll();
        messageBox->ShowPopup("Closed", "Maintenance", "Quit", "", false, [&] { hasQuit = true; });
    };

    constexpr bool inDays = true, inSeconds = false; // units of the remaining time
    showMaintenanceMessage();
    messageBox->UpdateTimerMessage_Maintenance(inDays, 3);
    EXPECT_EQ(MessageText(), "Closed\nENDS IN 3 DAYS");
    showMaintenanceMessage();
    constexpr int secondsPerDay = 86400;
    messageBox->UpdateTimerMessage_Maintenance(inSeconds, secondsPerDay + 3600 + 125);
    EXPECT_TRUE(MessageText().starts_with("Closed\nENDS IN 01h:02m:0")) << MessageText(); // the text doesn't contain the day

    messageBox->DismissAll();
    messageBox->ShowPopup("Another", "", "Ok");
    wait(3);
    EXPECT_EQ(MessageText(), "Another") << "the countdown must have ended with its message";

    showMaintenanceMessage();
    messageBox->UpdateTimerMessage_Maintenance(inSeconds, 2);
    wait(4);
    EXPECT_EQ(MessageText(), "Maintenance is over, Restart and enjoy your game.");
    EXPECT_EQ(TextOf("MessageBox/Box/Panel/Buttons/No/Caption"), "Quit");
    EXPECT_EQ(TextOf("MessageBox/Box/Panel/Buttons/Yes/Caption"), "RESTART");

    const Ref<ScreensManager> oldScreens(screens);
    messageBox->OnClick_Yes();
    const auto hasRestarted = [&] { return !oldScreens && ScreensManager::instance && ScreensManager::instance->isLoadingOpened; };
    EXPECT_TRUE(StepUntil(hasRestarted));
    EXPECT_FALSE(hasQuit);
}

TEST_F(ScreensTest, BackKeyClosesTheMessageBoxFirstAndCanCancelLoading) {
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Inbox);
    constexpr bool mustBeAnswered = true;
    messageBox->ShowPopup("Text", "", "Ok", "", false, {}, {}, {}, mustBeAnswered);
    PressBackKey();
    WaitForMessageBoxAnimation();
    EXPECT_TRUE(messageBox->isActive());
    messageBox->DismissAll();
    messageBox->ShowPopup("Text", "", "Ok");
    PressBackKey();
    WaitForMessageBoxAnimation();
    EXPECT_FALSE(messageBox->isActive());

    screens->ShowLoading(true);
    PressBackKey();
    EXPECT_EQ(screens->currentScreen, ScreenName::Inbox);
    const RoutineHandle request = CallAfterRealTime(60, [] {});
    screens->SetCancellableRequest(request);
    PressBackKey();
    EXPECT_EQ(screens->currentScreen, ScreenName::MainMenu);
    EXPECT_FALSE(request.IsRunning() || screens->isLoadingOpened);
}

TEST_F(ScreensTest, LoadingOverlaysAreShownAboveAllScreensAndAnimated) {
    screens->ShowLoading(false, "Validating");
    screens->ShowLoading(true);
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), 1);
    EXPECT_EQ(screens->screensHolder->Children().back()->name, "LoadingScreen");
    EXPECT_EQ(TextOf("Screens/LoadingScreen/Status"), "Validating...");

    // The animation of the bar repeats after 3 s, that of the dots after 1.2 s.
    const auto alphaOf = [&](const std::string& path) { return Find<Picture>(path).GetAlpha(); };
    for (int cycle = 0; cycle < 2; ++cycle) {
        Step(23); // 0.46 s
        EXPECT_EQ(alphaOf("Screens/LoadingScreen/Bar/Segment1/Light"), 1);
        EXPECT_NEAR(alphaOf("Screens/LoadingScreen/Bar/Segment2/Light"), 0.53f, 0.08f);
        EXPECT_EQ(alphaOf("Screens/LoadingScreen/Bar/Segment3/Light"), 0);
        if (cycle == 0) {
            EXPECT_GT(alphaOf("Screens/MiniLoadingScreen/Plate/Dot1"), 0.5f);
            EXPECT_EQ(alphaOf("Screens/MiniLoadingScreen/Plate/Dot0"), 0);
        }
        Step(127); // the rest of the 3 s
    }

    screens->HideLoading();
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), 0);
    EXPECT_FALSE(screens->isLoadingOpened);
    screens->ShowLoading(false);
    EXPECT_EQ(TextOf("Screens/LoadingScreen/Status"), "Loading...");
}

} // namespace zento

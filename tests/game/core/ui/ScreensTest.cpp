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

std::string heard; // what the screens were told, in order

void Hear(const Screen_Base& screen, const std::string& what) { heard += NameOf(screen._screenName) + "." + what + " "; }

// Hides at once, or after a while as animated screens do.
class ListeningScreen : public Screen_Base {
public:
    float hideSeconds = 0;
    void OnInitiateShow() override { Hear(*this, "init"); }
    void Show() override {
        Hear(*this, "show");
        Screen_Base::Show();
    }
    void ShowAgain(ScreenName previous) override {
        Hear(*this, "again(" + NameOf(previous) + ")");
        Screen_Base::Show();
    }
    void Hide(Action done) override {
        Hear(*this, "hide");
        if (hideSeconds == 0) Screen_Base::Hide(done);
        else CallAfter(hideSeconds, [this, done] { Screen_Base::Hide(done); });
    }
    void GoToBackground(ScreenName top) override { Hear(*this, "behind(" + NameOf(top) + ")"); }
    void NextScreen(ScreenName next) override { Hear(*this, "next(" + NameOf(next) + ")"); }
    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("hideSeconds", hideSeconds);
    }
};
const RegisterComponent<ListeningScreen> listeningScreen("ListeningScreen");

std::string ScreenNode(const std::string& name, const std::string& fields = {}) {
    return R"({"name": ")" + name + R"(", "components": [{"type": "UiRect"}, {"type": "ListeningScreen", "_screenName": ")" + name + "\"" + fields + "}]},";
}

} // namespace

class ScreensTest : public TestWorld {
public:
    ScreensManager* screens = nullptr;
    PopupManager* box = nullptr;
    SceneObject* root = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        const auto made =
            Template::FromJson(R"({"name": "Root", "components": [{"type": "Canvas"}, {"type": "ScreensManager", "screensHolder": "Screens"}],
            "children": [{"template": "ui/screens/MessageBox.json"}, {"name": "Screens", "active": false, "components": [{"type": "UiRect"}], "children": [)" +
                                   ScreenNode("MainMenu") + ScreenNode("ShopScreen") + ScreenNode("Help", R"(, "overLapPopup": true)") +
                                   ScreenNode("Inbox", R"(, "showAsPopup": true)") + ScreenNode("Missions", R"(, "showAsPopup": true, "overLapPopup": true)") +
                                   ScreenNode("Profile", R"(, "showAsPopup": true, "hideSeconds": 0.4)") + R"(
            {"template": "ui/theme/popup.json", "name": "Animated", "components": [{"type": "Screen_Base_Anim", "_screenName": "SpinWheelPopup",
                "showAsPopup": true, "_bodyRect": "Body", "_titleRect": "Head/Title", "_titleText": "Head/Title/Text",
                "_shineGlow_Rect": "Head/Title/Shine", "_shineGlow_Img": "Head/Title/Shine", "_popupClose_Btn": "Body/Close"}]},
            {"template": "ui/screens/LoadingScreen.json"}, {"template": "ui/screens/MiniLoadingScreen.json"}]}]})",
                               "test");
        root = made ? made->Instantiate() : nullptr;
        ASSERT_TRUE(root);
        Step();
        screens = ScreensManager::instance;
        box = PopupManager::instance;
        ASSERT_TRUE(screens && box);
        screens->HideLoading();
        heard.clear();
    }
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    std::string Stack() const { // with the current and the previous screen
        std::string text;
        for (const ScreenName name : screens->activeScreens) text += NameOf(name) + " ";
        return text + "| " + NameOf(screens->currentScreen) + " < " + NameOf(screens->previousScreen);
    }
    bool IsVisible(ScreenName name) const { return screens->GetScreen(name)->object.IsActive(); }
    void PressBack() {
        Input::SimulateKey("escape", true);
        Step();
        Input::SimulateKey("escape", false);
        Step();
    }
    template <class T = Label> T& At(const char* path) { return *root->Find(path)->Get<T>(); }
};

TEST_F(ScreensTest, GoesThroughScreensAndPopups) {
    const struct {
        const char* what;
        std::function<void()> act;
        const char* stack;
        const char* heard;
    } steps[] = {
        {"an overlay is no screen to go to", [&] { screens->ShowScreen(ScreenName::LoadingScreen); }, "| None < None", ""},
        {"first", [&] { screens->ShowScreen(ScreenName::MainMenu); }, "MainMenu | MainMenu < None", "MainMenu.init MainMenu.show "},
        {"a popup lies over it", [&] { screens->ShowScreen(ScreenName::Inbox); }, "MainMenu Inbox | Inbox < MainMenu",
         "Inbox.init MainMenu.behind(Inbox) Inbox.show "},
        {"back", [&] { screens->ShowPreviousScreen(); }, "MainMenu | MainMenu < Inbox", "MainMenu.init Inbox.next(MainMenu) Inbox.hide MainMenu.again(Inbox) "},
        {"a full screen replaces it", [&] { screens->ShowScreen(ScreenName::Help); }, "MainMenu Help | Help < MainMenu",
         "Help.init MainMenu.next(Help) MainMenu.hide Help.show "},
        {"a popup replaces a screen that asks for it", [&] { screens->ShowScreen(ScreenName::Missions); }, "MainMenu Help Missions | Missions < Help",
         "Missions.init Help.next(Missions) Help.hide Missions.show "},
        {"such a popup leaves the stack itself", [&] { screens->ShowScreen(ScreenName::Inbox); }, "MainMenu Help Inbox | Inbox < Help",
         "Inbox.init Missions.next(Inbox) Missions.hide Inbox.show "},
        {"closed without a word to the one below", [&] { screens->HideTopScreen(); }, "MainMenu Help | Help < Inbox", "Inbox.hide "},
        {"an open one is not stacked twice, and the overlapped one goes", [&] { screens->ShowScreen(ScreenName::MainMenu); }, "MainMenu | MainMenu < Inbox",
         "MainMenu.init Help.next(MainMenu) Help.hide MainMenu.again(Inbox) "},
        {"many",
         [&] {
             screens->ShowScreen(ScreenName::ShopScreen);
             screens->ShowScreen(ScreenName::Inbox);
             heard.clear();
         },
         "MainMenu ShopScreen Inbox | Inbox < ShopScreen", ""},
        {"home", [&] { screens->CloseScreensTill(ScreenName::MainMenu, false); }, "MainMenu | MainMenu < ShopScreen",
         "Inbox.hide ShopScreen.hide MainMenu.again(ShopScreen) "},
        {"round about to the menu",
         [&] {
             screens->ShowScreen(ScreenName::ShopScreen);
             screens->ShowScreen(ScreenName::MainMenu);
             heard.clear();
         },
         "ShopScreen MainMenu | MainMenu < ShopScreen", ""},
        {"what closes over it leads back to it",
         [&] {
             screens->ShowScreen(ScreenName::Inbox);
             screens->ShowPreviousScreen();
             heard.clear();
         },
         "ShopScreen MainMenu | MainMenu < Inbox", ""},
        {"all gone", [&] { screens->CloseScreensTill(ScreenName::None, true); }, "| None < ShopScreen", "MainMenu.hide ShopScreen.hide "},
    };
    for (const auto& step : steps) {
        heard.clear();
        step.act();
        EXPECT_EQ(Stack(), step.stack) << step.what;
        EXPECT_EQ(heard, step.heard) << step.what;
    }
}

TEST_F(ScreensTest, SettlesAHideBeforeItShowsAnother) {
    int calls = 0;
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Profile);
    screens->RegisterHideAnimCompleteEvent([&] { ++calls; });
    screens->ShowPreviousScreen(); // takes a while
    screens->ShowPreviousScreen(); // is under way already
    EXPECT_EQ(Stack(), "MainMenu Profile | Profile < MainMenu");
    screens->ShowScreen(ScreenName::Inbox);
    EXPECT_EQ(Stack(), "MainMenu Inbox | Inbox < MainMenu");
    Step(30);
    EXPECT_EQ(Stack(), "MainMenu Inbox | Inbox < MainMenu");
    EXPECT_FALSE(IsVisible(ScreenName::Profile));
    EXPECT_EQ(calls, 1);

    // Home while a popup slides away: the menu stays.
    screens->ShowScreen(ScreenName::Profile);
    screens->ShowPreviousScreen();
    screens->CloseScreensTill(ScreenName::MainMenu, false);
    Step(30);
    EXPECT_EQ(screens->activeScreens, std::vector{ScreenName::MainMenu});
    EXPECT_TRUE(IsVisible(ScreenName::MainMenu));
}

TEST_F(ScreensTest, WhatWasOnlyCoveredGoesOnAsItWas) {
    Label& title = *screens->GetScreen<Screen_Base_Anim>(ScreenName::SpinWheelPopup)->_titleText; // a show fades it in
    const struct {
        const char* what;
        ScreenName over;
        int stepsOver;
        std::function<void()> comeBack;
        bool beginsAnew;
    } ways[] = {
        {"covered", ScreenName::Inbox, 30, [&] { screens->ShowPreviousScreen(); }, false},
        {"asked for", ScreenName::Inbox, 30, [&] { screens->ShowScreen(ScreenName::SpinWheelPopup); }, true},
        {"replaced", ScreenName::ShopScreen, 30, [&] { screens->ShowPreviousScreen(); }, true},
        {"on its way out", ScreenName::ShopScreen, 1, [&] { screens->CloseScreensTill(ScreenName::SpinWheelPopup, false); }, true},
    };
    for (const auto& [what, over, stepsOver, comeBack, beginsAnew] : ways) {
        screens->ShowScreen(ScreenName::MainMenu);
        screens->ShowScreen(ScreenName::SpinWheelPopup);
        Step(30);
        screens->ShowScreen(over);
        Step(stepsOver);
        comeBack();
        EXPECT_EQ(title.GetAlpha(), beginsAnew ? 0 : 1) << what;
        Step(40);
        EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup) && title.GetAlpha() == 1) << what;
        screens->CloseScreensTill(ScreenName::None, true);
        Step(40);
    }
}

TEST_F(ScreensTest, LoadsScreensWhenTheyAreFirstShown) {
    Files::Write("content/catalog.json", R"({"bundles": [], "keys": [{"key": "SettingsPopUp", "type": "template", "path": "settings.json"}]})");
    std::string node = ScreenNode("Settings");
    node.pop_back(); // the comma
    Files::Write("content/settings.json", node);
    AssetFiles::SetBuiltInFolder(Files::DataFolder() + "/content");
    Content::Reset();
    Content::Start("");
    World::CreateObject("Content").Add<AddressableManager>();

    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Settings);
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), 2);
    EXPECT_TRUE(StepUntil([&] { return !screens->isLoadingOpened; }));
    EXPECT_EQ(Stack(), "MainMenu Settings | Settings < MainMenu");
    EXPECT_TRUE(IsVisible(ScreenName::Settings));
    EXPECT_EQ(screens->screensHolder->Children().back()->name, "LoadingScreen");
    ASSERT_EQ(complaints, std::vector<std::string>());

    screens->ShowScreen(ScreenName::LeaderBoard); // which cannot be had
    EXPECT_TRUE(StepUntil([&] { return !screens->isLoadingOpened; }));
    EXPECT_EQ(Stack(), "MainMenu Settings | Settings < MainMenu");
    EXPECT_EQ(complaints.size(), 1u);
    complaints.clear();
    Content::Reset();
}

TEST_F(ScreensTest, SlidesAnimatedPopupsInAndOut) {
    auto& popup = *screens->GetScreen<Screen_Base_Anim>(ScreenName::SpinWheelPopup);
    const auto bodyY = [&] { return popup._bodyRect->transform.LocalPosition().y; };
    Time::SetScale(0); // they move in a paused game too
    screens->ShowScreen(ScreenName::SpinWheelPopup);
    EXPECT_EQ(bodyY(), -820);
    Step(9);
    EXPECT_EQ(bodyY(), -820) << "the title unfolds first";
    EXPECT_GT(popup._titleRect->transform.LocalScale().x, 0.5f);
    Step(13);
    EXPECT_EQ(bodyY(), popup.defaultPosY);
    EXPECT_EQ(popup._titleRect->AnchoredPosition().y, 0);
    EXPECT_EQ(popup._titleText->GetAlpha(), 1);

    screens->HideTopScreen();
    EXPECT_FALSE(popup._popupClose_Btn->IsInteractable());
    Step(10);
    EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup));
    screens->ShowScreen(ScreenName::SpinWheelPopup); // again, in the middle of its hide
    Step(50);
    EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup));
    EXPECT_TRUE(popup._popupClose_Btn->IsInteractable());
    EXPECT_EQ(bodyY(), popup.defaultPosY);
    screens->HideTopScreen();
    Step(24);
    EXPECT_FALSE(IsVisible(ScreenName::SpinWheelPopup));
    EXPECT_EQ(bodyY(), popup.defaultPosY) << "it lies where it belongs, for who shows it at once";
    Time::SetScale(1);
}

TEST_F(ScreensTest, RunsTheActionOfTheWayOutOnce) {
    std::string ran;
    const auto action = [&](const char* name) { return [&ran, name] { ran += name; }; };
    const auto yes = [](PopupManager& open) { open.OnClick_Yes(); };
    const auto no = [](PopupManager& open) { open.OnClick_No(); };
    const auto close = [](PopupManager& open) { open.OnClick_Close(); };
    const auto hide = [](PopupManager& open) { open.HidePopup(); };
    const struct {
        const char* noText;
        bool showsClose, hasCloseAction;
        std::function<void(PopupManager&)> leave;
        const char* expected;
    } ways[] = {
        {"No", true, true, yes, "yes"},   {"No", true, true, no, "no"},  {"No", true, true, close, "close"},
        {"No", false, false, hide, "no"}, {"No", true, false, hide, ""}, {"", true, true, close, "yes"},
    };
    for (const auto& way : ways) {
        ran.clear();
        box->ShowPopup("Text", "Title", "Yes", way.noText, way.showsClose, action("yes"), action("no"), way.hasCloseAction ? action("close") : Action());
        Step(25);
        way.leave(*box);
        box->OnClick_Yes(); // too late
        EXPECT_TRUE(box->isActive());
        EXPECT_EQ(ran, "");
        Step(25);
        EXPECT_FALSE(box->isActive());
        EXPECT_EQ(ran, way.expected);
    }

    // Each box is answered: what comes meanwhile waits, behind the one that an answer opens.
    ran.clear();
    const auto message = [&] { return At("MessageBox/Box/Panel/Message").Text(); };
    box->ShowPopup("First", "Title", "Ok", "", false, [&] { box->ShowPopup("Second", "", "Ok", "", false, action("second")); });
    EXPECT_EQ(At("MessageBox/Box/Panel/Title/Text").Text(), "TITLE");
    box->ShowPopup("Third", "", "Ok", "No", false, action("third"), action("no"));
    EXPECT_EQ(message(), "First");
    box->OnClick_Yes();
    box->ShowPopup("Fourth", "", "Ok", "", false, action("fourth"));
    Step(25);
    EXPECT_EQ(message(), "Second");
    EXPECT_FALSE(root->Find("MessageBox/Box/Panel/Title")->IsActive());
    box->OnClick_Yes();
    Step(25);
    EXPECT_EQ(message(), "Third");
    box->OnClick_No();
    Step(25);
    EXPECT_EQ(message(), "Fourth");
    box->ShowPopup("Fifth", "", "Ok", "", false, action("fifth"));
    box->DismissAll();
    Step(25);
    EXPECT_FALSE(box->isActive());
    EXPECT_EQ(ran, "secondno");

    // A race that begins to load stops all that moves, and may have something to say.
    box->ShowPopup("Sixth", "", "Ok");
    box->OnClick_Yes();
    Tweens::StopAll();
    box->ShowPopup("Seventh", "", "Ok");
    EXPECT_EQ(message(), "Seventh");
    Step(2);
    Tweens::StopAll();
    box->ShowPopup("Eighth", "", "Ok");
    EXPECT_EQ(At<UiRect>("MessageBox/Box/Panel").AnchoredPosition().y, 0) << "it can be answered";
}

TEST_F(ScreensTest, CountsAMaintenanceDownAndOffersTheRestart) {
    World::CreateObject("Timers").Add<EventTimer>();
    const auto message = [&] { return At("MessageBox/Box/Panel/Message").Text(); };
    const auto step = [&](int seconds) { Step(seconds * 10, 0.1f); };
    std::string ran;
    screens->ShowScreen(ScreenName::MainMenu);
    const auto announce = [&] {
        box->DismissAll();
        box->ShowPopup("Closed", "Maintenance", "Quit", "", false, [&] { ran += "quit"; });
    };

    announce();
    box->UpdateTimerMessage_Maintenance(true, 3);
    EXPECT_EQ(message(), "Closed\nENDS IN 3 DAYS");
    announce();
    box->UpdateTimerMessage_Maintenance(false, 90000 + 125);
    EXPECT_TRUE(message().starts_with("Closed\nENDS IN 01h:02m:0")) << message(); // without the day

    box->DismissAll();
    box->ShowPopup("Another", "", "Ok");
    step(3);
    EXPECT_EQ(message(), "Another");

    announce();
    box->UpdateTimerMessage_Maintenance(false, 2);
    step(4);
    EXPECT_EQ(message(), "Maintenance is over, Restart and enjoy your game.");
    EXPECT_EQ(At("MessageBox/Box/Panel/Buttons/No/Caption").Text(), "Quit");
    EXPECT_EQ(At("MessageBox/Box/Panel/Buttons/Yes/Caption").Text(), "RESTART");
    const Ref<ScreensManager> before(screens);
    box->OnClick_Yes();
    EXPECT_TRUE(StepUntil([&] { return !before && ScreensManager::instance && ScreensManager::instance->isLoadingOpened; })) << "the game starts anew";
    EXPECT_EQ(ran, "");
}

TEST_F(ScreensTest, GivesTheBackKeyToWhatLiesOnTop) {
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Inbox);
    box->ShowPopup("Text", "", "Ok", "", false, {}, {}, {}, true);
    PressBack();
    Step(25);
    EXPECT_TRUE(box->isActive()) << "this box has to be answered";
    box->DismissAll();
    box->ShowPopup("Text", "", "Ok");
    PressBack();
    Step(25);
    EXPECT_FALSE(box->isActive());
    screens->ShowLoading(true);
    PressBack();
    EXPECT_EQ(screens->currentScreen, ScreenName::Inbox);
    const RoutineHandle request = CallAfterRealTime(60, [] {});
    screens->SetCancellableRequest(request);
    PressBack();
    EXPECT_EQ(screens->currentScreen, ScreenName::MainMenu) << "nobody waits for what is not shown";
    EXPECT_FALSE(request.IsRunning() || screens->isLoadingOpened);
}

TEST_F(ScreensTest, ShowsBothLoadingOverlays) {
    screens->ShowLoading(false, "Validating");
    screens->ShowLoading(true);
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), 1);
    EXPECT_EQ(screens->screensHolder->Children().back()->name, "LoadingScreen");
    EXPECT_EQ(At("Screens/LoadingScreen/Status").Text(), "Validating...");

    const auto alpha = [&](const char* path) { return At<Picture>(path).GetAlpha(); };
    for (int round = 0; round < 2; ++round) { // 3 s for the bar, and 1.2 s for the dots
        Step(23);                             // 0.46 s
        EXPECT_EQ(alpha("Screens/LoadingScreen/Bar/Segment1/Light"), 1);
        EXPECT_NEAR(alpha("Screens/LoadingScreen/Bar/Segment2/Light"), 0.53f, 0.08f);
        EXPECT_EQ(alpha("Screens/LoadingScreen/Bar/Segment3/Light"), 0);
        if (round == 0) {
            EXPECT_GT(alpha("Screens/MiniLoadingScreen/Plate/Dot1"), 0.5f);
            EXPECT_EQ(alpha("Screens/MiniLoadingScreen/Plate/Dot0"), 0);
        }
        Step(127);
    }
    screens->HideLoading();
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), 0);
    EXPECT_FALSE(screens->isLoadingOpened);
    screens->ShowLoading(false);
    EXPECT_EQ(At("Screens/LoadingScreen/Status").Text(), "Loading...");
}

} // namespace zento

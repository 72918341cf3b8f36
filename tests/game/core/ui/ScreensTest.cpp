/*
 * Drives the screen stack, the message box and the loading overlays through a small scene that is
 * built from JSON. Screens of a recording type write the calls they receive to a shared list, so
 * that a test can compare the exact order of calls as well as the resulting stack. The fixture
 * creates the scene, runs one frame so that the managers exist, and empties the list; tests then
 * call a manager or press a key, step through frames and check the state. One frame lasts 0.02 s
 * unless a test gives another duration, and the frame counts are derived from that.
 */
#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiGroup.h"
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

using Calls = std::vector<std::string>;
// The list is global because the screens are created from the template by their type name, so a
// test has no chance to hand them a recorder. It outlives a test, which is why SetUp empties it.
Calls screenCalls; // the calls that the TestScreens have received, for example "MainMenu.show"

// Stands in for the game's real screens. The calls that change visibility are recorded and then
// passed on to Screen_Base; the two notifications are just recorded.
class TestScreen : public Screen_Base {
public:
    // With 0, the screen is hidden before Hide returns. A positive value leaves the manager
    // waiting for onHidden, which is how the tests get into the middle of a hide animation.
    float hideSeconds = 0; // duration of the hide animation

    void OnInitiateShow() override { RecordCall("init"); }
    void Show() override {
        RecordCall("show");
        Screen_Base::Show();
    }
    // Calls Screen_Base::Show directly instead of the override above. Otherwise the list would
    // contain an additional "show" after each "again".
    void ShowAgain(ScreenName previousScreen) override {
        RecordCall("again(" + NameOf(previousScreen) + ")");
        Screen_Base::Show();
    }
    // The call is recorded when hiding begins, not when it ends. The delayed branch copies
    // onHidden into the lambda, because the lambda runs long after this call has returned.
    void Hide(Action onHidden) override {
        RecordCall("hide");
        if (hideSeconds == 0) Screen_Base::Hide(onHidden);
        else CallAfter(hideSeconds, [this, onHidden] { Screen_Base::Hide(onHidden); });
    }
    void GoToBackground(ScreenName topScreen) override { RecordCall("behind(" + NameOf(topScreen) + ")"); }
    void NextScreen(ScreenName nextScreen) override { RecordCall("next(" + NameOf(nextScreen) + ")"); }
    // Makes hideSeconds available to the template, where Profile sets it to 0.4. The fields of the
    // base class have to be described too, since the scene also sets values such as _screenName.
    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("hideSeconds", hideSeconds);
    }

private:
    // The prefix comes from the screen's own _screenName, so one class can serve for several
    // screens and the entries still tell them apart.
    void RecordCall(const std::string& call) const { screenCalls.push_back(NameOf(_screenName) + "." + call); }
};
// Runs during static initialisation, before a test parses the scene. Without it, the type name
// "TestScreen" in the JSON would be unknown.
const RegisterComponent<TestScreen> testScreen("TestScreen");

// Popups ("showAsPopup") open on top of the current screen. Only screens with "overLapPopup" are replaced by them.
constexpr const char* sceneJson = R"({
    "name": "Root",
    "components": [{"type": "Canvas"}, {"type": "ScreensManager", "screensHolder": "Screens"}],
    "children": [
        {"template": "ui/screens/MessageBox.json"},
        {
            "name": "Screens",
            "active": false,
            "components": [{"type": "UiRect"}],
            "children": [
                {"name": "MainMenu", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": "MainMenu"}]},
                {"name": "ShopScreen", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": "ShopScreen"}]},
                {"name": "Help", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": "Help", "overLapPopup": true}]},
                {"name": "Inbox", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": "Inbox", "showAsPopup": true}]},
                {"name": "Missions", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": "Missions", "showAsPopup": true, "overLapPopup": true}]},
                {"name": "Profile", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": "Profile", "showAsPopup": true, "hideSeconds": 0.4}]},
                {
                    "template": "ui/theme/popup.json",
                    "name": "Animated",
                    "components": [{
                        "type": "Screen_Base_Anim", "_screenName": "SpinWheelPopup", "showAsPopup": true,
                        "_bodyRect": "Body", "_titleRect": "Head/Title", "_titleText": "Head/Title/Text",
                        "_shineGlow_Rect": "Head/Title/Shine", "_shineGlow_Img": "Head/Title/Shine", "_popupClose_Btn": "Body/Close"
                    }]
                },
                {"template": "ui/screens/LoadingScreen.json"},
                {"template": "ui/screens/MiniLoadingScreen.json"}
            ]
        }
    ]
})";

} // namespace

// The fixture for the tests below, and the base of the maintenance tests. The three pointers refer
// to objects of the current scene and are set again for each test.
class ScreensTest : public TestWorld {
public:
    ScreensManager* screens = nullptr;
    PopupManager* messageBox = nullptr;
    SceneObject* root = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        const auto sceneTemplate = Template::FromJson(sceneJson, "test");
        root = sceneTemplate ? sceneTemplate->Instantiate() : nullptr;
        // ASSERT rather than EXPECT, because the lines below would use a null pointer if the
        // template were broken.
        ASSERT_TRUE(root);
        // The two instances are read after this frame, so that the new components have had the
        // chance to start.
        Step();
        screens = ScreensManager::instance;
        messageBox = PopupManager::instance;
        ASSERT_TRUE(screens && messageBox);
        // Tests expect to begin without a loading overlay. The list is emptied last, so that calls
        // made during the set-up don't appear in the first comparison.
        screens->HideLoading();
        screenCalls.clear();
    }
    // A test that provokes a complaint on purpose has to check it and clear the list itself, or it
    // fails here.
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    // Returns for example "open: MainMenu Inbox, current: Inbox, previous: MainMenu".
    std::string DescribeScreens() const {
        std::string description = "open:";
        // The order matters: the bottom of the stack comes first and the screen on top comes last.
        for (const ScreenName name : screens->activeScreens) description += " " + NameOf(name);
        return description + ", current: " + NameOf(screens->currentScreen) + ", previous: " + NameOf(screens->previousScreen);
    }
    bool IsVisible(ScreenName name) const { return screens->GetScreen(name)->object.IsActive(); }
    // The key is released in a frame of its own, so that a second call counts as a new key press.
    void PressBackKey() {
        Input::SimulateKey("escape", true);
        Step();
        Input::SimulateKey("escape", false);
        Step();
    }
    // 25 frames of 0.02 s are 0.5 s, which leaves a margin of five frames after the animation.
    void WaitForMessageBoxAnimation() { Step(25); } // the box slides in and out in 0.4 s
    // The path starts below the root object. Both the object and the component must exist, because
    // the results are dereferenced at once.
    template <class T> T& Find(const std::string& path) { return *root->Find(path)->Get<T>(); }
    std::string TextOf(const std::string& path) { return Find<Label>(path).Text(); }
    std::string MessageText() { return TextOf("MessageBox/Box/Panel/Message"); }
};

// Values of ScreensManager::GetMiniOrFullLoadingShowing().
constexpr int noOverlay = 0, miniOverlay = 1, fullOverlay = 2;

// The request must leave no trace: the stack, the current screen and the previous screen stay as
// they were.
TEST_F(ScreensTest, LoadingOverlayCannotBeOpenedAsAScreen) {
    screens->ShowScreen(ScreenName::LoadingScreen);
    EXPECT_EQ(DescribeScreens(), "open:, current: None, previous: None");
    EXPECT_EQ(screenCalls, Calls{});
}

// A popup leaves the menu open behind it. So the menu is told that it is in the background, but it
// isn't hidden.
TEST_F(ScreensTest, PopupOpensOnTopOfTheMenu) {
    screens->ShowScreen(ScreenName::MainMenu);
    EXPECT_EQ(DescribeScreens(), "open: MainMenu, current: MainMenu, previous: None");
    EXPECT_EQ(screenCalls, (Calls{"MainMenu.init", "MainMenu.show"}));

    screenCalls.clear();
    screens->ShowScreen(ScreenName::Inbox);
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Inbox, current: Inbox, previous: MainMenu");
    // The new screen is initiated before the old one hears of the change, and it is shown last.
    EXPECT_EQ(screenCalls, (Calls{"Inbox.init", "MainMenu.behind(Inbox)", "Inbox.show"}));

    screenCalls.clear();
    screens->ShowPreviousScreen();
    EXPECT_EQ(DescribeScreens(), "open: MainMenu, current: MainMenu, previous: Inbox");
    // The menu never left the stack, so it receives "again" instead of "show". It is initiated
    // once more all the same, and the popup is told which screen follows before it is hidden.
    EXPECT_EQ(screenCalls, (Calls{"MainMenu.init", "Inbox.next(MainMenu)", "Inbox.hide", "MainMenu.again(Inbox)"}));
}

// Follows one stack through several replacements. Each step depends on the stack that the step
// before has left, so the order of the blocks can't be changed.
TEST_F(ScreensTest, ScreenWithOverlapIsReplacedByPopups) {
    screens->ShowScreen(ScreenName::MainMenu);

    // A full screen always replaces the screen before it.
    screenCalls.clear();
    screens->ShowScreen(ScreenName::Help);
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Help, current: Help, previous: MainMenu");
    // Unlike a screen behind a popup, the menu gets "next" and "hide" here, but it keeps its place
    // in the stack.
    EXPECT_EQ(screenCalls, (Calls{"Help.init", "MainMenu.next(Help)", "MainMenu.hide", "Help.show"}));

    // Help has "overLapPopup", so this popup replaces it.
    screenCalls.clear();
    screens->ShowScreen(ScreenName::Missions);
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Help Missions, current: Missions, previous: Help");
    EXPECT_EQ(screenCalls, (Calls{"Missions.init", "Help.next(Missions)", "Help.hide", "Missions.show"}));

    // Missions has "overLapPopup" too. It is a popup, so it is closed when it is replaced.
    screenCalls.clear();
    screens->ShowScreen(ScreenName::Inbox);
    // The previous screen is Help and not Missions, because Missions has left the stack and there
    // would be nothing to return to.
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Help Inbox, current: Inbox, previous: Help");
    EXPECT_EQ(screenCalls, (Calls{"Inbox.init", "Missions.next(Inbox)", "Missions.hide", "Inbox.show"}));

    // HideTopScreen doesn't show the screen below again.
    screenCalls.clear();
    screens->HideTopScreen();
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Help, current: Help, previous: Inbox");
    EXPECT_EQ(screenCalls, Calls{"Inbox.hide"});

    // The menu is still open, so it isn't opened a second time.
    screenCalls.clear();
    screens->ShowScreen(ScreenName::MainMenu);
    // Help is closed on the way, yet the previous screen remains Inbox, as HideTopScreen has left
    // it. The menu is told the same name.
    EXPECT_EQ(DescribeScreens(), "open: MainMenu, current: MainMenu, previous: Inbox");
    EXPECT_EQ(screenCalls, (Calls{"MainMenu.init", "Help.next(MainMenu)", "Help.hide", "MainMenu.again(Inbox)"}));
}

// The screens are closed from the top downwards. They get no "next" call, and the menu is shown
// again once, after the last of them has been hidden.
TEST_F(ScreensTest, AllScreensAboveTheMenuCanBeClosedAtOnce) {
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::ShopScreen);
    screens->ShowScreen(ScreenName::Inbox);
    EXPECT_EQ(DescribeScreens(), "open: MainMenu ShopScreen Inbox, current: Inbox, previous: ShopScreen");

    screenCalls.clear();
    screens->CloseScreensTill(ScreenName::MainMenu, false);
    // The previous screen is the one that was closed last, so it is ShopScreen although Inbox was
    // on top.
    EXPECT_EQ(DescribeScreens(), "open: MainMenu, current: MainMenu, previous: ShopScreen");
    EXPECT_EQ(screenCalls, (Calls{"Inbox.hide", "ShopScreen.hide", "MainMenu.again(ShopScreen)"}));
}

// Here the menu is also open already when it is requested, but the screen above it isn't closed.
// The two change places in the stack.
TEST_F(ScreensTest, MenuMovesAboveTheScreenThatWasOpenedFromIt) {
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::ShopScreen);
    screens->ShowScreen(ScreenName::MainMenu);
    EXPECT_EQ(DescribeScreens(), "open: ShopScreen MainMenu, current: MainMenu, previous: ShopScreen");

    screens->ShowScreen(ScreenName::Inbox);
    screens->ShowPreviousScreen();
    // Opening and closing a popup must not disturb the new order.
    EXPECT_EQ(DescribeScreens(), "open: ShopScreen MainMenu, current: MainMenu, previous: Inbox");

    screenCalls.clear();
    screens->CloseScreensTill(ScreenName::None, true);
    EXPECT_EQ(DescribeScreens(), "open:, current: None, previous: ShopScreen");
    // With None as the target, the stack is emptied and no screen is shown again.
    EXPECT_EQ(screenCalls, (Calls{"MainMenu.hide", "ShopScreen.hide"}));
}

// Hiding the profile takes 0.4 s.
TEST_F(ScreensTest, OpeningAScreenEndsTheHideAnimationOfAnother) {
    // Counts the reports that hiding has finished. There must be exactly one, although the
    // animation is cut short.
    int hiddenCount = 0;
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Profile);
    screens->RegisterHideAnimCompleteEvent([&] { ++hiddenCount; });
    screens->ShowPreviousScreen();
    screens->ShowPreviousScreen(); // does nothing during the animation
    // The stack doesn't change while the profile is being hidden. It is still the current screen
    // until its hide animation has ended.
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Profile, current: Profile, previous: MainMenu");

    screens->ShowScreen(ScreenName::Inbox);
    // Opening the inbox has finished the pending hide at once. The profile has left the stack
    // before the inbox is added, so the menu is the previous screen.
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Inbox, current: Inbox, previous: MainMenu");
    // 30 frames are 0.6 s, longer than the 0.4 s of the profile. A late end of the animation would
    // remove a second screen or raise hiddenCount to 2.
    Step(30); // the animation would be over now, but this must not change anything
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Inbox, current: Inbox, previous: MainMenu");
    EXPECT_FALSE(IsVisible(ScreenName::Profile));
    EXPECT_EQ(hiddenCount, 1);
}

// The hide animation was started in order to return to the inbox. When that screen is closed too,
// the end of the animation must neither bring it back nor touch the menu.
TEST_F(ScreensTest, ClosingAllScreensEndsTheHideAnimationOfThePopupOnTop) {
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Inbox);
    screens->ShowScreen(ScreenName::Profile);
    screens->ShowPreviousScreen(); // starts the animation
    screens->CloseScreensTill(ScreenName::MainMenu, false);
    Step(30); // until the animation would be over
    EXPECT_EQ(screens->activeScreens, std::vector{ScreenName::MainMenu});
    EXPECT_TRUE(IsVisible(ScreenName::MainMenu));
}

// The opening animation of the wheel fades in its title. So if the title is invisible, the animation has just begun.
TEST_F(ScreensTest, ScreenBehindAPopupDoesNotRepeatItsOpeningAnimation) {
    // The wheel is part of the scene from the start, so this reference stays valid through all
    // cases.
    const Label& title = *screens->GetScreen<Screen_Base_Anim>(ScreenName::SpinWheelPopup)->_titleText;
    // Opening takes 0.2 s for the title and 0.2 s for the body, and 30 frames are 0.6 s.
    constexpr int untilAnimationsAreOver = 30; // frames
    // What counts is whether the wheel was hidden in between or was requested anew. Closing a
    // popup above it does neither, so its title stays visible; the other three cases start the
    // animation again.
    const struct {
        const char* description;
        ScreenName otherScreen; // opens above the wheel
        // A single frame is 0.02 s, so the hide animation of the wheel, which takes 0.45 s, is
        // still running at that time.
        int framesWithOtherScreen;
        std::function<void()> returnToWheel;
        float titleAlpha; // after returning to the wheel
    } cases[] = {
        {
            .description = "a popup has closed",
            .otherScreen = ScreenName::Inbox,
            .framesWithOtherScreen = untilAnimationsAreOver,
            .returnToWheel = [&] { screens->ShowPreviousScreen(); },
            .titleAlpha = 1,
        },
        {
            .description = "the wheel is opened again",
            .otherScreen = ScreenName::Inbox,
            .framesWithOtherScreen = untilAnimationsAreOver,
            .returnToWheel = [&] { screens->ShowScreen(ScreenName::SpinWheelPopup); },
            .titleAlpha = 0,
        },
        {
            .description = "a full screen has closed",
            .otherScreen = ScreenName::ShopScreen,
            .framesWithOtherScreen = untilAnimationsAreOver,
            .returnToWheel = [&] { screens->ShowPreviousScreen(); },
            .titleAlpha = 0,
        },
        {
            .description = "a full screen has closed while the wheel was still being hidden",
            .otherScreen = ScreenName::ShopScreen,
            .framesWithOtherScreen = 1,
            .returnToWheel = [&] { screens->CloseScreensTill(ScreenName::SpinWheelPopup, false); },
            .titleAlpha = 0,
        },
    };
    // All cases use the same manager, so each must leave an empty stack for the next one.
    for (const auto& test : cases) {
        SCOPED_TRACE(test.description);
        screens->ShowScreen(ScreenName::MainMenu);
        screens->ShowScreen(ScreenName::SpinWheelPopup);
        Step(30); // until the opening animation is over
        screens->ShowScreen(test.otherScreen);
        Step(test.framesWithOtherScreen);

        test.returnToWheel();
        // There must be no frame between the return and this check. The animation makes the title
        // transparent as soon as it begins, and a step would already fade it in a little.
        EXPECT_EQ(title.GetAlpha(), test.titleAlpha);
        Step(40); // until all animations are over
        EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup));
        // Whichever way the wheel came back, it must end up fully visible. This also catches an
        // old hide animation that still runs to its end.
        EXPECT_EQ(title.GetAlpha(), 1);

        // 40 frames are 0.8 s, enough for the wheel to slide out before the next case opens it
        // again.
        screens->CloseScreensTill(ScreenName::None, true);
        Step(40); // until all animations are over
    }
}

// The scene has no object for the settings, so the manager has to get the screen from the content
// and add it to the stack later, when it has arrived.
TEST_F(ScreensTest, ScreenIsLoadedWhenItIsFirstShown) {
    // The content contains the settings, but no other screen.
    Files::Write("content/catalog.json", R"({"bundles": [], "keys": [{"key": "SettingsPopUp", "type": "template", "path": "settings.json"}]})");
    Files::Write("content/settings.json", R"({"name": "Settings", "components": [{"type": "UiRect"}, {"type": "TestScreen", "_screenName": "Settings"}]})");
    // Replaces the folder that SetUp has chosen. This must happen before the content starts,
    // because the catalogue written above is in the new folder.
    AssetFiles::SetBuiltInFolder(Files::DataFolder() + "/content");
    Content::Reset();
    Content::Start("");
    // The fixture doesn't create this component, since the other tests only use screens that are
    // in the scene.
    World::CreateObject("Content").Add<AddressableManager>();

    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Settings);
    // The full overlay covers the time until the screen has arrived. Its disappearance is what the
    // next line waits for.
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), fullOverlay);
    EXPECT_TRUE(StepUntil([&] { return !screens->isLoadingOpened; }));
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Settings, current: Settings, previous: MainMenu");
    EXPECT_TRUE(IsVisible(ScreenName::Settings));
    EXPECT_EQ(screens->screensHolder->Children().back()->name, "LoadingScreen"); // drawn above the new screen
    // Nothing may have gone wrong so far. Only then does the single complaint below belong to the
    // screen that can't be loaded.
    ASSERT_EQ(complaints, std::vector<std::string>());

    // This screen can't be loaded. The settings must stay open.
    screens->ShowScreen(ScreenName::LeaderBoard);
    EXPECT_TRUE(StepUntil([&] { return !screens->isLoadingOpened; }));
    // The failed request must not leave its name in the stack or alter the previous screen.
    EXPECT_EQ(DescribeScreens(), "open: MainMenu Settings, current: Settings, previous: MainMenu");
    EXPECT_EQ(complaints.size(), 1u);
    // The complaint was expected, and TearDown would report it as a failure.
    complaints.clear();
    // Drops the small catalogue of this test, because the content is shared state that outlives
    // the scene.
    Content::Reset();
}

// The title of the popup unfolds in 0.2 s (10 frames). Then the body slides in from below the screen, which also takes 0.2 s.
TEST_F(ScreensTest, AnimatedPopupSlidesInAndOutEvenIfTheGameIsPaused) {
    constexpr float yOutsideScreen = -820;
    auto& popup = *screens->GetScreen<Screen_Base_Anim>(ScreenName::SpinWheelPopup);
    // Reads the position anew at each call, so the same expression serves before, during and after
    // the animations.
    const auto yOfBody = [&] { return popup._bodyRect->transform.LocalPosition().y; };
    // With a scale of 0, game time stands still. The frames below only move the popup if its
    // animations run on real time.
    Time::SetScale(0); // pauses the game
    screens->ShowScreen(ScreenName::SpinWheelPopup);
    // The body has to be outside in the very frame in which the popup opens, or it would be seen
    // at its final place for a moment.
    EXPECT_EQ(yOfBody(), yOutsideScreen);
    // 9 frames are 0.18 s, just before the title has unfolded after 0.2 s.
    Step(9);
    EXPECT_EQ(yOfBody(), yOutsideScreen) << "the title must unfold first";
    EXPECT_GT(popup._titleRect->transform.LocalScale().x, 0.5f);
    // Together with the 9 frames above, these are 22 frames or 0.44 s, a little more than the 0.4
    // s of both parts.
    Step(13); // until the body has arrived
    EXPECT_EQ(yOfBody(), popup.defaultPosY);
    EXPECT_EQ(popup._titleRect->AnchoredPosition().y, 0);
    EXPECT_EQ(popup._titleText->GetAlpha(), 1);

    // The popup is opened again while it slides out.
    screens->HideTopScreen();
    // The close button is locked as soon as hiding begins, so that a second click can't close
    // another screen.
    EXPECT_FALSE(popup._popupClose_Btn->IsInteractable());
    Step(10); // less than half of the hide animation
    EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup));
    // This must stop the hide animation. If its end were still to come, it would hide the popup
    // after it has been opened again.
    screens->ShowScreen(ScreenName::SpinWheelPopup);
    Step(50); // until all animations are over
    EXPECT_TRUE(IsVisible(ScreenName::SpinWheelPopup));
    EXPECT_TRUE(popup._popupClose_Btn->IsInteractable());
    EXPECT_EQ(yOfBody(), popup.defaultPosY);

    // Now it slides out completely, which takes 0.45 s.
    screens->HideTopScreen();
    // 24 frames are 0.48 s, just over the 0.45 s of the animation.
    Step(24);
    EXPECT_FALSE(IsVisible(ScreenName::SpinWheelPopup));
    EXPECT_EQ(yOfBody(), popup.defaultPosY) << "the popup may be shown without an animation next time";
    // The scale is global, so a test that runs later would otherwise start in a paused game.
    Time::SetScale(1);
}

// An answer only starts the slide-out. The chosen action runs after the box has closed, so that it
// can open another message.
TEST_F(ScreensTest, MessageBoxRunsOneActionWhenItHasClosed) {
    // Names are appended, not assigned. If two actions ran, the result would be for example
    // "yesno" and the comparison would fail.
    std::string action; // the name of the action that has run
    const auto recordAction = [&](const char* name) { return [&action, name] { action += name; }; };
    const auto pressYes = [](PopupManager& box) { box.OnClick_Yes(); };
    const auto pressNo = [](PopupManager& box) { box.OnClick_No(); };
    const auto pressClose = [](PopupManager& box) { box.OnClick_Close(); };
    const auto hide = [](PopupManager& box) { box.HidePopup(); };
    // HidePopup counts as "no" if the box has no close button. With a close button but no close
    // action, it runs nothing. The last case shows that the close button can also lead to the
    // "yes" action, even though a close action was given.
    const struct {
        const char* noText;
        bool showsCloseButton, hasCloseAction;
        std::function<void(PopupManager&)> close;
        const char* action;
    } cases[] = {
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = true, .close = pressYes, .action = "yes"},
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = true, .close = pressNo, .action = "no"},
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = true, .close = pressClose, .action = "close"},
        {.noText = "No", .showsCloseButton = false, .hasCloseAction = false, .close = hide, .action = "no"},
        {.noText = "No", .showsCloseButton = true, .hasCloseAction = false, .close = hide, .action = ""},
        {.noText = "", .showsCloseButton = true, .hasCloseAction = true, .close = pressClose, .action = "yes"},
    };
    for (const auto& test : cases) {
        action.clear();
        Action closeAction;
        if (test.hasCloseAction) closeAction = recordAction("close");
        // The actions for yes and no are given in all cases, so that a wrong choice would show up
        // in the result.
        messageBox->ShowPopup("Text", "Title", "Yes", test.noText, test.showsCloseButton, recordAction("yes"), recordAction("no"), closeAction);
        WaitForMessageBoxAnimation();

        test.close(*messageBox);
        // The box has already been answered and is sliding out. A second answer must neither
        // replace the first one nor add its action.
        messageBox->OnClick_Yes(); // too late
        EXPECT_TRUE(messageBox->isActive());
        EXPECT_EQ(action, "");
        WaitForMessageBoxAnimation();
        EXPECT_FALSE(messageBox->isActive());
        EXPECT_EQ(action, test.action);
    }
}

// Messages are queued in the order of the calls, except for one that is requested by the action of
// the message that has just closed.
TEST_F(ScreensTest, MessagesWaitUntilTheOpenOneIsAnswered) {
    std::vector<std::string> actions; // the names of the actions that have run
    const auto recordAction = [&](const char* name) { return [&actions, name] { actions.push_back(name); }; };
    // Is itself used as an action, so the second message is requested while the box is changing
    // from the first message to the next.
    const auto showSecondMessage = [&] { messageBox->ShowPopup("Second", "", "Ok", "", false, recordAction("second: ok")); };
    messageBox->ShowPopup("First", "Title", "Ok", "", false, showSecondMessage);
    messageBox->ShowPopup("Third", "", "Ok", "No", false, recordAction("third: ok"), recordAction("third: no"));
    EXPECT_EQ(MessageText(), "First");
    // The title was given as "Title"; the box shows it in capitals.
    EXPECT_EQ(TextOf("MessageBox/Box/Panel/Title/Text"), "TITLE");

    // The action of the first message shows the second message, which comes before those that are waiting.
    messageBox->OnClick_Yes();
    // Requested while the first message slides out, so before the second one. It still has to wait
    // behind "Third".
    messageBox->ShowPopup("Fourth", "", "Ok", "", false, recordAction("fourth: ok"));
    WaitForMessageBoxAnimation();
    EXPECT_EQ(MessageText(), "Second");
    EXPECT_FALSE(root->Find("MessageBox/Box/Panel/Title")->IsActive());

    messageBox->OnClick_Yes();
    WaitForMessageBoxAnimation();
    EXPECT_EQ(MessageText(), "Third");

    messageBox->OnClick_No();
    WaitForMessageBoxAnimation();
    EXPECT_EQ(MessageText(), "Fourth");

    // All messages can be dismissed without running their actions.
    messageBox->ShowPopup("Fifth", "", "Ok", "", false, recordAction("fifth: ok"));
    // Drops the open message and the waiting one. Neither "fourth" nor "fifth" may therefore be in
    // the list at the end.
    messageBox->DismissAll();
    WaitForMessageBoxAnimation();
    EXPECT_FALSE(messageBox->isActive());
    EXPECT_EQ(actions, (std::vector<std::string>{"second: ok", "third: no"}));
}

// When a race starts to load, all animations stop.
TEST_F(ScreensTest, MessagesAppearEvenIfTheAnimationsOfTheBoxAreStopped) {
    // The box must not depend on its animations reaching their end. Otherwise, a stopped animation
    // would block later messages for good.
    messageBox->ShowPopup("First", "", "Ok");
    messageBox->OnClick_Yes();
    Tweens::StopAll(); // while the box slides out
    messageBox->ShowPopup("Second", "", "Ok");
    // No frame has passed since the request, so the box must have noticed by itself that its
    // slide-out no longer runs.
    EXPECT_EQ(MessageText(), "Second");

    // Two frames are 0.04 s of the 0.4 s, so the panel is stopped far from its final position. The
    // next request must put it in place.
    Step(2);
    Tweens::StopAll(); // while the box slides in
    messageBox->ShowPopup("Third", "", "Ok");
    EXPECT_EQ(Find<UiRect>("MessageBox/Box/Panel").AnchoredPosition().y, 0) << "the player must be able to reach the buttons";
}

// Adds what a countdown in the message box needs: a timer, an open screen and a message whose
// button would quit the game.
class MaintenanceMessageTest : public ScreensTest {
public:
    static constexpr bool inDays = true, inSeconds = false; // units of the remaining time
    // Tells whether the original action of the message has run. It must not run when the button
    // has become one for restarting.
    bool hasQuit = false;

    // The base must come first, because it sets the pointers that are used here.
    void SetUp() override {
        ScreensTest::SetUp();
        World::CreateObject("Timers").Add<EventTimer>();
        screens->ShowScreen(ScreenName::MainMenu);
        messageBox->ShowPopup("Closed", "Maintenance", "Quit", "", false, [&] { hasQuit = true; });
    }
    // Uses frames of 0.1 s, so that a second takes 10 frames instead of 50.
    void Wait(int seconds) { Step(seconds * 10, 0.1f); }
};

TEST_F(MaintenanceMessageTest, DaysAreShownAsTheyAre) {
    messageBox->UpdateTimerMessage_Maintenance(inDays, 3);
    // The remaining time is put on a line of its own below the text of the message.
    EXPECT_EQ(MessageText(), "Closed\nENDS IN 3 DAYS");
}

TEST_F(MaintenanceMessageTest, CountdownShowsHoursAndEndsWithItsMessage) {
    constexpr int day = 86400, hour = 3600, minute = 60; // s
    // The sum is 90125 s, which is 25 h, 2 min and 5 s. Hours are not carried over into days.
    messageBox->UpdateTimerMessage_Maintenance(inSeconds, day + hour + 2 * minute + 5);
    // The last digit of the seconds is left out, because the countdown may already have moved on
    // from 5.
    EXPECT_TRUE(MessageText().starts_with("Closed\nENDS IN 25h:02m:0")) << MessageText();

    // If the countdown survived its message, it would write the remaining time into the next one.
    messageBox->DismissAll();
    messageBox->ShowPopup("Another", "", "Ok");
    Wait(3); // long enough for the countdown to change the message
    EXPECT_EQ(MessageText(), "Another") << "the countdown must have ended with its message";
}

TEST_F(MaintenanceMessageTest, PlayerCanRestartTheGameWhenTheMaintenanceIsOver) {
    messageBox->UpdateTimerMessage_Maintenance(inSeconds, 2);
    Wait(4);
    EXPECT_EQ(MessageText(), "Maintenance is over, Restart and enjoy your game.");
    // The caption "Quit" has moved from the Yes button to the No button, which makes room for the
    // restart.
    EXPECT_EQ(TextOf("MessageBox/Box/Panel/Buttons/No/Caption"), "Quit");
    EXPECT_EQ(TextOf("MessageBox/Box/Panel/Buttons/Yes/Caption"), "RESTART");

    // The restart destroys the old manager. A Ref becomes empty then, whereas the plain pointer
    // would still look valid.
    const Ref<ScreensManager> oldScreens(screens);
    messageBox->OnClick_Yes();
    // Three things must hold: the old manager is gone, a new one exists, and it shows its loading
    // screen. The instance is tested before it is used, since there may be none for a while.
    const auto hasRestarted = [&] { return !oldScreens && ScreensManager::instance && ScreensManager::instance->isLoadingOpened; };
    EXPECT_TRUE(StepUntil(hasRestarted));
    EXPECT_FALSE(hasQuit);
}

// The last argument of ShowPopup decides whether the back key may close the box.
TEST_F(ScreensTest, BackKeyClosesTheMessageBoxUnlessItMustBeAnswered) {
    constexpr bool mustBeAnswered = true;
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Inbox);
    messageBox->ShowPopup("Text", "", "Ok", "", false, {}, {}, {}, mustBeAnswered);
    PressBackKey();
    WaitForMessageBoxAnimation();
    EXPECT_TRUE(messageBox->isActive());

    // A message that must be answered can still be dismissed by the game itself.
    messageBox->DismissAll();
    messageBox->ShowPopup("Text", "", "Ok");
    PressBackKey();
    WaitForMessageBoxAnimation();
    EXPECT_FALSE(messageBox->isActive());
    EXPECT_EQ(screens->currentScreen, ScreenName::Inbox) << "the back key must only close the message box";
}

TEST_F(ScreensTest, BackKeyOnlyClosesALoadingScreenIfItsRequestCanBeCancelled) {
    constexpr bool isMiniLoading = true;
    screens->ShowScreen(ScreenName::MainMenu);
    screens->ShowScreen(ScreenName::Inbox);
    screens->ShowLoading(isMiniLoading);
    PressBackKey();
    // There is no request that could be cancelled, so the key is swallowed and doesn't reach the
    // popup below the overlay.
    EXPECT_EQ(screens->currentScreen, ScreenName::Inbox);

    // Takes the place of a request to a server. With 60 s, it can't end by itself during the test,
    // so it only stops if it is cancelled.
    const RoutineHandle request = CallAfterRealTime(60, [] {});
    screens->SetCancellableRequest(request);
    PressBackKey();
    // One key press does three things: it cancels the request, removes the overlay and returns to
    // the previous screen.
    EXPECT_EQ(screens->currentScreen, ScreenName::MainMenu);
    EXPECT_FALSE(request.IsRunning());
    EXPECT_FALSE(screens->isLoadingOpened);
}

TEST_F(ScreensTest, LoadingOverlaysAreShownAboveAllScreens) {
    screens->ShowLoading(false, "Validating");
    screens->ShowLoading(true);
    // Both overlays are open, and the small one is reported.
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), miniOverlay);
    // The last child is drawn on top. The full overlay keeps this place although the small one was
    // opened after it.
    EXPECT_EQ(screens->screensHolder->Children().back()->name, "LoadingScreen");
    EXPECT_EQ(TextOf("Screens/LoadingScreen/Status"), "Validating...");

    // A single call closes both overlays; the calls of ShowLoading aren't counted.
    screens->HideLoading();
    EXPECT_EQ(screens->GetMiniOrFullLoadingShowing(), noOverlay);
    EXPECT_FALSE(screens->isLoadingOpened);

    screens->ShowLoading(false);
    // Without a text of its own, the overlay must return to the normal one and not keep
    // "Validating" from the last time.
    EXPECT_EQ(TextOf("Screens/LoadingScreen/Status"), "Loading...");
}

TEST_F(ScreensTest, LoadingOverlaysAreAnimated) {
    screens->ShowLoading(false);
    screens->ShowLoading(true);
    const auto alphaOf = [&](const std::string& path) { return Find<Picture>(path).GetAlpha(); };
    const auto expectSecondSegmentOfTheBarToLightUp = [&] {
        EXPECT_EQ(alphaOf("Screens/LoadingScreen/Bar/Segment1/Light"), 1);
        // At 0.46 s, the second segment has been lit for 0.16 s, and 0.16 / 0.3 is 0.53. One frame
        // changes the value by about 0.07, so the tolerance allows for a difference of one frame.
        EXPECT_NEAR(alphaOf("Screens/LoadingScreen/Bar/Segment2/Light"), 0.53f, 0.08f); // lit for 0.16 of 0.3 s
        EXPECT_EQ(alphaOf("Screens/LoadingScreen/Bar/Segment3/Light"), 0);
    };
    Step(23); // 0.46 s; each segment of the bar takes 0.3 s to light up
    expectSecondSegmentOfTheBarToLightUp();
    EXPECT_GT(alphaOf("Screens/MiniLoadingScreen/Plate/Dot1"), 0.5f);
    EXPECT_EQ(alphaOf("Screens/MiniLoadingScreen/Plate/Dot0"), 0);

    // 150 frames are exactly 3 s, so the bar must be at the same point of its next round.
    Step(150); // the animation of the bar repeats after 3 s
    expectSecondSegmentOfTheBarToLightUp();
}

// Short waits shouldn't make the overlay flash up. It is open from the start, but it stays
// transparent at first.
TEST_F(ScreensTest, SmallLoadingOverlayOnlyAppearsInLongWaits) {
    const auto alpha = [&] { return Find<UiGroup>("Screens/MiniLoadingScreen").GetAlpha(); };
    screens->ShowLoading(true);
    Step(10); // 0.2 s
    EXPECT_EQ(alpha(), 0);
    // Now 25 frames or 0.5 s have passed since the overlay was opened.
    Step(15);
    EXPECT_EQ(alpha(), 1);

    // The overlay is closed and opened without a frame in between, as when one request follows
    // another. It then skips the delay.
    screens->HideLoading();
    screens->ShowLoading(true);
    Step();
    EXPECT_EQ(alpha(), 1) << "it must not flicker between two waits";

    screens->HideLoading();
    // After a pause of 0.2 s, the next wait counts as a new one and has the delay again.
    Step(10);
    screens->ShowLoading(true);
    Step();
    EXPECT_EQ(alpha(), 0) << "it must start again after a pause";
}

} // namespace zento

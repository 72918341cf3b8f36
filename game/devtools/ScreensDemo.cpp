/*
 * Registers a start action that waits two seconds, hides the loading overlay and shows the main
 * menu, so nothing appears until that action is called. The button operations either show a
 * message at once or start ShowLoading, which covers a pause with the overlay and then calls the
 * action it was given. DemoMenu is independent of this and only answers the back action with a
 * question about leaving.
 */
#include "engine/app/App.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"

namespace zento {

// Controls the menu in scenes/screens_demo.json. The buttons show how screens, loading overlays and message boxes work, without a server.
class ScreensDemo : public Component {
public:
    void Created() override {
        // The action tests its Ref when it is called, not when it is stored, so a call after this
        // component has gone does nothing.
        StartupOverride::startAction = [demo = Ref<ScreensDemo>(this)] {
            if (demo) demo->StartRoutine(demo->OpenMenu());
        };
    }
    void Destroyed() override { StartupOverride::startAction = nullptr; }

    // ---- called by the buttons ----
    void SaveProgress() {
        const auto showResult = [] { PopupManager::instance->ShowPopup("Your progress is saved.", "Synchronised", "Great"); };
        StartRoutine(ShowLoading(1.5f, LoadingSize::Small, "", showResult));
    }
    void FindRace() {
        const auto showResult = [this] { ShowMatchNotFound(); };
        // A failed search can repeat without end: the result box calls FindRace again on "Yes",
        // which starts a new three-second overlay and then the same box.
        StartRoutine(ShowLoading(3, LoadingSize::FullScreen, "Finding opponents", showResult));
    }
    void EnterCup() {
        constexpr bool hasCloseButton = false;
        const auto confirm = [] { PopupManager::instance->ShowPopup("You are in! The cup starts when all places are taken.", "", "Ok"); };
        // Only "Enter" has an action here. Choosing "Later" leaves the player where they were, and
        // no ZC is deducted in either case.
        PopupManager::instance->ShowPopup("The cup costs 500 ZC to enter.", "Enter the cup", "Enter", "Later", hasCloseButton, confirm);
    }
    void CollectReward() {
        ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
        PopupManager::instance->ShowPopup("1000 ZC are yours.", "Day 3", "Thanks");
    }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("Sync", &ScreensDemo::SaveProgress, this).Operation("Race", &ScreensDemo::FindRace, this);
        fields.Operation("Enter", &ScreensDemo::EnterCup, this).Operation("Collect", &ScreensDemo::CollectReward, this);
    }

private:
    enum class LoadingSize { Small, FullScreen };

    Routine OpenMenu() {
        co_await RealSeconds(2);
        ScreensManager::instance->HideLoading();
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    }
    // Shows the loading overlay for some seconds, and then calls `onDone`.
    Routine ShowLoading(float seconds, LoadingSize size, std::string text, Action onDone) {
        ScreensManager::instance->ShowLoading(size == LoadingSize::Small, text);
        // The routine goes on after its caller has returned, so text and onDone are taken by
        // value. References to the caller's local variables would no longer be valid here.
        co_await RealSeconds(seconds);
        ScreensManager::instance->HideLoading();
        // Runs after the overlay is hidden, because onDone may open a message box or start another
        // loading pause.
        onDone();
    }
    void ShowMatchNotFound() {
        constexpr bool hasCloseButton = true;
        const auto tryAgain = [this] { FindRace(); };
        PopupManager::instance->ShowPopup("Nobody is on the track right now. Do you want to try again?", "Match not found", "Yes", "No", hasCloseButton,
                                          tryAgain);
    }
};
static const RegisterComponent<ScreensDemo> screensDemo("ScreensDemo");

// The main menu of scenes/screens_demo.json.
class DemoMenu : public Screen_Base {
public:
    void DeviceBack() override {
        constexpr bool hasCloseButton = false;
        const Action stay; // nothing to do
        const Action quit = [] { App::Quit(); };
        const Action closeBox = [] {}; // without this action, closing the box would quit the game
        PopupManager::instance->ShowPopup("Do you want to leave the game?", "Quit", "Stay", "Quit", hasCloseButton, stay, quit, closeBox);
    }
};
static const RegisterComponent<DemoMenu> demoMenu("DemoMenu");

} // namespace zento

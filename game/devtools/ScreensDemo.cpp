#include "engine/app/App.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"

namespace zento {

// Stands in for the menu's services in scenes/screens_demo.json: what its buttons do.
class ScreensDemo : public Component {
public:
    void Created() override {
        StartupOverride::startAction = [demo = Ref<ScreensDemo>(this)] {
            if (demo) demo->StartRoutine(demo->LoadMenu());
        };
    }
    void Destroyed() override { StartupOverride::startAction = nullptr; }

    Routine LoadMenu() {
        co_await RealSeconds(2);
        ScreensManager::instance->HideLoading();
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    }
    Routine LoadFor(float seconds, bool isMini, std::string text, Action then) {
        ScreensManager::instance->ShowLoading(isMini, text);
        co_await RealSeconds(seconds);
        ScreensManager::instance->HideLoading();
        then();
    }

    void Sync() {
        StartRoutine(LoadFor(1.5f, true, "", [] { PopupManager::instance->ShowPopup("Your progress is saved.", "Synchronised", "Great"); }));
    }
    void Race() {
        StartRoutine(LoadFor(3, false, "Finding opponents", [this] {
            PopupManager::instance->ShowPopup("Nobody is on the track right now. Do you want to try again?", "Match not found", "Yes", "No", true,
                                              [this] { Race(); });
        }));
    }
    void Enter() {
        PopupManager::instance->ShowPopup("The cup costs 500 ZC to enter.", "Enter the cup", "Enter", "Later", false,
                                          [] { PopupManager::instance->ShowPopup("You are in! The cup starts when all places are taken.", "", "Ok"); });
    }
    void Collect() {
        ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
        PopupManager::instance->ShowPopup("1000 ZC are yours.", "Day 3", "Thanks");
    }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("Sync", &ScreensDemo::Sync, this).Operation("Race", &ScreensDemo::Race, this);
        fields.Operation("Enter", &ScreensDemo::Enter, this).Operation("Collect", &ScreensDemo::Collect, this);
    }
};
static const RegisterComponent<ScreensDemo> screensDemo("ScreensDemo");

class DemoMenu : public Screen_Base {
public:
    void DeviceBack() override {
        PopupManager::instance->ShowPopup(
            "Do you want to leave the game?", "Quit", "Stay", "Quit", false, {}, [] { App::Quit(); }, [] {});
    }
};
static const RegisterComponent<DemoMenu> demoMenu("DemoMenu");

} // namespace zento

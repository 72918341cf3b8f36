#pragma once
#include "engine/device/Device.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/online/rest/NetworkManager.h"
#include "tests/support/Backend.h"
#include "tests/support/Screens.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The given screens above an empty menu. The player is logged in to the real backend as a guest.
class EconomyWorld : public TestWorld {
public:
    explicit EconomyWorld(std::vector<std::string> screenTemplates) : screenTemplates(std::move(screenTemplates)) {}

    Backend backend;
    GameDataManager* data = nullptr;
    SceneObject* screens = nullptr; // parent of all screens

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartupOverride::startAction = [] {};
        World::CreateObject("Game").Add<GameManager>();
        data = &World::CreateObject("Data").Add<GameDataManager>();
        World::CreateObject("Timer").Add<EventTimer>();
        World::CreateObject("Content").Add<AddressableManager>();
        World::CreateObject("Network").Add<NetworkManager>();
        screenTemplates.push_back(emptyMenu);
        screens = MakeScreens(screenTemplates);
        Step();
        ScreensManager::instance->HideLoading();
        NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", backend.Url(), "/friends");
        Content::Start(backend.Url() + "/content/catalog.json");
        const Value reply = Post("/api/play_as_guest", {{"device_id", Device::Info().id}});
        data->playerData->UpdatePlayerDetails("", reply["token"].ToText(), reply["gid"].ToText());
        data->profileDetails = std::make_shared<ProfileDetails>();
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    }
    void TearDown() override {
        StartupOverride::startAction = nullptr;
        Content::Reset();
    }

    Value Post(const std::string& path, const HttpFields& form) {
        const HttpCall call = Http::Send({.url = backend.Url() + path, .form = form, .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }

    SceneObject* Find(const std::string& path) const { return screens->Find(path); }

    // These functions run frames until something has happened. They return false if it takes too long. With a larger `frameLength`, the game's time
    // runs faster. This shortens animations.
    static constexpr float fastFrameLength = 0.05f; // s
    static bool StepUntilScreenIs(ScreenName screen, float frameLength = 0.002f) {
        return StepUntil([&] { return ScreensManager::instance->currentScreen == screen; }, 20, frameLength);
    }
    static bool StepUntilMessageBoxOpens(float frameLength = 0.002f) {
        return StepUntil([] { return PopupManager::instance->isActive(); }, 30, frameLength);
    }
    // Waits for the message that a request has failed, and presses its retry button.
    bool RetryAfterError() {
        if (!StepUntilMessageBoxOpens()) return false;
        Step(40); // the message box slides in
        PopupManager::instance->OnClick_Yes();
        return true;
    }

private:
    std::vector<std::string> screenTemplates; // as for MakeScreens
};

} // namespace zento

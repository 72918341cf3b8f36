/*
 * Provides the shared fixture for tests of screens that talk to a backend. SetUp creates the
 * managers and the screens, points the network and the content at the test's own backend, signs in
 * as a guest and ends in the main menu. Tests then change the account or the backend's answers,
 * open a screen and step the world until the effect shows.
 */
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

// A guest on the real backend, in an empty menu from which these screens open.
class EconomyTest : public TestWorld {
public:
    // Only stores the names. SetUp adds the empty menu and builds the screens, so a derived class
    // lists just the screens that it needs.
    explicit EconomyTest(std::vector<std::string> templates) : templates(std::move(templates)) {}

    Backend backend;
    GameDataManager* data = nullptr;
    SceneObject* screens = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        // Set before GameManager exists, so that an action that does nothing is in place from its
        // first step on. It is static, so TearDown has to clear it for the next test.
        StartupOverride::startAction = [] {};
        World::CreateObject("Game").Add<GameManager>();
        data = &World::CreateObject("Data").Add<GameDataManager>();
        World::CreateObject("Timer").Add<EventTimer>();
        World::CreateObject("Content").Add<AddressableManager>();
        World::CreateObject("Network").Add<NetworkManager>();
        templates.push_back(emptyMenu);
        screens = MakeScreens(templates);
        Step();
        ScreensManager::instance->HideLoading();
        NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", backend.Url(), "/friends");
        Content::Start(backend.Url() + "/content/catalog.json");
        const Value reply = Post("/api/play_as_guest", {{"device_id", Device::Info().id}});
        // The guest's token and gid come from the backend's reply, so the sign-in must precede
        // everything that a screen requests for this player.
        data->playerData->UpdatePlayerDetails("", reply["token"].ToText(), reply["gid"].ToText());
        data->profileDetails = std::make_shared<ProfileDetails>();
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    }
    void TearDown() override {
        StartupOverride::startAction = nullptr;
        Content::Reset();
    }

    // Sends directly, without NetworkManager, and steps the world until the reply is there. Tests
    // can therefore prepare the account without involving the code under test.
    Value Post(const std::string& place, const HttpFields& form) {
        const HttpCall call = Http::Send({.url = backend.Url() + place, .form = form, .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
    // Of an error, when the box is there.
    bool PressRetry() {
        PopupManager& box = *PopupManager::instance;
        if (!StepUntil([&] { return box.isActive(); }, 30)) return false;
        Step(40);
        box.OnClick_Yes();
        return true;
    }

private:
    std::vector<std::string> templates; // of the screens
};

} // namespace zento

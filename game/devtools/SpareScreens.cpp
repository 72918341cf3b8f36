/*
 * Runs a chain of requests when the start action is called: get the remote config, apply it, log
 * in as a guest, store the guest's details and open the main menu. Each step is started by the
 * callback of the step before, so the order holds without any waiting code. Once the menu is open,
 * the Open operation can show a screen by its name.
 */
#include "game/core/GameDataManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/online/records/LoginRecords.h"
#include "game/online/rest/NetworkManager.h"
#include "game/online/startup/RemoteConfig.h"

namespace zento {

// Logs in as a guest, and then opens screens that can't be reached from anywhere in the game.
class SpareScreens : public Component {
public:
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("Open", &SpareScreens::Open, this);
    }
    void Created() override {
        StartupOverride::startAction = WhileAlive(this, [this] { LoadRemoteConfig(); });
    }
    void Destroyed() override { StartupOverride::startAction = nullptr; }

    void Open(ScreenName screen) { ScreensManager::instance->ShowScreen(screen); }

private:
    void LoadRemoteConfig() {
        NetworkManager& network = *NetworkManager::instance;
        const auto retry = [this] { LoadRemoteConfig(); };
        const auto applyConfig = [this](const ResponseData* config) { ApplyRemoteConfig(*config); };
        // Registered before the request is sent, so that a time-out of this request already finds
        // the retry action. A retry starts again from the config, not from the login.
        network.RegisterTimeOutErrorCallbacks(this, retry, nullptr);
        network.GetRemoteConfigData(WhileAlive(this, applyConfig));
    }
    void ApplyRemoteConfig(const ResponseData& config) {
        const auto onApplied = [this] { LogInAsGuest(); };
        RemoteConfig::Apply(config, WhileAlive(this, onApplied));
    }
    void LogInAsGuest() {
        const auto onReply = [this](const ResponseData* reply) { OpenMenuAsGuest(*reply); };
        NetworkManager::instance->GetApiData_BeforeLogin("play_as_guest", {}, WhileAlive(this, onReply));
    }
    void OpenMenuAsGuest(const ResponseData& reply) {
        OTPVerifiedData guest;
        ReadRecord(reply.jObject, guest, "play_as_guest");
        auto& playerData = *GameDataManager::instance->playerData;
        playerData.guestUser = true;
        // The guest flag, token and id are stored before the menu opens, so the menu finds them in
        // the player data.
        playerData.UpdatePlayerDetails("", guest.token, guest.gid);
        ScreensManager::instance->HideLoading();
        Open(ScreenName::MainMenu);
    }
};
static const RegisterComponent<SpareScreens> spareScreens("SpareScreens");

} // namespace zento

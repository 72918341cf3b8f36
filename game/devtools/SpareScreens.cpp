#include "game/core/GameDataManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/online/records/LoginRecords.h"
#include "game/online/rest/NetworkManager.h"
#include "game/online/startup/RemoteConfig.h"

namespace zento {

// Opens screens to which nothing in the game leads. They show what the device's guest has.
class SpareScreens : public Component {
public:
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("Open", &SpareScreens::Open, this);
    }
    void Created() override {
        StartupOverride::startAction = WhileAlive(this, [this] { LogIn(); });
    }
    void Destroyed() override { StartupOverride::startAction = nullptr; }

    void Open(ScreenName screen) { ScreensManager::instance->ShowScreen(screen); }

private:
    void LogIn() {
        NetworkManager& network = *NetworkManager::instance;
        network.RegisterTimeOutErrorCallbacks(
            this, [this] { LogIn(); }, nullptr);
        network.GetRemoteConfigData(
            WhileAlive(this, [this](const ResponseData* config) { RemoteConfig::Apply(*config, WhileAlive(this, [this] { PlayAsGuest(); })); }));
    }
    void PlayAsGuest() {
        NetworkManager::instance->GetApiData_BeforeLogin("play_as_guest", {}, WhileAlive(this, [this](const ResponseData* reply) {
                                                             OTPVerifiedData guest;
                                                             ReadRecord(reply->jObject, guest, "play_as_guest");
                                                             GameDataManager::instance->playerData->guestUser = true;
                                                             GameDataManager::instance->playerData->UpdatePlayerDetails("", guest.token, guest.gid);
                                                             ScreensManager::instance->HideLoading();
                                                             Open(ScreenName::MainMenu);
                                                         }));
    }
};
static const RegisterComponent<SpareScreens> spareScreens("SpareScreens");

} // namespace zento

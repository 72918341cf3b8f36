#include "game/online/account/EndAccount.h"

#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/notifications/PushNotificationController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/CarMaker.h"

namespace zento {

static void SwitchSoundsOn() {
    if (AudioManager* audio = AudioManager::Instance())
        for (const auto group : {AudioComponentSettingType::Sfx, AudioComponentSettingType::Bgm}) audio->SetVolumeIsOn(group, true);
}

static void EndRecords(GameDataManager& data, bool isLoggedOut) {
    if (data.gameData) { // the next dashboard fetches the settings again
        StaticApiDataVersion versions = data.gameData->staticApiData;
        versions.settingsVersion = -1;
        data.gameData->SaveStaticVersion(versions);
    }
    data.DeleteStoryData();
    if (isLoggedOut) data.ClearAllData();
    data.profileDetails = nullptr;
    data.showOnBoarding.clear();
    data.selectedCarMaker = nullptr;
    data.selectedCarDetails = nullptr;
    data._loanOrFreeCarDetails = nullptr;
    data.CachedCarDetailsDump.clear();
    data.powerupsSelected.clear();
    data.upComingTournamentScreen.reset();
    data._alertsData = {};
    data.mainMenuRewardsData = {};
}

static void EndRaceAndFriends(MySocketManager& server) {
    server.CloseSocketConnection();
    server.raceDetails = {};
    server.screenStatus = MultiplayerScreenStatus::None;
}

static void EndChoicesAndNews(GameManager& game, bool isLoggedOut) {
    if (isLoggedOut) game.DismissAllNotifications(); // their server tells them once, and its line outlives a restart
    if (isLoggedOut) game.appLaunchCount = game.winCount = 0;
    game.currentSessionAttempts = 0;
    game.showFreeCoins = true;
    game.trackIDOverride = game.trackSlotOverride = 0;
    game.singlePlayerMode = int(SinglePlayerMode::Training); // the story's map would open by itself
}

// Where a message or a link would still lead. One that came before anybody played is for who logs in now.
static void EndWays() {
    ScreensManager::deepLinkScreen = {};
    PushNotificationController::gameModeFromMessage.reset();
    GameManager::_gameMode = GameMode::QUICKRACE;
    if (GameManager* game = GameManager::instance) game->dynamicReferrals.clear();
}

void EndAccount(bool isLoggedOut) {
    GameDataManager* data = GameDataManager::instance;
    const bool hasPlayed = data && (data->profileDetails || data->IsLoginSuccess); // a restart ends the one, a deletion the other
    if (isLoggedOut && hasPlayed) EndWays();
    if (NetworkManager* network = NetworkManager::instance) network->IgnorePendingReplies();
    if (data) EndRecords(*data, isLoggedOut);
    if (MySocketManager* server = MySocketManager::instance) EndRaceAndFriends(*server);
    if (EventTimer* timer = EventTimer::instance)
        for (const EnumName& countdown : NamesOf(TimerEventType())) timer->RemoveEvent(countdown.name);
    if (GameManager* game = GameManager::instance) EndChoicesAndNews(*game, isLoggedOut);
    if (AdsManager* ads = AdsManager::instance) ads->ResetForNextPlayer();
    if (isLoggedOut) SwitchSoundsOn();
}

} // namespace zento

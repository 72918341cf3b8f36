#include "game/online/account/EndAccount.h"

#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/notifications/PushNotificationController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/AdsManager.h"
#include "game/vehicle/appearance/CarMaker.h"

namespace zento {

static void SwitchSoundsOn() {
    AudioManager* audio = AudioManager::Instance();
    if (!audio) return;
    audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, true);
    audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, true);
}

static void ClearPlayerData(GameDataManager& data, bool isLoggedOut) {
    if (data.gameData) {
        // With an invalid version, the settings are fetched from the backend again.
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
    data.powerupsSelected.reset();
    data.upComingTournamentScreen.reset();
    data._alertsData = {};
    data.mainMenuRewardsData = {};
}

static void DisconnectFromRaceServer(MySocketManager& raceServer) {
    raceServer.CloseSocketConnection();
    raceServer.raceDetails = {};
    raceServer.screenStatus = MultiplayerScreenStatus::None;
}

static void StopAllCountdowns(EventTimer& timer) {
    for (const EnumName& countdown : NamesOf(TimerEventType())) timer.RemoveEvent(countdown.name);
}

static void ResetGameState(GameManager& game, bool isLoggedOut) {
    if (isLoggedOut) {
        // If the same player continues, keep the notifications: the server sends each of them only once.
        game.DismissAllNotifications();
        game.appLaunchCount = 0;
        game.winCount = 0;
    }
    game.currentSessionAttempts = 0;
    game.showFreeCoins = true;
    game.trackIDOverride = 0;
    game.trackSlotOverride = 0;
    game.singlePlayerMode = int(SinglePlayerMode::Training); // With story mode, the main menu would open the story map at once.
}

// Forgets the screens that a link or push message would still open.
static void ClearPendingLinks() {
    ScreensManager::deepLinkScreen = {};
    PushNotificationController::gameModeFromMessage.reset();
    GameManager::_gameMode = GameMode::QUICKRACE;
    if (GameManager* game = GameManager::instance) game->dynamicReferrals.clear();
}

void EndAccountSession(bool isLoggedOut) {
    GameDataManager* data = GameDataManager::instance;
    // If nobody has played yet, a link that opened the game is meant for the player who logs in next. Both values have to be checked: an
    // earlier restart clears the profile, and the deletion of an account clears `IsLoginSuccess`.
    const bool hasAnyonePlayed = data && (data->profileDetails || data->IsLoginSuccess);
    if (isLoggedOut && hasAnyonePlayed) ClearPendingLinks();

    if (NetworkManager* network = NetworkManager::instance) network->IgnorePendingReplies();
    if (data) ClearPlayerData(*data, isLoggedOut);
    if (MySocketManager* raceServer = MySocketManager::instance) DisconnectFromRaceServer(*raceServer);
    if (EventTimer* timer = EventTimer::instance) StopAllCountdowns(*timer);
    if (GameManager* game = GameManager::instance) ResetGameState(*game, isLoggedOut);
    if (AdsManager* ads = AdsManager::instance) ads->ResetForNextPlayer();
    if (isLoggedOut) SwitchSoundsOn();
}

} // namespace zento

#include "engine/time/Time.h"
#include "engine/time/Tween.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/ui/LoadingScreen.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/economy/ADPosterManager.h"
#include "game/multiplayer/MatchMakingScreen.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/WaitingForResultScreen.h"
#include "game/vehicle/CarMaker.h"

#include <algorithm>

// From the registration to the start of the race. The messages (see `RaceServerEvents`) come in this order:
//
//   rg -> mt... -> mf -> sp of each racer -> the scene and its cars are loaded -> cl -> si -> countdown -> ic
namespace zento {

static MatchMakingScreen* WaitingRoom() { return FindScreen<MatchMakingScreen>(ScreenName::MatchMakingScreen); }

static void ShowProgress(const std::string& text) {
    if (auto* loading = FindScreen<LoadingScreen>(ScreenName::LoadingScreen)) loading->updateCustomTxt(text);
}

static void RemoveLandingCar() {
    if (const auto maker = std::exchange(GameDataManager::instance->selectedCarMaker, nullptr)) maker->RemoveCar();
}

// ---- matchmaking ----

void MySocketManager::OnRegister(const std::string& id, const MMData& data, int scoreInterval, const SocketReply& reply) {
    ForgetEndOfRace();
    screenStatus = MultiplayerScreenStatus::Matching;
    reply(GameConfigSO::Instance().appVersionCode, int(GameManager::instance->PlatFormCode));
    Player_Id = id;
    extraScoreSendTime = scoreInterval;
    maxPlayers = activePlayers = data.c;
    if (std::exchange(isRegistered, true)) { // again after a lost connection, possibly in another room
        if (WaitingRoom()) WaitingRoom()->StartCountdown(data.t);
        return;
    }
    TriggerEvent("Register", data, true);
    ChangeHeadersForNetworkReconnection();
}

void MySocketManager::CheckAndShowMatchMakingScreen() {
    const bool isPrivate = GameManager::_gameMode == GameMode::PRIVATERACE;
    if (isPrivate && isPrivateRaceHost && roomId.empty()) return; // `OnPrivateRoom` shows the screen when the room's code has arrived
    RemoveTimers({TimerEventType::MultiplayerErrorTime});
    HideLoading();
    ScreensManager::instance->ShowScreen(ScreenName::MatchMakingScreen); // hides the screen first if it is still open
    if (isPrivate && WaitingRoom()) WaitingRoom()->UpdatePrivateRaceRoomId(roomId, isPrivateRaceHost);
}

void MySocketManager::OnMatching(const MMData& data) {
    LoggerUtils::Log(&object, {"matching :: ", data.c});
    TriggerEvent("PlayersJoined", data, false);
}

void MySocketManager::OnPrivateRoom(const std::string& room) {
    roomId = room;
    LoggerUtils::Log(&object, {"PRIVATE RACE HOST :: ", room});
    if (isRegistered) CheckAndShowMatchMakingScreen();
}

void MySocketManager::OnPrivateHostChanged(const MMData& data, const std::string& playerId) {
    if (playerId != Player_Id) return;
    if (!std::exchange(isPrivateRaceHost, true)) private_betAmount = private_betCurrency = ""; // the old host's bet isn't for this player's own rooms
    if (!WaitingRoom()) return;
    WaitingRoom()->OnPlayersJoin(data);
    WaitingRoom()->UpdatePrivateRaceHost(true);
}

void MySocketManager::OnMatchFound(const std::string& room, const std::string& baseMap, const std::string& track, int laps, const std::string& name) {
    LoggerUtils::Log(&object, {"_roomId == ", room, baseMap, track, laps, name});
    screenStatus = MultiplayerScreenStatus::WaitingForMatchFoundAck;
    roomId = room;
    SetTrack(baseMap, track, laps, name, -1);
    EndMatching();
    constexpr float showTime = 2; // seconds in which the screen shows that a match was found
    DelayAction(_matchFoundDelay, showTime, [this] { ReplyToMatchFound(); });
    LogMatchMaking("found_room");
}

// `track`: "2_1" is track 2 in slot 1. `beachPropsSlot`: if negative, the props stay as they are.
void MySocketManager::SetTrack(const std::string& baseMap, const std::string& track, int laps, const std::string& name, int beachPropsSlot) {
    GameManager& game = *GameManager::instance;
    const size_t gap = track.find('_');
    game.base_map = baseMap;
    game.isNightMap = baseMap.find("NIGHT") != std::string::npos;
    game.map_name = baseMap.substr(0, baseMap.find('_'));
    game.trackID = Value(track.substr(0, gap)).ToInt();
    game.trackSlot = gap == std::string::npos ? 1 : Value(track.substr(gap + 1)).ToInt(1);
    game.totalLap = laps;
    if (beachPropsSlot >= 0) game.beachPropsSlotID = beachPropsSlot;
    mapName = name;
}

void MySocketManager::EndMatching() {
    if (_socket) _socket->Off(EVENT_REGISTER);
    TriggerEvent("MatchFound", 1, true);
    RemoveMatchingEvent();
}

void MySocketManager::ReplyToMatchFound() {
    if (isDisconnected != 0 || screenStatus != MultiplayerScreenStatus::WaitingForMatchFoundAck) return LoggerUtils::Log(&object, {"Match-found NOT Emitted"});
    LoggerUtils::Log(&object, {"Match-found Emit"});
    SendVolatile(EVENT_MATCHFOUND, {roomId}, [this](const MatchFoundData& data) {
        LoggerUtils::Log(&object, {"Match-found acknowledgement :: ", data.jo});
        if (data.bp_id >= 0) GameManager::instance->beachPropsSlotID = data.bp_id;
        if (screenStatus != MultiplayerScreenStatus::WaitingForMatchFoundAck) return;
        screenStatus = MultiplayerScreenStatus::WaitingToGetSpawnData;
        CheckAndLoadGameScene();
    });
}

// ---- refusals ----

void MySocketManager::OnRoomExpired(const std::string& message) {
    LoggerUtils::Log(&object, {"roomExpired"});
    LeaveMatchMaking();
    ShowMessageBox(message, "ALERT", "OK");
}

void MySocketManager::OnClosedByServer(const std::string& message) {
    if (GameManager::_gameStatus != GameStatus::None) {
        if (screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene) closeConnectionWhenSceneLoading = message;
        else EndRaceWithMessage(message, "ALERT!", "OK");
        return;
    }
    LeaveMatchMaking();
    ShowMessageBox(message, "ALERT!", "OK");
}

void MySocketManager::OnServerError(const RaceServerError& error) {
    if (error.message.empty()) return;
    LoggerUtils::Log(&object, {"Error :: ", error.message});
    if (error.message == "carsoldout") return OnCarSoldOut(error.data);
    if (error.message == "Bet") return AskForBet(error.data);
    const bool isLoginOver = error.message == "Authentication";
    if (!isLoginOver && error.message != "Info") return;
    if (GameManager::_gameStatus != GameStatus::None) return OnClosedByServer(error.data); // which also leaves the race
    if (!isLoginOver) NetworkManager::instance->RefreshBalancesInBackground();             // the server may have returned a bet
    LeaveMatchMaking();
    const auto logInAgain = [] { ScreensManager::instance->RelaunchAPI(false, false); };
    ShowMessageBox(error.data, "ALERT", "OK", isLoginOver ? Action(logInAgain) : Action());
}

void MySocketManager::OnCarSoldOut(const std::string& data) {
    LeaveMatchMaking();
    LoggerUtils::Log(&object, {"CAR SOLD OUT"});
    RemoveLandingCar();
    std::vector<std::string> fields = Split(data); // message, car id, car type
    fields.resize(3);
    unit_id = fields[1];
    car_type = uint8_t(Value(fields[2]).ToInt());
    if (unit_id != "E") return;
    const auto relaunch = [] { ScreensManager::instance->RelaunchAPI(false, true); };
    const auto quit = [] { GameManager::instance->QuitApplication(); };
    const auto backToMenu = [] { GameDataManager::instance->CarSoldOutBackClick(); };
    if (PopupManager* box = PopupManager::instance) box->ShowPopup(fields[0], "CAR SOLD OUT", "RELAUNCH", "QUIT", false, relaunch, quit, backToMenu);
}

// Asks whether the player agrees to the bet ("100 ZC") of a friend's room. Only then do they join it.
void MySocketManager::AskForBet(const std::string& bet) {
    const std::string room = roomId;
    CloseSocketConnection();
    HideLoading();
    const auto join = [this, room, bet] {
        roomId = room;
        Set_PrivateRace_HostVariables(bet, 0, true);
        StartMultiplayerRace(false);
    };
    ShowMessageBox("Every racer in this room bets " + bet + ". The winner takes it all. Do you want to join?", "PRIVATE RACE", "YES", join, "NO",
                   LeaveMatchMakingScreen);
}

// ---- the racers ----

void MySocketManager::OnSpawn(const std::string& json, int active) {
    activePlayers = active;
    if (const Value record = ParseJson(json).value; record.IsObject()) {
        PlayersData player;
        ReadRecord(record, player, "sp");
        AddOpponentDataToList(std::move(player));
    }
    CheckAndLoadGameScene();
}

void MySocketManager::AddOpponentDataToList(PlayersData player) {
    player.isActive = true;
    if (player.i_p == 1) {
        LoggerUtils::Log(&object, {"MY CAR DATA"});
        player_JoinOrder = player.jo;
        pic_url = player.pic_url;
        canShowQuitRaceButton = !player.ch_quit;
        GameDataManager::instance->numberOfRaces = player.car.races_held;
        GameDataManager::instance->carGameplayData = player.car.attr;
    }
    const int joinOrder = player.jo;
    _playersData[joinOrder] = std::move(player);
}

// ---- the scene ----

void MySocketManager::CheckAndLoadGameScene() {
    const bool isOwnCarKnown = std::any_of(_playersData.begin(), _playersData.end(), [](const auto& player) { return player.second.i_p == 1; });
    const bool isLoading = screenStatus >= MultiplayerScreenStatus::WaitingToLoadTheGameScene;
    if (isOwnCarKnown && !isLoading && int(_playersData.size()) >= activePlayers) LoadGameScene();
}

void MySocketManager::LoadGameScene() {
    modeBefore.reset();
    screenStatus = MultiplayerScreenStatus::WaitingToLoadTheGameScene;
    GameManager::_gameStatus = GameStatus::AssetsDownloading;
    trackDownloadedPercent = 0;
    RemoveLandingCar();
    GameDataManager& data = *GameDataManager::instance;
    if (data.selectedCarDetails && data.selectedCarDetails->unit_id != unit_id) data.UpdateCarDetails(std::string(data.CachedCarDetailsDump));
    _pingDummyRoutine.Stop();
    _pingDummyRoutine = StartRoutine(TellDownloadProgress());
    GameManager::instance->SetGameModePresets();
    Tweens::StopAll();
    ScreensManager::instance->ShowLoading(false);
    ShowProgress("Loading Track"); // a track that is already on the device reports no progress
    if (ADPosterManager* posters = ADPosterManager::instance) posters->ReleaseLandingScreenPoster();
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameIntroSounds();
    ManageScenes::LoadScene_Addressables(Scenes::Game_Play, GameManager::instance->base_map, WhileAlive(this, [this](Scene&) { OnGameSceneLoaded(); }),
                                         WhileAlive(this, [this](const std::string& message) { OnGameSceneFailed(message); }),
                                         WhileAlive(this, [this](int64_t totalBytes, int64_t, float percent) {
                                             trackDownloadedPercent = int(percent * 100);
                                             ShowProgress(totalBytes != 0 ? "Downloading Track (" + std::to_string(trackDownloadedPercent) + "%)"
                                                                          : "Loading Track");
                                         }));
}

Routine MySocketManager::TellDownloadProgress() {
    constexpr float interval = 2; // seconds
    while (true) {
        SendVolatile(EVENT_TRACK_DOWNLOADING, {trackDownloadedPercent}, [](int) {});
        co_await RealSeconds(interval);
    }
}

void MySocketManager::OnGameSceneLoaded() {
    _pingDummyRoutine.Stop();
    if (const std::string message = std::exchange(closeConnectionWhenSceneLoading, {}); !message.empty()) return EndRaceWithMessage(message, "ALERT", "OK");
    if (whenSceneLoaded) return CallOnce(whenSceneLoaded);
    if (_playersData.empty()) return ExitMultiplayer(); // the connection was closed in the meantime
    const bool canHaveFreeSeats = GameManager::_gameMode == GameMode::PRIVATERACE;
    if (canHaveFreeSeats) maxPlayers = _playersData.rbegin()->first + 1;
    ShowProgress("Opponents Ready: (0/" + std::to_string(maxPlayers) + ")");
    LoggerUtils::Log(&object, {"Scene Loaded"});
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->SpawnAllPlayers(_playersData);
}

void MySocketManager::OnGameSceneFailed(const std::string& message) {
    LogError("The race's track could not be loaded: ", message);
    ManageScenes::SetDummyCurrentScene(Scenes::Skydashrs_X); // the menu scene is still loaded
    GameManager::_gameStatus = GameStatus::None;
    const std::string room = roomId;
    RememberEndOfRace(); // so that the game doesn't offer to continue this race: loading it would fail again
    CloseSocketConnection();
    HideLoading();
    PlayScreenSounds(ScreenName::GameModesSelectionScreen);
    const auto retry = [this, room] {
        if (GameManager::_gameMode == GameMode::PRIVATERACE) roomId = room;
        StartMultiplayerRace(false);
    };
    ShowMessageBox("The race could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", retry, "BACK",
                   [this] { ExitMultiplayer(); });
}

// ---- the start ----

void MySocketManager::EmitAfterAllPlayersCarsLoaded() {
    if (GameManager::_gameStatus == GameStatus::Result) return; // the race has ended in the meantime
    screenStatus = MultiplayerScreenStatus::WaitingToLoadCarsAcknowledgement;
    LoggerUtils::Log(&object, {"EmitAfterAllPlayersCarsLoaded"});
    SendVolatile(EVENT_CARSLOADED, {true}, To(&MySocketManager::OnCarsLoadedAcknowledged));
    ListenRaceEndEvents();
}

void MySocketManager::OnCarsLoadedAcknowledged(const std::string& json) {
    CarsLoadedAckData data;
    ReadRecord(ParseJson(json).value, data, "cl");
    if (screenStatus == MultiplayerScreenStatus::WaitingToLoadCarsAcknowledgement) screenStatus = MultiplayerScreenStatus::WaitingToStartIntro;

    if (data.tfd && SpawnVehicles::instance) SpawnVehicles::instance->SpawnVehicles_Multiplayer(data.tfd->td, data.tfd->pos);
    MissionsTrackingScript::instance = std::make_shared<MissionsTrackingScript>();
    if (data.md.empty()) MissionsTrackingScript::instance->ClearCachedMissionsData();
    else MissionsTrackingScript::instance->CacheCurrentRaceMissionsList(std::move(data.md));
    if (!data.ach.empty()) {
        AchievementsTrackingScript::MeasuresByAchievement wanted;
        for (const auto& [id, measures] : data.ach)
            for (const auto& [type, measure] : measures) wanted[id][AchievementsTrackingType(type)] = measure;
        AchievementsTrackingScript::instance = std::make_shared<AchievementsTrackingScript>();
        AchievementsTrackingScript::instance->CacheCurrentRaceMissionsList(std::move(wanted));
    }
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (players && data.p_sync) players->EnablePowerUps(*data.p_sync);
    GameDataManager::instance->userSelectedPowerups = {};
    if (data.spu) GameDataManager::instance->AssignSelectedPowerups(*data.spu);
    if (players && data.wp) players->InitWeaponData(*data.wp);
    if (players && data.hl) players->InitHealthData(*data.hl);
}

void MySocketManager::OnShowIntro(int maxTime, float introTime, int startedBefore) {
    LoggerUtils::Log(&object, {"SHOW INTRO :: ", maxTime, introTime, startedBefore});
    maxRaceTime = raceTime = maxTime;
    screenStatus = MultiplayerScreenStatus::Intro;
    raceStartTimeApprox = float(Time::RealNow()) + introTime - float(startedBefore);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->ShowIntroAnim(raceStartTimeApprox);

    static const std::map<GameMode, const char*> modes{
        {GameMode::PRIVATERACE, "private"}, {GameMode::TOURNAMENTS, "tournament"}, {GameMode::QUICKRACE, "quickrace"}};
    const auto mode = modes.find(GameManager::_gameMode);
    if (mode == modes.end()) return;
    GameManager::instance->FirebaseLogEvent("zen_gameplay", mode->second, "start_event_id_" + std::to_string(eventId()));
    GameManager::instance->FirebaseLogEvent("zen_gameplay", mode->second, "car_id_" + unit_id);
}

void MySocketManager::EmitToServerAfterIntroComplete() {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    // A player who has missed the intro has less time, since the race ends for everybody at once.
    if (players && players->skippedIntroMultiplayer) raceTime -= int(float(Time::RealNow()) - raceStartTimeApprox);
    LoggerUtils::Log(&object, {"EmitToServerAfterIntroComplete", raceTime});
    Send(EVENT_INTRO_COMPLETE, {true});
    screenStatus = MultiplayerScreenStatus::InRace;
    if (players) players->AllPlayersReadyFromServer();
}

void MySocketManager::CacheRaceStartedTime() {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    // The time of a player who has missed the intro counts from the others' start. `raceTime` has only whole seconds, which is not exact enough for that.
    const bool isLate = players && players->skippedIntroMultiplayer;
    raceStartedTime = isLate ? raceStartTimeApprox : Time::RealNow() - maxRaceTime + raceTime;
}

void MySocketManager::OnStartRace(int maxTime, int time, const std::vector<int>& lapTimes, const std::optional<StartRaceData>& data) {
    LoggerUtils::Log(&object, {"START RACE :: ", maxTime, time});
    GameManager& game = *GameManager::instance;
    maxRaceTime = maxTime;
    raceTime = time;
    CacheRaceStartedTime();
    game.lapsCompletedTime = lapTimes;
    screenStatus = MultiplayerScreenStatus::InRace;
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (!players) return;
    if (data) {
        CountCompletedPlayers(data->l_c);
        if (!data->p.empty()) players->UpdatePlayerCarPosition(data->p);
        for (const LapData& lap : data->l_c) {
            if (lap.jo == player_JoinOrder) game.currentLap = std::max(lap.l_c, 1);
            LoggerUtils::Log(&object, {"LAP COUNT :: ", lap.jo, lap.l_c});
            players->UpdateLapData(lap);
        }
        game.bodyDamage = data->b_d;
        game.tyreDamage = data->t_d;
        players->UpdateScoresAtReconnection(data->drift, data->airborne, data->near_miss);
    }
    players->AllPlayersReadyFromServer();
}

void MySocketManager::OnRaceTimeReduced(int time) {
    raceTime = time;
    if (GameManager::_gameStatus == GameStatus::WaitingForResult) {
        if (auto* waiting = FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult)) waiting->UpdateRaceTimer();
    } else if (auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) {
        hud->UpdateRaceTimer();
    }
}

} // namespace zento

/*
 * Leads the player from the registration in a room to the start of the race, or back into a race
 * that is already running. `screenStatus` records how far this has come, and several handlers
 * check it because replies can arrive after the state has moved on. The racers' records collect in
 * `_playersData`, and the scene starts to load when the local player and enough others are known.
 * The cars are spawned after the scene has loaded, and the server's acknowledgement of the loaded
 * cars brings the missions, power-ups and other race data. A message that closes the room during
 * loading is stored and handled when the scene is ready.
 */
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
#include "game/multiplayer/MatchMakingScreen.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/result/WaitingForResultScreen.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/world/props/ADPosterManager.h"

#include <algorithm>

// A multiplayer race from the room to the start: phases 2 to 5 of the overview in MySocketManager.h.
namespace zento {

static MatchMakingScreen* FindMatchMakingScreen() { return FindScreen<MatchMakingScreen>(ScreenName::MatchMakingScreen); }

static void ShowLoadingText(const std::string& text) {
    if (auto* loading = FindScreen<LoadingScreen>(ScreenName::LoadingScreen)) loading->updateCustomTxt(text);
}

// Removes the car that the main menu shows.
static void RemoveMenuCar() {
    // The pointer is cleared before the car is removed, so a second call finds nothing and does no
    // harm. Both OnCarSoldOut and LoadGameScene call this function.
    const auto carMaker = std::exchange(GameDataManager::instance->selectedCarMaker, nullptr);
    if (carMaker) carMaker->RemoveCar();
}

// ---- matchmaking ----

void MySocketManager::OnRegistered(const std::string& playerId, const MMData& data, int scoreInterval, const SocketReply& reply) {
    ClearEndedRace();
    screenStatus = MultiplayerScreenStatus::Matching;
    reply(GameConfigSO::Instance().appVersionCode, int(GameManager::instance->PlatFormCode));
    Player_Id = playerId;
    extraScoreSendTime = scoreInterval;
    // Both counts begin with the same value but change separately: OnRacerData updates
    // `activePlayers`, and OnGameSceneLoaded recalculates `maxPlayers` for a private race.
    maxPlayers = data.c;
    activePlayers = data.c;

    // The old value has to be read before the flag is set. Otherwise the first registration would
    // look like a reconnection, and the "Register" event would not be triggered.
    const bool wasRegistered = isRegistered;
    isRegistered = true;
    if (wasRegistered) { // the client has connected again, and may be in another room now
        if (MatchMakingScreen* screen = FindMatchMakingScreen()) screen->StartCountdown(data.t);
        return;
    }
    TriggerEvent("Register", data, true);
    ChangeHeadersForNetworkReconnection();
}

// The host of a private race needs the room ID on this screen, so nothing opens while it is
// missing. Guests and players in other modes do not wait for it.
void MySocketManager::CheckAndShowMatchMakingScreen() {
    const bool isPrivate = GameManager::_gameMode == GameMode::PRIVATERACE;
    const bool isRoomIdMissing = isPrivate && isPrivateRaceHost && roomId.empty();
    if (isRoomIdMissing) return; // OnPrivateRoomCreated calls this function again
    RemoveTimers({TimerEventType::MultiplayerErrorTime});
    HideLoading();
    ScreensManager::instance->ShowScreen(ScreenName::MatchMakingScreen); // hides the screen first if it is still open
    // The screen is looked up after ShowScreen, so that the room ID goes to the screen that is now
    // open.
    MatchMakingScreen* screen = FindMatchMakingScreen();
    if (isPrivate && screen) screen->UpdatePrivateRaceRoomId(roomId, isPrivateRaceHost);
}

void MySocketManager::OnPlayersJoined(const MMData& data) {
    LoggerUtils::Log(&object, {"matching :: ", data.c});
    TriggerEvent("PlayersJoined", data, false);
}

void MySocketManager::OnPrivateRoomCreated(const std::string& room) {
    roomId = room;
    LoggerUtils::Log(&object, {"PRIVATE RACE HOST :: ", room});
    // The room ID can arrive before the registration. It is then just stored, and
    // CheckAndShowMatchMakingScreen finds it when it is called later.
    if (isRegistered) CheckAndShowMatchMakingScreen();
}

// Reacts when this player is the new host and ignores the message for everyone else. If the player
// was the host already, a repeated message leaves their bet as it is.
void MySocketManager::OnPrivateHostChanged(const MMData& data, const std::string& playerId) {
    if (playerId != Player_Id) return;
    const bool wasHost = isPrivateRaceHost;
    isPrivateRaceHost = true;
    if (!wasHost) { // the next room of this player must not have the previous host's bet
        private_betAmount.clear();
        private_betCurrency.clear();
    }
    MatchMakingScreen* screen = FindMatchMakingScreen();
    if (!screen) return;
    screen->OnPlayersJoin(data);
    screen->UpdatePrivateRaceHost(isPrivateRaceHost);
}

void MySocketManager::OnMatchFound(const std::string& room, const std::string& baseMap, const std::string& track, int laps, const std::string& name) {
    LoggerUtils::Log(&object, {"_roomId == ", room, baseMap, track, laps, name});
    // The status is set before the delay starts, because ConfirmMatch checks it when the delay is
    // over.
    screenStatus = MultiplayerScreenStatus::WaitingForMatchFoundAck;
    roomId = room;
    SetTrack(baseMap, track, laps, name);
    EndMatchmaking();
    constexpr float displayTime = 2; // seconds for which the screen shows that a match was found
    ScheduleAction(_matchFoundDelay, displayTime, [this] { ConfirmMatch(); });
    LogMatchMaking("found_room");
}

// `baseMap` is the map and the time of day, for example "CITY_NIGHT". `track` is the track's index and slot: "2_1" is track 2 in slot 1.
void MySocketManager::SetTrack(const std::string& baseMap, const std::string& track, int laps, const std::string& name) {
    GameManager& game = *GameManager::instance;
    game.base_map = baseMap;
    game.isNightMap = baseMap.find("NIGHT") != std::string::npos;
    // "CITY_NIGHT" gives the map name "CITY". Without an underscore, `find` returns `npos` and the
    // whole text becomes the name.
    game.map_name = baseMap.substr(0, baseMap.find('_'));
    const size_t separator = track.find('_');
    // The slot is optional: "2_1" gives track 2 and slot 1, while "5" gives track 5 and also slot
    // 1.
    const bool hasSlot = separator != std::string::npos;
    game.trackID = Value(track.substr(0, separator)).ToInt();
    game.trackSlot = hasSlot ? Value(track.substr(separator + 1)).ToInt(1) : 1;
    game.totalLap = laps;
    mapName = name;
}

// After the match is found, a further register message on this socket no longer reaches its
// handler. The socket may already be gone, hence the check.
void MySocketManager::EndMatchmaking() {
    if (_socket) _socket->Off(EVENT_REGISTER);
    TriggerEvent("MatchFound", 1, true);
    RemoveMatchingEvent();
}

// Runs after the delay of OnMatchFound, in which the connection may have been lost or the
// matchmaking may have ended. Both conditions are therefore checked here, right before sending.
void MySocketManager::ConfirmMatch() {
    const bool isConfirmable = isDisconnected == 0 && screenStatus == MultiplayerScreenStatus::WaitingForMatchFoundAck;
    if (!isConfirmable) {
        LoggerUtils::Log(&object, {"Match-found NOT Emitted"});
        return;
    }
    LoggerUtils::Log(&object, {"Match-found Emit"});
    SendVolatile(EVENT_MATCHFOUND, {roomId}, Bind(&MySocketManager::OnMatchConfirmed));
}

void MySocketManager::OnMatchConfirmed(const MatchFoundData& data) {
    LoggerUtils::Log(&object, {"Match-found acknowledgement :: ", data.jo});
    // A negative ID leaves the current slot unchanged. The slot is stored before the status check,
    // so it is also taken over when the scene has already started to load.
    if (data.bp_id >= 0) GameManager::instance->beachPropsSlotID = data.bp_id;
    // OnRacerData may have started the loading while this reply was on its way. Without this check
    // the status would go back to an earlier state, and CheckAndLoadGameScene would load the scene
    // a second time.
    if (screenStatus != MultiplayerScreenStatus::WaitingForMatchFoundAck) return;
    screenStatus = MultiplayerScreenStatus::WaitingToGetSpawnData;
    CheckAndLoadGameScene();
}

// ---- messages that end the matchmaking ----

void MySocketManager::OnRoomExpired(const std::string& message) {
    LoggerUtils::Log(&object, {"roomExpired"});
    AbortMatchmaking();
    ShowMessageBox(message, "ALERT", "OK");
}

// There are three cases. Before the race, the matchmaking is aborted and the message is shown.
// While the scene loads, the message is stored, and OnGameSceneLoaded ends the race with it.
// Later, the race ends at once.
void MySocketManager::OnClosedByServer(const std::string& message) {
    const bool hasRaceBegun = GameManager::_gameStatus != GameStatus::None; // true from the loading of the race scene on
    if (!hasRaceBegun) {
        AbortMatchmaking();
        ShowMessageBox(message, "ALERT!", "OK");
    } else if (screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene) {
        closeConnectionWhenSceneLoading = message;
    } else {
        EndRaceWithMessage(message, "ALERT!", "OK");
    }
}

// Four messages have an effect: "carsoldout", "Bet", "Authentication" and "Info". Others are
// logged, and an empty one is ignored. Once the race has begun, "Authentication" and "Info" are
// handled like a closed connection. Before that, both abort the matchmaking, and after
// "Authentication" the OK button also starts the login again.
void MySocketManager::OnServerError(const RaceServerError& error) {
    if (error.message.empty()) return;
    LoggerUtils::Log(&object, {"Error :: ", error.message});
    if (error.message == "carsoldout") return OnCarSoldOut(error.data);
    if (error.message == "Bet") return AskToAcceptBet(error.data);
    const bool isLoginOver = error.message == "Authentication";
    const bool isInfo = error.message == "Info";
    if (!isLoginOver && !isInfo) return;

    const bool hasRaceBegun = GameManager::_gameStatus != GameStatus::None;
    if (hasRaceBegun) return OnClosedByServer(error.data);
    if (isInfo) NetworkManager::instance->RefreshBalancesInBackground(); // the server may have returned a bet
    AbortMatchmaking();
    const auto logInAgain = [] { ScreensManager::instance->RelaunchAPI(false, false); };
    ShowMessageBox(error.data, "ALERT", "OK", isLoginOver ? Action(logInAgain) : Action());
}

// `data` has three fields: "message|car ID|car type". If the car ID is "E", the player has to restart the game to get their current cars.
void MySocketManager::OnCarSoldOut(const std::string& data) {
    AbortMatchmaking();
    LoggerUtils::Log(&object, {"CAR SOLD OUT"});
    RemoveMenuCar();
    std::vector<std::string> fields = SplitFields(data);
    // Makes sure that the three indices below exist. Missing fields become empty and additional
    // ones are dropped: "Sold|E" becomes "Sold", "E" and "".
    fields.resize(3);
    const std::string message = fields[0];
    unit_id = fields[1];
    car_type = uint8_t(Value(fields[2]).ToInt());
    const bool mustRestart = unit_id == "E";
    // With a normal car ID, the function ends here, after storing the ID and the type.
    // LoadGameScene later compares this ID with the selected car.
    if (!mustRestart) return;
    const auto relaunch = [] { ScreensManager::instance->RelaunchAPI(false, true); };
    const auto quit = [] { GameManager::instance->QuitApplication(); };
    const auto backToMenu = [] { GameDataManager::instance->CarSoldOutBackClick(); };
    if (PopupManager* box = PopupManager::instance) box->ShowPopup(message, "CAR SOLD OUT", "RELAUNCH", "QUIT", false, relaunch, quit, backToMenu);
}

// The friend's room has a bet, for example "100 ZC". Joins the room again if the player accepts the bet.
void MySocketManager::AskToAcceptBet(const std::string& bet) {
    const std::string room = roomId; // CloseSocketConnection clears `roomId`
    CloseSocketConnection();
    HideLoading();
    // The connection stays closed while the player decides, so accepting starts the whole process
    // again with StartMultiplayerRace. `room` and `bet` are captured by value because this
    // function has returned by then.
    const auto join = [this, room, bet] {
        roomId = room;
        Set_PrivateRace_HostVariables(bet, 0, true);
        StartMultiplayerRace(false);
    };
    ShowMessageBox("Every racer in this room bets " + bet + ". The winner takes it all. Do you want to join?", "PRIVATE RACE", "YES", join, "NO",
                   LeaveMatchMakingScreen);
}

// ---- the racers ----

void MySocketManager::OnRacerData(const std::string& json, int activeCount) {
    // The count is taken over even if `json` contains no record, and the check at the end still
    // runs. If 3 of 4 racers are known and the count falls to 3, the scene starts to load without
    // waiting for the fourth.
    activePlayers = activeCount;
    if (const Value record = ParseJson(json).value; record.IsObject()) {
        PlayersData player;
        ReadRecord(record, player, "sp");
        AddOpponentDataToList(std::move(player));
    }
    CheckAndLoadGameScene();
}

// Also handles the local player, whose record has `i_p` equal to 1 and fills the fields about
// their own car. A second record with the same join order replaces the first, so a repeated
// message does not count as another racer.
void MySocketManager::AddOpponentDataToList(PlayersData player) {
    player.isActive = true;
    const bool isLocal = player.i_p == 1;
    if (isLocal) {
        LoggerUtils::Log(&object, {"MY CAR DATA"});
        player_JoinOrder = player.jo;
        pic_url = player.pic_url;
        canShowQuitRaceButton = !player.ch_quit;
        GameDataManager::instance->numberOfRaces = player.car.races_held;
        GameDataManager::instance->carGameplayData = player.car.attr;
    }
    // The key is copied first, so that nothing has to be read from `player` after it has been
    // moved.
    const int joinOrder = player.jo;
    _playersData[joinOrder] = std::move(player);
}

// ---- loading the race scene ----

void MySocketManager::CheckAndLoadGameScene() {
    // Compares the order of the states, so every state from the loading on must come after the
    // earlier ones in MultiplayerScreenStatus. This check prevents a second loading when more
    // racer data arrives.
    const bool isLoading = screenStatus >= MultiplayerScreenStatus::WaitingToLoadTheGameScene;
    if (isLoading) return;
    const auto isLocal = [](const auto& entry) { return entry.second.i_p == 1; };
    const bool isLocalPlayerKnown = std::any_of(_playersData.begin(), _playersData.end(), isLocal);
    // Uses `>=` because `activePlayers` can fall below the number of records already received when
    // a racer leaves.
    const bool areAllKnown = int(_playersData.size()) >= activePlayers;
    if (isLocalPlayerKnown && areAllKnown) LoadGameScene();
}

void MySocketManager::LoadGameScene() {
    previousGameMode.reset();
    // Both states are set before the loading starts. The first stops CheckAndLoadGameScene from
    // loading again, and the second tells OnClosedByServer and OnServerError that the race has
    // begun.
    screenStatus = MultiplayerScreenStatus::WaitingToLoadTheGameScene;
    GameManager::_gameStatus = GameStatus::AssetsDownloading;
    trackDownloadedPercent = 0;
    RemoveMenuCar();
    GameDataManager& data = *GameDataManager::instance;
    // The race uses the car in `unit_id`. If another car is selected, its details are replaced by
    // the cached ones. The call gets a copy of the dump, so its argument stays valid even if the
    // dump changes meanwhile.
    const bool isOtherCarSelected = data.selectedCarDetails && data.selectedCarDetails->unit_id != unit_id;
    if (isOtherCarSelected) data.UpdateCarDetails(std::string(data.CachedCarDetailsDump));
    // An earlier routine is stopped first, so that two loops do not report progress at the same
    // time.
    _pingDummyRoutine.Stop();
    _pingDummyRoutine = StartRoutine(ReportDownloadProgress());
    GameManager::instance->SetGameModePresets();
    Tweens::StopAll();
    ScreensManager::instance->ShowLoading(false);
    ShowLoadingText("Loading Track"); // a track that is already on the device reports no progress
    if (ADPosterManager* posters = ADPosterManager::instance) posters->ReleaseLandingScreenPoster();
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameIntroSounds();

    // The loading ends after this function has returned. The callbacks use `this`, which is why
    // all three are wrapped in WhileAlive.
    const auto onLoaded = WhileAlive(this, [this](Scene&) { OnGameSceneLoaded(); });
    const auto onFailed = WhileAlive(this, [this](const std::string& message) { OnGameSceneFailed(message); });
    const auto onProgress = WhileAlive(this, [this](int64_t totalBytes, int64_t, float progress) { ShowTrackProgress(totalBytes, progress); });
    ManageScenes::LoadScene_Addressables(Scenes::Game_Play, GameManager::instance->base_map, onLoaded, onFailed, onProgress);
}

// `totalBytes` is the size of the download, or 0 if the track is already on the device. `progress` is between 0 and 1.
void MySocketManager::ShowTrackProgress(int64_t totalBytes, float progress) {
    // The fraction is cut off, so 0.457 is shown as 45% and 100% appears when the progress reaches
    // 1. ReportDownloadProgress sends the same number to the server.
    trackDownloadedPercent = int(progress * 100);
    const bool isDownloading = totalBytes != 0;
    ShowLoadingText(isDownloading ? "Downloading Track (" + std::to_string(trackDownloadedPercent) + "%)" : "Loading Track");
}

// The loop has no end of its own and runs until the routine is stopped, as OnGameSceneLoaded does.
// The first report is sent at once, before the first wait.
Routine MySocketManager::ReportDownloadProgress() {
    constexpr float interval = 2; // seconds
    while (true) {
        SendVolatile(EVENT_TRACK_DOWNLOADING, {trackDownloadedPercent}, [](int) {});
        co_await RealSeconds(interval);
    }
}

void MySocketManager::OnGameSceneLoaded() {
    _pingDummyRoutine.Stop();
    // What happened during the loading is handled before any car is spawned. The stored message is
    // emptied as it is taken, so that it cannot end the next race too.
    if (!closeConnectionWhenSceneLoading.empty()) {
        const std::string message = std::exchange(closeConnectionWhenSceneLoading, {});
        EndRaceWithMessage(message, "ALERT", "OK");
        return;
    }
    if (showRaceEndWhenSceneLoaded) return CallOnce(showRaceEndWhenSceneLoaded);
    // With no racers there is nothing to spawn. Leaving here also protects the code below, since
    // `rbegin()` of an empty map must not be dereferenced.
    const bool wasConnectionClosed = _playersData.empty();
    if (wasConnectionClosed) return ExitMultiplayer();

    const bool canHaveFreeSeats = GameManager::_gameMode == GameMode::PRIVATERACE;
    // In a private race, seats between the racers can be empty. With the join orders 0, 1 and 3,
    // the highest is 3 and `maxPlayers` becomes 4, although there are three racers.
    if (canHaveFreeSeats) {
        const int highestJoinOrder = _playersData.rbegin()->first;
        maxPlayers = highestJoinOrder + 1;
    }
    ShowLoadingText("Opponents Ready: (0/" + std::to_string(maxPlayers) + ")");
    LoggerUtils::Log(&object, {"Scene Loaded"});
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->SpawnAllPlayers(_playersData);
}

void MySocketManager::OnGameSceneFailed(const std::string& message) {
    LogError("The race's track could not be loaded: ", message);
    ManageScenes::SetDummyCurrentScene(Scenes::Skydashrs_X); // the menu scene is still loaded
    // From here on the race counts as not begun, so a message from the server is handled as in
    // matchmaking again.
    GameManager::_gameStatus = GameStatus::None;
    const std::string room = roomId; // CloseSocketConnection clears `roomId`
    StoreEndedRace();                // otherwise the game would offer to continue this race, and loading it would fail again
    CloseSocketConnection();
    HideLoading();
    PlayScreenSounds(ScreenName::GameModesSelectionScreen);
    // A private race goes back to the same room. In the other modes `roomId` is not restored, and
    // the player is matched anew.
    const auto retry = [this, room] {
        if (GameManager::_gameMode == GameMode::PRIVATERACE) roomId = room;
        StartMultiplayerRace(false);
    };
    ShowMessageBox("The race could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", retry, "BACK",
                   [this] { ExitMultiplayer(); });
}

// ---- when the cars are loaded ----

void MySocketManager::EmitAfterAllPlayersCarsLoaded() {
    if (GameManager::_gameStatus == GameStatus::Result) return; // the race has ended in the meantime
    // The status has to be set before sending, because OnCarsLoadedAcknowledged moves on from
    // exactly this state.
    screenStatus = MultiplayerScreenStatus::WaitingToLoadCarsAcknowledgement;
    LoggerUtils::Log(&object, {"EmitAfterAllPlayersCarsLoaded"});
    SendVolatile(EVENT_CARSLOADED, {true}, Bind(&MySocketManager::OnCarsLoadedAcknowledged));
    ListenRaceEndEvents();
}

// A new tracker is created for every race, even for one without missions. In that case the cached
// missions are cleared instead of a list being stored.
static void StartMissions(MissionsTrackingScript::Missions missions) {
    const auto tracker = std::make_shared<MissionsTrackingScript>();
    MissionsTrackingScript::instance = tracker;
    if (missions.empty()) tracker->ClearCachedMissionsData();
    else tracker->CacheCurrentRaceMissionsList(std::move(missions));
}

// `measures` has the values to measure for each achievement, by the achievement's ID.
static void StartAchievements(const std::map<int, std::map<int, int>>& measures) {
    // Unlike the missions, a race without achievements creates no tracker.
    if (measures.empty()) return;
    AchievementsTrackingScript::MeasuresByAchievement typedMeasures;
    // Turns the server's numbers into the enum type that the tracker expects. The entry {7: {2:
    // 50}} becomes the value 50 for achievement 7 and AchievementsTrackingType(2).
    for (const auto& [achievementId, values] : measures)
        for (const auto& [type, value] : values) typedMeasures[achievementId][AchievementsTrackingType(type)] = value;
    AchievementsTrackingScript::instance = std::make_shared<AchievementsTrackingScript>();
    AchievementsTrackingScript::instance->CacheCurrentRaceMissionsList(std::move(typedMeasures));
}

void MySocketManager::OnCarsLoadedAcknowledged(const std::string& json) {
    CarsLoadedAckData data;
    ReadRecord(ParseJson(json).value, data, "cl");
    // The intro or the race may have started before this reply arrived. The status must not go
    // back then, but the data below is still used.
    if (screenStatus == MultiplayerScreenStatus::WaitingToLoadCarsAcknowledgement) screenStatus = MultiplayerScreenStatus::WaitingToStartIntro;

    if (data.tfd && SpawnVehicles::instance) SpawnVehicles::instance->SpawnVehicles_Multiplayer(data.tfd->td, data.tfd->pos);
    StartMissions(std::move(data.md));
    StartAchievements(data.ach);
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (players && data.p_sync) players->EnablePowerUps(*data.p_sync);
    // The selection is cleared first, so that nothing remains from before if the server sends no
    // `spu`.
    GameDataManager::instance->userSelectedPowerups = {};
    if (data.spu) GameDataManager::instance->AssignSelectedPowerups(*data.spu);
    if (players && data.wp) players->InitWeaponData(*data.wp);
    if (players && data.hl) players->InitHealthData(*data.hl);
}

// ---- the start ----

// `secondsUntilStart` counts from the beginning of the intro. `secondsSinceIntroBegan` is 0, unless the player joins in the middle of
// the intro.
void MySocketManager::OnShowIntro(int maxTime, float secondsUntilStart, int secondsSinceIntroBegan) {
    LoggerUtils::Log(&object, {"SHOW INTRO :: ", maxTime, secondsUntilStart, secondsSinceIntroBegan});
    maxRaceTime = maxTime;
    // Everyone begins with the full time. EmitToServerAfterIntroComplete shortens it for a player
    // who missed the intro.
    raceTime = maxTime;
    screenStatus = MultiplayerScreenStatus::Intro;
    // This is the moment of the start on the local clock. At 100, with 8 seconds from the
    // beginning of the intro to the start and 3 of them already over, it is 105.
    raceStartTimeApprox = float(Time::RealNow()) + secondsUntilStart - float(secondsSinceIntroBegan);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->ShowIntroAnim(raceStartTimeApprox);

    static const std::map<GameMode, const char*> modeNames{
        {GameMode::PRIVATERACE, "private"}, {GameMode::TOURNAMENTS, "tournament"}, {GameMode::QUICKRACE, "quickrace"}};
    // Modes that are not in the map are not logged.
    const auto modeName = modeNames.find(GameManager::_gameMode);
    if (modeName == modeNames.end()) return;
    GameManager::instance->FirebaseLogEvent("zen_gameplay", modeName->second, "start_event_id_" + std::to_string(eventId()));
    GameManager::instance->FirebaseLogEvent("zen_gameplay", modeName->second, "car_id_" + unit_id);
}

// Example for a late player: with 120 seconds of race time and a start that was 7.6 seconds ago, 7
// whole seconds are taken off and 113 remain. For the others `raceTime` does not change here.
void MySocketManager::EmitToServerAfterIntroComplete() {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    // The race ends for all players at the same time. A player who came too late for the intro therefore has less time.
    if (players && players->skippedIntroMultiplayer) raceTime -= int(float(Time::RealNow()) - raceStartTimeApprox);
    LoggerUtils::Log(&object, {"EmitToServerAfterIntroComplete", raceTime});
    Send(EVENT_INTRO_COMPLETE, {true});
    screenStatus = MultiplayerScreenStatus::InRace;
    if (players) players->AllPlayersReadyFromServer();
}

void MySocketManager::CacheRaceStartedTime() {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    // If the player came too late for the intro, their time counts from the opponents' start. `raceTime` is too imprecise to calculate it,
    // because it is in whole seconds.
    const bool isLate = players && players->skippedIntroMultiplayer;
    // The time already used is subtracted from now. At 500, with 90 of 120 seconds left, the race
    // began 30 seconds ago, at 470.
    raceStartedTime = isLate ? raceStartTimeApprox : Time::RealNow() - maxRaceTime + raceTime;
}

// The race is already running, because the player was disconnected or needed too long to load. `data` contains what the player had achieved
// in the race before, and how far the opponents are.
void MySocketManager::OnJoinRunningRace(int maxTime, int secondsLeft, const std::vector<int>& lapTimes, const std::optional<StartRaceData>& data) {
    LoggerUtils::Log(&object, {"START RACE :: ", maxTime, secondsLeft});
    maxRaceTime = maxTime;
    // Both times have to be set before CacheRaceStartedTime, which calculates the start from them.
    raceTime = secondsLeft;
    CacheRaceStartedTime();
    GameManager::instance->lapsCompletedTime = lapTimes;
    screenStatus = MultiplayerScreenStatus::InRace;
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (!players) return;
    // The earlier progress is restored before the players are released, so that the race continues
    // from it.
    if (data) RestoreProgress(*data, *players);
    players->AllPlayersReadyFromServer();
}

void MySocketManager::RestoreProgress(const StartRaceData& data, MultiplayerPlayersController& players) {
    GameManager& game = *GameManager::instance;
    UpdateCompletedPlayersCount(data.l_c);
    if (!data.p.empty()) players.UpdatePlayerCarPosition(data.p);
    for (const LapData& lap : data.l_c) {
        // `currentLap` counts from 1. A player who has not completed a lap has 0 here and gets lap
        // 1.
        if (lap.jo == player_JoinOrder) game.currentLap = std::max(lap.l_c, 1);
        LoggerUtils::Log(&object, {"LAP COUNT :: ", lap.jo, lap.l_c});
        players.UpdateLapData(lap);
    }
    game.bodyDamage = data.b_d;
    game.tyreDamage = data.t_d;
    players.UpdateScoresAtReconnection(data.drift, data.airborne, data.near_miss);
}

// The new time is stored first, because the timers are updated without being given a value. Which
// screen is updated depends on whether the player is still driving or already waiting for the
// result. If that screen is not found, the stored time is the only change.
void MySocketManager::OnRaceTimeReduced(int secondsLeft) {
    raceTime = secondsLeft;
    if (GameManager::_gameStatus == GameStatus::WaitingForResult) {
        if (auto* waiting = FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult)) waiting->UpdateRaceTimer();
    } else if (auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) {
        hud->UpdateRaceTimer();
    }
}

} // namespace zento

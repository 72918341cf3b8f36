/*
 * Prepares single-player races by filling GameManager's fields with the track, slot, traffic and
 * opponents, and then preparing the car. For a training race, GetTrainingModeAPI first sends
 * stored results, then requests the race; the accepted reply is kept in
 * tempTrainingModeResponseData and goes to ProceedToTrainingMode. RaceAgain passes the kept reply
 * through the same function, while story races take their setup from level data without a request.
 * Missions wait as JSON text in missionsData until SetMissionsDataOnSceneLoad gives them to the
 * tracker.
 */
#include "engine/data/Log.h"
#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/PendingResults.h"
#include "game/core/TrackList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <set>
#include <sstream>

// The part of GameDataManager that prepares single-player races. The backend describes training races. The levels of the story are defined
// in the game's content.
namespace zento {

// Each track has 3 slots for multiplayer races, followed by 3 slots for single-player races (see GameManager::trackSlot).
constexpr int multiplayerSlotCount = 3;

static void HideLoading() {
    if (ScreensManager* screens = ScreensManager::instance) screens->HideLoading();
}

static bool IsNightMap(const std::string& baseMap) { return baseMap.find("NIGHT") != std::string::npos; }

// ---- results that are not sent yet ----

void GameDataManager::StoreTrainingResult(const std::vector<std::pair<std::string, std::string>>& form) { PendingResults::Store(form); }

// Sends the stored results one after another: each reply starts the next call, until none is left
// and onComplete runs. If a request gets no reply, a silent call still completes, but a call that
// isn't silent ends there without onComplete, so the race that waits for it isn't requested.
void GameDataManager::SendPendingResults(bool isSilent, Action onComplete) {
    const Value result = PendingResults::Next();
    if (result.IsNull() || !NetworkManager::instance) return CallOnce(onComplete);
    // The lambda is mutable because onComplete is moved on into the next call. It holds its own
    // copy of the result, so that the reply removes the entry that was sent.
    auto onReply = [isSilent, result, onComplete = std::move(onComplete)](const ResponseData* reply) mutable {
        if (reply) PendingResults::Remove(result);
        if (reply && instance) instance->SendPendingResults(isSilent, std::move(onComplete));
        else if (isSilent) CallOnce(onComplete);
    };
    const NetworkManager::Options options{.ignoreError = isSilent, .timeOut = 20, .isResentLater = true};
    NetworkManager::instance->GetApiData("trainingmode_result", PendingResults::ToForm(result), std::move(onReply), options);
}

// ---- requesting a training race ----

static void ShowTrainingError(int responseCode, const std::string& message) {
    constexpr int carIsSoldOut = 2;
    PopupManager* popups = PopupManager::instance;
    if (!popups) return;
    if (responseCode != carIsSoldOut) return popups->ShowPopup(message, "INFO", "GOT IT");
    const auto relaunch = [] {
        if (ScreensManager* screens = ScreensManager::instance) screens->RelaunchAPI(false, true);
    };
    const auto quit = [] {
        if (GameManager* game = GameManager::instance) game->QuitApplication();
    };
    const auto returnToMainMenu = [] {
        if (GameDataManager* data = GameDataManager::instance) data->CarSoldOutBackClick();
    };
    popups->ShowPopup(message, "CAR SOLD OUT", "RELAUNCH", "QUIT", false, relaunch, quit, returnToMainMenu);
}

// Ends the loading display first, so that no early return leaves it on the screen. onPrepared runs
// only after a reply with code 1 has been turned into a race.
static void OnTrainingReply(const ResponseData* reply, Action onPrepared) {
    HideLoading();
    GameDataManager* data = GameDataManager::instance;
    if (!reply || !data || reply->jObject.Has("carsoldout")) return;
    constexpr int success = 1;
    const int responseCode = reply->jObject["response_code"].ToInt();
    if (responseCode != success) return ShowTrainingError(responseCode, reply->jObject["msg"].ToText());
    // Keep a copy, because the reply comes as a plain pointer for this callback and RaceAgain
    // needs it after the race.
    data->tempTrainingModeResponseData = std::make_shared<ResponseData>(*reply);
    data->ProceedToTrainingMode(*reply);
    CallOnce(onPrepared);
}

void GameDataManager::GetTrainingModeAPI(Action onComplete) {
    if (!NetworkManager::instance) return HideLoading();
    SendPendingResults(false, [onComplete = std::move(onComplete)] {
        if (instance) instance->HitTrainingModeAPI(onComplete);
    });
}

void GameDataManager::HitTrainingModeAPI(Action onComplete) {
    const auto car = CarToRaceWith();
    if (!NetworkManager::instance || !car) return HideLoading();
    FormFields fields{{"unit_id", car->unit_id}, {"car_type", std::to_string(int(car->tradeable_type))}};
    if (!playerData->_isOnBoardingComplete) fields.emplace_back("ob", "1");
    const auto onReply = [onComplete = std::move(onComplete)](const ResponseData* reply) { OnTrainingReply(reply, onComplete); };
    NetworkManager::instance->GetApiData("get_trainingmode", fields, onReply, {.timeOut = 20});
}

// ---- preparing a training race ----

// A track that the backend has chosen, for example "CITY_NOON_2_1".
struct TrackCode {
    std::string map = "CITY", timeOfDay = "NOON";
    std::string track = "0", slot = "1";
};

// Parts that are missing in the text keep their default values.
static TrackCode ParseTrackCode(const std::string& text) {
    // For example, "DESERT__3" gives the map DESERT and track 3; the empty second part leaves
    // NOON, and the missing fourth part leaves slot 1.
    TrackCode code;
    std::istringstream parts(text);
    for (std::string* field : {&code.map, &code.timeOfDay, &code.track, &code.slot}) {
        // A new string in each round matters: at the end of the text, getline leaves its argument
        // untouched, so a reused string would repeat the previous part.
        std::string part;
        std::getline(parts, part, '_');
        if (!part.empty()) *field = part;
    }
    return code;
}

// Sets up the track that the backend has chosen. If the player has chosen a track or a slot, the player's choice is used once.
static void SetUpTrainingTrack(GameManager& game, const TrackCode& code, const Value& reply) {
    game.map_name = code.map;
    game.trackID = Value(code.track).ToInt();
    game.displayMapName = reply["map_name"].ToText();
    // The override is a position in the whole track list, counted from 1, so that 0 can mean no
    // choice. An override of 3 picks tracks[2]; at() throws if the list is shorter.
    if (game.trackIDOverride != 0) {
        const RaceTrack& chosenTrack = TrackList::Get().tracks.at(size_t(game.trackIDOverride) - 1);
        game.displayMapName = chosenTrack.name;
        game.map_name = chosenTrack.map;
        game.trackID = chosenTrack.number - 1;
    }
    // Even for a track that the player chose, the time of day comes from the backend: DESERT with
    // "CITY_EVENING_2_1" gives "DESERT_EVENING".
    game.base_map = game.map_name + "_" + code.timeOfDay;
    const int slot = game.trackSlotOverride != 0 ? game.trackSlotOverride : Value(code.slot).ToInt();
    // For example, slot 2 becomes 3 + 2 = 5 in the numbering shared with multiplayer.
    game.trackSlot = multiplayerSlotCount + slot;
    game.trackIDOverride = 0;
    game.trackSlotOverride = 0;
    if (reply["traffic_data"].IsList()) ReadRecord(reply["traffic_data"], game.trafficSpawnData, "get_trainingmode");
}

// The first race of a new player always has the same track and the same traffic.
static void SetUpOnboardingTrack(GameManager& game, const TrackCode& code) {
    game.base_map = "CITY_NOON";
    game.map_name = "CITY";
    game.trackID = 0;
    game.trackSlot = multiplayerSlotCount + 1;
    game.trafficSpawnData.clear();
    for (size_t i = 0; i < GameDataManager::onboardingTrafficVehicleID.size(); ++i)
        game.trafficSpawnData.push_back({GameDataManager::onboardingTrafficVehicleID[i], GameDataManager::onboardingTrafficVehicleLane[i]});
    game.displayMapName = "DREAM DOWNTOWN " + code.timeOfDay;
}

void GameDataManager::ProceedToTrainingMode(const ResponseData& response) {
    GameManager* game = GameManager::instance;
    if (!game) return LogError("GameDataManager: a training race needs the game manager.");
    const Value& reply = response.jObject;
    if (selectedCarMaker) selectedCarMaker->RemoveCar();

    game->trainingMode_LapCount = reply["lap_count"].ToInt();
    game->currentSessionNumber = reply["s_id"].ToInt() + 1;
    game->FirebaseLogEvent("zen_gameplay", "singleplayer", "start_session_" + std::to_string(game->currentSessionNumber));
    game->FirebaseLogEvent("zen_gameplay", "singleplayer", "car_id_" + reply["last_selectedcar"].ToText());

    const TrackCode code = ParseTrackCode(reply["map"].ToText());
    if (playerData->_isOnBoardingComplete) SetUpTrainingTrack(*game, code, reply);
    else SetUpOnboardingTrack(*game, code);
    // This reads base_map, so it must come after either track setup.
    game->isNightMap = IsNightMap(game->base_map);
    // Clear the list first, so that opponents of an earlier race can't remain if the reply has no
    // names.
    game->trainingMode_BotNames.clear();
    ReadRecord(reply["names"], game->trainingMode_BotNames, "get_trainingmode");

    PrepareCarForRace();
    numberOfRaces = SelectedCarJson()["races_held"].ToInt();
    // Kept as text until the race's scene is loaded; an empty text stands for a race without
    // missions.
    missionsData = reply["missions"].IsNull() ? "" : WriteJson(reply["missions"]);
}

void GameDataManager::RaceAgain(Action onComplete) {
    if (!tempTrainingModeResponseData) return LogError("GameDataManager: there was no training race that could be driven again.");
    // The player may have chosen the last track, instead of the one in the backend's reply. Choose the last track again.
    GameManager& game = *GameManager::instance;
    // ProceedToTrainingMode replaces the displayed name with the one in the track list, which can
    // differ from the name that the backend sent.
    const std::string lastTrackName = game.displayMapName;
    // FindTrackID gives a position in the track list that starts at 0, but the override starts at
    // 1.
    game.trackIDOverride = game.FindTrackID() + 1;
    // Undoes the offset that the setup adds again: slot 5 gives an override of 2, and 3 + 2 is 5.
    game.trackSlotOverride = game.trackSlot - multiplayerSlotCount;
    ProceedToTrainingMode(*tempTrainingModeResponseData);
    game.displayMapName = lastTrackName;
    CallOnce(onComplete);
}

// ---- story races ----

// Gives the car its full top speed and handling for this race. With a worn car, the goals of some story levels couldn't be reached.
static void RemoveWear(Attr& car) {
    // std::max leaves a value alone that is already above its maximum: 180 of 200 becomes 200, but
    // 210 stays 210.
    car.t_s.phy.cur_t_s = std::max(car.t_s.phy.cur_t_s, car.t_s.phy.max_t_s);
    car.h.phy.cur_n_d_fev = std::max(car.h.phy.cur_n_d_fev, car.h.phy.max_n_d_fev);
}

static void SetUpStoryTrack(GameManager& game, const StoryTrackData& track) {
    static constexpr std::array<const char*, 4> baseMaps{"CITY_NOON", "CITY_EVENING", "DESERT_NOON", "DESERT_EVENING"}; // indexed by StoryMap
    const bool isCity = track.map == StoryMap::CITY_NOON || track.map == StoryMap::CITY_EVENING;
    // Clamping keeps an unknown map number inside the table: 7 becomes 3, the desert in the
    // evening.
    game.base_map = baseMaps[size_t(Clamp(int(track.map), 0, int(baseMaps.size()) - 1))];
    game.isNightMap = IsNightMap(game.base_map);
    game.map_name = isCity ? "CITY" : "DESERT";
    const TrackList& trackList = TrackList::Get();
    const int lastTrackID = trackList.CountOf(game.map_name) - 1;
    // An ID beyond the map's last track falls back to that last track: with 6 tracks, 9 becomes 5.
    game.trackID = Clamp(int(track.trackID), 0, lastTrackID);
    game.displayMapName = trackList.tracks.at(size_t(game.FindTrackID())).name;
    game.trackSlot = multiplayerSlotCount + int(track.slotID);
}

void GameDataManager::StartStoryRace(const StoryModeLevelDetails& level, const std::string& bossName, Action onComplete) {
    GameManager* game = GameManager::instance;
    if (!game) return LogError("GameDataManager: a story race needs the game manager.");
    SetUpStoryTrack(*game, level.trackData);
    constexpr int policeCarCount = 4;
    constexpr TrafficSpawnData policeCar{.i = 21, .l = 1};
    game->trafficSpawnData.assign(policeCarCount, policeCar);
    constexpr int opponentCount = 4;
    // A boss drives alone against the player. Other levels get up to four opponents, fewer if
    // botNames has fewer distinct names.
    game->trainingMode_BotNames = level.isBossLvl ? std::vector<std::string>{bossName} : GetRandomNames(opponentCount, botNames);
    PrepareCarForRace();
    // Do this after the preparation, so that nothing in it can overwrite the restored values.
    if (carGameplayData) RemoveWear(*carGameplayData);
    CallOnce(onComplete);
}

void GameDataManager::RaceAgainStory(Action onComplete) {
    const auto story = StoryObjectiveTracking::instance;
    if (!story) return LogError("GameDataManager: there was no story level that could be driven again.");
    StartStoryRace(story->lvlDetails, story->bossName, std::move(onComplete));
}

// The set drops duplicates, so no two opponents share a name. If count exceeds the distinct names,
// all of them are returned: asking for 4 from A, B, B, C gives 3. A negative count gives an empty
// list.
std::vector<std::string> GameDataManager::GetRandomNames(int count, const std::vector<std::string>& names) {
    const std::set<std::string> distinctNames(names.begin(), names.end());
    std::vector<std::string> randomNames(distinctNames.begin(), distinctNames.end());
    Random::Shuffle(randomNames);
    if (count < int(randomNames.size())) randomNames.resize(size_t(std::max(count, 0)));
    return randomNames;
}

// ---- missions ----

void GameDataManager::SetMissionsDataOnSceneLoad() {
    // Only training races have missions. Story levels have their own goals, and free roam has no result that could be sent to the backend.
    const GameManager* game = GameManager::instance;
    const bool isSinglePlayer = GameManager::_gameMode == GameMode::SINGLERACE;
    if (isSinglePlayer && game && game->singlePlayerMode != int(SinglePlayerMode::Training)) return;

    // Taking the text empties missionsData, so the missions of one reply can't be handed out a
    // second time.
    const std::string json = std::exchange(missionsData, {});
    const bool isRaceRepeated = MissionsTrackingScript::instance != nullptr;
    if (isRaceRepeated) return; // the missions continue
    MissionsTrackingScript::instance = std::make_shared<MissionsTrackingScript>();
    const auto tracker = MissionsTrackingScript::instance;
    MissionsTrackingScript::Missions missions;
    if (!json.empty()) ReadRecord(ParseJson(json).value, missions, "the race's missions");
    tracker->CacheCurrentRaceMissionsList(std::move(missions));
}

} // namespace zento

// The player data manager's part in races without opponents from the network: training, set up by the backend, and the
// levels of the story.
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
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CarMaker.h"

#include <set>

namespace zento {

constexpr int firstTrainingSlot = 3; // in front of it are those of races with opponents

static void HideLoading() {
    if (ScreensManager* screens = ScreensManager::instance) screens->HideLoading();
}

// ---- training ----

void GameDataManager::StoreTrainingResult(const std::vector<std::pair<std::string, std::string>>& form) { PendingResults::Store(form); }

// A silent one goes on also when they have to stay.
void GameDataManager::SendPendingResults(bool isSilent, Action onComplete) {
    const Value next = PendingResults::Next();
    if (next.IsNull() || !NetworkManager::instance) return CallOnce(onComplete);
    NetworkManager::instance->GetApiData("trainingmode_result", PendingResults::ToForm(next),
                                         [isSilent, next, onComplete = std::move(onComplete)](const ResponseData* reply) mutable {
                                             if (reply) PendingResults::Remove(next);
                                             if (reply && instance) instance->SendPendingResults(isSilent, std::move(onComplete));
                                             else if (isSilent) CallOnce(onComplete);
                                         },
                                         {.ignoreError = isSilent, .timeOut = 20, .isResentLater = true});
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
    NetworkManager::instance->GetApiData("get_trainingmode", fields,
                                         [onComplete = std::move(onComplete)](const ResponseData* reply) mutable {
                                             HideLoading();
                                             if (!reply || !instance || reply->jObject.Has("carsoldout")) return;
                                             const int code = reply->jObject["response_code"].ToInt();
                                             if (code != 1) return ShowTrainingError(code, reply->jObject["msg"].ToText());
                                             instance->tempTrainingModeResponseData = std::make_shared<ResponseData>(*reply);
                                             instance->ProceedToTrainingMode(*reply);
                                             CallOnce(onComplete);
                                         },
                                         {.timeOut = 20});
}

void GameDataManager::ShowTrainingError(int responseCode, const std::string& message) {
    constexpr int carIsSoldOut = 2;
    PopupManager* box = PopupManager::instance;
    if (!box) return;
    if (responseCode != carIsSoldOut) return box->ShowPopup(message, "INFO", "GOT IT");
    const auto relaunch = [] {
        if (ScreensManager* screens = ScreensManager::instance) screens->RelaunchAPI(false, true);
    };
    const auto quit = [] {
        if (GameManager* game = GameManager::instance) game->QuitApplication();
    };
    const auto backToMenu = [] {
        if (instance) instance->CarSoldOutBackClick();
    };
    box->ShowPopup(message, "CAR SOLD OUT", "RELAUNCH", "QUIT", false, relaunch, quit, backToMenu);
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

    // "CITY_NOON_2_1": map, time of day, track and slot. What is missing is as in the first race.
    std::array<std::string, 4> place{"CITY", "NOON", "0", "1"};
    std::istringstream text(reply["map"].ToText());
    std::string part;
    for (size_t i = 0; i < place.size() && std::getline(text, part, '_'); ++i)
        if (!part.empty()) place[i] = part;
    const auto& [map, timeOfDay, track, slot] = place;

    if (playerData->_isOnBoardingComplete) {
        game->map_name = map;
        game->trackID = Value(track).ToInt();
        game->displayMapName = reply["map_name"].ToText();
        if (game->trackIDOverride != 0) {
            const RaceTrack& chosen = TrackList::Get().tracks.at(size_t(game->trackIDOverride) - 1);
            game->displayMapName = chosen.name;
            game->map_name = chosen.map;
            game->trackID = chosen.number - 1;
        }
        game->base_map = game->map_name + "_" + timeOfDay;
        game->trackSlot = (game->trackSlotOverride != 0 ? game->trackSlotOverride : Value(slot).ToInt()) + firstTrainingSlot;
        game->trackIDOverride = game->trackSlotOverride = 0;
        if (reply["traffic_data"].IsList()) ReadRecord(reply["traffic_data"], game->trafficSpawnData, "get_trainingmode");
    } else {
        game->base_map = "CITY_NOON";
        game->map_name = "CITY";
        game->trackID = 0;
        game->trackSlot = 1 + firstTrainingSlot;
        game->trafficSpawnData.clear();
        for (size_t i = 0; i < onboardingTrafficVehicleID.size(); ++i)
            game->trafficSpawnData.push_back({onboardingTrafficVehicleID[i], onboardingTrafficVehicleLane[i]});
        game->displayMapName = "DREAM DOWNTOWN " + timeOfDay;
    }
    game->isNightMap = game->base_map.find("NIGHT") != std::string::npos;
    game->trainingMode_BotNames.clear();
    ReadRecord(reply["names"], game->trainingMode_BotNames, "get_trainingmode");
    PrepareCarForRace(true);
    missionsData = reply["missions"].IsNull() ? "" : WriteJson(reply["missions"]);
}

void GameDataManager::RaceAgain(Action onComplete) {
    if (!tempTrainingModeResponseData) return LogError("GameDataManager: there was no training race that could be driven again.");
    // On the same road, which the player may have chosen instead of the reply's.
    GameManager& game = *GameManager::instance;
    const std::string shownName = game.displayMapName;
    game.trackIDOverride = game.FindTrackID() + 1;
    game.trackSlotOverride = game.trackSlot - firstTrainingSlot;
    ProceedToTrainingMode(*tempTrainingModeResponseData);
    game.displayMapName = shownName;
    CallOnce(onComplete);
}

// ---- story ----

// It asks for speeds that a worn car doesn't reach, and doesn't wear the car itself.
static void DriveAsRepaired(Attr& car) {
    car.t_s.phy.cur_t_s = std::max(car.t_s.phy.cur_t_s, car.t_s.phy.max_t_s);
    car.h.phy.cur_n_d_fev = std::max(car.h.phy.cur_n_d_fev, car.h.phy.max_n_d_fev);
}

void GameDataManager::StartStoryRace(const StoryModeLevelDetails& level, const std::string& bossName, Action onComplete) {
    GameManager* game = GameManager::instance;
    if (!game) return LogError("GameDataManager: a story race needs the game manager.");
    static constexpr std::array<const char*, 4> maps{"CITY_NOON", "CITY_EVENING", "DESERT_NOON", "DESERT_EVENING"};
    const StoryTrackData& place = level.trackData;
    const bool isCity = place.map == StoryMap::CITY_NOON || place.map == StoryMap::CITY_EVENING;
    game->base_map = maps[size_t(Clamp(int(place.map), 0, int(maps.size()) - 1))];
    game->isNightMap = game->base_map.find("NIGHT") != std::string::npos;
    game->map_name = isCity ? "CITY" : "DESERT";
    const TrackList& list = TrackList::Get();
    game->trackID = Clamp(int(place.trackID), 0, list.CountOf(game->map_name) - 1); // the desert has one track less
    game->displayMapName = list.tracks.at(size_t(game->FindTrackID())).name;
    game->trackSlot = int(place.slotID) + firstTrainingSlot;
    game->trafficSpawnData.assign(4, {21, 1}); // police cars
    game->trainingMode_BotNames = level.isBossLvl ? std::vector<std::string>{bossName} : GetRandomNames(4, botNames);
    PrepareCarForRace(false);
    if (carGameplayData) DriveAsRepaired(*carGameplayData);
    CallOnce(onComplete);
}

void GameDataManager::RaceAgainStory(Action onComplete) {
    const auto story = StoryObjectiveTracking::instance;
    if (!story) return LogError("GameDataManager: there was no story level that could be driven again.");
    StartStoryRace(story->lvlDetails, story->bossName, std::move(onComplete));
}

std::vector<std::string> GameDataManager::GetRandomNames(int count, const std::vector<std::string>& names) {
    const std::set<std::string> distinct(names.begin(), names.end());
    std::vector<std::string> drawn(distinct.begin(), distinct.end());
    Random::Shuffle(drawn);
    if (count < int(drawn.size())) drawn.resize(size_t(std::max(count, 0)));
    return drawn;
}

// ---- missions ----

void GameDataManager::SetMissionsDataOnSceneLoad() {
    const GameManager* game = GameManager::instance;
    // A story has goals of its own, and free roam no result that would tell the backend what was done.
    if (GameManager::_gameMode == GameMode::SINGLERACE && game && game->singlePlayerMode != int(SinglePlayerMode::Training)) return;
    const std::string text = std::exchange(missionsData, {});
    if (MissionsTrackingScript::instance) return; // the race is driven again, and goes on with them
    const auto tracker = MissionsTrackingScript::instance = std::make_shared<MissionsTrackingScript>();
    MissionsTrackingScript::Missions missions;
    if (!text.empty()) ReadRecord(ParseJson(text).value, missions, "the race's missions");
    tracker->CacheCurrentRaceMissionsList(std::move(missions));
}

} // namespace zento

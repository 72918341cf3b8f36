#include "engine/time/Time.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/WaitingForResultScreen.h"

#include <map>

namespace zento {

// Stands in for cars, race and server in scenes/race_screens_demo.json: drives five cars round the track by themselves
// and shows the screens of a race against others at the moment that a script sets.
class RaceScreensDemo : public Component {
public:
    std::string moment; // see `moments`

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("moment", moment)("car", car)("camera", camera);
    }

    void Created() override {
        ManageScenes::SetDummyCurrentScene(Scenes::Game_Play);
        GameManager& game = *GameManager::instance;
        game.Is_Multiplayer = true;
        game.map_name = "CITY";
        game.base_map = "CITY_EVENING";
        game.trackID = 1;
        game.totalLap = 2;
        game.currentLap = 1;
        game.currentSpeed = 187;
        if (!MySocketManager::instance) MySocketManager::instance = &World::CreateObject("Socket").Add<MySocketManager>();
        MySocketManager& socket = *MySocketManager::instance;
        socket.maxPlayers = socket.activePlayers = int(names.size());
        socket.player_JoinOrder = 2;
        socket.mapName = "Harbour Loop";
        socket.raceDetails.title = "Quick race";
        socket.raceTime = socket.maxRaceTime = 150;
        for (int i = 0; i < int(names.size()); ++i) {
            PlayersData& data = socket._playersData[i];
            data.jo = i;
            data.n = names[size_t(i)];
            data.batch_id = i * 2;
        }
    }

    void Frame() override {
        if (moment != shown) {
            shown = moment;
            const auto found = moments.find(moment);
            if (found != moments.end()) (this->*found->second)();
        }
        if (!hud || hud->checkPoints.empty()) return;
        GameManager& game = *GameManager::instance;
        game.overallTime += Time::Delta();
        for (size_t i = 0; i < cars.size(); ++i) {
            if (!cars[i]) continue;
            way[i] += speeds[i] * Time::Delta();
            PlaceOnTrack(cars[i]->transform, way[i]);
        }
        if (waiting && game._gameStatus == GameStatus::WaitingForResult) waiting->UpdateMethod();
        const Transform& own = cars[2]->transform;
        if (camera && game._gameStatus == GameStatus::Race) camera->transform.SetPose(own.Position() - own.Forward() * 7 + Vector3{0, 2.8f, 0}, own.Rotation());
    }

private:
    void PlaceOnTrack(Transform& place, float metres) const {
        const auto& points = hud->checkPoints;
        const auto at = [&](size_t i) { return points[i % points.size()]->transform.Position(); };
        for (size_t i = 0;; ++i) {
            const Vector3 step = at(i + 1) - at(i);
            const float length = step.Length();
            if (metres <= length) return place.SetPose(at(i) + step * (metres / length), Quaternion::LookRotation(step));
            metres -= length;
        }
    }

    void Begin(GameMode mode) {
        GameManager::_gameMode = mode;
        GameManager::_gameStatus = GameStatus::Race;
        ScreensManager::instance->HideLoading();
        hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer);
        for (int i = 0; i < int(names.size()); ++i) {
            cars[size_t(i)] = i == 0 ? car.Get() : &World::Copy(*car);
            hud->AddPlayer("id-" + std::to_string(i), names[size_t(i)], i, cars[size_t(i)], nullptr);
        }
        ScreensManager::instance->ShowScreen(ScreenName::GameHudMultiplayer);
        hud->InitializeRankingSystem();
        for (int i = 0; i < int(names.size()); ++i) hud->CheckAndUpdateTrackPointIndexAfterUpdatePosition(i, 0);
    }
    void Race() { Begin(GameMode::QUICKRACE); }
    void Elimination() {
        MySocketManager::instance->nextEliminationTime = 125;
        Begin(GameMode::ELIMINATION);
        for (int i = 0; i < int(names.size()); ++i) hud->GetDistanceFromStart(way[size_t(i)], i);
    }
    void Marks() {
        hud->PlayersPingVisualization(0, 400);
        hud->EnableEmoji(3, 1);
        hud->EnableEmoji(0, 4);
        hud->PowerUpsIconDisplayer(1, PowerUpType::Bomb);
        hud->PowerUpsIconDisplayer(2, PowerUpType::Boost);
        hud->UpdateLapData(4, GameManager::_gameMode == GameMode::ELIMINATION ? 25.0f : 12.5f, 2);
        hud->OpponentDisconnected(3, "id-3");
        GameManager::instance->IsGoingInWrongWay = true;
    }
    void Hurry() {
        GameManager::instance->IsGoingInWrongWay = false;
        MySocketManager::instance->raceTime = 30;
        hud->UpdateRaceTimer();
    }
    void Weapon() {
        auto& weapon = World::CreateObject("Weapon").Add<BaseWeaponHandler>();
        weapon.InitHealth(100, 100);
        hud->baseWeaponHandler = &weapon;
        hud->bulletBtn_GO->SetActive(true);
        hud->carHealthBar_GO->SetActive(true);
        hud->SetBulletButtonState();
        weapon.weaponState = WeaponState::MagReloading;
        weapon.weaponProperties.magReloadTime = 4;
        hud->UpdateBulletCounterUI(0, 24, true, 4);
        hud->DamagePlayerHealth(64);
    }

    void Finish() {
        GameManager::_gameStatus = GameStatus::WaitingForResult;
        ScreensManager::instance->HideTopScreen();
        waiting = FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult);
        int rank = 0;
        hud->SetAsPlayerCompletedTheRace(rank);
        hud->TransferDataToPreResultScreenAndShow({});
        RaceCompletedPlayers finish;
        finish.jo = 2;
        finish.c_time = 83.4567f;
        waiting->OnReceiveRaceCompletedEventAcknowledment(std::vector{finish});
    }
    void TimeOut() { ScreensManager::instance->SendMessageToScreen(ScreenName::WaitingForResult, {0}); }
    void Result() {
        GameManager::_gameStatus = GameStatus::Result;
        FinalResultData result;
        const char* places[] = {"1", "2", "3", "4", "-"};
        const int order[] = {2, 0, 1, 4, 3};
        for (int i = 0; i < 5; ++i) {
            ResultEachPlayerData& row = result.result.emplace_back();
            row.jo = order[i];
            row.n = names[size_t(order[i])];
            row.r = places[i];
            row.ft = i == 4 ? -2 : 83.4567f + float(i) * 2.31f;
            row.s = std::to_string(1880 - 240 * i);
            row.dp = 320 - i * 13, row.np = 410 - i * 31, row.ap = 1150 - i * 90;
            row.cl = 3 + i, row.pl = 2, row.l = 12, row.ln = "ROOKIE IV";
            row.batch_id = i;
            row.xp = 900, row.xpp = 300, row.pmixp = 500, row.pmxp = 1000, row.mxp = 2000, row.rr = 1520, row.rrp = 24;
            row.zc = 12450, row.e_zc = 320, row.qp = 860, row.e_qp = 15;
            row.car_l = 7, row.car_min_xp = 20, row.car_max_xp = 40, row.car_c_xp = 31, row.e_car_xp = 2, row.b_rp = 84, row.t_rp = 62;
            row.c_cr = "3/5";
        }
        result.result[0].lr = {{"50 ZC", 0}, {"1 GEM", 1}};
        result.result[0].b_p_cards = {{1, "Falcon"}, {2, "Mistral"}, {3, "Comet"}};
        ScreensManager::instance->SendMessageToScreen(ScreenName::ResultScreen, {result, 7});
        ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
    }

    using Moment = void (RaceScreensDemo::*)();
    static inline const std::map<std::string, Moment> moments{
        {"race", &RaceScreensDemo::Race},       {"elimination", &RaceScreensDemo::Elimination}, {"marks", &RaceScreensDemo::Marks},
        {"hurry", &RaceScreensDemo::Hurry},     {"weapon", &RaceScreensDemo::Weapon},           {"finish", &RaceScreensDemo::Finish},
        {"timeout", &RaceScreensDemo::TimeOut}, {"result", &RaceScreensDemo::Result},
    };
    static inline const std::vector<std::string> names{"Max", "Eva Lightfoot", "Ann", "Bartholomew", "Yuki"};
    std::string shown;
    Ref<SceneObject> car, camera;
    Ref<GameHUD_Multiplayer> hud;
    Ref<WaitingForResultScreen> waiting;
    std::array<Ref<SceneObject>, 5> cars;
    std::array<float, 5> way{30, 24, 18, 12, 6}, speeds{50, 47, 52, 48, 50}; // m, m/s
};
static const RegisterComponent<RaceScreensDemo> raceScreensDemo("RaceScreensDemo");

} // namespace zento

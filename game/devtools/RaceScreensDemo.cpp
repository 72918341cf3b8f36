/*
 * Feeds invented room, race and result data to the real screens and moves the cars along the
 * checkpoints. Created fills the game and socket managers. Frame then runs the action for each new
 * `moment` and, once the HUD has checkpoints, advances the race clock, the cars and the camera.
 * The actions share the HUD and the cars that StartRace sets, so "race" or "elimination" must come
 * before "marks", "hurry", "weapon" and "finish". The game status decides whether the camera
 * follows the car or the waiting screen is updated.
 */
#include "engine/time/Time.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/result/WaitingForResultScreen.h"

#include <map>

namespace zento {

// Shows the screens of a multiplayer race in scenes/race_screens_demo.json, without a server. Five cars drive around the track by themselves.
// A play script chooses what happens by setting `moment`.
class RaceScreensDemo : public Component {
public:
    std::string moment; // a key of `actions`, such as "finish"

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("moment", moment)("car", car)("camera", camera);
    }

    // GameManager::instance must exist by now, because SetUpGame uses it directly. The socket
    // manager is created if there is none.
    void Created() override {
        ManageScenes::SetDummyCurrentScene(Scenes::Game_Play);
        SetUpGame();
        SetUpRoom();
    }

    void Frame() override {
        // An action runs once, when the value changes. To repeat it, a script has to set another
        // value in between, such as an empty one. A value that isn't in `actions` starts nothing.
        if (moment != shownMoment) {
            shownMoment = moment;
            const auto action = actions.find(moment);
            if (action != actions.end()) (this->*action->second)();
        }
        // PlaceOnTrack takes indices modulo the number of checkpoints, so the cars can't move
        // before there are some.
        const bool hasRaceStarted = hud && !hud->checkPoints.empty();
        if (!hasRaceStarted) return;

        GameManager& game = *GameManager::instance;
        game.overallTime += Time::Delta();
        MoveCars();
        // Only needed between FinishRace and ShowResult, which change the status. The cars keep
        // driving in the meantime, since MoveCars doesn't depend on the status.
        if (waitingScreen && game._gameStatus == GameStatus::WaitingForResult) waitingScreen->UpdateMethod();
        if (camera && game._gameStatus == GameStatus::Race) MoveCameraBehindLocalCar();
    }

private:
    // ---- preparation ----

    static void SetUpGame() {
        GameManager& game = *GameManager::instance;
        game.Is_Multiplayer = true;
        game.map_name = "CITY";
        game.base_map = "CITY_EVENING";
        game.trackID = 1;
        game.totalLap = 2;
        game.currentLap = 1;
        game.currentSpeed = 187;
    }

    // Sets the data that the race server would send when the racers meet.
    static void SetUpRoom() {
        // An existing manager is kept and only gets new values, so the scene may bring its own.
        if (!MySocketManager::instance) MySocketManager::instance = &World::CreateObject("Socket").Add<MySocketManager>();
        MySocketManager& socket = *MySocketManager::instance;
        socket.maxPlayers = racerCount;
        socket.activePlayers = racerCount;
        socket.player_JoinOrder = localRacer;
        socket.mapName = "Harbour Loop";
        socket.raceDetails.title = "Quick race";
        socket.raceTime = 150;
        socket.maxRaceTime = 150;
        for (int joinOrder = 0; joinOrder < racerCount; ++joinOrder) {
            PlayersData& racer = socket._playersData[joinOrder];
            racer.jo = joinOrder;
            racer.n = names[size_t(joinOrder)];
            racer.batch_id = joinOrder * 2;
        }
    }

    // ---- driving ----

    void MoveCars() {
        for (size_t i = 0; i < cars.size(); ++i) {
            if (!cars[i]) continue;
            // Multiplying by the frame time keeps the speed the same at any frame rate. The sum
            // isn't reset after a lap.
            distances[i] += speeds[i] * Time::Delta();
            PlaceOnTrack(cars[i]->transform, distances[i]);
        }
    }

    // `distance` is the number of metres from the first checkpoint. It may be longer than a lap.
    void PlaceOnTrack(Transform& carTransform, float distance) const {
        const auto& checkPoints = hud->checkPoints;
        const auto checkPointPosition = [&](size_t index) { return checkPoints[index % checkPoints.size()]->transform.Position(); };
        size_t index = 0;
        Vector3 segment = checkPointPosition(1) - checkPointPosition(0); // from this checkpoint to the next
        // Uses up whole segments until the rest lies within one. With segments of 20 m and 30 m, a
        // distance of 24 leaves 4 m on the second, so the car is at 4/30 of it. After the last
        // checkpoint, the index wraps to the first.
        while (distance > segment.Length()) {
            distance -= segment.Length();
            ++index;
            segment = checkPointPosition(index + 1) - checkPointPosition(index);
        }
        const Vector3 position = checkPointPosition(index) + segment * (distance / segment.Length());
        carTransform.SetPose(position, Quaternion::LookRotation(segment));
    }

    void MoveCameraBehindLocalCar() {
        // StartRace has filled `cars` by now, because only then is the status Race and the HUD
        // set.
        const Transform& localCar = cars[localRacer]->transform;
        // 7 m behind the car and 2.8 m above it. The camera takes the car's rotation, so it looks
        // in the driving direction.
        const Vector3 behindAndAbove = localCar.Position() - localCar.Forward() * 7 + Vector3{0, 2.8f, 0};
        camera->transform.SetPose(behindAndAbove, localCar.Rotation());
    }

    // ---- during the race ----

    void StartRace(GameMode mode) {
        GameManager::_gameMode = mode;
        GameManager::_gameStatus = GameStatus::Race;
        ScreensManager::instance->HideLoading();
        hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer);
        for (int joinOrder = 0; joinOrder < racerCount; ++joinOrder) {
            const size_t i = size_t(joinOrder);
            // The first racer drives the scene's own car, and the others get copies of it. All of
            // them start at the same pose until MoveCars spreads them out.
            cars[i] = joinOrder == 0 ? car.Get() : &World::Copy(*car);
            hud->AddPlayer("id-" + std::to_string(joinOrder), names[i], joinOrder, cars[i], nullptr);
        }
        ScreensManager::instance->ShowScreen(ScreenName::GameHudMultiplayer);
        hud->InitializeRankingSystem();
        for (int joinOrder = 0; joinOrder < racerCount; ++joinOrder) hud->CheckAndUpdateTrackPointIndexAfterUpdatePosition(joinOrder, 0);
    }
    void StartQuickRace() { StartRace(GameMode::QUICKRACE); }
    void StartElimination() {
        // This is 25 less than the `raceTime` from SetUpRoom. ShowRacerMarks uses the same 25 as
        // the finish time in this mode.
        MySocketManager::instance->nextEliminationTime = 125;
        StartRace(GameMode::ELIMINATION);
        // Gives the HUD the starting distances, from 30 m for racer 0 to 6 m for racer 4.
        for (int joinOrder = 0; joinOrder < racerCount; ++joinOrder) hud->GetDistanceFromStart(distances[size_t(joinOrder)], joinOrder);
    }

    // Shows all marks that racers can have: icons for a slow connection, emojis and power-ups, a finish time, and a lost connection. Also shows the
    // warning "wrong way".
    void ShowRacerMarks() {
        hud->PlayersPingVisualization(0, 400);
        hud->EnableEmoji(3, 1);
        hud->EnableEmoji(0, 4);
        hud->PowerUpsIconDisplayer(1, PowerUpType::Bomb);
        hud->PowerUpsIconDisplayer(2, PowerUpType::Boost);
        const float finishTime = GameManager::_gameMode == GameMode::ELIMINATION ? 25.0f : 12.5f;
        hud->UpdateLapData(4, finishTime, 2);
        // The id has to be the one that StartRace passed to AddPlayer for this join order.
        hud->OpponentDisconnected(3, "id-3");
        GameManager::instance->IsGoingInWrongWay = true;
    }

    void ShowLastSeconds() {
        // Takes back the warning from ShowRacerMarks, which would otherwise stay on.
        GameManager::instance->IsGoingInWrongWay = false;
        MySocketManager::instance->raceTime = 30;
        hud->UpdateRaceTimer();
    }

    // Shows the weapon button while the weapon reloads, and the health bar after a hit.
    void ShowWeapon() {
        constexpr float reloadTime = 4; // seconds
        auto& weapon = World::CreateObject("Weapon").Add<BaseWeaponHandler>();
        weapon.InitHealth(100, 100);
        // The HUD gets the weapon before the calls below that update its button and health bar.
        hud->baseWeaponHandler = &weapon;
        hud->bulletBtn_GO->SetActive(true);
        hud->carHealthBar_GO->SetActive(true);
        hud->SetBulletButtonState();
        weapon.weaponState = WeaponState::MagReloading;
        // The weapon and the HUD get the same reload time, so that both agree on when reloading
        // ends.
        weapon.weaponProperties.magReloadTime = reloadTime;
        hud->UpdateBulletCounterUI(0, 24, true, reloadTime);
        hud->DamagePlayerHealth(64);
    }

    // ---- after the race ----

    void FinishRace() {
        // From this status on, Frame updates the waiting screen and leaves the camera where it is.
        GameManager::_gameStatus = GameStatus::WaitingForResult;
        ScreensManager::instance->HideTopScreen();
        waitingScreen = FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult);
        int rank = 0;
        hud->SetAsPlayerCompletedTheRace(rank);
        hud->TransferDataToPreResultScreenAndShow({});
        RaceCompletedPlayers localFinish;
        localFinish.jo = localRacer;
        // The same time as the winner's in MakeResult. The local racer is also first in
        // ShowResult, so both screens tell the same story.
        localFinish.c_time = 83.4567f;
        waitingScreen->OnReceiveRaceCompletedEventAcknowledment(std::vector{localFinish});
    }

    void ShowTimeOut() {
        constexpr int timedOut = 0;
        ScreensManager::instance->SendMessageToScreen(ScreenName::WaitingForResult, {timedOut});
    }

    void ShowResult() {
        GameManager::_gameStatus = GameStatus::Result;
        FinalResultData result;
        // The local racer wins. Racer 3 comes last, which fits the lost connection in
        // ShowRacerMarks.
        const int finishOrder[] = {2, 0, 1, 4, 3}; // join orders; the last racer hasn't finished
        for (int i = 0; i < racerCount; ++i) result.result.push_back(MakeResult(finishOrder[i], i));

        // Taken after the loop, because adding rows can move the elements and leave a reference to
        // an old place.
        ResultEachPlayerData& winner = result.result[0];
        winner.lr = {{"50 ZC", 0}, {"1 GEM", 1}};
        winner.b_p_cards = {{1, "Falcon"}, {2, "Mistral"}, {3, "Comet"}};
        ScreensManager::instance->SendMessageToScreen(ScreenName::ResultScreen, {result, 7});
        ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
    }

    // Invents the result of a racer. `index` is 0 for the winner.
    static ResultEachPlayerData MakeResult(int joinOrder, int index) {
        // With five racers, the indices 0 to 3 have finished and index 4 hasn't.
        const bool hasFinished = index < racerCount - 1;
        ResultEachPlayerData row;
        row.jo = joinOrder;
        row.n = names[size_t(joinOrder)];
        row.batch_id = index;
        row.r = hasFinished ? std::to_string(index + 1) : "-";
        // Each place is 2.31 s slower than the one before: index 1 gets about 85.77 and index 3
        // about 90.39. The last racer gets -2 instead of a time.
        row.ft = hasFinished ? 83.4567f + float(index) * 2.31f : -2;

        // scores
        row.s = std::to_string(1880 - 240 * index);
        // Like the score above, these values fall with each place, so they agree with the
        // finishing order. `dp` goes from 320 down to 268.
        row.dp = 320 - index * 13;
        row.np = 410 - index * 31;
        row.ap = 1150 - index * 90;

        // league and level
        row.cl = 3 + index;
        // From here on, all racers get the same values. Only the fields above differ from row to
        // row.
        row.pl = 2;
        row.ln = "ROOKIE IV";
        row.l = 12;
        row.xp = 900;
        row.xpp = 300;
        row.pmixp = 500;
        row.pmxp = 1000;
        row.mxp = 2000;
        row.rr = 1520;
        row.rrp = 24;

        // money
        row.zc = 12450;
        row.e_zc = 320;
        row.qp = 860;
        row.e_qp = 15;

        // car
        row.car_l = 7;
        row.car_min_xp = 20;
        row.car_max_xp = 40;
        row.car_c_xp = 31;
        row.e_car_xp = 2;
        row.b_rp = 84;
        row.t_rp = 62;
        row.c_cr = "3/5";
        return row;
    }

    using MomentAction = void (RaceScreensDemo::*)();
    // The keys are the values that a script can set as `moment`. A new action needs an entry here,
    // and it must take no parameters.
    static inline const std::map<std::string, MomentAction> actions{
        {"race", &RaceScreensDemo::StartQuickRace},  {"elimination", &RaceScreensDemo::StartElimination},
        {"marks", &RaceScreensDemo::ShowRacerMarks}, {"hurry", &RaceScreensDemo::ShowLastSeconds},
        {"weapon", &RaceScreensDemo::ShowWeapon},    {"finish", &RaceScreensDemo::FinishRace},
        {"timeout", &RaceScreensDemo::ShowTimeOut},  {"result", &RaceScreensDemo::ShowResult},
    };

    // Racers are identified by their join order, from 0.
    static constexpr int racerCount = 5;
    // Also an index into `cars` and `names`, so it must be less than racerCount.
    static constexpr int localRacer = 2;
    // If racerCount grows, this list and the ones for distances and speeds need more entries.
    // Missing ones would be empty names and zeros, and a car with speed 0 stands still.
    static inline const std::array<std::string, racerCount> names{"Max", "Eva Lightfoot", "Ann", "Bartholomew", "Yuki"};

    std::string shownMoment; // last value of `moment`
    Ref<SceneObject> car;    // the first racer's car, and the original of the others
    Ref<SceneObject> camera;
    Ref<GameHUD_Multiplayer> hud;
    Ref<WaitingForResultScreen> waitingScreen;
    // The index is the join order. Empty until StartRace.
    std::array<Ref<SceneObject>, racerCount> cars;
    std::array<float, racerCount> distances{30, 24, 18, 12, 6}; // metres from the first checkpoint
    // The differences make racers overtake each other. Racer 2 starts 6 m behind racer 1 and is 5
    // m/s faster, so it draws level after 1.2 s.
    std::array<float, racerCount> speeds{50, 47, 52, 48, 50};   // m/s
};
static const RegisterComponent<RaceScreensDemo> raceScreensDemo("RaceScreensDemo");

} // namespace zento

#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"
#include "game/core/RaceState.h"
#include "game/multiplayer/RaceRecords.h"

#include <set>

namespace engine {
class Collider;
class SunLight;
} // namespace engine

namespace zento {

class BaseWeaponHandler;
class CarControl;
class CarControlBase;
class CarMaker;
class CarSettings;
class FinishLine;
class GameHUD_Multiplayer;
class Skidmarks;
class SoundEffect;
class TrackpointsManager;
class WaitingForResultScreen;
struct NetworkIdentity;

// Runs a race from the grid to the result, also a single-player race: loads the track and the cars, moves the opponents and ends the race. Each race scene
// has one controller.
//
// Its source files are MultiplayerPlayersController.cpp (the scene, the track, the grid and single-player races) and, for multiplayer races, RaceCars.cpp,
// RaceStart.cpp, OpponentMotion.cpp, RaceRelays.cpp and RaceEnd.cpp.
class MultiplayerPlayersController : public Component {
public:
    static inline Ref<MultiplayerPlayersController> instance;
    // Raised once when the local car is ready. After that, all its listeners are removed.
    static inline Event<SceneObject&> onPlayerCarLoaded;

    Ref<FinishLine> finishLineScript;
    int spectatingPlayersJoinOrder = -1; // join order of the racer whom the camera follows after the finish; -1: the local car
    int singlePlayerRankOnFinish = 1;
    Ref<SceneObject> spawnPoint; // centre of the front row of the grid

    void SpawnPlayerCar();                              // starts a single-player race
    void UpdateSpawnPosition(int jo, SceneObject& car); // puts the car on the grid, in the slot for the join order `jo`
    void AdjustPostProcessVol();
    void OnExitTeleportUpdateTrackPointIndex();
    void UpdateOwnCheckPoint(); // call this when the local car was moved to another place
    void OnRaceStarted();
    void OnRaceComplete();
    void TrainingModeExitScene();
    Ref<SoundEffect> intro; // the sound of the intro

    // ---- multiplayer races: the cars ----
    bool skippedIntroMultiplayer = false; // the client joined too late to show the intro
    bool raceEndedResultShown = false;
    bool isCarInTunnel = false;
    Ref<CarControlBase> spectatingPlayerCarControl;
    Event<int, int> tauntEmojis; // join order of the sender, emoji
    int PlayerJoinOrder() const;
    void SpawnAllPlayers(const std::map<int, PlayersData>& playersData);
    void OnOpponentReconnectedAtCarsLoading(int jo, const PlayersData& player);
    void CheckAndContinueFromCarsLoaded();
    void EnablePowerUps(const PowerUps& powerUps);
    void InitWeaponData(const WeaponProperties& weapon);
    void InitHealthData(const CarHealth& health);
    CarControlBase* thisCarControl(int jo) const;
    SceneObject* GetOpponentTransform(int jo) const; // null: there is no car for this join order
    virtual std::vector<Ref<SceneObject>> CarsStillRacingExcept(int jo) const;
    float OpponentCarSpeed(int jo) const;               // km/h
    static float OpponentCarSpeed(const Collider& car); // the collider's object is named after the racer's join order
    float spectatingPlayersCarSpeed() const;
    void GetOpponentCarsBodyAndTireMats(int jo, std::shared_ptr<const Material>& body, std::shared_ptr<const Material>& tyres) const;
    void DisableNameOnCar(int jo);

    // ---- multiplayer races: the start ----
    void ShowIntroAnim(float raceStartTime); // real time in seconds
    void AllPlayersReadyFromServer();
    void CheckAndInstantiateJet();

    // ---- multiplayer races: while driving ----
    void OnReceivePositionsData(const std::vector<std::string>& fields, const std::vector<float>* distances);
    void UpdatePlayerCarPosition(const std::string& record);
    void checkAndPushUserPositionAfterRaceComplete();
    void checkAndPushUserPositionAfterRaceComplete_Delay();
    void SendDataOnWeaponFire(const std::string& data);
    void EmitDataOnWeaponImpact(const std::string& playerID);
    void OnReceiveWeaponFire(int jo, const std::vector<std::string>& data);
    void OnReceiveWeaponImpact(int jo, float health);
    void ValidataWeaponData(int roundsInMagazine, int ammunitionLeft);
    void ShowCarShieldEffect(int jo, float health);
    void EnableHealthHandlerOnReconnect(int jo, float health, float maxHealth);
    void OpponentImmortalCarFX(int jo, int type, int active);
    void StopOpponentNitrousEffect(int jo);
    void EnableEmojiForOpponents(int jo, int emojiID);
    void EnableEmojiForPlayer();
    void UpdateEmojiCheckPointTransform(int index);
    void OnOpponentCollectedPowerUp(int listIndex, int jo, PowerUpType type, int sid);
    void UpdateLapData(const LapData& data);
    void UpdateLapData(int jo, float rc_t, int l_c);
    void OpponentDisconnected(int jo);

    // ---- multiplayer races: the end, and lost connections ----
    void RaceTimeOut();
    void ShowWaitingFoResultScreen();
    void OnReceiveResultShowEvent();
    void ShowResultScreen(bool fromWaitingForResult);
    void RaceEndedInBetween() { raceEndedResultShown = true; }
    void CheckAndPushPlotDataToServer();
    void CheckAndPushPlaystyleDataToServer();
    void checkAndShowReconnectionPopup();
    void OnUserReconnectInRace();
    void UpdatePlayersResultScreenDisconnectedStatus(bool status);
    void InitializeValuesOnReconnectionWithRaceComplete();
    void UpdateScoresAtReconnection(float drift, float airborne, float nearMiss);
    void CheckAndUpdateInWaitingForResultScreenUI_OnOpponentReconnected(int index, float finishTime);
    void UpdateWaitinfForResultScreenDisconnectedStatus(int index, bool status);
    void AddToWaitingForResultScreenUI(int index);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;
    void ApplicationPaused(bool paused) override;

    MultiplayerPlayersController();
    ~MultiplayerPlayersController() override;

private:
    void OnGraphicsQualityChange();
    void LoadTrackProps(Action onReady);
    void OnTrackPropsLoaded(SceneObject& props);
    void OnCarBuilt(SceneObject& car);
    void GetSpawnDivisionsCount(int maxPlayers);
    void PlaceBots();
    void ShowHud();
    void TellThatTheRaceCannotStart();
    Routine CloseScreen(float delay);

    Ref<SceneObject> rabbitCameraPrefab; // the point that the camera follows, copied onto the car
    Ref<SceneObject> fullRaceTrackProps; // parent of the objects that the race adds to the track
    Ref<SceneObject> finishLine;
    Ref<Skidmarks> skidmarks;
    Ref<SunLight> directionalLight;
    Asset<Template> droneObj;
    Ref<SceneObject> drone; // follows the car in some single-player races

    Ref<TrackpointsManager> trackManager;
    std::shared_ptr<CarMaker> _carMaker_Training;
    Ref<CarControl> _car;
    int totalSpawningDivisions = 1, lastSpawnDivisionCount = 5;

    // ---- the racers ----
    NetworkIdentity* Racer(int jo) const;
    void LoadCar(const Car_Details& car, int jo);
    void OnRacerCarBuilt(int jo, SceneObject& car);
    void OnRacerCarFailed(int jo);
    void SetUpLocalCar(NetworkIdentity& racer);
    void SetUpOpponentCar(NetworkIdentity& racer, int jo, CarSettings& settings);
    void AddNamePlate(NetworkIdentity& racer, int jo, Vector3 place);
    void LetPass(SceneObject& car, const NetworkIdentity& other) const;
    static void ShowIntroName(SceneObject& car, Vector3 place, const std::string& name);
    static void Park(NetworkIdentity& racer);
    void JoinRunningRace(NetworkIdentity& racer, int jo);
    void RebindToHud(NetworkIdentity& racer, int jo);
    static void SwitchLightsOn(const CarMaker& car);
    std::map<int, std::unique_ptr<NetworkIdentity>> _playersNetwork; // by join order, including the local player
    std::map<int, std::shared_ptr<CarMaker>> carDownloadingInProgressPlayerIndices;
    std::set<int> carsNotBuilt; // join orders of the racers whose cars could not be loaded; the race starts without them
    CarHealth healthLeft;       // includes racers who are disconnected
    int playerJoinOrder = 0;
    Ref<SceneObject> _playerNameOnCar; // name plate with name and rank; each opponent's car gets a copy
    Ref<GameHUD_Multiplayer> gameHud_Multiplayer;
    Ref<WaitingForResultScreen> _waitingForResultScreen;

    // ---- the start ----
    void InitiateToStartRace(bool fromIntro);
    void ArmLauncher();
    void StartRacer(NetworkIdentity& racer, int jo, bool fromIntro);
    void StartOpponent(NetworkIdentity& racer);
    static void LetRecordsMove(NetworkIdentity& racer);
    void ArmLocalCar(BaseWeaponHandler& weapon);
    static void EnableBaseWeaponHandler(NetworkIdentity& racer);
    static void ShowHealthBar(NetworkIdentity& racer, float health, float maxHealth);
    void RunIntro();
    float raceStartTimeApprox = 0;     // real time in seconds
    float burnOutWheelRotateValue = 0; // degrees per frame
    Ref<SceneObject> jetObj;

    // ---- while driving ----
    struct PositionRecord;
    void RunRace();
    void MoveOpponents();
    void MoveOpponent(NetworkIdentity& racer);
    void DressOpponent(NetworkIdentity& racer);
    static void TurnWheels(const NetworkIdentity& racer);
    static void TouchGround(NetworkIdentity& racer);
    void FadeNearOpponent(NetworkIdentity& racer) const;
    static bool TakeRecord(NetworkIdentity& racer, const PositionRecord& record); // true: the car was placed there at once instead of driving there
    static void PutOpponent(NetworkIdentity& racer);
    void IgnoreRecord(const std::vector<std::string>& fields);
    void CheckAndSendMyPositionData();
    void SendMyPositionData(bool forceSend);
    void CheckAndAddTrackPlottingData();
    void KeepHealth(int jo, float health);
    Routine ShieldCar(int jo, Ref<BaseWeaponHandler> weapon, Ref<SceneObject> shield, float health);
    void ShowEmoji(int jo, int emojiID);
    std::string lastSyncedData, plottingLastSyncedData;
    double lastSyncTime = 0, plottingLastSyncTime = 0; // game time in seconds
    float _endSyncTime = 10;                           // seconds for which the position is still sent after the finish
    bool hasIgnoredRecord = false;
    std::vector<std::string> plotData; // positions of the local car and seconds since the start: "x|y|z|s"
    bool SAVE_PLOT_DATA = false, SAVE_PLAYSTYLE_DATA = false;
    RoutineHandle buttonCoolDown;

    // ---- the end ----
    void CompleteOwnRace();
    void CompleteMultiplayerRace();
    void SendFinalScores();
    void DestroyAllPlayersCar();
    static void ReleaseCamera();
    void ReleaseSurroundings();
    Routine CloseMultiplayerRace();
};

} // namespace zento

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

// Runs a race from the starting grid to the result. It loads the track and the cars, moves the opponents' cars, and ends the race. Each race
// scene has one controller, also for single-player races.
//
// Its source files are MultiplayerPlayersController.cpp (the scene, the track, the starting grid and single-player races) and, for multiplayer
// races, RaceCars.cpp, RaceStart.cpp, OpponentMotion.cpp, RaceRelays.cpp (the opponents' actions) and RaceEnd.cpp.
//
// `jo` is always the join order of a racer. It identifies the racer in a multiplayer race.
class MultiplayerPlayersController : public Component {
public:
    static inline Ref<MultiplayerPlayersController> instance;
    // Raised once when the local car is ready. Afterwards, all listeners are removed.
    static inline Event<SceneObject&> onPlayerCarLoaded;

    Ref<FinishLine> finishLineScript;
    int spectatingPlayersJoinOrder = -1; // join order of the racer whom the camera follows after the finish; -1: the local car
    int singlePlayerRankOnFinish = 1;
    Ref<SceneObject> spawnPoint; // centre of the front row of the starting grid

    void SpawnPlayerCar();                              // starts a single-player race
    void UpdateSpawnPosition(int jo, SceneObject& car); // puts the car on the starting grid; in a single-player race, `jo` is the slot
    void AdjustPostProcessVol();
    void OnExitTeleportUpdateTrackPointIndex();
    void UpdateOwnCheckPoint(); // finds the local car's next checkpoint; call this when the car was put somewhere else
    void OnRaceStarted();
    void OnRaceComplete(); // the local car has finished or was eliminated
    void TrainingModeExitScene();
    Ref<SoundEffect> intro; // the sound of the intro

    // ---- multiplayer races: the cars ----
    bool skippedIntroMultiplayer = false; // true if the client was ready too late to show the intro
    bool raceEndedResultShown = false;    // true if the result is shown, or if the race has ended without one
    bool isCarInTunnel = false;
    Ref<CarControlBase> spectatingPlayerCarControl; // the car that the camera follows after the finish; null: the local car
    Event<int, int> tauntEmojis;                    // a racer shows an emoji: join order, number of the emoji
    int PlayerJoinOrder() const;                    // returns the local player's join order
    void SpawnAllPlayers(const std::map<int, PlayersData>& playersData);
    void OnOpponentReconnectedAtCarsLoading(int jo, const PlayersData& player); // brings back an opponent, also during the race
    // Continues with the intro if all cars are loaded. Call this when a car was loaded or an opponent has left.
    void CheckAndContinueFromCarsLoaded();
    void EnablePowerUps(const PowerUps& powerUps);
    void InitWeaponData(const WeaponProperties& weapon);
    void InitHealthData(const CarHealth& health);
    CarControlBase* thisCarControl(int jo) const;    // returns null for the local car and unknown racers
    SceneObject* GetOpponentTransform(int jo) const; // returns a racer's car, also the local one, or null if there is none
    // Returns the cars of all racers except `jo` and those who have finished or were eliminated.
    virtual std::vector<Ref<SceneObject>> CarsStillRacingExcept(int jo) const;
    float OpponentCarSpeed(int jo) const;               // km/h
    static float OpponentCarSpeed(const Collider& car); // km/h; finds the opponent by the name of the collider's object, which is the join order
    float spectatingPlayersCarSpeed() const;            // km/h
    void GetOpponentCarsBodyAndTireMats(int jo, std::shared_ptr<const Material>& body, std::shared_ptr<const Material>& tyres) const;
    void DisableNameOnCar(int jo);

    // ---- multiplayer races: the start ----
    void ShowIntroAnim(float raceStartTime); // real time in seconds
    void AllPlayersReadyFromServer();        // starts the race; call this after the countdown, or when the player has joined a running race
    void CheckAndInstantiateJet();

    // ---- multiplayer races: while driving ----
    void OnReceivePositionsData(const std::vector<std::string>& fields, const std::vector<float>* distances);
    void UpdatePlayerCarPosition(const std::string& record);
    void checkAndPushUserPositionAfterRaceComplete();       // sends the local car's position at once, also during the race
    void checkAndPushUserPositionAfterRaceComplete_Delay(); // does the same after half a second
    void SendDataOnWeaponFire(const std::string& data);
    void EmitDataOnWeaponImpact(const std::string& playerID);
    void OnReceiveWeaponFire(int jo, const std::vector<std::string>& data);
    void OnReceiveWeaponImpact(int jo, float health);
    void ValidataWeaponData(int roundsInMagazine, int ammunitionLeft); // takes over the server's count of the local player's ammunition
    void ShowCarShieldEffect(int jo, float health);                    // shows the shield of a car that was destroyed, and restores its health
    void EnableHealthHandlerOnReconnect(int jo, float health, float maxHealth);
    void OpponentImmortalCarFX(int jo, int type, int active); // shows an effect; see MySocketManager::EmitICarFX
    void StopOpponentNitrousEffect(int jo);
    void EnableEmojiForOpponents(int jo, int emojiID);
    void EnableEmojiForPlayer();
    void UpdateEmojiCheckPointTransform(int index);
    void OnOpponentCollectedPowerUp(int listIndex, int jo, PowerUpType type, int sid);
    void UpdateLapData(const LapData& data);
    void UpdateLapData(int jo, float rc_t, int l_c); // rc_t: finish time in seconds, or 0; l_c: current lap
    void OpponentDisconnected(int jo);               // removes the opponent's car

    // ---- multiplayer races: the end, and lost connections ----
    void RaceTimeOut(); // the race clock has run out before the local player's finish
    void ShowWaitingFoResultScreen();
    void OnReceiveResultShowEvent(); // stops the sound of the race clock
    void ShowResultScreen(bool fromWaitingForResult);
    void RaceEndedInBetween() { raceEndedResultShown = true; } // the race has ended without a result
    void CheckAndPushPlotDataToServer();
    void CheckAndPushPlaystyleDataToServer();
    void checkAndShowReconnectionPopup();
    void OnUserReconnectInRace();
    void InitializeValuesOnReconnectionWithRaceComplete(); // prepares the race for a player who had finished before returning
    void UpdateScoresAtReconnection(float drift, float airborne, float nearMiss);

    // These functions update the screen that waits for the result. `status` is true if the racer is connected. `index` is the racer's index in
    // GameHUD_Multiplayer::playerPositions.
    void UpdatePlayersResultScreenDisconnectedStatus(bool status); // for the local player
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
    void ShowLoadingError(); // shows a message and then leaves the race
    void OnSinglePlayerCarBuilt(SceneObject& car);
    void PlaceBots();
    void StartSinglePlayerIntro();
    void GetSpawnDivisionsCount(int maxPlayers); // prepares the starting grid for this number of cars
    Routine CloseScreen(float delay);            // shows the result after some seconds

    Ref<SceneObject> rabbitCameraPrefab; // the point that the camera follows; the local car gets a copy
    Ref<SceneObject> fullRaceTrackProps; // parent of the objects that the race adds to the track
    Ref<SceneObject> finishLine;
    Ref<Skidmarks> skidmarks;
    Ref<SunLight> directionalLight;
    Asset<Template> droneObj;
    Ref<SceneObject> drone; // follows the car in some single-player races

    Ref<TrackpointsManager> trackManager;
    std::shared_ptr<CarMaker> _carMaker_Training;
    Ref<CarControl> _car;
    int totalSpawningDivisions = 1; // number of divisions on the starting grid; a division has a row of three and a row of two cars
    int lastSpawnDivisionCount = 5; // number of cars in the last division

    // ---- the racers of a multiplayer race ----
    NetworkIdentity* FindRacer(int jo) const; // returns null if the racer has no car
    void LoadCarsOf(const std::map<int, PlayersData>& racers);
    void LoadCar(const Car_Details& car, int jo);
    void OnRacerCarBuilt(int jo, SceneObject& car);
    void OnRacerCarFailed(int jo);
    void SetUpLocalCar(NetworkIdentity& racer);
    void SetUpWeaponAndHealth(NetworkIdentity& racer, int jo);
    void SetUpOpponentCar(NetworkIdentity& racer, int jo, CarSettings& settings);
    void AddNamePlate(NetworkIdentity& racer, int jo, Vector3 position);
    void AddSkidmarks(NetworkIdentity& racer, const CarSettings& settings);
    void IgnoreCollisionsBetween(SceneObject& car, const NetworkIdentity& otherRacer) const;
    void AddToStartingGrid(NetworkIdentity& racer, int jo, Vector3 introNamePosition);
    static void ShowIntroName(SceneObject& car, Vector3 position, const std::string& name);
    void AddToRunningRace(NetworkIdentity& racer, int jo);
    void ShowInHudAgain(NetworkIdentity& racer, int jo);
    void OnHudLoaded();
    static void SwitchLightsOnAtNight(const CarMaker& car);
    std::optional<float> StoredHealth(int jo) const;
    void StoreHealth(int jo, float health);
    std::map<int, std::unique_ptr<NetworkIdentity>> _playersNetwork;                // the racers with a car, by join order
    std::map<int, std::shared_ptr<CarMaker>> carDownloadingInProgressPlayerIndices; // the cars that are loading, by join order
    std::set<int> racersWithoutCar;    // join orders of the racers whose cars could not be loaded; the race starts without them
    CarHealth carHealth;               // health of all cars, also of racers who are disconnected
    int playerJoinOrder = 0;           // the local player's join order
    Ref<SceneObject> _playerNameOnCar; // name plate with name and rank; each opponent's car gets a copy
    Ref<GameHUD_Multiplayer> gameHud_Multiplayer;
    Ref<WaitingForResultScreen> _waitingForResultScreen;

    // ---- the start ----
    enum class RaceStart { AfterIntro, InRunningRace };
    void UpdateIntro(); // called in each frame of the intro
    void SpinBackWheels(const NetworkIdentity& racer) const;
    void InitiateToStartRace(RaceStart start);
    void StartRacer(NetworkIdentity& racer, int jo, RaceStart start);
    void StartOpponent(NetworkIdentity& racer);
    static void PrepareRemoteMovement(NetworkIdentity& racer);
    void ActivateLauncher();
    void SetUpLocalWeapon(BaseWeaponHandler& weapon);
    static bool HasWeapon(const NetworkIdentity& racer);
    static void EnableBaseWeaponHandler(NetworkIdentity& racer);
    static void ShowHealthBar(NetworkIdentity& racer, float health, float maxHealth);
    float raceStartTimeApprox = 0;     // real time in seconds when the countdown should end
    float burnOutWheelRotateValue = 0; // how fast the opponents' back wheels spin during the countdown, in degrees per frame
    Ref<SceneObject> jetObj;

    // ---- while driving ----
    struct PositionRecord;
    void UpdateMultiplayerRace(); // called in each frame
    void MoveOpponents();
    void UpdateNamePlates();
    bool areNamePlatesOutdated = false; // true after the opponents have moved, until the camera has moved, too
    void MoveOpponent(NetworkIdentity& racer);
    void UpdateOpponentEffects(NetworkIdentity& racer);
    static void TurnWheels(const NetworkIdentity& racer);
    static void UpdateGroundContact(NetworkIdentity& racer);
    void FadeNearOpponent(NetworkIdentity& racer) const;
    // Uses a new position record. Returns true if the car was placed there at once instead of driving there.
    static bool ApplyRecord(NetworkIdentity& racer, const PositionRecord& record);
    static void PlaceAtRecord(NetworkIdentity& racer); // places the car at the latest position record at once
    void LogInvalidRecord(const std::vector<std::string>& fields);
    void CheckAndSendMyPositionData();
    void SendMyPositionData(bool forceSend);
    void CheckAndAddTrackPlottingData(); // adds a sample to `plotData` if it is time for one
    Routine ShieldRespawnedCar(int jo, Ref<BaseWeaponHandler> weapon, Ref<SceneObject> shield, float health);
    void ShowEmoji(int jo, int emojiID);
    std::string lastSyncedData; // the part of the last sent position record that is compared with the next one
    double lastSyncTime = 0;    // game time in seconds when the position was last sent
    float _endSyncTime = 10;    // seconds for which the position is still sent after the finish
    bool hasLoggedInvalidRecord = false;
    RoutineHandle buttonCoolDown; // pause before the player can show the next emoji

    // ---- recordings of the local player's driving ----
    bool SAVE_PLOT_DATA = false;        // true if the path is recorded
    bool SAVE_PLAYSTYLE_DATA = false;   // true if the player's way of driving is recorded
    std::vector<std::string> plotData;  // the path: for each sample, the position and the seconds since the start, "x|y|z|s"
    std::string plottingLastSyncedData; // position of the last sample
    double plottingLastSyncTime = 0;    // game time in seconds

    // ---- the end ----
    bool HasWonSinglePlayerRace() const;
    void CompleteSinglePlayerRace();
    void CompleteMultiplayerRace();
    void CollectFinalScores();
    void DestroyAllPlayersCar();
    static void DetachCamera(); // detaches the camera from the local car; call this before the car is removed
    void ReleaseAdvertisementsAndJet();
    Routine CloseBarsAndShowResult();
};

} // namespace zento

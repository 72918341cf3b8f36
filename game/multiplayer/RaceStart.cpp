/*
 * Brings a client from the intro of a multiplayer race into the race itself, or into one that is
 * already running. UpdateIntro turns the opponents' wheels during the countdown.
 * AllPlayersReadyFromServer picks the path by the game status and calls InitiateToStartRace, at
 * once or after a delay. That method resets the cars, connects the local weapon and the HUD, and
 * lastly starts to receive positions. Since the status, the car and the HUD may change during the
 * delay, it checks them again before using them.
 */
#include "engine/data/Log.h"
#include "engine/math/Random.h"
#include "game/core/FrameRate.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/start/CinematicScreening.h"
#include "game/race/start/CountdownCamera_Multiplayer.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"

#include <algorithm>
#include <cmath>

// The start of a multiplayer race, from the intro until all cars are driving.
namespace zento {

// ---- the intro ----

void MultiplayerPlayersController::ShowIntroAnim(float raceStartTime) {
    raceStartTimeApprox = raceStartTime;
    if (_car) _car->SetCountDownMultiplayer();
    constexpr float delay = 0.1f; // seconds
    CallAfter(delay, [this] {
        ScreensManager::instance->HideLoading();
        // AllPlayersReadyFromServer reads this status to tell a new race from a running one. It
        // changes only after the delay, together with the removal of the loading screen.
        GameManager::_gameStatus = GameStatus::Intro;
        if (AudioManager* audio = AudioManager::Instance()) intro = audio->sfxGrp.PlaySFX(SoundType::Intro1);
    });
}

void MultiplayerPlayersController::UpdateIntro() {
    constexpr float tolerance = 1; // seconds
    // With an expected start at 100, the intro goes on until 101 and is cut short from the first
    // update after that.
    const bool isLate = Time::RealNow() > raceStartTimeApprox + tolerance;
    CinematicScreening* cinematicScreen = GameManager::instance->cinematicScreening;
    if (isLate && cinematicScreen) {
        skippedIntroMultiplayer = true;
        cinematicScreen->skipIntro = true;
    }

    const bool areWheelsSpinning = _car && _car->cinema.countdown && _car->cinema.countdown->reachedFinalPos; // true during the countdown

    constexpr float maxSpin = 20;     // degrees per frame
    constexpr float spinIncrease = 5; // degrees per frame, added each second
    // The limit is checked before the addition, so the last step may pass it a little: 19.9 plus
    // 0.1 s * 5 gives 20.4. Starting at 0, the wheels need about 4 seconds to reach full spin.
    if (areWheelsSpinning && burnOutWheelRotateValue < maxSpin) burnOutWheelRotateValue += Time::Delta() * spinIncrease;
    for (const auto& [jo, racer] : _playersNetwork) {
        if (jo == playerJoinOrder) continue;
        for (const WheelComponent& wheel : racer->_wheelComponents) wheel.PlaceModel();
        if (areWheelsSpinning) SpinBackWheels(*racer);
    }
}

// Entries 0 and 1 of rotatingObjects have to be the back right and the back left wheel. They turn
// by opposite angles about their x axis; with the same sign, one of them would spin the other way.
// Either object may be missing.
void MultiplayerPlayersController::SpinBackWheels(const NetworkIdentity& racer) const {
    const float degrees = burnOutWheelRotateValue * FramesAt60Fps();
    SceneObject* backRight = racer._wheelReferences.rotatingObjects[0];
    SceneObject* backLeft = racer._wheelReferences.rotatingObjects[1];
    if (backRight) backRight->transform.Rotate({-degrees, 0, 0});
    if (backLeft) backLeft->transform.Rotate({degrees, 0, 0});
}

// ---- the start ----

void MultiplayerPlayersController::AllPlayersReadyFromServer() {
    // Intro and RaceCountDown mean that this client has waited at the start. With another status
    // it joins a race in progress, and starts one second later.
    const bool isNewRace = GameManager::_gameStatus == GameStatus::Intro || GameManager::_gameStatus == GameStatus::RaceCountDown;
    if (isNewRace) return InitiateToStartRace(RaceStart::AfterIntro);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    constexpr float delay = 1; // seconds
    CallAfter(delay, [this] { InitiateToStartRace(RaceStart::InRunningRace); });
}

// Subtracts the time since the server's message from the race time. The race clock only appears now.
static void UpdateRaceTime(MySocketManager& server) {
    // With the message at 100.0 and the present at 102.6, 3 seconds have passed. Of a maxRaceTime
    // of 180, 177 are left, but a raceTime of 170 stays 170 because the smaller value wins.
    const int secondsSinceStart = int(std::lround(Time::RealNow() - server.raceStartedTime));
    server.raceTime = std::min(server.raceTime, server.maxRaceTime - secondsSinceStart); // the server may have reduced the time in the meantime
}

void MultiplayerPlayersController::InitiateToStartRace(RaceStart start) {
    Log("InitiateToStartRace");
    MySocketManager* server = MySocketManager::instance;
    if (!server || !_car || !gameHud_Multiplayer || GameManager::_gameStatus == GameStatus::Result) return; // the player has left, or the race is over
    const bool isAfterIntro = start == RaceStart::AfterIntro;
    if (!isAfterIntro) {
        UpdateRaceTime(*server);
        OnRaceStarted();
        // Without this call, the camera would only turn to the car when the car is driving.
        if (CameraControls* camera = CameraControls::instance) camera->RecoveryCameraPlacement(_car->object);
    }
    _car->OpenCinematicScreen();
    if (trackManager) trackManager->GetTrackPointIndex(_car->transform.Position());
    // StartRacer uses the car without a check, so racers without one are left out here.
    for (const auto& [jo, racer] : _playersNetwork)
        if (racer->_car) StartRacer(*racer, jo, start);
    if (!isAfterIntro) gameHud_Multiplayer->AddFinishersWhoLeft();
    const NetworkIdentity* localRacer = FindRacer(playerJoinOrder);
    if (localRacer && localRacer->baseWeaponHandler) SetUpLocalWeapon(*localRacer->baseWeaponHandler);

    ScreensManager& screens = *ScreensManager::instance;
    screens.HideLoading();
    const Screen_Base* reconnectionPopup = screens.GetScreen(ScreenName::ReconnectionPopup);
    // HideTopScreen closes whatever is on top, so this has to happen before the HUD is shown, or
    // the HUD would be the one to go.
    if (reconnectionPopup && reconnectionPopup->isActive) screens.HideTopScreen(false);
    screens.ShowScreen(ScreenName::GameHudMultiplayer);
    gameHud_Multiplayer->InitializeRankingSystem();
    if (isAfterIntro) {
        server->CacheRaceStartedTime();
    } else {
        GameManager::_gameStatus = GameStatus::Race;
        if (SAVE_PLOT_DATA) GameDataManager::instance->gameData->CheckAndRetrievePlottingDataFromLocal(plotData);
    }
    // Position records are let in last: by now StartRacer has set the start times and handed the
    // opponents' bodies over to the records.
    server->ListenUpdatePositionEvent();
    checkAndShowReconnectionPopup();
}

void MultiplayerPlayersController::StartRacer(NetworkIdentity& racer, int jo, RaceStart start) {
    const bool isAfterIntro = start == RaceStart::AfterIntro;
    racer.ResetToStandstill(racer._car->transform.Position(), racer._car->transform.Euler());
    racer.startTime = isAfterIntro ? Time::RealNow() : 0; // 0: the first position record places the car and sets its rank
    gameHud_Multiplayer->AddPlayer(racer.pid, MySocketManager::instance->nameOfPlayer(jo), jo, racer._car, racer._rank3DText);
    if (isAfterIntro) gameHud_Multiplayer->UpdateLapData(jo, 0, 1);
    EnableBaseWeaponHandler(racer);
    if (jo != playerJoinOrder) StartOpponent(racer);
}

void MultiplayerPlayersController::StartOpponent(NetworkIdentity& racer) {
    if (HasWeapon(racer) && racer.healthBarHandler && racer.baseWeaponHandler)
        ShowHealthBar(racer, racer.baseWeaponHandler->CurrentPlayerHealth(), racer.baseWeaponHandler->MaxPlayerHealth());
    PrepareRemoteMovement(racer);
    if (racer._nameTransform) racer._nameTransform->SetActive(true);
    racer._carMaker->RemoveCharac();
}

// From now on, position records move the car, not the physics engine.
void MultiplayerPlayersController::PrepareRemoteMovement(NetworkIdentity& racer) {
    RigidBody& body = *racer._carControlBase->myRigidbody;
    // A kinematic body isn't moved by forces or gravity, so the simulation can't push the car away
    // from its recorded path.
    body.isKinematic = true;
    body.isInterpolated = false;
    racer.SetToGhostModeShaders();
}

// ---- weapons ----

bool MultiplayerPlayersController::HasWeapon(const NetworkIdentity& racer) { return racer._carMaker->carDetails->wp_id != 0; }

void MultiplayerPlayersController::EnableBaseWeaponHandler(NetworkIdentity& racer) {
    // The flag makes this a one-time step: a second call does nothing until other code sets
    // canEnableWeaponHandler again. A racer without a weapon keeps the flag.
    if (!HasWeapon(racer) || !racer.canEnableWeaponHandler) return;
    racer.canEnableWeaponHandler = false;
    racer.baseWeaponHandler->SetEnabled(true);
}

void MultiplayerPlayersController::ShowHealthBar(NetworkIdentity& racer, float health, float maxHealth) {
    racer.healthBarHandler->SetEnabled(true);
    racer.healthBarHandler->SetPlayerHealth(health, maxHealth);
    if (racer.healthBarHandler->healthBarGO) racer.healthBarHandler->healthBarGO->SetActive(true);
}

// Connects the local player's weapon with the car and the HUD.
void MultiplayerPlayersController::SetUpLocalWeapon(BaseWeaponHandler& weapon) {
    const PlayersData* player = MySocketManager::instance->GetPlayersData();
    const bool hasWeapon = player && player->car.wp_id != 0;
    const bool isLauncher = weapon.weaponProperties.maxAmmoCapacity == 0; // the launcher has a button of its own
    gameHud_Multiplayer->baseWeaponHandler = _car->baseWeaponHandler = &weapon;
    // A weapon with a capacity of 30 shows the fire button and the health bar, a launcher with 0
    // only the health bar.
    if (SceneObject* fireButton = gameHud_Multiplayer->bulletBtn_GO) fireButton->SetActive(hasWeapon && !isLauncher);
    if (SceneObject* healthBar = gameHud_Multiplayer->carHealthBar_GO) healthBar->SetActive(hasWeapon);
    weapon.Init();
}

// ---- the jet that sometimes flies over the start ----

void MultiplayerPlayersController::CheckAndInstantiateJet() {
    constexpr float probability = 0.3f;
    constexpr float maxDelay = 5; // seconds
    const std::string jetTemplate = "DynamicObjects/Jet";
    if (GameManager::instance->isNightMap) return;
    // A draw of 0.2 lets the jet come, 0.7 doesn't. The file is checked now, so that no call is
    // scheduled for a missing template.
    if (Random::Range(0.0f, 1.0f) > probability || !AssetFiles::Exists("resources/" + jetTemplate + ".json")) return;
    CallAfter(Random::Range(0.0f, maxDelay), [this, jetTemplate] {
        if (const auto loadedTemplate = LoadBuiltIn<Template>(jetTemplate)) jetObj = loadedTemplate->Instantiate();
    });
}

} // namespace zento

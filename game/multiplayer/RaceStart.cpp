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
#include "game/race/CinematicScreening.h"
#include "game/race/CountdownCamera_Multiplayer.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/TrackpointsManager.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"

// The start of a multiplayer race, from the intro until all cars are driving.
namespace zento {

// ---- the intro ----

void MultiplayerPlayersController::ShowIntroAnim(float raceStartTime) {
    raceStartTimeApprox = raceStartTime;
    if (_car) _car->SetCountDownMultiplayer();
    CallAfter(0.1f, [this] {
        ScreensManager::instance->HideLoading();
        GameManager::_gameStatus = GameStatus::Intro;
        if (AudioManager* audio = AudioManager::Instance()) intro = audio->sfxGrp.PlaySFX(SoundType::Intro1);
    });
}

void MultiplayerPlayersController::RunIntro() {
    constexpr float tolerance = 1, fastest = 20, growth = 5; // s; degrees per frame; increase per second
    if (CinematicScreening* bars = GameManager::instance->cinematicScreening; bars && Time::RealNow() > raceStartTimeApprox + tolerance)
        bars->skipIntro = skippedIntroMultiplayer = true;
    const bool isBurningOut = _car && _car->cinema.countdown && _car->cinema.countdown->reachedFinalPos;
    if (isBurningOut && burnOutWheelRotateValue < fastest) burnOutWheelRotateValue += Time::Delta() * growth;
    for (const auto& [jo, racer] : _playersNetwork) {
        if (jo == playerJoinOrder) continue;
        for (const WheelComponent& wheel : racer->_wheelComponents) wheel.PlaceModel();
        if (!isBurningOut) continue;
        const auto& rims = racer->_wheelReferences.rotatingObjects;
        const float turn = burnOutWheelRotateValue * FramesAt60Fps();
        if (rims[0]) rims[0]->transform.Rotate({-turn, 0, 0});
        if (rims[1]) rims[1]->transform.Rotate({turn, 0, 0});
    }
}

// ---- the start ----

void MultiplayerPlayersController::AllPlayersReadyFromServer() {
    if (GameManager::_gameStatus == GameStatus::Intro || GameManager::_gameStatus == GameStatus::RaceCountDown) return InitiateToStartRace(true);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    CallAfter(1, [this] { InitiateToStartRace(false); });
}

void MultiplayerPlayersController::InitiateToStartRace(bool fromIntro) {
    Log("InitiateToStartRace");
    MySocketManager* server = MySocketManager::instance;
    if (!server || !_car || !gameHud_Multiplayer || GameManager::_gameStatus == GameStatus::Result) return; // the race has been left, or is over
    if (!fromIntro) {
        OnRaceStarted();
        // Without this, the camera would only turn to the car when the car is driving.
        if (CameraControls* camera = CameraControls::instance) camera->RecoveryCameraPlacement(_car->object);
    }
    _car->OpenCinematicScreen();
    if (trackManager) trackManager->GetTrackPointIndex(_car->transform.Position());
    for (const auto& [jo, racer] : _playersNetwork)
        if (racer->_car) StartRacer(*racer, jo, fromIntro);
    if (!fromIntro) gameHud_Multiplayer->AddFinishersWhoLeft();
    if (const NetworkIdentity* local = Racer(playerJoinOrder); local && local->baseWeaponHandler) ArmLocalCar(*local->baseWeaponHandler);

    ScreensManager& screens = *ScreensManager::instance;
    screens.HideLoading();
    if (const Screen_Base* lost = screens.GetScreen(ScreenName::ReconnectionPopup); lost && lost->isActive) screens.HideTopScreen(false);
    screens.ShowScreen(ScreenName::GameHudMultiplayer);
    gameHud_Multiplayer->InitializeRankingSystem();
    if (fromIntro) {
        server->CacheRaceStartedTime();
    } else {
        GameManager::_gameStatus = GameStatus::Race;
        if (SAVE_PLOT_DATA) GameDataManager::instance->gameData->CheckAndRetrievePlottingDataFromLocal(plotData);
    }
    server->ListenUpdatePositionEvent();
    checkAndShowReconnectionPopup();
}

void MultiplayerPlayersController::StartRacer(NetworkIdentity& racer, int jo, bool fromIntro) {
    racer.SetPlace(racer._car->transform.Position(), racer._car->transform.Euler());
    racer.startTime = fromIntro ? Time::RealNow() : 0; // in a running race, the first position record places the car and sets its rank
    gameHud_Multiplayer->AddPlayer(racer.pid, MySocketManager::instance->nameOfPlayer(jo), jo, racer._car, racer._rank3DText);
    if (fromIntro) gameHud_Multiplayer->UpdateLapData(jo, 0, 1);
    EnableBaseWeaponHandler(racer);
    if (jo != playerJoinOrder) StartOpponent(racer);
}

void MultiplayerPlayersController::StartOpponent(NetworkIdentity& racer) {
    if (racer._carMaker->carDetails->wp_id != 0 && racer.healthBarHandler && racer.baseWeaponHandler)
        ShowHealthBar(racer, racer.baseWeaponHandler->CurrentPlayerHealth(), racer.baseWeaponHandler->MaxPlayerHealth());
    LetRecordsMove(racer);
    if (racer._nameTransform) racer._nameTransform->SetActive(true);
    racer._carMaker->RemoveCharac();
}

void MultiplayerPlayersController::LetRecordsMove(NetworkIdentity& racer) {
    RigidBody& body = *racer._carControlBase->myRigidbody;
    body.isKinematic = true;
    body.isInterpolated = false;
    racer.SetToGhostModeShaders();
}

void MultiplayerPlayersController::EnableBaseWeaponHandler(NetworkIdentity& racer) {
    if (racer._carMaker->carDetails->wp_id != 0 && std::exchange(racer.canEnableWeaponHandler, false)) racer.baseWeaponHandler->SetEnabled(true);
}

void MultiplayerPlayersController::ShowHealthBar(NetworkIdentity& racer, float health, float maxHealth) {
    racer.healthBarHandler->SetEnabled(true);
    racer.healthBarHandler->SetPlayerHealth(health, maxHealth);
    if (racer.healthBarHandler->healthBarGO) racer.healthBarHandler->healthBarGO->SetActive(true);
}

void MultiplayerPlayersController::ArmLocalCar(BaseWeaponHandler& weapon) {
    const PlayersData* player = MySocketManager::instance->GetPlayersData();
    const bool hasWeapon = player && player->car.wp_id != 0, isLauncher = weapon.weaponProperties.maxAmmoCapacity == 0; // a launcher has its own button
    gameHud_Multiplayer->baseWeaponHandler = _car->baseWeaponHandler = &weapon;
    if (SceneObject* button = gameHud_Multiplayer->bulletBtn_GO) button->SetActive(hasWeapon && !isLauncher);
    if (SceneObject* bar = gameHud_Multiplayer->carHealthBar_GO) bar->SetActive(hasWeapon);
    weapon.Init();
}

// ---- the jet that sometimes flies over the start ----

void MultiplayerPlayersController::CheckAndInstantiateJet() {
    constexpr float probability = 0.3f, latest = 5; // s
    const std::string jet = "DynamicObjects/Jet";
    if (GameManager::instance->isNightMap || Random::Range(0.0f, 1.0f) > probability || !AssetFiles::Exists("resources/" + jet + ".json")) return;
    CallAfter(Random::Range(0.0f, latest), [this, jet] {
        if (const auto built = LoadBuiltIn<Template>(jet)) jetObj = built->Instantiate();
    });
}

} // namespace zento

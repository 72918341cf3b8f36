#include "game/vehicle/CarControl.h"

#include "engine/audio/Audio.h"
#include "engine/audio/EngineSound.h"
#include "engine/data/Log.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/drivers/AI_InputController.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/CinematicScreening.h"
#include "game/race/CountdownCamera_Multiplayer.h"
#include "game/race/FinishLine.h"
#include "game/race/ScoreDisplay.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/Skidmarks.h"
#include "game/world/GamePlayVFX.h"

#include <cmath>

namespace zento {

static const RegisterComponent<CarControl> carControl("CarControl");

// The parts of a race are told of the car where they are there: a car can also be driven by itself.

// ---- set-up ----

void CarControl::FirstFrame() { Audio::configurationChanged.Add(this, &CarControl::OnAudioConfigurationChanged); }

void CarControl::Initialize(SceneObject* rabbitCam, Skidmarks* _skidMarks) {
    CarSettings* settings = object.Get<CarSettings>();
    if (!settings || settings->wheels.size() != 4) return LogError(object.Path(), ": there is no car with wheels to drive");
    GameManager& game = *GameManager::instance;
    game.cinematicScreening = World::FindComponent<CinematicScreening>();
    game.carControl = this;
    game.carTransform = &object;
    if (ScoreManager* scores = ScoreManager::instance) scores->scoreDisplay = object.GetInChildren<ScoreDisplay>();
    if (MultiplayerPlayersController* race = MultiplayerPlayersController::instance; race && race->finishLineScript) race->finishLineScript->AssignObjects();

    const bool isInvisible = carMaker && carMaker->carDetails && carMaker->carDetails->invisibility == 1;
    if (!GameManager::IsRaceUnderWay() && !isInvisible) AddWheelShadows(*settings); // they end with the launch
    TakeSettings(*settings);
    if (_skidMarks) {
        _skidMarks->Initialize(wheels);
        _skidMarks->object.SetActive(true);
        _floorTypeUpdate = [marks = Ref<Skidmarks>(_skidMarks)](FloorType type) {
            if (marks) marks->UpdateFloorType(type);
        };
    }
    if (SceneObject* body = object.Find("BaseCar"); body && commentaryTemplate)
        if (SceneObject* commentary = commentaryTemplate->Instantiate(body)) commentary->transform.SetLocalPosition(comObjPosition);

    SetAudioSources();
    isNightMap = game.isNightMap;
    SetUpLights();
    isdust = game.map_name != "CITY";
    if (carWheels.wheels.frontRight) carWheels.wheels.frontRight->transform.SetEuler({0, 180, 0});
    if (carWheels.wheels.frontLeft) carWheels.wheels.frontLeft->transform.SetEuler({});
    AddEffects();
    SetUpCamera(rabbitCam);
    EnableNitrous();
    FindValuesAndAssign();

    obstacleBelowLayerMask = LayerMaskOf({"Car", "TrafficVehicle", "Bots", "Arrows", "WallCollider", "TopWallCollider"});
    tempFcStiffness = carWheels.frictionCurveValues.fcStiffness;
    tempBrakePower = carSetting.brakePower;
    myRigidbody = object.Get<RigidBody>();
    myRigidbody->movableAxes = myRigidbody->turnableAxes = {1, 1, 1};
    centerOfMass = object.Find("CenterOfMass");
    SetUpEngineSound();
    tempMaxSteer = carSetting.maxSteerAngle;
    currentMotorTorque = wheels[0].collider->motorTorque;
    World::Destroy(settings);
    FindColliders();
    if (!game.Is_Multiplayer) SetCountDownMultiplayer();

    inputAIControlled = game.isAiControlled;
    AI_InputController& driver = object.Add<AI_InputController>();
    if (!inputAIControlled && game.shouldReadPlaystyleData) driver.SetListSize();
    AdjustPostProcessVol();
    isReady = true;
}

void CarControl::TakeSettings(CarSettings& settings) {
    std::copy(settings.wheels.begin(), settings.wheels.end(), wheels.begin());
    carWheels = settings.carWheels;
    cinema = settings.cinema;
    carSetting = settings.carPerformance;
    hitGround = settings.hitGround;
    carSounds = settings.carSounds;
    emissionLights = settings.emissionLights;
    playerHealth = settings.playerHealth;
    maxPlayerHealth = float(settings.playerHealth);
    vehicleWidth = settings.vehicleWidth;
    vehicleLength = settings.vehicleLength;
    carSuspension = settings.carSuspension;
    nearMissCheck = settings.nearMissCheck;
    nearCamTargetPos = settings.nearCamTargetPos;
    frontCamTargetPos = settings.frontCamTargetPos;
    rearCamTargetPos = settings.rearCamTargetPos;
    policeCarIndicatorPosition = settings.policeCarIndicatorPos;
    commentaryTemplate = settings.commentaryTemplate;
    comObjPosition = settings.comObjPosition;
    crossHairRange = settings.crossHairRange;
}

void CarControl::AddWheelShadows(const CarSettings& settings) {
    const auto shape = LoadBuiltIn<Template>("WheelShadow/WheelShadow");
    for (size_t i = 0; shape && i < 4 && i < settings.wheelPositions.size(); ++i) {
        SceneObject* shadow = settings.wheelPositions[i] ? shape->Instantiate(settings.wheelPositions[i]) : nullptr;
        if (!shadow) continue;
        shadow->transform.SetLocalPosition({});
        shadow->transform.SetLocalEuler({0, i % 2 == 0 ? 180.0f : 0.0f, 0});
        wheelShadows.push_back(shadow);
    }
}

void CarControl::SetUpLights() {
    if (!carMaker) return;
    tailLightIntensity = isNightMap ? emissionLights.tailLightIntensityNight : emissionLights.tailLightIntensityDay;
    if (MeshView* lights = carMaker->tailLightEmissionGO ? carMaker->tailLightEmissionGO->Get<MeshView>() : nullptr) {
        emissionLights.brakeLight = lights->CurrentMaterial()->Copy();
        lights->SetMaterial(emissionLights.brakeLight);
        tailLightEmissionColor = emissionLights.brakeLight->GetColour("_EmissionColor");
        emissionLights.brakeLight->SetColour("_EmissionColor", tailLightEmissionColor * tailLightIntensity);
    }
    constexpr int stripPart = 1, levels = 4;
    SceneObject* strip = carMaker->headLightStripGO;
    for (int i = 0; strip && i < levels; ++i) {
        MeshView* lights = strip->Child(i) ? strip->Child(i)->Get<MeshView>() : nullptr;
        if (!lights || lights->MaterialCount() <= stripPart) continue;
        if (!emissionLights.headLightStrip) {
            emissionLights.headLightStrip = lights->CurrentMaterial(stripPart)->Copy();
            headLightEmissionColor = emissionLights.headLightStrip->GetColour("_EmissionColor");
            if (isNightMap) emissionLights.headLightStrip->SetColour("_EmissionColor", headLightEmissionColor * emissionLights.headLightIntensityMultiplier);
        }
        lights->SetMaterial(emissionLights.headLightStrip, stripPart);
    }
}

void CarControl::AddEffects() {
    gVfx = &object.Add<GamePlayVFX>();
    const int model = carMaker && carMaker->carDetails ? carMaker->carDetails->baseCarID : 0;
    gVfx->InitializePlayerCar(carWheels.wheels, model, carMaker ? carMaker->CarTrails.Get() : nullptr);
}

void CarControl::SetUpCamera(SceneObject* rabbitCam) {
    CameraControls* camera = CameraControls::instance;
    if (!camera || !rabbitCam) return;
    SceneObject& target = World::Copy(*rabbitCam, &object);
    target.transform.SetPose(transform.Position(), transform.Rotation());
    target.transform.SetLocalPosition(nearCamTargetPos);
    camera->carScript = this;
    camera->car = &object;
    camera->carTarget = &target;
    camera->SwitchTarget();
}

void CarControl::EnableNitrous() {
    if (!GameManager::instance->isNitrousEnabled || GameManager::_gameMode == GameMode::BATTLERACE) return;
    carNitrous = &object.Add<CarNitrous>();
    if (CameraControls* camera = CameraControls::instance) camera->SubscribeToNitrousEvent();
}

// What the backend says of the car goes over its template's values; what it leaves out stays.
void CarControl::FindValuesAndAssign() {
    GameDataManager* data = GameDataManager::instance;
    if (!data || !data->carGameplayData) return;
    const Attr& attr = *data->carGameplayData;
    const auto assign = [](float& value, double sent) {
        if (std::isfinite(sent) && sent > 0) value = float(sent);
    };
    carSetting.gears.resize(3);
    assign(carSetting.gears[1], attr.a.phy.cur_accl);
    constexpr float fromShownSpeed = 0.6f, backwardPart = 0.2f;
    assign(carSetting.LimitForwardSpeed, attr.t_s.phy.cur_t_s * fromShownSpeed);
    assign(carSetting.LimitBackwardSpeed, attr.t_s.phy.cur_t_s * fromShownSpeed * backwardPart);
    assign(carSetting.maxRPM, attr.t_s.phy.cur_rpm);
    assign(carSetting.brakePower, attr.b.phy.cur_b_p);
    WheelFrictionCurveValues& friction = carWheels.frictionCurveValues;
    assign(friction.fcStiffnessWhenBraking, attr.b.phy.cur_s);
    assign(friction.fcStiffness, attr.h.phy.cur_s);
    assign(friction.frontExtremumNonDriftingValue, attr.h.phy.cur_n_d_fev);
    assign(friction.frontExtremumDriftingValue, attr.h.phy.cur_d_fev);
    if (GameManager::instance->Is_Multiplayer) data->carGameplayData.reset();
}

void CarControl::SetUpEngineSound() {
    res = carSounds.sounds ? carSounds.sounds->GetInChildren<EngineSound>() : nullptr;
    if (!res) return; // the simpler voices are heard in its place
    if (carSounds.acceleration) carSounds.acceleration->SetActive(false);
    if (carSounds.engineSound) carSounds.engineSound->SetActive(false);
    const CarEngineSounds& clips = carSounds.carEngineSounds;
    res->idleClip = clips.idleClip;
    res->lowOffClip = clips.lowOffClip;
    res->lowOnClip = clips.lowOnClip;
    res->midOffClip = clips.midOffClip;
    res->midOnClip = clips.midOnClip;
    res->highOffClip = clips.highOffClip;
    res->highOnClip = clips.highOnClip;
    res->masterVolume = clips.masterVolume;
    res->pitchMultiplier = clips.pitchMultiplier;
}

void CarControl::FindColliders() {
    MeshCollider* body = object.GetInChildren<MeshCollider>();
    if (!body) return;
    _collider.push_back(body);
    for (SceneObject* child : body->object.Children())
        if (MeshCollider* part = child->Get<MeshCollider>()) _collider.push_back(part);
}

void CarControl::SetCountDownMultiplayer() {
    const auto built = LoadBuiltIn<Template>("Countdown/CountDown");
    SceneObject* rig = built ? built->Instantiate(&object) : nullptr;
    if (rig) cinema.countdown = rig->GetInChildren<CountdownCamera_Multiplayer>();
}

void CarControl::AdjustPostProcessVol() {
    CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->cam) return;
    const GameManager& game = *GameManager::instance;
    size_t quality = 2;
    if (game.lowEndDevice && GameDataManager::instance) quality = size_t(Clamp(GameDataManager::instance->userSettings->graphicsQuality, 0, 2));
    camera->cam->bloom = Clamp01(GameManager::mkGlow_Weight[quality]);
}

// ---- phases of the race ----

static void MoveLetterbox(ScreenPos position) {
    if (CinematicScreening* letterbox = GameManager::instance->cinematicScreening) letterbox->ChangeScreenPos(position);
}

void CarControl::OpenCinematicScreen() { MoveLetterbox(ScreenPos::OPEN); }
void CarControl::OnShowingTheResult() { MoveLetterbox(ScreenPos::HIDE); }

void CarControl::Frame() {
    if (!isReady) return;
    switch (GameManager::_gameStatus) {
    case GameStatus::Intro: IntroCaller(); break;
    case GameStatus::RaceCountDown:
        Launch();
        CombustionEngineSoundFeeder();
        break;
    case GameStatus::Race:
    case GameStatus::MultiplayerInGameReconnecting:
        RemoveWheelShadows(); // who comes back into a race drives on without a launch
        InputManager();
        DragController();
        TrackDistanceFinder();
        CombustionEngineSoundFeeder();
        break;
    case GameStatus::Recovery: CombustionEngineSoundFeeder(); break;
    case GameStatus::Result:
    case GameStatus::WaitingForResult:
        CombustionEngineSoundFeeder();
        AfterRaceEnded();
        break;
    default: break;
    }
    CarVisualSuspension();
    if (!gVfx) return;
    if (isdust) gVfx->DustParticle(floor, ShareOfTopSpeed());
    gVfx->CarTrails(ShareOfTopSpeed());
    CarSpeedLines();
}

void CarControl::FixedStep() {
    CarControlBase::FixedStep();
    if (!isReady || GameManager::_gameStatus == GameStatus::AssetsDownloading) return;
    SetAndLimitSpeed();
    SetTempMaxSteerAngle();
    ChangeCenterOfMass();
    SetRelativeTorque();
    AdditionalForces();
    LightEmission();
    wantedRPM = carSetting.maxRPM * accel * 0.1f + wantedRPM * 0.9f;
    currentRotationWheel = 0;
    smokeIntensity = speed / 50;
    for (int i = 0; i < 4; ++i) {
        WheelComponent& wheel = wheels[size_t(i)];
        if (wheel.collider) WheelFunctionalities(wheel, *wheel.collider);
        RoadFlameDirection(i);
    }
    ImmortalCarFX();
    if (_floorTypeUpdate) _floorTypeUpdate(floor);
    AirborneCheck();
    InvisibleCarEffects();
    PowerUps();
    InGameCommentries();
}

void CarControl::IntroCaller() {
    CountdownCamera_Multiplayer* rig = cinema.countdown;
    if (!rig) return;
    const GameManager& game = *GameManager::instance;
    if (game.isFreeRoamRace) return rig->SkipIntro();
    const CinematicScreening* bars = game.cinematicScreening;
    const bool isSkipped = bars && bars->skipIntro, isTold = !bars || bars->storyEnded;
    const bool skipsNow = !game.Is_Multiplayer && isTold && Input::WasKeyPressed("numpadEnter");
    if (!isSkipped && !skipsNow) return rig->CinematicIntro();
    rig->SkipIntro();
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
}

// Off the line at full throttle, whatever the player does.
void CarControl::Launch() {
    accel = 1;
    currentDirection = 1;
    steer = 0;
    brake = false;
    brakeTime = 0;
    carWheels.setting.handBrake = false;
    RemoveWheelShadows();
}

void CarControl::RemoveWheelShadows() {
    for (SceneObject* shadow : std::exchange(wheelShadows, {})) World::Destroy(shadow);
}

// Out of the way of those who finish later, along the right edge of the road.
float CarControl::SteerAside() const {
    const ScoreManager* scores = ScoreManager::instance;
    const PerfectRacerScript* racer = scores ? scores->racerScript.Get() : nullptr;
    if (!racer) return 0;
    constexpr float aside = 4.5f, nearest = 12, fullTurn = 20; // m, m, degrees
    const size_t count = racer->trackpoints.size();
    for (size_t i = 0; i < count; ++i) {
        const Transform& point = racer->trackpoints[(size_t(racer->currentTrackpointIndex) + i) % count]->transform;
        const Vector3 target = transform.ToLocalPoint(point.Position() + point.Right() * aside);
        if (target.z > nearest) return Clamp(std::atan2(target.x, target.z) * radiansToDegrees / fullTurn, -1.0f, 1.0f);
    }
    return 0;
}

void CarControl::AfterRaceEnded() {
    accel = steer = 0;
    if (carSounds.hornAudio) carSounds.hornAudio->Stop();
    if (carSounds.brakeAudio) carSounds.brakeAudio->volume = 0;
    if (cinema.endCinematics) {
        carWheels.setting.handBrake = true;
        brake = speed > 0.5f;
        brakeTime = brake ? brakeTime + Time::Delta() : 0;
    } else {
        if (!finishing) {
            MoveLetterbox(ScreenPos::MID);
            finishing = StartRoutine(StopAfterFinish());
        }
        carWheels.setting.handBrake = false;
        brake = false;
        brakeTime = 0;
        steer = SteerAside();
    }
    UpdateGameManagerData();
}

Routine CarControl::StopAfterFinish() {
    constexpr float rollOut = 1.6f; // s
    co_await Seconds(rollOut);
    cinema.endCinematics = true;
}

void CarControl::Destroyed() {
    Audio::configurationChanged.Remove(this);
    carMaker.reset();
    CarControlBase::Destroyed();
}

} // namespace zento

/*
 * Prepares the local player's car for a race and takes it through the phases from intro to result.
 * Initialize copies the tuning data out of CarSettings, overrides some of it with backend values,
 * connects camera, lights, sound and effects, and sets isReady last; until then Frame does nothing
 * and FixedStep runs only its base class part. Frame picks its work by the game status and leaves
 * throttle, steering and brake in members, which FixedStep turns into forces. After the finish,
 * StopAfterFinish sets cinema.endCinematics, which switches AfterRaceEnded from rolling to
 * braking.
 */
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
#include "game/race/FinishLine.h"
#include "game/race/ScoreManager.h"
#include "game/race/hud/ScoreDisplay.h"
#include "game/race/start/CinematicScreening.h"
#include "game/race/start/CountdownCamera_Multiplayer.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"
#include "game/vehicle/effects/Skidmarks.h"

#include <cmath>

namespace zento {

static const RegisterComponent<CarControl> carControl("CarControl");

// Objects of the race scene are optional here, because tests use a car without them.

// ---- set-up ----

void CarControl::FirstFrame() { Audio::configurationChanged.Add(this, &CarControl::OnAudioConfigurationChanged); }

// The order of the steps matters: CopySettings fills members that later steps read, such as
// carWheels, emissionLights and nearCamTargetPos, and FindValuesAndAssign then replaces some of
// the tuning values. Without a CarSettings that has exactly four wheels, the car logs an error and
// never becomes ready.
void CarControl::Initialize(SceneObject* rabbitCam, Skidmarks* _skidMarks) {
    CarSettings* settings = object.Get<CarSettings>();
    if (!settings || settings->wheels.size() != 4) return LogError(object.Path(), ": there is no car with wheels to drive");
    const GameManager& game = *GameManager::instance;
    ConnectToScene();

    const bool isInvisible = carMaker && carMaker->carDetails && carMaker->carDetails->invisibility == 1;
    // Needs CarSettings itself, because wheelPositions is not among the copied values. An
    // invisible car gets no shadows, nor does one that joins a race under way.
    if (!GameManager::IsRaceUnderWay() && !isInvisible) AddWheelShadows(*settings);
    CopySettings(*settings);
    if (_skidMarks) ConnectSkidmarks(*_skidMarks);
    AddCommentary();

    SetAudioSources();
    // Has to be known before SetUpLights, which chooses the brightness of the lights by it.
    isNightMap = game.isNightMap;
    SetUpLights();
    isdust = game.map_name != "CITY";
    StraightenFrontWheelModels();
    AddEffects();
    SetUpCamera(rabbitCam);
    EnableNitrous();
    FindValuesAndAssign();

    SetUpPhysics();
    SetUpEngineSound();
    // The steps below work on the copies in this class and must not touch settings any more.
    World::Destroy(settings);
    FindBodyColliders();
    if (!game.Is_Multiplayer) SetCountDownMultiplayer(); // in multiplayer races, MultiplayerPlayersController calls this

    inputAIControlled = game.isAiControlled;
    AI_InputController& aiInput = object.Add<AI_InputController>();
    if (!inputAIControlled && game.shouldReadPlaystyleData) aiInput.SetListSize();
    AdjustPostProcessVol();
    isReady = true;
}

void CarControl::ConnectToScene() {
    GameManager& game = *GameManager::instance;
    game.cinematicScreening = World::FindComponent<CinematicScreening>();
    game.carControl = this;
    game.carTransform = &object;
    if (ScoreManager* scores = ScoreManager::instance) scores->scoreDisplay = object.GetInChildren<ScoreDisplay>();
    if (MultiplayerPlayersController* race = MultiplayerPlayersController::instance; race && race->finishLineScript) race->finishLineScript->AssignObjects();
}

void CarControl::StraightenFrontWheelModels() {
    if (carWheels.wheels.frontRight) carWheels.wheels.frontRight->transform.SetEuler({0, 180, 0});
    if (carWheels.wheels.frontLeft) carWheels.wheels.frontLeft->transform.SetEuler({});
}

void CarControl::SetUpPhysics() {
    obstacleBelowLayerMask = LayerMaskOf({"Car", "TrafficVehicle", "Bots", "Arrows", "WallCollider", "TopWallCollider"});
    // These three are taken after FindValuesAndAssign, so they hold the backend's friction and
    // brake power where it sent valid ones.
    tempFcStiffness = carWheels.frictionCurveValues.fcStiffness;
    tempBrakePower = carSetting.brakePower;
    tempMaxSteer = carSetting.maxSteerAngle;
    currentMotorTorque = wheels[0].collider->motorTorque;
    myRigidbody = object.Get<RigidBody>();
    myRigidbody->movableAxes = myRigidbody->turnableAxes = {1, 1, 1};
    centerOfMass = object.Find("CenterOfMass");
}

void CarControl::CopySettings(const CarSettings& settings) {
    // The array has room for four wheels; the size check in Initialize keeps this copy within it.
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
    const auto shadowTemplate = LoadBuiltIn<Template>("WheelShadow/WheelShadow");
    // Without the template no shadow is made, and a wheel without a position is left out. A list
    // shorter than four ends the loop early.
    for (size_t i = 0; shadowTemplate && i < 4 && i < settings.wheelPositions.size(); ++i) {
        SceneObject* shadow = settings.wheelPositions[i] ? shadowTemplate->Instantiate(settings.wheelPositions[i]) : nullptr;
        if (!shadow) continue;
        const bool isRight = !IsLeft(WheelSide(i));
        shadow->transform.SetLocalPosition({});
        shadow->transform.SetLocalEuler({0, isRight ? 180.0f : 0.0f, 0});
        wheelShadows.push_back(shadow);
    }
}

void CarControl::ConnectSkidmarks(Skidmarks& skidmarks) {
    skidmarks.Initialize(wheels);
    skidmarks.object.SetActive(true);
    // FixedStep calls this in each physics step, so the reference is checked every time in case
    // the skidmarks are gone before the car.
    _floorTypeUpdate = [marks = Ref<Skidmarks>(&skidmarks)](FloorType type) {
        if (marks) marks->UpdateFloorType(type);
    };
}

void CarControl::AddCommentary() {
    SceneObject* body = object.Find("BaseCar");
    if (!body || !commentaryTemplate) return;
    SceneObject* commentary = commentaryTemplate->Instantiate(body);
    if (commentary) commentary->transform.SetLocalPosition(comObjPosition);
}

void CarControl::SetUpLights() {
    if (!carMaker) return;
    SetUpTailLights();
    SetUpHeadLights();
}

void CarControl::SetUpTailLights() {
    tailLightIntensity = isNightMap ? emissionLights.tailLightIntensityNight : emissionLights.tailLightIntensityDay;
    MeshView* lights = carMaker->tailLightEmissionGO ? carMaker->tailLightEmissionGO->Get<MeshView>() : nullptr;
    if (!lights) return;
    // The lamps get their own copy of the material, so that changing its glow affects only this
    // car.
    emissionLights.brakeLight = lights->CurrentMaterial()->Copy();
    lights->SetMaterial(emissionLights.brakeLight);
    // Read before the next line scales it, so that tailLightEmissionColor stays the plain colour.
    // Read afterwards, it would already contain the intensity, and scaling it again would multiply
    // twice.
    tailLightEmissionColor = emissionLights.brakeLight->GetColour("_EmissionColor");
    emissionLights.brakeLight->SetColour("_EmissionColor", tailLightEmissionColor * tailLightIntensity);
}

// The headlights have several meshes, which all get the same copy of the strip's material.
void CarControl::SetUpHeadLights() {
    constexpr int stripMaterialIndex = 1, meshCount = 4;
    SceneObject* strip = carMaker->headLightStripGO;
    for (int i = 0; strip && i < meshCount; ++i) {
        MeshView* lights = strip->Child(i) ? strip->Child(i)->Get<MeshView>() : nullptr;
        // The strip is the second material, so a mesh with only one is skipped.
        if (!lights || lights->MaterialCount() <= stripMaterialIndex) continue;
        // The first suitable mesh supplies the copy and the others reuse it. That way the night
        // multiplier is applied once, not once per mesh.
        if (!emissionLights.headLightStrip) {
            emissionLights.headLightStrip = lights->CurrentMaterial(stripMaterialIndex)->Copy();
            headLightEmissionColor = emissionLights.headLightStrip->GetColour("_EmissionColor");
            if (isNightMap) emissionLights.headLightStrip->SetColour("_EmissionColor", headLightEmissionColor * emissionLights.headLightIntensityMultiplier);
        }
        lights->SetMaterial(emissionLights.headLightStrip, stripMaterialIndex);
    }
}

void CarControl::AddEffects() {
    gVfx = &object.Add<GamePlayVFX>();
    const int baseCarId = carMaker && carMaker->carDetails ? carMaker->carDetails->baseCarID : 0;
    gVfx->InitializePlayerCar(carWheels.wheels, baseCarId, carMaker ? carMaker->CarTrails.Get() : nullptr);
}

void CarControl::SetUpCamera(SceneObject* rabbitCam) {
    CameraControls* camera = CameraControls::instance;
    if (!camera || !rabbitCam) return;
    SceneObject& target = World::Copy(*rabbitCam, &object);
    // Only the rotation of this pose lasts: the next line replaces the position with the follow
    // point relative to the car.
    target.transform.SetPose(transform.Position(), transform.Rotation());
    target.transform.SetLocalPosition(nearCamTargetPos);
    camera->carScript = this;
    camera->car = &object;
    camera->carTarget = &target;
    // Called last, when carScript, car and carTarget already refer to this car.
    camera->SwitchTarget();
}

void CarControl::EnableNitrous() {
    // In these races carNitrous stays null and the camera is not subscribed, so code that uses
    // carNitrous has to check it.
    if (!GameManager::instance->isNitrousEnabled || GameManager::_gameMode == GameMode::BATTLERACE) return;
    carNitrous = &object.Add<CarNitrous>();
    if (CameraControls* camera = CameraControls::instance) camera->SubscribeToNitrousEvent();
}

void CarControl::FindValuesAndAssign() {
    GameDataManager* data = GameDataManager::instance;
    if (!data || !data->carGameplayData) return;
    const Attr& attr = *data->carGameplayData;
    // Keeps the template's value if the backend sends none, or one that can't be right.
    const auto assignIfValid = [](float& value, double backendValue) {
        if (std::isfinite(backendValue) && backendValue > 0) value = float(backendValue);
    };
    // Makes sure that gears[1] exists, whatever the template lists. Gears beyond the third are
    // dropped.
    carSetting.gears.resize(3);
    assignIfValid(carSetting.gears[1], attr.a.phy.cur_accl);
    constexpr float kmhPerShownSpeed = 0.6f;   // the backend sends the top speed that players see
    constexpr float backwardPerForward = 0.2f; // limit when reversing, as a fraction of the top speed
    // If the backend sends 300, the car's limit is 300 * 0.6 = 180 forwards and 180 * 0.2 = 36
    // backwards. A value of 0 or NaN is still invalid after the multiplication, so the template's
    // limit stays.
    assignIfValid(carSetting.LimitForwardSpeed, attr.t_s.phy.cur_t_s * kmhPerShownSpeed);
    assignIfValid(carSetting.LimitBackwardSpeed, attr.t_s.phy.cur_t_s * kmhPerShownSpeed * backwardPerForward);
    assignIfValid(carSetting.maxRPM, attr.t_s.phy.cur_rpm);
    assignIfValid(carSetting.brakePower, attr.b.phy.cur_b_p);
    WheelFrictionCurveValues& friction = carWheels.frictionCurveValues;
    assignIfValid(friction.fcStiffnessWhenBraking, attr.b.phy.cur_s);
    assignIfValid(friction.fcStiffness, attr.h.phy.cur_s);
    assignIfValid(friction.frontExtremumNonDriftingValue, attr.h.phy.cur_n_d_fev);
    assignIfValid(friction.frontExtremumDriftingValue, attr.h.phy.cur_d_fev);
    // In multiplayer the values serve for one set-up only; a later call without new data returns
    // at the top and keeps the template's values. This must stay the last step, because attr
    // refers to the data that is released here.
    if (GameManager::instance->Is_Multiplayer) data->carGameplayData.reset();
}

void CarControl::SetUpEngineSound() {
    res = carSounds.sounds ? carSounds.sounds->GetInChildren<EngineSound>() : nullptr;
    if (!res) return;
    // The simple sounds are switched off only when an EngineSound was found. Otherwise the method
    // has already returned and they remain the car's engine sound.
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

void CarControl::FindBodyColliders() {
    MeshCollider* body = object.GetInChildren<MeshCollider>();
    if (!body) return;
    // The body comes first, followed by the colliders of its direct children; deeper levels are
    // not searched.
    _collider.push_back(body);
    for (SceneObject* child : body->object.Children())
        if (MeshCollider* part = child->Get<MeshCollider>()) _collider.push_back(part);
}

void CarControl::SetCountDownMultiplayer() {
    const auto rigTemplate = LoadBuiltIn<Template>("Countdown/CountDown");
    SceneObject* rig = rigTemplate ? rigTemplate->Instantiate(&object) : nullptr;
    // If the template or its camera is missing, cinema.countdown stays as it was, and IntroCaller
    // does nothing when that is null.
    if (rig) cinema.countdown = rig->GetInChildren<CountdownCamera_Multiplayer>();
}

void CarControl::AdjustPostProcessVol() {
    CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->cam) return;
    const GameManager& game = *GameManager::instance;
    size_t quality = 2; // the best; only weak devices can choose less
    // The clamp keeps a stored setting usable as an index: 5 becomes 2, and -1 becomes 0.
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
        HoldFullThrottle();
        // Called in every frame of the countdown; after the first call the list is empty and
        // nothing is left to do.
        RemoveWheelShadows();
        CombustionEngineSoundFeeder();
        break;
    case GameStatus::Race:
    // The player goes on driving while the connection is restored, so both statuses share the same
    // work.
    case GameStatus::MultiplayerInGameReconnecting:
        RemoveWheelShadows(); // they are still there if the player reconnected and missed the countdown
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
    // This and the effects below run in each status, including those that the switch doesn't
    // handle.
    CarVisualSuspension();
    if (!gVfx) return;
    if (isdust) gVfx->DustParticle(floor, FractionOfTopSpeed());
    gVfx->CarTrails(FractionOfTopSpeed());
    CarSpeedLines();
}

void CarControl::FixedStep() {
    // Comes before the check, so the base class does its step even while the car isn't ready.
    CarControlBase::FixedStep();
    if (!isReady || GameManager::_gameStatus == GameStatus::AssetsDownloading) return;
    SetAndLimitSpeed();
    SetTempMaxSteerAngle();
    ChangeCenterOfMass();
    SetRelativeTorque();
    AdditionalForces();
    LightEmission();
    // Each step keeps nine tenths of the old value and adds a tenth of the target. With maxRPM
    // 5000 and full throttle from 0, the steps give 500, 950 and 1355, and the value then
    // approaches 5000. The pace therefore depends on the number of physics steps, not on the frame
    // rate.
    wantedRPM = carSetting.maxRPM * accel * 0.1f + wantedRPM * 0.9f; // follows the throttle smoothly
    smokeIntensity = speed / 50;
    // The counter is a member so that the methods called for a wheel can see which one is being
    // updated. After the loop it is 4, which is no valid index into wheels.
    for (currentRotationWheel = 0; currentRotationWheel < 4; ++currentRotationWheel) {
        WheelComponent& wheel = wheels[size_t(currentRotationWheel)];
        // A wheel without a collider gets no forces, but its flame direction is still updated.
        if (wheel.collider) WheelFunctionalities(wheel, *wheel.collider);
        RoadFlameDirection(currentRotationWheel);
    }
    ImmortalCarFX();
    if (_floorTypeUpdate) _floorTypeUpdate(floor);
    AirborneCheck();
    InvisibleCarEffects();
    PowerUps();
    InGameCommentries();
}

void CarControl::IntroCaller() {
    CountdownCamera_Multiplayer* countdown = cinema.countdown;
    // Without a countdown camera there is no intro to play or to skip.
    if (!countdown) return;
    const GameManager& game = *GameManager::instance;
    const CinematicScreening* letterbox = game.cinematicScreening;
    const bool hasPressedSkip = letterbox && letterbox->skipIntro;
    // A scene without a letterbox has no story to wait for, so the key can skip the intro there at
    // once.
    const bool hasStoryEnded = !letterbox || letterbox->storyEnded;
    // The key works only in single-player races and only after the story. The skip button on the
    // letterbox has neither condition here.
    const bool hasPressedSkipKey = !game.Is_Multiplayer && hasStoryEnded && Input::WasKeyPressed("numpadEnter");
    if (!hasPressedSkip && !hasPressedSkipKey) {
        countdown->CinematicIntro();
        return;
    }
    countdown->SkipIntro();
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
}

// The car starts by itself: the player only takes over when the race status changes to Race.
void CarControl::HoldFullThrottle() {
    accel = 1;
    currentDirection = forwardDirection;
    steer = 0;
    // Together with the next two lines, this clears braking left over from earlier, which would
    // work against the full throttle.
    brake = false;
    brakeTime = 0;
    carWheels.setting.handBrake = false;
}

void CarControl::RemoveWheelShadows() {
    for (SceneObject* shadow : wheelShadows) World::Destroy(shadow);
    wheelShadows.clear();
}

// Returns the steering that leads to the right edge of the road, where the car doesn't block players who finish later.
float CarControl::SteeringTowardsTrackSide() const {
    const ScoreManager* scores = ScoreManager::instance;
    const PerfectRacerScript* racer = scores ? scores->racerScript.Get() : nullptr;
    // With no track to follow, the car rolls straight on.
    if (!racer) return 0;
    constexpr float distanceFromMiddle = 6.5f; // m
    constexpr float minDistanceAhead = 12;     // m
    constexpr float fullSteeringAngle = 20;    // degrees; if the target is further to the side, the car steers fully
    const size_t count = racer->trackpoints.size();
    // Starts at the current track point and wraps around at the end of the list: with 10 points
    // and index 8 the order is 8, 9, 0, 1 and so on. An empty list skips the loop, so the
    // remainder is never taken by 0.
    for (size_t i = 0; i < count; ++i) {
        const Transform& point = racer->trackpoints[(size_t(racer->currentTrackpointIndex) + i) % count]->transform;
        // In the car's own coordinates z points ahead and x to the right, so the distance test and
        // the angle need no further conversion.
        const Vector3 target = transform.ToLocalPoint(point.Position() + point.Right() * distanceFromMiddle);
        const bool isFarEnoughAhead = target.z > minDistanceAhead;
        if (!isFarEnoughAhead) continue;
        const float angleToTarget = std::atan2(target.x, target.z) * radiansToDegrees;
        // A target 3 m to the right and 20 m ahead lies at about 8.5 degrees, which gives a
        // steering of 0.43. One 10 m to the left and 15 m ahead lies at about -34 degrees and is
        // clamped to -1, full left.
        return Clamp(angleToTarget / fullSteeringAngle, -1.0f, 1.0f);
    }
    return 0;
}

// The car first rolls to the side of the road, then it brakes until it stands.
void CarControl::AfterRaceEnded() {
    // No throttle in either stage. The steering stays 0 while braking, but is set again below
    // while the car still rolls.
    accel = steer = 0;
    if (carSounds.hornAudio) carSounds.hornAudio->Stop();
    if (carSounds.brakeAudio) carSounds.brakeAudio->volume = 0;
    if (cinema.endCinematics) {
        carWheels.setting.handBrake = true;
        // Once the car has almost stopped, the brake is let go and brakeTime returns to 0; the
        // handbrake stays on and holds it.
        brake = speed > 0.5f;
        brakeTime = brake ? brakeTime + Time::Delta() : 0;
    } else {
        // This method runs in every frame after the race. The handle doubles as a mark that the
        // routine was started, so the bars move and the delay begins only once.
        if (!stopAfterFinish) {
            MoveLetterbox(ScreenPos::MID);
            stopAfterFinish = StartRoutine(StopAfterFinish());
        }
        carWheels.setting.handBrake = false;
        brake = false;
        brakeTime = 0;
        steer = SteeringTowardsTrackSide();
    }
    UpdateGameManagerData();
}

// Ends the rolling stage after its delay. AfterRaceEnded sees the flag in its next call and brakes
// from then on.
Routine CarControl::StopAfterFinish() {
    constexpr float secondsOfRolling = 1.6f;
    co_await Seconds(secondsOfRolling);
    cinema.endCinematics = true;
}

void CarControl::Destroyed() {
    // Undoes the registration from FirstFrame. The event is not owned by the car, so it would
    // otherwise keep calling a car that no longer exists.
    Audio::configurationChanged.Remove(this);
    carMaker.reset();
    CarControlBase::Destroyed();
}

} // namespace zento

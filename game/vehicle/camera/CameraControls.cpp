/*
 * Moves the camera once per frame, after other objects have moved. LateFrame picks one mode: the
 * player camera that a finger can tilt, the finish cinematics, the look at an exploded car, or the
 * normal chase. The chase first updates the driving direction, then distance and field of view,
 * then rotation and finally position, since each step uses results of earlier ones. Calls from
 * outside, such as CrashCamera or RearCam, mostly set flags, timers and target values. The frame
 * code reads these and approaches them smoothly, with velocities that it keeps from frame to
 * frame.
 */
#include "game/vehicle/camera/CameraControls.h"

#include "engine/data/Preferences.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "game/core/FilmQuality.h"
#include "game/core/FrameRate.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/controls/InputController.h"

namespace zento {

static const RegisterComponent<CameraControls> cameraControls("CameraControls");

namespace {

constexpr float minForwardSpeed = 1.1f; // m/s; only above this speed does the camera react to nitrous and to a car that starts

// Without a GameManager, dragging is off. The stored pitch is then neither loaded nor saved.
bool IsDraggingAllowed() { return GameManager::instance && GameManager::instance->camera360RotationEnabled; }

// Makes pitches comparable with limits that can be negative: 350 degrees becomes -10.
float SignedAngle(float degrees) { return DeltaAngle(0, degrees); } // from -180 to 180

Vector3 RandomVectorWithin(Vector3 range) {
    const auto randomWithin = [](float maximum) { return Random::Range(-maximum, maximum); };
    return Vector3{randomWithin(range.x), randomWithin(range.y), randomWithin(range.z)};
}

} // namespace

void CameraControls::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("cam", cam)("playerTarget", playerTarget)("isPlayerCamera", isPlayerCamera)("InGameVolumeExplosionProfile", InGameVolumeExplosionProfile);
    fields("distanceFromTarget", distanceFromTarget)("farCamAdditionalDistance", farCamAdditionalDistance)("pullbackOffset", pullbackOffset);
    fields("brakeOffset", brakeOffset)("maxCrashOffset", maxCrashOffset)("defaultFOV", defaultFOV)("topSpeedDifferenceInFOV", topSpeedDifferenceInFOV);
    fields("noAccelDifferenceInFOV", noAccelDifferenceInFOV)("rearCamFOV", rearCamFOV)("rearCamPreviousFOV", rearCamPreviousFOV);
    fields("pullbackFOV", pullbackFOV)("brakeFOV", brakeFOV)("nitrousSingleOffset", nitrousSingleOffset)("nitrousSingleFOV", nitrousSingleFOV);
    fields("nitrousDoubleOffset", nitrousDoubleOffset)("nitrousDoubleFOV", nitrousDoubleFOV)("shotFOVChange", shotFOVChange);
    fields("xAxisHighRotation", xAxisHighRotation)("xAxisLowRotation", xAxisLowRotation)("xAxisDriftRotation", xAxisDriftRotation);
    fields("zAxisRotationMax", zAxisRotationMax)("xAxisRubberBandMultiplier", xAxisRubberBandMultiplier)("jitterValue", jitterValue);
    fields("xRotationSmoothDampTime", xRotationSmoothDampTime)("yRotationSmoothDampTime", yRotationSmoothDampTime);
    fields("zRotationSmoothDampTime", zRotationSmoothDampTime);
    // Describes a mask as a list of layer names and converts it in both directions. The mask is
    // captured by reference, which works because it is a member and outlives this function.
    const auto layers = [&fields](const char* name, LayerMask& mask) {
        fields.Property(
            name, [&mask] { return LayerNames(mask); }, [&mask](const std::vector<std::string>& names) { mask = LayerMaskOf(names); });
    };
    layers("obstacleLayers", obstacleLayers);
    layers("playerCamObstacleLayer", playerCamObstacleLayer);
}

// If there are several cameras, `instance` is the one that was created last.
void CameraControls::Created() { instance = this; }

void CameraControls::FirstFrame() {
    // The smoothed values start at their resting values. Otherwise the camera would zoom and glide
    // into place at the start.
    if (cam) tempFOV = cam->fieldOfView;
    tempDistance = distanceFromTarget;
    camPlacement = CameraPlacement(Preferences::GetInt("CamPlacement", int(CameraPlacement::Near)));
    if (IsDraggingAllowed()) xAxisDefaultRotation = Clamp(Preferences::GetFloat("CamXAngle", 15), 0.0f, 30.0f);
    // Needs the placement that was loaded above, since it derives the additional distance from it.
    SetNewCameraPlacement();
    SwitchTarget();
    InputController::camChangeAction.Add(this, &CameraControls::CameraSwitch);
    InputController::rearCamAction.Add(this, &CameraControls::RearCam);
}

void CameraControls::Destroyed() {
    // LateFrame no longer runs after this, so nothing else here would switch the quality back.
    SetCinematicQuality(false);
    // The actions are static and outlive this camera. Without the removal, they would call a
    // destroyed object.
    InputController::camChangeAction.Remove(this);
    InputController::rearCamAction.Remove(this);
    Preferences::SetInt("CamPlacement", int(camPlacement));
    if (IsDraggingAllowed()) Preferences::SetFloat("CamXAngle", xAxisDefaultRotation);
}

// ---- calls from the car, power-ups, weapons and screens ----

void CameraControls::SwitchTarget() { target = isPlayerCamera ? playerTarget : carTarget; }
void CameraControls::SetFarClip(float farClip) {
    if (cam) cam->farDistance = farClip;
}

// Toggles between near and far. From the front camera it goes to near, and it never selects the
// front camera itself.
void CameraControls::CameraSwitch() {
    if (camPlacement == CameraPlacement::Near) camPlacement = CameraPlacement::far;
    else if (camPlacement == CameraPlacement::far || camPlacement == CameraPlacement::Front) camPlacement = CameraPlacement::Near;
    SetNewCameraPlacement();
}
void CameraControls::SetNewCameraPlacement() { tempAdditionalDistance = camPlacement == CameraPlacement::far ? farCamAdditionalDistance : 0; }

// A value of 1 asks for the rear view, and any other value ends it. During a cinematic, a value of
// 1 also ends a rear view that is still on.
void CameraControls::RearCam(int isActive) {
    const bool isInCinematic = finishLineCinematics || !GameManager::IsRaceUnderWay();
    if (isActive == 1 && !isInCinematic) StartRearCam();
    else if (rearCam) StopRearCam();
}
// Setting the field of view once is enough: while rearCam is set, FollowCar returns before the
// code that changes it.
void CameraControls::StartRearCam() {
    if (cam) cam->fieldOfView = rearCamFOV;
    rearCam = true;
}
void CameraControls::StopRearCam() {
    rearCam = false;
    if (cam) cam->fieldOfView = rearCamPreviousFOV;
    if (!target) return;
    // Jumps straight back behind the car. The rotation has to be set first, because the position
    // is calculated from the new forward direction.
    transform.SetEuler({xAxisDefaultRotation, target->transform.Euler().y, 0});
    transform.SetPosition(target->transform.Position() - transform.Forward() * (tempDistance + tempAdditionalDistance));
}

void CameraControls::SubscribeToNitrousEvent() { CarNitrous::nitrousUsage.Add(this, &CameraControls::NitrousUsageCallback); }
// The type stays valid until the next event. It affects the distance, the field of view and the
// rush effect.
void CameraControls::NitrousUsageCallback(int type) { nitrousType = type; }

// Turns the impact into a strength from 0.1 to 1, which is reached at 20. An impact of 10 gives
// 0.5, so the camera aims halfway between its current offset and maxCrashOffset, and likewise for
// the field of view.
void CameraControls::CrashCamera(float impact) {
    const bool isWeakerThanCurrentCrash = carCrashed && impact <= collisionImpact;
    if (isWeakerThanCurrentCrash) return;
    collisionImpact = impact;
    const float strength = Clamp(impact / 20, 0.1f, 1.0f);
    carCrashed = true;
    // Impacts up to 2 move the camera but don't shake it. Stronger ones shake it with at least
    // 0.5: an impact of 5 has a strength of only 0.25 but still gets 0.5.
    crashJitterMultiplier = impact > 2 ? std::max(strength, 0.5f) : 0;
    crashOffset = Lerp(maxCrashOffset, tempOffset, 1 - strength);
    crashFOV = Lerp(brakeFOV, tempFOV, 1 - strength);
    crashTimerLimit = 0.2f;
    crashTimer = 0;
    crashJitter = true;
    // The timer of an earlier crash would otherwise end the new shaking too soon. The shaking
    // lasts longer than the change of distance, which ends after crashTimerLimit.
    crashShake.Stop();
    constexpr float shakeSeconds = 0.5f;
    crashShake = CallAfter(shakeSeconds, [this] {
        crashJitter = false;
        crashJitterMultiplier = 0;
    });
}

void CameraControls::WeaponShotCameraPullback() {
    shootFOVTimer = 0;
    weaponShot = true;
}

// Jumps to the pulled-back view without smoothing. The velocities are cleared too, or the camera
// would carry on with its movement from before the teleport.
void CameraControls::TeleportCameraSnapping() {
    tempOffset = pullbackOffset;
    tempFOV = pullbackFOV;
    offsetVelocity = fovVelocity = 0;
}

void CameraControls::RecoveryCameraPlacement(const SceneObject& targetPosition) {
    isReverse = false; // the car may have driven backwards before it was respawned
    reverseTimer = 0;
    // Places the camera behind the respawned car at once. The angle is applied before the
    // position, which depends on the camera's forward direction.
    targetAngle = {xAxisDefaultRotation, targetPosition.transform.Euler().y, 0};
    tempDistance = distanceFromTarget;
    transform.SetEuler(targetAngle);
    transform.SetPosition(targetPosition.transform.Position() - transform.Forward() * (tempDistance + tempAdditionalDistance));
}

void CameraControls::FollowOpponent(SceneObject& opponent) {
    // Forget what happened to the player's own car.
    finishLineCinematics = startLookAt = lookAtRestart = isReverse = isBoosted = isDragged = false;
    reverseTimer = 0;
    nitrousType = CarNitrous::notInUse;
    object.SetParent(nullptr); // the camera may still be attached to the player's car

    constexpr Vector3 offsetBehindCar{0, 1.5f, -5};
    const Vector3 opponentPosition = opponent.transform.Position();
    // The offset turns with the opponent, so the camera starts behind the car whatever its
    // direction.
    const Vector3 cameraPosition = opponentPosition + opponent.transform.ToWorldDirection(offsetBehindCar);
    transform.SetPose(cameraPosition, Quaternion::LookRotation(opponentPosition - cameraPosition));
    // Only the followed object changes. carScript stays the same, and FollowedCar supplies the
    // speed and steering of the watched car.
    car = &opponent;
    if (!carTarget) return;
    carTarget->SetActive(true);
    // The camera follows carTarget, so attaching it to the opponent, 1 m above its origin, is what
    // redirects the view.
    carTarget->SetParent(&opponent, SceneObject::KeepPose::Local);
    carTarget->transform.SetLocalPosition({0, 1, 0});
    carTarget->transform.SetLocalRotation({});
}

// ---- in each frame ----

void CameraControls::LateFrame() {
    // Set in each frame from the current state, so no mode has to switch the quality off when it
    // ends.
    SetCinematicQuality(finishLineCinematics || GameManager::_gameStatus == GameStatus::Intro);
    if (!target) return;
    if (isPlayerCamera) {
        UpdateDrag();
        if (cam) cam->fieldOfView = defaultFOV;
        RotateByDrag();
        transform.SetEuler(targetAngle);
        PlaceBehindTarget(playerCamDistance, playerCamDistance, 0.3f, playerCamObstacleLayer);
    } else if (finishLineCinematics) {
        ShowFinish();
    } else if (startLookAt) {
        LookAtExplodedCar();
    } else {
        FollowCar();
    }
    // Raised last, so listeners see the final pose of this frame.
    moved.Raise();
}

// Returns false during the intro, for example, when CountdownCamera_Multiplayer moves the camera.
static bool IsCarFollowed(GameStatus status) {
    switch (status) {
    case GameStatus::RaceCountDown:
    case GameStatus::Race:
    case GameStatus::Recovery:
    case GameStatus::Result:
    case GameStatus::WaitingForResult:
    case GameStatus::MultiplayerInGameReconnecting:
    case GameStatus::GamePause: return true; // the car still moves in the frame in which the player pauses the race
    default: return false;
    }
}

void CameraControls::FollowCar() {
    if (!IsCarFollowed(GameManager::_gameStatus) || !carScript || !car) return;
    // The rear view skips the steps below, so the timers and smoothed values of the chase stand
    // still meanwhile.
    if (rearCam) return ShowRearView();
    UpdateDrivingDirection();
    if (camPlacement != CameraPlacement::Front && IsDraggingAllowed()) UpdateDrag();
    UpdateDistanceAndFieldOfView();
    UpdateRotation();
    UpdatePosition();
}

// Prefers the car that the player is watching. If there is none, carScript must not be null, which
// FollowCar checks before it calls the methods that need this.
const CarControlBase& CameraControls::FollowedCar() const {
    const auto* players = MultiplayerPlayersController::instance.Get();
    const CarControlBase* watchedCar = players ? players->spectatingPlayerCarControl.Get() : nullptr;
    return watchedCar ? *watchedCar : *carScript;
}

// The speed comes from the followed car, but the limit comes from carScript. With a limit of 200,
// a speed of 150 gives 0.75. A missing limit gives 0 and avoids a division by zero.
float CameraControls::FractionOfTopSpeed() const {
    const float speedLimit = carScript ? carScript->carSetting.LimitForwardSpeed : 0;
    return speedLimit > 0 ? Clamp01(FollowedCar().speed / speedLimit) : 0;
}
Vector3 CameraControls::ToWorldPointAtCar(Vector3 localPoint) const { return car ? car->transform.ToWorldPoint(localPoint) : transform.Position(); }

// Between -2 and 2, the last direction and its timer stay as they are, so a car that rolls slowly
// back and forth doesn't make the camera change its mind. The camera also stops turning with the
// car in this range.
void CameraControls::UpdateDrivingDirection() {
    const float forwardSpeed = FollowedCar().carLocalVelocity.z;
    if (forwardSpeed < -2) {
        isReverse = true;
        reverseTimer += Time::Delta();
    } else if (forwardSpeed > 2) {
        isReverse = false;
        reverseTimer = 0;
    }
    resetRotation = std::abs(forwardSpeed) > 2;
}

// ---- distance and field of view ----

void CameraControls::UpdateDistanceAndFieldOfView() {
    const CarControlBase& followed = FollowedCar();
    const bool isDrifting = GameManager::instance && GameManager::instance->isDrifting;
    const bool isSteeringFully = std::abs(followed.steer) == 1;
    const bool isAcceleratingStraight = followed.carLocalVelocity.z > 0 && followed.accel > 0.3f && !isDrifting && !isSteeringFully;
    // Calculated before the view target is chosen, because the normal view and the weapon shot
    // build on it. With a default of 60 and a difference of 10, half of the top speed gives 65.
    tempDefaultFOV = defaultFOV + (isAcceleratingStraight ? topSpeedDifferenceInFOV : noAccelDifferenceInFOV) * FractionOfTopSpeed();

    // A weapon shot has priority over a crash. The crash timer stands still during the shot, so
    // the rest of the crash view follows afterwards.
    if (weaponShot) ApproachViewTarget(AdvanceWeaponShot());
    else if (carCrashed) ApproachViewTarget(AdvanceCrash());
    else ApproachViewTarget(ViewTargetForDriving());
    if (!cam) return;
    cam->fieldOfView = tempFOV;
    constexpr float rushAtTopSpeed = 0.3f, rushWithNitrous = 0.2f;
    // The square keeps the effect weak at medium speed: half of the top speed gives 0.3 * 0.25 =
    // 0.075. Top speed with nitrous gives 0.5.
    const float rush = rushAtTopSpeed * FractionOfTopSpeed() * FractionOfTopSpeed() + (nitrousType != CarNitrous::notInUse ? rushWithNitrous : 0);
    // Changes by at most 1 per second, so going from 0 to 0.5 takes half a second.
    cam->rush = MoveTowards(cam->rush, rush, Time::Delta());
}

void CameraControls::ApproachViewTarget(const ViewTarget& viewTarget) {
    // The smoothing velocities belong to the previous target. Keeping them would let the camera
    // overshoot when the situation changes.
    if (viewTarget.situation != currentSituation) offsetVelocity = fovVelocity = 0;
    currentSituation = viewTarget.situation;
    // A weapon shot sets no distance offset, so the camera keeps the one that it has and only the
    // field of view changes.
    const bool changesDistance = viewTarget.situation != Situation::WeaponShot;
    if (changesDistance) tempOffset = SmoothDamp(tempOffset, viewTarget.distanceOffset, offsetVelocity, viewTarget.smoothTime, Time::Delta());
    tempFOV = SmoothDamp(tempFOV, viewTarget.fieldOfView, fovVelocity, viewTarget.smoothTime, Time::Delta());
}

// Plays the curve shotFOVChange once within shootPullbackTime. The frame that clears the flag
// still returns the end of the curve.
CameraControls::ViewTarget CameraControls::AdvanceWeaponShot() {
    shootFOVTimer += Time::Delta();
    if (shootFOVTimer >= shootPullbackTime) weaponShot = false;
    const float fovChange = shootFOVDifference * shotFOVChange.At(Clamp01(shootFOVTimer / shootPullbackTime));
    return {.situation = Situation::WeaponShot, .fieldOfView = tempDefaultFOV + fovChange, .smoothTime = shootPullbackTime};
}

CameraControls::ViewTarget CameraControls::AdvanceCrash() {
    crashTimer += Time::Delta();
    if (crashTimer >= crashTimerLimit) carCrashed = false;
    return {.situation = Situation::Crash, .distanceOffset = crashOffset, .fieldOfView = crashFOV, .smoothTime = crashTimerLimit};
}

// The order of the checks is the priority: nitrous, then starting or a boost, then braking, then
// normal driving. A car that accelerates from a standstill with nitrous therefore gets the nitrous
// view.
CameraControls::ViewTarget CameraControls::ViewTargetForDriving() const {
    const CarControlBase& followed = FollowedCar();
    const float forwardSpeed = followed.carLocalVelocity.z;
    const bool isDrivingForward = forwardSpeed > minForwardSpeed;
    if (isDrivingForward && nitrousType == CarNitrous::singleUse)
        return {.situation = Situation::Nitrous, .distanceOffset = nitrousSingleOffset, .fieldOfView = nitrousSingleFOV, .smoothTime = 1};
    // Covers every type of nitrous use except singleUse, which has already been handled.
    if (isDrivingForward && nitrousType != CarNitrous::notInUse)
        return {.situation = Situation::Nitrous, .distanceOffset = nitrousDoubleOffset, .fieldOfView = nitrousDoubleFOV, .smoothTime = 1};

    const bool isStarting = isDrivingForward && followed.accel > 0 && followed.speed <= 25;
    if (isStarting || isBoosted) return {.situation = Situation::PullBack, .distanceOffset = pullbackOffset, .fieldOfView = pullbackFOV, .smoothTime = 1};

    const bool isBraking = forwardSpeed > 2 && followed.brake && followed.speed > 5;
    // isDragged gives the car the same view as braking. It is separate from isDragging, which is
    // about the finger on the screen.
    if (isBraking || isDragged) return {.situation = Situation::Brake, .distanceOffset = brakeOffset, .fieldOfView = brakeFOV, .smoothTime = 0.5f};
    return {.situation = Situation::Normal, .distanceOffset = 0, .fieldOfView = tempDefaultFOV, .smoothTime = 0.5f};
}

// ---- rotation ----

void CameraControls::UpdateRotation() {
    // The front camera takes over the target's rotation without smoothing, as if it were fixed to
    // the car.
    if (camPlacement == CameraPlacement::Front) {
        targetAngle = target->transform.Euler();
        AddJitter();
    } else if (rotationControlledByUser && IsDraggingAllowed()) {
        RotateByDrag();
    } else if (resetRotation || rubberBandXaxis || crashJitter || weaponJitter) {
        // A landing swing or shaking also needs this while the car stands. Otherwise it would
        // freeze halfway.
        RotateAutomatically();
    } else { // the camera doesn't turn while the car stands
        // Without this, the camera would continue its old turn when the car starts again.
        angleVelocity = {};
        return;
    }
    transform.SetEuler(targetAngle);
}

void CameraControls::RotateAutomatically() {
    // Starts from the real rotation, which includes the jitter of earlier frames. The smoothing
    // below pulls the camera back, so the jitter can't carry it away. The pitch detection also
    // reads this angle, so this has to come first.
    targetAngle = transform.Euler();
    const PitchTarget pitch = DetectJumpsAndChoosePitch();
    const float roll = zAxisRotationMax * Clamp(FollowedCar().steer, -1.0f, 1.0f);
    targetAngle.x = SmoothDampAngle(targetAngle.x, pitch.angle, angleVelocity.x, pitch.smoothTime, Time::Delta());
    TurnWithCar();
    targetAngle.z = SmoothDampAngle(targetAngle.z, roll, angleVelocity.z, zRotationSmoothDampTime, Time::Delta());
    AddJitter();
}

void CameraControls::TurnWithCar() {
    constexpr float reverseDelay = 2; // seconds of driving backwards until the camera looks in that direction
    const bool looksBackwards = isReverse && reverseTimer >= reverseDelay;
    // Once the delay is over, a car that faces 30 degrees makes the camera turn to 210.
    const float yaw = target->transform.Euler().y + (looksBackwards ? 180 : 0);
    targetAngle.y = SmoothDampAngle(targetAngle.y, yaw, angleVelocity.y, yRotationSmoothDampTime, Time::Delta());
}

// The camera looks down while the car falls, and up while it rises. After a landing, it swings.
CameraControls::PitchTarget CameraControls::DetectJumpsAndChoosePitch() {
    const CarControlBase& followed = FollowedCar();
    const float verticalSpeed = followed.myRigidbody ? followed.myRigidbody->Velocity().y : 0;
    const float previousVerticalSpeed = previousYVelocityCar;
    // Stored before the early return below, so that the value stays current during a swing and the
    // first check after it compares neighbouring frames.
    previousYVelocityCar = verticalSpeed;
    if (rubberBandXaxis) return ContinueLandingSwing();

    const bool wasFalling = previousVerticalSpeed < 0 && previousVerticalSpeed < verticalSpeed;
    // A landing is a fall that is slowed by more than 5 m/s within one frame. From -8 to -1 the
    // difference is 7, which counts. From -4 to 0 it is only 4, which doesn't.
    const bool hasLanded = wasFalling && std::abs(previousVerticalSpeed) - std::abs(verticalSpeed) > 5;
    if (hasLanded) {
        rubberBandXaxis = true;
        rubberBandTimer = 0;
        // The swing starts from the current pitch. The clamp keeps it within the usual limits,
        // even if jitter or a steep slope has moved the camera beyond them.
        rubberBandXStartRotation = Clamp(SignedAngle(targetAngle.x), xAxisLowRotation, xAxisHighRotation);
        return {target->transform.Euler().x, xRotationSmoothDampTime};
    }
    const bool isFalling = verticalSpeed < -2;
    const bool isRising = verticalSpeed > 2;
    // Looks further down the faster the car falls: at -20 m/s the pitch is 0.75 of
    // xAxisHighRotation, and from -40 m/s on it is the whole angle.
    if (isFalling) return {xAxisHighRotation * 0.5f * (1 + Clamp01(verticalSpeed / -40)), xRotationSmoothDampTime * 0.8f};
    // Grows with the speed as well: 12.5 m/s gives half of xAxisLowRotation, and 25 m/s or more
    // gives all of it.
    if (isRising) return {xAxisLowRotation * Clamp01(verticalSpeed / 25), xRotationSmoothDampTime * 1.2f};

    const WheelSetting& wheels = carScript->carWheels.setting;
    const bool isOwnCar = &followed == carScript.Get();
    // For the player's own car, a drift needs the handbrake too. For a watched car, only its
    // isDrifting flag is used.
    const bool isDrifting = isOwnCar ? wheels.handBrake && wheels.isDrifting : followed.isDrifting;
    return {isDrifting ? xAxisDriftRotation : xAxisDefaultRotation, xRotationSmoothDampTime};
}

// Blends between two pitches with a curve: a curve value of 1 gives the pitch at the landing, and
// 0 gives xAxisLowRotation. The curve is read at half speed, so the 1.5 seconds cover it from 0 to
// about 0.75.
CameraControls::PitchTarget CameraControls::ContinueLandingSwing() {
    constexpr float swingSeconds = 1.5f, smoothTime = 0.1f;
    rubberBandTimer += Time::Delta();
    if (rubberBandTimer >= swingSeconds) rubberBandXaxis = false;
    const float fraction = xAxisRubberBandMultiplier.At(rubberBandTimer * 0.5f);
    return {xAxisLowRotation + (rubberBandXStartRotation - xAxisLowRotation) * fraction, smoothTime};
}

// Shakes the camera. The shaking from weapons and crashes is a random walk: its steps grow with the square root of the time since the last
// step, which makes the shaking equally strong at any frame rate.
void CameraControls::AddJitter() {
    // Counts the time since the last step. The early returns below don't reset it, so the time
    // adds up until a step is due.
    jitterTimer += Time::Delta();
    const float speedFraction = FractionOfTopSpeed();
    if (weaponJitter) {
        targetAngle += Random::InUnitBall() * ((speedFraction + 1) * weaponJitterFrequency * weaponJitterMultiplier * std::sqrt(FramesAt60Fps()));
    } else if (crashJitter) {
        constexpr float minSecondsBetweenSteps = 0.02f;
        if (jitterTimer < minSecondsBetweenSteps) return;
        constexpr float usualFrames = 2; // frames between two steps at 60 frames per second
        // At 120 frames per second, a step comes after 3 frames, which are 1.5 frames at 60, so it
        // is sqrt(0.75) = 0.87 times as large as usual. The upper limit matters for the first
        // step: the timer may still hold almost 0.1 seconds, or 6 frames, from normal driving.
        const float frames = std::min(FramesAt60Fps(jitterTimer), std::max(FramesAt60Fps(), usualFrames));
        targetAngle += Random::InUnitBall() * (crashJitterFrequency * crashJitterMultiplier * std::sqrt(frames / usualFrames));
    } else {
        const bool isPushed = isBoosted || isDragged;
        const float secondsBetweenSteps = isPushed || camPlacement == CameraPlacement::Front ? 0.05f : 0.1f;
        if (jitterTimer < secondsBetweenSteps) return;
        // Grows with the speed, so a standing car isn't shaken.
        targetAngle += RandomVectorWithin(jitterValue) * (speedFraction * (isPushed ? 1.5f : 1));
    }
    jitterTimer = 0;
}

// ---- position ----

// Places the camera behind the target at the wanted distance, or in front of an object that blocks the view. To find such an object, a box with
// this half size is moved from the target towards the camera, as far as `castDistance`.
void CameraControls::PlaceBehindTarget(float wantedDistance, float castDistance, float halfSize, LayerMask layers) {
    constexpr float minDistance = 3; // m; any closer, the camera would be inside the car
    const Vector3 targetPosition = target->transform.Position();
    // The search goes towards the camera's present position, while the final position lies along
    // its viewing direction. The two can differ while the camera turns.
    const Vector3 directionToCamera = (transform.Position() - targetPosition).Normalized();
    const auto obstacle =
        Physics::BoxCast(targetPosition, {halfSize, halfSize, halfSize}, transform.Rotation(), directionToCamera, castDistance, layers, Triggers::Report);
    // With a wanted distance of 6, an obstacle at 4 m gives 4, and one at 2 m gives the minimum of
    // 3.
    const float distance = obstacle ? std::max(obstacle->distance, minDistance) : wantedDistance;
    tempDistance = SmoothDamp(tempDistance, distance, distanceVelocity, 0.1f, Time::Delta());
    // Uses the camera's forward direction, so the rotation of this frame must already be set. The
    // target then stays in the middle of the picture.
    transform.SetPosition(targetPosition - transform.Forward() * tempDistance);
}

void CameraControls::UpdatePosition() {
    if (camPlacement == CameraPlacement::Front) {
        transform.SetPosition(ToWorldPointAtCar(carScript->frontCamTargetPos));
        return;
    }
    const float distance = distanceFromTarget + tempAdditionalDistance;
    // tempOffset changes only the wanted distance. The search for obstacles uses the distance
    // without it.
    PlaceBehindTarget(distance + tempOffset, distance, 0.5f, obstacleLayers);
}

void CameraControls::ShowRearView() {
    // Moves the camera to its point on the car and turns it to the target first, because
    // PlaceBehindTarget takes both the search direction and the viewing direction from this pose.
    const Vector3 cameraPosition = ToWorldPointAtCar(carScript->rearCamTargetPos);
    transform.SetPosition(cameraPosition);
    transform.LookAt(target->transform.Position());
    PlaceBehindTarget(Distance(cameraPosition, target->transform.Position()) + tempOffset, distanceFromTarget, 0.5f, obstacleLayers);
}

// ---- dragging the view ----

// Returns the finger that drags the view. If there is none, returns a finger that can start a drag, or null.
const Touch* CameraControls::FindDragTouch() const {
    // Without a camera the rectangle is empty. No position lies inside it, so no drag can start.
    const Rect screen = cam ? cam->PixelRect() : Rect{};
    const auto isInDragArea = [&](Vector2 position) {
        // The offsets are fractions of the screen that are cut off at both edges: 0.1 leaves the
        // middle 80 percent.
        return position.x > screen.width * xDragOffset && position.x < screen.width * (1 - xDragOffset) && position.y > screen.height * yDragOffset &&
               position.y < screen.height * (1 - yDragOffset);
    };
    // While a finger is being tracked, other fingers can't take over the drag.
    const bool canStartDrag = touchFingerID < 0 && touchInRegion && GameManager::_gameStatus == GameStatus::Race;
    for (const Touch& touch : Input::Touches())
        if (touch.id == touchFingerID || (canStartDrag && isInDragArea(touch.position))) return &touch;
    return nullptr;
}

// The view goes through three states: a finger drags it, it is held for camResetDelay seconds
// after the drag, and then the automatic rotation takes over again. rotationControlledByUser is
// true in the first two.
void CameraControls::UpdateDrag() {
    const Touch* touch = FindDragTouch();
    touchFingerID = touch ? touch->id : -1;

    // Only a touch that has just begun starts a drag. A finger that slides into the area doesn't.
    if (touch && touch->phase == Touch::Phase::Began && !isDragging) {
        isDragging = rotationControlledByUser = true;
        isHeldAfterDrag = false;
        resetTimer = 0;
    }
    if (isDragging && touch) dragInput -= touch->delta.y; // in long frames, even the first and the last event of a drag contain movement
    const bool isLifted = touch && (touch->phase == Touch::Phase::Ended || touch->phase == Touch::Phase::Cancelled);
    const bool hasLeftRegion = touch && !touchInRegion; // the finger may have moved on to the steering buttons
    if (isDragging && (isLifted || hasLeftRegion)) {
        isDragging = false;
        isHeldAfterDrag = true;
        touchFingerID = -1;
    } else if (!isDragging || !touch) {
        // Also reached if the finger vanishes without an end event. isHeldAfterDrag is still false
        // then, so the automatic rotation returns at once, without the delay.
        isDragging = false;
        resetTimer += Time::Delta();
        if (!isHeldAfterDrag || resetTimer >= camResetDelay) {
            isHeldAfterDrag = rotationControlledByUser = false;
            // Also drops the part of the drag that hasn't been applied yet, so that it can't move
            // the view at the next drag.
            resetTimer = dragInput = 0;
        }
    }
}

void CameraControls::RotateByDrag() {
    const float maxPitch = isPlayerCamera ? playerCamXAxisHighRotation : xAxisHighRotation;
    const float minPitch = isPlayerCamera ? playerCamXAxisLowRotation : xAxisLowRotation;
    // The rotation speed must not be 0, because the remaining drag is divided by degreesPerPixel
    // below.
    targetAngle = transform.Euler();
    const float pitch = SignedAngle(targetAngle.x);
    const float degreesPerPixel = 0.00256f * (isPlayerCamera ? playerCamRotationSpeedY : rotationSpeedY);
    // Limits the turn so that the pitch stays in range: at a pitch of 28 with a maximum of 30, a
    // drag of 5 degrees turns by 2, and the rest is lost. If the pitch is already at 33, the upper
    // limit is 0, so the view doesn't jump back but can only be dragged the other way.
    const float turn = Clamp(dragInput * degreesPerPixel, std::min(minPitch - pitch, 0.0f), std::max(maxPitch - pitch, 0.0f));
    targetAngle.x = SmoothDampAngle(pitch, pitch + turn, angleVelocity.x, 0.1f, Time::Delta());
    dragInput = (pitch + turn - targetAngle.x) / degreesPerPixel; // the rest of the drag, which the next frames apply
    // The finger controls only the pitch. The camera still turns with the car while it moves.
    if (!isPlayerCamera && resetRotation) TurnWithCar();
    targetAngle.z = SmoothDampAngle(targetAngle.z, 0, angleVelocity.z, zRotationSmoothDampTime, Time::Delta());
    // The dragged pitch becomes the new default, so the view stays there when the automatic
    // rotation takes over. Destroyed saves it if dragging is allowed.
    xAxisDefaultRotation = Clamp(SignedAngle(targetAngle.x), 5.0f, 30.0f);
}

// ---- the exploded car ----

void CameraControls::LookAtExplodedCar() {
    const auto* players = MultiplayerPlayersController::instance.Get();
    const bool isSpectating = players && players->spectatingPlayersJoinOrder != -1;
    // A player who only watches, or whose race is over, gets no respawn. The camera then just ends
    // this view after a longer time.
    const bool willRespawn = !isSpectating && !(carScript && carScript->raceCompleted);
    transform.LookAt(target->transform.Position());
    // The respawn has been requested. Until it happens, the camera keeps looking at the target
    // without shaking.
    if (lookAtRestart && willRespawn) return;
    carExplodedTimer += Time::Delta();
    jitterTimer += Time::Delta();
    // LookAt has just reset the rotation, so each shake lasts one frame and doesn't add up.
    targetAngle = transform.Euler();
    if (jitterTimer >= 0.05f) {
        jitterTimer = 0;
        targetAngle += RandomVectorWithin(jitterValue) * 3;
    }
    transform.SetEuler(targetAngle);

    const float lookSeconds = willRespawn ? 0.75f : 2.5f;
    if (carExplodedTimer < lookSeconds) return;
    // The next explosion has to start counting from 0.
    carExplodedTimer = jitterTimer = 0;
    if (willRespawn) lookAtRestart = true; // CarControl respawns the car when it sees this flag
    else startLookAt = lookAtRestart = false;
}

// ---- the finish ----

void CameraControls::ShowFinish() {
    // The order matters, because finishLineCinematicCount holds these values as numbers from 0 to
    // 3. Any other number ends the cinematics, and the next frame follows the car again.
    enum { CutShots, DroneFlight, Glide, Zoom };
    switch (finishLineCinematicCount) {
    case CutShots: ShowCutShots(); break;
    case DroneFlight: ShowDroneFlight(); break;
    case Glide: ShowGlide(); break;
    case Zoom: ShowZoom(); break;
    default: finishLineCinematics = false;
    }
}

// Shows each shot for 0.6 seconds. The end of the list or an empty entry ends the cinematics.
void CameraControls::ShowCutShots() {
    cutShotTimer -= Time::Delta();
    if (cutShotTimer <= 0) {
        cutShotTimer = 0.6f;
        ++currentShot;
    }
    const SceneObject* shot = currentShot < int(cutShots.size()) ? cutShots[size_t(currentShot)].Get() : nullptr;
    if (!shot) {
        finishLineCinematics = false;
        return;
    }
    // The pose is set again in each frame, so the correction for walls always starts from the
    // shot's own position.
    transform.SetPose(shot->transform.Position(), shot->transform.Rotation());
    KeepInFrontOfWalls();
}

// The drone is the first entry of angleShots, and the camera is its child. The drone flies along the other entries.
void CameraControls::ShowDroneFlight() {
    SceneObject* drone = angleShots.empty() ? nullptr : angleShots.front().Get();
    const SceneObject* nextPoint = currentAngle < int(angleShots.size()) ? angleShots[size_t(currentAngle)].Get() : nullptr;
    if (drone && nextPoint) {
        const float remainingDistance = GlideTowards(drone->transform, nextPoint->transform, 0.8f);
        // At the last point, the index stays and the drone hovers there. This method doesn't end
        // the cinematics itself.
        const bool isLastPoint = currentAngle + 1 >= int(angleShots.size());
        if (remainingDistance < 0.5f && !isLastPoint) ++currentAngle;
    }
    // The correction for walls moved the camera away from the drone in the last frame. This puts
    // it back before the walls are checked again.
    transform.SetLocalPosition({});
    transform.SetLocalRotation({});
    KeepInFrontOfWalls();
}

void CameraControls::ShowGlide() {
    if (showcase2Target) {
        const float remainingDistance = GlideTowards(transform, showcase2Target->transform, 1.5f);
        // Ends the glide. The camera then stays where it is and only watches the car.
        if (remainingDistance < 0.2f) showcase2Target = nullptr;
    }
    // Has to come after the glide, whose rotation it replaces with the view to the car.
    WatchFinishedCar();
}

void CameraControls::ShowZoom() {
    WatchFinishedCar();
    timer3 += Time::Delta();
    // Waits 2 seconds and then narrows the field of view to 40 degrees.
    if (timer3 >= 2 && cam) cam->fieldOfView = SmoothDamp(cam->fieldOfView, 40, fovVelocity, 0.5f, Time::Delta());
}

// Looks at the car until it has driven past and is far away. Then the camera follows it again.
void CameraControls::WatchFinishedCar() {
    constexpr float maxDistance = 20; // m
    const Vector3 carPosition = target->transform.Position();
    transform.LookAt(carPosition);
    const Vector3 toCar = carPosition - transform.Position();
    // The sign tells on which side of the camera the car is. A car 25 m away that is still
    // approaching gives a negative value and is watched further. The same distance beyond the
    // camera ends the scene.
    const bool hasDrivenPast = Dot(toCar, finishDirection) > 0;
    if (hasDrivenPast && toCar.Length() > maxDistance) finishLineCinematics = false;
}

// Moves the object one smoothed step and returns the distance that is left afterwards. The
// velocities are shared members, so only one object can glide at a time. The parameter hides the
// event `moved`.
float CameraControls::GlideTowards(Transform& moved, const Transform& destination, float smoothTime) {
    moved.SetPosition(SmoothDamp(moved.Position(), destination.Position(), showVelocity, smoothTime, Time::Delta()));
    const Vector3 from = moved.Euler(), to = destination.Euler();
    moved.SetEuler({SmoothDampAngle(from.x, to.x, angleVelocity.x, smoothTime, Time::Delta()),
                    SmoothDampAngle(from.y, to.y, angleVelocity.y, smoothTime, Time::Delta()),
                    SmoothDampAngle(from.z, to.z, angleVelocity.z, smoothTime, Time::Delta())});
    return Distance(moved.Position(), destination.Position());
}

// Moves the camera to the car's side of a wall between them. If the car is too close to the wall, the camera looks from above instead.
void CameraControls::KeepInFrontOfWalls() {
    constexpr float distanceFromWall = 0.4f;   // m
    constexpr float minDistanceFromCar = 3.2f; // m; any closer, the camera would be inside the car
    // Keeps the camera from standing exactly above the car: when it looks straight down, it has no defined up direction.
    constexpr float minSidewaysDistance = 0.3f; // m
    const Vector3 carPosition = ToWorldPointAtCar({0, 1, 0});
    const Vector3 carToCamera = transform.Position() - carPosition;
    // The ray goes 0.4 m beyond the camera, so a wall directly behind it counts too.
    const auto wall = Physics::RayCast(carPosition, carToCamera.Normalized(), carToCamera.Length() + distanceFromWall, obstacleLayers);
    if (!wall) return;
    // A wall at 5 m leaves 4.6 m, which is far enough, so the camera just moves closer along the
    // same line and keeps its rotation.
    const float freeDistance = std::max(wall->distance - distanceFromWall, minSidewaysDistance);
    if (freeDistance >= minDistanceFromCar) {
        transform.SetPosition(carPosition + carToCamera.Normalized() * freeDistance);
        return;
    }
    const Vector3 sidewaysOffset = Vector3{carToCamera.x, 0, carToCamera.z}.Normalized() * freeDistance;
    // Chooses the height so that the camera is exactly 3.2 m from the car. A wall at 2 m leaves
    // 1.6 m sideways, and the height is sqrt(10.24 - 2.56), about 2.77 m. The root can't be
    // negative, because freeDistance is below 3.2 here.
    const float height = std::sqrt(minDistanceFromCar * minDistanceFromCar - freeDistance * freeDistance);
    transform.SetPosition(carPosition + sidewaysOffset + Vector3::Up() * height);
    // The camera has left its old line to the car, so it has to be aimed again.
    transform.LookAt(carPosition);
}

} // namespace zento

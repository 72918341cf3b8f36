/*
 * Steers the race camera: behind the car, in front of it, looking back, on a wreck or in the shots
 * after the finish. LateFrame picks one of these modes; in the usual one FollowCar reads the car's
 * motion, eases the field of view and the offset, then the angles, and sets the position last,
 * because it is laid out along the new line of sight. Calls from elsewhere, such as CrashCamera or
 * NitrousUsageCallback, mostly leave flags and aims for the coming frames to ease towards. The
 * modes share SmoothDamp speeds, tempDistance and targetAngle, so a change of mode can carry
 * motion over.
 */
#include "game/vehicle/CameraControls.h"

#include "engine/data/Preferences.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "game/core/FilmQuality.h"
#include "game/core/FrameRate.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/InputController.h"

namespace zento {

static const RegisterComponent<CameraControls> cameraControls("CameraControls");

namespace {

constexpr float slowestForward = 1.1f; // m/s: from here on a push shows

bool MayTurnFreely() { return GameManager::instance && GameManager::instance->camera360RotationEnabled; }
// Euler angles may come as 350 where -10 is meant; in the latter form they can be compared with
// limits on both sides of 0.
float Signed(float degrees) { return DeltaAngle(0, degrees); }
float Either(float range) { return Random::Range(-range, range); }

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
    // Masks are written and read as lists of layer names instead of bits, so the stored data
    // doesn't depend on the layers' numbers.
    const auto layers = [&fields](const char* name, LayerMask& mask) {
        fields.Property(
            name, [&mask] { return LayerNames(mask); }, [&mask](const std::vector<std::string>& names) { mask = LayerMaskOf(names); });
    };
    layers("obstacleLayers", obstacleLayers);
    layers("playerCamObstacleLayer", playerCamObstacleLayer);
}

void CameraControls::Created() { instance = this; }

void CameraControls::FirstFrame() {
    if (cam) tempFOV = cam->fieldOfView;
    tempDistance = distanceFromTarget;
    // Must be known before SetNewCameraPlacement, which derives the additional distance from it.
    camPlacement = CameraPlacement(Preferences::GetInt("CamPlacement", int(CameraPlacement::Near)));
    if (MayTurnFreely()) xAxisDefaultRotation = Clamp(Preferences::GetFloat("CamXAngle", 15), 0.0f, 30.0f);
    SetNewCameraPlacement();
    SwitchTarget();
    InputController::camChangeAction.Add(this, &CameraControls::CameraSwitch);
    InputController::rearCamAction.Add(this, &CameraControls::RearCam);
}

// Puts back what this camera has changed outside itself: the film quality, which LateFrame may
// have left on, and the two subscriptions from FirstFrame. The placement is saved for FirstFrame
// to read next time, and so is the pitch if the view may be turned.
void CameraControls::Destroyed() {
    SetCinematicQuality(false);
    InputController::camChangeAction.Remove(this);
    InputController::rearCamAction.Remove(this);
    Preferences::SetInt("CamPlacement", int(camPlacement));
    if (MayTurnFreely()) Preferences::SetFloat("CamXAngle", xAxisDefaultRotation);
}

// ---- what others ask for ----

void CameraControls::SwitchTarget() { target = isPlayerCamera ? playerTarget : carTarget; }
void CameraControls::SetFarClip(float farClip) {
    if (cam) cam->farDistance = farClip;
}

// Switches between Near and far. From Front it goes to Near, so Front can't be reached from here.
// The camera doesn't jump to the new distance; PlaceBehind eases towards it.
void CameraControls::CameraSwitch() {
    if (camPlacement == CameraPlacement::Near) camPlacement = CameraPlacement::far;
    else if (camPlacement == CameraPlacement::far || camPlacement == CameraPlacement::Front) camPlacement = CameraPlacement::Near;
    SetNewCameraPlacement();
}
void CameraControls::SetNewCameraPlacement() { tempAdditionalDistance = camPlacement == CameraPlacement::far ? farCamAdditionalDistance : 0; }

void CameraControls::RearCam(int isActive) {
    // A value other than 1, or a press during the film or outside the race, ends a rear view that
    // is on and otherwise does nothing.
    const bool isFilm = finishLineCinematics || !GameManager::IsRaceUnderWay();
    if (isActive == 1 && !isFilm) StartRearCam();
    else if (rearCam) StopRearCam();
}
void CameraControls::StartRearCam() {
    if (cam) cam->fieldOfView = rearCamFOV;
    rearCam = true;
}
void CameraControls::StopRearCam() {
    rearCam = false;
    if (cam) cam->fieldOfView = rearCamPreviousFOV;
    if (!target) return;
    // The rotation comes first, since Forward in the next line must already be the new direction.
    // The camera thus jumps right behind the car instead of swinging round it.
    transform.SetEuler({xAxisDefaultRotation, target->transform.Euler().y, 0});
    transform.SetPosition(target->transform.Position() - transform.Forward() * (tempDistance + tempAdditionalDistance));
}

void CameraControls::SubscribeToNitrousEvent() { CarNitrous::nitrousUsage.Add(this, &CameraControls::NitrousUsageCallback); }
void CameraControls::NitrousUsageCallback(int type) { nitrousType = type; }

void CameraControls::CrashCamera(float impact) {
    // While a crash is still being eased in, a hit that is no harder is ignored; a harder one
    // starts it anew.
    if (carCrashed && impact <= collisionImpact) return;
    collisionImpact = impact;
    // An impact of 10 gives 0.5: the offset aims halfway between the present one and
    // maxCrashOffset, and the field of view likewise towards brakeFOV. From 20 on the crash has
    // its full effect. An impact of 2 or less moves the view by a tenth of the way and doesn't
    // shake it.
    const float strength = Clamp(impact / 20, 0.1f, 1.0f);
    carCrashed = true;
    crashJitterMultiplier = impact > 2 ? std::max(strength, 0.5f) : 0;
    crashOffset = Lerp(maxCrashOffset, tempOffset, 1 - strength);
    crashFOV = Lerp(brakeFOV, tempFOV, 1 - strength);
    crashTimerLimit = 0.2f;
    crashTimer = 0;
    crashJitter = true;
    // Without this, the timer of an earlier crash would fire in the midst of the new shake and end
    // it too soon.
    crashShake.Stop();
    crashShake = CallAfter(0.5f, [this] {
        crashJitter = false;
        crashJitterMultiplier = 0;
    });
}

void CameraControls::WeaponShotCameraPullback() {
    shootFOVTimer = 0;
    weaponShot = true;
}

void CameraControls::TeleportCameraSnapping() {
    // Sets the values themselves instead of aims and stops their speeds, so that no easing left
    // over from before the jump is seen. From here UpdateLook eases to what the car's motion asks
    // for.
    tempOffset = pullbackOffset;
    tempFOV = pullbackFOV;
    offsetVelocity = fovVelocity = 0;
}

void CameraControls::RecoveryCameraPlacement(const SceneObject& targetPosition) {
    isReverse = false; // however the car came there, it goes on forwards
    reverseTimer = 0;
    targetAngle = {xAxisDefaultRotation, targetPosition.transform.Euler().y, 0};
    // The distance may still be shortened by an obstacle at the old place.
    tempDistance = distanceFromTarget;
    transform.SetEuler(targetAngle);
    transform.SetPosition(targetPosition.transform.Position() - transform.Forward() * (tempDistance + tempAdditionalDistance));
}

void CameraControls::FollowOpponent(SceneObject& opponent) {
    constexpr Vector3 behind{0, 1.5f, -5};
    // Without this, LateFrame would stay in the film or on the wreck instead of following the
    // opponent.
    finishLineCinematics = startLookAt = lookAtRestart = isReverse = isBoosted = isDragged = false; // of the own car
    reverseTimer = 0;
    nitrousType = 0;
    object.SetParent(nullptr); // it may ride on the own car
    const Vector3 focus = opponent.transform.Position(), place = focus + opponent.transform.ToWorldDirection(behind);
    transform.SetPose(place, Quaternion::LookRotation(focus - place));
    car = &opponent;
    if (!carTarget) return;
    carTarget->SetActive(true);
    // carTarget moves over to the opponent, so target, which points to it unless this is the
    // player camera, needs no change.
    carTarget->SetParent(&opponent, SceneObject::KeepPose::Local);
    carTarget->transform.SetLocalPosition({0, 1, 0});
    carTarget->transform.SetLocalRotation({});
}

// ---- a frame ----

void CameraControls::LateFrame() {
    // Stands before the return below, so that the quality is set back even while there is no
    // target.
    SetCinematicQuality(finishLineCinematics || GameManager::_gameStatus == GameStatus::Intro);
    if (!target) return;
    // The player camera is turned by dragging alone. It keeps a fixed field of view and has its
    // own distance, pitch limits and obstacle layers.
    if (isPlayerCamera) {
        DragView();
        if (cam) cam->fieldOfView = defaultFOV;
        RotateByDrag();
        transform.SetEuler(targetAngle);
        PlaceBehind(playerCamDistance, playerCamDistance, 0.3f, playerCamObstacleLayer);
    } else if (finishLineCinematics) {
        PlayFinish();
    } else if (startLookAt) {
        LookAtWreck();
    } else {
        FollowCar();
    }
}

void CameraControls::FollowCar() {
    switch (GameManager::_gameStatus) {
    case GameStatus::RaceCountDown:
    case GameStatus::Race:
    case GameStatus::Recovery:
    case GameStatus::Result:
    case GameStatus::WaitingForResult:
    case GameStatus::MultiplayerInGameReconnecting: break; // the player still drives
    // In the other states the camera is left where it stands.
    default: return;
    }
    if (!carScript || !car) return;
    // Returns before UpdateLook, which would overwrite the field of view set by StartRearCam.
    if (rearCam) return ShowRearView();
    CheckInput();
    UpdateLook();
    UpdateRotation();
    UpdatePosition();
}

// The watched opponent if there is one, else the own car. carScript must be set when nobody is
// watched: FollowCar checks this before its steps, and SpeedShare gets here only with a limit
// taken from carScript.
const CarControlBase& CameraControls::FollowedCar() const {
    const auto* players = MultiplayerPlayersController::instance.Get();
    const CarControlBase* watched = players ? players->spectatingPlayerCarControl.Get() : nullptr;
    return watched ? *watched : *carScript;
}

// The speed as a share from 0 to 1 of the own car's limit, even for a watched opponent: 45 at a
// limit of 60 gives 0.75. Without a car or a limit it is 0, which also avoids a division by zero.
float CameraControls::SpeedShare() const {
    const float limit = carScript ? carScript->carSetting.LimitForwardSpeed : 0;
    return limit > 0 ? Clamp01(FollowedCar().speed / limit) : 0;
}
Vector3 CameraControls::CarPoint(Vector3 local) const { return car ? car->transform.ToWorldPoint(local) : transform.Position(); }

void CameraControls::CheckInput() {
    const float forward = FollowedCar().carLocalVelocity.z;
    // Between -2 and 2 m/s isReverse keeps its last value and the timer stands still, so the
    // camera doesn't change its mind while the car rolls to and fro.
    if (forward < -2) {
        isReverse = true;
        reverseTimer += Time::Delta();
    } else if (forward > 2) {
        isReverse = false;
        reverseTimer = 0;
    }
    resetRotation = std::abs(forward) > 2;
    // Has to come before UpdateRotation, which uses the drag gathered here in the same frame.
    if (camPlacement != CameraPlacement::Front && MayTurnFreely()) DragView();
}

// ---- distance and field of view ----

void CameraControls::EaseLook(Look look, float offset, float fieldOfView, float smoothTime) {
    // A new look starts from rest, as the speed left by the last one could carry the values the
    // wrong way. Both kinds of nitrous count as one look, so going from one to the other keeps the
    // speed.
    if (look != currentLook) offsetVelocity = fovVelocity = 0;
    currentLook = look;
    // A shot changes the field of view alone and leaves the offset as it is.
    if (look != Look::WeaponShot) tempOffset = SmoothDamp(tempOffset, offset, offsetVelocity, smoothTime, Time::Delta());
    tempFOV = SmoothDamp(tempFOV, fieldOfView, fovVelocity, smoothTime, Time::Delta());
}

// Picks one look by rank: weapon shot, crash, nitrous, pulling away, braking, and otherwise the
// normal one. The first that applies hides the others, so the crash timer stands still while a
// shot is shown.
void CameraControls::UpdateLook() {
    const CarControlBase& followed = FollowedCar();
    const float forward = followed.carLocalVelocity.z;
    const bool isDrifting = GameManager::instance && GameManager::instance->isDrifting;
    const bool isAcceleratingStraight = forward > 0 && followed.accel > 0.3f && !isDrifting && std::abs(followed.steer) != 1;
    // With a defaultFOV of 60 and a difference of 10, half the top speed gives 65.
    tempDefaultFOV = defaultFOV + (isAcceleratingStraight ? topSpeedDifferenceInFOV : noAccelDifferenceInFOV) * SpeedShare();

    if (weaponShot) {
        shootFOVTimer += Time::Delta();
        const float kick = shootFOVDifference * shotFOVChange.At(Clamp01(shootFOVTimer / shootPullbackTime));
        EaseLook(Look::WeaponShot, tempOffset, tempDefaultFOV + kick, shootPullbackTime);
        if (shootFOVTimer >= shootPullbackTime) weaponShot = false;
    } else if (carCrashed) {
        crashTimer += Time::Delta();
        EaseLook(Look::Crash, crashOffset, crashFOV, crashTimerLimit);
        if (crashTimer >= crashTimerLimit) carCrashed = false;
    } else if (forward > slowestForward && nitrousType != 0) {
        if (nitrousType == 1) EaseLook(Look::Nitrous, nitrousSingleOffset, nitrousSingleFOV, 1);
        else EaseLook(Look::Nitrous, nitrousDoubleOffset, nitrousDoubleFOV, 1);
    } else if ((forward > slowestForward && followed.accel > 0 && followed.speed <= 25) || isBoosted) {
        EaseLook(Look::PullBack, pullbackOffset, pullbackFOV, 1);
    } else if ((forward > 2 && followed.brake && followed.speed > 5) || isDragged) {
        EaseLook(Look::Brake, brakeOffset, brakeFOV, 0.5f);
    } else {
        EaseLook(Look::Normal, 0, tempDefaultFOV, 0.5f);
    }
    if (!cam) return;
    cam->fieldOfView = tempFOV;
    constexpr float atTopSpeed = 0.3f, underNitrous = 0.2f;
    // The share is squared so that the effect shows mostly near the top: half speed gives 0.075,
    // full speed 0.3, and 0.5 with nitrous. MoveTowards changes it by at most 1 per second, so
    // even the whole 0.5 takes half a second.
    const float rush = atTopSpeed * SpeedShare() * SpeedShare() + (nitrousType != 0 ? underNitrous : 0);
    cam->rush = MoveTowards(cam->rush, rush, Time::Delta());
}

// ---- rotation ----

void CameraControls::UpdateRotation() {
    if (camPlacement == CameraPlacement::Front) {
        // Taken anew from the target each frame, so the jitter doesn't add up.
        targetAngle = target->transform.Euler();
        AddJitter();
    } else if (rotationControlledByUser && MayTurnFreely()) {
        RotateByDrag();
    } else if (resetRotation || rubberBandXaxis || crashJitter || weaponJitter) {
        RotateAutomatically();
    } else {
        // Drops the leftover speed, so that the next turn starts gently.
        angleVelocity = {};
        return; // a standing car turns the camera no more
    }
    transform.SetEuler(targetAngle);
}

void CameraControls::RotateAutomatically() {
    targetAngle = transform.Euler();
    float smoothTime = 0;
    // PitchAim also sets smoothTime, so it must run before x is eased. Full steering rolls the
    // view by zAxisRotationMax.
    const float pitch = PitchAim(smoothTime), roll = zAxisRotationMax * Clamp(FollowedCar().steer, -1.0f, 1.0f);
    targetAngle.x = SmoothDampAngle(targetAngle.x, pitch, angleVelocity.x, smoothTime, Time::Delta());
    TurnWithCar();
    targetAngle.z = SmoothDampAngle(targetAngle.z, roll, angleVelocity.z, zRotationSmoothDampTime, Time::Delta());
    AddJitter();
}

void CameraControls::TurnWithCar() {
    constexpr float reverseDelay = 2; // s of driving backwards until the camera looks there
    // Backing off a wall for a second leaves the view as it is. After two seconds the aim jumps by
    // 180 degrees, and the easing below swings the camera round.
    const float yaw = target->transform.Euler().y + (isReverse && reverseTimer >= reverseDelay ? 180 : 0);
    targetAngle.y = SmoothDampAngle(targetAngle.y, yaw, angleVelocity.y, yRotationSmoothDampTime, Time::Delta());
}

// Looks down while the car falls and up while it rises, and swings back after the landing.
float CameraControls::PitchAim(float& smoothTime) {
    const CarControlBase& followed = FollowedCar();
    const float vertical = followed.myRigidbody ? followed.myRigidbody->Velocity().y : 0;
    // Stored before the returns below, so that the next call compares its speed with that of this
    // call, whichever branch is taken.
    const float before = std::exchange(previousYVelocityCar, vertical);
    if (rubberBandXaxis) {
        constexpr float length = 1.5f; // s
        rubberBandTimer += Time::Delta();
        // The curve is read from 0 to 0.75 over the 1.5 s. A share of 1 gives the pitch at the
        // landing, a share of 0 gives xAxisLowRotation.
        const float share = xAxisRubberBandMultiplier.At(rubberBandTimer * 0.5f);
        if (rubberBandTimer >= length) rubberBandXaxis = false;
        smoothTime = 0.1f;
        return xAxisLowRotation + (rubberBandXStartRotation - xAxisLowRotation) * share;
    }
    smoothTime = xRotationSmoothDampTime;
    // This is a landing: the fall slows by more than 5 m/s between two calls, such as from -8 to
    // -1. A change from 8 to 1 doesn't count, as the car was rising.
    if (std::abs(before) - std::abs(vertical) > 5 && before < vertical && before < 0) {
        rubberBandXaxis = true;
        rubberBandTimer = 0;
        rubberBandXStartRotation = Clamp(Signed(targetAngle.x), xAxisLowRotation, xAxisHighRotation);
        return target->transform.Euler().x;
    }
    if (vertical < -2) {
        smoothTime *= 0.8f;
        // Falling at 20 m/s gives 0.75 of xAxisHighRotation, at 40 and more the whole of it.
        return xAxisHighRotation * 0.5f * (1 + Clamp01(vertical / -40));
    }
    if (vertical > 2) {
        smoothTime *= 1.2f;
        // Rising at 12.5 m/s gives half of xAxisLowRotation, from 25 on the whole.
        return xAxisLowRotation * Clamp01(vertical / 25);
    }
    const WheelSetting& wheels = carScript->carWheels.setting;
    // The own car's drift is read from its wheels and needs the hand brake as well; for a watched
    // opponent its flag decides.
    const bool isDrifting = &followed == carScript.Get() ? wheels.handBrake && wheels.isDrifting : followed.isDrifting;
    return isDrifting ? xAxisDriftRotation : xAxisDefaultRotation;
}

void CameraControls::AddJitter() {
    jitterTimer += Time::Delta();
    const float share = SpeedShare();
    // These two wander by chance, and get equally far at any frame rate if each step is as long as the root of its time.
    if (weaponJitter) {
        targetAngle += Random::InUnitBall() * ((share + 1) * weaponJitterFrequency * weaponJitterMultiplier * std::sqrt(FramesAt60Fps()));
    } else if (crashJitter) {
        // The timer isn't reset on this return, so short frames add up until a step is due.
        if (jitterTimer < 0.02f) return;
        constexpr float usual = 2; // frames between two steps
        // At 60 frames a second a step is due after two frames and has its full size. The cap
        // matters when the timer has run on before the crash: 0.09 s would be more than five
        // frames but counts as two.
        const float frames = std::min(FramesAt60Fps(jitterTimer), std::max(FramesAt60Fps(), usual));
        targetAngle += Random::InUnitBall() * (crashJitterFrequency * crashJitterMultiplier * std::sqrt(frames / usual));
    } else {
        const bool isPushed = isBoosted || isDragged;
        if (jitterTimer < (isPushed || camPlacement == CameraPlacement::Front ? 0.05f : 0.1f)) return;
        // Scaled by the speed, so a standing car gets no jitter here.
        targetAngle += Vector3{Either(jitterValue.x), Either(jitterValue.y), Either(jitterValue.z)} * (share * (isPushed ? 1.5f : 1));
    }
    jitterTimer = 0;
}

// ---- position ----

// At its distance along the line of sight, but in front of what blocks the view.
void CameraControls::PlaceBehind(float idleDistance, float castDistance, float halfSize, LayerMask layers) {
    constexpr float closest = 3; // m: nearer than that it would stand in the car
    const Vector3 focus = target->transform.Position();
    const Vector3 away = (transform.Position() - focus).Normalized();
    float wanted = idleDistance;
    // An obstacle at 5 m puts the camera there, one at 1 m puts it at 3. With none within
    // castDistance, idleDistance holds; for the following camera that one includes tempOffset and
    // the cast doesn't.
    if (const auto hit = Physics::BoxCast(focus, {halfSize, halfSize, halfSize}, transform.Rotation(), away, castDistance, layers, Triggers::Report))
        wanted = std::max(hit->distance, closest);
    tempDistance = SmoothDamp(tempDistance, wanted, distanceVelocity, 0.1f, Time::Delta());
    PlaceAt(focus);
}
// Goes back along Forward, so the rotation must be set before. The point then lies in the middle
// of the picture.
void CameraControls::PlaceAt(Vector3 point) { transform.SetPosition(point - transform.Forward() * tempDistance); }

void CameraControls::UpdatePosition() {
    // The front view is fixed to the car, with neither a distance nor a look for obstacles.
    if (camPlacement == CameraPlacement::Front) return transform.SetPosition(CarPoint(carScript->frontCamTargetPos));
    const float distance = distanceFromTarget + tempAdditionalDistance;
    PlaceBehind(distance + tempOffset, distance, 0.5f, obstacleLayers);
}

void CameraControls::ShowRearView() {
    const Vector3 point = CarPoint(carScript->rearCamTargetPos);
    // A first place from which LookAt and the cast in PlaceBehind get their direction; PlaceBehind
    // then moves the camera to the eased distance.
    transform.SetPosition(point);
    transform.LookAt(target->transform.Position());
    PlaceBehind(Distance(point, target->transform.Position()) + tempOffset, distanceFromTarget, 0.5f, obstacleLayers);
}

// ---- dragging the view ----

void CameraControls::DragView() {
    const Touch* touch = nullptr;
    const Rect screen = cam ? cam->PixelRect() : Rect{};
    for (const Touch& candidate : Input::Touches()) {
        const bool isInside = candidate.position.x > screen.width * xDragOffset && candidate.position.x < screen.width * (1 - xDragOffset) &&
                              candidate.position.y > screen.height * yDragOffset && candidate.position.y < screen.height * (1 - yDragOffset);
        // A finger is taken on if none is held and it is in the inner part of the screen during
        // the race. Once taken, it is followed by its id even outside that part. An xDragOffset of
        // 0.25 leaves the middle half of the width.
        const bool mayBegin = touchFingerID < 0 && touchInRegion && isInside && GameManager::_gameStatus == GameStatus::Race;
        if (candidate.id == touchFingerID || mayBegin) {
            touch = &candidate;
            break;
        }
    }
    // -1 stands for no finger. One that has vanished without an end is let go here too.
    touchFingerID = touch ? touch->id : -1;

    if (touch && touch->phase == Touch::Phase::Began && !isDragging) {
        isDragging = rotationControlledByUser = true;
        isHeldAfterDrag = false;
        resetTimer = 0;
    }
    if (isDragging && touch) dragInput -= touch->delta.y; // long frames have some of it in the first and the last
    const bool isLifted = touch && (touch->phase == Touch::Phase::Ended || touch->phase == Touch::Phase::Cancelled);
    const bool hasEnded = touch && (isLifted || !touchInRegion); // a thumb may have moved on to the steering
    if (isDragging && hasEnded) {
        isDragging = false;
        // The view stays under the player's control for camResetDelay after the drag, then goes
        // back to the automatic rotation.
        isHeldAfterDrag = true;
        touchFingerID = -1;
    } else if (!isDragging || !touch) {
        isDragging = false;
        resetTimer += Time::Delta();
        // If the touch vanished without an end, nothing is held and control goes back at once.
        if (!isHeldAfterDrag || resetTimer >= camResetDelay) {
            isHeldAfterDrag = rotationControlledByUser = false;
            resetTimer = dragInput = 0;
        }
    }
}

void CameraControls::RotateByDrag() {
    const float high = isPlayerCamera ? playerCamXAxisHighRotation : xAxisHighRotation;
    const float low = isPlayerCamera ? playerCamXAxisLowRotation : xAxisLowRotation;
    targetAngle = transform.Euler();
    const float pitch = Signed(targetAngle.x);
    const float turnPerPixel = 0.00256f * (isPlayerCamera ? playerCamRotationSpeedY : rotationSpeedY); // degrees
    // Limits the turn instead of the pitch. With limits of -5 and 30, a view that stands at 35 may
    // turn by -40 to 0: it can be dragged back into the range but doesn't jump there.
    const float turn = Clamp(dragInput * turnPerPixel, std::min(low - pitch, 0.0f), std::max(high - pitch, 0.0f));
    targetAngle.x = SmoothDampAngle(pitch, pitch + turn, angleVelocity.x, 0.1f, Time::Delta());
    // If 4 degrees were wanted and the easing did 1, the other 3 are kept as pixels for the next
    // frame. What the clamp cut off is dropped, so a finger that turns back at a limit has an
    // effect at once.
    dragInput = (pitch + turn - targetAngle.x) / turnPerPixel; // by which the view is still behind the finger
    if (!isPlayerCamera && resetRotation) TurnWithCar();       // the road stays in sight
    targetAngle.z = SmoothDampAngle(targetAngle.z, 0, angleVelocity.z, zRotationSmoothDampTime, Time::Delta());
    // The dragged pitch becomes the default, so PitchAim returns to it after the drag instead of
    // undoing it.
    xAxisDefaultRotation = Clamp(Signed(targetAngle.x), 5.0f, 30.0f);
}

// ---- the exploded car ----

void CameraControls::LookAtWreck() {
    const auto* players = MultiplayerPlayersController::instance.Get();
    const bool isSpectating = players && players->spectatingPlayersJoinOrder != -1;
    const bool recovers = !isSpectating && !(carScript && carScript->raceCompleted);
    // Sets the rotation anew each frame, so the jumps of the jitter below don't add up.
    transform.LookAt(target->transform.Position());
    // From then on the camera just keeps the target in sight, without shaking or counting time.
    if (lookAtRestart && recovers) return;
    carExplodedTimer += Time::Delta();
    jitterTimer += Time::Delta();
    targetAngle = transform.Euler();
    if (jitterTimer >= 0.05f) {
        jitterTimer = 0;
        targetAngle += Vector3{Either(jitterValue.x), Either(jitterValue.y), Either(jitterValue.z)} * 3;
    }
    transform.SetEuler(targetAngle);

    // A wreck that recovers is shown for 0.75 s. While spectating or after the finish it is 2.5 s,
    // after which LateFrame goes back to following.
    if (carExplodedTimer < (recovers ? 0.75f : 2.5f)) return;
    carExplodedTimer = jitterTimer = 0;
    if (recovers) lookAtRestart = true; // and the car does
    else startLookAt = lookAtRestart = false;
}

// ---- after the finish ----

Vector3 CameraControls::SmoothAngles(Vector3 from, Vector3 to, float smoothTime) {
    // Each axis takes the shorter way round: from 350 to 10 it turns by 20 degrees. The speeds are
    // the ones that the following camera uses.
    return {SmoothDampAngle(from.x, to.x, angleVelocity.x, smoothTime, Time::Delta()),
            SmoothDampAngle(from.y, to.y, angleVelocity.y, smoothTime, Time::Delta()),
            SmoothDampAngle(from.z, to.z, angleVelocity.z, smoothTime, Time::Delta())};
}

// A car may cross the line beside a wall, with the camera on the other side.
void CameraControls::StayBeforeWalls() {
    const Vector3 seen = CarPoint({0, 1, 0}), way = transform.Position() - seen;
    constexpr float clear = 0.4f, least = 3.2f; // m; the car's own length needs the latter
    // Cast from the car outwards and a little past the camera, so that a wall close behind it
    // counts too: a camera at 5 m with a wall at 5.3 m moves in to 4.9.
    const auto wall = Physics::RayCast(seen, way.Normalized(), way.Length() + clear, obstacleLayers);
    if (!wall) return;
    const float room = std::max(wall->distance - clear, 0.3f); // never straight above, where it would have no way up
    if (room >= least) return transform.SetPosition(seen + way.Normalized() * room);
    // Too close: from above instead, so that the picture isn't taken from within the car.
    const Vector3 aside = Vector3{way.x, 0, way.z}.Normalized() * room;
    // Keeps the camera 3.2 m from the point it looks at: with 2 m of room it rises by the root of
    // 10.24 - 4, about 2.5 m.
    transform.SetPosition(seen + aside + Vector3::Up() * std::sqrt(least * least - room * room));
    transform.LookAt(seen);
}

void CameraControls::PlayFinish() {
    // Returns what is left of the way, by which the cases below tell that a place is reached.
    const auto glide = [this](Transform& moved, const Transform& to, float smoothTime) {
        moved.SetPosition(SmoothDamp(moved.Position(), to.Position(), showVelocity, smoothTime, Time::Delta()));
        moved.SetEuler(SmoothAngles(moved.Euler(), to.Euler(), smoothTime));
        return Distance(moved.Position(), to.Position());
    };
    const auto watchCar = [this] {
        constexpr float inView = 20; // m
        const Vector3 car = target->transform.Position();
        transform.LookAt(car);
        if (Distance(transform.Position(), car) > inView) finishLineCinematics = false; // and follows it again
    };
    switch (finishLineCinematicCount) {
    case 0: { // cut shots
        cutShotTimer -= Time::Delta();
        if (cutShotTimer <= 0) {
            cutShotTimer = 0.6f;
            ++currentShot;
        }
        // An index past the last shot, or an entry without an object, gives null and so ends the
        // film.
        const SceneObject* shot = currentShot < int(cutShots.size()) ? cutShots[size_t(currentShot)].Get() : nullptr;
        if (shot) transform.SetPose(shot->transform.Position(), shot->transform.Rotation());
        else finishLineCinematics = false;
        if (shot) StayBeforeWalls();
        break;
    }
    case 1: { // drone
        // The first entry is the drone itself, which is moved towards the entry at currentAngle.
        // Within 0.5 m of it the next one becomes the aim; the drone stays with the last.
        SceneObject* drone = angleShots.empty() ? nullptr : angleShots.front().Get();
        const SceneObject* next = currentAngle < int(angleShots.size()) ? angleShots[size_t(currentAngle)].Get() : nullptr;
        if (drone && next && glide(drone->transform, next->transform, 0.8f) < 0.5f && currentAngle + 1 < int(angleShots.size())) ++currentAngle;
        transform.SetLocalPosition({}); // on the drone
        transform.SetLocalRotation({});
        StayBeforeWalls();
        break;
    }
    case 2: // glide
        if (showcase2Target && glide(transform, showcase2Target->transform, 1.5f) < 0.2f) showcase2Target = nullptr;
        // Comes after the glide, so its LookAt overrides the angles set there. It also keeps the
        // car in sight once showcase2Target is reached and dropped.
        watchCar();
        break;
    case 3: // look and zoom
        watchCar();
        timer3 += Time::Delta();
        if (timer3 >= 2 && cam) cam->fieldOfView = SmoothDamp(cam->fieldOfView, 40, fovVelocity, 0.5f, Time::Delta());
        break;
    // An unknown number ends the film instead of leaving the camera standing.
    default: finishLineCinematics = false;
    }
}

} // namespace zento

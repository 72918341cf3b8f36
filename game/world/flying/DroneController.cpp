/*
 * Keeps a drone close to the player's car. It stays idle until onPlayerCarLoaded hands over the
 * car. From then on, the distance decides in each frame: near the car, the drone circles around
 * it; farther away, it catches up along the track points. While it is near, trackIndex follows the
 * racer's current track point, so that the chase begins at the right place.
 */
#include "game/world/flying/DroneController.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/ScoreManager.h"

namespace zento {

static const RegisterComponent<DroneController> droneController("DroneController");

void DroneController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("axis", axis)("carRadius", carRadius)("carFollowUpRadius", carFollowUpRadius)("radiusSpeed", radiusSpeed)("rotationSpeed", rotationSpeed);
    fields("propeller_1", propeller_1)("propeller_2", propeller_2)("propeller_3", propeller_3)("propeller_4", propeller_4);
    fields("propRotationSpeed", propRotationSpeed)("yOffset", yOffset)("trackIndex", trackIndex)("raycastRadius", raycastRadius);
    fields.Property(
        "layerMask", [this] { return LayerNames(layerMask); }, [this](const std::vector<std::string>& names) { layerMask = LayerMaskOf(names); });
}

void DroneController::Created() { MultiplayerPlayersController::onPlayerCarLoaded.Add(this, &DroneController::OnCarLoaded); }

void DroneController::OnCarLoaded(SceneObject& car) {
    center = &car;
    // Must be set before PointOnCircle, which measures the drone's direction from this position.
    previousCarPosition = car.transform.Position();
    transform.SetPosition(PointOnCircle(previousCarPosition));
}

Vector3 DroneController::PointOnCircle(Vector3 carPosition) const {
    // Keeps the drone's direction from the car but sets the distance to carRadius. With a radius
    // of 10, a drone at (3, 0, 4) from the old car position goes to (6, 0, 8) from the new one.
    return carPosition + (transform.Position() - previousCarPosition).Normalized() * carRadius;
}

void DroneController::Frame() {
    if (!center) return;
    const Vector3 carPosition = center->transform.Position();
    const bool isNearCar = Distance(transform.Position(), carPosition) < carFollowUpRadius + 1;
    if (isNearCar) {
        ReverseAtObstacles();
        CircleAroundCar();
        SpinPropellers();
        if (const ScoreManager* score = ScoreManager::instance; score && score->racerScript) trackIndex = score->racerScript->currentTrackpointIndex;
    } else {
        FollowTrack();
    }
    // Stored last, because the steps above still need the position from the previous frame.
    previousCarPosition = carPosition;
}

void DroneController::ReverseAtObstacles() {
    constexpr float secondsBetweenChecks = 0.2f;
    delayTimer += Time::Delta();
    if (delayTimer <= secondsBetweenChecks) return;
    delayTimer = 0;
    // The check after a reversal is skipped. The drone thus has about 0.4 seconds to get away from
    // the obstacle before it can reverse again.
    if (wallHit) {
        wallHit = false;
        return;
    }
    const bool isNearObstacle = !Physics::OverlapSphere(transform.Position() + transform.Up(), raycastRadius, layerMask).empty();
    if (isNearObstacle) {
        wallHit = true;
        rotationSpeed = -rotationSpeed;
    }
}

void DroneController::CircleAroundCar() {
    const Vector3 carPosition = center->transform.Position();
    // Use the car's previous position here and in PointOnCircle. With the current position, the drone would always end up behind a fast car.
    transform.RotateAround(previousCarPosition, axis, rotationSpeed * Time::Delta());
    // RotateAround has already moved the drone along the circle. This target corrects its distance
    // and height, at no more than radiusSpeed, so the drone doesn't jump.
    Vector3 target = PointOnCircle(carPosition);
    target.y = carPosition.y + yOffset;
    transform.SetPosition(MoveTowards(transform.Position(), target, radiusSpeed * Time::Delta()));
    transform.LookAt(carPosition);
}

void DroneController::SpinPropellers() {
    for (SceneObject* propeller : {propeller_1.Get(), propeller_2.Get(), propeller_3.Get(), propeller_4.Get()})
        if (propeller) propeller->transform.Rotate({0, propRotationSpeed * Time::Delta(), 0});
}

void DroneController::FollowTrack() {
    const ScoreManager* score = ScoreManager::instance;
    if (!score || !score->racerScript || score->racerScript->trackpoints.empty()) return;
    const auto& trackPoints = score->racerScript->trackpoints;
    // Brings the index into the range of this list. The list can't be empty here, which matters
    // because a modulo by zero is undefined.
    trackIndex %= int(trackPoints.size());
    const SceneObject* trackPoint = trackPoints[size_t(trackIndex)];
    if (!trackPoint) return;

    const Vector3 target = trackPoint->transform.Position() + Vector3::Up() * yOffset;
    transform.SetPosition(MoveTowards(transform.Position(), target, radiusSpeed * Time::Delta()));
    transform.LookAt(center->transform.Position());
    const Vector3 newPosition = transform.Position();
    // The exact comparison relies on MoveTowards ending on the target itself. The height is left
    // out of it.
    const bool hasReachedTarget = newPosition.x == target.x && newPosition.z == target.z;
    if (hasReachedTarget) trackIndex = (trackIndex + 1) % int(trackPoints.size());
}

} // namespace zento

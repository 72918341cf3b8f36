/*
 * Flies a drone that waits for the local car to load, then chooses each frame by distance whether
 * to circle the car or follow the track's points. Both ways depend on state kept between frames:
 * carBefore, updated last, gives the drone's bearing, and trackIndex, copied from the racer while
 * circling, tells where to begin when the car gets away.
 */
#include "game/world/DroneController.h"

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
    // Must be set before OnTheCircle, which measures the bearing from it.
    carBefore = car.transform.Position();
    transform.SetPosition(OnTheCircle(carBefore));
}

// Keeps the direction from the car's former place. With carBefore at the origin, the drone at (20,
// 0, 0), the car now at (0, 0, 5) and a radius of 10, the result is (10, 0, 5).
Vector3 DroneController::OnTheCircle(Vector3 car) const { return car + (transform.Position() - carBefore).Normalized() * carRadius; }

void DroneController::Frame() {
    if (!center) return;
    const Vector3 car = center->transform.Position();
    if (Distance(transform.Position(), car) < carFollowUpRadius + 1) {
        TurnBackAtObstacles();
        Circle();
    } else {
        FlyAlongTheTrack();
    }
    carBefore = car;
}

void DroneController::TurnBackAtObstacles() {
    constexpr float pause = 0.2f; // s
    delayTimer += Time::Delta();
    if (delayTimer <= pause) return;
    delayTimer = 0;
    // The look after a turn is skipped and only clears wallHit. A turn at 0.2 s is thus followed
    // by a real look at about 0.6 s, which gives the drone time to get clear before it can turn
    // again.
    wallHit = !wallHit && !Physics::OverlapSphere(transform.Position() + transform.Up(), raycastRadius, layerMask).empty();
    if (wallHit) rotationSpeed = -rotationSpeed;
}

// Its bearing is the one from where the car was: seen from where that is now, a fast car would always have it in tow.
void DroneController::Circle() {
    const Vector3 car = center->transform.Position();
    // The turn comes first because OnTheCircle reads the bearing from the drone's position.
    transform.RotateAround(carBefore, axis, rotationSpeed * Time::Delta());
    Vector3 target = OnTheCircle(car);
    target.y = car.y + yOffset;
    transform.SetPosition(MoveTowards(transform.Position(), target, radiusSpeed * Time::Delta()));
    transform.LookAt(car);
    for (SceneObject* propeller : {propeller_1.Get(), propeller_2.Get(), propeller_3.Get(), propeller_4.Get()})
        if (propeller) propeller->transform.Rotate({0, propRotationSpeed * Time::Delta(), 0});
    if (const ScoreManager* score = ScoreManager::instance; score && score->racerScript) trackIndex = score->racerScript->currentTrackpointIndex;
}

void DroneController::FlyAlongTheTrack() {
    const ScoreManager* score = ScoreManager::instance;
    if (!score || !score->racerScript || score->racerScript->trackpoints.empty()) return;
    const auto& points = score->racerScript->trackpoints;
    // Keeps the index inside this list: with 12 points, 12 becomes 0.
    trackIndex %= int(points.size());
    const SceneObject* point = points[size_t(trackIndex)];
    if (!point) return;
    const Vector3 target = point->transform.Position() + Vector3::Up() * yOffset;
    transform.SetPosition(MoveTowards(transform.Position(), target, radiusSpeed * Time::Delta()));
    transform.LookAt(center->transform.Position());
    const Vector3 place = transform.Position();
    // Height isn't compared.
    if (place.x == target.x && place.z == target.z) trackIndex = (trackIndex + 1) % int(points.size());
}

} // namespace zento

#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "game/Game.h"
#include "game/combat/EnemyAhead.h"
#include "game/combat/guns/GunWeapon.h"
#include "game/core/GameManager.h"
#include "game/devtools/RaceMeter.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CarControl.h"

#include <set>

namespace zento {

enum class DriverSkill : int {
    Beginner = 0,
    Fair = 1,
    Good = 2,
    Throttle = 3 // only accelerates; neither steers nor brakes
};
static std::span<const EnumName> NamesOf(DriverSkill) {
    static constexpr EnumName names[] = {{0, "Beginner"}, {1, "Fair"}, {2, "Good"}, {3, "Throttle"}};
    return names;
}

// Drives the local car by pressing keys, like a player with a certain skill, and logs the result of each race. The script tests/play/skills shows
// these results in a table. It helps developers to adjust cars, tracks and opponents.
class KeyDriver : public Component {
public:
    static constexpr int frameOrder = -30; // before the components that read the keys

    DriverSkill skill = DriverSkill::Fair;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("skill", skill);
    }

    void Frame() override {
        const GameStatus status = GameManager::_gameStatus;
        CarControl* car = GameManager::instance->carControl;
        if (status != previousStatus) {
            if (status == GameStatus::Result && car) LogResult(FinishRank());
            if (status == GameStatus::Recovery) ++recoveryCount;
            if (status == GameStatus::RaceCountDown) StartRace();
        }
        previousStatus = status;

        const bool isRacing = status == GameStatus::Race && car && road && road->waypointsTransform.size() >= 8;
        if (!isRacing) {
            HoldKeys({});
            return;
        }
        constexpr float maxRaceSeconds = 360;
        if (Time::Now() - startTime > maxRaceSeconds) {
            GiveUp();
            return;
        }
        MeasureRace();

        if (skill == DriverSkill::Throttle) {
            HoldKeys({"w"});
            return;
        }
        secondsSinceDecision += Time::Delta();
        if (secondsSinceDecision < DrivingStyle().reactionTime) return;
        secondsSinceDecision = 0;
        ChooseKeys(*car);
    }

private:
    struct Style {
        float reactionTime;    // seconds between two decisions
        float grip;            // m/s²; maximum sideways acceleration in bends
        float braking;         // m/s²
        float lookAheadTime;   // the driver steers towards the point where the car will be after this many seconds
        float avoidanceTime;   // the driver avoids vehicles that the car would hit within this many seconds
        float minNitrousSpeed; // km/h; 0: the driver never uses nitrous
    };
    const Style& DrivingStyle() const {
        static constexpr Style beginner{0.2f, 7, 6, 0.75f, 1.2f, 0};
        static constexpr Style fair{0.13f, 9, 8, 0.65f, 1.8f, 0};
        static constexpr Style good{0.08f, 11.5f, 10, 0.55f, 2.5f, 80};
        switch (skill) {
        case DriverSkill::Beginner: return beginner;
        case DriverSkill::Fair: return fair;
        default: return good;
        }
    }

    // ---- start and end of a race ----

    void StartRace() {
        road = World::FindComponent<WaypointsDataHandler>();
        nearestPoint = 0;
        recoveryCount = 0;
        startTime = Time::Now();
        if (road) meter.StartRace(*road);
    }

    void MeasureRace() {
        constexpr float interval = 0.2f; // seconds
        secondsSinceSample += Time::Delta();
        if (secondsSinceSample <= interval) return;
        secondsSinceSample = 0;
        meter.TakeSample();
    }

    // Ends the game. Called if the race takes far too long, for example because the car is stuck.
    void GiveUp() {
        constexpr int notFinished = 0;
        LogResult(notFinished);
        App::Quit(1);
    }

    static int FinishRank() {
        const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
        return players ? players->singlePlayerRankOnFinish : 0;
    }

    // `rank` is 0 if the car hasn't finished.
    void LogResult(int rank) const {
        const GameManager& game = *GameManager::instance;
        Value race = meter.Result();
        race.Set("level", game.currentSessionNumber);
        race.Set("track", game.displayMapName);
        race.Set("place", rank);
        race.Set("seconds", int(Time::Now() - startTime));
        race.Set("putBack", recoveryCount);
        Log("KeyDriver: ", WriteJson(race));
    }

    // ---- driving ----

    void ChooseKeys(const CarControl& car) {
        UpdateNearestPoint(car.transform.Position());
        const Style& style = DrivingStyle();
        const float speed = car.speed / 3.6f;           // m/s
        const float missingSpeed = SafeSpeed() - speed; // m/s; negative if the car is too fast

        const Vector3 target = car.transform.ToLocalPoint(TargetPoint(car, 7 + speed * style.lookAheadTime));
        const float angle = std::atan2(target.x, std::max(target.z, 0.1f)) * radiansToDegrees;
        std::set<std::string> keys;
        const std::string steeringKey = ChooseSteeringKey(angle);
        if (!steeringKey.empty()) keys.insert(steeringKey);
        if (missingSpeed > 0) keys.insert("w");
        else if (missingSpeed < -2) keys.insert("s");

        const bool isFastEnough = style.minNitrousSpeed > 0 && speed * 3.6f > style.minNitrousSpeed;
        const bool isRoadStraight = missingSpeed > 12 && std::abs(angle) < 4;
        if (isFastEnough && isRoadStraight) keys.insert("n");
        if (HasEnemyInSight(car)) keys.insert("m");
        HoldKeys(keys);
    }

    // Returns an empty text if neither key should be pressed. The angle to the target is in degrees, positive to the right.
    std::string ChooseSteeringKey(float angle) {
        // A key can't be pressed halfway. For a slight turn, the key is only pressed after every second or third decision.
        pendingSteering = pendingSteering * 0.5f + Clamp(angle / 9, -1.0f, 1.0f);
        if (std::abs(pendingSteering) <= 0.5f) return "";
        const bool isRight = pendingSteering > 0;
        pendingSteering -= isRight ? 0.75f : -0.75f;
        return isRight ? "d" : "a";
    }

    // Returns true if the weapon would probably hit an enemy.
    static bool HasEnemyInSight(const CarControl& car) {
        if (!car.baseWeaponHandler) return false;
        const bool isGun = dynamic_cast<const GunWeapon*>(car.baseWeaponHandler.Get());
        const float maxDistance = isGun ? 60 : 110; // metres
        constexpr float maxAngle = 9;               // degrees
        std::vector<Ref<SceneObject>> enemies = car.baseWeaponHandler->Enemies();
        if (isGun) {
            // Guns only shoot straight ahead. All other weapons aim by themselves.
            const auto isOutOfLine = [&car](const Ref<SceneObject>& enemy) {
                constexpr float maxSidewaysDistance = 1.2f; // metres
                return !enemy || std::abs(car.transform.ToLocalPoint(enemy->transform.Position()).x) > maxSidewaysDistance;
            };
            std::erase_if(enemies, isOutOfLine);
        }
        return EnemyAhead::Find(car.transform, enemies, maxDistance, maxAngle);
    }

    // Presses these keys and releases all others.
    void HoldKeys(const std::set<std::string>& keys) {
        for (const std::string& key : heldKeys)
            if (!keys.count(key)) Input::SimulateKey(key, false);
        for (const std::string& key : keys)
            if (!heldKeys.count(key)) Input::SimulateKey(key, true);
        heldKeys = keys;
    }

    // ---- the road ahead ----

    // The index may be negative or exceed the number of way points, because the road is a closed loop.
    Vector3 WayPointPosition(int index) const {
        const int count = int(road->waypointsTransform.size());
        return road->waypointsTransform[size_t((index % count + count) % count)]->transform.Position();
    }

    void UpdateNearestPoint(Vector3 carPosition) {
        const int count = int(road->waypointsTransform.size());
        for (int i = 0; i < count; ++i)
            if (Distance(carPosition, WayPointPosition(i)) < Distance(carPosition, WayPointPosition(nearestPoint))) nearestPoint = i;
    }

    // Returns the speed in m/s that the next bends allow.
    float SafeSpeed() const {
        constexpr int pointsToCheck = 9;
        constexpr float brakingMargin = 5; // metres; the driver has slowed down this far before the bend
        const Style& style = DrivingStyle();
        float safeSpeed = 200;
        float distance = 0; // metres to the bend
        for (int i = nearestPoint; i < nearestPoint + pointsToCheck; ++i) {
            const Vector3 previous = WayPointPosition(i - 1), current = WayPointPosition(i), next = WayPointPosition(i + 1);
            const float bendAngle = Angle(current - previous, next - current) * degreesToRadians;
            const float radius = (Distance(previous, current) + Distance(current, next)) / 2 / std::max(bendAngle, 0.001f);
            const float brakingDistance = std::max(distance - brakingMargin, 0.0f);
            safeSpeed = std::min(safeSpeed, std::sqrt(style.grip * radius + 2 * style.braking * brakingDistance));
            distance += Distance(current, next);
        }
        return safeSpeed;
    }

    // Returns the point that the driver steers towards. It is in the middle of the road, or beside a vehicle that must be avoided.
    Vector3 TargetPoint(const CarControl& car, float distanceAhead) const {
        const Vector3 roadDirection = (WayPointPosition(nearestPoint + 1) - WayPointPosition(nearestPoint)).Normalized();
        int index = nearestPoint;
        float distanceFromPoint = distanceAhead + Dot(car.transform.Position() - WayPointPosition(nearestPoint), roadDirection);
        while (distanceFromPoint > Distance(WayPointPosition(index), WayPointPosition(index + 1)) && index < nearestPoint + 12) {
            distanceFromPoint -= Distance(WayPointPosition(index), WayPointPosition(index + 1));
            ++index;
        }
        const Vector3 forward = (WayPointPosition(index + 1) - WayPointPosition(index)).Normalized();
        const Vector3 right{forward.z, 0, -forward.x};
        const Vector3 middleOfRoad = WayPointPosition(index) + forward * distanceFromPoint;
        return middleOfRoad + right * OffsetToAvoidTraffic(car);
    }

    // Returns how far the car should drive beside the middle of the road, in metres. Positive values are to the right.
    float OffsetToAvoidTraffic(const CarControl& car) const {
        constexpr float minSpacing = 2.6f; // metres between the centres of two vehicles
        constexpr float maxDistance = 90;  // metres
        const TrafficCarManager* traffic = TrafficCarManager::instance;
        if (!traffic) return 0;

        const Vector3 roadDirection = (WayPointPosition(nearestPoint + 1) - WayPointPosition(nearestPoint)).Normalized();
        const float maxOffset = road->waypointsRange[size_t(nearestPoint)] / 1.6f - 1.5f;
        float offset = 0;
        float secondsToCollision = DrivingStyle().avoidanceTime; // with the vehicle that would be hit first
        for (const auto& [id, vehicle] : traffic->trafficVehicles) {
            if (!vehicle) continue;
            const Vector3 localPosition = car.transform.ToLocalPoint(vehicle->transform.Position());
            const bool isInTheWay = localPosition.z >= 0 && localPosition.z <= maxDistance && std::abs(localPosition.x) <= minSpacing;
            const float approachSpeed = car.speed / 3.6f - Dot(vehicle->vehicleRigidBody->Velocity(), car.transform.Forward()); // m/s
            if (!isInTheWay || approachSpeed < 1) continue;
            if (localPosition.z / approachSpeed > secondsToCollision) continue;
            secondsToCollision = localPosition.z / approachSpeed;

            // Pass the vehicle on the side where there is more room.
            const Vector3 fromWayPoint = vehicle->transform.Position() - WayPointPosition(nearestPoint);
            const float vehicleOffset = fromWayPoint.x * roadDirection.z - fromWayPoint.z * roadDirection.x;
            offset = vehicleOffset + (vehicleOffset > 0 ? -minSpacing : minSpacing) * 1.2f;
        }
        return Clamp(offset, -maxOffset, maxOffset);
    }

    Ref<WaypointsDataHandler> road;
    GameStatus previousStatus = GameStatus::None;
    std::set<std::string> heldKeys;
    int nearestPoint = 0;           // index of the way point nearest to the car
    int recoveryCount = 0;          // how often the car was put back on the road in this race
    float secondsSinceDecision = 0; // since the keys were last chosen
    float secondsSinceSample = 0;   // since the race was last measured
    float pendingSteering = 0;      // steering that is still to be done; negative to the left
    RaceMeter meter;
    double startTime = 0; // game time in seconds when the countdown of the race began
};

static const RegisterComponent<KeyDriver> keyDriver("KeyDriver");

} // namespace zento

#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "game/Game.h"
#include "game/combat/EnemyAhead.h"
#include "game/combat/GunWeapon.h"
#include "game/core/GameManager.h"
#include "game/devtools/RaceMeter.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CarControl.h"

#include <set>

namespace zento {

enum class DriverSkill : int { Beginner = 0, Fair = 1, Good = 2, Throttle = 3 }; // the last one neither steers nor brakes
static std::span<const EnumName> NamesOf(DriverSkill) {
    static constexpr EnumName names[] = {{0, "Beginner"}, {1, "Fair"}, {2, "Good"}, {3, "Throttle"}};
    return names;
}

// Drives the local car as a player of a certain skill would, by pressing keys, and tells how each race ended: for whoever
// sets how strong opponents are, or how many seconds are worth a star. See tests/play/skills.
class KeyDriver : public Component {
public:
    static constexpr int frameOrder = -30; // before the keys are read

    DriverSkill skill = DriverSkill::Fair;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("skill", skill);
    }

    void Frame() override {
        const GameStatus status = GameManager::_gameStatus;
        CarControl* car = GameManager::instance->carControl;
        if (status == GameStatus::Result && before != GameStatus::Result && car) Report();
        if (status == GameStatus::Recovery && before != GameStatus::Recovery) ++recoveries;
        if (status == GameStatus::RaceCountDown && before != GameStatus::RaceCountDown) Start();
        before = status;
        if (status != GameStatus::Race || !car || !road || road->waypointsTransform.size() < 8) return Press({});
        constexpr float interval = 0.2f, longest = 360; // s
        if (Time::Now() - began > longest) return GiveUp();
        meterTimer += Time::Delta();
        if (meterTimer > interval) {
            meterTimer = 0;
            meter.Look();
        }
        if (skill == DriverSkill::Throttle) return Press({"w"});
        lookTimer += Time::Delta();
        if (lookTimer < Habits().reaction) return;
        lookTimer = 0;
        Drive(*car);
    }

private:
    struct Habit {
        float reaction;      // s between two looks at the road
        float grip, braking; // m/s² that it dares to use
        float ahead;         // s that it looks ahead to steer
        float shy;           // s from which it avoids others
        float nitrousFrom;   // km/h; 0: never
    };
    const Habit& Habits() const {
        static constexpr Habit habits[] = {{0.2f, 7, 6, 0.75f, 1.2f, 0}, {0.13f, 9, 8, 0.65f, 1.8f, 0}, {0.08f, 11.5f, 10, 0.55f, 2.5f, 80}};
        return habits[int(skill)];
    }

    void Start() {
        road = World::FindComponent<WaypointsDataHandler>();
        nearest = recoveries = 0;
        began = Time::Now();
        if (road) meter.Start(*road);
    }

    // It is stuck for good, or runs in circles.
    void GiveUp() {
        Report(false);
        App::Quit(1);
    }

    void Report(bool isHome = true) const {
        const GameManager& game = *GameManager::instance;
        const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
        Value race = meter.Result();
        race.Set("level", game.currentSessionNumber);
        race.Set("track", game.displayMapName);
        race.Set("place", isHome && players ? players->singlePlayerRankOnFinish : 0);
        race.Set("seconds", int(Time::Now() - began));
        race.Set("putBack", recoveries);
        Log("KeyDriver: ", WriteJson(race));
    }

    Vector3 Point(int index) const {
        const int count = int(road->waypointsTransform.size());
        return road->waypointsTransform[size_t((index % count + count) % count)]->transform.Position();
    }

    void Drive(const CarControl& car) {
        const Vector3 place = car.transform.Position();
        const int count = int(road->waypointsTransform.size());
        for (int i = 0; i < count; ++i)
            if (Distance(place, Point(i)) < Distance(place, Point(nearest))) nearest = i;
        const float speed = car.speed / 3.6f, spare = SafeSpeed() - speed;

        const Vector3 target = car.transform.ToLocalPoint(Aim(car, 7 + speed * Habits().ahead));
        const float angle = std::atan2(target.x, std::max(target.z, 0.1f)) * radiansToDegrees;
        // A key is down or up: a weaker turn is a shorter press, at every second or third look.
        steered = steered * 0.5f + Clamp(angle / 9, -1.0f, 1.0f);
        std::set<std::string> keys;
        if (steered > 0.5f) keys.insert("d");
        else if (steered < -0.5f) keys.insert("a");
        if (!keys.empty()) steered -= std::copysign(0.75f, steered);
        if (spare > 0) keys.insert("w");
        else if (spare < -2) keys.insert("s");
        const Habit& habit = Habits();
        if (habit.nitrousFrom > 0 && speed * 3.6f > habit.nitrousFrom && spare > 12 && std::abs(angle) < 4) keys.insert("n");
        if (HasTarget(car)) keys.insert("m");
        Press(keys);
    }

    // A gun shoots straight ahead: who has one waits until somebody is in its sight. All else is aimed by itself.
    static bool HasTarget(const CarControl& car) {
        const bool isGun = dynamic_cast<const GunWeapon*>(car.baseWeaponHandler.Get());
        const float reach = isGun ? 60 : 110, widest = 9; // m, degrees
        constexpr float halfWidth = 1.2f;                 // m
        std::vector<Ref<SceneObject>> enemies = car.baseWeaponHandler ? car.baseWeaponHandler->Enemies() : std::vector<Ref<SceneObject>>{};
        const auto isAside = [&](const Ref<SceneObject>& enemy) {
            return !enemy || std::abs(car.transform.ToLocalPoint(enemy->transform.Position()).x) > halfWidth;
        };
        if (isGun) std::erase_if(enemies, isAside);
        return EnemyAhead::Find(car.transform, enemies, reach, widest);
    }

    // The speed that the tightest bend within sight allows, in m/s.
    float SafeSpeed() const {
        float safe = 200, distance = 0;
        for (int i = nearest; i < nearest + 9; ++i) {
            const Vector3 a = Point(i - 1), b = Point(i), c = Point(i + 1);
            const float turn = Angle(b - a, c - b) * degreesToRadians;
            const float radius = (Distance(a, b) + Distance(b, c)) / 2 / std::max(turn, 0.001f);
            safe = std::min(safe, std::sqrt(Habits().grip * radius + 2 * Habits().braking * std::max(distance - 5, 0.0f)));
            distance += Distance(b, c);
        }
        return safe;
    }

    // On the middle of the road, or past who is in the way.
    Vector3 Aim(const CarControl& car, float ahead) const {
        const Vector3 place = car.transform.Position();
        const Vector3 way = (Point(nearest + 1) - Point(nearest)).Normalized();
        int index = nearest;
        float left = ahead + Dot(place - Point(nearest), way);
        while (left > Distance(Point(index), Point(index + 1)) && index < nearest + 12) {
            left -= Distance(Point(index), Point(index + 1));
            ++index;
        }
        const Vector3 forward = (Point(index + 1) - Point(index)).Normalized(), right{forward.z, 0, -forward.x};
        const Vector3 middle = Point(index) + forward * left;
        return middle + right * SideOf(car);
    }

    float SideOf(const CarControl& car) const {
        constexpr float room = 2.6f; // m between the middles of two cars
        const TrafficCarManager* traffic = TrafficCarManager::instance;
        if (!traffic) return 0;
        const Vector3 road = (Point(nearest + 1) - Point(nearest)).Normalized();
        const float half = this->road->waypointsRange[size_t(nearest)] / 1.6f - 1.5f;
        float side = 0, soonest = Habits().shy;
        for (const auto& [id, other] : traffic->trafficVehicles) {
            if (!other) continue;
            const Vector3 there = car.transform.ToLocalPoint(other->transform.Position());
            const float closing = car.speed / 3.6f - Dot(other->vehicleRigidBody->Velocity(), car.transform.Forward());
            if (there.z < 0 || there.z > 90 || std::abs(there.x) > room || closing < 1 || there.z / closing > soonest) continue;
            soonest = there.z / closing;
            const Vector3 off = other->transform.Position() - Point(nearest);
            const float across = off.x * road.z - off.z * road.x;
            side = across + (across > 0 ? -room : room) * 1.2f;
        }
        return Clamp(side, -half, half);
    }

    void Press(const std::set<std::string>& keys) {
        for (const std::string& key : pressed)
            if (!keys.count(key)) Input::SimulateKey(key, false);
        for (const std::string& key : keys)
            if (!pressed.count(key)) Input::SimulateKey(key, true);
        pressed = keys;
    }

    Ref<WaypointsDataHandler> road;
    GameStatus before = GameStatus::None;
    std::set<std::string> pressed;
    int nearest = 0, recoveries = 0;
    float lookTimer = 0, meterTimer = 0, steered = 0;
    RaceMeter meter;
    double began = 0;
};

static const RegisterComponent<KeyDriver> keyDriver("KeyDriver");

} // namespace zento

/*
 * Keeps the AI drivers in a list of text ids and passes the phases of the race on to them: wheel
 * rotation in the intro, start, updates in each frame, and the end. Loops that call drivers run
 * over a copy of the list. For multiplayer, GetTrafficCurrentPositionData turns the list into text
 * records and UpdateTrafficCarsPosition applies such records. The records carry no ids, so their
 * order decides which vehicle each one belongs to.
 */
#include "game/drivers/TrafficCarManager.h"

#include "engine/physics/Physics.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/PoliceCar.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/race/start/CountdownCamera_Multiplayer.h"
#include "game/vehicle/CarControl.h"

#include <array>
#include <charconv>

namespace zento {

static const RegisterComponent<TrafficCarManager> trafficCarManager("TrafficCarManager");

static constexpr int firstTrafficId = 5; // of traffic vehicles and police cars; smaller ids belong to bots

void TrafficCarManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("carCrashExplosion", carCrashExplosion);
}

void TrafficCarManager::Created() { instance = this; }

void TrafficCarManager::FirstFrame() {
    MultiplayerPlayersController::onPlayerCarLoaded.Add(this, [this](SceneObject& car) { playerCar = car.Get<CarControl>(); });
    // Without an explosion to copy, the pool stays empty and CarDamageEffect ends without showing
    // anything.
    if (!carCrashExplosion) return;
    constexpr int explosionCount = 5;
    for (int i = 0; i < explosionCount; ++i) crashExplosionPool.emplace_back(World::Copy(*carCrashExplosion, &object).GetInChildren<ParticleEffect>());
}

void TrafficCarManager::Activated() { VehicleCollisionEnter.Add(this, &TrafficCarManager::OnVehicleCollisionEnter); }
void TrafficCarManager::Deactivated() { VehicleCollisionEnter.Remove(this); }
void TrafficCarManager::Destroyed() { VehicleCollisionEnter.Clear(); }

// ---- the list of vehicles ----

AiCarContrtoller* TrafficCarManager::Find(const std::string& id) {
    // The result is null if there is no manager, no entry with this id or no driver left in the
    // entry, so callers need only one check.
    if (!instance) return nullptr;
    for (const auto& [vehicleId, driver] : instance->trafficVehicles)
        if (vehicleId == id) return driver;
    return nullptr;
}

// The first driver added under an id keeps it. Another one with the same id is ignored until
// RemoveTrafficVehicles has removed the entry.
void TrafficCarManager::AddTrafficVehicles(const std::string& id, AiCarContrtoller& driver) {
    const auto hasThisId = [&id](const auto& entry) { return entry.first == id; };
    const bool isKnown = std::any_of(trafficVehicles.begin(), trafficVehicles.end(), hasThisId);
    if (!isKnown) trafficVehicles.emplace_back(id, &driver);
}

void TrafficCarManager::RemoveTrafficVehicles(const std::string& id) {
    std::erase_if(trafficVehicles, [&id](const auto& entry) { return entry.first == id; });
}

// Returns a copy, because vehicles can be added to or removed from trafficVehicles while the caller loops over them.
std::vector<Ref<AiCarContrtoller>> TrafficCarManager::CopyOfVehicles() const {
    std::vector<Ref<AiCarContrtoller>> vehicles;
    for (const auto& [id, driver] : trafficVehicles)
        if (driver) vehicles.push_back(driver);
    return vehicles;
}

// ---- the race ----

void TrafficCarManager::Frame() {
    const GameStatus status = GameManager::_gameStatus;
    if (status == GameStatus::Intro) {
        const CarControl* car = GameManager::instance->carControl;
        const CountdownCamera_Multiplayer* camera = car ? car->cinema.countdown.Get() : nullptr;
        // The wheels turn only after the countdown camera has come to rest at its final position.
        // Without a player's car or a countdown camera, they don't turn during the intro.
        const bool hasCameraArrived = camera && !camera->isMoving && camera->reachedFinalPos;
        if (!hasCameraArrived) return;
        for (const Ref<AiCarContrtoller>& driver : CopyOfVehicles()) driver->CountdownWheelRotate();
        return;
    }
    if (!GameManager::IsRaceUnderWay()) return;
    for (const Ref<AiCarContrtoller>& driver : CopyOfVehicles()) {
        // CopyOfVehicles has left out empty entries, but an update earlier in this loop may have
        // destroyed a vehicle since then.
        if (!driver) continue;
        driver->TirePositionUpdate();
        driver->TrafficUpdate();
    }
}

void TrafficCarManager::OnRaceStarted() {
    for (const Ref<AiCarContrtoller>& driver : CopyOfVehicles()) driver->StartRace();
}

void TrafficCarManager::OnRaceEnded() {
    if (!gameHud_Training) gameHud_Training = FindScreen<GameHud_Training>(ScreenName::GameHudTraining);
    if (gameHud_Training && !GameManager::instance->Is_Multiplayer) {
        for (SceneObject* label : gameHud_Training->playerNames)
            if (label) label->SetActive(false);
    }
    StartRoutine(EndRace());
}

// Removes the vehicles 2 s after a multiplayer race, but only stops them 10 s after other races.
// The list is copied after the wait, so it includes vehicles added in the meantime.
Routine TrafficCarManager::EndRace() {
    const bool isMultiplayer = GameManager::instance->Is_Multiplayer;
    co_await Seconds(isMultiplayer ? 2.0f : 10.0f);
    for (const Ref<AiCarContrtoller>& driver : CopyOfVehicles()) {
        if (!driver) continue;
        if (isMultiplayer) driver->DestroyThisGO();
        else driver->RaceEndStopVehicles();
    }
}

Routine TrafficCarManager::CarDamageEffect(Vector3 position, SceneObject* vehicle) {
    // An explosion is destroyed with the vehicle that it was attached to last.
    std::erase_if(crashExplosionPool, [](const Ref<ParticleEffect>& effect) { return !effect; });
    if (crashExplosionPool.empty() || !vehicle) co_return;
    const Ref<ParticleEffect> explosion = crashExplosionPool.front();
    // An explosion in use is out of the pool for 1.5 s, so another crash can't move it away. If
    // all five are in use, a sixth crash shows none.
    crashExplosionPool.erase(crashExplosionPool.begin());
    explosion->object.SetParent(vehicle);
    explosion->transform.SetPosition(position);
    explosion->Play();
    const Ref self = this; // the vehicle runs this routine, and can outlive the manager
    co_await Seconds(1.5f);
    // The explosion may have been destroyed with its vehicle during the wait. Then the pool stays
    // one smaller.
    if (self && explosion) self->crashExplosionPool.push_back(explosion);
}

void TrafficCarManager::OnVehicleCollisionEnter(std::string id) {
    // Switches off the driver that crashed. Ids that aren't in the list are ignored.
    if (AiCarContrtoller* driver = Find(id)) driver->SetEnabled(false);
}

// ---- multiplayer races ----

void TrafficCarManager::SortDictionaryOrderForMultiplayerSunc() {
    // Compares ids as numbers, because as text "10" would come before "5".
    const auto idOf = [](const auto& entry) { return Value(entry.first).ToInt(); };
    std::stable_sort(trafficVehicles.begin(), trafficVehicles.end(), [&](const auto& a, const auto& b) { return idOf(a) < idOf(b); });
}

namespace {

// Formats a number with at most two decimal places. Further places are cut off, not rounded.
std::string FormatWithTwoDecimals(float value) {
    // The conversion to int cuts towards zero: 12.349 becomes 1234 and then 12.34, and -1.239
    // becomes -1.23. value * 100 must fit into an int, which limits value to about 21 million.
    const float cutValue = float(int(value * 100)) / 100;
    const float withoutNegativeZero = cutValue == 0 ? 0.0f : cutValue;
    char text[32];
    const char* const start = text;
    // to_chars writes a decimal point whatever the locale is, so a number can't contain the comma
    // that separates the coordinates.
    const char* const end = std::to_chars(text, text + sizeof text, withoutNegativeZero).ptr;
    return {start, end};
}

struct TrafficRecord {
    Vector3 position;
    float yaw = 0;   // degrees
    float speed = 0; // km/h
};

// Parses "x,y,z|yaw|speed". Returns nothing if the text is invalid.
std::optional<TrafficRecord> ParseTrafficRecord(const std::string& text) {
    static constexpr std::array<char, 4> separators{',', ',', '|', '|'};
    std::array<float, separators.size() + 1> numbers{};
    const char* numberStart = text.data();
    const char* const textEnd = numberStart + text.size();
    // For "1.5,0,-3|90|54", the first pass reads 1.5, stops at the comma and continues behind it.
    // The fifth number, 54, has no separator and must reach the end of the text.
    for (size_t i = 0; i < numbers.size(); ++i) {
        const auto [numberEnd, error] = std::from_chars(numberStart, textEnd, numbers[i]);
        const bool isLast = i == separators.size();
        const bool endsCorrectly = isLast ? numberEnd == textEnd : numberEnd != textEnd && *numberEnd == separators[i];
        // from_chars also accepts "inf" and "nan", which must not get into a position or a
        // velocity.
        if (error != std::errc() || !endsCorrectly || !std::isfinite(numbers[i])) return std::nullopt;
        numberStart = numberEnd + 1;
    }
    return TrafficRecord{{numbers[0], numbers[1], numbers[2]}, numbers[3], numbers[4]};
}

} // namespace

std::vector<std::string> TrafficCarManager::GetTrafficCurrentPositionData() const {
    std::vector<std::string> snapshot;
    for (const auto& [id, driver] : trafficVehicles) {
        if (!driver) continue;
        const Vector3 position = driver->transform.Position();
        const std::string positionText = FormatWithTwoDecimals(position.x) + "," + FormatWithTwoDecimals(position.y) + "," + FormatWithTwoDecimals(position.z);
        const std::string yawText = FormatWithTwoDecimals(driver->transform.LocalEuler().y);
        // The speed is cut to whole km/h, so 54.9 is sent as 54.
        snapshot.push_back(positionText + "|" + yawText + "|" + std::to_string(int(driver->currentSpeed)));
    }
    return snapshot;
}

void TrafficCarManager::UpdateTrafficCarsPosition(std::vector<std::string>& snapshot) {
    // Empties the caller's list, so a snapshot is applied only once.
    const std::vector<std::string> recordTexts = std::exchange(snapshot, {});
    for (size_t i = 0; i < recordTexts.size(); ++i) {
        // The first record belongs to id 5, the second to id 6 and so on. A record that can't be
        // used is skipped without shifting the others.
        const std::string id = std::to_string(i + firstTrafficId);
        AiCarContrtoller* driver = Find(id);
        const std::optional<TrafficRecord> record = ParseTrafficRecord(recordTexts[i]);
        if (!driver || !record) {
            LogWarning("TrafficCarManager: ignored the position \"", recordTexts[i], "\" of vehicle ", id);
            continue;
        }
        if (driver->dead) continue;
        RigidBody& body = *driver->vehicleRigidBody;
        // The rotation comes first, because Teleport and the velocity below both read it from the
        // transform. Pitch and roll aren't in the record and become 0.
        driver->transform.SetLocalEuler({0, record->yaw, 0});
        body.Stop();
        body.Teleport(record->position, driver->transform.Rotation());
        driver->currentSpeed = record->speed;
        // Set after Stop, which would otherwise cancel it. Dividing by 3.6 converts km/h to m/s:
        // 54 km/h is 15 m/s.
        body.SetVelocity(driver->transform.Forward() * (record->speed / 3.6f));
        driver->OnMultiplayerPositionUpdated();
    }
}

void TrafficCarManager::AssignPoliceAndChaseTarget(int policeCarId, int joinOrder, float maxSpeed) {
    const AiCarContrtoller* driver = Find(std::to_string(policeCarId));
    if (!driver) return LogWarning("TrafficCarManager: there is no police car ", policeCarId);
    // A vehicle with this id that has no policeCar is left alone without a warning.
    if (driver->policeCar) driver->policeCar->GotPoliceChaseTarget(joinOrder, maxSpeed);
}

} // namespace zento

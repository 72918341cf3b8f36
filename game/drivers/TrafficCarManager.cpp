#include "game/drivers/TrafficCarManager.h"

#include "engine/physics/Physics.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/PoliceCar.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/CountdownCamera_Multiplayer.h"
#include "game/race/GameHud_Training.h"
#include "game/vehicle/CarControl.h"

#include <array>
#include <charconv>

namespace zento {

static const RegisterComponent<TrafficCarManager> trafficCarManager("TrafficCarManager");

static constexpr int firstTrafficId = 5;

void TrafficCarManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("carCrashExplosion", carCrashExplosion);
}

void TrafficCarManager::Created() { instance = this; }

void TrafficCarManager::FirstFrame() {
    MultiplayerPlayersController::onPlayerCarLoaded.Add(this, [this](SceneObject& car) { playerCar = car.Get<CarControl>(); });
    constexpr int explosions = 5;
    for (int i = 0; carCrashExplosion && i < explosions; ++i)
        crashExplosionPool.emplace_back(World::Copy(*carCrashExplosion, &object).GetInChildren<ParticleEffect>());
}

void TrafficCarManager::Activated() { VehicleCollisionEnter.Add(this, &TrafficCarManager::OnVehicleCollisionEnter); }
void TrafficCarManager::Deactivated() { VehicleCollisionEnter.Remove(this); }
void TrafficCarManager::Destroyed() { VehicleCollisionEnter.Clear(); }

// ---- the registry ----

AiCarContrtoller* TrafficCarManager::Find(const std::string& id) {
    if (!instance) return nullptr;
    for (const auto& [name, driver] : instance->trafficVehicles)
        if (name == id) return driver;
    return nullptr;
}

void TrafficCarManager::AddTrafficVehicles(const std::string& id, AiCarContrtoller& driver) {
    const auto isIt = [&id](const auto& entry) { return entry.first == id; };
    if (std::none_of(trafficVehicles.begin(), trafficVehicles.end(), isIt)) trafficVehicles.emplace_back(id, &driver);
}

void TrafficCarManager::RemoveTrafficVehicles(const std::string& id) {
    std::erase_if(trafficVehicles, [&id](const auto& entry) { return entry.first == id; });
}

// As it is now: they may leave while they are told something.
std::vector<Ref<AiCarContrtoller>> TrafficCarManager::Drivers() const {
    std::vector<Ref<AiCarContrtoller>> drivers;
    for (const auto& [id, driver] : trafficVehicles)
        if (driver) drivers.push_back(driver);
    return drivers;
}

// ---- the race ----

void TrafficCarManager::Frame() {
    const GameStatus status = GameManager::_gameStatus;
    if (status == GameStatus::Intro) {
        const CarControl* car = GameManager::instance->carControl;
        const CountdownCamera_Multiplayer* camera = car ? car->cinema.countdown.Get() : nullptr;
        if (!camera || camera->isMoving || !camera->reachedFinalPos) return;
        for (const Ref<AiCarContrtoller>& driver : Drivers()) driver->CountdownWheelRotate();
        return;
    }
    if (!GameManager::IsRaceUnderWay()) return;
    for (const Ref<AiCarContrtoller>& driver : Drivers()) {
        if (!driver) continue;
        driver->TirePositionUpdate();
        driver->TrafficUpdate();
    }
}

void TrafficCarManager::OnRaceStarted() {
    for (const Ref<AiCarContrtoller>& driver : Drivers()) driver->StartRace();
}

void TrafficCarManager::OnRaceEnded() {
    if (!gameHud_Training) gameHud_Training = FindScreen<GameHud_Training>(ScreenName::GameHudTraining);
    if (gameHud_Training && !GameManager::instance->Is_Multiplayer)
        for (SceneObject* label : gameHud_Training->playerNames)
            if (label) label->SetActive(false);
    StartRoutine(EndRace());
}

Routine TrafficCarManager::EndRace() {
    const bool isAgainstOthers = GameManager::instance->Is_Multiplayer;
    co_await Seconds(isAgainstOthers ? 2.0f : 10.0f);
    for (const Ref<AiCarContrtoller>& driver : Drivers()) {
        if (!driver) continue;
        if (isAgainstOthers) driver->DestroyThisGO();
        else driver->RaceEndStopVehicles();
    }
}

Routine TrafficCarManager::CarDamageEffect(Vector3 position, SceneObject* vehicle) {
    std::erase_if(crashExplosionPool, [](const Ref<ParticleEffect>& effect) { return !effect; }); // gone with a vehicle
    if (crashExplosionPool.empty() || !vehicle) co_return;
    const Ref<ParticleEffect> explosion = crashExplosionPool.front();
    crashExplosionPool.erase(crashExplosionPool.begin());
    explosion->object.SetParent(vehicle);
    explosion->transform.SetPosition(position);
    explosion->Play();
    const Ref self = this;
    co_await Seconds(1.5f);
    if (self && explosion) self->crashExplosionPool.push_back(explosion);
}

void TrafficCarManager::OnVehicleCollisionEnter(std::string id) {
    if (AiCarContrtoller* driver = Find(id)) driver->SetEnabled(false);
}

// ---- races against others ----

void TrafficCarManager::SortDictionaryOrderForMultiplayerSunc() {
    const auto idOf = [](const auto& entry) { return Value(entry.first).ToInt(); };
    std::stable_sort(trafficVehicles.begin(), trafficVehicles.end(), [&](const auto& a, const auto& b) { return idOf(a) < idOf(b); });
}

namespace {

// Two decimals, cut off.
std::string ShortNumber(float value) {
    const float cut = float(int(value * 100)) / 100;
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, cut == 0 ? 0.0f : cut).ptr;
    return {text, end};
}

// "x,y,z|yaw|speed"
std::optional<std::array<float, 5>> ReadTrafficRecord(const std::string& record) {
    static constexpr char ends[] = {',', ',', '|', '|', '\0'};
    std::array<float, 5> numbers{};
    const char* place = record.data();
    const char* const last = place + record.size();
    for (size_t i = 0; i < numbers.size(); ++i) {
        const auto [end, error] = std::from_chars(place, last, numbers[i]);
        const bool isWhole = ends[i] ? end != last && *end == ends[i] : end == last;
        if (error != std::errc() || !isWhole || !std::isfinite(numbers[i])) return std::nullopt;
        place = end + 1;
    }
    return numbers;
}

} // namespace

std::vector<std::string> TrafficCarManager::GetTrafficCurrentPositionData() const {
    std::vector<std::string> snapshot;
    for (const auto& [id, driver] : trafficVehicles) {
        if (!driver) continue;
        const Vector3 place = driver->transform.Position();
        snapshot.push_back(ShortNumber(place.x) + "," + ShortNumber(place.y) + "," + ShortNumber(place.z) + "|" +
                           ShortNumber(driver->transform.LocalEuler().y) + "|" + std::to_string(int(driver->currentSpeed)));
    }
    return snapshot;
}

void TrafficCarManager::UpdateTrafficCarsPosition(std::vector<std::string>& snapshot) {
    const std::vector<std::string> records = std::exchange(snapshot, {});
    for (size_t i = 0; i < records.size(); ++i) {
        const std::string id = std::to_string(i + firstTrafficId);
        AiCarContrtoller* driver = Find(id);
        const auto numbers = ReadTrafficRecord(records[i]);
        if (!driver || !numbers) {
            LogWarning("TrafficCarManager: left out the place \"", records[i], "\" of vehicle ", id);
            continue;
        }
        if (driver->dead) continue;
        const auto [x, y, z, yaw, speed] = *numbers;
        driver->transform.SetLocalEuler({0, yaw, 0});
        driver->vehicleRigidBody->Stop();
        driver->vehicleRigidBody->Teleport({x, y, z}, driver->transform.Rotation());
        driver->currentSpeed = speed;
        driver->vehicleRigidBody->SetVelocity(driver->transform.Forward() * (speed / 3.6f));
        driver->OnMultiplayerPositionUpdated();
    }
}

void TrafficCarManager::AssignPoliceAndChaseTarget(int policeCarId, int joinOrder, float maxSpeed) {
    AiCarContrtoller* driver = Find(std::to_string(policeCarId));
    if (!driver) return LogWarning("TrafficCarManager: there is no police car ", policeCarId);
    if (driver->policeCar) driver->policeCar->GotPoliceChaseTarget(joinOrder, maxSpeed);
}

} // namespace zento

#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

class AiCarContrtoller;
class CarControl;
class GameHud_Training;

// Knows all vehicles that no player drives, by the names of their colliders' objects: bots "0" to "3", traffic and
// police from "5". It runs their steps of a frame by the phase of the race. One of a race scene.
class TrafficCarManager : public Component {
public:
    static inline Ref<TrafficCarManager> instance;
    static inline Event<std::string> VehicleCollisionEnter; // a motorbike has crashed

    Ref<GameHud_Training> gameHud_Training;
    std::vector<std::pair<std::string, Ref<AiCarContrtoller>>> trafficVehicles; // in the order of arrival
    Ref<CarControl> playerCar;

    static AiCarContrtoller* Find(const std::string& id);
    void AddTrafficVehicles(const std::string& id, AiCarContrtoller& driver);
    void RemoveTrafficVehicles(const std::string& id);

    void OnRaceStarted();
    void OnRaceEnded();
    Routine CarDamageEffect(Vector3 position, SceneObject* vehicle);
    void OnVehicleCollisionEnter(std::string id);

    // ---- races against others ----
    // A snapshot has a text "x,y,z|yaw|speed" for each vehicle from "5" on; km/h.
    void SortDictionaryOrderForMultiplayerSunc();
    std::vector<std::string> GetTrafficCurrentPositionData() const;     // empty: there is no traffic
    void UpdateTrafficCarsPosition(std::vector<std::string>& snapshot); // takes it
    void AssignPoliceAndChaseTarget(int policeCarId, int joinOrder, float maxSpeed);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Activated() override;
    void Frame() override;
    void Deactivated() override;
    void Destroyed() override;

private:
    Routine EndRace();
    std::vector<Ref<AiCarContrtoller>> Drivers() const;
    Ref<SceneObject> carCrashExplosion;
    std::vector<Ref<ParticleEffect>> crashExplosionPool;
};

} // namespace zento

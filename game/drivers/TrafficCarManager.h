#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

class AiCarContrtoller;
class CarControl;
class GameHud_Training;

// The list of all bots, traffic vehicles and police cars in a race. It updates them in each frame and informs them when the race starts or
// ends. A vehicle's id is the name of its collider's object. Bots have the ids "0" to "3", traffic and police have ids from "5" on.
class TrafficCarManager : public Component {
public:
    static inline Ref<TrafficCarManager> instance;
    static inline Event<std::string> VehicleCollisionEnter; // raised with a motorbike's id when it crashes

    Ref<GameHud_Training> gameHud_Training;
    std::vector<std::pair<std::string, Ref<AiCarContrtoller>>> trafficVehicles; // ids and vehicles, in the order in which they were added
    Ref<CarControl> playerCar;

    static AiCarContrtoller* Find(const std::string& id); // returns null if no vehicle has this id
    void AddTrafficVehicles(const std::string& id, AiCarContrtoller& driver);
    void RemoveTrafficVehicles(const std::string& id);

    void OnRaceStarted();
    void OnRaceEnded();
    Routine CarDamageEffect(Vector3 position, SceneObject* vehicle); // shows an explosion that moves with the vehicle
    void OnVehicleCollisionEnter(std::string id);                    // stops the driver of a motorbike that has crashed

    // ---- multiplayer races ----
    // A player who returns to the race receives the positions of the traffic from another player. The message contains a text
    // "x,y,z|yaw|speed" for each vehicle, in the order of the ids from "5" on. The speed is in km/h.
    void SortDictionaryOrderForMultiplayerSunc();                       // sorts trafficVehicles by id
    std::vector<std::string> GetTrafficCurrentPositionData() const;     // returns the texts to send; empty if there is no traffic
    void UpdateTrafficCarsPosition(std::vector<std::string>& snapshot); // moves the vehicles to the received positions and clears `snapshot`
    // Makes a police car chase another player, because that player's client has reported the chase.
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
    std::vector<Ref<AiCarContrtoller>> CopyOfVehicles() const;
    Ref<SceneObject> carCrashExplosion;                  // the explosion that is copied for crashExplosionPool
    std::vector<Ref<ParticleEffect>> crashExplosionPool; // explosions that aren't in use
};

} // namespace zento

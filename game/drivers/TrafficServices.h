#pragma once
#include "game/Game.h"

// What a race calls of the traffic and of the drivers that fill the track. While one is missing, its `instance` is none.
namespace zento {

struct PlayerPosition;

// Knows all vehicles that no player drives.
class TrafficCarManager : public Component {
public:
    static inline Ref<TrafficCarManager> instance;
    virtual bool IsPoliceCar(const std::string& /*vehicleName*/) const { return false; } // the name of its collider's object
    virtual void OnRaceStarted() {}
    virtual void OnRaceEnded() {}
};

// Places traffic, police and bots at the start of a race.
class SpawnVehicles : public Component {
public:
    static inline Ref<SpawnVehicles> instance;
    virtual void SpawnBots(Action callback) = 0; // calls back when they stand there
    virtual std::vector<SceneObject*> BotCars() const { return {}; } // by join order, which begins at 1
    virtual void SetPlayerPos(int /*bot*/, std::shared_ptr<PlayerPosition>) {} // how far it has come, from 0
    virtual SceneObject* PoliceParent() const { return nullptr; } // of all police cars
};

} // namespace zento

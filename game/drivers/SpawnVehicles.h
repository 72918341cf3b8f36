#pragma once
#include "game/Game.h"
#include "game/core/content/AddressableManager.h"
#include "game/drivers/WaypointCircuit.h"
#include "game/online/records/RaceCarRecords.h"

#include <set>

namespace zento {

class AiCarContrtoller;
class TrackSet;
class TrafficCarManager;

// Loads everything that moves by itself at the start of a race: traffic, police cars, bots and pedestrians.
class SpawnVehicles : public Component {
public:
    static inline Ref<SpawnVehicles> instance;
    static constexpr int botDecalsCount = 31;
    // Parts of content keys.
    static inline const std::string trafficCarName = "Traffic Vehicle - ", aiBotName = "Bot - ", trafficSetName = "Track_", setName = "_Set",
                                    botDecals = "Bot_Decal_";

    Ref<TrackSet> trackSet;
    Ref<WaypointCircuit> forwardCircuit, backwardCircuit, botCircuit; // lanes of trackSet
    Ref<SceneObject> policeParent, trafficCarParent, botParent, charactersParent;
    std::vector<Ref<AiCarContrtoller>> bots; // in the order of the grid
    int noOfVehicles = 0;                    // number of traffic vehicles and police cars
    int noOfBots = 4;
    int startSpawnIndex = 12; // index of the first waypoint at which a traffic vehicle is placed
    int trafficId = 5;        // id of the next traffic vehicle or police car

    void SpawnBots(Action callback); // loads the bots and calls `callback` when they are ready
    // Loads traffic and police. If isMultReconnection is true, the vehicles aren't placed on their lanes. Their positions come from the server.
    void SpawnVehicle(const std::vector<TrafficSpawnData>& list, bool isMultReconnection);
    // Loads traffic and police for a multiplayer race and clears both lists. `positions` is empty unless the race has already started. For its
    // format, see TrafficCarManager.
    void SpawnVehicles_Multiplayer(std::vector<TrafficSpawnData>& list, std::vector<std::string>& positions);
    void SpawnVehicleLocal(); // loads a fixed selection of traffic and police for experiments
    void SpawnCharacters();
    static Vector3 SetOffsetTyreSmoke(Vector3 position) { return position - Vector3::Up() * 0.05f; }
    static int RandomIntExcept(int min, int max, int except);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;

private:
    // ---- set-up ----
    void OnTrackSetLoaded(SceneObject* trackSetObject);
    Routine SpawnWhenRoadIsLoaded();
    void Register(const std::string& id, AiCarContrtoller& driver) const;

    // ---- traffic and police ----
    struct TrafficVehicleSetup {
        std::string id;
        std::string contentKey;
        Ref<WaypointCircuit> circuit;
        LaneID laneId = LaneID::FrontLane;
        int spawnIndex = 0; // index of the waypoint at which the vehicle is placed
        float maxSpeed = 0; // km/h
        bool isPolice = false;
        bool isPlacedByServer = false;
    };
    void InitializeTrafficVehicles(WaypointCircuit& circuit, LaneID laneId, int spawnIndex, int carIndex, float maxSpeed, bool police, bool isMultReconnection);
    void SetUpTrafficVehicle(SceneObject* vehicle, const TrafficVehicleSetup& setup) const;
    Routine CheckAndUpdateTrafficCarPositionsInMultiplayer(std::vector<std::string> positions);

    // ---- bots ----
    Routine LoadBots(Action callback);
    void LoadBot(int i, SceneObject& botObject); // sets up a bot that has been loaded
    void PaintBot(int botIndex, AiCarContrtoller& bot);
    int GetBotDecalStyleIndex();      // returns a random style that no other bot has; 0 is a plain colour
    int GetBotDecalUniqueTextureID(); // returns a random decal that no other bot has

    std::vector<Asset<Template>> characters; // the pedestrians
    std::vector<Colour> botColors;           // a colour is removed when a bot gets it
    Ref<TrafficCarManager> trafficCarManager;
    std::vector<AssetHandle<Texture>> botDecalList; // loaded decals; released at the end of the race
    std::vector<InstanceHandle> trafficCarHandles;  // traffic vehicles and police cars of a multiplayer race
    bool isTrackSetDone = false;                    // true when the track set has been loaded or has failed to load
    std::set<int> createdTextureIds;                // decals that bots already have
    std::set<int> storePrevIndex;                   // styles that bots already have
};

} // namespace zento

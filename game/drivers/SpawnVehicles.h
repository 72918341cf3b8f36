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

// Fills the track at the start of a race: traffic, police, bots and pedestrians. One of a race scene.
class SpawnVehicles : public Component {
public:
    static inline Ref<SpawnVehicles> instance;
    static constexpr int botDecalsCount = 31;
    static inline const std::string trafficCarName = "Traffic Vehicle - ", aiBotName = "Bot - ", trafficSetName = "Track_", setName = "_Set",
                                    botDecals = "Bot_Decal_";

    Ref<TrackSet> trackSet;
    Ref<WaypointCircuit> forwardCircuit, backwardCircuit, botCircuit; // its own
    Ref<SceneObject> policeParent, trafficCarParent, botParent, charactersParent;
    std::vector<Ref<AiCarContrtoller>> bots; // by their place on the grid
    int noOfVehicles = 0, noOfBots = 4;
    int startSpawnIndex = 12; // the first way point with traffic
    int trafficId = 5;        // of the next vehicle

    void SpawnBots(Action callback); // calls back when they are there
    void SpawnVehicle(const std::vector<TrafficSpawnData>& list, bool isMulReconnection);
    // `positions`: where a race under way has them; empty at its start.
    void SpawnVehicles_Multiplayer(std::vector<TrafficSpawnData>& list, std::vector<std::string>& positions);
    void SpawnVehicleLocal(); // a fixed lot, for trials
    void SpawnCharacters();
    static Vector3 SetOffsetTyreSmoke(Vector3 position) { return position - Vector3::Up() * 0.05f; }
    static int RandomIntExcept(int min, int max, int except);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;

private:
    void InitializeTrafficVehicles(WaypointCircuit& circuit, LaneID laneId, int spawnIndex, int carIndex, float maxSpeed, bool police, bool isMultReconnection);
    Routine CheckAndUpdateTrafficCarPositionsInMultiplayer(std::vector<std::string> positions);
    Routine SpawnOnTrack();
    Routine LoadBots(Action callback);
    void LoadBot(int i, SceneObject& made);
    void PaintBot(int i, AiCarContrtoller& bot);
    int GetBotDecalStyleIndex();
    int GetBotDecalUniqueTextureID();
    void Register(const std::string& id, AiCarContrtoller& driver) const;

    std::vector<Asset<Template>> characters;
    std::vector<Colour> botColors; // each is taken once a race
    Ref<TrafficCarManager> trafficCarManager;
    std::vector<AssetHandle<Texture>> botDecalList;
    std::vector<InstanceHandle> trafficCarHandles; // of a race against others, until all are there
    bool isTrackSetDone = false;
    std::set<int> createdTextureIds, storePrevIndex; // decals and styles that are taken
};

} // namespace zento

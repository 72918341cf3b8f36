#pragma once
#include "game/Game.h"
#include "game/core/PlayerPlaystyleAIData.h"

namespace zento {

// Shapes of a stretch of road.
enum class TurnTypes : int {
    Straight = 0,
    Kink = 1,
    ConstantRadius = 2,
    IncreasingRadius = 3,
    DecreasingRadius = 4,
    Hairpin = 5,
    Sweeper = 6,
    RightAngle = 7,
    DualApex = 8,
    Chicane = 9,
    MildBend = 10,
};
std::span<const EnumName> NamesOf(TurnTypes);

// A zone of the track, from one way point to another.
struct TrackSplitTurnData {
    TurnTypes turnType = TurnTypes::Straight;
    int startWaypointIndex = 0, endWaypointIndex = 0;
    bool isRightTurn = true;
    void Describe(Fields& fields) {
        fields("turnType", turnType)("startWaypointIndex", startWaypointIndex)("endWaypointIndex", endWaypointIndex)("isRightTurn", isRightTurn);
    }
};

// What the driver of the local car goes by: the way points, which are the children of its object in their order, and how
// players have driven each zone between them. It also files what is recorded of a player. Records are in percent of a zone.
class WaypointsDataHandler : public Component {
public:
    static constexpr int samples = 100; // in each list of a record

    std::vector<Ref<SceneObject>> waypointsTransform;
    std::vector<float> waypointsScanRadius, waypointsRange;          // m, from the names: "..w14_r20"
    std::vector<float> waypointsOffset;                              // m to the right of each
    std::vector<int> waypointsDrift, waypointsBrake, waypointsAccel; // of the current zone
    std::vector<TrackSplitTurnData> splitTrack;
    std::vector<PlayerPlaystyleAIData> currentTrackData; // by zone

    // Turn type -> zone key -> records. A zone key is the next zone's type and the previous one's, two digits each.
    PlaystyleRecording zoneCatagoricalData;              // of this run
    std::map<int, std::vector<std::string>> alteredKeys; // filled in this run
    std::map<int, std::map<std::string, PlayerPlaystyleAIData>> finalPlaystyleResult;

    void SetCurrentZoneData(int zoneIndex);
    float FindZoneDistance(int startIndex, int endIndex) const; // m along the way points
    void SplitSavedDataIntoCategories(const std::map<int, std::vector<PlayerPlaystyleAIData>>& recorded);
    static std::string ZoneKey(int nextZoneType, int previousZoneType);
    // One record for many: in each percent the part of the road that most took, and what they did there.
    static PlayerPlaystyleAIData FindHeatMapData(std::vector<PlayerPlaystyleAIData> records);
    void StraightZoneDataSetter(std::vector<float>& offsets, int currentZoneIndex) const; // from one bend's line to the next

    // ---- for whoever makes the drivers' data, on a development device ----
    static inline const std::string overallFile = "OverallPlayerPlaystyleData.txt", finalFile = "FinalPlayerPlaystyleData.txt";
    void SaveFinalPlayerData(); // adds this run's records to the overall file
    void ProcessFinalData();    // reduces them to one record for each situation

    void Describe(Fields& fields) override;
    void Created() override;
    void Destroyed() override;

private:
    void GetWaypointsData();
    void GetPlayerPlaystyleData();
    void SetWaypointsOffset();
    PlayerPlaystyleAIData ChooseRecord(size_t zone, bool& isDefault) const;
    const TrackSplitTurnData& ZoneBeside(size_t zone, int step) const;
    std::vector<bool> hasDefaultData; // by zone
    void SetGizmos(bool areShown);    // the way points; a play script calls it by `set AiWaypoints gizmos true`
    bool hasGizmos = false;
};

} // namespace zento

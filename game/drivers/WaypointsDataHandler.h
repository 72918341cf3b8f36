#pragma once
#include "game/Game.h"
#include "game/core/PlayerPlaystyleAIData.h"

namespace zento {

// The shape of a zone of the track.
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

// A zone of the track: the road between two waypoints, for example a bend.
struct TrackSplitTurnData {
    TurnTypes turnType = TurnTypes::Straight;
    int startWaypointIndex = 0, endWaypointIndex = 0;
    bool isRightTurn = true;
    void Describe(Fields& fields) {
        fields("turnType", turnType)("startWaypointIndex", startWaypointIndex)("endWaypointIndex", endWaypointIndex)("isRightTurn", isRightTurn);
    }
};

// Contains the waypoints for AI_InputController, and records of how players drive through each zone of the track. The waypoints are children
// of this object in driving order. A record has one sample for each percent of its zone.
class WaypointsDataHandler : public Component {
public:
    static constexpr int samples = 100;          // number of samples in a record
    static constexpr float segmentWidth = 0.2f;  // the road is divided into 10 segments side by side; offsets from the middle go from -1 to 1
    static float CutToTwoDecimals(float offset); // cuts off the further decimal places instead of rounding

    // ---- waypoints ----
    std::vector<Ref<SceneObject>> waypointsTransform;
    std::vector<float> waypointsScanRadius; // m; the car has reached a waypoint when it is this close
    std::vector<float> waypointsRange;      // m; distance from the waypoint to the side that corresponds to an offset of 1
    std::vector<float> waypointsOffset;     // m; the car passes this far to the right of the waypoint

    // ---- zones ----
    std::vector<TrackSplitTurnData> splitTrack;                      // the zones in driving order
    std::vector<PlayerPlaystyleAIData> currentTrackData;             // the record that the car follows in each zone
    std::vector<int> waypointsDrift, waypointsBrake, waypointsAccel; // samples of the current zone, 0 or 1

    // ---- recordings ----
    // Records are sorted by the turn type of their zone and by a key for the neighbouring zones (see ZoneKey).
    PlaystyleRecording zoneCatagoricalData;                                           // recorded in this race
    std::map<int, std::vector<std::string>> alteredKeys;                              // keys of zoneCatagoricalData, by turn type
    std::map<int, std::map<std::string, PlayerPlaystyleAIData>> finalPlaystyleResult; // one typical record for each turn type and key

    void SetCurrentZoneData(int zoneIndex);
    float FindZoneDistance(int startIndex, int endIndex) const;                                           // length of the road between two waypoints in metres
    void SplitSavedDataIntoCategories(const std::map<int, std::vector<PlayerPlaystyleAIData>>& recorded); // adds records to zoneCatagoricalData
    static std::string ZoneKey(int nextZoneType, int previousZoneType);                                   // two digits for each turn type
    // Combines many records into a typical one. At each percent of the zone, it follows the segment of the road that most players took.
    static PlayerPlaystyleAIData FindHeatMapData(std::vector<PlayerPlaystyleAIData> records);
    // Fills `offsets` for a straight. They lead from the end of the previous bend to the start of the next one.
    void StraightZoneDataSetter(std::vector<float>& offsets, int currentZoneIndex) const;

    // ---- tools for developers who prepare finalFile ----
    static inline const std::string overallFile = "OverallPlayerPlaystyleData.txt", finalFile = "FinalPlayerPlaystyleData.txt";
    void SaveFinalPlayerData(); // adds zoneCatagoricalData to overallFile
    void ProcessFinalData();    // combines the records of overallFile and saves the result in finalFile

    void Describe(Fields& fields) override;
    void Created() override;
    void Destroyed() override;

private:
    struct ZoneRecord {
        PlayerPlaystyleAIData data;
        bool isDefault = false; // true if there are no suitable recordings of players
    };
    void GetWaypointsData();
    void GetPlayerPlaystyleData();
    void SetWaypointsOffset();
    ZoneRecord ChooseRecord(size_t zoneIndex) const;
    const TrackSplitTurnData& PreviousZone(size_t zoneIndex) const;
    const TrackSplitTurnData& NextZone(size_t zoneIndex) const;
    std::vector<bool> hasDefaultData; // for each zone: true if currentTrackData contains the default record
    // Draws the waypoints for track designers. A play script does this with `set AiWaypoints gizmos true`.
    void SetGizmos(bool areShown);
    bool hasGizmos = false;
};

} // namespace zento

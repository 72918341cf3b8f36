#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/core/TrackValues.h"

#include <cstdint>
#include <map>
#include <set>
#include <span>

namespace zento {

// Kinds of daily missions; the names are those of the backend.
enum class MissionsType : uint8_t { drift = 0, speed = 1, play = 2, obs = 3, pos = 4, near_miss = 5, air_borne = 6 };
std::span<const EnumName> NamesOf(MissionsType);

// What can be knocked over or run into.
enum class Interactables : uint8_t {
    Any,
    StreetLamp,
    TrafficSignal,
    Banner,
    TrafficCone,
    PostBox,
    Crate,
    TrashBin,
    RoadBarrier,
    Umbrella,
    SighBoard,
    Ball,
    Tube,
    Chair,
    SurfBoat,
    OpponentCar,
    TrafficCar,
    Bike,
    HumanCharacter,
    PoliceCar,
    CelebrationPoppers,
    PillarCone,
    WaterTank,
    OilCan,
};
std::span<const EnumName> NamesOf(Interactables);

// Follows the daily missions through a race, shows them in the HUD's panel, and tells the server what has changed.
class MissionsTrackingScript {
public:
    static inline std::shared_ptr<MissionsTrackingScript> instance;           // of the current race
    using Missions = std::vector<std::map<MissionsType, MissionTrackValues>>; // a mission may combine several kinds

    MissionsTrackingScript() = default;
    MissionsTrackingScript(const MissionsTrackingScript&) = delete;
    ~MissionsTrackingScript() { sq.Stop(); }

    // ---- the race's missions ----
    void CacheCurrentRaceMissionsList(Missions missions);
    void ClearCachedMissionsData();
    void SetToIgnoreDestroy() { ignoreDestroy = true; } // it stays while the race is loaded again
    static void TearDown();                             // with the race's scene

    // ---- what happens in the race ----
    void CheckAndTrackDriftMissionData(float driftedTime, bool driftEnded);
    void CheckAndTrackAirBorneMissionData(float airBorneTime, bool airborneEnded);
    void CheckAndTrack_Speed_MissionData(float shownSpeed);
    void CheckAndTrack_MaintainPosition_MissionData(int playerRank, float seconds);
    void CheckAndTrack_ObstacleHit_MissionData(Interactables kind);
    void CheckAndTrack_NearMiss_MissionData(int count);
    void CheckAndResetLapCompletionMissions(float driftedTime, float airBorneTime); // at every lap, before the next one
    void CheckAndTrack_Finish_MissionData(bool isDrifting, bool isRaceComplete, int completedLapsCount, float seconds, int playerRank);

    // ---- the server ----
    std::string GetMissionsSyncJson() const; // empty: nothing has changed
    void CheckAndSyncMissionsToServer();
    void ClearMissionsSyncListAfterAcknowledgementReceived(const std::string& sentJson);
    void OnRaceCompleteCacheFinalMissionsData();

    // ---- the panel ----
    void ShowMissionsInUI(SceneObject& row); // copies of it, beside it
    void ToggleMissionsUI();
    static std::string TextOf(const std::map<MissionsType, MissionTrackValues>& mission);
    static std::string AppendTimeText(int seconds);

    const Missions& Data() const { return missionsData; }

private:
    // A drift or a flight. What is to be done without a break counts once in each.
    struct Spell {
        float seconds = 0;
        std::set<uint8_t> counted;
    };
    struct MissionsUIPrefab {
        uint8_t sortIndex = 0;
        Ref<UiRect> missionBGRect;
        Ref<Label> missionTypeText;
        Ref<Picture> missionValueFiller;
        Ref<SceneObject> missionCompletedImage;
    };
    using Rule = std::function<void(uint8_t index, MissionTrackValues& values)>;
    void ForEachOpen(MissionsType type, const Rule& rule);
    void TrackSpell(MissionsType type, Spell& spell, float seconds, bool hasEnded);
    void TrackHolding(MissionsType type, uint8_t index, MissionTrackValues& values, bool isHeld, float seconds);
    void TrackHit(MissionsType type, uint8_t index, MissionTrackValues& values);
    void MeetGoal(MissionsType type, uint8_t index, MissionTrackValues& values);
    void ResetForNextLap(MissionsType type);
    void AddToSyncList(uint8_t index);

    void SetFill(uint8_t index, float amount);
    void FillMissionValuesInUI(uint8_t index);
    void ShowMissionsUIToSetAsComplete(uint8_t index);
    void EnableCompletedUI(uint8_t index);

    Missions missionsData;
    std::map<MissionsType, std::vector<uint8_t>> missionsTrackingIndices; // open ones
    std::vector<uint8_t> missionsSyncList;                                // changed since the server knew them
    Spell drift, flight;
    double lastSyncTime = 0; // s since the start of the program
    bool ignoreDestroy = false;

    std::vector<MissionsUIPrefab> missionsUIList;
    Ref<UiRect> missionsUIBGRect;
    Ref<SceneObject> missionsUIArrowRect;
    float bgHeightWithOffset = 0;
    bool visibleStatus = false;
    Sequence sq;
};

} // namespace zento

#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/core/TrackValues.h"

#include <cstdint>
#include <map>
#include <set>
#include <span>

namespace zento {

// What a player has to do in a daily mission. The race server uses the same names.
enum class MissionsType : uint8_t {
    drift = 0,
    speed = 1, // reach a speed, or hold it for some time
    play = 2,  // finish laps or a race
    obs = 3,   // hit obstacles, cars or people
    pos = 4,   // reach a rank, or hold it for some time
    near_miss = 5,
    air_borne = 6, // jump
};
std::span<const EnumName> NamesOf(MissionsType);

// What a player can hit with the car.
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

// Tracks the daily missions during a race. The car and the HUD report what happens. The progress is shown in a panel of the HUD and sent to the race
// server. A mission has one or several tasks, for example "drift for 5 seconds". Missions are identified by their index in the list.
class MissionsTrackingScript {
public:
    static inline std::shared_ptr<MissionsTrackingScript> instance;           // tracker of the current race; null in story levels and in free roam
    using Missions = std::vector<std::map<MissionsType, MissionTrackValues>>; // the tasks of each mission

    MissionsTrackingScript() = default;
    MissionsTrackingScript(const MissionsTrackingScript&) = delete;
    ~MissionsTrackingScript() { sq.Stop(); }

    // ---- the missions of the race ----
    void CacheCurrentRaceMissionsList(Missions missions); // starts to track these missions
    void ClearCachedMissionsData();
    static void TearDown();                             // removes the tracker; called when the scene of the race closes
    void SetToIgnoreDestroy() { ignoreDestroy = true; } // keeps the tracker at the next TearDown(), because the race is repeated

    // ---- what happens in the race; times are in seconds ----
    void CheckAndTrackDriftMissionData(float driftedTime, bool driftEnded);         // call this in every update during a drift, and at its end
    void CheckAndTrackAirBorneMissionData(float airBorneTime, bool airborneEnded);  // call this in every update during a jump
    void CheckAndTrack_Speed_MissionData(float shownSpeed);                         // call this in every update; the speed is in km/h
    void CheckAndTrack_MaintainPosition_MissionData(int playerRank, float seconds); // `seconds` is the time since the last call
    void CheckAndTrack_ObstacleHit_MissionData(Interactables kind);
    void CheckAndTrack_NearMiss_MissionData(int count); // adds one near miss; `count` is ignored
    // Prepares the missions for the next lap. Call this at the end of each lap, with the duration of the current drift and jump (0 if there is none).
    void CheckAndResetLapCompletionMissions(float driftedTime, float airBorneTime);
    // Call this at the end of each lap, after CheckAndResetLapCompletionMissions(). `seconds` is the time since the start of the race.
    void CheckAndTrack_Finish_MissionData(bool isDrifting, bool isRaceComplete, int completedLapsCount, float seconds, int playerRank);

    // ---- the race server ----
    std::string GetMissionsSyncJson() const; // returns all missions with changes that the server hasn't confirmed yet; empty if there are none
    void CheckAndSyncMissionsToServer();     // sends the changes every 5 seconds; call this in every frame
    void ClearMissionsSyncListAfterAcknowledgementReceived(const std::string& sentJson);
    void OnRaceCompleteCacheFinalMissionsData(); // hands over the last changes, which are sent together with the result of the race

    // ---- the panel in the HUD ----
    void ShowMissionsInUI(SceneObject& row); // fills the panel; the rows are copies of `row`
    void ToggleMissionsUI();                 // opens or closes the panel
    static std::string MissionText(const std::map<MissionsType, MissionTrackValues>& mission);
    static std::string AppendTimeText(int totalSeconds); // returns a text such as "1 min[s] & 30 secs"

    const Missions& Data() const { return missionsData; }

private:
    // The current drift or jump.
    struct Stunt {
        float seconds = 0;
        std::set<uint8_t> countedMissions; // missions that the stunt has already counted for
    };
    struct MissionsUIPrefab {
        uint8_t sortIndex = 0; // index of the mission
        Ref<UiRect> missionBGRect;
        Ref<Label> missionTypeText;
        Ref<Picture> missionValueFiller;
        Ref<SceneObject> missionCompletedImage;
    };
    using TaskUpdate = std::function<void(uint8_t index, MissionTrackValues& task)>;
    void ForEachOpenTask(MissionsType type, const TaskUpdate& update);
    void TrackStunt(MissionsType type, Stunt& stunt, float seconds, bool hasEnded);
    void TrackSpeedOrRank(MissionsType type, uint8_t index, MissionTrackValues& task, bool isReached, float seconds);
    void CountHit(MissionsType type, uint8_t index, MissionTrackValues& task);
    void CountSuccess(MissionsType type, uint8_t index, MissionTrackValues& task);
    void CompleteTask(MissionsType type, uint8_t index, MissionTrackValues& task);
    void ResetTasksForNextLap(MissionsType type);
    void AddToSyncList(uint8_t index);

    MissionsUIPrefab CreateRow(SceneObject& rowObject, uint8_t index);
    void SetUpFoldButton(SceneObject& panel);
    void SlidePanel(bool isOpening);
    void SetProgressBar(uint8_t index, float progress); // from 0 to 1
    void FillMissionValuesInUI(uint8_t index);
    void ShowMissionsUIToSetAsComplete(uint8_t index); // opens the panel to show that this mission is completed
    void MarkCompletedRows();
    void EnableCompletedUI(uint8_t index);

    Missions missionsData;
    std::map<MissionsType, std::vector<uint8_t>> missionsTrackingIndices; // missions whose task of this type isn't completed yet
    std::vector<uint8_t> missionsSyncList;                                // missions with changes that the server hasn't confirmed yet
    Stunt currentDrift, currentJump;
    double lastSyncTime = 0; // seconds since the start of the program
    bool ignoreDestroy = false;

    std::vector<MissionsUIPrefab> missionsUIList; // the rows of the panel
    Ref<UiRect> missionsUIBGRect;                 // the panel
    Ref<SceneObject> missionsUIArrowRect;
    float bgHeightWithOffset = 0; // height of the panel
    bool visibleStatus = false;   // true if the panel is open
    Sequence sq;                  // animation that opens or closes the panel
};

} // namespace zento

#pragma once
#include "game/core/TrackValues.h"
#include "game/core/ui/Screen_Base.h"
#include "game/race/GameHud_Training.h"

#include <cstdint>
#include <map>
#include <span>

// What the core calls of the race flow. While one is missing, its `instance` or hook is none.
namespace zento {

enum class StoryMap : int { CITY_NOON = 0, CITY_EVENING = 1, DESERT_NOON = 2, DESERT_EVENING = 3 };
enum class StoryTrackID : int { TRACK_1 = 0, TRACK_2 = 1, TRACK_3 = 2, TRACK_4 = 3 };
enum class StorySlotID : int { SLOT_1 = 1, SLOT_2 = 2, SLOT_3 = 3 };

struct StoryTrackData {
    StoryMap map{};
    StoryTrackID trackID{};
    StorySlotID slotID = StorySlotID::SLOT_1;
};
struct StoryDialogueData {
    bool hasStory = false;
    std::vector<std::string> preMatchDialogues, postMatchDialogues;
};
struct StoryModeLevelDetails {
    bool isBossLvl = false;
    StoryDialogueData storyDialogues;
    StoryTrackData trackData;
};

enum class StoryObjectiveType : int { DRIFT = 1, AIRBORNE = 2, NITROUS_USE = 3, UNDER_NITROUS = 5 };

// Follows the objectives of the story level that is driven.
class StoryObjectiveTracking {
public:
    virtual ~StoryObjectiveTracking() = default;
    static inline std::shared_ptr<StoryObjectiveTracking> instance;
    StoryModeLevelDetails lvlDetails;
    std::string bossName;
    SpriteAsset bossSprite;
    int starsGained = 0;
    virtual void FinishPositionAndTime(int /*rank*/, float /*seconds*/) {}
    virtual void CalculateResult() {}
    virtual void CheckAndUpdateProgressTimer(StoryObjectiveType) {}
    virtual void NitrousUseOrPick(StoryObjectiveType) {}
    virtual void CheckStayOnSpeedTimer(float /*shownSpeed*/) {}
};

enum class AchievementsTrackingType : int { SPEED = 1, DRIFT = 2, AIRBORNE = 3, NITROUS = 4 };

// Follows the achievements that a race against others counts for.
class AchievementsTrackingScript {
public:
    virtual ~AchievementsTrackingScript() = default;
    static inline std::shared_ptr<AchievementsTrackingScript> instance;
    virtual void CheckAndUpdateProgressTimer(AchievementsTrackingType, bool /*isActive*/) {}
    virtual void CheckAndUpdateProgressCount(AchievementsTrackingType, bool /*isPick*/, int /*pickValue*/, bool /*isUse*/, int /*useValue*/) {}
};

// Kinds of daily missions.
enum class MissionsType : uint8_t { drift = 0, speed = 1, play = 2, obs = 3, pos = 4, near_miss = 5, air_borne = 6 };
std::span<const EnumName> NamesOf(MissionsType);

// What can be knocked over or run into.
enum class Interactables : uint8_t {
    Any, StreetLamp, TrafficSignal, Banner, TrafficCone, PostBox, Crate, TrashBin, RoadBarrier, Umbrella, SighBoard, Ball, Tube, Chair,
    SurfBoat, OpponentCar, TrafficCar, Bike, HumanCharacter, PoliceCar, CelebrationPoppers, PillarCone, WaterTank, OilCan,
};

// Follows the daily missions in a race.
class MissionsTrackingScript {
public:
    virtual ~MissionsTrackingScript() = default;
    static inline std::shared_ptr<MissionsTrackingScript> instance;
    static inline std::function<std::shared_ptr<MissionsTrackingScript>()> Make;
    using Missions = std::vector<std::map<MissionsType, MissionTrackValues>>;
    virtual void CacheCurrentRaceMissionsList(const Missions& missions) = 0;
    virtual void ClearCachedMissionsData() = 0;
    virtual void CheckAndTrackDriftMissionData(float /*driftedTime*/, bool /*driftEnded*/) {}
    virtual void CheckAndTrackAirBorneMissionData(float /*airBorneTime*/, bool /*airborneEnded*/) {}
    virtual void CheckAndResetLapCompletionMissions(float /*driftedTime*/, float /*airBorneTime*/) {}
    virtual void CheckAndTrack_Finish_MissionData(bool /*isDrifting*/, bool /*isRaceComplete*/, int /*completedLapsCount*/, float /*seconds*/, int /*playerRank*/) {}
    virtual void CheckAndTrack_Speed_MissionData(float /*shownSpeed*/) {}
    virtual void CheckAndTrack_NearMiss_MissionData(int /*count*/) {}
    virtual void CheckAndTrack_MaintainPosition_MissionData(int /*playerRank*/, float /*seconds*/) {}
    virtual void CheckAndTrack_ObstacleHit_MissionData(Interactables) {}
    virtual void OnRaceCompleteCacheFinalMissionsData() {}
    virtual void ShowMissionsInUI(SceneObject& /*row*/) {} // copies of it, beside it
    virtual void SetToIgnoreDestroy() {}                   // it stays while the race is loaded again
};

// The screen of a race against others, under ScreenName::GameHudMultiplayer.
class GameHUD_Multiplayer : public Screen_Base {
public:
    int playerRank = 0;
    virtual void ResetToNormalSize() {}
};

} // namespace zento

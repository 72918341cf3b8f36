#pragma once
#include "engine/ui/Sprite.h"
#include "game/Game.h"
#include "game/core/EnumMap.h"

#include <array>
#include <span>

// The story as it is authored: chapters of levels, each a race with three stars to win.
namespace zento {

enum class StoryMap : int { CITY_NOON = 0, CITY_EVENING = 1, DESERT_NOON = 2, DESERT_EVENING = 3 };
enum class StoryTrackID : int { TRACK_1 = 0, TRACK_2 = 1, TRACK_3 = 2, TRACK_4 = 3 };
enum class StorySlotID : int { SLOT_1 = 1, SLOT_2 = 2, SLOT_3 = 3 };
enum class StoryObjectiveType : int {
    FINISH_POS = 0,
    DRIFT = 1,
    AIRBORNE = 2,
    NITROUS_USE = 3,
    NITROUS_PICK = 4,
    UNDER_NITROUS = 5,
    FINISH_TIME = 6,
    STAY_ON_SPEED = 7,
    BOSS = 8,
};
enum class StoryRewardType : int { XP = 0, ZC = 1, LI = 2, QP = 3 };
std::span<const EnumName> NamesOf(StoryMap);
std::span<const EnumName> NamesOf(StoryTrackID);
std::span<const EnumName> NamesOf(StorySlotID);
std::span<const EnumName> NamesOf(StoryObjectiveType);
std::span<const EnumName> NamesOf(StoryRewardType);

struct StoryTrackData {
    StoryMap map{};
    StoryTrackID trackID{};
    StorySlotID slotID = StorySlotID::SLOT_1;
    void Describe(Fields& fields) { fields("map", map)("trackID", trackID)("slotID", slotID); }
};

struct StoryDialogueData {
    bool hasStory = false;
    std::vector<std::string> preMatchDialogues, postMatchDialogues;
    void Describe(Fields& fields) { fields("hasStory", hasStory)("preMatchDialogues", preMatchDialogues)("postMatchDialogues", postMatchDialogues); }
};

struct StarData {
    StoryObjectiveType objectiveType{};
    int objectiveTarget = 0, objectiveSubTarget = 0;
    EnumMap<StoryRewardType, int> rewardsValues;
    std::string objective() const; // as the player reads it
    void Describe(Fields& fields) {
        fields("objectiveType", objectiveType)("objectiveTarget", objectiveTarget)("objectiveSubTarget", objectiveSubTarget)("rewardsValues", rewardsValues);
    }
};

struct StoryModeLevelDetails {
    bool isBossLvl = false;
    int yAxisUIPos = 0; // 0 to 100: how high the level stands on the map
    StoryDialogueData storyDialogues;
    std::array<StarData, 3> starData; // what three, two and one stars ask for; a boss is beaten or not: the first
    StoryTrackData trackData;
    void Describe(Fields& fields) {
        fields("isBossLvl", isBossLvl)("yAxisUIPos", yAxisUIPos)("storyDialogues", storyDialogues)("starData", starData)("trackData", trackData);
    }
    // What a result of `stars` grants to who had `oldStars`.
    int RewardFor(StoryRewardType type, int oldStars, int stars) const;
};

struct StoryModeChapterSO {
    Asset<Sprite> bossImg, bossChar; // on the map, and in the dialogues
    std::string bossName, bossDescription;
    std::vector<StoryModeLevelDetails> lvlDetails;
    void Describe(Fields& fields) {
        fields("bossImg", bossImg)("bossChar", bossChar)("bossName", bossName)("bossDescription", bossDescription)("lvlDetails", lvlDetails);
    }
};

// The last chapter closes the map, and has no levels.
struct StoryModeSO {
    std::vector<StoryModeChapterSO> data;
    void Describe(Fields& fields) { fields("data", data); }
    static std::shared_ptr<const StoryModeSO> FromAsset(const std::string& path, const std::string& bytes) {
        return DataAsset<StoryModeSO>::FromAsset(path, bytes);
    }
};

} // namespace zento

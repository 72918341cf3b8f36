#pragma once
#include "engine/ui/Sprite.h"
#include "game/Game.h"
#include "game/core/EnumMap.h"

#include <array>
#include <span>

// The content of the story mode, which is set in content/story/story.json. The story has chapters with several levels each. A level is a
// race in which the player can win up to three stars.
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

// An objective, and a reward. See StoryModeLevelDetails::starData.
struct StarData {
    StoryObjectiveType objectiveType{};
    int objectiveTarget = 0;    // a rank, a number, seconds, or km/h for STAY_ON_SPEED
    int objectiveSubTarget = 0; // for STAY_ON_SPEED: seconds at that speed
    EnumMap<StoryRewardType, int> rewardsValues;
    std::string objective() const; // describes the objective to the player
    void Describe(Fields& fields) {
        fields("objectiveType", objectiveType)("objectiveTarget", objectiveTarget)("objectiveSubTarget", objectiveSubTarget)("rewardsValues", rewardsValues);
    }
};

struct StoryModeLevelDetails {
    bool isBossLvl = false;
    int yAxisUIPos = 0; // height on the map, from 0 (bottom) to 100
    StoryDialogueData storyDialogues;
    // The objectives are for three, two and one stars, in this order. The rewards are for the first, second and third star. A boss level only
    // uses the first entry: beating the boss gives three stars and the whole reward.
    std::array<StarData, 3> starData;
    StoryTrackData trackData;
    void Describe(Fields& fields) {
        fields("isBossLvl", isBossLvl)("yAxisUIPos", yAxisUIPos)("storyDialogues", storyDialogues)("starData", starData)("trackData", trackData);
    }
    // Returns the reward for a result with `stars` stars. Stars that the player already had (`oldStars`) give no reward again.
    int RewardForNewStars(StoryRewardType type, int oldStars, int stars) const;
};

struct StoryModeChapterSO {
    Asset<Sprite> bossImg;  // shown on the map
    Asset<Sprite> bossChar; // shown in the dialogues
    std::string bossName, bossDescription;
    std::vector<StoryModeLevelDetails> lvlDetails;
    void Describe(Fields& fields) {
        fields("bossImg", bossImg)("bossChar", bossChar)("bossName", bossName)("bossDescription", bossDescription)("lvlDetails", lvlDetails);
    }
};

// All chapters of the story. The last one has no levels: it marks the end of the story on the map.
struct StoryModeSO {
    std::vector<StoryModeChapterSO> data;
    void Describe(Fields& fields) { fields("data", data); }
    static std::shared_ptr<const StoryModeSO> FromAsset(const std::string& path, const std::string& bytes) {
        return DataAsset<StoryModeSO>::FromAsset(path, bytes);
    }
};

} // namespace zento

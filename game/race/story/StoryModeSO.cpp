#include "game/race/story/StoryModeSO.h"

#include <algorithm>

namespace zento {

std::span<const EnumName> NamesOf(StoryMap) {
    static constexpr EnumName names[] = {{0, "CITY_NOON"}, {1, "CITY_EVENING"}, {2, "DESERT_NOON"}, {3, "DESERT_EVENING"}};
    return names;
}
std::span<const EnumName> NamesOf(StoryTrackID) {
    static constexpr EnumName names[] = {{0, "TRACK_1"}, {1, "TRACK_2"}, {2, "TRACK_3"}, {3, "TRACK_4"}};
    return names;
}
std::span<const EnumName> NamesOf(StorySlotID) {
    static constexpr EnumName names[] = {{1, "SLOT_1"}, {2, "SLOT_2"}, {3, "SLOT_3"}};
    return names;
}
std::span<const EnumName> NamesOf(StoryObjectiveType) {
    static constexpr EnumName names[] = {{0, "FINISH_POS"},    {1, "DRIFT"},       {2, "AIRBORNE"},      {3, "NITROUS_USE"}, {4, "NITROUS_PICK"},
                                         {5, "UNDER_NITROUS"}, {6, "FINISH_TIME"}, {7, "STAY_ON_SPEED"}, {8, "BOSS"}};
    return names;
}
std::span<const EnumName> NamesOf(StoryRewardType) {
    static constexpr EnumName names[] = {{0, "XP"}, {1, "ZC"}, {2, "LI"}, {3, "QP"}};
    return names;
}

std::string StarData::objective() const {
    const std::string target = std::to_string(objectiveTarget);
    switch (objectiveType) {
    case StoryObjectiveType::FINISH_POS: return "Finish the race in top " + target;
    case StoryObjectiveType::DRIFT: return "Drift for a total of " + target + " seconds";
    case StoryObjectiveType::AIRBORNE: return "Stay Airborne for a total of " + target + " seconds";
    case StoryObjectiveType::NITROUS_USE: return "Use Nitrous " + target + " times";
    case StoryObjectiveType::NITROUS_PICK: return "Pick " + target + " Nitrous refill";
    case StoryObjectiveType::UNDER_NITROUS: return "Be under Nitrous's effect for " + target + " seconds";
    case StoryObjectiveType::FINISH_TIME: return "Finish the race in " + target + " seconds";
    case StoryObjectiveType::STAY_ON_SPEED: return "Stay on or above " + target + "Km/h for " + std::to_string(objectiveSubTarget) + " seconds";
    case StoryObjectiveType::BOSS: return "Defeat your opponent";
    }
    return {};
}

int StoryModeLevelDetails::RewardForNewStars(StoryRewardType type, int oldStars, int stars) const {
    constexpr int allStars = 3;
    const auto rewardOf = [&](int star) {
        EnumMap<StoryRewardType, int> rewards = starData[size_t(star)].rewardsValues;
        return rewards[type];
    };
    if (isBossLvl) {
        const bool isFirstVictory = stars == allStars && oldStars != allStars;
        return isFirstVictory ? rewardOf(0) : 0;
    }
    int sum = 0;
    for (int star = std::max(oldStars, 0); star < std::min(stars, allStars); ++star) sum += rewardOf(star);
    return sum;
}

} // namespace zento

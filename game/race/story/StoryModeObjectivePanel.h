#pragma once
#include "game/race/story/StoryModeSO.h"

namespace zento {

// The popup that opens when the player chooses a level on the story map. Shows the level's objectives and rewards, and a button that starts
// the race.
class StoryModeObjectivePanel : public Component {
public:
    void ShowPanel(const std::string& title, const StoryModeLevelDetails& level, int starsWon, Action startRace);
    void OnRaceBtnClicked();
    void Close() { object.SetActive(false); }
    void Describe(Fields& fields) override;
    void Deactivated() override;

private:
    struct Reward {
        Ref<SceneObject> line; // contains the text and an icon
        Ref<Label> text;
        void Describe(Fields& fields) { fields("line", line)("text", text); }
    };
    void ShowReward(StoryRewardType type, const char* unit, const StoryModeLevelDetails& level, int starsWon);

    Ref<Label> titleText;
    Ref<SceneObject> objectivesBlock, bossBlock; // shown for a normal level and for a boss level
    Ref<SceneObject> completedMark;
    Ref<SceneObject> rewardStars; // three stars beside the rewards, because the player gets all of them only for three stars
    std::vector<Ref<Label>> objectiveTexts;
    std::vector<Ref<Picture>> starImages;
    Asset<Sprite> starWon;
    std::array<Reward, 4> rewards; // one for each StoryRewardType
    Action raceAction;             // starts the race
};

} // namespace zento

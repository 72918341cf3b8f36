#pragma once
#include "game/race/StoryModeSO.h"

namespace zento {

// What a story level asks for and grants, and the way into its race.
class StoryModeObjectivePanel : public Component {
public:
    void ShowPanel(const std::string& title, const StoryModeLevelDetails& level, int won, Action onRace);
    void OnRaceBtnClicked();
    void Close() { object.SetActive(false); }
    void Describe(Fields& fields) override;
    void Deactivated() override;

private:
    struct Reward { // a currency's line
        Ref<SceneObject> line;
        Ref<Label> text;
        void Describe(Fields& fields) { fields("line", line)("text", text); }
    };
    void ShowReward(StoryRewardType type, const char* unit, const StoryModeLevelDetails& level, int won);

    Ref<Label> titleText;
    Ref<SceneObject> objectivesBlock, bossBlock, completedMark;
    std::vector<Ref<Label>> objectiveTexts;
    std::vector<Ref<Picture>> starImages;
    Asset<Sprite> starWon;
    std::array<Reward, 4> rewards; // by StoryRewardType
    Action raceAction;
};

} // namespace zento

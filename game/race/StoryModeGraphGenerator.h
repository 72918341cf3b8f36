#pragma once
#include "game/core/StoryModeLvlStarData.h"
#include "game/race/StoryModeSO.h"

namespace zento {

class StoryBoardNode;
class StoryModeLevelContainer;
class StoryModeObjectivePanel;

// The map of the story: a container a chapter, with its levels joined by lines. What is open follows from the stars.
class StoryModeGraphGenerator : public Component {
public:
    Asset<StoryModeSO> storyModeSO;
    int userCurrentLvlIndex = 0;   // the current chapter
    int lastUnlockedNodeIndex = 0; // its open level
    std::vector<Ref<StoryModeLevelContainer>> levelContainers;

    void FetchDataFromServer();
    void UpdateCurrentLevel();
    Routine ShowGraph();
    void OnClickLevelNode(int chapter, int level);
    void StartStoryRace(int chapter, int level);
    void EnableDescription(StoryModeLevelContainer& container);
    void DisableDescriptions();
    void ScrollStoryModeToCurrentLevel();

    // What a reply tells, fitted to the content: what the content does not have is left out.
    static StoryModeLvlStarData ParseProgress(const Value& storyMode, const StoryModeSO& content);
    // The first level without a star, and its chapter.
    static void SetCurrentLevel(StoryModeLvlStarData& progress, const StoryModeSO& content);

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    void DestroyContainers();
    void CreateNodes(StoryModeLevelContainer& container, int chapter);
    Ref<UiRect> CreateNodeConnection(UiRect& area, Vector2 from, Vector2 to, bool isFaint);

    RoutineHandle building;
    Ref<StoryModeObjectivePanel> objectivePanel;
    Ref<Label> infoText;
    Ref<StoryModeLevelContainer> containerTemplate;
    Ref<StoryBoardNode> nodeTemplate;
    Ref<UiRect> lineTemplate, containerParent;
    Ref<ScrollView> scrollView;
    Asset<Sprite> starCompleted, lockSprite, bossNode, bossDefeated;
};

} // namespace zento

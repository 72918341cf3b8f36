#pragma once
#include "game/core/StoryModeLvlStarData.h"
#include "game/race/story/StoryBoardNode.h"
#include "game/race/story/StoryModeSO.h"

namespace zento {

class StoryModeLevelContainer;
class StoryModeObjectivePanel;
struct ResponseData;

// The story map in the menus. It shows a StoryModeLevelContainer for each chapter, and in it a StoryBoardNode for each level. The player's
// stars decide which levels can be played. The map also starts the race of the chosen level.
class StoryModeGraphGenerator : public Component {
public:
    Asset<StoryModeSO> storyModeSO; // the chapters and levels
    int userCurrentLvlIndex = 0;    // the current chapter, from 0
    int lastUnlockedNodeIndex = 0;  // the level of the current chapter that is played next, from 0
    std::vector<Ref<StoryModeLevelContainer>> levelContainers;

    void FetchDataFromServer();
    void UpdateCurrentLevel();
    Routine ShowGraph();
    void OnClickLevelNode(int chapter, int level);
    void StartStoryRace(int chapter, int level);
    void EnableDescription(StoryModeLevelContainer& container); // opens or closes the description of the chapter
    void DisableDescriptions();
    void ScrollStoryModeToCurrentLevel();

    // Reads the backend's list of stars. Ignores chapters and levels that don't exist in the content.
    static StoryModeLvlStarData ParseProgress(const Value& storyMode, const StoryModeSO& content);
    // Sets the current chapter and level to the first level without a star.
    static void SetCurrentLevel(StoryModeLvlStarData& progress, const StoryModeSO& content);

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    void OnProgressReceived(const ResponseData* reply);
    void DestroyContainers();
    StoryModeLevelContainer& CreateContainer(int chapter);
    void CreateNodes(StoryModeLevelContainer& container, int chapter);
    StoryBoardNode& CreateNode(const UiRect& area, Vector2 position, int chapter, int level);
    Ref<UiRect> CreateNodeConnection(const UiRect& area, Vector2 from, Vector2 to, bool isFaint);
    NodeStatus StatusOf(int chapter, int level) const;

    RoutineHandle buildingMap; // the running ShowGraph routine
    Ref<StoryModeObjectivePanel> objectivePanel;
    Ref<Label> infoText; // the number of finished chapters
    Ref<ScrollView> scrollView;
    Ref<UiRect> containerParent; // contains the chapters
    Ref<StoryModeLevelContainer> containerTemplate;
    Ref<StoryBoardNode> nodeTemplate;
    Ref<UiRect> lineTemplate;
    Asset<Sprite> starCompleted, lockSprite, bossNode, bossDefeated;
};

} // namespace zento

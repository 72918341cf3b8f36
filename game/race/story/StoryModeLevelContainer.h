#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/race/story/StoryBoardNode.h"

namespace engine {
class LayoutElement;
}

namespace zento {

// One chapter on the story map: the picture of its boss, its levels, and a description that can be opened beside them.
class StoryModeLevelContainer : public Component {
public:
    std::vector<Ref<StoryBoardNode>> boardNodes; // the levels
    std::vector<Ref<UiRect>> nodeConnector;      // the line after each level; the last line leads to the next chapter
    Ref<UiRect> nodeArea;                        // contains the levels and the lines
    Ref<Button> descriptionButton;
    Ref<Label> descriptionText;
    bool isDesOut = false; // true if the description is open
    int chapterCount = 0;  // index of the chapter, from 0
    float prefWidth = 0;   // width while the description is closed

    void InitLevel(int chapter, const std::string& bossName, bool isLocked, const SpriteAsset& bossPicture, float width);
    void ToggleLockStatus(bool isLocked);
    void NodesInLevel(std::vector<Ref<StoryBoardNode>> nodes, std::vector<Ref<UiRect>> lines); // sets boardNodes and nodeConnector
    void SetDescriptionOpen(bool isOpen);
    void Describe(Fields& fields) override;

private:
    Ref<Picture> bossImage;
    Ref<SceneObject> lockIcon;
    Ref<SceneObject> caption; // contains the chapter's number and the boss's name
    Ref<Label> chapterText, bossNameText;
    Ref<LayoutElement> layout, descriptionLayout;
    Sequence descriptionAnimation;
};

} // namespace zento

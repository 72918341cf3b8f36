#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/race/StoryBoardNode.h"

namespace engine {
class LayoutElement;
}

namespace zento {

// A chapter on the story's map: its boss, its levels, and a description that folds out.
class StoryModeLevelContainer : public Component {
public:
    std::vector<Ref<StoryBoardNode>> boardNodes;
    std::vector<Ref<UiRect>> nodeConnector; // the line from each level to the next; the last one leads out of the chapter
    Ref<UiRect> nodeArea;
    Ref<Button> descriptionButton;
    Ref<Label> descriptionText;
    bool isDesOut = false;
    int chapterCount = 0; // from 0
    float prefWidth = 0;

    void InitLevel(int chapter, const std::string& bossName, bool isLocked, const SpriteAsset& bossPicture, float width);
    void ToggleLockStatus(bool isLocked);
    void NodesInLevel(std::vector<Ref<StoryBoardNode>> nodes, std::vector<Ref<UiRect>> lines);
    void OpenDescription(bool isOpen);
    void Describe(Fields& fields) override;

private:
    Ref<Picture> bossImage;
    Ref<SceneObject> lockIcon, caption;
    Ref<Label> chapterText, bossNameText;
    Ref<LayoutElement> layout, descriptionLayout;
    Sequence sq;
};

} // namespace zento

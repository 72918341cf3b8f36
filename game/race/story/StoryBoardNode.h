#pragma once
#include "game/Game.h"

namespace zento {

enum class NodeStatus : int { Played = -1, UnLocked = 0, Locked = 1 };

// A button on the story map that stands for one level.
class StoryBoardNode : public Component {
public:
    struct LevelInfo {
        int chapter = 0, level = 0; // from 0
        NodeStatus status = NodeStatus::Locked;
        bool isBoss = false; // true for the last level of a chapter
        int stars = 0;       // stars that the player has won
    };
    struct Pictures {
        SpriteAsset bossNode, lock, star;
        SpriteAsset bossDefeated; // not shown at the moment
    };
    void InitNode(const LevelInfo& info, Pictures pictures, std::function<void(int chapter, int level)> onSelect);
    void ToggleLockStatus(NodeStatus status, int stars);
    void Describe(Fields& fields) override;

private:
    void ShowKnobPicture(const SpriteAsset& sprite);

    Ref<Picture> icon;
    Ref<Picture> knob; // shown instead of the level's number: a lock or a crown
    std::vector<Ref<Picture>> starImages;
    Ref<Button> levelButton;
    Ref<SceneObject> objective; // contains the stars
    Ref<SceneObject> openMark;  // highlights the level that is played next
    Ref<Label> levelText;
    Pictures pictures;
    bool isBossNode = false;
};

} // namespace zento

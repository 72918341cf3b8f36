#pragma once
#include "game/Game.h"

namespace zento {

enum class NodeStatus : int { Played = -1, UnLocked = 0, Locked = 1 };

// A level on the story's map.
class StoryBoardNode : public Component {
public:
    struct Pictures {
        SpriteAsset bossNode, bossDefeated, lock, star; // lock: of locked levels only
    };
    void InitNode(int chapter, int level, NodeStatus status, bool isBoss, int stars, Pictures pictures, std::function<void(int chapter, int level)> onSelect);
    void ToggleLockStatus(NodeStatus status, int stars);
    void Describe(Fields& fields) override;

private:
    void ShowKnob(const SpriteAsset& sprite);

    Ref<Picture> icon, knob;
    std::vector<Ref<Picture>> starImages;
    Ref<Button> levelButton;
    Ref<SceneObject> objective, openMark; // the stars; what draws the eye to the open level
    Ref<Label> levelText;
    Pictures pictures;
    bool isBossNode = false;
};

} // namespace zento

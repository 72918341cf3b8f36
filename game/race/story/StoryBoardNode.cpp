/*
 * Sets up one level button of the story map and switches its look between locked, open and played.
 * InitNode stores the pictures and the boss flag first, because ToggleLockStatus depends on both.
 */
#include "game/race/story/StoryBoardNode.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"

namespace zento {

static const RegisterComponent<StoryBoardNode> storyBoardNode("StoryBoardNode");

void StoryBoardNode::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("icon", icon)("knob", knob)("starImages", starImages)("levelButton", levelButton);
    fields("objective", objective)("openMark", openMark)("levelText", levelText);
}

void StoryBoardNode::InitNode(const LevelInfo& info, Pictures newPictures, std::function<void(int chapter, int level)> onSelect) {
    pictures = std::move(newPictures);
    isBossNode = info.isBoss;
    levelText->SetText(std::to_string(info.chapter + 1) + "-" + std::to_string(info.level + 1));
    // Removing the old handler keeps a repeated InitNode from calling onSelect twice per click.
    // The new handler copies chapter and level, since info may not outlive this call.
    levelButton->clicked.Clear();
    levelButton->clicked.Add(this, [chapter = info.chapter, level = info.level, onSelect] { onSelect(chapter, level); });
    ToggleLockStatus(info.status, info.stars);
}

// Shows the level's number if the sprite is null.
void StoryBoardNode::ShowKnobPicture(const SpriteAsset& sprite) {
    knob->SetSprite(sprite);
    knob->object.SetActive(sprite != nullptr);
    levelText->object.SetActive(sprite == nullptr);
}

void StoryBoardNode::ToggleLockStatus(NodeStatus status, int stars) {
    const bool isLocked = status == NodeStatus::Locked;
    const bool hasStars = status == NodeStatus::Played && !isBossNode;
    icon->SetAlpha(isLocked ? 0.2f : 1);
    levelButton->SetInteractable(!isLocked);
    objective->SetActive(hasStars);
    openMark->SetActive(status == NodeStatus::UnLocked);

    // The lock takes priority, so a locked boss level shows the lock and not the boss picture.
    if (isLocked) ShowKnobPicture(pictures.lock);
    else if (isBossNode) ShowKnobPicture(pictures.bossNode);
    else ShowKnobPicture(nullptr);

    if (!hasStars) return;
    // With 2 stars and 3 images, only images 0 and 1 get the star sprite; the last one keeps its
    // sprite. Surplus stars are ignored.
    for (size_t i = 0; i < starImages.size() && int(i) < stars; ++i) starImages[i]->SetSprite(pictures.star);
}

} // namespace zento

/*
 * Sets up one level's node on a story board and shows whether it is locked, open or played.
 * InitNode stores the pictures and the boss flag, connects the button and hands over to
 * ToggleLockStatus, which needs both to choose what to show. A later change of status can call
 * ToggleLockStatus alone.
 */
#include "game/race/StoryBoardNode.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"

namespace zento {

static const RegisterComponent<StoryBoardNode> storyBoardNode("StoryBoardNode");

void StoryBoardNode::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("icon", icon)("knob", knob)("starImages", starImages)("levelButton", levelButton)("objective", objective)("openMark", openMark)("levelText",
                                                                                                                                           levelText);
}

void StoryBoardNode::InitNode(int chapter, int level, NodeStatus status, bool isBoss, int stars, Pictures newPictures, std::function<void(int, int)> onSelect) {
    pictures = std::move(newPictures);
    isBossNode = isBoss;
    // Both numbers count from 0 inside and from 1 on the board: chapter 0, level 4 reads "1-5".
    levelText->SetText(std::to_string(chapter + 1) + "-" + std::to_string(level + 1));
    // Without this a node that is set up again would also call its earlier handler.
    levelButton->clicked.Clear();
    levelButton->clicked.Add(this, [chapter, level, onSelect] { onSelect(chapter, level); });
    ToggleLockStatus(status, stars);
}

// The knob and the level text exclude each other: a null sprite brings the text back.
void StoryBoardNode::ShowKnob(const SpriteAsset& sprite) {
    knob->SetSprite(sprite);
    knob->object.SetActive(sprite != nullptr);
    levelText->object.SetActive(!sprite);
}

void StoryBoardNode::ToggleLockStatus(NodeStatus status, int stars) {
    const bool isLocked = status == NodeStatus::Locked, showsStars = status == NodeStatus::Played && !isBossNode;
    icon->SetAlpha(isLocked ? 0.2f : 1);
    levelButton->SetInteractable(!isLocked);
    objective->SetActive(showsStars);
    openMark->SetActive(status == NodeStatus::UnLocked);
    // The lock comes first, so a locked boss level does not show its boss picture yet.
    ShowKnob(isLocked ? pictures.lock : isBossNode ? pictures.bossNode : nullptr);
    if (!showsStars) return;
    // Stops at the slots there are, so a higher star count does no harm.
    for (size_t i = 0; i < starImages.size() && int(i) < stars; ++i) starImages[i]->SetSprite(pictures.star);
}

} // namespace zento

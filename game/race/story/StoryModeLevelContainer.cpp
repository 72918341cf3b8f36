#include "game/race/story/StoryModeLevelContainer.h"

#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiTweens.h"

namespace zento {

static const RegisterComponent<StoryModeLevelContainer> storyModeLevelContainer("StoryModeLevelContainer");

void StoryModeLevelContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("nodeArea", nodeArea)("descriptionButton", descriptionButton)("descriptionText", descriptionText)("bossImage", bossImage);
    fields("lockIcon", lockIcon)("caption", caption)("chapterText", chapterText)("bossNameText", bossNameText);
    fields("layout", layout)("descriptionLayout", descriptionLayout);
}

void StoryModeLevelContainer::InitLevel(int chapter, const std::string& bossName, bool isLocked, const SpriteAsset& bossPicture, float width) {
    chapterCount = chapter;
    bossImage->SetSprite(bossPicture);
    caption->SetActive(!bossName.empty());
    chapterText->SetText(std::to_string(chapter + 1));
    bossNameText->SetText(bossName);
    ToggleLockStatus(isLocked);
    prefWidth = width;
    layout->SetPreferred({width, layout->Preferred().y});
}

void StoryModeLevelContainer::ToggleLockStatus(bool isLocked) {
    lockIcon->SetActive(isLocked);
    bossImage->SetAlpha(isLocked ? 0.2f : 1);
}

void StoryModeLevelContainer::NodesInLevel(std::vector<Ref<StoryBoardNode>> nodes, std::vector<Ref<UiRect>> lines) {
    boardNodes = std::move(nodes);
    nodeConnector = std::move(lines);
}

void StoryModeLevelContainer::SetDescriptionOpen(bool isOpen) {
    constexpr float openWidth = 400;
    constexpr float resizeTime = 0.4f;  // seconds
    constexpr float fadeOutTime = 0.1f; // seconds
    constexpr float fadeInTime = 0.2f;  // seconds
    const float descriptionWidth = isOpen ? openWidth : 0;
    const auto resize = [](LayoutElement& element, float width) {
        return TweenAxis(element, &LayoutElement::Preferred, &LayoutElement::SetPreferred, Axis::X, width, resizeTime);
    };

    isDesOut = isOpen;
    descriptionButton->SetInteractable(false);
    descriptionAnimation.Stop();
    descriptionAnimation = TweenSequence(this);
    if (!isOpen) descriptionAnimation.Append(TweenAlpha(*descriptionText, 0, fadeOutTime));
    descriptionAnimation.Append(resize(*descriptionLayout, descriptionWidth)).Join(resize(*layout, prefWidth + descriptionWidth));
    if (isOpen) descriptionAnimation.Append(TweenAlpha(*descriptionText, 1, fadeInTime));
    descriptionAnimation.Call([this] { descriptionButton->SetInteractable(true); });
}

} // namespace zento

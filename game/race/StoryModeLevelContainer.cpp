/*
 * Shows one chapter of the map and folds its description in and out. InitLevel must come first,
 * because it sets the base width from which OpenDescription works out both of its end states. The
 * nodes and lines are made elsewhere and handed over once they are complete.
 */
#include "game/race/StoryModeLevelContainer.h"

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
    // Kept apart from the layout's own width, which changes while the description is folded out.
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

// With a base width of 1000, opening leads to 400 for the description and 1400 for the whole,
// closing to 0 and 1000. The targets never build on the present width, so an interrupted slide
// adds no error.
void StoryModeLevelContainer::OpenDescription(bool isOpen) {
    constexpr float width = 400, slide = 0.4f; // units, s
    // Set before the animation, so that callers see the new state at once.
    isDesOut = isOpen;
    // No taps until the last step of the sequence. DisableDescriptions can still call in between,
    // which is why the running sequence is stopped below.
    descriptionButton->SetInteractable(false);
    const auto widen = [](LayoutElement& element, float to) {
        return TweenAxis(element, &LayoutElement::Preferred, &LayoutElement::SetPreferred, Axis::X, to, slide);
    };
    sq.Stop();
    sq = TweenSequence(this);
    // The text fades out before the space closes, and on opening fades in after it is there: 0.5 s
    // to close, 0.6 s to open.
    if (!isOpen) sq.Append(TweenAlpha(*descriptionText, 0, 0.1f));
    sq.Append(widen(*descriptionLayout, isOpen ? width : 0)).Join(widen(*layout, prefWidth + (isOpen ? width : 0)));
    if (isOpen) sq.Append(TweenAlpha(*descriptionText, 1, 0.2f));
    sq.Call([this] { descriptionButton->SetInteractable(true); });
}

} // namespace zento

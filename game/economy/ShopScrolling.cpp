/*
 * Keeps tabs and row in step both ways: a pressed tab moves the row to its section, and a row
 * moved by the player selects the tab of the section looked at. Both end in SelectTab. A tab's
 * number counts only the sections that have a tab, in the order of shopItem, and the loops here
 * must count alike. disabledScrolling and chosenPosition keep OnScrolled from undoing a choice
 * that was made by a press.
 */
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ui/CustomButton.h"
#include "game/economy/ShopScreen.h"

#include <algorithm>
#include <cmath>

// The tabs of the shop, and the row that they move.
namespace zento {

static const RegisterComponent<ShopSubTitle> shopSubTitle("ShopSubTitle");

void ShopSubTitle::Init(const std::string& subTitle, int id, int index, std::function<void(int, int)> onClickBtn) {
    btn_Text->SetText(subTitle);
    customButton->SetInteractable(true);
    // Tabs are used again from the pool; without this a press would also jump to the section that
    // the tab stood for before.
    customButton->onClick.Clear();
    customButton->onClick.Add([=, onClickBtn = std::move(onClickBtn)] { onClickBtn(id, index); });
}

void ShopSubTitle::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("btn_Text", btn_Text)("customButton", customButton);
}

void ShopScreen::MakeTabs() {
    auto& pool = SimplePoolHelper::GetPool<ShopSubTitle>("ShopSubTitleBtn");
    pool = SimplePool<ShopSubTitle>(shopSubTitleBtnItem_Prefab);
    const auto put = [](const Ref<ShopSubTitle>& tab, SceneObject* parent, bool isActive) {
        if (!tab || !parent) return;
        tab->object.SetParent(parent, SceneObject::KeepPose::Local);
        tab->object.SetActive(isActive);
        tab->transform.SetLocalPosition({});
        tab->transform.SetLocalScale(1);
    };
    // The callbacks hold the two parents themselves and not the screen.
    pool.OnPop = [put, row = tabRow](const Ref<ShopSubTitle>& tab) { put(tab, row, true); };
    pool.OnPush = [put, holder = tabHolder](const Ref<ShopSubTitle>& tab) { put(tab, holder, false); };
    pool.Populate(5);
}

void ShopScreen::AddTab(const Shop& section) {
    const Ref<ShopSubTitle> tab = SimplePoolHelper::Pop<ShopSubTitle>("ShopSubTitleBtn");
    if (!tab) return;
    tab->object.name = section.card_title;
    tab->object.MoveToFront(); // the last of the row
    // The size is read before the tab is added, so it is this tab's own index.
    tab->Init(section.card_title, section.id, int(shopSubTitleBtn_ListItems.size()), WhileAlive(this, [this](int id, int index) { OnClickTab(id, index); }));
    shopSubTitleBtn_ListItems.push_back(tab);
}

void ShopScreen::SelectTab(int index) {
    const auto setPressable = [this](int tab, bool isPressable) {
        // prevIndex may date from a store with more tabs, and a section without a tab comes as -1;
        // such numbers touch no tab.
        if (tab >= 0 && tab < int(shopSubTitleBtn_ListItems.size())) shopSubTitleBtn_ListItems[size_t(tab)]->customButton->SetInteractable(isPressable);
    };
    setPressable(prevIndex, true);
    setPressable(index, false);
    prevIndex = index;
    // The counter grows only at sections with a tab: if the first and third have one, tab 1 is the
    // third section. For -1 nothing matches and the type stays.
    int tab = -1;
    for (const ShopCategory& category : shopItem)
        if (category.showTitle && ++tab == index) SelectType(category.type);
}

void ShopScreen::SelectType(int index) {
    _index = index;
    for (size_t i = 0; i < shopTypeButtons.size(); ++i) shopTypeButtons[i]->SetInteractable(int(i) != _index);
}

void ShopScreen::OnClick_ShopTypes(int index) {
    // Goes to the first section of that type which has a tab. The test of the counter is true each
    // time and serves to count.
    int tab = -1;
    for (const ShopCategory& category : shopItem)
        if (category.showTitle && ++tab >= 0 && category.type == index) return OnClickTab(category.id, tab);
}

float ShopScreen::LeftEdge(const UiRect& section) const {
    // The position is that of the pivot, so its share of the width is taken off: a pivot of 0.5, a
    // width of 400 and x at 100 give -100.
    return shopViewPort_RectTransform->transform.ToLocalPoint(section.transform.Position()).x - section.Pivot().x * section.Width();
}

void ShopScreen::OnClickTab(int id, int index) {
    const ShopCategory* category = Category(id);
    if (index == prevIndex || !category || !category->rect) return;
    SelectTab(index);
    disabledScrolling = true;
    scrollRect->StopMoving();
    const UiRect& section = *category->rect;
    const Transform& row = shopContent_Transform->transform;
    const float fromStart = section.transform.LocalPosition().x - section.Pivot().x * section.Width();
    // Too little row follows to bring the section to its resting place. In a row of 3000 with a
    // view of 1000, a section that starts at 2100 has 900 left, less than 970, so the row goes to
    // its end.
    const bool isNearEnd = shopContent_Transform->Width() - fromStart < viewPortWidth - 30;
    // With a view of 1000 the resting edge is -370; a section whose left edge is at 230 moves the
    // row by -600.
    rowMove = isNearEnd ? TweenHorizontalPosition(*scrollRect, 1, 0.5f)
                        : TweenLocalPosition(shopContent_Transform->transform, Axis::X, row.LocalPosition().x - (LeftEdge(section) - RestingEdge()), 0.5f);
    // The place is noted because near the end another section may be the nearest, and the pressed
    // tab is to stay selected.
    rowMove.Then([this] {
        disabledScrolling = false;
        chosenPosition = scrollRect->HorizontalPosition();
    });
}

// The last sections are in view together and never come to rest at the left, so that towards the end it moves over to them.
float ShopScreen::WatchedEdge() const {
    const auto last = std::find_if(shopItem.rbegin(), shopItem.rend(), [](const ShopCategory& category) { return category.showTitle && category.rect; });
    if (last == shopItem.rend() || viewPortWidth <= 0) return RestingEdge();
    // With a view of 1000 and 250 left to scroll, the weight is 0.75. If the last section's edge
    // is at 350 now, it will be at 100 at the end, and the watched edge is -17.5, three quarters
    // of the way from -370 to 100. With 1000 or more left it is the resting edge.
    const float left = std::max(0.0f, (1 - scrollRect->HorizontalPosition()) * (shopContent_Transform->Width() - viewPortWidth)); // to the end
    const float lastAtEnd = LeftEdge(*last->rect) - left;
    return std::lerp(RestingEdge(), std::max(RestingEdge(), lastAtEnd), std::max(0.0f, 1 - left / viewPortWidth));
}

void ShopScreen::OnScrolled() {
    constexpr float still = 0.001f;
    if (disabledScrolling || std::abs(scrollRect->HorizontalPosition() - chosenPosition) < still) return;
    // Outside the row's range of 0 to 1, so later scrolling is no longer taken for the chosen
    // place.
    chosenPosition = -1;
    const float watched = WatchedEdge();
    int tab = -1, nearest = prevIndex;
    float least = INFINITY;
    for (const ShopCategory& category : shopItem) {
        if (!category.showTitle) continue;
        // Counted before the panel is tested, so that a section whose panel is not there does not
        // shift the numbers after it.
        ++tab;
        if (!category.rect) continue;
        const float distance = std::abs(watched - LeftEdge(*category.rect));
        // At equal distance the earlier section wins. If no panel is there, nearest stays at
        // prevIndex and nothing changes.
        if (distance >= least) continue;
        least = distance;
        nearest = tab;
    }
    if (nearest != prevIndex) SelectTab(nearest);
}

} // namespace zento

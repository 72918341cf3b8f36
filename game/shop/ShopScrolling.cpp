/*
 * Links the row of sections and the tabs in both directions: a pressed tab scrolls the row to its
 * section, and scrolling the row selects the tab of the section in view. A tab is known by its
 * index, which is its position both in shopSubTitleBtn_ListItems and in CategoriesWithTab(), so
 * tabs must be added in the order of the sections that have one. disabledScrolling and
 * chosenScrollPosition are shared by both directions and keep the reaction to scrolling from
 * overriding the tab that was just pressed.
 */
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ui/CustomButton.h"
#include "game/shop/ShopScreen.h"

#include <algorithm>
#include <cmath>

// The tabs of the shop, and how they follow the row of sections.
namespace zento {

static const RegisterComponent<ShopSubTitle> shopSubTitle("ShopSubTitle");

static constexpr float rowMargin = 30; // empty space at both ends of the row

// ---- tabs ----

void ShopSubTitle::Init(const std::string& subTitle, int id, int index, std::function<void(int, int)> onClickBtn) {
    btn_Text->SetText(subTitle);
    customButton->SetInteractable(true);
    // Tabs are reused through the pool, so the handler of an earlier section has to go first.
    // Otherwise one press would scroll to both sections.
    customButton->onClick.Clear();
    customButton->onClick.Add([id, index, onClickBtn = std::move(onClickBtn)] { onClickBtn(id, index); });
}

void ShopSubTitle::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("btn_Text", btn_Text)("customButton", customButton);
}

static void MoveTab(const Ref<ShopSubTitle>& tab, SceneObject* newParent, bool isActive) {
    if (!tab || !newParent) return;
    tab->object.SetParent(newParent, SceneObject::KeepPose::Local);
    tab->object.SetActive(isActive);
    tab->transform.SetLocalPosition({});
    tab->transform.SetLocalScale(1);
}

void ShopScreen::CreateTabPool() {
    constexpr int spareTabs = 5;
    auto& pool = SimplePoolHelper::GetPool<ShopSubTitle>("ShopSubTitleBtn");
    pool = SimplePool<ShopSubTitle>(shopSubTitleBtnItem_Prefab);
    // The callbacks hold the two parents and not the screen. MoveTab leaves a tab where it is if
    // the parent is null.
    pool.OnPop = [row = tabRow](const Ref<ShopSubTitle>& tab) { MoveTab(tab, row, true); };
    pool.OnPush = [holder = tabHolder](const Ref<ShopSubTitle>& tab) { MoveTab(tab, holder, false); };
    pool.Populate(spareTabs);
}

void ShopScreen::AddTab(const Shop& section) {
    const Ref<ShopSubTitle> tab = SimplePoolHelper::Pop<ShopSubTitle>("ShopSubTitleBtn");
    if (!tab) return;
    tab->object.name = section.card_title;
    tab->object.MoveToFront(); // to the end of the row
    const int index = int(shopSubTitleBtn_ListItems.size());
    tab->Init(section.card_title, section.id, index, WhileAlive(this, [this](int sectionId, int tabIndex) { ScrollToSection(sectionId, tabIndex); }));
    shopSubTitleBtn_ListItems.push_back(tab);
}

// The pointers lead into shopItem, so use them only until sections are added or removed.
std::vector<const ShopScreen::ShopCategory*> ShopScreen::CategoriesWithTab() const {
    std::vector<const ShopCategory*> categories;
    for (const ShopCategory& category : shopItem)
        if (category.showTitle) categories.push_back(&category);
    return categories;
}

// Accepts -1 for a section without a tab. Then no tab is blocked and the selected type stays as it
// was.
void ShopScreen::SelectTab(int index) {
    // The selected tab can't be pressed, which also gives it its look.
    const auto setPressable = [this](int tab, bool isPressable) {
        const bool exists = tab >= 0 && tab < int(shopSubTitleBtn_ListItems.size());
        if (exists) shopSubTitleBtn_ListItems[size_t(tab)]->customButton->SetInteractable(isPressable);
    };
    // Release the old tab before blocking the new one, so that the tab ends up blocked if both are
    // the same.
    setPressable(prevIndex, true);
    setPressable(index, false);
    prevIndex = index;
    const std::vector<const ShopCategory*> categories = CategoriesWithTab();
    if (index >= 0 && index < int(categories.size())) SelectType(categories[size_t(index)]->type);
}

void ShopScreen::SelectType(int type) {
    _index = type;
    for (size_t i = 0; i < shopTypeButtons.size(); ++i) shopTypeButtons[i]->SetInteractable(int(i) != _index);
}

void ShopScreen::OnClick_ShopTypes(int index) {
    const std::vector<const ShopCategory*> categories = CategoriesWithTab();
    const auto found = std::ranges::find(categories, index, &ShopCategory::type);
    // The position among the categories with a tab is also the tab's index. With the types 0, 0,
    // 1, asking for type 1 gives tab 2.
    if (found != categories.end()) ScrollToSection((*found)->id, int(found - categories.begin()));
}

// ---- scrolling ----

float ShopScreen::LeftEdgeX(const UiRect& section) const {
    // The section's position is that of its pivot. With pivot 0.5, width 400 and a position of 100
    // in the viewport, the left edge is at -100.
    return shopViewPort_RectTransform->transform.ToLocalPoint(section.transform.Position()).x - section.Pivot().x * section.Width();
}

// The viewport's pivot is at 40 % of its width.
float ShopScreen::ChosenSectionX() const { return rowMargin - 0.4f * viewPortWidth; }

void ShopScreen::ScrollToSection(int sectionId, int tabIndex) {
    constexpr float seconds = 0.5f;
    const ShopCategory* category = FindCategory(sectionId);
    if (tabIndex == prevIndex || !category || !category->rect) return;
    SelectTab(tabIndex);
    // OnScrolled does nothing during the tween. Otherwise it would select the tabs of the sections
    // that pass by on the way.
    disabledScrolling = true;
    scrollRect->StopMoving();

    const UiRect& section = *category->rect;
    Transform& row = shopContent_Transform->transform;
    const float sectionStart = section.transform.LocalPosition().x - section.Pivot().x * section.Width(); // in the row
    // True if too little of the row follows for the section to reach its usual place. In a row of
    // 3000 with a viewport of 1000, a section that starts at 2200 has 800 left, less than 970, so
    // the row scrolls to its end instead.
    const bool isNearEnd = shopContent_Transform->Width() - sectionStart < viewPortWidth - rowMargin;
    const float distance = LeftEdgeX(section) - ChosenSectionX();
    if (isNearEnd) scrollTween = TweenHorizontalPosition(*scrollRect, 1, seconds);
    else scrollTween = TweenLocalPosition(row, Axis::X, row.LocalPosition().x - distance, seconds);
    scrollTween.Then([this] {
        disabledScrolling = false;
        chosenScrollPosition = scrollRect->HorizontalPosition();
    });
}

// Normally returns the x to which a section scrolls when its tab is pressed. The last sections never get there, because the row ends before. Close to
// the end of the row, the returned x therefore moves to the right, until it reaches the last section.
float ShopScreen::SelectionX() const {
    const auto hasTabAndPanel = [](const ShopCategory& category) { return category.showTitle && category.rect; };
    const auto lastSection = std::find_if(shopItem.rbegin(), shopItem.rend(), hasTabAndPanel);
    if (lastSection == shopItem.rend() || viewPortWidth <= 0) return ChosenSectionX();
    // How far the row can still scroll. At position 0.9, with a row of 3000 and a viewport of
    // 1000, this is 200.
    const float distanceToEnd = std::max(0.0f, (1 - scrollRect->HorizontalPosition()) * (shopContent_Transform->Width() - viewPortWidth));
    const float lastSectionXAtEnd = LeftEdgeX(*lastSection->rect) - distanceToEnd;
    const float endFraction = std::max(0.0f, 1 - distanceToEnd / viewPortWidth); // reaches 1 at the end of the row
    // Continuing that example, endFraction is 0.8. With a viewport of 1000 the usual x is 30 - 400
    // = -370, and if the last section ends up at 200, the result is -370 + 0.8 * 570 = 86. The
    // maximum keeps the x from moving left if the last section can reach the usual place.
    return std::lerp(ChosenSectionX(), std::max(ChosenSectionX(), lastSectionXAtEnd), endFraction);
}

void ShopScreen::OnScrolled() {
    constexpr float minChange = 0.001f;
    // Several sections near the end can share the scroll position 1. While the row stays where the
    // press left it, the pressed tab must stay selected, even if another section is nearer.
    const bool isAtChosenSection = std::abs(scrollRect->HorizontalPosition() - chosenScrollPosition) < minChange;
    if (disabledScrolling || isAtChosenSection) return;
    chosenScrollPosition = -1;

    const float selectionX = SelectionX();
    const std::vector<const ShopCategory*> categories = CategoriesWithTab();
    int nearestTab = prevIndex;
    float nearestDistance = INFINITY;
    for (size_t tab = 0; tab < categories.size(); ++tab) {
        // Sections whose panel hasn't loaded have no position. If this is true of all of them, the
        // selected tab stays.
        if (!categories[tab]->rect) continue;
        const float distance = std::abs(selectionX - LeftEdgeX(*categories[tab]->rect));
        if (distance >= nearestDistance) continue;
        nearestDistance = distance;
        nearestTab = int(tab);
    }
    if (nearestTab != prevIndex) SelectTab(nearestTab);
}

} // namespace zento

/*
 * Loads the shop's sections from the backend and builds a horizontal row of panels with tabs from
 * them. FetchStore requests the data, OnStoreReceived adds an entry and starts loading a panel for
 * each section, and FinishWhenPanelsAreLoaded sorts the panels and reveals the row. The list
 * shopItem ties these steps together, since panels, cells and countdowns are found through it. A
 * reload runs the same path again after ClearSections and returns to the saved scroll position.
 * Countdowns must be stopped before shopItem is cleared, because their keys are built from its
 * entries.
 */
#include "game/shop/ShopScreen.h"

#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiGroup.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/CreatorCode.h"
#include "game/shop/ShopItems.h"
#include "game/shop/ShopItemsParent.h"

namespace zento {

static const RegisterComponent<ShopScreen> shopScreen("ShopScreen");

// Returns the content key of the panel for a section. Returns an empty text for unknown layouts, which have no panel.
static std::string PanelKey(const std::string& layoutType) {
    static const std::map<std::string, std::string> panelKeys{
        {"LIST", "FreeCoins_Panel"},     {"BANNER", "LimitedOffer_Panel"},      {"GRID", "Products_Panel"},
        {"EXCHANGE", "QpBalance_Panel"}, {"CREATOR_CODE", "CreatorCode_Panel"}, {"HORIZONTAL", "Crate_Panel"},
    };
    const auto found = panelKeys.find(layoutType);
    return found == panelKeys.end() ? "" : found->second;
}

// Registering and removing a countdown both build the key here, so the two match as long as the
// section's id is the same.
static std::string CountdownKey(int sectionId) { return TimerKey(TimerEventType::shopTimer, std::to_string(sectionId)); }
static bool HasTab(const Shop& section) { return section.c_s_title == "Y"; }
static bool HasResetTime(const Shop& section) { return section.c_s_time == "Y"; }

// ---- opening and closing ----

void ShopScreen::Created() {
    Screen_Base::Created();
    CreateTabPool();
    scrollRect->changed.Add(this, [this](Vector2) { OnScrolled(); });
}

void ShopScreen::Activated() {
    constexpr float refreshButtonDelay = 2; // seconds
    // Paired with the removal in Deactivated, so the balances are updated from profile changes
    // only while the shop is active.
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Add(this, &ShopScreen::ShowBalances);
    StartRoutine(ShowRefreshButtonAfter(refreshButtonDelay));
}
void ShopScreen::Deactivated() {
    StopRefreshIcon();
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Remove(this);
}

void ShopScreen::Destroyed() {
    StopCountdowns();
    shopSubTitleBtn_ListItems.clear();
    // Replaces the shared pool with an empty one, so that it doesn't hand out tabs that belonged
    // to this screen.
    SimplePoolHelper::GetPool<ShopSubTitle>("ShopSubTitleBtn") = SimplePool<ShopSubTitle>();
}

// Keeps just the section's id for now. The matching tab is not known until OnStoreReceived goes
// through the sections.
void ShopScreen::OnReceiveMessage(const Parameters& _params) { deepLinkTab.sectionId = ParameterAt<int>(_params, 0); }

void ShopScreen::Show() {
    isRelaunchAPIRequired = false;
    Screen_Base::Show();
    SelectType(_index);
    FetchStore();
}

void ShopScreen::ShowAgain(ScreenName) {
    // Must be read before the next line, which makes the object active.
    const bool wasHidden = !object.IsActive(); // another screen replaced the shop, so that its sections were removed
    object.SetActive(true);
    if (isRelaunchAPIRequired || wasHidden) RelaunchAPIForced();
}

void ShopScreen::Hide(Action OnAnimComplete) {
    // Has to come before ClearSections, which empties the list that StopCountdowns reads.
    StopCountdowns();
    scrollTween.Stop();
    ClearSections();
    // Forgets the position and the requested section, so that the next visit begins at the start
    // of the row.
    savedView = {};
    deepLinkTab.sectionId = 0;
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void ShopScreen::ClearSections() {
    isRelaunchAPIRequired = false;
    // Stops the request and the routine first, so that neither a late reply nor a half-finished
    // build adds to the sections removed below.
    request.Stop();
    building.Stop();
    // Hides the loading display only if a load of the shop was under way, so that one shown for
    // something else stays.
    if (isLoading) {
        isLoading = false;
        ScreensManager::instance->HideLoading();
    }
    // The member is emptied before the panels are released. Code that runs during a release then
    // finds an empty list instead of one with released entries. The tabs below are treated alike.
    const std::vector<ContentOperation> oldPanels = std::exchange(panels, {});
    for (const ContentOperation& panel : oldPanels) panel.Release();
    // Also removes what is not in the list of panels, such as the spacer.
    for (SceneObject* child : shopContent_Transform->object.Children()) World::Destroy(child);
    shopItem.clear();
    const std::vector<Ref<ShopSubTitle>> oldTabs = std::exchange(shopSubTitleBtn_ListItems, {});
    for (const Ref<ShopSubTitle>& tab : oldTabs) SimplePoolHelper::Push<ShopSubTitle>(tab, "ShopSubTitleBtn");
}

void ShopScreen::RelaunchAPIForced() {
    scrollTween.Complete(); // otherwise the tween would go on to move the new sections
    // While the sections are still loading, savedView already has the position to return to.
    const bool hasSections = !isLoading && !shopItem.empty();
    // Skipped when there is nothing on screen to remember. If a second reload comes during the
    // pause of 0.2 seconds, shopItem is empty, so the position saved by the first reload is kept.
    if (hasSections) savedView = {.scrollPosition = scrollRect->HorizontalPosition(), .tab = prevIndex};
    StopCountdowns();
    ClearSections();
    // Started after ClearSections, which would stop it otherwise. Keeping the routine in building
    // lets another reload cancel this one during its pause, so that the store isn't requested
    // twice.
    building = StartRoutine(FetchStoreAfterPause());
}

Routine ShopScreen::FetchStoreAfterPause() {
    co_await Seconds(0.2f);
    FetchStore();
}

// ---- sections ----

ShopScreen::ShopCategory* ShopScreen::FindCategory(int sectionId) {
    const auto found = std::ranges::find(shopItem, sectionId, &ShopCategory::id);
    return found == shopItem.end() ? nullptr : &*found;
}

void ShopScreen::FetchStore() {
    disabledScrolling = true;
    viewPortWidth = shopViewPort_RectTransform->Width();
    isLoading = true;
    shopContent_Transform->object.Get<UiGroup>()->SetAlpha(0); // hides the sections until all of them are in their places
    ScreensManager& screens = *ScreensManager::instance;
    // The shop can be reloaded while another screen is current, and that screen should not get the
    // loading display.
    if (screens.currentScreen == ScreenName::ShopScreen) screens.ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this] { FetchStore(); };
    const auto leaveShop = [this] {
        ScreensManager::instance->HideLoading();
        DeviceBack();
    };
    network.RegisterTimeOutErrorCallbacks(this, retry, leaveShop);
    // Kept so that ClearSections can stop the request when the shop closes or reloads.
    request = network.GetApiData(this, "get_store_data", {}, [this](const ResponseData* reply) { OnStoreReceived(reply->jObject); });
}

void ShopScreen::OnStoreReceived(const Value& reply) {
    const bool isSuccess = reply["status"].ToText() == "S";
    if (!isSuccess) {
        isLoading = false;
        ScreensManager::instance->HideLoading();
        PopupManager::instance->ShowPopup(reply["msg"].ToText(), "INFO", "GOT IT");
        return;
    }
    std::vector<Shop> sections;
    ReadRecord(reply["shop"], sections, "get_store_data: shop");
    ShowBalances();

    // Takes the requested id and resets it. If the reply has no such section, deepLinkTab stays
    // empty and no scrolling follows.
    const int requestedSection = std::exchange(deepLinkTab.sectionId, 0);
    for (const Shop& section : sections) {
        // Read before AddSection adds a tab, so it is the index that this section's tab will get.
        // Sections without a tab don't count: if the second of three has none, the third gets 1. A
        // requested section without a tab is marked with -1.
        const int nextTab = int(shopSubTitleBtn_ListItems.size());
        if (section.id == requestedSection) deepLinkTab = {.sectionId = section.id, .tab = HasTab(section) ? nextTab : -1};
        AddSection(section);
    }
    SelectTab(0);
    building = StartRoutine(FinishWhenPanelsAreLoaded());
}

void ShopScreen::AddSection(const Shop& section) {
    constexpr int products = 0, wallet = 1; // values of ShopCategory::type
    const bool isWallet = section.layout_type == "EXCHANGE" || section.layout_type == "CREATOR_CODE";
    // The entry comes before the panel, because FillPanel looks it up. It also fixes the order of
    // the sections, whatever order the panels load in. With an unknown layout, the entry stays but
    // its rect remains null.
    shopItem.push_back({.id = section.id, .showTitle = HasTab(section), .type = isWallet ? wallet : products});
    if (HasTab(section)) AddTab(section);

    const std::string key = PanelKey(section.layout_type);
    if (key.empty()) return;
    const InstanceHandle panel = AddressableManager::instance->InstantiateAsyncHandler(key, &shopContent_Transform->object);
    panels.push_back(panel);
    // Captures the section by value, as the vector it came from is gone when the panel has loaded.
    // After a failed load, rect stays null and sorting skips the section.
    panel.WhenDone(this, [this, section](const InstanceHandle& loadedPanel) {
        if (loadedPanel.HasSucceeded()) FillPanel(section, *loadedPanel.Result());
    });
}

void ShopScreen::FillPanel(const Shop& section, SceneObject& panel) {
    // Set before the early returns below, so that panels of every layout can be sorted and can
    // serve as the origin of flying coins. The section must already have its entry from
    // AddSection, since the result is not checked for null.
    FindCategory(section.id)->rect = UiRect::On(panel);
    if (section.layout_type == "CREATOR_CODE") {
        auto* creatorCode = panel.GetInChildren<CreatorCode>();
        if (creatorCode && !section.data.empty()) creatorCode->Init(section.data[0].desc, section.data[0].sub_desc);
        return;
    }
    auto* header = panel.GetInChildren<ShopItemsParent>();
    if (section.layout_type == "EXCHANGE") {
        FillExchangePanel(section, *header);
        return;
    }
    header->Init(section.card_title, HasResetTime(section));
    ShowResetTime(section, header->timer_Text);
    if (auto* firstCell = panel.GetInChildren<ShopItems>()) FillCells(section, *firstCell);
}

void ShopScreen::FillCells(const Shop& section, ShopItems& firstCell) {
    const size_t maxCells = section.layout_type == "BANNER" ? 1 : section.data.size();
    // A banner shows at most one product. With 3 products it gets min(1, 3) = 1 cell, and with
    // none min(1, 0) = 0. The cell that comes with the panel is then hidden.
    const size_t cellCount = std::min(maxCells, section.data.size());
    firstCell.object.SetActive(cellCount > 0);
    if (cellCount == 0) return;

    // Make all copies before the first cell is filled. Otherwise they would copy its content, too.
    std::vector<Ref<ShopItems>>& cells = FindCategory(section.id)->list;
    // The panel's own cell becomes index 0 and the copies follow, so a cell's index equals that of
    // its product in section.data. FindCell depends on this.
    cells.push_back(&firstCell);
    while (cells.size() < cellCount) cells.push_back(World::Copy(firstCell.object, firstCell.object.Parent()).Get<ShopItems>());

    const ShopItems::Press onPressed = [this](int index, int sectionId, const ShopData& data) { OnClick_ShopBtn(index, sectionId, data); };
    const bool hasColouredBorders = section.layout_type == "GRID" || section.layout_type == "HORIZONTAL";
    for (size_t i = 0; i < cellCount; ++i) {
        const ShopData& product = section.data[i];
        cells[i]->object.name = product.product_id;
        cells[i]->Init(product, int(i), section.id, WhileAlive(this, onPressed));
        if (hasColouredBorders) cells[i]->BorderImageUpdate(int(i), int(cellCount));
    }
}

void ShopScreen::FillExchangePanel(const Shop& section, ShopItemsParent& exchangePanel) {
    const auto profile = GameDataManager::instance->profileDetails;
    // Without a product or a profile, the panel stays as it was loaded.
    if (section.data.empty() || !profile) return;
    constexpr int firstProduct = 0;
    const ShopData& exchange = section.data[firstProduct];
    const ShopItemsParent::Submit onSubmitted = [this](int index, int sectionId, const ShopData& data, const std::string& amount) {
        OnClick_ShopBtn_Wallet(index, sectionId, data, amount);
    };
    // No cell is added to the section's list, so FindCell returns null for the wallet and
    // purchased coins start from the panel instead.
    exchangePanel.WalletTransferInit(section.card_title, profile->earnedQp_balance_display, profile->marketPlaceQp_balance_display, exchange.desc, exchange,
                                     firstProduct, section.id, WhileAlive(this, onSubmitted));
}

Routine ShopScreen::FinishWhenPanelsAreLoaded() {
    // Iterates over a copy, because the member can be emptied while the routine waits.
    const std::vector<ContentOperation> loads = panels;
    for (const ContentOperation& load : loads) co_await load;
    // The panels may have loaded in any order. Moving one after the other to the end of the row sorts them.
    for (const ShopCategory& category : shopItem)
        if (category.rect) category.rect->object.MoveToFront();
    co_await NextFrame(); // the row adapts its width to the panels
    // Added after the sorting, which would otherwise move the panels behind it.
    AddSpacer();
    co_await NextFrame(); // the row adapts its width to the spacer

    isLoading = false;
    ScreensManager::instance->HideLoading();
    // Both are taken and reset, so that they apply to this load and not to a later one.
    const DeepLink deepLink = std::exchange(deepLinkTab, {});
    const View view = std::exchange(savedView, {});
    // Set once the row has its final width, as the spacer and the panels change the range that can
    // be scrolled.
    scrollRect->SetHorizontalPosition(view.scrollPosition);
    SelectTab(view.tab);
    chosenScrollPosition = scrollRect->HorizontalPosition();
    shopContent_Transform->object.Get<UiGroup>()->SetAlpha(1);
    disabledScrolling = false;
    // Comes last, so a requested section wins over the saved position.
    if (deepLink.sectionId > 0) ScrollToSection(deepLink.sectionId, deepLink.tab);
}

// Adds a margin after the last section.
void ShopScreen::AddSpacer() {
    constexpr int spacerId = 999; // not used by any section
    SceneObject& spacer = World::CreateObject("emptyGO", &shopContent_Transform->object);
    UiRect& rect = spacer.Add<UiRect>();
    rect.SetSize({30, 652});
    shopItem.push_back({.id = spacerId, .rect = &rect});
}

// ---- time until a section has new products ----

void ShopScreen::ShowResetTime(const Shop& section, Ref<Label> label) {
    if (!HasResetTime(section) || !label) return;
    // With "N", r_time is a number of seconds to count down. Any other value means a finished
    // text, which is shown as it is and starts no countdown.
    const bool isInSeconds = section.time.i_d == "N";
    if (!isInSeconds) {
        label->SetText("[Resets in " + section.time.r_time + "]");
        return;
    }
    const int seconds = Value(section.time.r_time).ToInt();
    if (seconds <= 0) return; // a countdown of 0 seconds would request the store in an endless loop
    // Decided once from the starting time. 7200 seconds keep the format with hours even below one
    // hour, while 3599 seconds start without hours.
    const bool hasHours = seconds >= 3600;
    const auto showSecondsLeft = [label, hasHours](int secondsLeft) {
        // The label goes away with its panel, so it is checked at each tick.
        if (label) label->SetText("[Resets in " + ShortClockText(secondsLeft, hasHours) + "]");
    };
    const auto reload = [this] { RelaunchAPIForced(); };
    EventTimer::instance->RegisterForTimer(CountdownKey(section.id), seconds, showSecondsLeft, reload, this);
}

void ShopScreen::StopCountdowns() {
    if (EventTimer* timer = EventTimer::instance)
        for (const ShopCategory& category : shopItem) timer->RemoveEvent(CountdownKey(category.id));
}

// ---- balances ----

void ShopScreen::ShowBalances() {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    if (!profile) return;
    currentZCTxt->SetText(profile->zc_balance_display);
    currentLITxt->SetText(profile->li_balance_display);
    currentQPTxt->SetText(profile->qp_balance_display);
}

Routine ShopScreen::ShowRefreshButtonAfter(float seconds) {
    co_await Seconds(seconds);
    refresh_Button->object.SetActive(true);
    // The button may still be disabled, because a refresh is cancelled when the shop closes.
    refresh_Button->SetInteractable(clickCounter <= GameManager::instance->MaxRefreshUTLimit);
}

void ShopScreen::OnClick_RefreshButton() {
    ++clickCounter;
    // Disabled at once, so that a second press can't start another refresh while this one runs.
    // FinishRefresh enables it again after two pauses of 2 seconds, if the limit allows.
    refresh_Button->SetInteractable(false);
    // Ends an earlier rotation first, since two endless tweens would turn the icon together. Half
    // a turn in 0.5 seconds at a steady speed makes one full turn per second.
    Tweens::StopTweensOf(*refreshIcon);
    TweenRotationBy(refreshIcon->transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless);
    NetworkManager::instance->RefreshPlayerUT(this, [this](bool) {
        ShowBalances();
        // If the shop was closed before the reply, Deactivated has already stopped the icon, and
        // no routine is started on the inactive object.
        if (object.IsActive()) StartRoutine(FinishRefresh());
    });
}

void ShopScreen::StopRefreshIcon() {
    if (!refreshIcon) return;
    Tweens::StopTweensOf(*refreshIcon);
    // The endless tween can be stopped at any angle, so the icon is turned back upright.
    refreshIcon->transform.SetLocalEuler({});
}

Routine ShopScreen::FinishRefresh() {
    const int maxClicks = GameManager::instance->MaxRefreshUTLimit;
    co_await Seconds(2);
    StopRefreshIcon();
    if (clickCounter <= maxClicks) {
        co_await Seconds(2);
        refresh_Button->SetInteractable(true);
    }
    if (clickCounter == maxClicks) refresh_Button->object.SetActive(false);
}

void ShopScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("currentZCTxt", currentZCTxt)("currentLITxt", currentLITxt)("currentQPTxt", currentQPTxt);
    fields("zcCoinRef_Rect", zcCoinRef_Rect)("liCoinRef_Rect", liCoinRef_Rect)("qpCoinRef_Rect", qpCoinRef_Rect);
    fields("scrollRect", scrollRect)("shopContent_Transform", shopContent_Transform)("shopViewPort_RectTransform", shopViewPort_RectTransform);
    fields("shopSubTitleBtnItem_Prefab", shopSubTitleBtnItem_Prefab)("tabRow", tabRow)("tabHolder", tabHolder);
    // The list shopTypeButtons is stored under the key "CustomButton", unlike the other fields,
    // whose keys equal their names.
    fields("CustomButton", shopTypeButtons)("refresh_Button", refresh_Button)("refreshIcon", refreshIcon);
    fields.Operation("OnClick_ShopTypes", &ShopScreen::OnClick_ShopTypes, this).Operation("OnClick_RefreshButton", &ShopScreen::OnClick_RefreshButton, this);
}

} // namespace zento

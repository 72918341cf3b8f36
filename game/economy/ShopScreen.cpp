/*
 * Builds the row of sections from the backend's reply and takes it down again. FetchStore asks for
 * the store, OnStore makes an entry, a tab and a panel load per section, FillPanel fills a panel
 * when it arrives, and FinishLoading waits for them all, puts them in order and lets the row
 * scroll. The entries, panels and tabs belong together and are emptied together in Clear, which
 * also stops the request and the routine under way. A reload goes through the same steps but
 * brings the player back to the place kept in leftPlace.
 */
#include "game/economy/ShopScreen.h"

#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/ShopItems.h"
#include "game/economy/ShopItemsParent.h"
#include "game/online/rest/NetworkManager.h"
#include "game/social/CreatorCode.h"

namespace zento {

static const RegisterComponent<ShopScreen> shopScreen("ShopScreen");

// By the section's layout: the content key of its panel.
static std::string PanelOf(const std::string& layout) {
    static const std::map<std::string, std::string> panels{
        {"LIST", "FreeCoins_Panel"},     {"BANNER", "LimitedOffer_Panel"},      {"GRID", "Products_Panel"},
        {"EXCHANGE", "QpBalance_Panel"}, {"CREATOR_CODE", "CreatorCode_Panel"}, {"HORIZONTAL", "Crate_Panel"},
    };
    // An unknown layout gives an empty key; AddSection then keeps the section and its tab but
    // loads no panel.
    const auto found = panels.find(layout);
    return found == panels.end() ? "" : found->second;
}

static std::string CountdownOf(int section) { return TimerKey(TimerEventType::shopTimer, std::to_string(section)); }
static bool HasTab(const Shop& section) { return section.c_s_title == "Y"; }
static bool IsTimed(const Shop& section) { return section.c_s_time == "Y"; }

// ---- coming and going ----

void ShopScreen::Created() {
    Screen_Base::Created();
    MakeTabs();
    scrollRect->changed.Add(this, [this](Vector2) { OnScrolled(); });
}

void ShopScreen::Activated() {
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Add(this, &ShopScreen::ShowBalances);
    StartRoutine(ShowRefreshButton(2));
}
void ShopScreen::Deactivated() {
    StopRefreshIcon();
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Remove(this);
}

void ShopScreen::Destroyed() {
    StopCountdowns();
    shopSubTitleBtn_ListItems.clear();
    // The pool is found by its name and not owned by the screen. It is replaced by an empty one
    // because its callbacks hold this screen's tab row and holder.
    SimplePoolHelper::GetPool<ShopSubTitle>("ShopSubTitleBtn") = SimplePool<ShopSubTitle>();
}

// Only the section is known yet; OnStore finds the tab that goes with it.
void ShopScreen::OnReceiveMessage(const Parameters& _params) { deepLinkTab.first = ParameterAt<int>(_params, 0); }

void ShopScreen::Show() {
    isRelaunchAPIRequired = false;
    Screen_Base::Show();
    SelectType(_index);
    FetchStore();
}

void ShopScreen::ShowAgain(ScreenName) {
    // Read before SetActive, after which it would be false every time.
    const bool wasHidden = !object.IsActive(); // by a screen that took its place
    object.SetActive(true);
    if (isRelaunchAPIRequired || wasHidden) RelaunchAPIForced();
}

void ShopScreen::Hide(Action OnAnimComplete) {
    StopCountdowns();
    rowMove.Stop();
    Clear();
    // Leaving forgets the place and the wanted section, so the next visit starts at the beginning;
    // a reload, which does not come through here, keeps them.
    leftPlace = {};
    deepLinkTab.first = 0;
    Screen_Base::Hide(std::move(OnAnimComplete));
}

// Used both for leaving and for reloading, so it leaves leftPlace and deepLinkTab alone. Callers
// stop the countdowns first, because their keys are made from the ids in shopItem.
void ShopScreen::Clear() {
    isRelaunchAPIRequired = false;
    request.Stop();
    building.Stop();
    // Only a store load still under way has its loading sign taken down here, and the exchange
    // keeps a second call from doing it again.
    if (std::exchange(isLoading, false)) ScreensManager::instance->HideLoading();
    for (const ContentOperation& panel : std::exchange(panels, {})) panel.Release();
    // Takes what is still in the row after the panels are released, such as the spacer that
    // FinishLoading adds.
    for (SceneObject* left : shopContent_Transform->object.Children()) World::Destroy(left);
    shopItem.clear();
    for (const Ref<ShopSubTitle>& tab : std::exchange(shopSubTitleBtn_ListItems, {})) SimplePoolHelper::Push<ShopSubTitle>(tab, "ShopSubTitleBtn");
}

void ShopScreen::RelaunchAPIForced() {
    rowMove.Complete();                                                                             // else it would move the new row
    // Must come before Clear, which resets isLoading and empties shopItem, both tested here.
    if (!isLoading && !shopItem.empty()) leftPlace = {scrollRect->HorizontalPosition(), prevIndex}; // else it is kept already
    StopCountdowns();
    Clear();
    // The handle holds this routine and later FinishLoading, so that one Stop in Clear ends
    // whichever is running. A second reload within the 0.2 seconds therefore replaces the first
    // and the store is asked for once.
    building = StartRoutine(Relaunch());
}

Routine ShopScreen::Relaunch() {
    co_await Seconds(0.2f);
    FetchStore();
}

// ---- the store ----

ShopScreen::ShopCategory* ShopScreen::Category(int id) {
    // The pointer is good only until shopItem grows or is emptied, so look the section up again
    // after a wait instead of keeping it.
    const auto found = std::ranges::find(shopItem, id, &ShopCategory::id);
    return found == shopItem.end() ? nullptr : &*found;
}

void ShopScreen::FetchStore() {
    // Keeps OnScrolled from choosing tabs while the row is being built; FinishLoading lifts it.
    disabledScrolling = true;
    viewPortWidth = shopViewPort_RectTransform->Width();
    isLoading = true;
    ScreensManager& screens = *ScreensManager::instance;
    // A countdown can end while another screen is in front, and then the store loads without a
    // loading sign.
    if (screens.currentScreen == ScreenName::ShopScreen) screens.ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { FetchStore(); },
        [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        });
    request = network.GetApiData(this, "get_store_data", {}, [this](const ResponseData* reply) { OnStore(reply->jObject); });
}

void ShopScreen::OnStore(const Value& reply) {
    if (reply["status"].ToText() != "S") {
        isLoading = false;
        ScreensManager::instance->HideLoading();
        PopupManager::instance->ShowPopup(reply["msg"].ToText(), "INFO", "GOT IT");
        return;
    }
    std::vector<Shop> sections;
    ReadRecord(reply["shop"], sections, "get_store_data: shop");
    ShowBalances();
    // Taken out first, so that an id which no section has is forgotten.
    const int wanted = std::exchange(deepLinkTab.first, 0);
    for (const Shop& section : sections) {
        // Stands before AddSection, so the number of tabs so far is the index that this section's
        // tab will get: 1 when one tab precedes it. A section without a tab gets -1 and can still
        // be scrolled to.
        if (section.id == wanted) deepLinkTab = {wanted, HasTab(section) ? int(shopSubTitleBtn_ListItems.size()) : -1};
        AddSection(section);
    }
    SelectTab(0);
    building = StartRoutine(FinishLoading());
}

void ShopScreen::AddSection(const Shop& section) {
    const bool isPlayersOwn = section.layout_type == "EXCHANGE" || section.layout_type == "CREATOR_CODE";
    // Added before its panel is loaded, since FillPanel looks it up by id. This also keeps the
    // backend's order, whichever panel arrives first.
    shopItem.push_back({section.id, HasTab(section), isPlayersOwn ? 1 : 0, {}, {}});
    if (HasTab(section)) AddTab(section);
    const std::string key = PanelOf(section.layout_type);
    if (key.empty()) return;
    const InstanceHandle panel = AddressableManager::instance->InstantiateAsyncHandler(key, &shopContent_Transform->object);
    panels.push_back(panel);
    // The section is copied because the list in OnStore is gone when the panel arrives. If the
    // load fails, the entry's rect stays empty, which is why others test it.
    panel.WhenDone(this, [this, section](const InstanceHandle& done) {
        if (done.HasSucceeded()) FillPanel(section, *done.Result());
    });
}

// CREATOR_CODE fills its own component and has no head, EXCHANGE fills the head alone, and the
// other layouts get a head, perhaps a countdown, and cells.
void ShopScreen::FillPanel(const Shop& section, SceneObject& panel) {
    Category(section.id)->rect = UiRect::On(panel);
    if (section.layout_type == "CREATOR_CODE") {
        auto* creator = panel.GetInChildren<CreatorCode>();
        if (creator && !section.data.empty()) creator->Init(section.data[0].desc, section.data[0].sub_desc);
        return;
    }
    auto* parent = panel.GetInChildren<ShopItemsParent>();
    if (section.layout_type == "EXCHANGE") {
        FillExchange(section, *parent);
    } else {
        parent->Init(section.card_title, IsTimed(section));
        StartCountdown(section, parent->timer_Text);
        if (auto* cell = panel.GetInChildren<ShopItems>()) FillCells(section, *cell);
    }
}

void ShopScreen::FillCells(const Shop& section, ShopItems& first) {
    // A banner shows one product at most: three in the reply give one cell, none gives none.
    const size_t count = section.layout_type == "BANNER" ? std::min<size_t>(1, section.data.size()) : section.data.size();
    first.object.SetActive(count > 0);
    std::vector<Ref<ShopItems>>& cells = Category(section.id)->list;
    // The panel brings one cell, which serves as the first. For four products three copies of it
    // are made; for none it stays hidden and out of the list.
    if (count > 0) cells.push_back(&first);
    while (cells.size() < count) cells.push_back(World::Copy(first.object, first.object.Parent()).Get<ShopItems>()); // before one is filled
    for (size_t i = 0; i < count; ++i) {
        cells[i]->object.name = section.data[i].product_id;
        cells[i]->Init(section.data[i], int(i), section.id,
                       WhileAlive(this, ShopItems::Press([this](int index, int id, const ShopData& data) { OnClick_ShopBtn(index, id, data); })));
        if (section.layout_type == "GRID" || section.layout_type == "HORIZONTAL") cells[i]->BorderImageUpdate(int(i), int(count));
    }
}

void ShopScreen::FillExchange(const Shop& section, ShopItemsParent& parent) {
    const auto profile = GameDataManager::instance->profileDetails;
    if (section.data.empty() || !profile) return;
    // Only the first item is used, hence index 0. No cell is listed for this section, so Cell
    // returns null for it and coins start from its panel.
    const ShopData& item = section.data[0];
    parent.WalletTransferInit(section.card_title, profile->earnedQp_balance_display, profile->marketPlaceQp_balance_display, item.desc, item, 0, section.id,
                              WhileAlive(this, ShopItemsParent::Submit([this](int index, int id, const ShopData& data, const std::string& amount) {
                                             OnClick_ShopBtn_Wallet(index, id, data, amount);
                                         })));
}

Routine ShopScreen::FinishLoading() {
    // A copy, so that the loop does not walk a member that Clear can empty while it waits.
    const std::vector<ContentOperation> loads = panels;
    for (const ContentOperation& load : loads) co_await load;
    // Moving each to the front in turn leaves them in the order of shopItem: panels that arrived
    // as C, A, B end up as A, B, C.
    for (const ShopCategory& category : shopItem) // they came in any order
        if (category.rect) category.rect->object.MoveToFront();
    co_await NextFrame(); // the row takes its size

    constexpr int spacerId = 999; // the margin at the end
    SceneObject& spacer = World::CreateObject("emptyGO", &shopContent_Transform->object);
    UiRect& rect = spacer.Add<UiRect>();
    rect.SetSize({30, 652});
    // It has no tab, so the loops that count tabs or look for the nearest section pass over it.
    shopItem.push_back({spacerId, false, 0, &rect, {}});
    co_await NextFrame(); // with the spacer

    isLoading = false;
    ScreensManager::instance->HideLoading();
    const auto [id, tab] = std::exchange(deepLinkTab, {});
    const Place place = std::exchange(leftPlace, {});
    // The order matters. The position is set first, its tab is selected, and the position is then
    // noted as chosen so that OnScrolled does not pick another tab. The wanted section comes last,
    // because OnClickTab blocks scrolling again for its own move.
    scrollRect->SetHorizontalPosition(place.position);
    SelectTab(place.tab);
    chosenPosition = scrollRect->HorizontalPosition();
    disabledScrolling = false;
    if (id > 0) OnClickTab(id, tab);
}

// ---- what is only offered for a while ----

void ShopScreen::StartCountdown(const Shop& section, Ref<Label> text) {
    if (!IsTimed(section) || !text) return;
    // Unless i_d is N, r_time is shown as it stands and no timer runs; with N it is read as
    // seconds.
    if (section.time.i_d != "N") {
        text->SetText("[Resets in " + section.time.r_time + "]");
        return;
    }
    const int seconds = Value(section.time.r_time).ToInt();
    if (seconds <= 0) return; // it would ask for the store again and again
    // Decided once from the starting time, so the text keeps its form: a countdown from 5400
    // passes the same flag when less than 3600 is left.
    const bool inHours = seconds >= 3600;
    const auto show = [text, inHours](int left) {
        // The label is tested because its panel may have been destroyed by then.
        if (text) text->SetText("[Resets in " + ShortClockText(left, inHours) + "]");
    };
    EventTimer::instance->RegisterForTimer(
        CountdownOf(section.id), seconds, show, [this] { RelaunchAPIForced(); }, this);
}

void ShopScreen::StopCountdowns() {
    if (EventTimer* timer = EventTimer::instance)
        for (const ShopCategory& category : shopItem) timer->RemoveEvent(CountdownOf(category.id));
}

// ---- balances ----

void ShopScreen::ShowBalances() {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    if (!profile) return;
    currentZCTxt->SetText(profile->zc_balance_display);
    currentLITxt->SetText(profile->li_balance_display);
    currentQPTxt->SetText(profile->qp_balance_display);
}

Routine ShopScreen::ShowRefreshButton(float seconds) {
    co_await Seconds(seconds);
    refresh_Button->object.SetActive(true);
    refresh_Button->SetInteractable(clickCounter <= GameManager::instance->MaxRefreshUTLimit); // a refresh may have been cut off
}

void ShopScreen::OnClick_RefreshButton() {
    ++clickCounter;
    refresh_Button->SetInteractable(false);
    Tweens::StopTweensOf(*refreshIcon);
    TweenRotationBy(refreshIcon->transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless);
    NetworkManager::instance->RefreshPlayerUT(this, [this](bool) {
        ShowBalances();
        // If the screen was hidden meanwhile, Deactivated has reset the icon, and
        // ShowRefreshButton sets the button when it is shown again.
        if (object.IsActive()) StartRoutine(EndRefresh());
    });
}

void ShopScreen::StopRefreshIcon() {
    if (!refreshIcon) return;
    Tweens::StopTweensOf(*refreshIcon);
    // The turn can be stopped at any angle, so the icon is set upright again.
    refreshIcon->transform.SetLocalEuler({});
}

Routine ShopScreen::EndRefresh() {
    const int most = GameManager::instance->MaxRefreshUTLimit;
    co_await Seconds(2);
    StopRefreshIcon();
    if (clickCounter <= most) {
        co_await Seconds(2);
        refresh_Button->SetInteractable(true);
    }
    // With a limit of 3, the first two presses free the button about four seconds after the reply
    // and the third hides it. The next Activated brings it back, still pressable, and a fourth
    // press leaves it disabled.
    if (clickCounter == most) refresh_Button->object.SetActive(false);
}

void ShopScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("currentZCTxt", currentZCTxt)("currentLITxt", currentLITxt)("currentQPTxt", currentQPTxt);
    fields("zcCoinRef_Rect", zcCoinRef_Rect)("liCoinRef_Rect", liCoinRef_Rect)("qpCoinRef_Rect", qpCoinRef_Rect);
    fields("scrollRect", scrollRect)("shopContent_Transform", shopContent_Transform)("shopViewPort_RectTransform", shopViewPort_RectTransform);
    fields("shopSubTitleBtnItem_Prefab", shopSubTitleBtnItem_Prefab)("tabRow", tabRow)("tabHolder", tabHolder);
    fields("CustomButton", shopTypeButtons)("refresh_Button", refresh_Button)("refreshIcon", refreshIcon);
    fields.Operation("OnClick_ShopTypes", &ShopScreen::OnClick_ShopTypes, this).Operation("OnClick_RefreshButton", &ShopScreen::OnClick_RefreshButton, this);
}

} // namespace zento

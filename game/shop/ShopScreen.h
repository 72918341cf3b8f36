#pragma once
#include "engine/time/Tween.h"
#include "game/core/SimplePool.h"
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/ShopRecords.h"

// The shop. ShopScreen has a ShopItems for each product. The backend decides what everything costs and what players get.

namespace engine {
class ContentOperation;
}

namespace zento {

class CustomButton;
class ShopItems;
class ShopItemsParent;

// A tab of the shop. Pressing it scrolls to its section.
class ShopSubTitle : public Component {
public:
    Ref<Label> btn_Text;
    Ref<CustomButton> customButton;
    // `id` is the section's id and `index` is the tab's position. Both are passed to `onClickBtn`.
    void Init(const std::string& subTitle, int id, int index, std::function<void(int id, int index)> onClickBtn);
    void Describe(Fields& fields) override;
};

// The shop. It has a row of sections that scrolls sideways, and tabs above. The backend decides which sections there are and what they sell. To
// open the shop at a certain section, send it the section's id as a message before it is shown.
class ShopScreen : public Screen_Base {
public:
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void OnReceiveMessage(const Parameters& _params) override;
    bool CanLeaveWhileLoading() const override { return isLoading; } // true while the sections load, but not during a purchase
    void OnClick_ShopTypes(int index);                               // scrolls to the first section of this type, see ShopCategory::type
    void OnClick_RefreshButton();                                    // requests the balances
    void RelaunchAPIForced();                                        // requests the sections again and keeps the scroll position

    // Called when a button is pressed. `index` is the product's position in the section, and `id` is the section's id.
    void OnClick_ShopBtn(int index, int id, const ShopData& data);
    void OnClick_ShopBtn_Wallet(int index, int id, const ShopData& data, const std::string& amount);

    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    // ---- sections (ShopScreen.cpp) ----
    struct ShopCategory {
        int id = 0;
        bool showTitle = false;           // true if the section has a tab
        int type = 0;                     // 0: products; 1: the player's QP wallet and creator code
        Ref<UiRect> rect;                 // the section's panel; null until it has loaded
        std::vector<Ref<ShopItems>> list; // one cell for each product
    };
    ShopCategory* FindCategory(int sectionId);
    void FetchStore();
    void OnStoreReceived(const Value& reply);
    void AddSection(const Shop& section);
    void FillPanel(const Shop& section, SceneObject& panel);
    void FillCells(const Shop& section, ShopItems& firstCell);
    void FillExchangePanel(const Shop& section, ShopItemsParent& exchangePanel);
    Routine FinishWhenPanelsAreLoaded();
    void AddSpacer();
    void ClearSections();
    Routine FetchStoreAfterPause();
    void ShowResetTime(const Shop& section, Ref<Label> label);
    void StopCountdowns();
    void ShowBalances();
    Routine ShowRefreshButtonAfter(float seconds);
    void StopRefreshIcon();
    Routine FinishRefresh();

    // ---- tabs and scrolling (ShopScrolling.cpp) ----
    void CreateTabPool();
    void AddTab(const Shop& section);
    std::vector<const ShopCategory*> CategoriesWithTab() const; // in the order of the tabs
    void SelectTab(int index);
    void SelectType(int type);
    void ScrollToSection(int sectionId, int tabIndex);
    void OnScrolled();
    // These functions return x coordinates relative to the viewport's pivot.
    float LeftEdgeX(const UiRect& section) const;
    float ChosenSectionX() const; // the left edge of a section after its tab was pressed
    float SelectionX() const;     // while the player scrolls, the section with its left edge nearest to this x is selected

    // ---- purchases (ShopPurchases.cpp) ----
    // A product that the player wants to buy, or to get for watching an advertisement.
    struct Claim {
        int id, index; // the section's id, and the product's position in the section
        ShopData data;
        std::string amount;    // the QP to exchange; empty for all other products
        std::string requestId; // stays the same if the request is sent again, so that the backend charges the player only once
    };
    void StartClaim(const Claim& claim);
    void InitiatePurchaseProcess(const Claim& claim);
    void InitiateAdsApiProcess(const Claim& claim);
    void OnClaimRefused(const Claim& claim, const Value& reply);
    void OnPurchased(const Claim& claim, const Value& reply);
    void BlockWatchedCell(const Claim& claim);
    void OnPurchaseMessageClosed(const Claim& claim, const Value& reply);
    void ShowPurchasedCoins(const Claim& claim, const Value& reply);
    void ReloadIfRequired();
    void OpenCrate(const Value& reply, const Value& contents);
    ShopItems* FindCell(int sectionId, int index);

    struct View {
        float scrollPosition = 0; // 0 to 1
        int tab = 0;
    };
    View savedView; // restored after the sections have been loaded again

    struct DeepLink {
        int sectionId = 0; // 0 if the shop opens at its first section
        int tab = 0;       // index of the section's tab; -1 if the section has none
    };
    DeepLink deepLinkTab; // the section to open the shop at

    std::vector<ShopCategory> shopItem; // the sections in the order in which they are shown
    std::vector<ContentOperation> panels;
    RoutineHandle request;  // requests the sections
    RoutineHandle building; // the pause before the sections are requested again, or the wait for their panels
    bool isLoading = false;

    Ref<Label> currentZCTxt, currentLITxt, currentQPTxt;
    Ref<UiRect> zcCoinRef_Rect, liCoinRef_Rect, qpCoinRef_Rect; // the icons of the balances; coins fly to them
    Ref<ScrollView> scrollRect;
    Ref<UiRect> shopContent_Transform, shopViewPort_RectTransform;
    float viewPortWidth = 0;
    bool disabledScrolling = false;  // true while the sections load or scroll by themselves; the selected tab doesn't change then
    Tween scrollTween;               // scrolls to the section whose tab was pressed
    float chosenScrollPosition = -1; // where the last press on a tab scrolled to; -1 after the player has scrolled further
    Ref<ShopSubTitle> shopSubTitleBtnItem_Prefab;
    Ref<SceneObject> tabRow, tabHolder; // parents of the visible tabs and of the spare ones
    std::vector<Ref<ShopSubTitle>> shopSubTitleBtn_ListItems;
    int prevIndex = 0;                              // the selected tab
    std::vector<Ref<CustomButton>> shopTypeButtons; // one for each value of ShopCategory::type
    int _index = 0;                                 // the selected type
    Ref<CustomButton> refresh_Button;
    Ref<SceneObject> refreshIcon;
    int clickCounter = 0;               // how often the refresh button was pressed since this screen was created
    bool isRelaunchAPIRequired = false; // true if the sections must be loaded again when the shop is back on top
};

} // namespace zento

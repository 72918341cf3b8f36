#pragma once
#include "engine/time/Tween.h"
#include "game/core/SimplePool.h"
#include "game/core/ui/Screen_Base.h"
#include "game/economy/CoinTypes.h"
#include "game/online/records/ShopRecords.h"

namespace engine {
class ContentOperation;
}

namespace zento {

class CustomButton;
class ShopItems;
class ShopItemsParent;

// A tab, which jumps to its section.
class ShopSubTitle : public Component {
public:
    Ref<Label> btn_Text;
    Ref<CustomButton> customButton;
    void Init(const std::string& subTitle, int id, int index, std::function<void(int id, int index)> onClickBtn);
    void Describe(Fields& fields) override;
};

// The store. The backend says what there is: sections side by side in a row that scrolls, one panel each, which its layout
// chooses. A message with the id of a section, before it is shown, has it open there.
class ShopScreen : public Screen_Base {
public:
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void OnReceiveMessage(const Parameters& _params) override;
    bool CanLeaveWhileLoading() const override { return isLoading; } // not while something is bought
    void OnClick_ShopTypes(int index);
    void OnClick_RefreshButton();
    void RelaunchAPIForced(); // asks for the store again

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
        bool showTitle = false; // it has a tab
        int type = 0;           // of the shop: what is sold, or the player's own wallet and codes
        Ref<UiRect> rect;       // of its panel; none until that is there
        std::vector<Ref<ShopItems>> list;
    };
    ShopCategory* Category(int id);
    void FetchStore();
    void OnStore(const Value& reply);
    void AddSection(const Shop& section);
    void FillPanel(const Shop& section, SceneObject& panel);
    void FillCells(const Shop& section, ShopItems& first);
    void FillExchange(const Shop& section, ShopItemsParent& parent);
    Routine FinishLoading();
    void Clear();
    Routine Relaunch();
    void StartCountdown(const Shop& section, Ref<Label> text);
    void StopCountdowns();
    void ShowBalances();
    Routine ShowRefreshButton(float seconds);
    void StopRefreshIcon();
    Routine EndRefresh();

    // ---- tabs and scrolling (ShopScrolling.cpp) ----
    void MakeTabs();
    void AddTab(const Shop& section);
    void SelectTab(int index);
    void SelectType(int index);
    void OnClickTab(int id, int index);
    void OnScrolled();
    float LeftEdge(const UiRect& section) const;                    // seen from the viewport's pivot
    float WatchedEdge() const;                                      // the section whose left edge is nearest to it is the one that is looked at
    float RestingEdge() const { return 30 - 0.4f * viewPortWidth; } // where a chosen section's left edge comes to lie

    // ---- what a press buys (ShopPurchases.cpp) ----
    struct Claim {
        int id, index; // of the section, and of the cell in it
        ShopData data;
        std::string amount;    // to exchange
        std::string requestId; // the same when it is sent again, so that it is paid once
    };
    void Buy(const Claim& claim);
    void InitiatePurchaseProcess(const Claim& claim);
    void InitiateAdsApiProcess(const Claim& claim);
    void Refuse(const Claim& claim, const Value& reply);
    void OnPurchased(const Claim& claim, const Value& reply);
    void MarkWatched(const Claim& claim);
    void Settle(const Claim& claim, const Value& reply);
    void ReloadIfAsked();
    void ShowCrate(const Value& reply, const Value& contents);
    ShopItems* Cell(int id, int index);

    struct Place {
        float position = 0; // of the row, 0 to 1
        int tab = 0;
    };
    Place leftPlace; // to which the player comes back when the store is filled anew

    std::vector<ShopCategory> shopItem; // in the order in which they are shown
    std::vector<ContentOperation> panels;
    RoutineHandle request, building;
    bool isLoading = false;

    Ref<Label> currentZCTxt, currentLITxt, currentQPTxt;
    Ref<UiRect> zcCoinRef_Rect, liCoinRef_Rect, qpCoinRef_Rect;
    Ref<ScrollView> scrollRect;
    Ref<UiRect> shopContent_Transform, shopViewPort_RectTransform;
    float viewPortWidth = 0;
    bool disabledScrolling = false; // the row moves by itself, or is not whole yet
    Tween rowMove;                  // to a chosen section
    float chosenPosition = -1;      // of the row after a tab was chosen, which stays chosen until the player moves it
    Ref<ShopSubTitle> shopSubTitleBtnItem_Prefab;
    Ref<SceneObject> tabRow, tabHolder; // in use, and waiting
    std::vector<Ref<ShopSubTitle>> shopSubTitleBtn_ListItems;
    int prevIndex = 0; // of the selected tab
    std::vector<Ref<CustomButton>> shopTypeButtons;
    int _index = 0;
    Ref<CustomButton> refresh_Button;
    Ref<SceneObject> refreshIcon;
    int clickCounter = 0;            // of the refresh button, as long as the screen lives
    std::pair<int, int> deepLinkTab; // section and its tab; section 0: none
    bool isRelaunchAPIRequired = false;
};

} // namespace zento

#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/GarageRecords.h"
#include "game/online/records/RewardRecords.h"
#include "game/rewards/SpinVictory_container.h"

namespace zento {

class CustomButton;

// The daily gifts. The screen shows a week of gifts, and the player can claim one each day. A player who has missed a day can continue the week by
// watching an advertisement.
class DailyLoginRewards : public Screen_Base_Anim {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

    void OnClick_ClaimBtnAction();
    void OnClickAdsBtnAction();
    void OnClick_RefreshBtn();
    void OnClick_CardAction(); // called when a blueprint card is pressed
    void OnClick_BulePrintCardContinueBtnAction();
    void CloseBtnStatus(bool isShown);

private:
    struct Slot { // shows the gift of one day
        Ref<Label> rewardsValue_Text, btnStatus_Text;
        Ref<SceneObject> rewardItem_GO; // contains rewardIcon_Image; hidden until the picture has loaded
        Ref<Picture> border_Image, rewardIcon_Image, claimStatus_Image;
        Ref<SceneObject> claim_Btn, recover_Btn; // only today's slot shows one of them
        Ref<UiRect> shine_Rect;
        Ref<Picture> blocker_Img; // dims the slot
        Ref<SceneObject> lockImg_GO;
        void Describe(Fields& fields);
    };
    // Values of DailyRewards::animation_id.
    enum class CelebrationKind { Coins = 0, Party = 1, BluePrints = 2, Stars = 3 };
    enum DayStatus { Past = 1, Today = 2, Future = 3 }; // values of DailyRewardsData::r_status

    // ---- the week ----
    void UpdateRewardScreen();
    void OnRewardsReceived(const Value& reply);
    void FillSlot(const Slot& slot, const DailyRewardsData& day, bool isToday);
    const Asset<Sprite>& ClaimMark(const DailyRewardsData& day) const; // shows whether the gift of a day was claimed
    void LoadPicture(const Slot& slot, const std::string& url);
    void ShowContentWhenReady();
    Slot* TodaysSlot(); // null if there is no such slot
    void AnimateTodaysSlot();
    void StopSlotAnimation();
    void NextRewardTimer();
    void OfferRefresh();

    // ---- claiming ----
    void Claim(const std::string& requestId);
    void OnClaimed(const Value& reply);
    void FillBluePrintCards();
    void MarkTodayAsClaimed();
    void VictoryParticleAnimation(const Value& reply);
    void ShowCoins(const Value& reply);
    void ShowBluePrints();
    void PlayEffect(int kind);
    void DestroyParticlesNow();
    void CatchUpMissedDay(const std::string& requestId);
    void ShowRefusalAndClose(const Value& reply);

    DailyRewards daily_rewards;
    std::vector<BluePrintData> bluePrints; // the blueprints in today's gift
    int currentDay = 0;                    // index of today's slot
    int cardscollect_Count = 0;            // number of blueprint cards that were pressed
    bool hasSlidIn = false;                // true after the opening animation
    bool canLeaveUnclaimed = false;        // true after claiming has failed, so that the player isn't stuck in this screen
    Sequence claim_Sq, shine_Sq, refresh_sq;
    Celebration celebration;
    RoutineHandle celebrationTimeout;

    // ---- set in the template ----
    std::vector<Slot> slots; // from left to right
    Ref<SceneObject> content_GO, closeBtn_GO;
    Ref<Label> dayCount_Text, nextrewardTimer_Text;
    Ref<SceneObject> refreshBtn_GO;
    Ref<UiRect> refreshBtn_Rect;
    Asset<Sprite> claimed_Sprite, unClaimed_Sprite, empty_Sprite;
    Colour interactableColor; // the border of past and future days
    Colour yellowGoldColor;   // the border of today's slot
    Ref<SceneObject> bluePrintCardPanel_GO;
    std::vector<Ref<UiRect>> bluePrintCard_Rect;
    std::vector<Ref<Picture>> cards_Img;
    std::vector<Ref<Label>> cardsTitle_Text;
    Ref<CustomButton> bluePrintCardContinue_Btn;
    Asset<Template> spinVictory_Par;
    std::vector<Ref<UiRect>> target_position; // the balances of ZC, LI and QP; coins fly to them
};

} // namespace zento

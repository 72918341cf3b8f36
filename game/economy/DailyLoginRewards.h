#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/economy/SpinVictory_container.h"
#include "game/online/records/GarageRecords.h"
#include "game/online/records/RewardRecords.h"

namespace zento {

class CustomButton;

// The gifts of a week, one for each day that the player comes. A missed day can be kept by watching an advertisement.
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
    void OnClick_CardAction();
    void OnClick_BulePrintCardContinueBtnAction();
    void CloseBtnStatus(bool isShown);

private:
    // Of one day, from the left.
    struct Slot {
        Ref<Label> rewardsValue_Text, btnStatus_Text;
        Ref<SceneObject> rewardItem_GO; // hidden until its picture is there
        Ref<Picture> border_Image, rewardIcon_Image, claimStatus_Image;
        Ref<SceneObject> claim_Btn, recover_Btn; // one is shown on the day itself
        Ref<UiRect> shine_Rect;
        Ref<Picture> blocker_Img; // dims the slot
        Ref<SceneObject> lockImg_GO;
        void Describe(Fields& fields);
    };
    enum class Celebrated { Coins = 0, Burst = 1, BluePrints = 2, Stars = 3 };

    void UpdateRewardScreen();
    void OnRewards(const Value& reply);
    void ShowDay(const Slot& slot, const DailyRewardsData& day, bool isToday);
    void ShowPicture(const Slot& slot, const std::string& url);
    void ShowContent(); // all at once, when both the popup and the week are there
    void PulseToday();
    void NextRewardTimer();
    void OnNextReward();
    void Claim(const std::string& requestId);
    void OnClaimed(const Value& reply);
    void MarkClaimed();
    void VictoryParticleAnimation(const Value& reply);
    void ShowCoins(const Value& reply);
    void ShowBluePrints();
    void PlayEffect(int kind);
    void DestroyParticlesNow();
    void KeepDay(const std::string& requestId);
    void Refuse(const Value& reply);
    void StopPulses();
    Slot* Today();

    DailyRewards daily_rewards;
    std::vector<BluePrintData> bp;
    int currentDay = 0, cardscollect_Count = 0;
    bool hasSlidIn = false;
    bool mayLeave = false; // without the gift: nobody is held here by a bad line
    Sequence claim_Sq, shine_Sq, refresh_sq;
    Celebration celebration;
    RoutineHandle ending; // of the celebration

    // ---- authored ----
    std::vector<Slot> slots;
    Ref<SceneObject> content_GO, closeBtn_GO;
    Ref<Label> dayCount_Text, nextrewardTimer_Text;
    Ref<SceneObject> refreshBtn_GO;
    Ref<UiRect> refreshBtn_Rect;
    Asset<Sprite> claimed_Sprite, unClaimed_Sprite, empty_Sprite;
    Colour interactableColor, yellowGoldColor; // borders of days that are over or to come, and of today's
    Ref<SceneObject> bluePrintCardPanel_GO;
    std::vector<Ref<UiRect>> bluePrintCard_Rect;
    std::vector<Ref<Picture>> cards_Img;
    std::vector<Ref<Label>> cardsTitle_Text;
    Ref<CustomButton> bluePrintCardContinue_Btn;
    Asset<Template> spinVictory_Par;
    std::vector<Ref<UiRect>> target_position; // of ZC, LI, QP
};

} // namespace zento

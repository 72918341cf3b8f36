/*
 * Shows the week of login gifts and lets the player claim today's gift, or catch up a missed day
 * by watching an advertisement. Show requests the week, and OnRewardsReceived fills the slots and
 * starts the animation of today's slot and the countdown to the next gift. A claim marks the slot
 * and plays a celebration, while a watched advertisement loads the week again. The close button is
 * shared state: its visibility also decides whether the back key works, so a path that hides it
 * must show it again later.
 */
#include "game/rewards/DailyLoginRewards.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/rewards/RefreshIcon.h"
#include "game/shop/AdsManager.h"

namespace zento {

static const RegisterComponent<DailyLoginRewards> dailyLoginRewards("DailyLoginRewards");

static constexpr float claimedDimming = 0.9f, lockedDimming = 0.7f; // alpha of blocker_Img

// ---- opening and closing ----

void DailyLoginRewards::Show() {
    // An empty list makes ShowContentWhenReady hide the content, so the week of an earlier visit
    // doesn't appear during the slide-in.
    daily_rewards = {};
    hasSlidIn = false;
    ShowContentWhenReady(); // hides the content
    // Set before the base class starts the animation, so that it is in place when the animation
    // ends.
    _showAnimComplete = [this] {
        hasSlidIn = true;
        ShowContentWhenReady();
    };
    Screen_Base_Anim::Show();
    canLeaveUnclaimed = false;
    cardscollect_Count = 0;
    bluePrintCardContinue_Btn->SetInteractable(false);
    // ShowBluePrints lets the cards grow from this scale.
    for (const Ref<UiRect>& card : bluePrintCard_Rect) card->transform.SetLocalScale(0);
    // LoadPicture shows each item again when its picture has arrived.
    for (const Slot& slot : slots) slot.rewardItem_GO->SetActive(false);
    UpdateRewardScreen();
}

// The slide-in and the reply can finish in either order. Both call this function, and the later
// one shows the content.
void DailyLoginRewards::ShowContentWhenReady() {
    const bool hasData = !daily_rewards.data.empty();
    content_GO->SetActive(hasSlidIn && hasData);
}

void DailyLoginRewards::DeviceBack() {
    // The back key follows the close button, so it can't skip a gift that has to be claimed first.
    // It is also blocked while the blueprint cards are open.
    const bool canClose = closeBtn_GO->IsActiveSelf() && !bluePrintCardPanel_GO->IsActiveSelf();
    if (canClose) Screen_Base_Anim::DeviceBack();
}

void DailyLoginRewards::Hide(Action OnAnimComplete) {
    // The countdown writes to this screen, so it must end here. Destroyed does the same for a
    // screen that is destroyed without being hidden.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyLoginRewardsNextRewardTimer));
    StopSlotAnimation();
    refresh_sq.Stop();
    content_GO->SetActive(false);
    bluePrintCardPanel_GO->SetActive(false);
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    DestroyParticlesNow();
}

void DailyLoginRewards::Destroyed() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyLoginRewardsNextRewardTimer));
    Screen_Base_Anim::Destroyed();
}

void DailyLoginRewards::CloseBtnStatus(bool isShown) { closeBtn_GO->SetActive(isShown); }

// ---- the week ----

void DailyLoginRewards::ShowRefusalAndClose(const Value& reply) {
    const Action close = [] { ScreensManager::instance->ShowPreviousScreen(); };
    PopupManager::instance->ShowPopup(this, reply["msg"].ToText(), "INFO", "OK", {}, false, close);
}

// Requests the week's gifts from the backend.
void DailyLoginRewards::UpdateRewardScreen() {
    // Show, the refresh button, a claim that was given up and a finished catch-up request all load
    // the week through this function.
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this] { UpdateRewardScreen(); };
    const auto leave = [this] {
        ScreensManager::instance->HideLoading();
        CloseBtnStatus(true); // otherwise DeviceBack does nothing
        DeviceBack();
    };
    network.RegisterTimeOutErrorCallbacks(this, retry, leave);
    const auto onReply = [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const bool isAccepted = reply->jObject["response_code"].ToInt() == 1;
        if (!isAccepted) ShowRefusalAndClose(reply->jObject);
        else if (object.IsActive()) OnRewardsReceived(reply->jObject);
    };
    const RoutineHandle request = network.GetApiData(this, "get_dailyrewards", {}, onReply);
    ScreensManager::instance->SetCancellableRequest(request);
    StopRefreshIcon(*refreshBtn_Rect);
    refreshBtn_GO->SetActive(false);
    refresh_sq.Stop();
}

void DailyLoginRewards::OnRewardsReceived(const Value& reply) {
    daily_rewards = {};
    ReadRecord(reply["daily_rewards"], daily_rewards, "get_dailyrewards: daily_rewards");
    const bool canClaim = daily_rewards.claim == "Y";
    const bool canWatchAd = daily_rewards.show_ad == "Y";
    const auto profile = GameDataManager::instance->profileDetails;
    // The flag stays as it is while a gift can still be claimed or a missed day caught up.
    if (profile && !canClaim && !canWatchAd) profile->show_daily_reward = "N";
    dayCount_Text->SetText(daily_rewards.c_day);
    // The button is hidden only if the gift can be claimed without an advertisement and the player
    // hasn't given up on a failed claim. With claim "Y" and show_ad "N" it is hidden. With show_ad
    // "Y" it is shown.
    CloseBtnStatus(!canClaim || canWatchAd || canLeaveUnclaimed);

    const std::string pictureFolder = reply["img_url"].ToText();
    for (size_t day = 0; day < slots.size(); ++day) {
        const bool hasGift = day < daily_rewards.data.size();
        slots[day].border_Image->object.SetActive(hasGift);
        if (!hasGift) continue;
        const DailyRewardsData& data = daily_rewards.data[day];
        // If neither claim nor advertisement is open, no slot counts as today's, and FillSlot
        // draws the current day like a finished one.
        const bool isToday = data.r_status == Today && (canClaim || canWatchAd);
        if (isToday) currentDay = int(day);
        FillSlot(slots[day], data, isToday);
        LoadPicture(slots[day], pictureFolder + data.img);
    }
    // Comes after the loop, because it needs currentDay and because FillSlot stops the tweens of
    // the shine.
    AnimateTodaysSlot();
    NextRewardTimer();
    ShowContentWhenReady();
}

const Asset<Sprite>& DailyLoginRewards::ClaimMark(const DailyRewardsData& day) const {
    constexpr int claimed = 0, notClaimed = 1; // any other number means that the day has no mark
    switch (day.c_status) {
    case claimed: return claimed_Sprite;
    case notClaimed: return unClaimed_Sprite;
    default: return empty_Sprite;
    }
}

// `isToday` is false if today's gift has already been claimed.
void DailyLoginRewards::FillSlot(const Slot& slot, const DailyRewardsData& day, bool isToday) {
    const bool isPast = day.r_status == Past;
    const bool isLocked = day.r_status == Future;
    slot.rewardsValue_Text->SetText(day.reward);
    slot.btnStatus_Text->SetText(day.btn);
    // The status text gives way to a button in today's slot and is shown in the others.
    slot.btnStatus_Text->object.SetActive(!isToday);
    slot.claimStatus_Image->SetSprite(ClaimMark(day).value);
    // In today's slot the mark starts invisible. MarkTodayAsClaimed lets it grow to full size
    // after the claim.
    slot.claimStatus_Image->transform.SetLocalScale(isToday ? 0.0f : 1.0f);
    slot.border_Image->SetColour(isPast || isLocked ? interactableColor : yellowGoldColor);
    slot.blocker_Img->object.SetActive(!isToday);
    slot.blocker_Img->SetAlpha(isLocked ? lockedDimming : claimedDimming);
    slot.lockImg_GO->SetActive(isLocked);
    const bool needsAd = daily_rewards.show_ad == "Y";
    // Today's slot gets exactly one of the two buttons: claim, or recover if an advertisement is
    // needed first.
    slot.claim_Btn->SetActive(isToday && !needsAd);
    slot.recover_Btn->SetActive(isToday && needsAd);
    // Ends the endless rotation from AnimateTodaysSlot. That tween isn't kept in shine_Sq, so
    // StopSlotAnimation doesn't reach it.
    Tweens::StopTweensOf(slot.shine_Rect->transform);
    slot.shine_Rect->object.SetActive(isToday);
    slot.shine_Rect->transform.SetLocalEuler({});
}

void DailyLoginRewards::LoadPicture(const Slot& slot, const std::string& url) {
    // Captures the two objects themselves instead of `slot`, which is a reference and mustn't be
    // relied on when the picture arrives later. If loading fails, the item stays as it was, which
    // is hidden after Show.
    const auto onLoaded = [image = slot.rewardIcon_Image, item = slot.rewardItem_GO](bool isSuccess, SpriteAsset picture) {
        if (!isSuccess) return;
        image->SetSprite(picture);
        item->SetActive(true);
    };
    NetworkManager::instance->GetTexture(this, url, onLoaded);
}

// A negative currentDay becomes a huge size_t, so it gives null just like a number past the last
// slot.
DailyLoginRewards::Slot* DailyLoginRewards::TodaysSlot() { return size_t(currentDay) < slots.size() ? &slots[size_t(currentDay)] : nullptr; }

// Makes an object grow and shrink between two scales until the sequence is stopped.
static Sequence StartPulse(const Object* owner, Transform& target, float startScale, float otherScale) {
    constexpr float halfPulseSeconds = 0.5f;
    target.SetLocalScale(startScale);
    Sequence pulse = TweenSequence(owner);
    // One pulse takes two halves of 0.5 seconds and ends at the scale where it began, so the
    // repetition shows no jump.
    pulse.Append(TweenScale(target, otherScale, halfPulseSeconds)).Append(TweenScale(target, startScale, halfPulseSeconds)).Repeat(endless);
    return pulse;
}

void DailyLoginRewards::StopSlotAnimation() {
    claim_Sq.Stop();
    shine_Sq.Stop();
}

void DailyLoginRewards::AnimateTodaysSlot() {
    StopSlotAnimation();
    const Slot* slot = TodaysSlot();
    const bool canClaim = daily_rewards.claim == "Y";
    const bool canWatchAd = daily_rewards.show_ad == "Y";
    // currentDay may still point to an earlier day if nothing is open, so the slot alone isn't
    // enough to go by.
    if (!slot || (!canClaim && !canWatchAd)) return;
    Transform& shine = slot->shine_Rect->transform;
    shine_Sq = StartPulse(this, shine, 1, 0.9f);
    // Turns by 180 degrees in 3 seconds, so a full turn takes 6. Each repetition continues from
    // the angle reached, where a plain repeat would jump back.
    TweenRotationBy(shine, {0, 0, -180}, 3).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
    const Ref<SceneObject>& button = canClaim ? slot->claim_Btn : slot->recover_Btn;
    claim_Sq = StartPulse(this, button->transform, 0.97f, 1);
}

// ---- time until the next gift ----

void DailyLoginRewards::NextRewardTimer() {
    const std::string key = TimerKey(TimerEventType::DailyLoginRewardsNextRewardTimer);
    // The old countdown goes first, even if the new week has none, so two countdowns can't write
    // to the same text.
    EventTimer::instance->RemoveEvent(key);
    const int seconds = daily_rewards.next_reward;
    if (seconds <= 0) return;
    // Decided once from the starting time, so the format doesn't change on the way. A countdown
    // from 3700 seconds still uses the format with hours when 50 seconds are left.
    const bool hasHours = seconds >= 3600;
    const auto showSecondsLeft = [this, hasHours](int secondsLeft) { nextrewardTimer_Text->SetText("NEXT REWARD IN " + ClockText(secondsLeft, hasHours)); };
    const auto onTimeUp = [this] { OfferRefresh(); };
    EventTimer::instance->RegisterForTimer(key, seconds, showSecondsLeft, onTimeUp, this);
}

// Called when a new day has begun. Shows the refresh button, and hides the claim button of the old day.
void DailyLoginRewards::OfferRefresh() {
    // The old gift can't be claimed from here any more, so the player must be able to leave.
    CloseBtnStatus(true);
    refreshBtn_GO->SetActive(true);
    refreshBtn_Rect->transform.SetLocalEuler({});
    refresh_sq = StartPulse(this, refreshBtn_GO->transform, 1, 1.1f);
    StopSlotAnimation();
    const Slot* slot = TodaysSlot();
    if (!slot) return;
    slot->claim_Btn->SetActive(false);
    slot->recover_Btn->SetActive(false);
    slot->btnStatus_Text->object.SetActive(true);
    // Hides the shine by its scale, while its object stays active. StartPulse sets the scale again
    // when the slot is next animated.
    slot->shine_Rect->transform.SetLocalScale(0);
}

void DailyLoginRewards::OnClick_RefreshBtn() {
    AnimateRefreshIcon(*refreshBtn_Rect);
    UpdateRewardScreen();
}

// ---- claiming today's gift ----

void DailyLoginRewards::OnClick_ClaimBtnAction() { Claim(NetworkManager::NewRequestId()); }

void DailyLoginRewards::Claim(const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this, requestId] { Claim(requestId); };
    const auto giveUp = [this] {
        // Keeps the close button visible when the week is loaded again. Otherwise a player whose
        // claim keeps failing couldn't leave the screen. Show resets the flag.
        canLeaveUnclaimed = true;
        UpdateRewardScreen();
    };
    network.RegisterTimeOutErrorCallbacks(this, retry, giveUp);
    network.GetApiData(this, "claim_daily_rewards", {{"request_id", requestId}}, [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const bool isAccepted = reply->jObject["response_code"].ToInt() == 1;
        if (isAccepted) OnClaimed(reply->jObject);
        else ShowRefusalAndClose(reply->jObject);
    });
}

void DailyLoginRewards::OnClaimed(const Value& reply) {
    bluePrints.clear();
    ReadRecord(reply["bp"], bluePrints, "claim_daily_rewards: bp");
    // Hidden during the celebration. Each branch of VictoryParticleAnimation leads to showing it
    // again.
    CloseBtnStatus(false);
    if (const auto profile = GameDataManager::instance->profileDetails) profile->show_daily_reward = "N";
    FillBluePrintCards();
    MarkTodayAsClaimed();
    VictoryParticleAnimation(reply);
}

void DailyLoginRewards::FillBluePrintCards() {
    const auto& carPictures = GameManager::instance->bluePrintsCar_Sprite;
    // Limits the loop to the cards that exist. cardsTitle_Text is read with the same index, so it
    // needs as many entries as cards_Img.
    const size_t cardCount = std::min(bluePrints.size(), cards_Img.size());
    for (size_t card = 0; card < cardCount; ++card) {
        const int car = bluePrints[card]._index; // starts at 1
        // Car 3 uses picture 2. A number out of range leaves the card's picture unchanged, but its
        // title is still set.
        if (car >= 1 && car <= int(carPictures.size())) cards_Img[card]->SetSprite(carPictures[size_t(car) - 1].value);
        cardsTitle_Text[card]->SetText(bluePrints[card]._name);
    }
}

// Updates today's slot on the device, without requesting the week again.
void DailyLoginRewards::MarkTodayAsClaimed() {
    StopSlotAnimation();
    const Slot* slot = TodaysSlot();
    if (!slot) return;
    slot->claim_Btn->SetActive(false);
    slot->recover_Btn->SetActive(false);
    slot->btnStatus_Text->SetText("CLAIMED");
    slot->btnStatus_Text->object.SetActive(true);
    slot->border_Image->SetColour(yellowGoldColor);
    slot->blocker_Img->object.SetActive(true);
    slot->blocker_Img->SetAlpha(claimedDimming);
    slot->shine_Rect->object.SetActive(false);
    slot->claimStatus_Image->SetSprite(claimed_Sprite.value);
    constexpr float celebrationSeconds = 2;
    // The mark has scale 0 since FillSlot, so the new sprite stays unseen until the delay for the
    // celebration is over.
    TweenScale(slot->claimStatus_Image->transform, 1, 0.2f).DelayedBy(celebrationSeconds).Eased(Ease::OutBack);
}

// ---- celebration ----

void DailyLoginRewards::VictoryParticleAnimation(const Value& reply) {
    // The kind comes from the week loaded earlier, not from the reply to the claim.
    switch (CelebrationKind(daily_rewards.animation_id)) {
    case CelebrationKind::Coins: ShowCoins(reply); break;
    case CelebrationKind::Party: PlayEffect(2); break;
    case CelebrationKind::BluePrints: ShowBluePrints(); break;
    case CelebrationKind::Stars: PlayEffect(3); break;
    default: CloseBtnStatus(true); break; // the functions above show the close button themselves
    }
}

void DailyLoginRewards::ShowCoins(const Value& reply) {
    const CoinTypes kind = RewardCurrency(daily_rewards.r_type);
    const float reward(daily_rewards.r_value);
    // The balance doesn't depend on the animation: it is updated even if there is no slot for the
    // coins to fly from.
    AddRewardToBalance(reply, kind, reward);
    // Target 0 is for ZC, 1 for LI and 2 for any other currency.
    const size_t targetIndex = kind == CoinTypes::ZC ? 0 : kind == CoinTypes::LI ? 1 : 2;
    const Slot* slot = TodaysSlot();
    if (slot) ShowCoinsWon(reward, slot->border_Image->transform.Position(), target_position[targetIndex]->transform.Position(), kind);
    CloseBtnStatus(true);
}

void DailyLoginRewards::PlayEffect(int kind) {
    constexpr float maxSeconds = 6;
    celebration.Play(spinVictory_Par, object, kind);
    // A timer left from an earlier effect would end the new one too soon.
    celebrationTimeout.Stop();
    // The close button comes back with this call, after 6 seconds at the latest.
    celebrationTimeout = CallAfterRealTime(maxSeconds, WhileAlive(this, [this] { DestroyParticlesNow(); }));
}

void DailyLoginRewards::DestroyParticlesNow() {
    CloseBtnStatus(true);
    celebrationTimeout.Stop();
    celebration.End();
}

void DailyLoginRewards::ShowBluePrints() {
    bluePrintCardPanel_GO->SetActive(true);
    Sequence cards = TweenSequence(this);
    // Append opens the cards one after another, so five cards would take 1 second.
    for (const Ref<UiRect>& card : bluePrintCard_Rect) cards.Append(TweenScale(card->transform, 1, 0.2f).Eased(Ease::OutBack));
    cards.Then([this] { CloseBtnStatus(true); });
}

void DailyLoginRewards::OnClick_CardAction() {
    ++cardscollect_Count;
    // Counts presses since Show. The continue button becomes usable when there are as many as
    // there are cards.
    const bool areAllPressed = cardscollect_Count >= int(bluePrintCard_Rect.size());
    bluePrintCardContinue_Btn->SetInteractable(areAllPressed);
}

void DailyLoginRewards::OnClick_BulePrintCardContinueBtnAction() {
    Sequence cards = TweenSequence(this);
    // Insert at time 0 closes the cards together in 0.2 seconds. The panel must stay active until
    // then, or the animation wouldn't be seen.
    for (const Ref<UiRect>& card : bluePrintCard_Rect) cards.Insert(0, TweenScale(card->transform, 0, 0.2f));
    cards.Then([this] { bluePrintCardPanel_GO->SetActive(false); });
}

// ---- catching up a missed day ----

void DailyLoginRewards::OnClickAdsBtnAction() {
    AdsManager::instance->ShowRewardedAd(this, [this](bool isRewarded) {
        if (isRewarded) {
            // The id is created after the advertisement has been watched to its reward, and the
            // retries in CatchUpMissedDay keep it.
            CatchUpMissedDay(NetworkManager::NewRequestId());
            return;
        }
        const Action close = [] { ScreensManager::instance->ShowPreviousScreen(); };
        PopupManager::instance->ShowPopup(this, "No Ads available", "INFO", "OK", {}, false, close);
    });
}

void DailyLoginRewards::CatchUpMissedDay(const std::string& requestId) {
    // The overlay stays until the week has arrived. Otherwise, the player could watch a second advertisement for nothing.
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this, requestId] { CatchUpMissedDay(requestId); };
    // Without an answer it is unknown whether the day was granted, so the week is loaded again to
    // find out.
    const auto reload = [this] { UpdateRewardScreen(); };
    network.RegisterTimeOutErrorCallbacks(this, retry, reload);

    const FormFields fields{{"source", "daily_login_reward"}, {"reward", "retain_day"}, {"request_id", requestId}};
    network.GetApiData(this, "ad_rewards", fields, [this](const ResponseData* reply) {
        // Called for a refusal too. It shows the loading overlay again, and its own reply hides
        // it.
        UpdateRewardScreen();
        const bool isGranted = reply->jObject["response_code"].ToInt() == 1;
        if (!isGranted) PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "Info", "OK");
    });
}

void DailyLoginRewards::Slot::Describe(Fields& fields) {
    fields("rewardsValue_Text", rewardsValue_Text)("btnStatus_Text", btnStatus_Text)("rewardItem_GO", rewardItem_GO)("border_Image", border_Image);
    fields("rewardIcon_Image", rewardIcon_Image)("claimStatus_Image", claimStatus_Image)("claim_Btn", claim_Btn)("recover_Btn", recover_Btn);
    fields("shine_Rect", shine_Rect)("blocker_Img", blocker_Img)("lockImg_GO", lockImg_GO);
}

void DailyLoginRewards::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("slots", slots)("content_GO", content_GO)("closeBtn_GO", closeBtn_GO)("dayCount_Text", dayCount_Text);
    fields("nextrewardTimer_Text", nextrewardTimer_Text)("refreshBtn_GO", refreshBtn_GO)("refreshBtn_Rect", refreshBtn_Rect);
    fields("claimed_Sprite", claimed_Sprite)("unClaimed_Sprite", unClaimed_Sprite)("empty_Sprite", empty_Sprite);
    fields("interactableColor", interactableColor)("yellowGoldColor", yellowGoldColor)("bluePrintCardPanel_GO", bluePrintCardPanel_GO);
    fields("bluePrintCard_Rect", bluePrintCard_Rect)("cards_Img", cards_Img)("cardsTitle_Text", cardsTitle_Text);
    fields("bluePrintCardContinue_Btn", bluePrintCardContinue_Btn)("spinVictory_Par", spinVictory_Par)("target_position", target_position);
    // The button handlers are registered here by name, and no other function of this class calls
    // them. CloseBtnStatus is registered as well, although the class also calls it directly.
    fields.Operation("OnClick_ClaimBtnAction", &DailyLoginRewards::OnClick_ClaimBtnAction, this);
    fields.Operation("OnClickAdsBtnAction", &DailyLoginRewards::OnClickAdsBtnAction, this);
    fields.Operation("OnClick_RefreshBtn", &DailyLoginRewards::OnClick_RefreshBtn, this);
    fields.Operation("OnClick_CardAction", &DailyLoginRewards::OnClick_CardAction, this);
    fields.Operation("OnClick_BulePrintCardContinueBtnAction", &DailyLoginRewards::OnClick_BulePrintCardContinueBtnAction, this);
    fields.Operation("CloseBtnStatus", &DailyLoginRewards::CloseBtnStatus, this);
}

} // namespace zento

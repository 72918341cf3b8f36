/*
 * Shows a week of login rewards, lets the player claim today's, or keep a missed day by watching
 * an advertisement. UpdateRewardScreen asks for the week and OnRewards stores it in daily_rewards
 * and currentDay, which the later steps read. A claim goes through Claim, OnClaimed and
 * MarkClaimed to a celebration chosen by animation_id. The close button is withheld while a gift
 * waits and comes back when the celebration is over. When the countdown to the next reward ends,
 * the player is offered a refresh, which asks for the week again.
 */
#include "game/economy/DailyLoginRewards.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/economy/CoinAnimationb.h"
#include "game/economy/ResetTimes.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<DailyLoginRewards> dailyLoginRewards("DailyLoginRewards");

static constexpr float dimmed = 0.9f, dimmedAhead = 0.7f; // of days that are over, and of those to come

// ---- coming and going ----

void DailyLoginRewards::Show() {
    // An empty week keeps the content hidden until the new reply is there, even if the screen was
    // shown before with other data.
    daily_rewards = {};
    hasSlidIn = false;
    ShowContent(); // nothing yet
    // Set before the base class starts to show the screen, since that is what calls it at the end
    // of the animation.
    _showAnimComplete = [this] {
        hasSlidIn = true;
        ShowContent();
    };
    Screen_Base_Anim::Show();
    mayLeave = false;
    cardscollect_Count = 0;
    bluePrintCardContinue_Btn->SetInteractable(false);
    for (const Ref<UiRect>& card : bluePrintCard_Rect) card->transform.SetLocalScale(0);
    // Each item stays hidden until ShowPicture has loaded its picture.
    for (const Slot& slot : slots) slot.rewardItem_GO->SetActive(false);
    UpdateRewardScreen();
}

// The slide and the reply may end in either order. Both call this, and only the later one finds
// both conditions true.
void DailyLoginRewards::ShowContent() { content_GO->SetActive(hasSlidIn && !daily_rewards.data.empty()); }

void DailyLoginRewards::DeviceBack() {
    // The back key does only what the close button could do: nothing while that is hidden, and
    // nothing while the blueprints lie over the week.
    if (!closeBtn_GO->IsActiveSelf() || bluePrintCardPanel_GO->IsActiveSelf()) return;
    Screen_Base_Anim::DeviceBack();
}

void DailyLoginRewards::Hide(Action OnAnimComplete) {
    // The timer's callbacks write to this screen, so they must not go on when it is hidden.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyLoginRewardsNextRewardTimer));
    StopPulses();
    refresh_sq.Stop();
    content_GO->SetActive(false);
    bluePrintCardPanel_GO->SetActive(false);
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    // Ends an effect before its time is up, and stops the timer that would have ended it.
    DestroyParticlesNow();
}

void DailyLoginRewards::Destroyed() {
    // Needed here as well, for a screen that is destroyed without being hidden first. The timer
    // itself may be gone by then.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyLoginRewardsNextRewardTimer));
    Screen_Base_Anim::Destroyed();
}

void DailyLoginRewards::CloseBtnStatus(bool isShown) { closeBtn_GO->SetActive(isShown); }

// Null when the day has no slot, so callers check it. A negative day becomes a huge number in the
// cast and gives null too.
DailyLoginRewards::Slot* DailyLoginRewards::Today() { return size_t(currentDay) < slots.size() ? &slots[size_t(currentDay)] : nullptr; }

// ---- the week ----

void DailyLoginRewards::Refuse(const Value& reply) {
    PopupManager::instance->ShowPopup(this, reply["msg"].ToText(), "INFO", "OK", {}, false, [] { ScreensManager::instance->ShowPreviousScreen(); });
}

// Used for the first showing, for a refresh, and after a claim or a kept day whose outcome is to
// be read from the server.
void DailyLoginRewards::UpdateRewardScreen() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { UpdateRewardScreen(); },
        [this] {
            ScreensManager::instance->HideLoading();
            // Must come before DeviceBack, which returns at once while the close button is hidden.
            CloseBtnStatus(true);
            DeviceBack();
        });
    const auto onReply = [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        // A reply may come when the screen is no longer shown; then the week is not drawn and no
        // timer is started.
        if (reply->jObject["response_code"].ToInt() != 1) Refuse(reply->jObject);
        else if (object.IsActive()) OnRewards(reply->jObject);
    };
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_dailyrewards", {}, onReply));
    StopRefreshIcon(*refreshBtn_Rect);
    refreshBtn_GO->SetActive(false);
    refresh_sq.Stop();
}

void DailyLoginRewards::OnRewards(const Value& reply) {
    // Cleared first, so that nothing of the earlier week is left where the reply has no value.
    daily_rewards = {};
    ReadRecord(reply["daily_rewards"], daily_rewards, "get_dailyrewards: daily_rewards");
    const bool canClaim = daily_rewards.claim == "Y", canWatch = daily_rewards.show_ad == "Y";
    if (const auto profile = GameDataManager::instance->profileDetails; profile && !canClaim && !canWatch) profile->show_daily_reward = "N";
    dayCount_Text->SetText(daily_rewards.c_day);
    // Hidden only while a gift can be claimed, no advertisement is offered and no claim was given
    // up. With claim "Y", show_ad "N" and mayLeave false the player has to claim first.
    CloseBtnStatus(!canClaim || canWatch || mayLeave);
    const std::string pictures = reply["img_url"].ToText();
    for (size_t day = 0; day < slots.size(); ++day) {
        // With five days in the reply, the slots from index 5 on are hidden.
        const bool isGiven = day < daily_rewards.data.size();
        slots[day].border_Image->object.SetActive(isGiven);
        if (!isGiven) continue;
        const DailyRewardsData& data = daily_rewards.data[day];
        const bool isToday = data.r_status == 2 && (canClaim || canWatch);
        if (isToday) currentDay = int(day);
        ShowDay(slots[day], data, isToday);
        ShowPicture(slots[day], pictures + data.img);
    }
    // After the loop, because it needs currentDay, and because ShowDay stops the tweens of the
    // shine that this starts.
    PulseToday();
    NextRewardTimer();
    ShowContent();
}

void DailyLoginRewards::ShowDay(const Slot& slot, const DailyRewardsData& day, bool isToday) {
    // Status 1 is over, 3 is still to come, and 2 is the current day, which OnRewards has turned
    // into isToday.
    constexpr int done = 1, locked = 3;
    const bool isLocked = day.r_status == locked;
    slot.rewardsValue_Text->SetText(day.reward);
    slot.btnStatus_Text->SetText(day.btn);
    // Today one of the two buttons below takes the place of this text.
    slot.btnStatus_Text->object.SetActive(!isToday);
    slot.claimStatus_Image->SetSprite((day.c_status == 0 ? claimed_Sprite : day.c_status == 1 ? unClaimed_Sprite : empty_Sprite).value);
    // Size 0 today, so that MarkClaimed can let the mark grow once the gift is claimed.
    slot.claimStatus_Image->transform.SetLocalScale(isToday ? 0.0f : 1.0f);
    slot.border_Image->SetColour(day.r_status == done || isLocked ? interactableColor : yellowGoldColor);
    slot.blocker_Img->object.SetActive(!isToday);
    slot.blocker_Img->SetAlpha(isLocked ? dimmedAhead : dimmed);
    slot.lockImg_GO->SetActive(isLocked);
    // At most one of the two is shown: with show_ad "Y" the day has to be recovered, otherwise it
    // can be claimed.
    slot.claim_Btn->SetActive(isToday && daily_rewards.show_ad != "Y");
    slot.recover_Btn->SetActive(isToday && daily_rewards.show_ad == "Y");
    // The endless turning from an earlier PulseToday is not part of shine_Sq, so StopPulses
    // doesn't end it.
    Tweens::StopTweensOf(slot.shine_Rect->transform);
    slot.shine_Rect->object.SetActive(isToday);
    slot.shine_Rect->transform.SetLocalEuler({});
}

void DailyLoginRewards::ShowPicture(const Slot& slot, const std::string& url) {
    // The two references are copied into the callback, so it doesn't depend on the slot that was
    // passed. If loading fails, the item stays as it was.
    NetworkManager::instance->GetTexture(this, url, [picture = slot.rewardIcon_Image, item = slot.rewardItem_GO](bool isSuccess, SpriteAsset loaded) {
        if (!isSuccess) return;
        picture->SetSprite(loaded);
        item->SetActive(true);
    });
}

// Between two sizes, without end.
static Sequence Pulse(const Object* owner, Transform& target, float from, float to) {
    constexpr float half = 0.5f;
    target.SetLocalScale(from);
    Sequence pulse = TweenSequence(owner);
    // One beat takes 0.5 + 0.5 = 1 second and ends at the size where the next begins, so the
    // repeat doesn't jump.
    pulse.Append(TweenScale(target, to, half)).Append(TweenScale(target, from, half)).Repeat(endless);
    return pulse;
}

void DailyLoginRewards::StopPulses() {
    claim_Sq.Stop();
    shine_Sq.Stop();
}

void DailyLoginRewards::PulseToday() {
    StopPulses();
    const Slot* today = Today();
    // currentDay may still name a slot when there is nothing to claim or to watch; that one must
    // stay still.
    if (!today || (daily_rewards.claim != "Y" && daily_rewards.show_ad != "Y")) return;
    Transform& shine = today->shine_Rect->transform;
    shine_Sq = Pulse(this, shine, 1, 0.9f);
    TweenRotationBy(shine, {0, 0, -180}, 3).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
    claim_Sq = Pulse(this, (daily_rewards.claim == "Y" ? today->claim_Btn : today->recover_Btn)->transform, 0.97f, 1);
}

// ---- until the next day ----

void DailyLoginRewards::NextRewardTimer() {
    const std::string key = TimerKey(TimerEventType::DailyLoginRewardsNextRewardTimer);
    // A refresh registers under the same key again, so the earlier countdown goes first. When the
    // reply gives no time, none is started.
    EventTimer::instance->RemoveEvent(key);
    const int seconds = daily_rewards.next_reward;
    if (seconds <= 0) return;
    // Whether hours are shown is settled by the whole length. From 4000 seconds they stay even
    // below 3600, so the format doesn't change on the way; from 3000 they never appear.
    const auto show = [this, hasHours = seconds >= 3600](int left) { nextrewardTimer_Text->SetText("NEXT REWARD IN " + ClockText(left, hasHours)); };
    EventTimer::instance->RegisterForTimer(
        key, seconds, show, [this] { OnNextReward(); }, this);
}

// The week on the screen is out of date now. It isn't loaded by itself: the buttons for the old
// day go away and the refresh button pulses until it is pressed.
void DailyLoginRewards::OnNextReward() {
    CloseBtnStatus(true);
    refreshBtn_GO->SetActive(true);
    refreshBtn_Rect->transform.SetLocalEuler({});
    refresh_sq = Pulse(this, refreshBtn_GO->transform, 1, 1.1f);
    StopPulses();
    const Slot* today = Today();
    if (!today) return;
    today->claim_Btn->SetActive(false);
    today->recover_Btn->SetActive(false);
    today->btnStatus_Text->object.SetActive(true);
    // Only the size is taken to 0; the pulse that PulseToday starts sets it to 1 again.
    today->shine_Rect->transform.SetLocalScale(0);
}

void DailyLoginRewards::OnClick_RefreshBtn() {
    TurnRefreshIcon(*refreshBtn_Rect);
    UpdateRewardScreen();
}

// ---- the gift ----

void DailyLoginRewards::OnClick_ClaimBtnAction() { Claim(NetworkManager::NewRequestId()); }

// The id is made once for each press and handed on when the request is repeated. A claim whose
// reply was lost is thus sent again as the same claim, not as a second one.
void DailyLoginRewards::Claim(const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, requestId] { Claim(requestId); },
        [this] {
            // The reply may still say that the gift waits, which would hide the close button; this
            // keeps it for a player who gave up.
            mayLeave = true;
            UpdateRewardScreen();
        });
    network.GetApiData(this, "claim_daily_rewards", {{"request_id", requestId}}, [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (reply->jObject["response_code"].ToInt() == 1) OnClaimed(reply->jObject);
        else Refuse(reply->jObject);
    });
}

void DailyLoginRewards::OnClaimed(const Value& reply) {
    // Emptied first, so that a gift without blueprints doesn't keep those of an earlier one.
    bp.clear();
    ReadRecord(reply["bp"], bp, "claim_daily_rewards: bp");
    // The celebration gives the button back, each kind in its own time.
    CloseBtnStatus(false);
    if (const auto profile = GameDataManager::instance->profileDetails) profile->show_daily_reward = "N";
    const auto& pictures = GameManager::instance->bluePrintsCar_Sprite;
    // Five blueprints on three cards fill three; with fewer, the other cards stay as they are.
    // Titles are taken by the same index, so there must be one for each picture.
    for (size_t card = 0; card < std::min(bp.size(), cards_Img.size()); ++card) {
        const int car = bp[card]._index;
        // Cars count from 1: car 1 takes pictures[0], and 0 or a number past the end leaves the
        // card's picture alone.
        if (car >= 1 && car <= int(pictures.size())) cards_Img[card]->SetSprite(pictures[size_t(car) - 1].value);
        cardsTitle_Text[card]->SetText(bp[card]._name);
    }
    MarkClaimed();
    VictoryParticleAnimation(reply);
}

// Changes today's slot on the spot, without asking for the week again, so it must look as ShowDay
// would draw a claimed day.
void DailyLoginRewards::MarkClaimed() {
    StopPulses();
    const Slot* today = Today();
    if (!today) return;
    today->claim_Btn->SetActive(false);
    today->recover_Btn->SetActive(false);
    today->btnStatus_Text->SetText("CLAIMED");
    today->btnStatus_Text->object.SetActive(true);
    today->border_Image->SetColour(yellowGoldColor);
    today->blocker_Img->object.SetActive(true);
    today->blocker_Img->SetAlpha(dimmed);
    today->shine_Rect->object.SetActive(false);
    today->claimStatus_Image->SetSprite(claimed_Sprite.value);
    constexpr float afterCelebration = 2;
    // Grows from the size 0 that ShowDay gave it, 2 seconds later, when most of the celebration
    // has been seen.
    TweenScale(today->claimStatus_Image->transform, 1, 0.2f).DelayedBy(afterCelebration).Eased(Ease::OutBack);
}

void DailyLoginRewards::VictoryParticleAnimation(const Value& reply) {
    switch (Celebrated(daily_rewards.animation_id)) {
    case Celebrated::Coins: return ShowCoins(reply);
    case Celebrated::Burst: return PlayEffect(2);
    case Celebrated::BluePrints: return ShowBluePrints();
    case Celebrated::Stars: return PlayEffect(3);
    }
    // An animation_id without a case ends here, so the player can still close the screen.
    CloseBtnStatus(true);
}

void DailyLoginRewards::ShowCoins(const Value& reply) {
    const int given = daily_rewards.r_type;
    // 1 gives ZC and 3 gives LI; everything else, such as 2 or 7, gives QP.
    const CoinTypes kind = given == int(CoinTypes::ZC) || given == int(CoinTypes::LI) ? CoinTypes(given) : CoinTypes::QP;
    // target_position has its own order, ZC, LI, QP, which isn't that of the currency numbers 1,
    // 3, 2.
    const size_t target = kind == CoinTypes::ZC ? 0 : kind == CoinTypes::LI ? 1 : 2;
    const float won(daily_rewards.r_value);
    // Must come first: ShowCoinsWon expects a balance that holds what was won already.
    AddCoinsWon(reply, kind, won);
    if (const Slot* today = Today()) ShowCoinsWon(won, today->border_Image->transform.Position(), target_position[target]->transform.Position(), kind);
    CloseBtnStatus(true);
}

void DailyLoginRewards::PlayEffect(int kind) {
    constexpr float longest = 6; // seconds
    celebration.Play(spinVictory_Par, object, kind);
    // The timer of an earlier effect would otherwise cut this one short.
    ending.Stop();
    // Counted in real time, and dropped if the screen is destroyed within these 6 seconds.
    ending = CallAfterRealTime(longest, WhileAlive(this, [this] { DestroyParticlesNow(); }));
}

// Called by the timer and by Hide, so it may find no effect playing.
void DailyLoginRewards::DestroyParticlesNow() {
    CloseBtnStatus(true);
    ending.Stop();
    celebration.End();
}

void DailyLoginRewards::ShowBluePrints() {
    bluePrintCardPanel_GO->SetActive(true);
    Sequence cards = TweenSequence(this);
    // One card after the other: three take 3 x 0.2 = 0.6 seconds, and only then does the close
    // button come back.
    for (const Ref<UiRect>& card : bluePrintCard_Rect) cards.Append(TweenScale(card->transform, 1, 0.2f).Eased(Ease::OutBack));
    cards.Then([this] { CloseBtnStatus(true); });
}

// With three cards the third call enables the button. Show sets the count back to 0.
void DailyLoginRewards::OnClick_CardAction() { bluePrintCardContinue_Btn->SetInteractable(++cardscollect_Count >= int(bluePrintCard_Rect.size())); }

void DailyLoginRewards::OnClick_BulePrintCardContinueBtnAction() {
    Sequence cards = TweenSequence(this);
    // All are inserted at time 0, so they shrink together within 0.2 seconds, and the panel goes
    // when they are gone.
    for (const Ref<UiRect>& card : bluePrintCard_Rect) cards.Insert(0, TweenScale(card->transform, 0, 0.2f));
    cards.Then([this] { bluePrintCardPanel_GO->SetActive(false); });
}

// ---- a day that was missed ----

void DailyLoginRewards::OnClickAdsBtnAction() {
    AdsManager::instance->ShowRewardedAd(this, [this](bool isRewarded) {
        // A new id for each advertisement that was watched; KeepDay repeats a failed request under
        // the same one.
        if (isRewarded) return KeepDay(NetworkManager::NewRequestId());
        PopupManager::instance->ShowPopup(this, "No Ads available", "INFO", "OK", {}, false, [] { ScreensManager::instance->ShowPreviousScreen(); });
    });
}

void DailyLoginRewards::KeepDay(const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true); // until the week is there again: another advertisement would bring nothing
    NetworkManager& network = *NetworkManager::instance;
    // Giving up loads the week again, which shows whether the day was kept after all.
    network.RegisterTimeOutErrorCallbacks(
        this, [this, requestId] { KeepDay(requestId); }, [this] { UpdateRewardScreen(); });
    network.GetApiData(this, "ad_rewards", {{"source", "daily_login_reward"}, {"reward", "retain_day"}, {"request_id", requestId}},
                       [this](const ResponseData* reply) {
                           // Comes first and for a refusal too: its own reply is what hides the
                           // loading sign that KeepDay has put up.
                           UpdateRewardScreen();
                           if (reply->jObject["response_code"].ToInt() != 1) PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "Info", "OK");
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
    fields.Operation("OnClick_ClaimBtnAction", &DailyLoginRewards::OnClick_ClaimBtnAction, this);
    fields.Operation("OnClickAdsBtnAction", &DailyLoginRewards::OnClickAdsBtnAction, this);
    fields.Operation("OnClick_RefreshBtn", &DailyLoginRewards::OnClick_RefreshBtn, this);
    fields.Operation("OnClick_CardAction", &DailyLoginRewards::OnClick_CardAction, this);
    fields.Operation("OnClick_BulePrintCardContinueBtnAction", &DailyLoginRewards::OnClick_BulePrintCardContinueBtnAction, this);
    // Bound by name like the click handlers, so it can also be called from outside this code with
    // its bool.
    fields.Operation("CloseBtnStatus", &DailyLoginRewards::CloseBtnStatus, this);
}

} // namespace zento

/*
 * Drives the main menu's offers, its delayed reward screens and its looping animations. ShowOffers
 * brings in the offer panel and decides which offers are visible, while the reward methods start
 * routines that wait for an idle menu before they open a screen. The small tween helpers are the
 * building blocks of five sequences, which CreateAnimations builds and stores as members. It must
 * therefore run before ShowOffers or RestartAnimations restarts them.
 */
#include "engine/data/Preferences.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"
#include "game/shop/AdsManager.h"
#include "game/shop/FreeCoins.h"

#include <ctime>

// The offers and rewards of the main menu, and its endless animations.
namespace zento {

// ---- offers ----

void MainScreen::SlideOffers(float x) {
    constexpr float slideSeconds = 0.2f;
    if (premiumPassContent_Rect) TweenAnchoredPosition(*premiumPassContent_Rect, Axis::X, x, slideSeconds).InRealTime();
}

// The premium pass pulse is restarted here and not in RestartAnimations, so it runs only while the
// pass is on offer. The free coins need a GameManager, its showFreeCoins flag and a product id; if
// one of them is missing, the offer stays hidden.
void MainScreen::ShowOffers() {
    constexpr float visibleX = 230;
    SetActive(premiumPassContent_Rect, true);
    SlideOffers(visibleX);
    SetText(freeCoinReward_Text, free_coin.value);
    SetActive(premiumPass_Obj, showPremiumPass);
    if (showPremiumPass) pp_Sq.Restart();
    const bool hasFreeCoins = GameManager::instance && GameManager::instance->showFreeCoins && !free_coin.product_id.empty();
    SetActive(freeCoins_Obj, hasFreeCoins);
}

void MainScreen::OnClick_ShowRewardedAdsZc() {
    // The offer is hidden through this callback and not right here, so it stays visible until
    // ShowFreeCoinsAd calls it.
    const auto hideOffer = [this] { SetActive(freeCoins_Obj, false); };
    ShowFreeCoinsAd(*this, currentUTTxt, hideOffer);
}

void MainScreen::CoinAnimation() {
    PlaySfx(SoundType::CoinClaim);
    const auto profile = GameDataManager::instance->profileDetails;
    // The check for an empty list must come before front() below. The sound has already been
    // played by then, even if there is nothing to animate.
    if (!profile || coinStars.empty() || !currentUTTxt) return;
    constexpr float wonCoins = 2000;
    const float balance = profile->ut_balance;
    const Vector3 coinsStart = coinStars.front()->transform.Position();
    const Vector3 coinsEnd = currentUTTxt->transform.Position();
    // The start and end balance, both positions and the coin type travel as one message, sent
    // before the screen opens. With a balance of 500 the values are 500 and 2500.
    ScreensManager::instance->SendMessageToScreen(ScreenName::CoinAnimationScreen, {balance, balance + wonCoins, coinsStart, coinsEnd, int(CoinTypes::ZC)});
    OpenIfAvailable(ScreenName::CoinAnimationScreen);
}

// ---- rewards ----

// Runs the action as soon as the main menu has been idle for this many seconds. A player who has just returned to the menu may be about to open
// another screen.
static Routine RunWhenMenuStaysIdle(float seconds, Action action) {
    // The menu is tested before the wait and again after it. If it is busy at the second test, the
    // loop waits for the next idle moment and then for the full time again, so the action never
    // runs straight after a busy spell.
    do {
        co_await Until(IsMainMenuIdle);
        co_await RealSeconds(seconds);
    } while (!IsMainMenuIdle());
    action();
}

// Compares the player's pass with the one seen at the previous call. The first call only records
// the status, because there is nothing to compare it with. If player 7 had no pass and now has
// one, the reward screen is scheduled; if player 8 signs in with a pass after player 7, it is not.
void MainScreen::CelebrateNewPremiumPass() {
    const GameDataManager* data = GameDataManager::instance;
    if (!data || !data->profileDetails) return;
    const std::optional<PremiumStatus> previousStatus = lastPremiumStatus;
    const PremiumStatus status{data->profileDetails->user_id, data->playerData->isPremiumUser};
    // Stored before the early return below, so that each call compares with the latest status and
    // one new pass is celebrated once.
    lastPremiumStatus = status;

    const bool isSamePlayer = previousStatus && previousStatus->userId == status.userId;
    const bool hasNewPass = isSamePlayer && status.hasPass && !previousStatus->hasPass;
    if (!hasNewPass) return;
    constexpr float idleSeconds = 0.5f;
    RunRoutine(RunWhenMenuStaysIdle(idleSeconds, WhileAlive(this, [this] { ShowPremiumPassRewardScreen(); })));
}

static bool HasDailyReward() {
    const GameDataManager* data = GameDataManager::instance;
    return data && data->profileDetails && data->profileDetails->show_daily_reward == "Y";
}

static void ShowDailyRewardOncePerDay() {
    if (!HasDailyReward()) return; // the player may have collected the reward in the meantime
    constexpr int secondsPerDay = 86400;
    // Whole days since the epoch, so the day changes at midnight UTC and not at local midnight.
    // For example, 172799 seconds give day 1 and 172800 give day 2.
    const int today = int(std::time(nullptr) / secondsPerDay);
    // The user id is part of the key, so that several players on one device each get their own
    // daily offer.
    const std::string lastDayKey = "DailyRewardOffered" + std::to_string(GameDataManager::instance->profileDetails->user_id);
    if (Preferences::GetInt(lastDayKey) == today) return;
    Preferences::SetInt(lastDayKey, today);
    ScreensManager::instance->ShowScreen(ScreenName::DailyLoginRewards);
}

void MainScreen::OfferDailyReward() {
    // Tested here so that no routine is started in vain. ShowDailyRewardOncePerDay tests the
    // reward again, because the wait may be long.
    if (!HasDailyReward() || !ScreensManager::instance->CanOpen(ScreenName::DailyLoginRewards)) return;
    constexpr float idleSeconds = 1;
    RunRoutine(RunWhenMenuStaysIdle(idleSeconds, WhileAlive(this, ShowDailyRewardOncePerDay)));
}

// ---- endless animations ----

// These tweens start from a given value. TweenAlpha and the like start from the current one.
static Tween FadeBetween(Picture& picture, float from, float to, float seconds) {
    // The picture is captured by reference, so it has to outlive the tween. The same holds for the
    // targets of the other helpers.
    const auto setAlpha = [&picture](float alpha) { picture.SetAlpha(alpha); };
    return TweenBetween(from, to, seconds, setAlpha, &picture);
}
static Tween FillBetween(Picture& picture, float from, float to, float seconds) {
    const auto setFillAmount = [&picture](float amount) { picture.SetFillAmount(amount); };
    return TweenBetween(from, to, seconds, setFillAmount, &picture).Eased(Ease::Linear);
}
static Tween MoveBetween(UiRect& rect, Vector2 from, Vector2 to, float seconds) {
    const auto setPosition = [&rect](Vector2 position) { rect.SetAnchoredPosition(position); };
    return TweenBetween(from, to, seconds, setPosition, &rect).Eased(Ease::Linear);
}
static Tween ScaleBetween(UiRect& rect, float from, float to, float seconds) {
    const auto setScale = [&rect](float scale) { rect.transform.SetLocalScale(scale); };
    return TweenBetween(from, to, seconds, setScale, &rect);
}
static Tween RotateBetween(UiRect& rect, float fromDegrees, float toDegrees, float seconds) {
    const auto setRotation = [&rect](float degrees) { rect.transform.SetLocalEuler({0, 0, degrees}); };
    return TweenBetween(fromDegrees, toDegrees, seconds, setRotation, &rect);
}

void MainScreen::CreateAnimations() {
    coinShine = CreateCoinShine();
    liShine_Sq = CreateLiGlow();
    pp_Sq = CreatePremiumPassPulse();
    freeCoinShine_Sq = CreateFreeCoinShine();
    swipe_Sq = CreateTournamentShine();
    // The loop takes pointers because the settings must reach the members themselves and not
    // copies of them.
    for (Sequence* animation : {&coinShine, &liShine_Sq, &pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) animation->Repeat(endless).InRealTime();
    for (Sequence* animation : {&pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) animation->Pause(); // these animations start when the menu is shown
}

void MainScreen::RestartAnimations() {
    for (Sequence* animation : {&coinShine, &liShine_Sq, &freeCoinShine_Sq, &swipe_Sq}) animation->Restart();
}

Sequence MainScreen::CreateCoinShine() {
    Sequence shine = TweenSequence(this);
    constexpr float growSeconds = 0.5f, shrinkSeconds = 0.5f;
    constexpr float largestScale = 1.5f;
    // Every star is inserted at the same times, so they all twinkle together: each grows to 1.5
    // while turning to 90 degrees, then shrinks to 0 while turning on to 180.
    for (const Ref<UiRect>& star : coinStars) {
        star->transform.SetLocalScale(0);
        shine.Insert(0, ScaleBetween(*star, 0, largestScale, growSeconds));
        shine.Insert(0, RotateBetween(*star, 0, 90, growSeconds));
        shine.Insert(growSeconds, ScaleBetween(*star, largestScale, 0, shrinkSeconds));
        shine.Insert(growSeconds, RotateBetween(*star, 90, 180, shrinkSeconds));
    }
    shine.DelayedBy(3);
    return shine;
}

Sequence MainScreen::CreateLiGlow() {
    Sequence shine = TweenSequence(this);
    if (liGlow_Img) {
        Picture& glow = *liGlow_Img;
        // The previous round ended with the glow faded to 0. Without this reset the fill would be
        // invisible from the second round on.
        shine.Call([&glow] { glow.SetAlpha(1); });
        shine.Append(FillBetween(glow, 0, 1, 0.3f));
        shine.Append(FadeBetween(glow, 1, 0, 1));
    }
    shine.DelayedBy(2);
    return shine;
}

Sequence MainScreen::CreatePremiumPassPulse() {
    Sequence pulse = TweenSequence(this);
    if (premiumPass_Rect) {
        constexpr float largestScale = 1.08f;
        constexpr float growSeconds = 0.5f, shrinkSeconds = 0.5f;
        // Each beat takes one second and ends at scale 1, so the second beat and the next round
        // begin without a jump.
        for (int beat = 0; beat < 2; ++beat) {
            pulse.Append(ScaleBetween(*premiumPass_Rect, 1, largestScale, growSeconds));
            pulse.Append(ScaleBetween(*premiumPass_Rect, largestScale, 1, shrinkSeconds));
        }
    }
    pulse.DelayedBy(3);
    return pulse;
}

Sequence MainScreen::CreateFreeCoinShine() {
    Sequence shine = TweenSequence(this);
    constexpr Vector2 end{65, 72};
    // The start position is read once, while the sequence is built, so each round begins at the
    // place from the layout and not where the last one ended.
    if (freeCoinShine_Rect) shine.Append(MoveBetween(*freeCoinShine_Rect, freeCoinShine_Rect->AnchoredPosition(), end, 1));
    shine.DelayedBy(1);
    return shine;
}

// The shine crosses the banner once every few seconds. A flash follows when the shine has almost passed.
Sequence MainScreen::CreateTournamentShine() {
    Sequence shine = TweenSequence(this);
    // The flash is timed against the shine, so both pictures are needed. Otherwise the sequence
    // stays empty.
    if (!swipeShine_Img || !swipeFlash_Img) return shine;
    constexpr Vector2 start{-290, -320}, end{290, 320};
    constexpr float brightest = 0.6f; // alpha
    swipeShine_Img->SetAlpha(0);
    swipeFlash_Img->SetAlpha(0);
    shine.Insert(5, MoveBetween(swipeShine_Img->GetUiRect(), start, end, 1));
    shine.Insert(5, FadeBetween(*swipeShine_Img, 0, brightest, 0.5f));
    shine.Insert(5.5f, FadeBetween(*swipeShine_Img, brightest, 0, 0.5f));
    // At 5.85 seconds the shine has covered 85 percent of its way, which puts it at about (203,
    // 224), and it is fading out.
    shine.Insert(5.85f, FadeBetween(*swipeFlash_Img, 0, brightest, 0.5f));
    shine.Insert(6.2f, FadeBetween(*swipeFlash_Img, brightest, 0, 0.3f));
    return shine;
}

} // namespace zento

#include "engine/data/Preferences.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/economy/FreeCoins.h"
#include "game/menus/MainScreen.h"

#include <ctime>

// What the main menu offers, and all that glitters there.
namespace zento {

// ---- offers ----

void MainScreen::SlideOffers(float x) {
    constexpr float seconds = 0.2f;
    if (premiumPassContent_Rect) TweenAnchoredPosition(*premiumPassContent_Rect, Axis::X, x, seconds).InRealTime();
}

void MainScreen::ShowOffers() {
    constexpr float inside = 230;
    SetActive(premiumPassContent_Rect, true);
    SlideOffers(inside);
    SetText(freeCoinReward_Text, free_coin.value);
    SetActive(premiumPass_Obj, showPremiumPass);
    if (showPremiumPass) pp_Sq.Restart();
    SetActive(freeCoins_Obj, GameManager::instance && GameManager::instance->showFreeCoins && !free_coin.product_id.empty());
}

void MainScreen::OnClick_ShowRewardedAdsZc() {
    ShowFreeCoinsAd(*this, currentUTTxt, [this] { SetActive(freeCoins_Obj, false); });
}

void MainScreen::CoinAnimation() {
    PlaySfx(SoundType::CoinClaim);
    const auto profile = GameDataManager::instance->profileDetails;
    if (!profile || coinStars.empty() || !currentUTTxt) return;
    constexpr float won = 2000;
    constexpr int ofZC = 1;
    const float before = profile->ut_balance;
    ScreensManager::instance->SendMessageToScreen(ScreenName::CoinAnimationScreen,
                                                  {before, before + won, coinStars.front()->transform.Position(), currentUTTxt->transform.Position(), ofZC});
    Open(ScreenName::CoinAnimationScreen);
}

// For so many seconds: whoever has just come may be on his way elsewhere.
static Routine WhenMenuIsAtRest(float seconds, Action action) {
    do {
        co_await Until(IsMainMenuIdle);
        co_await RealSeconds(seconds);
    } while (!IsMainMenuIdle());
    action();
}

void MainScreen::CelebratePremiumPass() {
    const GameDataManager* data = GameDataManager::instance;
    if (!data || !data->profileDetails) return;
    const std::pair now{data->profileDetails->user_id, data->playerData->isPremiumUser};
    const auto before = std::exchange(knownPremium, now);
    if (!before || !now.second || *before != std::pair{now.first, false}) return;
    RunRoutine(WhenMenuIsAtRest(0.5f, WhileAlive(this, [this] { ShowPremiumPassRewardScreen(); })));
}

static void ShowDailyReward() {
    const auto profile = GameDataManager::instance->profileDetails;
    if (!profile || profile->show_daily_reward != "Y") return; // it has been fetched meanwhile
    const std::string lastOffered = "DailyRewardOffered" + std::to_string(profile->user_id);
    const int today = int(std::time(nullptr) / 86400);
    if (Preferences::GetInt(lastOffered) == today) return;
    Preferences::SetInt(lastOffered, today);
    ScreensManager::instance->ShowScreen(ScreenName::DailyLoginRewards);
}

void MainScreen::OfferDailyReward() {
    const GameDataManager* data = GameDataManager::instance;
    if (!data || !data->profileDetails || data->profileDetails->show_daily_reward != "Y") return;
    if (ScreensManager::instance->CanOpen(ScreenName::DailyLoginRewards)) RunRoutine(WhenMenuIsAtRest(1, WhileAlive(this, ShowDailyReward)));
}

// ---- what glitters ----

void MainScreen::RestartLoops() {
    for (Sequence* loop : {&coinShine, &liShine_Sq, &freeCoinShine_Sq, &swipe_Sq}) loop->Restart();
}

static Tween Fade(Picture& picture, float from, float to, float seconds) {
    return TweenBetween(
        from, to, seconds, [&picture](float alpha) { picture.SetAlpha(alpha); }, &picture);
}
static Tween Move(UiRect& rect, Vector2 from, Vector2 to, float seconds) {
    return TweenBetween(
               from, to, seconds, [&rect](Vector2 place) { rect.SetAnchoredPosition(place); }, &rect)
        .Eased(Ease::Linear);
}
static Tween Scale(UiRect& rect, float from, float to, float seconds) {
    return TweenBetween(
        from, to, seconds, [&rect](float scale) { rect.transform.SetLocalScale(scale); }, &rect);
}
static Tween Turn(UiRect& rect, float from, float to, float seconds) {
    return TweenBetween(
        from, to, seconds,
        [&rect](float degrees) {
            rect.transform.SetLocalEuler({0, 0, degrees});
        },
        &rect);
}

void MainScreen::MakeLoops() {
    for (Sequence* loop : {&coinShine, &liShine_Sq, &pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) *loop = TweenSequence(this);

    constexpr float half = 0.5f;
    for (const Ref<UiRect>& star : coinStars) {
        star->transform.SetLocalScale(0);
        coinShine.Insert(0, Scale(*star, 0, 1.5f, half)).Insert(0, Turn(*star, 0, 90, half));
        coinShine.Insert(half, Scale(*star, 1.5f, 0, half)).Insert(half, Turn(*star, 90, 180, half));
    }
    coinShine.DelayedBy(3);

    if (liGlow_Img) {
        Picture& glow = *liGlow_Img;
        liShine_Sq.Call([&glow] { glow.SetAlpha(1); });
        liShine_Sq.Append(TweenBetween(
                              0.0f, 1.0f, 0.3f, [&glow](float amount) { glow.SetFillAmount(amount); }, &glow)
                              .Eased(Ease::Linear));
        liShine_Sq.Append(Fade(glow, 1, 0, 1));
    }
    liShine_Sq.DelayedBy(2);

    if (premiumPass_Rect) {
        constexpr float swollen = 1.08f;
        for (int beat = 0; beat < 2; ++beat) pp_Sq.Append(Scale(*premiumPass_Rect, 1, swollen, half)).Append(Scale(*premiumPass_Rect, swollen, 1, half));
    }
    pp_Sq.DelayedBy(3);

    if (freeCoinShine_Rect) freeCoinShine_Sq.Append(Move(*freeCoinShine_Rect, freeCoinShine_Rect->AnchoredPosition(), {65, 72}, 1));
    freeCoinShine_Sq.DelayedBy(1);

    if (swipeShine_Img && swipeFlash_Img) {
        constexpr Vector2 start{-290, -320}, end{290, 320};
        swipeShine_Img->SetAlpha(0);
        swipeFlash_Img->SetAlpha(0);
        swipe_Sq.Insert(5, Move(swipeShine_Img->GetUiRect(), start, end, 1));
        swipe_Sq.Insert(5, Fade(*swipeShine_Img, 0, 0.6f, half)).Insert(5.5f, Fade(*swipeShine_Img, 0.6f, 0, half));
        swipe_Sq.Insert(5.85f, Fade(*swipeFlash_Img, 0, 0.6f, half)).Insert(6.2f, Fade(*swipeFlash_Img, 0.6f, 0, 0.3f));
    }

    for (Sequence* loop : {&coinShine, &liShine_Sq, &pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) loop->Repeat(endless).InRealTime();
    for (Sequence* loop : {&pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) loop->Pause();
}

} // namespace zento

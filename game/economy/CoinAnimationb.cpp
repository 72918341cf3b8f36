/*
 * Shows coins flying to a counter while a balance counts up, and lets payments count down without
 * a screen. ShowCoinAnimation hands the amounts and places to the screen and opens it; Show then
 * stores the final balance, sets up the counter and starts flight and count together. The number
 * on display is kept apart from the balance itself, so it can lag behind during an animation. If a
 * newer balance arrives meanwhile, the animations stop writing to the profile's text.
 */
#include "game/economy/CoinAnimationb.h"

#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

// The leading space is part of the sign: it separates number and unit, and AnimatePayment compares
// with it in place.
const char* SignOf(CoinTypes kind) { return kind == CoinTypes::ZC ? " ZC" : kind == CoinTypes::QP ? " QP" : " LI"; }

float BalanceOf(const ProfileDetails& profile, CoinTypes kind) {
    return kind == CoinTypes::ZC ? profile.ut_balance : kind == CoinTypes::QP ? profile.qp_balance : profile.li_balance;
}

void SetBalance(ProfileDetails& profile, CoinTypes kind, float value) {
    if (kind == CoinTypes::ZC) profile.UpdatePlayerUt(value);
    else if (kind == CoinTypes::QP) profile.UpdatePlayerQp(value);
    else profile.UpdatePlayerLi(value);
}

// On the screens; the balance itself stays.
static void ShowBalance(ProfileDetails& profile, CoinTypes kind, float value) {
    (kind == CoinTypes::ZC   ? profile.zc_balance_display
     : kind == CoinTypes::QP ? profile.qp_balance_display
                             : profile.li_balance_display) = NumberText(value) + SignOf(kind);
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Raise();
}

// The current profile must already hold the balance after the payment, and before the one ahead of
// it. With 500 ZC before and 450 now, the text runs from 500 down to 450 in two seconds. A
// currency that matches no sign animates nothing.
void AnimatePayment(const std::string& currency, const ProfileDetails& before) {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    for (const CoinTypes kind : {CoinTypes::ZC, CoinTypes::QP, CoinTypes::LI}) {
        if (!profile || SignOf(kind) != " " + currency) continue;
        constexpr float seconds = 2;
        const float left = BalanceOf(*profile, kind);
        const auto show = [=](float value) {
            if (BalanceOf(*profile, kind) == left) ShowBalance(*profile, kind, value); // else there is newer word
        };
        // The steps are whole numbers, so the last call puts back the fraction: 450.5 is counted
        // to 450 and then shown in full.
        TweenBetween(
            int(BalanceOf(before, kind)), int(left), seconds, [show](int value) { show(float(value)); }, GameManager::instance)
            .Then([=] { show(left); });
    }
}

// Expects the win to be in the balance already: with 120 held and 20 won it counts from 100 to
// 120. Without a profile it counts from 0 to the win.
void ShowCoinsWon(float won, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete) {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    const float balance = profile ? BalanceOf(*profile, kind) : won;
    ShowCoinAnimation(balance - won, balance, origin, target, kind, std::move(onComplete));
}

// Takes the win off the displayed text, not off the balance, so that a later animation can count
// it in: 120 held and 20 won reads 100.
void HideCoinsWon(float won, CoinTypes kind) {
    if (const auto profile = GameDataManager::instance->profileDetails) ShowBalance(*profile, kind, BalanceOf(*profile, kind) - won);
}

void AddCoinsWon(const Value& reply, CoinTypes kind, float won) {
    const auto profile = GameDataManager::instance->profileDetails;
    // An outdated reply adds nothing, as the balance held is then newer and the win could be
    // counted twice.
    if (profile && !NetworkManager::instance->IsOutdated(reply)) SetBalance(*profile, kind, BalanceOf(*profile, kind) + won);
}

void ShowCoinAnimation(float from, float to, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete) {
    auto* screen = FindScreen<CoinAnimationb>(ScreenName::CoinAnimationScreen);
    if (!screen) {
        // Without the screen the caller still gets its callback, so nothing that waits for the
        // coins gets stuck.
        CallOnce(onComplete);
        return;
    }
    if (onComplete) screen->RegisterForAnimationCompleteEvent(std::move(onComplete));
    // Sent before the screen opens, because Show works with these values. Their order must match
    // the indices in OnReceiveMessage.
    ScreensManager::instance->SendMessageToScreen(ScreenName::CoinAnimationScreen, {from, to, origin, target, int(kind)});
    ScreensManager::instance->ShowScreen(ScreenName::CoinAnimationScreen);
}

void CoinAnimationb::OnReceiveMessage(const Parameters& params) {
    initialCoins = ParameterAt<float>(params, 0);
    totalCoins = ParameterAt<float>(params, 1);
    fromPos = ParameterAt<Vector3>(params, 2);
    toPos = ParameterAt<Vector3>(params, 3);
    type = CoinTypes(ParameterAt<int>(params, 4));
    coinsCount = 10;
}

void CoinAnimationb::Show() {
    object.MoveToFront(); // also over screens that were loaded later
    Screen_Base::Show();
    // It holds before it is counted: a reply that comes meanwhile knows better.
    if (const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr) SetBalance(*profile, type, totalCoins);
    // Has to follow SetBalance: ShowCount writes to the profile's text while the balance equals
    // totalCoins.
    PlaceCounter();
    CoinCollectedAnimation();
}

void CoinAnimationb::PlaceCounter() {
    const Asset<Sprite>& picture = type == CoinTypes::ZC ? coin_ZC : type == CoinTypes::QP ? coin_QP : coin_LI;
    counterIcon->SetSprite(picture.value);
    // Moves the counter by the distance its icon is off, so the icon and not the counter's own
    // origin ends up where the coins land.
    counter->transform.Move(toPos - counterIcon->transform.Position());
    coinUTGlow_Image->SetAlpha(0);
    // Cut to a whole number, as the count starts from int(initialCoins).
    ShowCount(std::trunc(initialCoins));
}

SceneObject* CoinAnimationb::Coin(size_t index) {
    // Grows by one coin at a time, so indices must be asked for in rising order from 0. Later
    // flights use the same copies again.
    if (index == tempCoinRect.size()) {
        SceneObject& copy = World::Copy(*coin, coin->Parent());
        copy.isCopied = false;
        tempCoinRect.push_back(&copy);
    }
    return tempCoinRect[index];
}

// Something else may have been opened over it, or have closed it.
static Routine CloseOnceOnTop(Ref<CoinAnimationb> coins) {
    ScreensManager& screens = *ScreensManager::instance;
    while (coins && coins->isActive && screens.currentScreen != ScreenName::CoinAnimationScreen) co_await NextFrame{};
    // Checked again after the wait, in which the screen may have been closed or destroyed.
    if (coins && coins->isActive) screens.HideTopScreen(true);
}

void CoinAnimationb::CoinCollectedAnimation() {
    flight = TweenSequence(this);
    for (int i = 0; i < coinsCount; ++i) {
        SceneObject* flying = Coin(size_t(i));
        flying->Get<Picture>()->SetSprite(counterIcon->GetSprite());
        flying->transform.SetPosition(fromPos + Vector3{Random::Range(-spread, spread) * object.transform.Scale().x, 0, 0});
        flying->SetActive(true);
        // Coins leave 0.04 seconds apart and fly for half a second, but are hidden 0.05 apart. The
        // tenth lands at 0.86 and vanishes at 0.95, so none disappears on its way.
        flight.Insert(float(i) * 0.04f, TweenPosition(flying->transform, toPos, 0.5f).Eased(easeType));
        flight.CallAt(float(i) * 0.05f + 0.5f, [flying = Ref(flying)] { flying->SetActive(false); });
    }
    for (size_t i = size_t(coinsCount); i < tempCoinRect.size(); ++i) tempCoinRect[i]->SetActive(false);

    // Ten coins give 1.5 seconds; the glow rises until 1.8 and fades until 2.1. The flight thus
    // ends just after the count of 2 seconds, and the screen closes with the final number on it.
    const float landed = float(coinsCount) * 0.1f + 0.5f;
    constexpr float flash = 0.3f;
    const auto glow = [this](float alpha) { return TweenTo(*coinUTGlow_Image, &Picture::GetAlpha, &Picture::SetAlpha, alpha, flash); };
    flight.Insert(landed, glow(1)).Insert(landed + flash, glow(0));
    flight.Then([this] { ScreensManager::instance->StartRoutine(CloseOnceOnTop(this)); });

    PlaySfx(SoundType::CoinClaim);
    count = TweenBetween(
        int(initialCoins), int(totalCoins), 2, [this](int value) { ShowCount(float(value)); }, this);
    count.Then([this] { OnCounted(); });
}

// Nobody has to wait for it: a touch ends it, and goes to what lies below.
void CoinAnimationb::Frame() {
    if (std::ranges::none_of(Input::Touches(), [](const Touch& touch) { return touch.phase == Touch::Phase::Began; })) return;
    // The count is finished first, as in an undisturbed run, so OnCounted comes before the
    // closing.
    count.Complete();
    flight.Complete();
}

void CoinAnimationb::ShowCount(float value) {
    _UTCoinCount_Text->SetText(NumberText(value) + SignOf(type));
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    // Show has set the balance to totalCoins; any other value means that newer word has come, and
    // its text is left alone.
    if (profile && BalanceOf(*profile, type) == totalCoins) ShowBalance(*profile, type, value);
}

void CoinAnimationb::OnCounted() {
    // The count ends on a whole number; this shows the exact total, such as 12.5 after 12.
    ShowCount(totalCoins);
    CallOnce(onAnimComplete);
}

void CoinAnimationb::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("counter", counter)("_UTCoinCount_Text", _UTCoinCount_Text)("counterIcon", counterIcon)("coinUTGlow_Image", coinUTGlow_Image);
    fields("coin", coin)("coin_ZC", coin_ZC)("coin_QP", coin_QP)("coin_LI", coin_LI)("spread", spread)("easeType", easeType);
}

static const RegisterComponent<CoinAnimationb> coinAnimationb("CoinAnimationb");

} // namespace zento

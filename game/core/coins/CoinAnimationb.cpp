/*
 * Runs the coin reward animation as two timelines that start together. ShowCoinAnimation() hands
 * the amounts and positions to the screen before it opens it; Show() then stores the final
 * balance, places the counter and starts both. The flight moves the coins, lights the glow and
 * finally closes the screen, while the count raises the displayed balance and runs the completion
 * action. The player's balance and the displayed balance are separate: the first jumps to the end
 * value at once, the second follows the count.
 */
#include "game/core/coins/CoinAnimationb.h"

#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

static std::shared_ptr<ProfileDetails> PlayerProfile() { return GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr; }

// ---- ways to open the screen ----

void ShowCoinsWon(float won, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete) {
    const auto profile = PlayerProfile();
    // Without a profile, the count runs from 0 to the amount won. With a balance of 500 that
    // includes 50 won, it runs from 450 to 500.
    const float balance = profile ? BalanceOf(*profile, kind) : won;
    ShowCoinAnimation(balance - won, balance, origin, target, kind, std::move(onComplete));
}

void HideRewardFromDisplayedBalance(float reward, CoinTypes kind) {
    if (const auto profile = PlayerProfile()) SetDisplayedBalance(*profile, kind, BalanceOf(*profile, kind) - reward);
}

void AddRewardToBalance(const Value& reply, CoinTypes kind, float reward) {
    const auto profile = PlayerProfile();
    if (profile && !NetworkManager::instance->IsOutdated(reply)) SetBalance(*profile, kind, BalanceOf(*profile, kind) + reward);
}

void ShowCoinAnimation(float from, float to, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete) {
    auto* screen = FindScreen<CoinAnimationb>(ScreenName::CoinAnimationScreen);
    if (!screen) {
        // The caller may continue its own flow in the action, so it also runs when there is no
        // screen to show.
        CallOnce(onComplete);
        return;
    }
    if (onComplete) screen->RegisterForAnimationCompleteEvent(std::move(onComplete));
    // The message has to come first, because Show() reads the values it brings. Their order must
    // match the indexes in OnReceiveMessage().
    ScreensManager::instance->SendMessageToScreen(ScreenName::CoinAnimationScreen, {from, to, origin, target, int(kind)});
    ScreensManager::instance->ShowScreen(ScreenName::CoinAnimationScreen);
}

// ---- the screen ----

void CoinAnimationb::OnReceiveMessage(const Parameters& params) {
    initialCoins = ParameterAt<float>(params, 0);
    totalCoins = ParameterAt<float>(params, 1);
    fromPos = ParameterAt<Vector3>(params, 2);
    toPos = ParameterAt<Vector3>(params, 3);
    type = CoinTypes(ParameterAt<int>(params, 4));
    coinsCount = 10;
}

void CoinAnimationb::Show() {
    object.MoveToFront(); // above screens that were loaded after this one
    Screen_Base::Show();
    // Set the new balance before the count starts, not at its end. A reply that arrives during the count may bring a newer balance.
    if (const auto profile = PlayerProfile()) SetBalance(*profile, type, totalCoins);
    // Needs the balance set above: ShowCount() changes the displayed balance only while the
    // player's balance equals totalCoins.
    PlaceCounter();
    CoinCollectedAnimation();
}

void CoinAnimationb::PlaceCounter() {
    const Asset<Sprite>& coinPicture = type == CoinTypes::ZC ? coin_ZC : type == CoinTypes::QP ? coin_QP : coin_LI;
    counterIcon->SetSprite(coinPicture.value);
    // Moves the whole counter by the distance that the icon is off, so that the icon itself ends
    // up at toPos.
    counter->transform.Move(toPos - counterIcon->transform.Position());
    coinUTGlow_Image->SetAlpha(0);
    ShowCount(std::trunc(initialCoins));
}

// `index` may be at most the number of coins that exist already.
SceneObject* CoinAnimationb::FindOrCreateCoin(size_t index) {
    if (index == tempCoinRect.size()) {
        SceneObject& newCoin = World::Copy(*coin, coin->Parent());
        newCoin.isCopiedWithParent = false; // a copy of this screen creates its own coins
        tempCoinRect.push_back(&newCoin);
    }
    return tempCoinRect[index];
}

// Closes the screen as soon as it is the top one. Another screen may have opened above it. Does nothing if the screen has been closed already.
static Routine CloseWhenOnTop(Ref<CoinAnimationb> coinScreen) {
    ScreensManager& screens = *ScreensManager::instance;
    while (coinScreen && coinScreen->isActive && screens.currentScreen != ScreenName::CoinAnimationScreen) co_await NextFrame{};
    // The loop also ends when the screen is gone or closed. Hiding the top screen then would close
    // a different one.
    if (!coinScreen || !coinScreen->isActive) co_return;
    constexpr bool showsScreenBelowAgain = true;
    screens.HideTopScreen(showsScreenBelowAgain);
}

void CoinAnimationb::CoinCollectedAnimation() {
    StartCoinFlight();
    PlaySfx(SoundType::CoinClaim);
    StartCount();
}

void CoinAnimationb::StartCoinFlight() {
    constexpr float flightSeconds = 0.5f, secondsBetweenStarts = 0.04f, secondsBetweenHides = 0.05f;
    constexpr float glowSeconds = 0.3f;
    flight = TweenSequence(this);
    for (int i = 0; i < coinsCount; ++i) {
        SceneObject* flyingCoin = FindOrCreateCoin(size_t(i));
        flyingCoin->Get<Picture>()->SetSprite(counterIcon->GetSprite());
        flyingCoin->transform.SetPosition(fromPos + Vector3{Random::Range(-spread, spread) * object.transform.Scale().x, 0, 0});
        flyingCoin->SetActive(true);
        flight.Insert(float(i) * secondsBetweenStarts, TweenPosition(flyingCoin->transform, toPos, flightSeconds).Eased(easeType));
        // Coin 0 arrives and disappears at 0.5 s. Coin 9 starts at 0.36 s, arrives at 0.86 s and
        // disappears at 0.95 s, so no coin vanishes in flight.
        flight.CallAt(float(i) * secondsBetweenHides + flightSeconds, [flyingCoin = Ref(flyingCoin)] { flyingCoin->SetActive(false); });
    }
    for (size_t i = size_t(coinsCount); i < tempCoinRect.size(); ++i) tempCoinRect[i]->SetActive(false);

    // With 10 coins, the glow starts at 1.5 s, is brightest at 1.8 s and is gone at 2.1 s, just
    // after the count ends at 2 s.
    const float glowStart = float(coinsCount) * 0.1f + 0.5f; // after the last coin has arrived
    const auto fadeGlow = [this](float alpha) { return TweenTo(*coinUTGlow_Image, &Picture::GetAlpha, &Picture::SetAlpha, alpha, glowSeconds); };
    flight.Insert(glowStart, fadeGlow(1)).Insert(glowStart + glowSeconds, fadeGlow(0));
    // The routine belongs to the ScreensManager, not to the screen that it closes.
    flight.Then([this] { ScreensManager::instance->StartRoutine(CloseWhenOnTop(this)); });
}

void CoinAnimationb::StartCount() {
    constexpr float seconds = 2;
    const auto showWholeNumber = [this](int value) { ShowCount(float(value)); };
    // Counts in whole numbers, so a total of 12.7 ends as 12 here. OnCountEnded() then shows the
    // exact total.
    countUp = TweenBetween(int(initialCoins), int(totalCoins), seconds, showWholeNumber, this);
    countUp.Then([this] { OnCountEnded(); });
}

// Players don't have to wait for the animation. A touch ends it, and also reaches the screen below.
void CoinAnimationb::Frame() {
    const bool hasNewTouch = std::ranges::any_of(Input::Touches(), [](const Touch& touch) { return touch.phase == Touch::Phase::Began; });
    if (!hasNewTouch) return;
    // Same order as without a touch: the count ends at 2 s, before the flight closes the screen.
    countUp.Complete();
    flight.Complete();
}

void CoinAnimationb::ShowCount(float value) {
    _UTCoinCount_Text->SetText(NumberText(value) + CurrencySuffix(type));
    const auto profile = PlayerProfile();
    // A reply during the count may have changed the balance. The label keeps counting, but the
    // displayed balance is then left alone, so that old numbers don't cover the newer one.
    const bool hasNewerBalance = profile && BalanceOf(*profile, type) != totalCoins;
    if (profile && !hasNewerBalance) SetDisplayedBalance(*profile, type, value);
}

void CoinAnimationb::OnCountEnded() {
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

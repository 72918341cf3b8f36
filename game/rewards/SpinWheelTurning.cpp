#include "engine/math/Random.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/rewards/ArrowSound.h"
#include "game/rewards/SpinWheelScreen.h"
#include "game/shop/CrateRewardScreen.h"

// A spin, from the press on the button to the reward.
namespace zento {

// ---- turning ----

void SpinWheelScreen::SetSpinsLeft(int count) {
    spinCountLeft = count;
    spinLeftText->SetText("SPIN LEFT : " + std::to_string(count));
}

// Uses up one spin, and replaces the button in the centre by the logo.
void SpinWheelScreen::ResetSpin() {
    constexpr float seconds = 0.2f;
    SetSpinsLeft(spinCountLeft - 1);
    Sequence centre = TweenSequence(this);
    // Shrink spinBtnGO, the button's parent. The button itself returns to its normal size when the pointer leaves it.
    centre.Append(TweenScale(spinBtnGO->transform, 0, seconds)).Append(TweenScale(centreLogo->transform, 1, seconds));
    centre.Then([this] { spinBtnGO->SetActive(false); });
}

void SpinWheelScreen::Spin() {
    if (_isSpinning || spinCountLeft <= 0) return;
    const bool hasNewDayBegun = refreshBtn_GO->IsActiveSelf();
    if (hasNewDayBegun) {
        OnClick_RefreshBtn(); // the spins of the old day can't be used any more
        return;
    }
    _isSpinning = true;
    spinRequestId = NetworkManager::NewRequestId();
    ResetSpin();
    arrow->SetEnabled(true);
    GameManager::instance->FirebaseLogEvent("zen_spinwheel", "click_spin", "clicked");
    closeButton->SetActive(false);
    blockerBg->SetActive(true);
    PlaySfx(SoundType::SpinWheel);

    constexpr float degreesPerSecond = 288; // four whole turns in five seconds
    const float slotAngle = pieceAngle * float(freeSpinData.reward_slot_id);
    const float distanceFromCentre = Random::Range(-halfPieceAngleWithPaddings, halfPieceAngleWithPaddings);
    const float endAngle = slotAngle - distanceFromCentre - degreesPerSecond * float(spinDuration);
    const float rotation = endAngle - wheelCircle->transform.LocalEuler().z;
    isSpin = true;
    TweenRotationBy(wheelCircle->transform, {0, 0, rotation}, float(spinDuration)).Eased(Ease::OutCirc).Then([this] { OnWheelStopped(); });
}

void SpinWheelScreen::LateFrame() {
    if (!isSpin) return;
    for (size_t i = 0; i < uprightAngles.size(); ++i) spinwheelSlots_Rect[i]->transform.SetEuler(uprightAngles[i]);
}

void SpinWheelScreen::OnWheelStopped() {
    isSpin = false;
    arrow->SetEnabled(false);
    if (!HasWonFreeSpin()) {
        SpinCallBackApi();
        return;
    }
    Celebrate([this] {
        SetSpinsLeft(1);
        EnableCloseButtonAfterAnimComplete();
    });
}

// The backend isn't told about a free spin. It draws a new slot when the wheel's data is requested again.
bool SpinWheelScreen::HasWonFreeSpin() const {
    constexpr int freeSpinSlot = 7;
    return freeSpinData.reward_slot_id == freeSpinSlot && freeSpinData.free_spin != "N";
}

// ---- celebration ----

void SpinWheelScreen::Celebrate(Action onComplete) {
    VictoryParticleAnimation();
    PlayGlowAnimation(std::move(onComplete));
}

void SpinWheelScreen::VictoryParticleAnimation() {
    constexpr float maxSeconds = 6;
    PlaySfx(SoundType::SpinVictory);
    celebration.Play(spinVictory_Par, object, freeSpinData.animation_id);
    celebrationTimeout.Stop();
    celebrationTimeout = CallAfterRealTime(maxSeconds, WhileAlive(this, [this] { celebration.End(); }));
}

void SpinWheelScreen::PlayGlowAnimation(Action onComplete) {
    constexpr float fadeSeconds = 0.2f;
    constexpr int fadeCount = 12; // half of them fade in, and half of them out
    glow = TweenSequence(this);
    for (const Ref<Picture>& light : glowLights) glow.Insert(0, TweenAlpha(*light, 1, fadeSeconds));
    const auto slot = size_t(freeSpinData.reward_slot_id);
    if (slot < _highLighter.size()) {
        glow.Insert(0, TweenAlpha(*_highLighter[slot], 0.3f, fadeSeconds));
        glow.Insert(0, TweenScale(spinwheelSlots_Rect[slot]->transform, 1.2f, fadeSeconds));
    }
    glow.Repeat(fadeCount, Loop::Yoyo).Then(std::move(onComplete));
}

// ---- reward ----

// Reports the spin to the backend, which replies with the reward.
void SpinWheelScreen::SpinCallBackApi() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this] { SpinCallBackApi(); };
    const auto giveUp = [this] { EnableCloseButtonAfterAnimComplete(); };
    network.RegisterTimeOutErrorCallbacks(this, retry, giveUp);

    const FormFields fields{{"reward_slot_id", std::to_string(freeSpinData.reward_slot_id)}, {"spin_type", "0"}, {"request_id", spinRequestId}};
    network.GetApiData(this, "update_wheel_result", fields, [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const Value& result = reply->jObject;
        const bool isAccepted = result["response_code"].ToInt() == 1;
        if (isAccepted) {
            Celebrate([this, result] { ShowReward(result); });
            return;
        }
        PopupManager::instance->ShowPopup(result["msg"].ToText(), "INFO", "OK");
        EnableCloseButtonAfterAnimComplete();
    });
}

void SpinWheelScreen::ShowReward(const Value& reply) {
    const bool hasWonCrate = !reply["crate_type"].IsNull();
    if (hasWonCrate) {
        UnlockScreen();
        CrateData crate;
        ReadRecord(reply["crate_data"], crate, "update_wheel_result: crate_data");
        ShowCrateReward(reply["crate_type"].ToInt(), reply["popup_title"].ToText(), crate);
        return;
    }
    constexpr int coinsWon = 1; // a value of animation_id
    if (freeSpinData.animation_id != coinsWon) {
        EnableCloseButtonAfterAnimComplete();
        return;
    }
    const CoinTypes kind = RewardCurrency(reply["reward_type"].ToInt());
    const float reward = reply["reward"].ToFloat();
    AddRewardToBalance(reply, kind, reward);
    CoinAnimation(kind, reward);
}

void SpinWheelScreen::CoinAnimation(CoinTypes kind, float reward) {
    const UiRect& target = kind == CoinTypes::ZC ? *zcTarget : kind == CoinTypes::LI ? *liTarget : *qpTarget;
    const auto onComplete = [this] { EnableCloseButtonAfterAnimComplete(); };
    ShowCoinsWon(reward, coinPos->transform.Position(), target.transform.Position(), kind, WhileAlive(this, onComplete));
}

// Lets the player use and close the screen again.
void SpinWheelScreen::UnlockScreen() {
    _isSpinning = false;
    isSpin = false;
    blockerBg->SetActive(false);
    closeButton->SetActive(true);
}

// Ends the spin, and requests the wheel's data again.
void SpinWheelScreen::EnableCloseButtonAfterAnimComplete() {
    UnlockScreen();
    if (spinCountLeft > 0) UpdateButtons(); // otherwise, only the new data says whether the player can get another spin
    SpinWheelApi();
}

} // namespace zento

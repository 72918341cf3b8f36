/*
 * Carries a spin from the click to the reward. Spin locks the screen and turns the wheel to the
 * slot that the backend chose; OnStopped then reports the result, and a good reply leads through
 * Celebrate to OnReward. A free-spin slot skips the report and gives one more spin. _isSpinning
 * holds for the whole way, isSpin only while the wheel moves. Each way out has to reach Release,
 * mostly through EnableCloseButtonAfterAnimComplete, or the player stays locked in.
 */
#include "engine/math/Random.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/ArrowSound.h"
#include "game/economy/CoinAnimationb.h"
#include "game/economy/CrateRewardScreen.h"
#include "game/economy/SpinWheelScreen.h"
#include "game/online/rest/NetworkManager.h"

// A spin, from the button to the reward.
namespace zento {

static constexpr float grow = 0.2f; // seconds, of what changes in the middle
static constexpr int currencyWon = 1, freeSpinSlot = 7;

// ---- it turns ----

void SpinWheelScreen::ShowSpinsLeft(int count) {
    spinCountLeft = count;
    spinLeftText->SetText("SPIN LEFT : " + std::to_string(count));
}

void SpinWheelScreen::ResetSpin() {
    // Counted down here at once; the next reply to get_wheel_data sets the count anew.
    ShowSpinsLeft(spinCountLeft - 1);
    Sequence centre = TweenSequence(this);
    // The button's place: itself it grows again when the pointer is no longer on it.
    centre.Append(TweenScale(spinBtnGO->transform, 0, grow)).Append(TweenScale(centreLogo->transform, 1, grow));
    centre.Then([this] { spinBtnGO->SetActive(false); });
}

void SpinWheelScreen::Spin() {
    if (_isSpinning || spinCountLeft <= 0) return;
    if (refreshBtn_GO->IsActiveSelf()) return OnClick_RefreshBtn(); // the spins of that day are over
    _isSpinning = true;
    // One id for each spin: SpinCallBackApi sends it again at a retry, so a repeated report is
    // still the same spin.
    spinRequestId = NetworkManager::NewRequestId();
    ResetSpin();
    arrow->SetEnabled(true);
    GameManager::instance->FirebaseLogEvent("zen_spinwheel", "click_spin", "clicked");
    closeButton->SetActive(false);
    blockerBg->SetActive(true);
    PlaySfx(SoundType::SpinWheel);

    // 5 seconds make 1440 degrees, or 4 turns, and 10 seconds make 2880, or 8. Whole turns leave
    // the final slot unchanged, so spinDuration has to stay a multiple of five.
    constexpr float degreesASecond = 288; // whole turns within any number of fives
    const float slot = pieceAngle * float(freeSpinData.reward_slot_id);
    // With 8 slots, slot 3 lies at 135 degrees. The random part moves the stop by up to 16.875
    // degrees either way, within the slot.
    const float end = slot - Random::Range(-halfPieceAngleWithPaddings, halfPieceAngleWithPaddings) - degreesASecond * float(spinDuration);
    isSpin = true;
    // The tween turns by a distance, so the present angle is taken off. From 50 degrees to slot 3
    // in 10 seconds, without the random part: 135 - 2880 - 50 = -2795, which ends at -2745, the
    // same place as 135.
    const float way = end - wheelCircle->transform.LocalEuler().z;
    TweenRotationBy(wheelCircle->transform, {0, 0, way}, float(spinDuration)).Eased(Ease::OutCirc).Then([this] { OnStopped(); });
}

void SpinWheelScreen::LateFrame() {
    if (!isSpin) return;
    // The slots turn with the wheel, so their contents are set upright again in each frame of the
    // spin.
    for (size_t i = 0; i < uprightAngles.size(); ++i) spinwheelSlots_Rect[i]->transform.SetEuler(uprightAngles[i]);
}

// ---- it stands ----

void SpinWheelScreen::OnStopped() {
    isSpin = false;
    arrow->SetEnabled(false);
    if (!IsFreeSpinSlot()) return SpinCallBackApi();
    Celebrate([this] {
        // Must come before the next call, whose ShowControls reads this count to bring the spin
        // button back.
        ShowSpinsLeft(1);
        EnableCloseButtonAfterAnimComplete();
    });
}

void SpinWheelScreen::Celebrate(Action then) {
    VictoryParticleAnimation();
    // Particles and glow start together, but only the end of the glow calls the next step.
    GlowAnimation(std::move(then));
}

void SpinWheelScreen::VictoryParticleAnimation() {
    constexpr float longest = 6; // seconds
    PlaySfx(SoundType::SpinVictory);
    celebration.Play(spinVictory_Par, object, freeSpinData.animation_id);
    // Without this, the timer of an earlier celebration would end the new one too soon.
    ending.Stop();
    ending = CallAfterRealTime(longest, WhileAlive(this, [this] { celebration.End(); }));
}

void SpinWheelScreen::GlowAnimation(Action then) {
    constexpr float beat = 0.2f;
    constexpr int beats = 12;
    glow = TweenSequence(this);
    for (const Ref<Picture>& light : glowLights) glow.Insert(0, TweenAlpha(*light, 1, beat));
    // As size_t, a negative id becomes a huge number, so one comparison keeps out both ends. The
    // slot's rect is then used unchecked, so both lists need the same length.
    if (const auto slot = size_t(freeSpinData.reward_slot_id); slot < _highLighter.size()) {
        glow.Insert(0, TweenAlpha(*_highLighter[slot], 0.3f, beat));
        glow.Insert(0, TweenScale(spinwheelSlots_Rect[slot]->transform, 1.2f, beat));
    }
    // 12 beats of 0.2 seconds take 2.4 seconds. Yoyo runs every second beat backwards, so an even
    // number ends with the original sizes and colours.
    glow.Repeat(beats, Loop::Yoyo).Then(std::move(then));
}

// Such a spin is played again here, and nobody is told.
bool SpinWheelScreen::IsFreeSpinSlot() const { return freeSpinData.reward_slot_id == freeSpinSlot && freeSpinData.free_spin != "N"; }

// ---- what it brought ----

void SpinWheelScreen::SpinCallBackApi() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { SpinCallBackApi(); }, [this] { EnableCloseButtonAfterAnimComplete(); });
    const FormFields fields{{"reward_slot_id", std::to_string(freeSpinData.reward_slot_id)}, {"spin_type", "0"}, {"request_id", spinRequestId}};
    network.GetApiData(this, "update_wheel_result", fields, [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const Value& won = reply->jObject;
        // The reply is captured by value, because OnReward runs only after the glow, long after
        // this callback has returned.
        if (won["response_code"].ToInt() == 1) return Celebrate([this, won] { OnReward(won); });
        PopupManager::instance->ShowPopup(won["msg"].ToText(), "INFO", "OK");
        EnableCloseButtonAfterAnimComplete();
    });
}

void SpinWheelScreen::OnReward(const Value& reply) {
    if (!reply["crate_type"].IsNull()) {
        // The crate screen takes over from here, so the lock goes now; ShowAgain asks for the
        // wheel when the player returns.
        Release();
        CrateData crate;
        ReadRecord(reply["crate_data"], crate, "update_wheel_result: crate_data");
        return ShowCrateReward(reply["crate_type"].ToInt(), reply["popup_title"].ToText(), crate);
    }
    if (freeSpinData.animation_id != currencyWon) return EnableCloseButtonAfterAnimComplete();
    const int kind = reply["reward_type"].ToInt();
    // Any kind other than ZC or LI counts as QP.
    const CoinTypes type = kind == int(CoinTypes::ZC) || kind == int(CoinTypes::LI) ? CoinTypes(kind) : CoinTypes::QP;
    const float reward = reply["reward"].ToFloat();
    AddCoinsWon(reply, type, reward);
    CoinAnimation(type, reward);
}

void SpinWheelScreen::CoinAnimation(CoinTypes kind, float reward) {
    const UiRect& target = kind == CoinTypes::ZC ? *zcTarget : kind == CoinTypes::LI ? *liTarget : *qpTarget;
    // The lock stays until the coins have arrived.
    ShowCoinsWon(reward, coinPos->transform.Position(), target.transform.Position(), kind, WhileAlive(this, [this] { EnableCloseButtonAfterAnimComplete(); }));
}

void SpinWheelScreen::Release() {
    _isSpinning = isSpin = false;
    blockerBg->SetActive(false);
    closeButton->SetActive(true);
}

void SpinWheelScreen::EnableCloseButtonAfterAnimComplete() {
    Release();
    // The buttons follow the local count at once, and the request after it brings the backend's.
    ShowControls();
    SpinWheelApi();
}

} // namespace zento

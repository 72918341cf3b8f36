#include "game/vehicle/CarNitrous.h"

#include "engine/audio/AudioSource.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/InputController.h"
#include "game/world/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<CarNitrous> carNitrous("CarNitrous");

static constexpr float full = 90, singleCost = 30, doubleCost = 90;
static constexpr float drain = 20; // a second

void CarNitrous::Activated() {
    car = object.Get<CarControl>();
    InputController::NitrousAction.Add(this, &CarNitrous::NitrousActionCallback);
}

void CarNitrous::Deactivated() {
    InputController::NitrousAction.Remove(this, &CarNitrous::NitrousActionCallback);
    audioSequence.Stop();
}

void CarNitrous::Destroyed() {
    nitrousUsage.Clear();
    nitrousValueLeft.Clear();
}

// ---- use ----

void CarNitrous::NitrousActionCallback(int type) {
    constexpr float rolling = 1.1f; // m/s
    if (GameManager::_gameStatus != GameStatus::Race || isActive || !car || car->carLocalVelocity.z <= rolling) return;
    nitrousType = type == 2 && nitrousValue >= doubleCost ? 2 : (type == 1 || type == 2) && nitrousValue >= singleCost ? 1 : 0;
    ApplyNitrous();
    if (nitrousType == 0) return;
    if (const auto& achievements = AchievementsTrackingScript::instance)
        achievements->CheckAndUpdateProgressCount(AchievementsTrackingType::NITROUS, false, 1, true, nitrousType == 2 ? 3 : 1);
    if (const auto& story = StoryObjectiveTracking::instance) story->NitrousUseOrPick(StoryObjectiveType::NITROUS_USE);
}

void CarNitrous::NitrousStopped() {
    nitrousType = 0;
    if (car && car->gVfx) car->gVfx->ToggleSpecialEffects(false, false);
    ApplyNitrous();
}

void CarNitrous::ApplyNitrous() {
    initialValue = nitrousValue;
    SetNitrousValues();
    nitrousUsage.Raise(nitrousType);
    nitrousValueLeft.Raise(nitrousValue, nitrousType);
}

void CarNitrous::SetNitrousValues() {
    isActive = nitrousType != 0;
    additionalForce = nitrousType == 2 ? doublePush : nitrousType == 1 ? singlePush : 0;
    if (!car) return;
    if (GamePlayVFX* effects = car->gVfx) {
        if (nitrousType != 2) effects->NitrousMinVfx(1, nitrousType == 1);
        if (nitrousType != 1) effects->NitrousMaxVfx(1, nitrousType == 2);
    }
    AudioSource *high = car->carSounds.nitroHighAudio, *low = car->carSounds.nitroLowAudio;
    audioSequence.Stop();
    if (nitrousType == 2) {
        StartRoutine(PlayDoubleUse());
    } else if (nitrousType == 1 && low) {
        low->volume = 1;
        low->Play();
    } else if (nitrousType == 0) {
        constexpr float fadeTime = 0.5f;
        audioSequence = TweenSequence(this);
        for (AudioSource* source : {high, low}) {
            if (!source) continue;
            const auto setVolume = [](AudioSource& faded, float volume) { faded.volume = volume; };
            audioSequence.Insert(0, TweenTo(
                                        *source, [](AudioSource& faded) { return faded.volume; }, setVolume, 0, fadeTime));
            audioSequence.CallAt(fadeTime, [faded = Ref<AudioSource>(source)] {
                if (!faded) return;
                faded->Stop();
                faded->volume = 1;
            });
        }
    }
}

Routine CarNitrous::PlayDoubleUse() {
    AudioSource* gas = car->carSounds.nitrogasAudio;
    if (!gas || !gas->clip) co_return;
    gas->Play();
    constexpr float overlap = 0.8f;
    co_await Seconds(gas->clip->Length() - overlap);
    AudioSource* high = car ? car->carSounds.nitroHighAudio.Get() : nullptr;
    if (!high || car->isRecovering || nitrousType != 2) co_return;
    high->volume = 1;
    high->Play();
}

// ---- the tank ----

void CarNitrous::Frame() {
    if (!car) return;
    const auto& story = StoryObjectiveTracking::instance;
    if (nitrousType != 0) {
        if (car->gVfx) car->gVfx->ToggleSpecialEffects(true, false);
        const float target = initialValue - (nitrousType == 2 ? doubleCost : singleCost);
        nitrousValue = std::max(nitrousValue - drain * Time::Delta(), target);
        if (nitrousValue <= target) NitrousStopped();
        if (story) story->CheckAndUpdateProgressTimer(StoryObjectiveType::UNDER_NITROUS);
    } else {
        RechargeNitrous();
    }
    if (GameManager::_gameStatus == GameStatus::Race) nitrousValueLeft.Raise(nitrousValue, nitrousType);
    else if (car->raceCompleted && isActive) NitrousStopped();
    if (const auto& achievements = AchievementsTrackingScript::instance) achievements->CheckAndUpdateProgressTimer(AchievementsTrackingType::NITROUS, isActive);
}

void CarNitrous::RechargeNitrous() {
    if (!CanAddNitrous()) return;
    constexpr float whileAirborne = 7, whileDrifting = 4, whileFast = 1; // a second
    const bool isFast = car->speed >= 0.8f * car->carSetting.LimitForwardSpeed;
    const float gain = car->isAirborne ? whileAirborne : GameManager::instance->isDrifting ? whileDrifting : isFast ? whileFast : 0;
    nitrousValue = Clamp(nitrousValue + gain * Time::Delta(), 0.0f, full);
}

bool CarNitrous::CanAddNitrous() const { return GameManager::_gameStatus == GameStatus::Race && nitrousValue < full && !isActive; }

void CarNitrous::AddNitrosForNearMiss() {
    if (CanAddNitrous()) nitrousValue = Clamp(nitrousValue + 10, 0.0f, full);
}

void CarNitrous::AddNitrousForPickup(int pickupType) { nitrousValue = Clamp(nitrousValue + (pickupType == 1 ? 30.0f : 60.0f), 0.0f, full); }

} // namespace zento

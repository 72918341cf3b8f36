/*
 * Fills and drains the nitrous tank and reports its state through two static events. A tap picks
 * nitrousType, from which ApplyNitrous derives isActive, the force, the effects and the sounds
 * before it raises the events. Frame then drains the tank until the cost of that use is paid, and
 * NitrousStopped takes the same path with notInUse. While no nitrous is in use, Frame refills the
 * tank instead. Code that changes nitrousType must call ApplyNitrous afterwards, or the derived
 * values no longer match.
 */
#include "game/vehicle/CarNitrous.h"

#include "engine/audio/AudioSource.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/controls/InputController.h"
#include "game/vehicle/effects/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<CarNitrous> carNitrous("CarNitrous");

// The size of the tank, and how much of its content each use needs.
static constexpr float tankSize = 90, singleCost = 30, doubleCost = 90;

void CarNitrous::Activated() {
    car = object.Get<CarControl>();
    InputController::NitrousAction.Add(this, &CarNitrous::NitrousActionCallback);
}

void CarNitrous::Deactivated() {
    InputController::NitrousAction.Remove(this, &CarNitrous::NitrousActionCallback);
    audioSequence.Stop();
}

void CarNitrous::Destroyed() {
    // Both events are static and outlive this object, so listeners left in them would also hear
    // the next car.
    nitrousUsage.Clear();
    nitrousValueLeft.Clear();
}

// ---- starting and stopping ----

// Returns the nitrousType that a tap or double tap starts with this content of the tank.
static int TypeForTaps(int taps, float nitrousValue) {
    // A double tap without a full tank falls through to the next line: with 50 in the tank it
    // starts a single use, with 20 it starts nothing.
    if (taps == 2 && nitrousValue >= doubleCost) return CarNitrous::doubleUse;
    if ((taps == 1 || taps == 2) && nitrousValue >= singleCost) return CarNitrous::singleUse;
    return CarNitrous::notInUse;
}

void CarNitrous::NitrousActionCallback(int taps) {
    constexpr float minForwardSpeed = 1.1f; // m/s
    if (GameManager::_gameStatus != GameStatus::Race || isActive || !car || car->carLocalVelocity.z <= minForwardSpeed) return;
    nitrousType = TypeForTaps(taps, nitrousValue);
    // This runs even if the tank holds too little, so a refused tap also raises both events, with
    // notInUse.
    ApplyNitrous();
    if (nitrousType == notInUse) return;
    if (const auto& achievements = AchievementsTrackingScript::instance)
        achievements->CheckAndUpdateProgressCount(AchievementsTrackingType::NITROUS, false, 1, true, nitrousType == doubleUse ? 3 : 1);
    if (const auto& story = StoryObjectiveTracking::instance) story->NitrousUseOrPick(StoryObjectiveType::NITROUS_USE);
}

void CarNitrous::NitrousStopped() {
    nitrousType = notInUse;
    if (car && car->gVfx) car->gVfx->ToggleSpecialEffects(false, false);
    ApplyNitrous();
}

void CarNitrous::ApplyNitrous() {
    initialValue = nitrousValue;
    // The state changes before the events are raised, so a listener that asks NitrousActive gets
    // the new answer.
    SetNitrousValues();
    nitrousUsage.Raise(nitrousType);
    nitrousValueLeft.Raise(nitrousValue, nitrousType);
}

void CarNitrous::SetNitrousValues() {
    isActive = nitrousType != notInUse;
    if (nitrousType == doubleUse) additionalForce = doublePush;
    else additionalForce = nitrousType == singleUse ? singlePush : 0;
    if (!car) return;
    if (GamePlayVFX* effects = car->gVfx) {
        // A start switches on just the effect of its own type. A stop meets both conditions and
        // switches both effects off.
        if (nitrousType != doubleUse) effects->NitrousMinVfx(1, nitrousType == singleUse);
        if (nitrousType != singleUse) effects->NitrousMaxVfx(1, nitrousType == doubleUse);
    }
    // A fade from the last use may still be running and would silence the sound that starts now.
    audioSequence.Stop();
    if (isActive) StartSounds();
    else FadeSoundsOut();
}

void CarNitrous::StartSounds() {
    if (nitrousType == doubleUse) {
        StartRoutine(PlayDoubleUseSounds());
        return;
    }
    AudioSource* low = car->carSounds.nitroLowAudio;
    if (!low) return;
    low->volume = 1;
    low->Play();
}

void CarNitrous::FadeSoundsOut() {
    constexpr float fadeTime = 0.5f; // seconds
    const auto getVolume = [](AudioSource& source) { return source.volume; };
    const auto setVolume = [](AudioSource& source, float volume) { source.volume = volume; };
    audioSequence = TweenSequence(this);
    for (AudioSource* source : {car->carSounds.nitroHighAudio.Get(), car->carSounds.nitroLowAudio.Get()}) {
        if (!source) continue;
        // The source may be destroyed during the fade, so the callback holds a Ref and checks it.
        const auto stopSource = [fadedSource = Ref<AudioSource>(source)] {
            if (!fadedSource) return;
            fadedSource->Stop();
            fadedSource->volume = 1;
        };
        audioSequence.Insert(0, TweenTo(*source, getVolume, setVolume, 0, fadeTime));
        audioSequence.CallAt(fadeTime, stopSource);
    }
}

Routine CarNitrous::PlayDoubleUseSounds() {
    AudioSource* gas = car->carSounds.nitrogasAudio;
    if (!gas || !gas->clip) co_return;
    gas->Play();
    constexpr float overlap = 0.8f; // seconds that both sounds play
    co_await Seconds(gas->clip->Length() - overlap);
    AudioSource* high = car ? car->carSounds.nitroHighAudio.Get() : nullptr;
    // The use may have ended during the wait, or the car may be gone.
    if (!high || car->isRecovering || nitrousType != doubleUse) co_return;
    high->volume = 1;
    high->Play();
}

// ---- the tank ----

void CarNitrous::Frame() {
    if (!car) return;
    if (nitrousType != notInUse) UseNitrous();
    else RechargeNitrous();
    if (GameManager::_gameStatus == GameStatus::Race) nitrousValueLeft.Raise(nitrousValue, nitrousType);
    else if (car->raceCompleted && isActive) NitrousStopped();
    if (const auto& achievements = AchievementsTrackingScript::instance) achievements->CheckAndUpdateProgressTimer(AchievementsTrackingType::NITROUS, isActive);
}

void CarNitrous::UseNitrous() {
    constexpr float usePerSecond = 20;
    if (car->gVfx) car->gVfx->ToggleSpecialEffects(true, false);
    const float finalValue = initialValue - (nitrousType == doubleUse ? doubleCost : singleCost);
    // The end is fixed by the content at the start: a single use begun at 70 stops at 40 after 1.5
    // seconds, and a double use lasts 4.5 seconds. The lower bound keeps a long frame from taking
    // more than the cost.
    nitrousValue = std::max(nitrousValue - usePerSecond * Time::Delta(), finalValue);
    if (nitrousValue <= finalValue) NitrousStopped();
    if (const auto& story = StoryObjectiveTracking::instance) story->CheckAndUpdateProgressTimer(StoryObjectiveType::UNDER_NITROUS);
}

void CarNitrous::RechargeNitrous() {
    if (!CanAddNitrous()) return;
    const bool isFast = car->speed >= 0.8f * car->carSetting.LimitForwardSpeed;
    // The gains don't add up. The first case that applies wins, so a fast car in the air gains 7
    // per second, not 8.
    float gainPerSecond = 0;
    if (car->isAirborne) gainPerSecond = 7;
    else if (GameManager::instance->isDrifting) gainPerSecond = 4;
    else if (isFast) gainPerSecond = 1;
    nitrousValue = Clamp(nitrousValue + gainPerSecond * Time::Delta(), 0.0f, tankSize);
}

bool CarNitrous::CanAddNitrous() const { return GameManager::_gameStatus == GameStatus::Race && nitrousValue < tankSize && !isActive; }

void CarNitrous::AddNitrosForNearMiss() {
    if (CanAddNitrous()) nitrousValue = Clamp(nitrousValue + 10, 0.0f, tankSize);
}

void CarNitrous::AddNitrousForPickup(int pickupType) {
    const float gain = pickupType == 1 ? 30 : 60;
    // Unlike a near miss, a pickup also counts during a use. The end value in UseNitrous stays the
    // same, so the push then lasts longer.
    nitrousValue = Clamp(nitrousValue + gain, 0.0f, tankSize);
}

} // namespace zento

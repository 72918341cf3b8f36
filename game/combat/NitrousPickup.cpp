/*
 * Spins and bobs a canister, draws it to the car while the magnet is on, and fills the tank when
 * the player's car touches it. Its movement hangs on the handler's nitrousPickupUpdate event,
 * which it joins on activation and leaves on deactivation. The collected flag makes one touch
 * count once.
 */
#include "game/combat/NitrousPickup.h"

#include "engine/physics/Collider.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"
#include "game/combat/NitrousPickupHandler.h"
#include "game/core/FrameRate.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/world/GamePlayVFX.h"

#include <cmath>

namespace zento {

static const RegisterComponent<NitrousPickup> nitrousPickup("NitrousPickup");

void NitrousPickup::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("pickupType", pickupType)("floaterTransform", floaterTransform)("floatingFrequency", floatingFrequency);
    fields("floatingSpeedMultiplier", floatingSpeedMultiplier)("powerupRotationSpeed", powerupRotationSpeed);
    fields("minDistance", minDistance)("moveSpeed", moveSpeed);
}

void NitrousPickup::Created() {
    const GameManager* game = GameManager::instance;
    const GameDataManager* data = GameDataManager::instance;
    isLeftOut = game && !game->Is_Multiplayer && data && !data->playerData->_isOnBoardingComplete; // the first race explains other things
    // The flag stays set, so that Activated doesn't subscribe a canister that is about to go.
    if (isLeftOut) World::Destroy(&object);
}

void NitrousPickup::Activated() {
    if (isLeftOut) return;
    collected = false;
    NitrousPickupHandler::nitrousPickupUpdate.Add(this, &NitrousPickup::PickupUpdate);
}

void NitrousPickup::Deactivated() { NitrousPickupHandler::nitrousPickupUpdate.Remove(this); }

void NitrousPickup::PickupUpdate() {
    Floater();
    if (IsMagnetOn()) NOSMagnetix();
}

void NitrousPickup::Floater() {
    if (!floaterTransform) return;
    Transform& floater = floaterTransform->transform;
    floater.Rotate({0, powerupRotationSpeed * UsualFrames(), 0});
    bobbing.Step(floater, floatingFrequency, floatingSpeedMultiplier);
}

// With the card, in the first seconds of a race against others.
bool NitrousPickup::IsMagnetOn() {
    constexpr size_t nitrousCard = 4;
    constexpr double duration = 40; // s
    const GameDataManager* data = GameDataManager::instance;
    const MySocketManager* server = MySocketManager::instance;
    // The 40 s run on real time from the start of the race: started at 100, the magnet still works
    // at 140. Without a server object there is no magnet.
    return data && data->userSelectedPowerups[nitrousCard] == 1 && GameManager::_gameStatus == GameStatus::Race && server &&
           Time::RealNow() - server->raceStartedTime <= duration;
}

void NitrousPickup::NOSMagnetix() {
    const SceneObject* car = GameManager::instance->carTransform;
    if (!car) return;
    const Vector3 way = car->transform.Position() - transform.Position();
    const float distance = way.Length();
    // Once set, this stays set, so the canister keeps following even if the car gets further away
    // than minDistance, as long as the magnet is on.
    if (distance <= minDistance) startMagnet = true;
    // At 40 m/s and 0.02 s a frame the step is 0.8 m: from 10 m away that is a share of 0.08 of
    // the way. From 0.5 m the share would be 1.6, and the limit of 1 makes it land on the car
    // instead of flying past. The test for zero avoids dividing by it.
    if (startMagnet && distance > 0) transform.Move(way * std::min(1.0f, moveSpeed * Time::Delta() / distance));
}

void NitrousPickup::TriggerEntered(Collider& other) {
    GameManager& game = *GameManager::instance;
    CarControl* car = game.carControl;
    // The tag alone isn't enough: the collider must also belong to the same root object as the
    // player's own car.
    if (collected || !car || other.object.tag != "Player" || other.object.Root() != car->object.Root()) return;
    // Set before the rewards, as a car with several colliders can enter more than once while the
    // canister is still shrinking.
    collected = true;
    if (car->carNitrous) car->carNitrous->AddNitrousForPickup(pickupType);
    if (const auto& achievements = AchievementsTrackingScript::instance)
        achievements->CheckAndUpdateProgressCount(AchievementsTrackingType::NITROUS, true, 1, false, 1);
    if (const auto& story = StoryObjectiveTracking::instance) story->NitrousUseOrPick(StoryObjectiveType::NITROUS_PICK);
    if (car->gVfx) {
        car->gVfx->ToggleSpecialEffects(true, true);
        // Type 1 glows magenta, the others green.
        car->gVfx->RechargeVfx(pickupType == 1 ? Colour{1, 0, 1, 1} : Colour{0, 1, 0, 1});
    }
    if (AudioManager* audio = AudioManager::Instance())
        if (SoundEffect* sound = audio->ambientGrp.GetSoundEffectFor(SoundType::Recharge, car->object)) sound->Play();
    // It is switched off only after shrinking for 0.1 s, or the shrinking wouldn't be seen.
    TweenScale(transform, 0, 0.1f).Then([this] { object.SetActive(false); });
}

} // namespace zento

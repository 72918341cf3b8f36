/*
 * Animates a canister, pulls it to the player's car while the magnet works, and gives its nitrous
 * to that car on contact. The canister has no frame method of its own: it subscribes to the
 * handler's event while it is active, and the handler decides when PickupUpdate runs. A contact
 * sets collected, hands out the nitrous and shrinks the canister. The canister is then
 * deactivated, which also ends its subscription.
 */
#include "game/combat/pickups/NitrousPickup.h"

#include "engine/physics/Collider.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"
#include "game/combat/pickups/NitrousPickupHandler.h"
#include "game/core/FrameRate.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/effects/GamePlayVFX.h"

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
    const bool isSinglePlayer = game && !game->Is_Multiplayer;
    const bool isFirstRace = isSinglePlayer && data && !data->playerData->_isOnBoardingComplete; // the first race is a tutorial without canisters
    isRemovedFromRace = isFirstRace;
    if (isRemovedFromRace) World::Destroy(&object);
}

void NitrousPickup::Activated() {
    // A canister that Created has given up must not subscribe, or the static event would keep
    // calling it.
    if (isRemovedFromRace) return;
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
    floater.Rotate({0, powerupRotationSpeed * FramesAt60Fps(), 0});
    // The speed of a sine movement peaks at amplitude times angular frequency, so the division
    // turns the maximum speed into a height. The defaults give 0.75 / 3 = 0.25 m to each side of
    // the middle.
    const float amplitude = floatingFrequency / floatingSpeedMultiplier; // metres
    bobbing.Animate(floater, amplitude, floatingSpeedMultiplier);
}

// Returns true if the magnet works now. It needs the nitrous card and only works in the first 40 seconds of a multiplayer race.
bool NitrousPickup::IsMagnetOn() {
    constexpr size_t nitrousCard = 4;
    constexpr double duration = 40; // s
    const GameDataManager* data = GameDataManager::instance;
    const MySocketManager* server = MySocketManager::instance;
    const bool hasCard = data && data->userSelectedPowerups[nitrousCard] == 1;
    if (!hasCard || !server || GameManager::_gameStatus != GameStatus::Race) return false;
    return Time::RealNow() - server->raceStartedTime <= duration;
}

void NitrousPickup::NOSMagnetix() {
    const SceneObject* car = GameManager::instance->carTransform;
    if (!car) return;
    const Vector3 toCar = car->transform.Position() - transform.Position();
    const float distance = toCar.Length();
    // This is a latch: once the car has come close enough, the canister keeps following it even if
    // the car gets farther away than minDistance.
    if (distance <= minDistance) startMagnet = true;
    if (!startMagnet || distance <= 0) return;
    // The limit of 1 lets the canister land on the car instead of flying past it. At 20 m and a
    // frame of 0.02 s, the fraction is 40 * 0.02 / 20 = 0.04, which is a step of 0.8 m.
    const float fraction = std::min(1.0f, moveSpeed * Time::Delta() / distance);
    transform.Move(toCar * fraction);
}

void NitrousPickup::TriggerEntered(Collider& other) {
    GameManager& game = *GameManager::instance;
    CarControl* car = game.carControl;
    if (collected || !car) return;
    // The tag alone isn't enough. The collider must also belong to the same object tree as the
    // local player's car.
    const bool isLocalCar = other.object.tag == "Player" && other.object.Root() == car->object.Root();
    if (!isLocalCar) return;
    // Set this before anything is handed out. The canister stays active while it shrinks, and
    // another contact in that time must not count again.
    collected = true;
    if (car->carNitrous) car->carNitrous->AddNitrousForPickup(pickupType);
    CountForAchievementsAndStory();
    if (car->gVfx) {
        constexpr Colour magenta{1, 0, 1, 1}, green{0, 1, 0, 1};
        car->gVfx->ToggleSpecialEffects(true, true);
        car->gVfx->RechargeVfx(pickupType == 1 ? magenta : green);
    }
    AudioManager* audio = AudioManager::Instance();
    SoundEffect* sound = audio ? audio->ambientGrp.GetSoundEffectFor(SoundType::Recharge, car->object) : nullptr;
    if (sound) sound->Play();
    constexpr float shrinkingTime = 0.1f; // s
    TweenScale(transform, 0, shrinkingTime).Then([this] { object.SetActive(false); });
}

void NitrousPickup::CountForAchievementsAndStory() {
    const auto& achievements = AchievementsTrackingScript::instance;
    constexpr bool isPick = true, isUse = false;
    if (achievements) achievements->CheckAndUpdateProgressCount(AchievementsTrackingType::NITROUS, isPick, 1, isUse, 1);
    const auto& story = StoryObjectiveTracking::instance;
    if (story) story->NitrousUseOrPick(StoryObjectiveType::NITROUS_PICK);
}

} // namespace zento

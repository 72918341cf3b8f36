/*
 * Each relay takes a join order, looks the racer up with FindRacer and hands the event to that
 * racer's weapon handler, health bar or effects, while emojis and laps go to the HUD. A racer,
 * component or HUD that is absent makes the relay skip that step. Health is also kept in
 * carHealth, apart from the cars, so that it outlasts a car that is built again. Effects that end
 * by themselves use a timer or a routine, and what they touch may be gone by then.
 */
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/social/EmojiTaunt.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"

// Shows the opponents' actions on their cars and in the HUD. Passes the local player's shots on to the server.
namespace zento {

// ---- weapons and health ----

void MultiplayerPlayersController::SendDataOnWeaponFire(const std::string& data) {
    // Without a socket manager the shot is dropped, not queued for later.
    if (MySocketManager* server = MySocketManager::instance) server->EmitOnWeaponFire(data);
}

void MultiplayerPlayersController::EmitDataOnWeaponImpact(const std::string& playerID) {
    if (MySocketManager* server = MySocketManager::instance) server->EmitOnWeaponImpact(playerID);
}

void MultiplayerPlayersController::OnReceiveWeaponFire(int jo, const std::vector<std::string>& data) {
    const NetworkIdentity* racer = FindRacer(jo);
    // The handler turns the received strings into the routine that replays the shot, and the same
    // handler runs it.
    if (racer && racer->baseWeaponHandler) racer->baseWeaponHandler->StartRoutine(racer->baseWeaponHandler->ReceiveProjectileStringData(data));
}

void MultiplayerPlayersController::StoreHealth(int jo, float health) {
    // Only an entry that already exists is overwritten. The list never grows here, so a health
    // value for a racer without an entry is dropped, and the index is used only after this check.
    const bool isKnown = StoredHealth(jo).has_value();
    if (isKnown) carHealth.c_h[size_t(jo)] = health;
}

void MultiplayerPlayersController::OnReceiveWeaponImpact(int jo, float health) {
    // Stored before the racer is looked up, so the value is kept even while the racer has no car
    // or weapon handler.
    StoreHealth(jo, health);
    const NetworkIdentity* racer = FindRacer(jo);
    if (!racer || !racer->baseWeaponHandler) return;
    racer->baseWeaponHandler->ReceivePlayerHealthData(jo, health);
    // The bar needs the maximum as well as the new health, and the maximum comes from the weapon
    // handler. That is why a racer without a handler gets no update of the bar either.
    if (racer->healthBarHandler) racer->healthBarHandler->ReceiveOpponentImpactData(jo, health, racer->baseWeaponHandler->MaxPlayerHealth());
}

void MultiplayerPlayersController::ValidataWeaponData(int roundsInMagazine, int ammunitionLeft) {
    const NetworkIdentity* localRacer = FindRacer(playerJoinOrder);
    if (localRacer && localRacer->baseWeaponHandler) localRacer->baseWeaponHandler->ValidataWeaponData(roundsInMagazine, ammunitionLeft);
}

// Sets up health, bar and weapon handler in this order for a racer who has a weapon. If any of
// these parts is missing, nothing is changed, so a car is never left half prepared.
void MultiplayerPlayersController::EnableHealthHandlerOnReconnect(int jo, float health, float maxHealth) {
    NetworkIdentity* racer = FindRacer(jo);
    if (!racer || !HasWeapon(*racer) || !racer->healthBarHandler || !racer->baseWeaponHandler) return;
    racer->baseWeaponHandler->InitHealth(health, maxHealth);
    ShowHealthBar(*racer, health, maxHealth);
    EnableBaseWeaponHandler(*racer);
}

void MultiplayerPlayersController::ShowCarShieldEffect(int jo, float health) {
    StoreHealth(jo, health); // already now, since the car may be built again before the shield ends
    const NetworkIdentity* racer = FindRacer(jo);
    if (!racer || !racer->baseWeaponHandler) return;
    CarControl* localCar = racer->baseWeaponHandler->carControl; // null for an opponent
    if (localCar) localCar->StartRecovery();
    // The routine gets references to this car's handler and shield instead of looking them up
    // later, so it can notice when they are gone.
    StartRoutine(ShieldRespawnedCar(jo, racer->baseWeaponHandler, racer->shieldGO, health));
}

// Protects a car with a shield for some seconds and then sets its health. The car may be removed in the meantime.
Routine MultiplayerPlayersController::ShieldRespawnedCar(int jo, Ref<BaseWeaponHandler> weapon, Ref<SceneObject> shield, float health) {
    // The flag leads the visible shield: it is set at 0 s, the shield appears at 1 s and
    // disappears at 5 s, and then the flag is cleared and the health applied.
    weapon->isShieldActive = true;
    constexpr float delay = 1, duration = 4; // seconds
    co_await RealSeconds(delay);
    if (shield) shield->SetActive(true);
    co_await RealSeconds(duration);
    if (shield) shield->SetActive(false);
    // If the handler is gone, the health is not applied here; ShowCarShieldEffect has already
    // passed it to StoreHealth.
    if (!weapon) co_return;
    weapon->isShieldActive = false;
    OnReceiveWeaponImpact(jo, health);
}

// ---- effects of cars ----

void MultiplayerPlayersController::OpponentImmortalCarFX(int jo, int type, int active) {
    const NetworkIdentity* racer = FindRacer(jo);
    const CameraControls* camera = CameraControls::instance;
    if (!racer || !racer->_car || !racer->_carControlBase || !camera) return;
    GamePlayVFX* effects = racer->_carControlBase->gVfx;
    constexpr float maxDistance = 250; // metres
    // Measured from the camera, not from the local player's car. At 249 m an effect is still
    // shown, at exactly 250 m it is not.
    const float distance = Distance(camera->transform.Position(), racer->_car->transform.Position());
    if (!effects || distance >= maxDistance) return;

    // The order is part of the message format, since type is compared with these values directly:
    // 0 is invisibility, 1 road flames, 2 short and 3 long nitrous. Inserting an entry in between
    // would shift the meaning of those after it.
    enum { Invisibility, RoadFlames, ShortNitrous, LongNitrous };
    switch (type) {
    case Invisibility: effects->ToggleSpecialEffectsOpponent(active, *racer->_carMaker); break;
    case RoadFlames: effects->RoadFlameOpponent(active, *racer->_carMaker); break;
    // Both kinds of nitrous ignore active and are switched off by their own timer, after 2 s here
    // and 6 s for the long one.
    case ShortNitrous: {
        constexpr float duration = 2; // seconds
        effects->OpponentMinNitrous(1, true);
        effects->CallAfter(duration, [effects] { effects->OpponentMinNitrous(1, false); });
        break;
    }
    case LongNitrous: {
        constexpr float duration = 6; // seconds
        effects->OpponentMaxNitrous(1, true);
        effects->CallAfter(duration, [effects] { effects->OpponentMaxNitrous(1, false); });
        break;
    }
    // An unknown type from the server has no effect.
    default: break;
    }
}

void MultiplayerPlayersController::StopOpponentNitrousEffect(int jo) {
    const CarControlBase* car = thisCarControl(jo);
    if (!car || !car->gVfx) return;
    // Both kinds are switched off because nothing here records which one is burning.
    car->gVfx->OpponentMinNitrous(1, false);
    car->gVfx->OpponentMaxNitrous(1, false);
}

void MultiplayerPlayersController::OnOpponentCollectedPowerUp(int listIndex, int jo, PowerUpType type, int sid) {
    if (PowerupManager* powerUps = PowerupManager::instance) powerUps->OnOpponentCollectedPowerUp(listIndex, jo, type, sid);
}

// ---- emojis ----

void MultiplayerPlayersController::ShowEmoji(int jo, int emojiID) {
    if (!gameHud_Multiplayer) return;
    gameHud_Multiplayer->EnableEmoji(jo, emojiID);
    constexpr float duration = 3; // seconds
    CallAfter(duration, [this, jo] {
        // The HUD is checked again because it may have gone during the 3 seconds.
        if (gameHud_Multiplayer) gameHud_Multiplayer->DisableEmoji(jo);
    });
}

void MultiplayerPlayersController::EnableEmojiForOpponents(int jo, int emojiID) { ShowEmoji(jo, emojiID); }

void MultiplayerPlayersController::EnableEmojiForPlayer() {
    EmojiTaunt* selector = gameHud_Multiplayer ? gameHud_Multiplayer->emojiTaunt.Get() : nullptr;
    // While the player waits for the result no cooldown is started, but the emoji is still shown
    // below. The routine runs on the selector, and its handle is kept in buttonCoolDown.
    if (selector && GameManager::_gameStatus != GameStatus::WaitingForResult) buttonCoolDown = selector->StartRoutine(selector->StartButtonCoolDown());
    ShowEmoji(playerJoinOrder, GameManager::instance->emojiTauntIndex);
}

void MultiplayerPlayersController::UpdateEmojiCheckPointTransform(int index) {
    if (gameHud_Multiplayer) gameHud_Multiplayer->UpdateEmojiCheckPointTransform(index);
}

// ---- laps ----

void MultiplayerPlayersController::UpdateLapData(const LapData& data) {
    if (gameHud_Multiplayer) gameHud_Multiplayer->UpdateLapData(data);
}

void MultiplayerPlayersController::UpdateLapData(int jo, float rc_t, int l_c) {
    if (gameHud_Multiplayer) gameHud_Multiplayer->UpdateLapData(jo, rc_t, l_c);
    // Besides updating the HUD, this overload puts the racer's extra movement delay back to its
    // default factor, which the overload taking a LapData does not do.
    if (NetworkIdentity* racer = FindRacer(jo)) racer->opponentCarMovementSyncExtraDelayFactor = NetworkIdentity::OPP_CAR_MOVEMENT_DELAY_FACTOR;
}

} // namespace zento

#include "game/combat/PowerupManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/social/EmojiTaunt.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/world/GamePlayVFX.h"

// Shows the opponents' actions on their cars and in the HUD, and passes the local player's shots on to the server.
namespace zento {

// ---- weapons and health ----

void MultiplayerPlayersController::SendDataOnWeaponFire(const std::string& data) {
    if (MySocketManager* server = MySocketManager::instance) server->EmitOnWeaponFire(data);
}

void MultiplayerPlayersController::EmitDataOnWeaponImpact(const std::string& playerID) {
    if (MySocketManager* server = MySocketManager::instance) server->EmitOnWeaponImpact(playerID);
}

void MultiplayerPlayersController::OnReceiveWeaponFire(int jo, const std::vector<std::string>& data) {
    const NetworkIdentity* racer = Racer(jo);
    if (racer && racer->baseWeaponHandler) racer->baseWeaponHandler->StartRoutine(racer->baseWeaponHandler->ReceiveProjectileStringData(data));
}

void MultiplayerPlayersController::KeepHealth(int jo, float health) {
    if (jo >= 0 && size_t(jo) < healthLeft.c_h.size()) healthLeft.c_h[size_t(jo)] = health;
}

void MultiplayerPlayersController::OnReceiveWeaponImpact(int jo, float health) {
    KeepHealth(jo, health);
    const NetworkIdentity* racer = Racer(jo);
    if (!racer || !racer->baseWeaponHandler) return;
    racer->baseWeaponHandler->ReceivePlayerHealthData(jo, health);
    if (racer->healthBarHandler) racer->healthBarHandler->ReceiveOpponentImpactData(jo, health, racer->baseWeaponHandler->MaxPlayerHealth());
}

void MultiplayerPlayersController::ValidataWeaponData(int roundsInMagazine, int ammunitionLeft) {
    const NetworkIdentity* local = Racer(playerJoinOrder);
    if (local && local->baseWeaponHandler) local->baseWeaponHandler->ValidataWeaponData(roundsInMagazine, ammunitionLeft);
}

void MultiplayerPlayersController::EnableHealthHandlerOnReconnect(int jo, float health, float maxHealth) {
    NetworkIdentity* racer = Racer(jo);
    if (!racer || racer->_carMaker->carDetails->wp_id == 0 || !racer->healthBarHandler || !racer->baseWeaponHandler) return;
    racer->baseWeaponHandler->InitHealth(health, maxHealth);
    ShowHealthBar(*racer, health, maxHealth);
    EnableBaseWeaponHandler(*racer);
}

void MultiplayerPlayersController::ShowCarShieldEffect(int jo, float health) {
    KeepHealth(jo, health); // the car may be rebuilt before the shield ends
    const NetworkIdentity* racer = Racer(jo);
    if (!racer || !racer->baseWeaponHandler) return;
    if (CarControl* car = racer->baseWeaponHandler->carControl) car->StartRecovery();
    StartRoutine(ShieldCar(jo, racer->baseWeaponHandler, racer->shieldGO, health));
}

// Shows the shield around a car for some seconds and then sets its health. The car may be removed in the meantime.
Routine MultiplayerPlayersController::ShieldCar(int jo, Ref<BaseWeaponHandler> weapon, Ref<SceneObject> shield, float health) {
    const auto show = [&](bool isShown) {
        if (shield) shield->SetActive(isShown);
    };
    weapon->isShieldActive = true;
    co_await RealSeconds(1);
    show(true);
    co_await RealSeconds(4);
    show(false);
    if (!weapon) co_return;
    weapon->isShieldActive = false;
    OnReceiveWeaponImpact(jo, health);
}

// ---- effects of cars ----

void MultiplayerPlayersController::OpponentImmortalCarFX(int jo, int type, int active) {
    const NetworkIdentity* racer = Racer(jo);
    const CameraControls* camera = CameraControls::instance;
    constexpr float visibleTo = 250; // m
    if (!racer || !racer->_car || !racer->_carControlBase || !camera) return;
    GamePlayVFX* effects = racer->_carControlBase->gVfx;
    if (!effects || Distance(camera->transform.Position(), racer->_car->transform.Position()) >= visibleTo) return;
    enum { Invisibility, WheelFlames, SingleNitrous, DoubleNitrous };
    switch (type) {
    case Invisibility: return effects->ToggleSpecialEffectsOpponent(active, *racer->_carMaker);
    case WheelFlames: return effects->RoadFlameOpponent(active, *racer->_carMaker);
    case SingleNitrous:
        effects->OpponentMinNitrous(1, true);
        effects->CallAfter(2, [effects] { effects->OpponentMinNitrous(1, false); });
        return;
    case DoubleNitrous:
        effects->OpponentMaxNitrous(1, true);
        effects->CallAfter(6, [effects] { effects->OpponentMaxNitrous(1, false); });
        return;
    default: return;
    }
}

void MultiplayerPlayersController::StopOpponentNitrousEffect(int jo) {
    const CarControlBase* car = thisCarControl(jo);
    if (!car || !car->gVfx) return;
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
    constexpr float shown = 3; // s
    CallAfter(shown, [this, jo] {
        if (gameHud_Multiplayer) gameHud_Multiplayer->DisableEmoji(jo);
    });
}

void MultiplayerPlayersController::EnableEmojiForOpponents(int jo, int emojiID) { ShowEmoji(jo, emojiID); }

void MultiplayerPlayersController::EnableEmojiForPlayer() {
    EmojiTaunt* selector = gameHud_Multiplayer ? gameHud_Multiplayer->emojiTaunt.Get() : nullptr;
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
    if (NetworkIdentity* racer = Racer(jo)) racer->opponentCarMovementSyncExtraDelayFactor = NetworkIdentity::OPP_CAR_MOVEMENT_DELAY_FACTOR;
}

} // namespace zento

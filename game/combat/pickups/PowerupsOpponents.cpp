#include "engine/time/Time.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/combat/pickups/Powerups.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"

// This part of Powerups handles the pickups that opponents take. The race server reports which opponent has taken which pickup.
namespace zento {

bool Powerups::OnOpponentCollectPowerUp(int index, int joinOrder) {
    if (index != positionListIndex) return false;
    ApplyToOpponent(joinOrder);
    return true;
}

void Powerups::ApplyToOpponent(int joinOrder) {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const bool isSpectated = players && joinOrder == players->spectatingPlayersJoinOrder;
    collidedCar = players ? players->thisCarControl(joinOrder) : nullptr;
    switch (powerupType) {
    case PowerUpType::None:
    case PowerUpType::Changer: break;
    case PowerUpType::Boost:
    case PowerUpType::Drag:
    case PowerUpType::Ramp: AddOpponentToPad(joinOrder); break;
    case PowerUpType::Key:
        if (!isTriggered) SpawnMysteryBox(true); // if the local car has taken the key, too, the box already exists
        break;
    case PowerUpType::Teleport:
        if (isSpectated) OnSpectatingOpponentTeleportEntry(joinOrder);
        break;
    case PowerUpType::Bomb:
    case PowerUpType::Box: TriggerBombOrBoxForOpponent(joinOrder, isSpectated); break;
    default: GiveTokenToOpponent(joinOrder); break;
    }
}

// ---- bombs, boxes and tokens ----

void Powerups::TriggerBombOrBoxForOpponent(int joinOrder, bool isSpectated) {
    const bool isVisible = isActive && object.IsActive();
    if (!isVisible) { // a hidden pickup needs no animation
        World::Destroy(&object);
        return;
    }
    if (isTriggered) return; // the local car has already taken the pickup
    if (powerupType == PowerUpType::Box) {
        GiveBoxContentToOpponent(joinOrder);
    } else {
        Explode();
        CameraControls* camera = CameraControls::instance;
        if (camera && isSpectated) camera->startLookAt = true;
    }
    PlayAnimation();
}

void Powerups::GiveBoxContentToOpponent(int joinOrder) {
    Powerups* content = FindBoxContent();
    if (content) content->OnOpponentCollectPowerUp(positionListIndex + 1, joinOrder);
}

// Returns the material of the opponent's car body. The repair effect changes it.
static std::shared_ptr<Material> BodyMaterialOf(int joinOrder) {
    std::shared_ptr<const Material> bodyMaterial, tyreMaterial;
    MultiplayerPlayersController::instance->GetOpponentCarsBodyAndTireMats(joinOrder, bodyMaterial, tyreMaterial);
    return std::const_pointer_cast<Material>(bodyMaterial);
}

void Powerups::GiveTokenToOpponent(int joinOrder) {
    // Hide a token on the track, because it may be placed again for another racer. Destroy a token from a mystery box.
    const bool isUsedAgain = !IsBoxContent();
    if (!collidedCar) { // the opponent has left the race
        isActive = false;
        if (isUsedAgain) object.SetActive(false);
        else World::Destroy(&object);
        return;
    }
    const auto bodyMaterial = powerupType == PowerUpType::Repair ? BodyMaterialOf(joinOrder) : nullptr;
    if (powerupType != PowerUpType::Code) PlayEffectOnCar(collidedCar->gVfx, bodyMaterial);
    if (isUsedAgain) PlayAnimation_Off();
    else PlayAnimation();
}

// ---- pads ----

void Powerups::AddOpponentToPad(int joinOrder) {
    const auto& opponents = OpponentsJoinOrder_OnPowerUp;
    const bool isOnPad = std::find(opponents.begin(), opponents.end(), joinOrder) != opponents.end();
    if (isOnPad) return;
    OpponentsJoinOrder_OnPowerUp.push_back(joinOrder);
    OpponentPowerUpStayTime.push_back(0);
}

void Powerups::RemoveOpponentFromPad(size_t opponentIndex) {
    OpponentsJoinOrder_OnPowerUp.erase(OpponentsJoinOrder_OnPowerUp.begin() + ptrdiff_t(opponentIndex));
    OpponentPowerUpStayTime.erase(OpponentPowerUpStayTime.begin() + ptrdiff_t(opponentIndex));
}

void Powerups::UpdateOpponentsOnPad(float pushDuration) {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (!players) return;
    size_t i = 0;
    while (i < OpponentsJoinOrder_OnPowerUp.size()) {
        collidedCar = players->thisCarControl(OpponentsJoinOrder_OnPowerUp[i]);
        if (!collidedCar) { // the opponent has left the race; continue with the other opponents in the next frame
            RemoveOpponentFromPad(i);
            return;
        }
        const bool isPushed = OpponentPowerUpStayTime[i] < pushDuration;
        ShowPadEffectsOnOpponent(*collidedCar, isPushed);
        if (isPushed) {
            OpponentPowerUpStayTime[i] += Time::Delta();
            ++i;
        } else {
            RemoveOpponentFromPad(i);
        }
    }
}

void Powerups::ShowPadEffectsOnOpponent(CarControlBase& car, bool isPushed) const {
    const bool isRamp = powerupType == PowerUpType::Ramp;
    const bool isDrag = !isRamp && boostPower < 0;
    car.isBoosted = isPushed && !isDrag;
    car.isDragged = isPushed && isDrag;
    GamePlayVFX* effects = car.gVfx;
    if (!effects) return;
    const CarControl* localCar = GameManager::instance->carControl;
    const float topSpeed = localCar ? localCar->carSetting.LimitForwardSpeed : 1;
    if (isRamp) effects->AirborneVfx(car.speed, topSpeed, isPushed);
    else if (isDrag && isPushed) effects->DraggerVfx();
    else effects->BoosterVfx(car.speed, topSpeed, isPushed);
}

} // namespace zento

/*
 * Plays out on this client what another racer took. A call names the pickup by its list index and
 * the racer by join order. Pads and ramps only note the racer in two parallel lists, which
 * UpdateRiders steps later to switch the car's boost or drag state and its effects. Bombs, boxes
 * and tokens are dealt with at once, and then shrink or are removed.
 */
#include "engine/time/Time.h"
#include "game/combat/PowerupManager.h"
#include "game/combat/Powerups.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/world/GamePlayVFX.h"

// What opponents take, as the race server tells it.
namespace zento {

bool Powerups::OnOpponentCollectPowerUp(int index, int jo) {
    if (index != positionListIndex) return false;
    TakenByOpponent(jo);
    return true;
}

void Powerups::TakenByOpponent(int jo) {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const bool isSpectated = players && jo == players->spectatingPlayersJoinOrder;
    collidedCar = players ? players->thisCarControl(jo) : nullptr;
    switch (powerupType) {
    case PowerUpType::None:
    case PowerUpType::Changer: return;
    case PowerUpType::Boost:
    case PowerUpType::Drag:
    case PowerUpType::Ramp:
        // A repeated report must not add the racer twice, nor start the riding time over.
        if (std::find(OpponentsJoinOrder_OnPowerUp.begin(), OpponentsJoinOrder_OnPowerUp.end(), jo) != OpponentsJoinOrder_OnPowerUp.end()) return;
        OpponentsJoinOrder_OnPowerUp.push_back(jo);
        OpponentPowerUpStayTime.push_back(0);
        return;
    case PowerUpType::Key:
        if (!isTriggered) SpawnMysteryBox(true);
        return;
    case PowerUpType::Teleport:
        if (isSpectated) OnSpectatingOpponentTeleportEntry(jo);
        return;
    case PowerUpType::Bomb:
    case PowerUpType::Box: {
        if (!isActive || !object.IsActive()) return World::Destroy(&object);
        if (isTriggered) return;
        if (powerupType == PowerUpType::Box) {
            const auto& all = PowerupManager::instance->allPowerups;
            // A box's content stands right after it in the manager's list: box 7 hands the racer
            // on to entry 8. That entry has to carry the same index, or it ignores the call.
            const size_t content = size_t(positionListIndex) + 1;
            if (content < all.size() && all[content]) all[content]->OnOpponentCollectPowerUp(int(content), jo);
        } else {
            Explode();
            if (CameraControls* camera = CameraControls::instance; camera && isSpectated) camera->startLookAt = true;
        }
        return PlayAnimation();
    }
    default: break; // tokens
    }
    // A placed pickup is kept, so that it can be placed again; the content of a box is used once
    // and goes.
    const bool isPlaced = !IsBoxContent();
    if (!collidedCar) {
        isActive = false;
        if (isPlaced) object.SetActive(false);
        else World::Destroy(&object);
        return;
    }
    std::shared_ptr<const Material> body, tyres;
    if (powerupType == PowerUpType::Repair) players->GetOpponentCarsBodyAndTireMats(jo, body, tyres);
    if (powerupType != PowerUpType::Code) ShowEffect(collidedCar->gVfx, std::const_pointer_cast<Material>(body));
    if (isPlaced) PlayAnimation_Off();
    else PlayAnimation();
}

void Powerups::UpdateRiders(float ridingTime) {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const CarControl* own = GameManager::instance->carControl;
    for (size_t i = 0; players && i < OpponentsJoinOrder_OnPowerUp.size();) {
        // Both lists lose the same entry, as they are matched by index. i stays, since the next
        // racer moves into its place.
        const auto remove = [&] {
            OpponentsJoinOrder_OnPowerUp.erase(OpponentsJoinOrder_OnPowerUp.begin() + ptrdiff_t(i));
            OpponentPowerUpStayTime.erase(OpponentPowerUpStayTime.begin() + ptrdiff_t(i));
        };
        CarControlBase* car = collidedCar = players->thisCarControl(OpponentsJoinOrder_OnPowerUp[i]);
        if (!car) return remove();
        // A racer whose time is up gets one more pass with false here, which clears both flags and
        // reaches the effects before the entry goes. With a ridingTime of 1.5 and frames of 0.5 s,
        // the times 0, 0.5 and 1 ride, and 1.5 ends it.
        const bool isRiding = OpponentPowerUpStayTime[i] < ridingTime;
        const bool isDrag = powerupType != PowerUpType::Ramp && boostPower < 0;
        car->isBoosted = isRiding && !isDrag;
        car->isDragged = isRiding && isDrag;
        if (GamePlayVFX* effects = car->gVfx) {
            const float limit = own ? own->carSetting.LimitForwardSpeed : 1;
            if (powerupType == PowerUpType::Ramp) effects->AirborneVfx(car->speed, limit, isRiding);
            else if (isDrag && isRiding) effects->DraggerVfx();
            else effects->BoosterVfx(car->speed, limit, isRiding);
        }
        if (isRiding) OpponentPowerUpStayTime[i++] += Time::Delta();
        else remove();
    }
}

} // namespace zento

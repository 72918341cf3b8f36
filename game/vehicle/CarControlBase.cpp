/*
 * Finds out what ground a wheel stands on, and controls what a car collides with and when it may
 * move. GroundCollision_FloorCheck works on the contact in `hit`, so the caller must fill `hit`
 * for the wheel in question first. FixedStep holds the car on the grid through the static
 * HoldUntilStart, which takes its vehicle as a parameter and needs no instance of this component.
 */
#include "game/vehicle/CarControlBase.h"

#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/vehicle/effects/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<CarControlBase> carControlBase("CarControlBase");

void CarControlBase::GroundCollision_FloorCheck(uint8_t& groundColliding, bool isOpponent) {
    // A wheel in the air has no collider and gets an empty tag, which ends in the last branch:
    // FloorType::None and UnknownGround.
    const std::string tag = hit.collider ? hit.collider->object.tag : "";
    groundColliding = OrdinaryGround;
    if (tag == "Road") {
        floor = FloorType::Road;
        constexpr float minSecondsOffSand = 0.1f; // another wheel may still be on the sand
        // Contact with sand at 12.00 s keeps the smoke going at 12.05 s on the road and lets it
        // stop at 12.15 s.
        const bool hasLeftSand = Time::Now() - lastSandContactTime > minSecondsOffSand;
        if (gVfx && hasLeftSand && GameManager::_gameStatus == GameStatus::Race) gVfx->SandSmoke(FloorType::Road, false);
    } else if (tag == "Ground") {
        floor = FloorType::Ground;
    } else if (tag == "Sand") {
        // `floor` keeps its old value for an opponent's car on sand, and `groundColliding` is
        // already OrdinaryGround.
        if (isOpponent) return;
        floor = FloorType::Sand;
        lastSandContactTime = Time::Now();
        if (gVfx) gVfx->SandSmoke(FloorType::Sand, true);
    } else if (tag == "PowerUpRamp") {
        groundColliding = PowerUpRampGround;
    } else if (tag == "Ramp" || tag == "RoadRamp") {
        groundColliding = RampGround;
    } else {
        floor = FloorType::None;
        groundColliding = UnknownGround;
    }
}

void CarControlBase::IgnoreCollisions(const std::vector<Ref<Collider>>& _col, const std::vector<WheelComponent>& _wCom) {
    for (Collider* ownCollider : object.GetAllInChildren<Collider>()) {
        if (ownCollider->isTrigger) continue;
        for (Collider* otherCollider : _col)
            if (otherCollider) Physics::IgnoreCollision(*ownCollider, *otherCollider);
        for (const WheelComponent& otherWheel : _wCom)
            if (otherWheel.collider) Physics::IgnoreCollision(*ownCollider, *otherWheel.collider);
    }
    // Wheel colliders never collide with each other, so this car's wheels only have to ignore the other car's body.
    for (WheelCollider* ownWheel : object.GetAllInChildren<WheelCollider>())
        for (Collider* otherCollider : _col)
            if (otherCollider) Physics::IgnoreCollision(*otherCollider, *ownWheel);
}

void CarControlBase::HoldUntilStart(RigidBody& vehicle) {
    const GameStatus status = GameManager::_gameStatus;
    const bool isWaiting = status == GameStatus::AssetsDownloading || status == GameStatus::Intro;
    // The vertical axis stays free, so the car can still settle on its suspension. The other axes
    // are released in the first step with another status.
    vehicle.movableAxes = isWaiting ? Vector3::Up() : Vector3{1, 1, 1};
}

void CarControlBase::FixedStep() {
    if (myRigidbody) HoldUntilStart(*myRigidbody);
}

void CarControlBase::Destroyed() {
    _collider.clear();
    gVfx = nullptr;
    myRigidbody = nullptr;
    _floorTypeUpdate = nullptr;
}

} // namespace zento

#include "game/vehicle/CarControlBase.h"

#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/world/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<CarControlBase> carControlBase("CarControlBase");

void CarControlBase::GroundCollision_FloorCheck(uint8_t& groundColliding, bool isOpponent) {
    const std::string tag = hit.collider ? hit.collider->object.tag : "";
    groundColliding = 1;
    if (tag == "Road") {
        floor = FloorType::Road;
        constexpr float sameStep = 0.1f; // s: another wheel may be on the sand
        const bool hasLeftSand = Time::Now() - sandTouched > sameStep;
        if (gVfx && hasLeftSand && GameManager::_gameStatus == GameStatus::Race) gVfx->SandSmoke(FloorType::Road, false);
    } else if (tag == "Ground") {
        floor = FloorType::Ground;
    } else if (tag == "Sand") {
        if (isOpponent) return;
        floor = FloorType::Sand;
        sandTouched = Time::Now();
        if (gVfx) gVfx->SandSmoke(FloorType::Sand, true);
    } else if (tag == "PowerUpRamp") {
        groundColliding = 3;
    } else if (tag == "Ramp" || tag == "RoadRamp") {
        groundColliding = 2;
    } else {
        floor = FloorType::None;
        groundColliding = 0;
    }
}

void CarControlBase::IgnoreCollisions(const std::vector<Ref<Collider>>& _col, const std::vector<WheelComponent>& _wCom) {
    for (Collider* own : object.GetAllInChildren<Collider>()) {
        if (own->isTrigger) continue;
        for (Collider* other : _col)
            if (other) Physics::IgnoreCollision(*own, *other);
        for (const WheelComponent& other : _wCom)
            if (other.collider) Physics::IgnoreCollision(*own, *other.collider);
    }
    for (WheelCollider* own : object.GetAllInChildren<WheelCollider>()) // wheels never touch wheels
        for (Collider* other : _col)
            if (other) Physics::IgnoreCollision(*other, *own);
}

// Few grids are level, and it may take long until everybody has loaded.
void CarControlBase::HoldUntilStart(RigidBody& vehicle) {
    const GameStatus status = GameManager::_gameStatus;
    const bool waits = status == GameStatus::AssetsDownloading || status == GameStatus::Intro;
    vehicle.movableAxes = waits ? Vector3::Up() : Vector3{1, 1, 1};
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

/*
 * Turns a vehicle that passes close to the car into a near miss. Entering the zone adds the
 * collider to one list and a false flag to a second one at the same index, and the flag can be set
 * from outside while the vehicle is in the zone. Leaving removes both entries and, if the flag is
 * still false during a race, updates the commentary, the score, the nitrous and the missions.
 */
#include "game/race/NearMissCheck.h"

#include "engine/physics/Collider.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/ScoreManager.h"
#include "game/race/hud/InGameCommentry.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"

namespace zento {

static const RegisterComponent<NearMissCheck> nearMissCheck("NearMissCheck");

// Updates everything that near misses count for: the commentary, the score, the nitrous and the missions.
static void CountNearMiss(const std::string& vehicleName) {
    constexpr int nearMissComment = 4;
    constexpr int policeNearMissComment = 5;
    const AiCarContrtoller* vehicle = TrafficCarManager::Find(vehicleName);
    // If no vehicle is found under this name, the near miss gets the ordinary comment and still
    // counts.
    const bool isPolice = vehicle && vehicle->vehicleModel == VehicleType::Police_Car;
    InGameCommentry::commentaryType.Raise(isPolice ? policeNearMissComment : nearMissComment);

    if (ScoreManager::instance && ScoreManager::instance->racerScript) ScoreManager::instance->racerScript->NearMissed();
    const CarControl* car = GameManager::instance->carControl;
    if (car && car->carNitrous) car->carNitrous->AddNitrosForNearMiss();
    if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndTrack_NearMiss_MissionData(1);
}

void NearMissCheck::TriggerEntered(Collider& other) {
    if (other.object.tag != "AIVehicle") return;
    nearColliders.push_back(&other);
    objectCollided.push_back(false);
}

void NearMissCheck::TriggerLeft(Collider& other) {
    if (other.object.tag != "AIVehicle") return;
    const auto isLeavingCollider = [&](const Ref<Collider>& collider) { return collider.Get() == &other; };
    const auto found = std::find_if(nearColliders.begin(), nearColliders.end(), isLeavingCollider);
    if (found == nearColliders.end()) return;
    const auto colliderIndex = found - nearColliders.begin();
    // Read before the erasing below. Both lists must lose the same index, or the remaining flags
    // would belong to the wrong vehicles.
    const bool hasTouchedCar = objectCollided[size_t(colliderIndex)];
    nearColliders.erase(found);
    objectCollided.erase(objectCollided.begin() + colliderIndex);

    // Checked only after the removal, so a vehicle that leaves outside a race doesn't stay in the
    // lists.
    const bool isRacing = GameManager::_gameStatus == GameStatus::Race;
    if (isRacing && !hasTouchedCar) CountNearMiss(other.object.name);
}

} // namespace zento

#include "game/race/NearMissCheck.h"

#include "engine/physics/Collider.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/race/InGameCommentry.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"

namespace zento {

static const RegisterComponent<NearMissCheck> nearMissCheck("NearMissCheck");

void NearMissCheck::TriggerEntered(Collider& other) {
    if (other.object.tag != "AIVehicle") return;
    nearColliders.push_back(&other);
    objectCollided.push_back(false);
}

void NearMissCheck::TriggerLeft(Collider& other) {
    if (other.object.tag != "AIVehicle") return;
    const auto found = std::find_if(nearColliders.begin(), nearColliders.end(), [&](const Ref<Collider>& near) { return near.Get() == &other; });
    if (found == nearColliders.end()) return;
    const auto place = found - nearColliders.begin();
    const bool wasTouched = objectCollided[size_t(place)];
    nearColliders.erase(found);
    objectCollided.erase(objectCollided.begin() + place);
    if (wasTouched || GameManager::_gameStatus != GameStatus::Race) return;

    const AiCarContrtoller* vehicle = TrafficCarManager::Find(other.object.name);
    const bool isPolice = vehicle && vehicle->vehicleModel == VehicleType::Police_Car;
    InGameCommentry::commentaryType.Raise(isPolice ? 5 : 4);
    if (ScoreManager::instance && ScoreManager::instance->racerScript) ScoreManager::instance->racerScript->NearMissed();
    const CarControl* car = GameManager::instance->carControl;
    if (car && car->carNitrous) car->carNitrous->AddNitrosForNearMiss();
    if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndTrack_NearMiss_MissionData(1);
}

} // namespace zento

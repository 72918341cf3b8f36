#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/PoliceCar.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/VehicleSensor.h"
#include "game/vehicle/CarControl.h"
#include "game/world/ParticlesController.h"

namespace zento {

// ---- wheels ----

void AiCarContrtoller::TireVisuals() {
    const bool takesReverse = sensorScript && sensorScript->takeReverse;
    const float degrees = currentSpeed / (currentSpeed > 20 ? 3 : 1.2f) * Time::Delta() * 70 * (takesReverse ? -1 : 1);
    for (size_t i = 0; i < tireMeshes.size(); ++i)
        if (tireMeshes[i]) tireMeshes[i]->transform.Rotate(Vector3{i % 2 == 0 ? degrees : -degrees, 0, 0});
    if (vehicleModel != VehicleType::Car && particlesController) ShowSmokeEffect();

    const float demand = sensorScript && sensorScript->isObstacleInPath ? float(sensorScript->turnmultiplyer) : turnAI;
    for (SceneObject* parent : turnableTireMeshParents) {
        if (!parent) continue;
        Vector3 angles = parent->transform.LocalEuler();
        angles.y = std::min(desiredTurning, maxTurnAngle) * demand;
        parent->transform.SetLocalRotation(Slerp(parent->transform.LocalRotation(), Quaternion::FromEuler(angles), slerpTime));
    }
}

void AiCarContrtoller::TirePositionUpdate() {
    for (size_t i = 0; i < wheels.size(); ++i) {
        const WheelCollider* wheel = wheels[i];
        SceneObject* model = wheelComponent[i];
        if (!wheel || !model) continue;
        const auto& contact = wheel->GroundContact();
        if (!contact) {
            model->transform.SetLocalPosition({});
            continue;
        }
        const float above = Dot(model->transform.Position() - contact->point, transform.Up()) / transform.Scale().y;
        const float height = model->transform.LocalPosition().y - (above - wheel->radius);
        model->transform.SetLocalPosition({0, Clamp(height, -10.0f, wheel->transform.LocalPosition().y), 0});
    }
}

void AiCarContrtoller::CountdownWheelRotate() {
    if (!IsBot()) return;
    const float degrees = Time::Delta() * 2100;
    for (size_t i = 2; i < tireMeshes.size(); ++i)
        if (tireMeshes[i]) tireMeshes[i]->transform.Rotate(Vector3{i % 2 == 0 ? degrees : -degrees, 0, 0});
}

// ---- smoke ----

void AiCarContrtoller::StopSmoke() {
    if (!isTyreSmokeOn) return;
    isTyreSmokeOn = isDrifting = false;
    if (particlesController) particlesController->TyreSmoke(FloorType::Road, 0, currentSpeedFactor, TyreSmokeKind::drift);
}

void AiCarContrtoller::ShowSmokeEffect() {
    constexpr float farthest = 100, beside = 5; // m
    constexpr float slide = 0.12f;
    const CarControl* car = TrafficCarManager::instance ? TrafficCarManager::instance->playerCar.Get() : nullptr;
    const auto isSliding = [](const WheelCollider* wheel) { return wheel->IsGrounded() && std::abs(wheel->GroundContact()->sidewaysSlip) > slide; };
    const auto isOnGround = [](const WheelCollider* wheel) { return wheel->IsGrounded(); };
    bool smokes = false;
    if (IsPolice()) {
        smokes = IsPoliceStopping() && std::any_of(wheels.begin(), wheels.end(), isOnGround);
    } else if (car && brakeAI != 0 && currentSpeed > 1) {
        const Vector3 place = car->transform.ToLocalPoint(transform.Position());
        const bool isSeen = place.Length() < beside || (place.Length() < farthest && place.z > 0);
        smokes = isSeen && std::any_of(wheels.begin(), wheels.end(), isSliding);
    }
    if (!smokes) return StopSmoke();
    isTyreSmokeOn = true;
    isDrifting = IsBot();
    particlesController->TyreSmoke(car ? car->floor : FloorType::Road, currentSpeed / 100, currentSpeedFactor, TyreSmokeKind::drift);
}

// ---- lights ----

void AiCarContrtoller::SetBrakeLight(float intensity) {
    if (brakeLightMesh) brakeLightMesh->OwnMaterial().SetColour("_EmissionColor", (brakeLightColor * intensity).WithAlpha(1));
}

void AiCarContrtoller::UpdateBrakeLights() {
    const bool brakes = brakeAI != 0 || !canUpdateTransform;
    if (brakes == isLightEnabled) return;
    isLightEnabled = brakes;
    SetBrakeLight(tailLightIntensity * (brakes ? intensityMultiplier : 1));
}

void AiCarContrtoller::UpdateLights() {
    constexpr float farthest = 100; // m
    if (!isNightMode || !nightLights) return;
    const SceneObject* car = GameManager::instance->carTransform;
    nightLights->SetActive(car && Distance(car->transform.Position(), transform.Position()) < farthest);
}

} // namespace zento

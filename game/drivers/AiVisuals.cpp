/*
 * Turns the driving state of a vehicle, such as its speed, steering, braking and ground contact,
 * into what can be seen of it. TireVisuals spins and steers the wheels and also drives the smoke,
 * while wheel height, the countdown spin and the lights have their own entry points. The position
 * of the player's car decides whether a bot's smoke and the night lights are shown. Smoke and
 * brake lights remember whether they are on, so that switching happens only on a change.
 */
#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/PoliceCar.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/VehicleSensor.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/effects/ParticlesController.h"

// The wheels, tyre smoke and lights of bots, traffic and police.
namespace zento {

// ---- wheels ----

// Spins the models of the wheels from the given index on.
void AiCarContrtoller::SpinWheelModels(float degrees, size_t firstWheel) {
    for (size_t i = firstWheel; i < tireMeshes.size(); ++i) {
        if (!tireMeshes[i]) continue;
        const bool isTurnedRound = i % 2 == 1; // every second model is turned by 180 degrees in its template
        tireMeshes[i]->transform.Rotate(Vector3{isTurnedRound ? -degrees : degrees, 0, 0});
    }
}

void AiCarContrtoller::TireVisuals() {
    // The divisor depends on the speed: 12 gives 12 / 1.2 * 70 = 700 degrees per second, and 60
    // gives 60 / 3 * 70 = 1400.
    const float spinReduction = currentSpeed > 20 ? 3 : 1.2f;
    const float direction = carVelocity.z < 0 ? -1 : 1;
    SpinWheelModels(currentSpeed / spinReduction * Time::Delta() * 70 * direction, 0);
    // ShowSmokeEffect uses particlesController without a check of its own, so it has to be tested
    // here.
    if (vehicleModel != VehicleType::Car && particlesController) ShowSmokeEffect();

    for (SceneObject* frontWheel : turnableTireMeshParents) {
        if (!frontWheel) continue;
        Vector3 angles = frontWheel->transform.LocalEuler();
        angles.y = std::min(desiredTurning, maxTurnAngle) * SteeringDemand();
        // Each call covers only the share slerpTime of the remaining angle, so the wheels turn
        // gradually instead of jumping.
        frontWheel->transform.SetLocalRotation(Slerp(frontWheel->transform.LocalRotation(), Quaternion::FromEuler(angles), slerpTime));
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
        // Dividing by the scale converts the height to the model's local units. The model then
        // moves by the difference from the radius: at a height of 0.5 with a radius of 0.35, it
        // drops by 0.15. The clamp keeps it from rising above its collider.
        const float heightAboveGround = Dot(model->transform.Position() - contact->point, transform.Up()) / transform.Scale().y;
        const float localHeight = model->transform.LocalPosition().y - (heightAboveGround - wheel->radius);
        model->transform.SetLocalPosition({0, Clamp(localHeight, -10.0f, wheel->transform.LocalPosition().y), 0});
    }
}

void AiCarContrtoller::CountdownWheelRotate() {
    constexpr float degreesPerSecond = 2100;
    constexpr size_t firstBackWheel = 2;
    // Starting at index 2 leaves the front wheels still, so tireMeshes must list them first.
    if (IsBot()) SpinWheelModels(Time::Delta() * degreesPerSecond, firstBackWheel);
}

// ---- smoke ----

static const CarControl* LocalPlayersCar() {
    const TrafficCarManager* traffic = TrafficCarManager::instance;
    return traffic ? traffic->playerCar.Get() : nullptr;
}

void AiCarContrtoller::ShowSmokeEffect() {
    if (!AreTyresSmoking()) {
        StopSmoke();
        return;
    }
    isTyreSmokeOn = true;
    isDrifting = IsBot();
    const CarControl* playerCar = LocalPlayersCar();
    // The smoke takes the floor under the player's car, not the one under this vehicle, and falls
    // back to road if there is no player car.
    const FloorType floor = playerCar ? playerCar->floor : FloorType::Road;
    particlesController->TyreSmoke(floor, currentSpeed / 100, currentSpeedFactor, TyreSmokeKind::drift);
}

// Police cars smoke while they stop in front of their target. Bots smoke if they slide while braking and the player can see them.
bool AiCarContrtoller::AreTyresSmoking() const {
    if (IsPolice()) {
        const auto isOnGround = [](const WheelCollider* wheel) { return wheel->IsGrounded(); };
        return IsPoliceStopping() && std::any_of(wheels.begin(), wheels.end(), isOnGround);
    }
    const CarControl* playerCar = LocalPlayersCar();
    if (!playerCar || brakeAI == 0 || currentSpeed <= 1) return false;

    constexpr float maxDistanceAhead = 100, maxDistanceBeside = 5; // m
    const Vector3 fromPlayer = playerCar->transform.ToLocalPoint(transform.Position());
    // In the player's local space a positive z is ahead. A bot 30 m ahead counts as visible, but
    // one 30 m behind doesn't.
    const bool isInFront = fromPlayer.z > 0 && fromPlayer.Length() < maxDistanceAhead;
    const bool isVisible = isInFront || fromPlayer.Length() < maxDistanceBeside;

    constexpr float minSlip = 0.12f;
    // IsGrounded must be tested first, because a wheel in the air has no contact to read the slip
    // from.
    const auto isSliding = [](const WheelCollider* wheel) { return wheel->IsGrounded() && std::abs(wheel->GroundContact()->sidewaysSlip) > minSlip; };
    return isVisible && std::any_of(wheels.begin(), wheels.end(), isSliding);
}

void AiCarContrtoller::StopSmoke() {
    // Sends the zero strength once, when the smoke goes off, and not on every later call.
    if (!isTyreSmokeOn) return;
    isTyreSmokeOn = isDrifting = false;
    if (particlesController) particlesController->TyreSmoke(FloorType::Road, 0, currentSpeedFactor, TyreSmokeKind::drift);
}

// ---- lights ----

void AiCarContrtoller::SetBrakeLightIntensity(float intensity) {
    // The intensity is meant for the colour only, so alpha is set back to 1 after the
    // multiplication.
    const Colour emission = (brakeLightColor * intensity).WithAlpha(1);
    for (MeshView* mesh : {brakeLightMesh.Get(), distantBrakeLightMesh.Get()})
        if (mesh) mesh->OwnMaterial().SetColour("_EmissionColor", emission);
}

void AiCarContrtoller::UpdateBrakeLights() {
    const bool isBraking = brakeAI != 0 || !canUpdateTransform;
    if (isBraking == isLightEnabled) return;
    isLightEnabled = isBraking;
    // Without braking the lights keep their tail light glow. With an intensity of 2 and a
    // multiplier of 3, braking raises it from 2 to 6.
    SetBrakeLightIntensity(tailLightIntensity * (isBraking ? intensityMultiplier : 1));
}

void AiCarContrtoller::UpdateLights() {
    constexpr float maxDistance = 100; // m; the lights aren't worth drawing further away
    if (!isNightMode || !nightLights) return;
    const SceneObject* playerCar = GameManager::instance->carTransform;
    // Without a player car the lights are switched off.
    nightLights->SetActive(playerCar && Distance(playerCar->transform.Position(), transform.Position()) < maxDistance);
}

} // namespace zento

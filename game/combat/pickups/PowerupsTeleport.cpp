#include "engine/physics/RigidBody.h"
#include "game/combat/pickups/Powerups.h"
#include "game/combat/pickups/TeleportController.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/CameraControls.h"

// This part of Powerups moves cars through a teleport. A teleport has only one portal. The portal closes around the car, moves to the exit
// and opens again.
namespace zento {

static constexpr float openMeshScale = 1, openParticleScale = 2;

struct Scaling {
    float scale;    // final scale
    float start;    // seconds from the start of the sequence
    float duration; // seconds
};

static void AddScaling(Sequence& sequence, const Ref<SceneObject>& part, const Scaling& scaling) {
    if (part) sequence.Insert(scaling.start, TweenScale(part->transform, scaling.scale, scaling.duration));
}

// Scales only the visible parts of a car. If the colliders were scaled, the wheels would push the car off the road.
static void AddCarScaling(Sequence& sequence, const Ref<SceneObject>& car, const Scaling& scaling) {
    if (!car) return;
    for (const char* part : {"BaseCar", "WheelModels", "BlobShadowProjector"}) AddScaling(sequence, car->Find(part), scaling);
}

static void SetPortalRunning(const Ref<SceneObject>& particles, bool isRunning) {
    TeleportController* portal = particles ? particles->Get<TeleportController>() : nullptr;
    if (!portal) return;
    if (isRunning) portal->StartTeleport();
    else portal->StopTeleport();
}

// ---- entering ----

void Powerups::TeleportTriggerEnter() {
    const bool isTeleporting = bool(teleportAnimation); // true if another collider of the car has already triggered the teleport
    if (isTeleporting || !IsEnteredFromFront()) return;
    AnnounceAndCountPickup();
    GameManager& game = *GameManager::instance;
    RigidBody& body = *game.carControl->myRigidbody;
    constexpr float minSpeed = 30;       // km/h
    constexpr float speedOfSlowCar = 30; // m/s; slow cars are accelerated to this speed
    const bool isSlow = game.carControl->speed <= minSpeed;
    if (isSlow) body.SetVelocity(transform.Forward() * -speedOfSlowCar); // the car drives against the portal's forward direction
    const float speed = body.Velocity().Length();
    game.isTriggeredteleport = true;

    const Ref<SceneObject> car = game.carTransform;
    constexpr float delay = 0, carScale = 0.05f;
    StartEntryAnimation(car, delay, carScale);
    teleportAnimation.Then([this, car, speed] { TeleportLocalCar(car, speed); });
}

void Powerups::OnSpectatingOpponentTeleportEntry(int joinOrder) {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const Ref<SceneObject> car = players ? players->GetOpponentTransform(joinOrder) : nullptr;
    if (!car) return;
    GameManager::instance->isTriggeredteleport = true;
    constexpr float delay = 0.2f, carScale = 0.01f;
    StartEntryAnimation(car, delay, carScale);
    teleportAnimation.Then([this, car] { OpenTeleportExitForOpponent(car); });
}

void Powerups::StartEntryAnimation(const Ref<SceneObject>& car, float delay, float carScale) {
    SetPortalRunning(teleportParticle, false);
    teleportAnimation = TweenSequence(this);
    teleportAnimation.InRealTime();
    AddScaling(teleportAnimation, teleportMesh, {.scale = 0, .start = delay, .duration = 0.5f});
    AddScaling(teleportAnimation, teleportParticle, {.scale = 0, .start = delay, .duration = 0.5f});
    AddCarScaling(teleportAnimation, car, {.scale = carScale, .start = delay, .duration = 0.2f});
}

// ---- leaving ----

void Powerups::TeleportLocalCar(Ref<SceneObject> car, float exitSpeed) {
    if (!car) return;
    MovePortalToExit();
    if (RigidBody* body = car->Get<RigidBody>()) {
        body->Teleport(transform.Position(), transform.Rotation());
        body->SetVelocity(transform.Forward() * exitSpeed);
        body->SetAngularVelocity({});
    }
    if (CameraControls* camera = CameraControls::instance) camera->TeleportCameraSnapping();
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnExitTeleportUpdateTrackPointIndex();
    GameManager::instance->isTriggeredteleport = false;
    StartExitAnimation(car);
}

// Moves only the portal to the exit. The opponent's car follows the positions that the server sends.
void Powerups::OpenTeleportExitForOpponent(Ref<SceneObject> car) {
    MovePortalToExit();
    GameManager::instance->isTriggeredteleport = false;
    StartExitAnimation(car);
}

void Powerups::MovePortalToExit() {
    if (!teleportExit) return;
    object.SetParent(teleportExit, SceneObject::KeepPose::Local);
    transform.SetLocalPosition(Vector3::Up());
    transform.SetLocalRotation({});
}

void Powerups::StartExitAnimation(Ref<SceneObject> car) {
    SetPortalRunning(teleportParticle, true);
    teleportAnimation = TweenSequence(this);
    // Open the portal and let the car grow. Then close the portal.
    AddScaling(teleportAnimation, teleportMesh, {.scale = openMeshScale, .start = 0, .duration = 0.5f});
    AddScaling(teleportAnimation, teleportParticle, {.scale = openParticleScale, .start = 0, .duration = 0.5f});
    AddCarScaling(teleportAnimation, car, {.scale = 1, .start = 0, .duration = 0.5f});
    AddScaling(teleportAnimation, teleportMesh, {.scale = 0, .start = 0.5f, .duration = 0.5f});
    AddScaling(teleportAnimation, teleportParticle, {.scale = 0, .start = 0.5f, .duration = 0.5f});
    teleportAnimation.Then([this] {
        if (CameraControls* camera = CameraControls::instance) camera->teleportedJustNow = false;
        // Particles don't shrink with the portal. They would stay visible as a ball of light above the road.
        if (teleportParticle) teleportParticle->SetActive(false);
        isActive = false;
    });
}

} // namespace zento

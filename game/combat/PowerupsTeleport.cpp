/*
 * Takes a car through a teleport in two timed sequences. The first shrinks the portal and the
 * visible parts of the car; then the pickup itself moves to the exit, isTriggeredteleport is
 * lowered, and LeaveExit starts the second, which opens the portal, closes it and retires the
 * pickup. For the local car the rigid body is moved too, while for a spectated opponent only the
 * looks and the flag are handled.
 */
#include "engine/physics/RigidBody.h"
#include "game/combat/Powerups.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/world/TeleportController.h"

// The way through a teleport: it closes round the car, moves to its exit, and opens there.
namespace zento {

static constexpr float openedMesh = 1, openedParticles = 2;

static void Scale(Sequence& sequence, float start, const Ref<SceneObject>& part, float to, float seconds) {
    if (part) sequence.Insert(start, TweenScale(part->transform, to, seconds));
}

// What is seen of a car; its colliders keep their size, or its wheels would push it off the road.
static void ScaleCar(Sequence& sequence, float start, const Ref<SceneObject>& car, float to, float seconds) {
    for (const char* part : {"BaseCar", "WheelModels", "BlobShadowProjector"})
        if (car) Scale(sequence, start, car->Find(part), to, seconds);
}

static void LetWhirl(const Ref<SceneObject>& particles, bool isOpen) {
    TeleportController* portal = particles ? particles->Get<TeleportController>() : nullptr;
    if (portal && isOpen) portal->StartTeleport();
    else if (portal) portal->StopTeleport();
}

void Powerups::TeleportTriggerEnter() {
    const bool isPassing = bool(passage); // the car has several colliders
    if (isPassing || !CanDriveOnto()) return;
    ShowAsCurrent(false);
    GameManager& game = *GameManager::instance;
    RigidBody& body = *game.carControl->myRigidbody;
    constexpr float slow = 30, pace = 30; // km/h, m/s
    // A car at 30 km/h or less is set to 30 m/s, which is 108 km/h, against the pickup's forward
    // axis. The speed is read after this, so such a car also leaves at 30 m/s.
    if (game.carControl->speed <= slow) body.SetVelocity(transform.Forward() * -pace);
    const float speed = body.Velocity().Length();
    game.isTriggeredteleport = true;

    const Ref<SceneObject> car = game.carTransform;
    LetWhirl(teleportParticle, false);
    passage = TweenSequence(this);
    passage.InRealTime();
    Scale(passage, 0, teleportMesh, 0, 0.5f);
    Scale(passage, 0, teleportParticle, 0, 0.5f);
    // The car is small after 0.2 s, but the sequence lasts 0.5 s, until the portal has closed;
    // only then does the car move.
    ScaleCar(passage, 0, car, 0.05f, 0.2f);
    passage.Then([this, car, speed] {
        if (!car) return;
        // The pickup has to move first, because the car takes its new position, rotation and
        // direction from the pickup's transform.
        MoveToExit();
        if (RigidBody* moved = car->Get<RigidBody>()) {
            moved->Teleport(transform.Position(), transform.Rotation());
            moved->SetVelocity(transform.Forward() * speed);
            moved->SetAngularVelocity({});
        }
        if (CameraControls* camera = CameraControls::instance) camera->TeleportCameraSnapping();
        if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnExitTeleportUpdateTrackPointIndex();
        GameManager::instance->isTriggeredteleport = false;
        LeaveExit(car);
    });
}

void Powerups::OnSpectatingOpponentTeleportEntry(int jo) {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const Ref<SceneObject> car = players ? players->GetOpponentTransform(jo) : nullptr;
    if (!car) return;
    GameManager::instance->isTriggeredteleport = true;
    constexpr float pause = 0.2f;
    LetWhirl(teleportParticle, false);
    passage = TweenSequence(this);
    passage.InRealTime();
    // All steps start 0.2 s late here: the car is small at 0.4 s, and the portal is shut at 0.7 s,
    // when the move follows.
    Scale(passage, pause, teleportMesh, 0, 0.5f);
    Scale(passage, pause, teleportParticle, 0, 0.5f);
    ScaleCar(passage, pause, car, 0.01f, 0.2f);
    passage.Then([this, car] {
        MoveToExit();
        GameManager::instance->isTriggeredteleport = false;
        LeaveExit(car);
    });
}

void Powerups::MoveToExit() {
    // Without an exit the pickup stays where it is, and the car comes out there.
    if (!teleportExit) return;
    object.SetParent(teleportExit, SceneObject::Keep::Local);
    transform.SetLocalPosition(Vector3::Up());
    transform.SetLocalRotation({});
}

void Powerups::LeaveExit(Ref<SceneObject> car) {
    LetWhirl(teleportParticle, true);
    passage = TweenSequence(this);
    Scale(passage, 0, teleportMesh, openedMesh, 0.5f);
    Scale(passage, 0, teleportParticle, openedParticles, 0.5f);
    ScaleCar(passage, 0, car, 1, 0.5f);
    // Starts when the opening ends, so the portal is shut again at 1 s, and only then does
    // isActive fall.
    Scale(passage, 0.5f, teleportMesh, 0, 0.5f);
    Scale(passage, 0.5f, teleportParticle, 0, 0.5f);
    passage.Then([this] {
        if (CameraControls* camera = CameraControls::instance) camera->teleportedJustNow = false;
        isActive = false;
    });
}

} // namespace zento

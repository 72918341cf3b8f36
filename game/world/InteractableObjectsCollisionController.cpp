/*
 * Turns a prop from a trigger into moving bodies when a car or weapon hits it, then destroys it.
 * TriggerEntered has TakeSpeedOf store carSpeed, then KnockOver stores carDirection and picks
 * Scatter or Fly, which need both values. A slow car can instead make the prop solid until
 * ContactLeft opens it again. isKnockedOver keeps later cars from starting this twice, and Remove
 * keeps the camera's view clear until the end.
 */
#include "game/world/InteractableObjectsCollisionController.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/CameraControls.h"
#include "game/world/PushAside.h"

namespace zento {

static const RegisterComponent<InteractableObjectsCollisionController> controller("InteractableObjectsCollisionController");

void InteractableObjectsCollisionController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_interactableType", _interactableType)("hasEmission", hasEmission)("emissionLight", emissionLight)("hasTwoColliders", hasTwoColliders);
    fields("secondCollider", secondCollider)("shouldScatter", shouldScatter)("scatteredBoxes", scatteredBoxes)("scatterObjects", scatterObjects);
    fields("isLightWeight", isLightWeight)("rigidbodyMass", rigidbodyMass)("autoDestroyTime", autoDestroyTime);
    fields("vehicleWidth", vehicleWidth)("vehicleLength", vehicleLength)("vehicleHeight", vehicleHeight);
}

void InteractableObjectsCollisionController::Created() {
    col = object.Get<Collider>();
    // Without a collider col stays null, and the hit handlers test for that and do nothing.
    if (!col) return LogError(object.Path(), ": a prop needs a collider");
    col->isTrigger = true;
}

// ---- its light ----

void InteractableObjectsCollisionController::FirstFrame() {
    GameManager* game = GameManager::instance;
    if (!hasEmission || !emissionLight) return;
    if (!game || !game->isNightMap) return World::Destroy(emissionLight);
    emissionLight->SetActive(true);
    // At night the light object stays on and only its child follows the graphics setting, so
    // ShowLight runs now and again on changes.
    game->OnGraphicsChange.Add(this, &InteractableObjectsCollisionController::ShowLight);
    ShowLight();
}

void InteractableObjectsCollisionController::Destroyed() {
    // The manager can outlive this prop, so the subscription is taken back here.
    if (GameManager* game = GameManager::instance) game->OnGraphicsChange.Remove(this);
}

void InteractableObjectsCollisionController::ShowLight() {
    SceneObject* shine = emissionLight ? emissionLight->Child(0) : nullptr;
    if (!shine) return;
    const GameDataManager* data = GameDataManager::instance;
    // A low-end device shows it only when the setting is High, and not at all without settings
    // data; other devices always do.
    shine->SetActive(!GameManager::instance->lowEndDevice || (data && data->userSettings->graphics == DeviceQualitySettings::High));
}

// ---- hit by a car ----

bool InteractableObjectsCollisionController::TakeSpeedOf(const Collider& car) {
    const auto& [name, tag] = std::tie(car.object.name, car.object.tag);
    if (tag == "Player") {
        // A shown speed of 100 counts as 60.
        carSpeed = 0.6f * float(GameManager::instance->currentSpeed); // which is shown higher than it is
    } else if (tag == "Opponent") {
        carSpeed = MultiplayerPlayersController::OpponentCarSpeed(car);
    } else if (tag == "Bot" || tag == "AIVehicle") {
        // If no driver has this name, carSpeed keeps its former value, and the hit still counts as
        // a car's.
        if (const AiCarContrtoller* driver = TrafficCarManager::Find(name)) carSpeed = driver->currentSpeed;
    } else {
        return false;
    }
    return true;
}

void InteractableObjectsCollisionController::TriggerEntered(Collider& other) {
    constexpr float slow = 30; // km/h
    // TakeSpeedOf comes last because it changes carSpeed and uses the GameManager tested just
    // before it.
    if (isKnockedOver || !col || !col->isTrigger || !GameManager::instance || !TakeSpeedOf(other)) return;
    // For the player, a shown 49 gives 29.4 and is stopped, while 51 gives 30.6 and knocks the
    // prop over. isKnockedOver stays false here, so a faster hit can still do so later.
    if (!isLightWeight && !GameManager::instance->isAiControlled && carSpeed <= slow) {
        // Those that only follow their records drive through it, and would never be seen to leave it.
        col->isTrigger = other.Body() && other.Body()->isKinematic;
        return;
    }
    const auto missions = MissionsTrackingScript::instance;
    if (missions && other.object.tag == "Player") missions->CheckAndTrack_ObstacleHit_MissionData(_interactableType);
    KnockOver(other);
}

void InteractableObjectsCollisionController::KnockOver(const Collider& car) {
    isKnockedOver = true;
    const Vector3 towards = (car.transform.Position() - transform.Position()).Normalized();
    // The last argument grows from 0.5 at rest through 1.875 at 150 km/h to 3.25 from 300 on.
    PushAside(*col, -towards, Clamp01(carSpeed / 300) * 2.75f + 0.5f);
    // The push grows more slowly than the mass, so heavy props fly slower: mass 5 gives 3, or 0.6
    // per kg, and mass 50 gives 21, or 0.42. The negative height below becomes a lift once Fly and
    // Scatter negate the vector.
    const float push = rigidbodyMass / 2.5f + 1;
    carDirection = {towards.x * push, -0.2f, towards.z * push};
    if (shouldScatter) Scatter();
    else Fly();
    StartRoutine(Remove());
}

RigidBody& InteractableObjectsCollisionController::BodyOf(SceneObject& part) {
    // A part that already has a body keeps it. Mass isn't set here: Fly and OnMissileHit set it,
    // Scatter leaves it as it is.
    RigidBody* body = part.Get<RigidBody>();
    if (!body) body = &part.Add<RigidBody>();
    body->isInterpolated = body->isContinuous = true;
    body->drag = 1.5f; // so that who hit it sees it fly
    for (MeshView* view : part.GetAllInChildren<MeshView>()) view->isStatic = false;
    return *body;
}

// A bumper hits low things above their middle, and tall ones below it.
static Vector3 Tumble(const Collider& collider, Vector3 velocity) {
    constexpr float bumper = 0.5f, lowest = 0.2f; // m
    const Bounds bounds = collider.WorldBounds();
    // The floor of 0.2 keeps the division below from blowing up for flat things.
    const float half = std::max(bounds.extents.y, lowest);
    // The axis lies level, across the flight. Half a height of 0.25 gives a factor of 4, so the
    // top tips forward; 0.5 gives none; 1 gives -0.5, so it tips back.
    return Cross(Vector3::Up(), velocity) * ((bumper - half) / (half * half));
}

void InteractableObjectsCollisionController::Fly() {
    BeSolid();
    rb = &BodyOf(object);
    // Mass goes before the impulse, whose effect depends on it, and Tumble reads the velocity
    // after it.
    rb->mass = rigidbodyMass;
    rb->AddForce(-carDirection * carSpeed, ForceMode::Impulse);
    if (_interactableType == Interactables::Ball) {
        const float spin = Random::Range(1.0f, 5.0f);
        rb->SetAngularVelocity({spin, spin, spin});
    } else {
        rb->SetAngularVelocity(Tumble(*col, rb->Velocity()));
    }
}

void InteractableObjectsCollisionController::Scatter() {
    for (Collider* box : scatteredBoxes)
        if (box) box->SetEnabled(true);
    for (SceneObject* part : scatterObjects) {
        if (!part) continue;
        RigidBody& body = BodyOf(*part);
        // Each part gets a fifth of the push that Fly would give the whole prop.
        body.AddForce(-carDirection * (0.2f * carSpeed), ForceMode::Impulse);
        body.SetAngularVelocity({Random::Range(1.0f, 5.0f), Random::Range(1.0f, 5.0f), Random::Range(0.0f, 2.0f)});
    }
    // The parts have colliders of their own now, and the whole prop's would stay in their way.
    // KnockOver has already used it for PushAside.
    World::DestroyNow(col);
    if (_interactableType == Interactables::CelebrationPoppers && object.Child(0)) World::Destroy(object.Child(0));
}

void InteractableObjectsCollisionController::BeSolid() {
    col->isTrigger = false;
    if (hasTwoColliders && secondCollider) secondCollider->isTrigger = false;
}

Routine InteractableObjectsCollisionController::Remove() {
    if (emissionLight) emissionLight->SetActive(false);
    // The view is checked anew each frame because both prop and camera move. A time of 0 skips the
    // loop and removes the prop at once.
    for (const double end = Time::Now() + autoDestroyTime; Time::Now() < end; co_await NextFrame()) ClearView();
    World::Destroy(&object);
}

// A tree that falls onto the camera would hide the road.
void InteractableObjectsCollisionController::ClearView() const {
    const CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    constexpr float near = 0.5f; // times its size
    const Vector3 eye = camera->transform.Position();
    for (MeshView* view : object.GetAllInChildren<MeshView>()) {
        const Bounds bounds = view->WorldBounds();
        const Vector3 off = eye - bounds.centre, size = bounds.extents;
        // On each axis this is how far the camera is beyond the box, and 0 within it. Extents of
        // 1, 1, 1 have length 1.73, so a mesh is hidden within about 0.87 m and shown again
        // farther off.
        const Vector3 outside{std::max(std::abs(off.x) - size.x, 0.0f), std::max(std::abs(off.y) - size.y, 0.0f), std::max(std::abs(off.z) - size.z, 0.0f)};
        view->SetEnabled(outside.Length() > size.Length() * near);
    }
}

// It lets through again whom it has stopped.
void InteractableObjectsCollisionController::ContactLeft(const Contact& contact) {
    static const std::set<std::string> cars{"Player", "Opponent", "Bot", "AIVehicle"};
    // Once knocked over, the prop must stay solid, so it isn't opened again.
    if (!isKnockedOver && col && cars.contains(contact.other.object.tag)) col->isTrigger = true;
}

// ---- hit by a weapon ----

void InteractableObjectsCollisionController::OnMissileHit(Collider& hit) {
    // Whatever already has a body is left alone, which also covers a second hit on the same part.
    if (!col || hit.object.Get<RigidBody>()) return;
    isKnockedOver = true;
    rb = &BodyOf(hit.object);
    // No impulse is given here, unlike in Fly, and rigidbodyMass isn't used.
    rb->mass = 10;
    BeSolid();
    StartRoutine(Remove());
}

} // namespace zento

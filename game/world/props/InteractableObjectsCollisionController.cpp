#include "game/world/props/InteractableObjectsCollisionController.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/world/props/PushAside.h"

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
    if (!col) {
        LogError(object.Path(), ": a prop needs a collider");
        return;
    }
    col->isTrigger = true;
}

// ---- light ----

void InteractableObjectsCollisionController::FirstFrame() {
    if (!hasEmission || !emissionLight) return;
    GameManager* game = GameManager::instance;
    const bool isNight = game && game->isNightMap;
    if (!isNight) {
        World::Destroy(emissionLight);
        return;
    }
    emissionLight->SetActive(true);
    game->OnGraphicsChange.Add(this, &InteractableObjectsCollisionController::UpdateGlowVisibility);
    UpdateGlowVisibility();
}

void InteractableObjectsCollisionController::Destroyed() {
    if (GameManager* game = GameManager::instance) game->OnGraphicsChange.Remove(this);
}

void InteractableObjectsCollisionController::UpdateGlowVisibility() {
    SceneObject* glow = emissionLight ? emissionLight->Child(0) : nullptr;
    if (!glow) return;
    const GameDataManager* data = GameDataManager::instance;
    const bool hasHighGraphics = data && data->userSettings->graphics == DeviceQualitySettings::High;
    glow->SetActive(!GameManager::instance->lowEndDevice || hasHighGraphics);
}

// ---- hit by a car ----

static bool IsCar(const std::string& tag) { return tag == "Player" || tag == "Opponent" || tag == "Bot" || tag == "AIVehicle"; }

std::optional<float> InteractableObjectsCollisionController::SpeedOfCar(const Collider& collider) const {
    const std::string& tag = collider.object.tag;
    if (!IsCar(tag)) return std::nullopt;
    if (tag == "Player") {
        constexpr float realPerDisplayedSpeed = 0.6f; // `currentSpeed` is the displayed speed, which is higher than the real one
        return realPerDisplayedSpeed * float(GameManager::instance->currentSpeed);
    }
    if (tag == "Opponent") return MultiplayerPlayersController::OpponentCarSpeed(collider);
    const AiCarContrtoller* driver = TrafficCarManager::Find(collider.object.name);
    return driver ? driver->currentSpeed : carSpeed; // for an unknown driver, assume the speed of the previous car
}

void InteractableObjectsCollisionController::TriggerEntered(Collider& other) {
    if (isKnockedOver || !col || !col->isTrigger || !GameManager::instance) return;
    const std::optional<float> speed = SpeedOfCar(other);
    if (!speed) return;
    carSpeed = *speed;

    constexpr float maxStoppedSpeed = 30; // km/h; a heavy prop doesn't stop faster cars
    const bool stopsCar = !isLightWeight && !GameManager::instance->isAiControlled && carSpeed <= maxStoppedSpeed;
    if (stopsCar) {
        // Kinematic cars pass through solid props, and ContactLeft isn't called for them. The prop would then stay solid for ever.
        const bool isKinematic = other.Body() && other.Body()->isKinematic;
        col->isTrigger = isKinematic;
        return;
    }

    const auto missions = MissionsTrackingScript::instance;
    if (missions && other.object.tag == "Player") missions->CheckAndTrack_ObstacleHit_MissionData(_interactableType);
    KnockOver(other);
}

void InteractableObjectsCollisionController::KnockOver(const Collider& car) {
    isKnockedOver = true;
    const Vector3 towardsCar = (car.transform.Position() - transform.Position()).Normalized();
    constexpr float minPushDistance = 0.5f;        // metres
    constexpr float pushDistanceFromSpeed = 2.75f; // metres; added at `speedOfLongestPush`, and proportionally less at lower speeds
    constexpr float speedOfLongestPush = 300;      // km/h
    const float pushDistance = Clamp01(carSpeed / speedOfLongestPush) * pushDistanceFromSpeed + minPushDistance;
    PushAside(*col, -towardsCar, pushDistance);

    const float massFactor = rigidbodyMass / 2.5f + 1;
    carDirection = {towardsCar.x * massFactor, -0.2f, towardsCar.z * massFactor};
    if (shouldScatter) ScatterParts();
    else ThrowInOnePiece();
    StartRoutine(RemoveAfterDelay());
}

RigidBody& InteractableObjectsCollisionController::PrepareBody(SceneObject& part) {
    RigidBody* body = part.Get<RigidBody>();
    if (!body) body = &part.Add<RigidBody>();
    body->isInterpolated = true;
    body->isContinuous = true;
    body->drag = 1.5f; // the part must not fly out of the player's view
    for (MeshView* view : part.GetAllInChildren<MeshView>()) view->isStatic = false;
    return *body;
}

// Returns the angular velocity of a prop after a car's bumper has hit it, in radians per second. Low props are hit above their centre and
// tumble forwards. Tall props are hit below their centre and fall towards the car.
static Vector3 TumblingVelocity(const Collider& collider, Vector3 velocity) {
    constexpr float bumperHeight = 0.5f;  // metres
    constexpr float minHalfHeight = 0.2f; // metres
    const float halfHeight = std::max(collider.WorldBounds().extents.y, minHalfHeight);
    return Cross(Vector3::Up(), velocity) * ((bumperHeight - halfHeight) / (halfHeight * halfHeight));
}

void InteractableObjectsCollisionController::ThrowInOnePiece() {
    MakeSolid();
    rb = &PrepareBody(object);
    rb->mass = rigidbodyMass;
    rb->AddForce(-carDirection * carSpeed, ForceMode::Impulse);
    if (_interactableType == Interactables::Ball) {
        const float spin = Random::Range(1.0f, 5.0f);
        rb->SetAngularVelocity({spin, spin, spin});
    } else {
        rb->SetAngularVelocity(TumblingVelocity(*col, rb->Velocity()));
    }
}

void InteractableObjectsCollisionController::ScatterParts() {
    for (Collider* box : scatteredBoxes)
        if (box) box->SetEnabled(true);
    for (SceneObject* part : scatterObjects) {
        if (!part) continue;
        RigidBody& body = PrepareBody(*part);
        body.AddForce(-carDirection * (0.2f * carSpeed), ForceMode::Impulse);
        body.SetAngularVelocity({Random::Range(1.0f, 5.0f), Random::Range(1.0f, 5.0f), Random::Range(0.0f, 2.0f)});
    }
    World::DestroyNow(col);

    SceneObject* ribbons = _interactableType == Interactables::CelebrationPoppers ? object.Child(0) : nullptr;
    if (ribbons) World::Destroy(ribbons);
}

void InteractableObjectsCollisionController::MakeSolid() {
    col->isTrigger = false;
    if (hasTwoColliders && secondCollider) secondCollider->isTrigger = false;
}

Routine InteractableObjectsCollisionController::RemoveAfterDelay() {
    if (emissionLight) emissionLight->SetActive(false);
    const double endTime = Time::Now() + autoDestroyTime;
    while (Time::Now() < endTime) {
        HideMeshesNearCamera();
        co_await NextFrame();
    }
    World::Destroy(&object);
}

// Returns the distance from a point to the surface of a box. Returns 0 if the point is inside the box.
static float DistanceToBox(Vector3 point, const Bounds& box) {
    const Vector3 fromCentre = point - box.centre;
    const Vector3 outside{
        std::max(std::abs(fromCentre.x) - box.extents.x, 0.0f),
        std::max(std::abs(fromCentre.y) - box.extents.y, 0.0f),
        std::max(std::abs(fromCentre.z) - box.extents.z, 0.0f),
    };
    return outside.Length();
}

// Hides the meshes that are close to the camera and shows all others. A tree that falls onto the camera would cover the whole screen.
void InteractableObjectsCollisionController::HideMeshesNearCamera() const {
    const CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    for (MeshView* view : object.GetAllInChildren<MeshView>()) {
        const Bounds bounds = view->WorldBounds();
        const float minDistance = bounds.extents.Length() * 0.5f; // large parts are hidden earlier than small ones
        view->SetEnabled(DistanceToBox(camera->transform.Position(), bounds) > minDistance);
    }
}

// After a slow car was stopped and has driven back, the prop becomes a trigger again. It can then be knocked over.
void InteractableObjectsCollisionController::ContactLeft(const Contact& contact) {
    if (!isKnockedOver && col && IsCar(contact.other.object.tag)) col->isTrigger = true;
}

// ---- hit by a weapon ----

void InteractableObjectsCollisionController::OnMissileHit(Collider& hit) {
    if (!col || hit.object.Get<RigidBody>()) return;
    isKnockedOver = true;
    rb = &PrepareBody(hit.object);
    rb->mass = 10;
    MakeSolid();
    StartRoutine(RemoveAfterDelay());
}

} // namespace zento

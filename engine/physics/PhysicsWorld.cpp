#include "engine/physics/PhysicsWorld.h"

#include "engine/math/Scalar.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

PhysicsWorld& PhysicsWorld::Get() {
    static PhysicsWorld world;
    return world;
}

// ---- the Bullet world ----

namespace {

// A Bullet world that doesn't update the bounding boxes of colliders without a body. Bullet would do that for triggers in each step,
// because triggers never fall asleep. CreateOrMoveBulletObject updates the box when such a collider moves.
class BulletWorldWithFixedTriggers : public btDiscreteDynamicsWorld {
public:
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
    void updateAabbs() override {
        for (int i = 0; i < m_collisionObjects.size(); ++i) {
            btCollisionObject* object = m_collisionObjects[i];
            const ColliderState* collider = ColliderStateOf(*object);
            const bool hasNoBody = collider && !collider->body;
            if (!hasNoBody && object->isActive()) updateSingleAabb(object);
        }
    }
};

} // namespace

PhysicsWorld::PhysicsWorld() { CreateBulletWorld(); }
PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::CreateBulletWorld() {
    constexpr float minBounceSpeed = 0.5f; // m/s; bodies at rest are slower, and must not bounce
    bulletWorld.reset();                   // first, because it refers to the other objects
    configuration = std::make_unique<btDefaultCollisionConfiguration>();
    dispatcher = std::make_unique<btCollisionDispatcher>(configuration.get());
    broadphase = std::make_unique<btDbvtBroadphase>();
    pairFilter = std::make_unique<PairFilter>();
    broadphase->getOverlappingPairCache()->setOverlapFilterCallback(pairFilter.get());
    constraintSolver = std::make_unique<btSequentialImpulseConstraintSolver>();
    bulletWorld = std::make_unique<BulletWorldWithFixedTriggers>(dispatcher.get(), broadphase.get(), constraintSolver.get(), configuration.get());

    bulletWorld->setGravity({0, 0, 0}); // RigidBody applies gravity, because the wheels have to know all forces on the body
    bulletWorld->setForceUpdateAllAabbs(false);
    bulletWorld->getDispatchInfo().m_enableSatConvex = true; // whole faces touch at once, so that a car doesn't roll over when it hits a wall
    bulletWorld->getSolverInfo().m_restitutionVelocityThreshold = minBounceSpeed;
    InstallContactCallbacks();
    touchingPairs.clear();
    lastSequenceNumber = 0;
}

// Bullet's results depend on what was in its world before. A new world makes sure that the same scene always runs the same way.
void PhysicsWorld::RecreateBulletWorldIfEmpty() {
    if (colliders.empty() && bodies.empty()) CreateBulletWorld();
}

btTransform ColliderState::WorldTransform() const {
    const btTransform ownTransform = ToBullet(pose.position, pose.rotation);
    return body ? ToBullet(body->Position(), body->Rotation()) * ownTransform : ownTransform;
}

// ---- adding and removing colliders ----

void PhysicsWorld::Add(Collider& collider) {
    RecreateBulletWorldIfEmpty();
    auto state = std::make_unique<ColliderState>(collider);
    ++lastSequenceNumber;
    state->sequenceNumber = lastSequenceNumber;
    collider.state = state.get();
    colliders.push_back(std::move(state));
    AttachToNearestBody(*collider.state);
    isOutdated = true;
}

void PhysicsWorld::Remove(Collider& collider) {
    if (!collider.state) return;
    DetachFromBodyAndWorld(*collider.state);
    const auto removed = std::find_if(colliders.begin(), colliders.end(), [&](const auto& state) { return &state->collider == &collider; });
    collider.state = nullptr;
    std::swap(*removed, colliders.back());
    colliders.pop_back();
}

// Returns the nearest running body on this object or on one of its parents, or null.
static RigidBody* FindRunningBody(const SceneObject& start) {
    for (const SceneObject* object = &start; object; object = object->Parent())
        for (Component* component : object->Components())
            if (RigidBody* body = dynamic_cast<RigidBody*>(component); body && body->IsRunning()) return body;
    return nullptr;
}

void PhysicsWorld::AttachToNearestBody(ColliderState& state) {
    state.body = FindRunningBody(state.collider.object);
    if (!state.body) return;
    state.body->colliders.push_back(&state.collider);
    state.body->state->isCompoundOutdated = true;
}

void PhysicsWorld::DetachFromBodyAndWorld(ColliderState& state) {
    RemoveBulletObject(state);
    if (state.body) {
        std::erase(state.body->colliders, &state.collider);
        BodyState& body = *state.body->state;
        const bool isInCompound = std::find(body.solidColliders.begin(), body.solidColliders.end(), &state) != body.solidColliders.end();
        if (isInCompound) {
            WakeBodiesAround(*body.bulletBody);
            ClearCompound(body); // the compound refers to the collider's shape, which is about to be destroyed
            DiscardContacts(state.collider);
            body.isCompoundOutdated = true;
            isOutdated = true;
        }
        state.body = nullptr;
    }
    state.shape = {};
    state.poseVersion = 0;
}

void PhysicsWorld::RemoveBulletObject(ColliderState& state) {
    if (!state.bulletObject) return;
    if (!state.isTrigger) WakeBodiesAround(*state.bulletObject);
    bulletWorld->removeCollisionObject(state.bulletObject.get());
    state.bulletObject.reset();
}

// ---- adding and removing bodies and wheels ----

void PhysicsWorld::Add(RigidBody& body) {
    constexpr float sleepSpeed = 0.05f; // m/s and radians per second; a body that is slower for two seconds falls asleep
    RecreateBulletWorldIfEmpty();
    auto newState = std::make_unique<BodyState>(body);
    BodyState& state = *newState;
    body.state = &state;
    state.compound = std::make_unique<btCompoundShape>();
    state.bulletBody = std::make_unique<btRigidBody>(1.0f, nullptr, state.compound.get());
    state.bulletBody->setUserPointer(&state);
    state.bulletBody->setUserIndex(bodyStateIndex);
    state.bulletBody->setFlags(0); // turns off gyroscopic forces, which would make cars wobble
    state.bulletBody->setSleepingThresholds(sleepSpeed, sleepSpeed);

    body.position = body.transform.Position();
    body.rotation = body.transform.Rotation();
    state.poseBeforeStep = {body.position, body.rotation};
    state.triggerSearchPose = state.poseBeforeStep;
    state.poseVersion = body.transform.PoseVersion();

    // Steps write the transforms in this order, and the transform of a parent has to be written before those of its children.
    const auto isBelowNewBody = [&](const auto& other) { return other->body.object.IsChildOf(body.object); };
    bodies.insert(std::find_if(bodies.begin(), bodies.end(), isBelowNewBody), std::move(newState));

    for (Collider* collider : body.object.GetAllInChildren<Collider>(false)) {
        if (!collider->state) continue;
        DetachFromBodyAndWorld(*collider->state);
        AttachToNearestBody(*collider->state);
    }
    for (WheelCollider* wheel : wheels) {
        if (!wheel->object.IsChildOf(body.object)) continue;
        if (wheel->body) std::erase(wheel->body->wheels, wheel);
        AttachToNearestBody(*wheel);
    }
    isOutdated = true;
}

void PhysicsWorld::Remove(RigidBody& body) {
    if (!body.state) return;
    RemoveConstraintsOf(body);

    // Colliders and wheels now belong to the next body further up, if there is one.
    const std::vector<Collider*> previousColliders = body.colliders;
    for (Collider* collider : previousColliders) {
        DetachFromBodyAndWorld(*collider->state);
        AttachToNearestBody(*collider->state);
    }
    const std::vector<WheelCollider*> previousWheels = std::exchange(body.wheels, {});
    for (WheelCollider* wheel : previousWheels) AttachToNearestBody(*wheel);

    const bool isInBulletWorld = body.state->bulletBody->getBroadphaseHandle();
    if (isInBulletWorld) bulletWorld->removeRigidBody(body.state->bulletBody.get());
    std::erase_if(bodies, [&](const auto& state) { return &state->body == &body; });
    body.state = nullptr;
    isOutdated = true;
}

void PhysicsWorld::Add(WheelCollider& wheel) {
    wheels.push_back(&wheel);
    AttachToNearestBody(wheel);
}

void PhysicsWorld::Remove(WheelCollider& wheel) {
    std::erase(wheels, &wheel);
    if (wheel.body) std::erase(wheel.body->wheels, &wheel);
    wheel.body = nullptr;
}

void PhysicsWorld::AttachToNearestBody(WheelCollider& wheel) {
    wheel.body = FindRunningBody(wheel.object);
    if (wheel.body) wheel.body->wheels.push_back(&wheel);
}

// ---- reactions to changes ----

void PhysicsWorld::DiscardContacts(Collider& collider) {
    const ColliderState* state = collider.state;
    if (!state) return;
    btCollisionObject* object = state->bulletObject.get();
    if (!object && state->body) object = state->body->state->bulletBody.get();
    const bool isInBulletWorld = object && object->getBroadphaseHandle();
    if (isInBulletWorld) broadphase->getOverlappingPairCache()->cleanProxyFromPairs(object->getBroadphaseHandle(), dispatcher.get());
}

void PhysicsWorld::MarkShapeChanged(Collider& collider) {
    if (!collider.state) return;
    collider.state->poseVersion = 0;
    isOutdated = true;
}

// Wakes all sleeping bodies that touch this object. Otherwise, they would stay in the air after the object has moved or was removed.
void PhysicsWorld::WakeBodiesAround(const btCollisionObject& object) {
    const btBroadphaseProxy* proxy = object.getBroadphaseHandle();
    if (!proxy) return;
    struct WakeCallback : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* neighbour) override {
            auto* other = static_cast<btCollisionObject*>(neighbour->m_clientObject);
            const bool canSleep = btRigidBody::upcast(other) && !other->isStaticOrKinematicObject();
            if (canSleep) other->activate();
            return true;
        }
    } wakeCallback;
    const btVector3 margin(0.1f, 0.1f, 0.1f); // m
    broadphase->aabbTest(proxy->m_aabbMin - margin, proxy->m_aabbMax + margin, wakeCallback);
}

void PhysicsWorld::ApplyTeleport(RigidBody& body) {
    if (!body.state) return;
    BodyState& state = *body.state;
    state.poseBeforeStep = {body.position, body.rotation};
    state.triggerSearchPose = state.poseBeforeStep;
    state.poseVersion = body.transform.PoseVersion();
    state.isTransformInterpolated = false;
    body.nextPosition.reset();
    body.nextRotation.reset();
    btRigidBody& bulletBody = *state.bulletBody;
    WakeBodiesAround(bulletBody);
    bulletBody.setWorldTransform(ToBullet(body.WorldCentreOfMass(), body.rotation));
    bulletBody.setInterpolationWorldTransform(bulletBody.getWorldTransform());
    isOutdated = true;
}

// ---- synchronising colliders ----

void PhysicsWorld::Synchronise() {
    // Colliders come first, because the shapes of the bodies consist of them.
    for (size_t i = 0; i < colliders.size(); ++i) SynchroniseCollider(*colliders[i]);
    for (const auto& state : bodies) SynchroniseBody(*state);
    if (!isOutdated) return;
    isOutdated = false;
    MoveTriggersOfBodies();
    for (const auto& state : bodies) bulletWorld->updateSingleAabb(state->bulletBody.get());
    bulletWorld->updateAabbs();
}

// Returns true if the object of a collider got a new parent, and the collider therefore belongs to another body now.
static bool HasMovedToOtherBody(const ColliderState& state) {
    const Collider& collider = state.collider;
    if (state.body) return !collider.object.IsChildOf(state.body->object);
    const bool hasMoved = collider.transform.PoseVersion() != state.poseVersion;
    return hasMoved && FindRunningBody(collider.object);
}

struct ScaledPose {
    Pose pose;
    Vector3 scale{1, 1, 1};
};

// Returns the pose of an object relative to its body. This function only uses local poses. They stay exactly the same while the body moves,
// but the world poses would give a slightly different result in each step.
static ScaledPose PoseRelativeToBody(const SceneObject& object, const SceneObject& bodyObject) {
    ScaledPose result;
    for (const SceneObject* current = &object; current != &bodyObject; current = current->Parent()) {
        const Transform& transform = current->transform;
        result.pose.position = transform.LocalPosition() + transform.LocalRotation() * (transform.LocalScale() * result.pose.position);
        result.pose.rotation = transform.LocalRotation() * result.pose.rotation;
        result.scale = result.scale * transform.LocalScale();
    }
    const Vector3 bodyScale = bodyObject.transform.Scale();
    result.pose.position = bodyScale * result.pose.position;
    result.scale = result.scale * bodyScale;
    return result;
}

static ScaledPose WorldPose(const Transform& transform) { return {{transform.Position(), transform.Rotation()}, transform.Scale()}; }

void PhysicsWorld::SynchroniseCollider(ColliderState& state) {
    const Collider& collider = state.collider;
    // There can be thousands of colliders without a body, and most of them never change. This check skips them quickly.
    const bool isUnchanged =
        !state.body && state.shape.bulletShape && state.poseVersion == collider.transform.PoseVersion() && state.isTrigger == collider.isTrigger;
    if (isUnchanged) return;

    if (HasMovedToOtherBody(state)) {
        DetachFromBodyAndWorld(state);
        AttachToNearestBody(state);
    }
    auto [pose, scale] = state.body ? PoseRelativeToBody(collider.object, state.body->object) : WorldPose(collider.transform);
    if (!state.body) state.poseVersion = collider.transform.PoseVersion();
    const ColliderGeometry geometry = collider.Geometry();
    pose.position += pose.rotation * (scale * geometry.centre);

    const bool isSameShape = state.shape.bulletShape && geometry == state.geometry && scale == state.scale;
    const bool isSameKind = collider.isTrigger == state.isTrigger;
    if (isSameShape && isSameKind && pose == state.pose) return;

    if (!isSameShape || !isSameKind) {
        RemoveBulletObject(state);
        const bool isInCompound = state.body && state.shape.bulletShape && !state.isTrigger;
        if (isInCompound) ClearCompound(*state.body->state);
        if (!isSameShape) state.shape = CreateShape(geometry, scale);
        if (state.shape.bulletShape) state.shape.bulletShape->setUserPointer(&state);
    }
    state.geometry = geometry;
    state.scale = scale;
    state.pose = pose;
    state.isTrigger = collider.isTrigger;
    if (state.body) state.body->state->isCompoundOutdated = true;
    const bool needsBulletObject = !state.body || state.isTrigger;
    if (needsBulletObject) CreateOrMoveBulletObject(state);
}

void PhysicsWorld::CreateOrMoveBulletObject(ColliderState& state) {
    if (!state.shape.bulletShape) return;
    if (state.bulletObject) {
        // Wakes the bodies at the old position and at the new one.
        if (!state.isTrigger) WakeBodiesAround(*state.bulletObject);
        state.bulletObject->setWorldTransform(state.WorldTransform());
        bulletWorld->updateSingleAabb(state.bulletObject.get());
        if (!state.isTrigger) WakeBodiesAround(*state.bulletObject);
        return;
    }
    state.bulletObject = std::make_unique<btCollisionObject>();
    state.bulletObject->setCollisionShape(state.shape.bulletShape.get());
    state.bulletObject->setUserPointer(&state);
    state.bulletObject->setUserIndex(colliderStateIndex);
    state.bulletObject->setWorldTransform(state.WorldTransform());
    const int triggerFlag = state.isTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE : 0;
    state.bulletObject->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK | triggerFlag);
    // Bullet doesn't check pairs in which both objects sleep. Triggers never sleep, so that they also report sleeping bodies.
    state.bulletObject->forceActivationState(state.isTrigger ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
    bulletWorld->addCollisionObject(state.bulletObject.get());
}

void PhysicsWorld::MoveTriggersOfBodies() {
    for (const auto& state : bodies)
        for (const Collider* collider : state->body.colliders)
            if (collider->state->bulletObject) collider->state->bulletObject->setWorldTransform(collider->state->WorldTransform());
}

// ---- synchronising bodies ----

void PhysicsWorld::SynchroniseBody(BodyState& state) {
    RigidBody& body = state.body;
    if (body.transform.PoseVersion() != state.poseVersion) {
        const Vector3 position = body.transform.Position();
        const Quaternion rotation = body.transform.Rotation();
        if (position != body.position || rotation != body.rotation) {
            body.position = position;
            body.rotation = rotation;
            ApplyTeleport(body);
            body.WakeUp();
        }
        state.poseVersion = body.transform.PoseVersion();
        state.isTransformInterpolated = false;
    }
    if (body.chosenCentreOfMass) body.centreOfMass = *body.chosenCentreOfMass;
    if (state.isCompoundOutdated) RebuildCompound(state);
    else if (body.centreOfMass != state.compoundCentre) RecentreCompound(state);
    if (body.isKinematic != state.wasKinematic) ReinsertBody(state);
}

void PhysicsWorld::ClearCompound(BodyState& state) {
    state.solidColliders.clear();
    while (state.compound->getNumChildShapes() > 0) state.compound->removeChildShapeByIndex(state.compound->getNumChildShapes() - 1);
}

void PhysicsWorld::RebuildCompound(BodyState& state) {
    const RigidBody& body = state.body;
    state.isCompoundOutdated = false;
    ClearCompound(state);
    for (const Collider* collider : body.colliders) {
        const bool isSolid = !collider->state->isTrigger && collider->state->shape.bulletShape;
        if (isSolid) state.solidColliders.push_back(collider->state);
    }
    UpdateSizeAndCentreOfMass(state);
    for (const ColliderState* collider : state.solidColliders) {
        const btTransform poseInCompound = ToBullet(collider->pose.position - body.centreOfMass, collider->pose.rotation);
        state.compound->addChildShape(poseInCompound, collider->shape.bulletShape.get());
    }
    state.compoundCentre = body.centreOfMass;
    ReinsertBody(state);
}

// Moves all parts of the compound. In Bullet, the origin of a body is always its centre of mass.
void PhysicsWorld::RecentreCompound(BodyState& state) {
    for (size_t i = 0; i < state.solidColliders.size(); ++i) {
        const Pose& pose = state.solidColliders[i]->pose;
        state.compound->updateChildTransform(int(i), ToBullet(pose.position - state.body.centreOfMass, pose.rotation), false);
    }
    state.compound->recalculateLocalAabb();
    state.compoundCentre = state.body.centreOfMass;
}

void PhysicsWorld::UpdateSizeAndCentreOfMass(BodyState& state) {
    constexpr float minExtent = 0.05f; // m; otherwise a thin rod would turn about itself much too easily
    RigidBody& body = state.body;
    btVector3 low(BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT);
    btVector3 high = -low;
    btVector3 centre(0, 0, 0); // average of all colliders; the larger a collider, the more it counts
    float totalVolume = 0;
    for (const ColliderState* collider : state.solidColliders) {
        btVector3 colliderLow, colliderHigh;
        collider->shape.bulletShape->getAabb(ToBullet(collider->pose.position, collider->pose.rotation), colliderLow, colliderHigh);
        low.setMin(colliderLow);
        high.setMax(colliderHigh);
        const btVector3 size = colliderHigh - colliderLow;
        const float volume = size.x() * size.y() * size.z();
        centre += (colliderLow + colliderHigh) * (0.5f * volume);
        totalVolume += volume;
    }
    if (totalVolume > 0) {
        const btVector3 extents = (high - low) * 0.5f;
        body.extents = {std::max(extents.x(), minExtent), std::max(extents.y(), minExtent), std::max(extents.z(), minExtent)};
        centre /= totalVolume;
    } else {
        body.extents = {0.5f, 0.5f, 0.5f};
    }
    state.smallestExtent = std::min({body.extents.x, body.extents.y, body.extents.z});
    body.centreOfMass = body.chosenCentreOfMass.value_or(FromBullet(centre));
}

// Removes the body from the Bullet world and adds it again. Bullet only decides which pairs may touch when an object is added.
void PhysicsWorld::ReinsertBody(BodyState& state) {
    btRigidBody& bulletBody = *state.bulletBody;
    const bool isKinematic = state.body.isKinematic;
    if (bulletBody.getBroadphaseHandle()) {
        WakeBodiesAround(bulletBody);
        bulletWorld->removeRigidBody(&bulletBody);
    }
    bulletBody.setMassProps(isKinematic ? 0 : 1, {1, 1, 1}); // CopyMotionToBullet sets the real mass in each step
    const int kinematicFlag = isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0;
    bulletBody.setCollisionFlags(kinematicFlag | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    bulletBody.setWorldTransform(ToBullet(state.body.WorldCentreOfMass(), state.body.rotation));
    bulletBody.setInterpolationWorldTransform(bulletBody.getWorldTransform());
    bulletWorld->addRigidBody(&bulletBody);
    bulletBody.forceActivationState(ACTIVE_TAG);
    state.wasKinematic = isKinematic;
    state.body.WakeUp();
}

// ---- a step ----

void PhysicsWorld::Step(float seconds) {
    if (seconds <= 0 || (bodies.empty() && colliders.empty())) return;
    Synchronise();
    for (const auto& state : joints) SynchroniseJoint(*state);
    for (const auto& state : bodies) BeginStep(*state, seconds);
    MoveTriggersOfBodies();
    bulletWorld->stepSimulation(seconds, 0);

    std::vector<TouchingPair> pairs = FindTouchingPairs();
    for (const auto& state : bodies) {
        const std::vector<TouchingPair> sweptPairs = FindSweptTriggers(*state);
        pairs.insert(pairs.end(), sweptPairs.begin(), sweptPairs.end());
    }
    for (const auto& state : bodies) FinishStep(*state, seconds);
    // When a body moves, the transforms of the bodies on its children change, too. These changes must not be mistaken for changes by the
    // game.
    for (const auto& state : bodies) state->poseVersion = state->body.transform.PoseVersion();
    MoveTriggersOfBodies();
    bulletWorld->updateAabbs(); // for queries before the next step
    NotifyListeners(std::move(pairs));
}

void PhysicsWorld::BeginStep(BodyState& state, float seconds) {
    RigidBody& body = state.body;
    btRigidBody& bulletBody = *state.bulletBody;
    state.poseBeforeStep = {body.position, body.rotation};
    if (body.nextPosition || body.nextRotation) {
        MoveToNextPose(body, seconds);
    } else if (body.isKinematic) {
        body.velocity = body.kinematicVelocity;
        body.angularVelocity = {};
        // Bullet calculates the velocity of a kinematic body from its previous pose.
        bulletBody.setInterpolationWorldTransform(ToBullet(body.WorldCentreOfMass() - body.velocity * seconds, body.rotation));
    }
    bulletBody.setWorldTransform(ToBullet(body.WorldCentreOfMass(), body.rotation));

    if (body.isKinematic) {
        bulletBody.forceActivationState(DISABLE_DEACTIVATION);
    } else {
        UpdateSleep(state);
        if (!body.isAsleep) body.IntegrateForces(seconds);
    }
    if (!body.wheels.empty()) WheelCollider::StepWheels(body, seconds);
    state.velocityBeforeContacts = body.velocity;
    state.angularVelocityBeforeContacts = body.angularVelocity;
    if (!body.isKinematic) CopyMotionToBullet(state);
}

// Returns the constant angular velocity, in radians per second, that leads to this rotation.
static Vector3 AngularVelocityForRotation(const Quaternion& rotation, float seconds) {
    const float sign = rotation.w < 0 ? -1 : 1; // the rotation can be reached in two directions; this chooses the shorter one
    const Vector3 scaledAxis = Vector3{rotation.x, rotation.y, rotation.z} * sign;
    const float sineOfHalfAngle = scaledAxis.Length();
    if (sineOfHalfAngle < 1e-6f) return Vector3::Zero();
    const float halfAngle = std::atan2(sineOfHalfAngle, rotation.w * sign);
    return scaledAxis * (2 * halfAngle / sineOfHalfAngle / seconds);
}

// Moves a body to the pose from MovePosition and MoveRotation. A kinematic body gets the velocity of this movement, and pushes other bodies
// accordingly.
void PhysicsWorld::MoveToNextPose(RigidBody& body, float seconds) {
    const Vector3 previousCentre = body.WorldCentreOfMass();
    const Quaternion rotationChange = body.nextRotation.value_or(body.rotation) * body.rotation.Inverse();
    body.position = body.nextPosition.value_or(body.position);
    body.rotation = body.nextRotation.value_or(body.rotation);
    if (body.isKinematic) {
        body.velocity = (body.WorldCentreOfMass() - previousCentre) / seconds;
        body.angularVelocity = AngularVelocityForRotation(rotationChange, seconds);
    }
    body.nextPosition.reset();
    body.nextRotation.reset();
}

// Bullet decides when a body falls asleep, except for bodies with wheels: those never sleep.
void PhysicsWorld::UpdateSleep(BodyState& state) {
    RigidBody& body = state.body;
    btRigidBody& bulletBody = *state.bulletBody;
    const bool wasWokenByGame = !bulletBody.isActive() && !body.isAsleep;
    if (!body.wheels.empty()) bulletBody.forceActivationState(DISABLE_DEACTIVATION);
    else if (wasWokenByGame) bulletBody.activate(true);
    else if (bulletBody.getActivationState() == DISABLE_DEACTIVATION) bulletBody.forceActivationState(ACTIVE_TAG);
    body.isAsleep = !bulletBody.isActive();
    if (body.isAsleep) body.velocity = body.angularVelocity = {};
}

void PhysicsWorld::CopyMotionToBullet(BodyState& state) {
    const RigidBody& body = state.body;
    btRigidBody& bulletBody = *state.bulletBody;
    const Vector3 squaredExtents = body.extents * body.extents;
    const float mass = 1 / body.InverseMass();
    const Vector3 inertia = Vector3{squaredExtents.y + squaredExtents.z, squaredExtents.x + squaredExtents.z, squaredExtents.x + squaredExtents.y} * (mass / 3);
    bulletBody.setMassProps(mass, SizeToBullet(inertia));
    bulletBody.updateInertiaTensor();
    bulletBody.setLinearFactor(SizeToBullet(body.movableAxes));
    bulletBody.setAngularFactor(SizeToBullet(body.turnableAxes));
    bulletBody.setLinearVelocity(ToBullet(body.velocity));
    bulletBody.setAngularVelocity(AngularVelocityToBullet(body.angularVelocity));
}

void PhysicsWorld::CopyMotionFromBullet(BodyState& state) {
    RigidBody& body = state.body;
    const btRigidBody& bulletBody = *state.bulletBody;
    body.velocity = FromBullet(bulletBody.getLinearVelocity());
    body.angularVelocity = AngularVelocityFromBullet(bulletBody.getAngularVelocity());
    body.LimitVelocities();
    const btTransform& centreOfMassTransform = bulletBody.getWorldTransform();
    body.rotation = FromBullet(centreOfMassTransform.getRotation()).Normalized();
    body.position = FromBullet(centreOfMassTransform.getOrigin()) - body.rotation * body.centreOfMass;
}

void PhysicsWorld::FinishStep(BodyState& state, float seconds) {
    RigidBody& body = state.body;
    const Pose& previousPose = state.poseBeforeStep;
    if (!body.isKinematic) {
        body.isAsleep = !state.bulletBody->isActive();
        if (body.isAsleep && body.position == previousPose.position) return;
        CopyMotionFromBullet(state);
        if (body.isContinuous) StopAtObstacle(state, seconds);
    }
    const bool hasMoved = body.position != previousPose.position || body.rotation != previousPose.rotation;
    if (!hasMoved) return;
    body.transform.SetPose(body.position, body.rotation);
    state.isTransformInterpolated = false;
}

// ---- interpolated transforms ----

// Moves the transforms of interpolated bodies back to the pose that physics uses.
void PhysicsWorld::BeginSteps() {
    for (const auto& state : bodies) {
        if (!state->isTransformInterpolated) continue;
        state->isTransformInterpolated = false;
        RigidBody& body = state->body;
        const bool wasMovedByGame = body.transform.PoseVersion() != state->poseVersion;
        if (wasMovedByGame) continue;
        body.transform.SetPose(body.position, body.rotation);
        state->poseVersion = body.transform.PoseVersion();
    }
}

void PhysicsWorld::EndSteps(float fraction) {
    for (const auto& state : bodies) {
        const RigidBody& body = state->body;
        const Pose& previousPose = state->poseBeforeStep;
        const bool hasMoved = Pose{body.position, body.rotation} != previousPose;
        if (!body.isInterpolated || !hasMoved) continue;
        const bool wasMovedByGame = body.transform.PoseVersion() != state->poseVersion;
        if (wasMovedByGame) continue;
        body.transform.SetPose(Lerp(previousPose.position, body.position, fraction), Slerp(previousPose.rotation, body.rotation, fraction));
        state->isTransformInterpolated = true;
    }
    for (const auto& state : bodies)
        if (state->isTransformInterpolated) state->poseVersion = state->body.transform.PoseVersion();
}

// ---- functions of the components and of Physics.h ----

void Collider::Activated() { PhysicsWorld::Get().Add(*this); }
void Collider::Deactivated() { PhysicsWorld::Get().Remove(*this); }
void Collider::NotifyShapeChanged() { PhysicsWorld::Get().MarkShapeChanged(*this); }
RigidBody* Collider::Body() const { return state ? state->body : FindRunningBody(object); }
void RigidBody::Activated() { PhysicsWorld::Get().Add(*this); }
void RigidBody::Deactivated() { PhysicsWorld::Get().Remove(*this); }
void WheelCollider::Activated() { PhysicsWorld::Get().Add(*this); }
void WheelCollider::Deactivated() { PhysicsWorld::Get().Remove(*this); }

void Physics::BeginSteps() { PhysicsWorld::Get().BeginSteps(); }
void Physics::Step(float seconds) { PhysicsWorld::Get().Step(seconds); }
void Physics::EndSteps(float fraction) { PhysicsWorld::Get().EndSteps(fraction); }
void Physics::ApplyTeleport(RigidBody& body) { PhysicsWorld::Get().ApplyTeleport(body); }

} // namespace engine

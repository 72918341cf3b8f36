#include "engine/physics/PhysicsWorld.h"

#include "engine/math/Scalar.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

constexpr float calmSpeed = 0.05f; // m/s and radians a second; slower for two seconds: asleep

PhysicsWorld& PhysicsWorld::Get() {
    static PhysicsWorld world;
    return world;
}

namespace {

// Leaves out the triggers that stand still: Bullet takes them for moving ones, since they watch sleeping bodies too.
class StepsWorld : public btDiscreteDynamicsWorld {
public:
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
    void updateAabbs() override {
        for (int i = 0; i < m_collisionObjects.size(); ++i) {
            btCollisionObject* object = m_collisionObjects[i];
            const bool stands = object->getUserIndex() == 0 && !static_cast<const ColliderState*>(object->getUserPointer())->body;
            if (!stands && object->isActive()) updateSingleAabb(object);
        }
    }
};

} // namespace

PhysicsWorld::PhysicsWorld() { Restart(); }
PhysicsWorld::~PhysicsWorld() = default;

// From the very beginning, so that the same scene runs the same way again.
void PhysicsWorld::Restart() {
    bullet.reset();
    configuration = std::make_unique<btDefaultCollisionConfiguration>();
    dispatcher = std::make_unique<btCollisionDispatcher>(configuration.get());
    broadphase = std::make_unique<btDbvtBroadphase>();
    filter = std::make_unique<PairFilter>();
    broadphase->getOverlappingPairCache()->setOverlapFilterCallback(filter.get());
    solver = std::make_unique<btSequentialImpulseConstraintSolver>();
    bullet = std::make_unique<StepsWorld>(dispatcher.get(), broadphase.get(), solver.get(), configuration.get());
    bullet->setGravity({0, 0, 0}); // forces are integrated by RigidBody, so that wheels can answer to all of them
    bullet->setForceUpdateAllAabbs(false);
    bullet->getDispatchInfo().m_enableSatConvex = true;            // whole faces touch at once: a car hits a wall without rolling over
    bullet->getSolverInfo().m_restitutionVelocityThreshold = 0.5f; // one step of gravity is no impact
    InstallContactCallbacks();
    touches.clear();
    lastNumber = 0;
}

btTransform ColliderState::WorldTransform() const {
    const btTransform own = ToBullet(local.position, local.rotation);
    return body ? ToBullet(body->Position(), body->Rotation()) * own : own;
}

// ---- coming and going ----

void PhysicsWorld::Add(Collider& collider) {
    if (colliders.empty() && bodies.empty()) Restart();
    auto state = std::make_unique<ColliderState>(collider);
    state->number = ++lastNumber;
    collider.state = state.get();
    colliders.push_back(std::move(state));
    Bind(*collider.state);
    isStale = true;
}

void PhysicsWorld::Remove(Collider& collider) {
    if (!collider.state) return;
    Unbind(*collider.state);
    const auto place = std::find_if(colliders.begin(), colliders.end(), [&](const auto& state) { return &state->collider == &collider; });
    collider.state = nullptr;
    std::swap(*place, colliders.back());
    colliders.pop_back();
}

static RigidBody* FindBody(const SceneObject& start) {
    for (const SceneObject* object = &start; object; object = object->Parent())
        for (Component* component : object->Components())
            if (RigidBody* body = dynamic_cast<RigidBody*>(component); body && body->IsRunning()) return body;
    return nullptr;
}

void PhysicsWorld::Bind(ColliderState& state) {
    state.body = FindBody(state.collider.object);
    if (!state.body) return;
    state.body->colliders.push_back(&state.collider);
    state.body->state->isShapeStale = true;
}

void PhysicsWorld::Unbind(ColliderState& state) {
    if (state.object) {
        if (!state.isTrigger) WakeAround(*state.object);
        RemoveObject(*state.object);
        state.object.reset();
    }
    if (state.body) {
        std::erase(state.body->colliders, &state.collider);
        BodyState& body = *state.body->state;
        // The compound may not keep a shape that is about to go.
        const auto solid = std::find(body.solids.begin(), body.solids.end(), &state);
        if (solid != body.solids.end()) {
            WakeAround(*body.object);
            body.solids.clear();
            while (body.shape->getNumChildShapes() > 0) body.shape->removeChildShapeByIndex(body.shape->getNumChildShapes() - 1);
            ForgetPairs(state.collider);
            body.isShapeStale = isStale = true;
        }
        state.body = nullptr;
    }
    state.shape = {};
    state.seenVersion = 0;
}

void PhysicsWorld::Add(RigidBody& body) {
    if (colliders.empty() && bodies.empty()) Restart();
    auto state = std::make_unique<BodyState>(body);
    body.state = state.get();
    state->shape = std::make_unique<btCompoundShape>();
    state->object = std::make_unique<btRigidBody>(1.0f, nullptr, state->shape.get());
    state->object->setUserPointer(state.get());
    state->object->setUserIndex(1);
    state->object->setFlags(0); // cars do not wobble like tops
    state->object->setSleepingThresholds(calmSpeed, calmSpeed);
    body.position = body.transform.Position();
    body.rotation = body.transform.Rotation();
    state->before = state->checked = {body.position, body.rotation};
    state->seenVersion = body.transform.PoseVersion();
    // A body's transform is written before those of the bodies below it.
    const auto below = std::find_if(bodies.begin(), bodies.end(), [&](const auto& other) { return other->body.object.IsChildOf(body.object); });
    bodies.insert(below, std::move(state));

    for (Collider* collider : body.object.GetAllInChildren<Collider>(false)) {
        if (!collider->state) continue;
        Unbind(*collider->state);
        Bind(*collider->state);
    }
    for (WheelCollider* wheel : wheels)
        if (wheel->object.IsChildOf(body.object)) {
            if (wheel->body) std::erase(wheel->body->wheels, wheel);
            wheel->body = FindBody(wheel->object);
            wheel->body->wheels.push_back(wheel);
        }
    isStale = true;
}

void PhysicsWorld::Remove(RigidBody& body) {
    if (!body.state) return;
    ReleaseJoints(body);
    for (Collider* collider : std::vector<Collider*>(body.colliders)) {
        Unbind(*collider->state);
        Bind(*collider->state); // to a body further up, or to the world
    }
    for (WheelCollider* wheel : std::exchange(body.wheels, {})) {
        wheel->body = FindBody(wheel->object);
        if (wheel->body) wheel->body->wheels.push_back(wheel);
    }
    if (body.state->object->getBroadphaseHandle()) RemoveObject(*body.state->object);
    std::erase_if(bodies, [&](const auto& state) { return &state->body == &body; });
    body.state = nullptr;
    isStale = true;
}

void PhysicsWorld::Add(WheelCollider& wheel) {
    wheels.push_back(&wheel);
    wheel.body = FindBody(wheel.object);
    if (wheel.body) wheel.body->wheels.push_back(&wheel);
}

void PhysicsWorld::Remove(WheelCollider& wheel) {
    std::erase(wheels, &wheel);
    if (wheel.body) std::erase(wheel.body->wheels, &wheel);
    wheel.body = nullptr;
}

void PhysicsWorld::RemoveObject(btCollisionObject& object) {
    if (btRigidBody* body = btRigidBody::upcast(&object)) bullet->removeRigidBody(body);
    else bullet->removeCollisionObject(&object);
}

void PhysicsWorld::ForgetPairs(Collider& collider) {
    const ColliderState* state = collider.state;
    if (!state) return;
    btCollisionObject* object = state->object ? state->object.get() : state->body ? state->body->state->object.get() : nullptr;
    if (object && object->getBroadphaseHandle()) broadphase->getOverlappingPairCache()->cleanProxyFromPairs(object->getBroadphaseHandle(), dispatcher.get());
}

void PhysicsWorld::NoteForm(Collider& collider) {
    if (!collider.state) return;
    collider.state->seenVersion = 0;
    isStale = true;
}

// What rested on something that moves or goes has to find out.
void PhysicsWorld::WakeAround(const btCollisionObject& object) {
    if (!object.getBroadphaseHandle()) return;
    struct Wake : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            auto* other = static_cast<btCollisionObject*>(proxy->m_clientObject);
            if (btRigidBody::upcast(other) && !other->isStaticOrKinematicObject()) other->activate();
            return true;
        }
    } wake;
    const btVector3 reach(0.1f, 0.1f, 0.1f);
    broadphase->aabbTest(object.getBroadphaseHandle()->m_aabbMin - reach, object.getBroadphaseHandle()->m_aabbMax + reach, wake);
}

// ---- taking over changes ----

// Through the parents' local poses, which stay exactly the same while only the body moves.
static bool FindLocalPose(const SceneObject& object, const SceneObject& top, BodyPose& pose, Vector3& scale) {
    pose = {};
    scale = {1, 1, 1};
    for (const SceneObject* step = &object; step != &top; step = step->Parent()) {
        if (!step) return false;
        const Transform& transform = step->transform;
        pose.position = transform.LocalPosition() + transform.LocalRotation() * (transform.LocalScale() * pose.position);
        pose.rotation = transform.LocalRotation() * pose.rotation;
        scale = scale * transform.LocalScale();
    }
    const Vector3 topScale = top.transform.Scale();
    pose.position = topScale * pose.position;
    scale = scale * topScale;
    return true;
}

void PhysicsWorld::Synchronise(ColliderState& state) {
    const Collider& collider = state.collider;
    const bool isUnchanged = !state.body && state.shape.shape && state.seenVersion == collider.transform.PoseVersion() && state.isTrigger == collider.isTrigger;
    if (isUnchanged) return;
    BodyPose place;
    Vector3 scale;
    if (state.body ? !FindLocalPose(collider.object, state.body->object, place, scale)
                   : collider.transform.PoseVersion() != state.seenVersion && FindBody(collider.object)) {
        Unbind(state); // it was hung up elsewhere
        Bind(state);
        if (state.body) FindLocalPose(collider.object, state.body->object, place, scale);
    }
    if (!state.body) {
        place = {collider.transform.Position(), collider.transform.Rotation()};
        scale = collider.transform.Scale();
        state.seenVersion = collider.transform.PoseVersion();
    }
    const ColliderForm form = collider.Form();
    place.position += place.rotation * (scale * form.centre);
    const bool isNew = !state.shape.shape || form != state.form || scale != state.scale;
    if (!isNew && collider.isTrigger == state.isTrigger && place == state.local) return;

    const bool isOwnObject = !state.body || collider.isTrigger;
    const bool wasInCompound = state.body && state.shape.shape && !state.isTrigger;
    if (isNew || collider.isTrigger != state.isTrigger) {
        if (state.object) {
            if (!state.isTrigger) WakeAround(*state.object);
            RemoveObject(*state.object);
            state.object.reset();
        }
        if (wasInCompound) {
            BodyState& body = *state.body->state;
            body.solids.clear();
            while (body.shape->getNumChildShapes() > 0) body.shape->removeChildShapeByIndex(body.shape->getNumChildShapes() - 1);
        }
        if (isNew) state.shape = MakeShape(form, scale);
        if (state.shape.shape) state.shape.shape->setUserPointer(&state);
    }
    state.form = form;
    state.scale = scale;
    state.local = place;
    state.isTrigger = collider.isTrigger;
    if (state.body) state.body->state->isShapeStale = true;
    if (isOwnObject) PlaceOwnObject(state);
}

void PhysicsWorld::PlaceOwnObject(ColliderState& state) {
    if (!state.shape.shape) return;
    if (state.object) {
        if (!state.isTrigger) WakeAround(*state.object);
        state.object->setWorldTransform(state.WorldTransform());
        bullet->updateSingleAabb(state.object.get());
        if (!state.isTrigger) WakeAround(*state.object);
        return;
    }
    state.object = std::make_unique<btCollisionObject>();
    state.object->setCollisionShape(state.shape.shape.get());
    state.object->setUserPointer(&state);
    state.object->setUserIndex(0);
    state.object->setWorldTransform(state.WorldTransform());
    state.object->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                                    (state.isTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE : 0));
    // Triggers look at sleeping bodies too.
    state.object->forceActivationState(state.isTrigger ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
    bullet->addCollisionObject(state.object.get());
}

void PhysicsWorld::Synchronise(BodyState& state) {
    RigidBody& body = state.body;
    if (body.transform.PoseVersion() != state.seenVersion) {
        const Vector3 position = body.transform.Position();
        const Quaternion rotation = body.transform.Rotation();
        if (position != body.position || rotation != body.rotation) {
            body.position = position;
            body.rotation = rotation;
            Place(body);
            body.WakeUp();
        }
        state.seenVersion = body.transform.PoseVersion();
        state.isShownBetween = false;
    }
    if (body.chosenCentreOfMass) body.centreOfMass = *body.chosenCentreOfMass;
    if (state.isShapeStale) BuildCompound(state);
    else if (body.centreOfMass != state.shapeCentre) ShiftCompound(state);
    if (body.isKinematic != state.wasKinematic) Reinsert(state);
}

void PhysicsWorld::BuildCompound(BodyState& state) {
    RigidBody& body = state.body;
    state.isShapeStale = false;
    state.solids.clear();
    while (state.shape->getNumChildShapes() > 0) state.shape->removeChildShapeByIndex(state.shape->getNumChildShapes() - 1);
    for (const Collider* collider : body.colliders)
        if (!collider->state->isTrigger && collider->state->shape.shape) state.solids.push_back(collider->state);
    RefreshMass(body);
    for (const ColliderState* solid : state.solids) {
        const btTransform place = ToBullet(solid->local.position - body.centreOfMass, solid->local.rotation);
        state.shape->addChildShape(place, solid->shape.shape.get());
    }
    state.shapeCentre = body.centreOfMass;
    Reinsert(state);
}

void PhysicsWorld::ShiftCompound(BodyState& state) {
    for (size_t i = 0; i < state.solids.size(); ++i) {
        const BodyPose& local = state.solids[i]->local;
        state.shape->updateChildTransform(int(i), ToBullet(local.position - state.body.centreOfMass, local.rotation), false);
    }
    state.shape->recalculateLocalAabb();
    state.shapeCentre = state.body.centreOfMass;
}

// Pairs are chosen when objects come into the world.
void PhysicsWorld::Reinsert(BodyState& state) {
    btRigidBody& object = *state.object;
    if (object.getBroadphaseHandle()) {
        WakeAround(object);
        bullet->removeRigidBody(&object);
    }
    object.setMassProps(state.body.isKinematic ? 0 : 1, {1, 1, 1});
    object.setCollisionFlags((state.body.isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0) | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    object.setWorldTransform(ToBullet(state.body.WorldCentreOfMass(), state.body.rotation));
    object.setInterpolationWorldTransform(object.getWorldTransform());
    bullet->addRigidBody(&object);
    object.forceActivationState(ACTIVE_TAG);
    state.wasKinematic = state.body.isKinematic;
    state.body.WakeUp();
}

void PhysicsWorld::RefreshMass(RigidBody& body) {
    if (!body.state) return;
    constexpr float leastExtent = 0.05f; // m; a thin rod still resists turning
    btVector3 low(BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT), high = -low, middle(0, 0, 0);
    float volume = 0;
    for (const ColliderState* solid : body.state->solids) {
        btVector3 from, to;
        solid->shape.shape->getAabb(ToBullet(solid->local.position, solid->local.rotation), from, to);
        low.setMin(from);
        high.setMax(to);
        const btVector3 size = to - from;
        const float part = size.x() * size.y() * size.z();
        middle += (from + to) * (0.5f * part);
        volume += part;
    }
    if (volume > 0) {
        const btVector3 half = (high - low) * 0.5f;
        body.extents = {std::max(half.x(), leastExtent), std::max(half.y(), leastExtent), std::max(half.z(), leastExtent)};
        middle /= volume;
    } else {
        body.extents = {0.5f, 0.5f, 0.5f};
    }
    body.state->smallestExtent = std::min({body.extents.x, body.extents.y, body.extents.z});
    body.centreOfMass = body.chosenCentreOfMass.value_or(FromBullet(middle));
}

void PhysicsWorld::Place(RigidBody& body) {
    BodyState* state = body.state;
    if (!state) return;
    state->before = state->checked = {body.position, body.rotation};
    state->seenVersion = body.transform.PoseVersion();
    state->isShownBetween = false;
    body.nextPosition.reset();
    body.nextRotation.reset();
    btRigidBody& object = *state->object;
    if (object.getBroadphaseHandle()) WakeAround(object);
    object.setWorldTransform(ToBullet(body.WorldCentreOfMass(), body.rotation));
    object.setInterpolationWorldTransform(object.getWorldTransform());
    isStale = true;
}

// Those of bodies go with them.
void PhysicsWorld::PlaceTriggers() {
    for (const auto& state : bodies)
        for (const Collider* collider : state->body.colliders)
            if (collider->state->object) collider->state->object->setWorldTransform(collider->state->WorldTransform());
}

void PhysicsWorld::Synchronise() {
    // Colliders first: they decide what the bodies' shapes are made of.
    for (size_t i = 0; i < colliders.size(); ++i) Synchronise(*colliders[i]);
    for (const auto& state : bodies) Synchronise(*state);
    if (!isStale) return;
    isStale = false;
    PlaceTriggers();
    for (const auto& state : bodies) bullet->updateSingleAabb(state->object.get());
    bullet->updateAabbs();
}

// ---- a step ----

void PhysicsWorld::BeginStep(BodyState& state, float seconds) {
    RigidBody& body = state.body;
    btRigidBody& object = *state.object;
    state.before = {body.position, body.rotation};
    if (body.nextPosition || body.nextRotation) {
        const Vector3 centre = body.WorldCentreOfMass();
        const Quaternion turn = body.nextRotation.value_or(body.rotation) * body.rotation.Inverse();
        body.position = body.nextPosition.value_or(body.position);
        body.rotation = body.nextRotation.value_or(body.rotation);
        if (body.isKinematic) {
            body.velocity = (body.WorldCentreOfMass() - centre) / seconds;
            const float sign = turn.w < 0 ? -1 : 1;
            const Vector3 axis = Vector3{turn.x, turn.y, turn.z} * sign;
            const float sine = axis.Length();
            body.angularVelocity = sine < 1e-6f ? Vector3::Zero() : axis * (2 * std::atan2(sine, turn.w * sign) / sine / seconds);
        }
        body.nextPosition.reset();
        body.nextRotation.reset();
    } else if (body.isKinematic) {
        body.velocity = body.carriedVelocity;
        body.angularVelocity = {};
        // Bullet takes the velocity of these from the way that they have come.
        object.setInterpolationWorldTransform(ToBullet(body.WorldCentreOfMass() - body.velocity * seconds, body.rotation));
    }

    object.setWorldTransform(ToBullet(body.WorldCentreOfMass(), body.rotation));
    if (body.isKinematic) {
        object.forceActivationState(DISABLE_DEACTIVATION);
    } else {
        const bool stays = !body.wheels.empty();
        if (stays) object.forceActivationState(DISABLE_DEACTIVATION);
        else if (!object.isActive() && !body.isAsleep) object.activate(true);
        else if (object.getActivationState() == DISABLE_DEACTIVATION) object.forceActivationState(ACTIVE_TAG);
        body.isAsleep = !object.isActive();
        if (body.isAsleep) body.velocity = body.angularVelocity = {};
        else body.IntegrateForces(seconds);
    }
    if (!body.wheels.empty()) WheelCollider::StepWheels(body, seconds);
    state.velocityBefore = body.velocity;
    state.angularVelocityBefore = body.angularVelocity;
    if (body.isKinematic) return;

    const Vector3 square = body.extents * body.extents;
    const float mass = 1 / body.InverseMass();
    object.setMassProps(mass, SizeToBullet(Vector3{square.y + square.z, square.x + square.z, square.x + square.y} * (mass / 3)));
    object.updateInertiaTensor();
    object.setLinearFactor(SizeToBullet(body.movableAxes));
    object.setAngularFactor(SizeToBullet(body.turnableAxes));
    object.setLinearVelocity(ToBullet(body.velocity));
    object.setAngularVelocity(SpinToBullet(body.angularVelocity));
}

void PhysicsWorld::FinishStep(BodyState& state, float seconds) {
    RigidBody& body = state.body;
    if (!body.isKinematic) {
        const btTransform& place = state.object->getWorldTransform();
        body.isAsleep = !state.object->isActive();
        if (body.isAsleep && body.position == state.before.position) return;
        body.velocity = FromBullet(state.object->getLinearVelocity());
        body.angularVelocity = SpinFromBullet(state.object->getAngularVelocity());
        body.LimitVelocities();
        body.rotation = FromBullet(place.getRotation()).Normalized();
        body.position = FromBullet(place.getOrigin()) - body.rotation * body.centreOfMass;
        if (body.isContinuous) StopAtWalls(state, seconds);
    }
    if (body.position == state.before.position && body.rotation == state.before.rotation) return;
    body.transform.SetPose(body.position, body.rotation);
    state.isShownBetween = false;
}

void PhysicsWorld::Step(float seconds) {
    if (seconds <= 0 || (bodies.empty() && colliders.empty())) return;
    Synchronise();
    for (const auto& state : joints) Synchronise(*state);
    for (const auto& state : bodies) BeginStep(*state, seconds);
    PlaceTriggers();
    bullet->stepSimulation(seconds, 0);
    std::vector<TouchingPair> now = FindTouches();
    for (const auto& state : bodies) FindSweptTriggers(*state, now);
    for (const auto& state : bodies) FinishStep(*state, seconds);
    // A parent's new place moved the transforms below it; that is no change by the game.
    for (const auto& state : bodies) state->seenVersion = state->body.transform.PoseVersion();
    PlaceTriggers();
    bullet->updateAabbs(); // for questions between the steps
    Tell(std::move(now));
}

void PhysicsWorld::BeginSteps() {
    for (const auto& state : bodies) {
        if (!state->isShownBetween) continue;
        state->isShownBetween = false;
        if (state->body.transform.PoseVersion() != state->seenVersion) continue; // the game has put it elsewhere
        state->body.transform.SetPose(state->body.position, state->body.rotation);
        state->seenVersion = state->body.transform.PoseVersion();
    }
}

void PhysicsWorld::EndSteps(float fraction) {
    for (const auto& state : bodies) {
        const RigidBody& body = state->body;
        const BodyPose now{body.position, body.rotation};
        if (!body.isInterpolated || now == state->before || body.transform.PoseVersion() != state->seenVersion) continue;
        body.transform.SetPose(Lerp(state->before.position, now.position, fraction), Slerp(state->before.rotation, now.rotation, fraction));
        state->isShownBetween = true;
    }
    for (const auto& state : bodies)
        if (state->isShownBetween) state->seenVersion = state->body.transform.PoseVersion();
}

// ---- the components' side ----

void Collider::Activated() { PhysicsWorld::Get().Add(*this); }
void Collider::Deactivated() { PhysicsWorld::Get().Remove(*this); }
void Collider::NotifyShapeChanged() { PhysicsWorld::Get().NoteForm(*this); }
RigidBody* Collider::Body() const { return state ? state->body : FindBody(object); }
void RigidBody::Activated() { PhysicsWorld::Get().Add(*this); }
void RigidBody::Deactivated() { PhysicsWorld::Get().Remove(*this); }
void WheelCollider::Activated() { PhysicsWorld::Get().Add(*this); }
void WheelCollider::Deactivated() { PhysicsWorld::Get().Remove(*this); }

void Physics::BeginSteps() { PhysicsWorld::Get().BeginSteps(); }
void Physics::Step(float seconds) { PhysicsWorld::Get().Step(seconds); }
void Physics::EndSteps(float fraction) { PhysicsWorld::Get().EndSteps(fraction); }
void Physics::Place(RigidBody& body) { PhysicsWorld::Get().Place(body); }
void Physics::RefreshMass(RigidBody& body) { PhysicsWorld::Get().RefreshMass(body); }

} // namespace engine

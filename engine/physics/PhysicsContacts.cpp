#include "engine/object/World.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include <algorithm>

namespace engine {

ColliderState* PhysicsWorld::ColliderOf(const btCollisionObject& object, int childIndex) {
    if (object.getUserIndex() == 0) return static_cast<ColliderState*>(object.getUserPointer());
    const BodyState* body = static_cast<const BodyState*>(object.getUserPointer());
    return childIndex >= 0 && size_t(childIndex) < body->solids.size() ? body->solids[size_t(childIndex)] : nullptr;
}

// ---- who may touch whom ----

bool PhysicsWorld::PairFilter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    struct Side {
        const ColliderState* collider = nullptr; // with an object of its own
        const RigidBody* body = nullptr;
        bool isTrigger = false;
        explicit Side(const btBroadphaseProxy& proxy) {
            const auto* object = static_cast<const btCollisionObject*>(proxy.m_clientObject);
            if (object->getUserIndex() == 1) {
                body = &static_cast<const BodyState*>(object->getUserPointer())->body;
            } else {
                collider = static_cast<const ColliderState*>(object->getUserPointer());
                body = collider->body;
                isTrigger = collider->isTrigger;
            }
        }
    };
    const Side first(*a), second(*b);
    if (first.body == second.body) return false; // also two that stand still
    if (first.isTrigger || second.isTrigger) return true;
    return (first.body && !first.body->isKinematic) || (second.body && !second.body->isKinematic);
}

static bool MayTouch(const btCollisionShape* a, const btCollisionShape* b) {
    const auto* first = static_cast<const ColliderState*>(a->getUserPointer());
    const auto* second = static_cast<const ColliderState*>(b->getUserPointer());
    return !first || !second || !PhysicsWorld::Ignores(first->collider, second->collider);
}

static bool PrepareContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int partA, int indexA, const btCollisionObjectWrapper* b, int partB,
                           int indexB) {
    const ColliderState* first = PhysicsWorld::ColliderOf(*a->getCollisionObject(), indexA);
    const ColliderState* second = PhysicsWorld::ColliderOf(*b->getCollisionObject(), indexB);
    if (first && second) {
        point.m_combinedFriction = (first->collider.friction + second->collider.friction) / 2;
        point.m_combinedRestitution = (first->collider.bounce + second->collider.bounce) / 2;
    }
    if (a->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE) btAdjustInternalEdgeContacts(point, a, b, partA, indexA);
    else if (b->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE) btAdjustInternalEdgeContacts(point, b, a, partB, indexB);
    return true;
}

void PhysicsWorld::InstallContactCallbacks() {
    gCompoundChildShapePairCallback = MayTouch;
    gCompoundCompoundChildShapePairCallback = MayTouch;
    gContactAddedCallback = PrepareContact;
}

// ---- what touches now ----

static Vector3 VelocityBefore(const ColliderState& collider, Vector3 point) {
    if (!collider.body) return {};
    const BodyState& state = *PhysicsWorld::StateOf(*collider.body);
    return state.velocityBefore + Cross(state.angularVelocityBefore, point - collider.body->WorldCentreOfMass());
}

static TouchingPair MakeTouch(ColliderState& a, ColliderState& b) {
    ColliderState& first = a.number < b.number ? a : b;
    ColliderState& second = a.number < b.number ? b : a;
    TouchingPair touch;
    touch.firstNumber = first.number;
    touch.secondNumber = second.number;
    touch.isTrigger = first.isTrigger || second.isTrigger;
    touch.first = &first.collider;
    touch.second = &second.collider;
    return touch;
}

std::vector<TouchingPair> PhysicsWorld::FindTouches() {
    constexpr float touchingDistance = 0.01f; // m; what rests on something hovers a little at times
    std::vector<TouchingPair> found;
    for (int i = 0; i < dispatcher->getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *dispatcher->getManifoldByIndexInternal(i);
        for (int j = 0; j < manifold.getNumContacts(); ++j) {
            const btManifoldPoint& point = manifold.getContactPoint(j);
            ColliderState* a = ColliderOf(*manifold.getBody0(), point.m_index0);
            ColliderState* b = ColliderOf(*manifold.getBody1(), point.m_index1);
            if (!a || !b || Ignores(a->collider, b->collider)) continue;
            if (point.getDistance() > (a->isTrigger || b->isTrigger ? 0 : touchingDistance)) continue;
            TouchingPair touch = MakeTouch(*a, *b);
            if (found.empty() || found.back().Key() != touch.Key()) found.push_back(std::move(touch));
            if (found.back().isTrigger) continue;

            TouchingPair& pair = found.back();
            const float side = a->number < b->number ? 1 : -1;
            const Vector3 normal = FromBullet(point.m_normalWorldOnB) * side;
            const Vector3 place = FromBullet((point.getPositionWorldOnA() + point.getPositionWorldOnB()) * 0.5f);
            if (pair.points.empty()) {
                pair.relativeVelocity = (VelocityBefore(*b, place) - VelocityBefore(*a, place)) * side;
            }
            pair.points.push_back({place, normal});
            pair.impulse += normal * point.getAppliedImpulse();
        }
    }
    return found;
}

bool PhysicsWorld::Overlaps(const btConvexShape& shape, const btTransform& place, const ColliderState& collider) {
    if (!collider.shape.shape) return false;
    struct Result : btCollisionWorld::ContactResultCallback {
        bool found = false;
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int, const btCollisionObjectWrapper*, int, int) override {
            found = found || point.getDistance() <= 0;
            return 0;
        }
    } result;
    btCollisionObject probe, target;
    probe.setCollisionShape(const_cast<btConvexShape*>(&shape));
    probe.setWorldTransform(place);
    target.setCollisionShape(collider.shape.shape.get());
    target.setWorldTransform(collider.WorldTransform());
    bullet->contactPairTest(&probe, &target, result);
    return result.found;
}

// Takes a fast body back to the first solid on its way; the next step then finds the contact. (Bullet does this only
// for bodies of a single convex shape.)
void PhysicsWorld::StopAtWalls(BodyState& state, float seconds) {
    RigidBody& body = state.body;
    const Vector3 way = body.position - state.before.position;
    const float shortest = state.smallestExtent * 0.5f; // less is found in time anyway
    if (way.Length() < shortest) return;

    struct Wall : btCollisionWorld::ConvexResultCallback {
        const ColliderState* mover = nullptr;
        btVector3 way;
        float shortest = 0, seconds = 0;
        bool isBody = false; // the nearest
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isInWorld) override {
            const btCollisionObject& object = *result.m_hitCollisionObject;
            const int part = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0;
            const ColliderState* other = ColliderOf(object, part);
            if (!other || other->body == mover->body || other->isTrigger || Ignores(other->collider, mover->collider)) return m_closestHitFraction;
            const btMatrix3x3& turn = object.getWorldTransform().getBasis();
            btVector3 normal = isInWorld ? result.m_hitNormalLocal : turn * result.m_hitNormalLocal;
            if (other->shape.triangles) {
                // A triangle is in the way with its face: whoever slides along a wall meets the edges of the next ones.
                constexpr float fromBehind = -0.5f; // an edge may be met from a little behind the face
                const btVector3 face = turn * other->shape.FaceNormal(part);
                normal = normal.dot(face) < fromBehind ? -face : face;
            }
            const btRigidBody* body = btRigidBody::upcast(&object);
            const float yields = body ? std::max(-normal.dot(body->getLinearVelocity()) * seconds, 0.0f) : 0;
            const bool isInTheWay = -normal.dot(way) - yields > shortest; // not what it slides along, or pushes
            if (!isInTheWay || result.m_hitFraction >= m_closestHitFraction) return m_closestHitFraction;
            isBody = body != nullptr;
            return m_closestHitFraction = result.m_hitFraction;
        }
    } wall;
    wall.way = ToBullet(way);
    wall.shortest = shortest;
    wall.seconds = seconds;
    for (const ColliderState* solid : state.solids) {
        if (!solid->shape.shape->isConvex()) continue;
        wall.mover = solid;
        const btTransform local = ToBullet(solid->local.position, solid->local.rotation);
        bullet->convexSweepTest(static_cast<const btConvexShape*>(solid->shape.shape.get()), ToBullet(state.before.position, state.before.rotation) * local,
                                ToBullet(body.position, body.rotation) * local, wall);
    }
    if (wall.m_closestHitFraction >= 1) return;
    // So that they touch in the next step: until then the game may move a body on, and a corner may turn away.
    const float into = wall.isBody ? 0.05f : 0.005f; // m
    const float free = wall.m_closestHitFraction * way.Length();
    body.position = state.before.position + way * std::min((free + into) / way.Length(), 1.0f);
    constexpr float touching = 0.001f; // m; who touches already has to turn, or it would be held for ever
    if (free > touching) body.rotation = state.before.rotation;
    state.object->setWorldTransform(ToBullet(body.WorldCentreOfMass(), body.rotation));
}

// A fast body may have been outside before the step and outside after it, and yet have passed a trigger, or, being
// one, anything.
void PhysicsWorld::FindSweptTriggers(BodyState& state, std::vector<TouchingPair>& found) {
    const RigidBody& body = state.body;
    const BodyPose to{body.position, body.rotation}; // where this step looked for contacts
    const BodyPose from = std::exchange(state.checked, to);
    if (!(body.isKinematic || body.isContinuous) || Distance(from.position, to.position) < state.smallestExtent * 0.5f) return;

    struct Passed : btCollisionWorld::ConvexResultCallback {
        const ColliderState* mover = nullptr;
        std::vector<ColliderState*> colliders;
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool) override {
            ColliderState* other = ColliderOf(*result.m_hitCollisionObject, result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0);
            if (other && other->body != mover->body && (other->isTrigger || mover->isTrigger) && !Ignores(other->collider, mover->collider) &&
                std::find(colliders.begin(), colliders.end(), other) == colliders.end())
                colliders.push_back(other);
            return 1; // on to what is behind it
        }
    };
    for (const Collider* collider : body.colliders) {
        const ColliderState& part = *collider->state;
        if (!part.shape.shape || !part.shape.shape->isConvex()) continue;
        Passed passed;
        passed.mover = &part;
        const btTransform local = ToBullet(part.local.position, part.local.rotation);
        bullet->convexSweepTest(static_cast<const btConvexShape*>(part.shape.shape.get()), ToBullet(from.position, from.rotation) * local,
                                ToBullet(to.position, to.rotation) * local, passed);
        for (ColliderState* other : passed.colliders) found.push_back(MakeTouch(const_cast<ColliderState&>(part), *other));
    }
}

// ---- telling the listeners ----

enum class Stage { Entered, Stayed, Left };

static void TellSide(const TouchingPair& touch, bool isFirst, Stage stage) {
    const Ref<Collider>& own = isFirst ? touch.first : touch.second;
    const Ref<Collider>& other = isFirst ? touch.second : touch.first;
    if (!own || !other || !own->IsRunning()) return;
    std::vector<Ref<ContactListener>> listeners;
    const auto collect = [&](const SceneObject& object) {
        for (ContactListener* listener : object.GetAll<ContactListener>()) listeners.push_back(listener);
    };
    collect(own->object);
    if (const RigidBody* body = own->Body(); body && &body->object != &own->object) collect(body->object);
    if (listeners.empty()) return;

    Contact contact{*own, *other, {}, touch.impulse, touch.relativeVelocity};
    if (!touch.isTrigger && stage != Stage::Left) contact.points = touch.points;
    if (!isFirst) {
        for (ContactPoint& point : contact.points) point.normal = -point.normal;
        contact.impulse = -contact.impulse;
        contact.relativeVelocity = -contact.relativeVelocity;
    }
    for (const Ref<ContactListener>& listener : listeners) {
        if (!own || !other) return; // an earlier one has destroyed it
        if (!listener) continue;
        if (touch.isTrigger) {
            if (stage == Stage::Entered) listener->TriggerEntered(*other);
            else if (stage == Stage::Stayed) listener->TriggerStayed(*other);
            else listener->TriggerLeft(*other);
        } else {
            if (stage == Stage::Entered) listener->ContactEntered(contact);
            else if (stage == Stage::Stayed) listener->ContactStayed(contact);
            else listener->ContactLeft(contact);
        }
    }
}

static void TellBoth(const TouchingPair& touch, Stage stage) {
    if (stage != Stage::Left && (!touch.first || !touch.second || !touch.first->IsRunning() || !touch.second->IsRunning())) return;
    TellSide(touch, true, stage);
    TellSide(touch, false, stage);
}

void PhysicsWorld::Tell(std::vector<TouchingPair> now) {
    std::stable_sort(now.begin(), now.end(), [](const TouchingPair& a, const TouchingPair& b) { return a.Key() < b.Key(); });
    std::vector<TouchingPair> merged; // a pair may touch in several places of the list
    for (TouchingPair& touch : now) {
        if (merged.empty() || merged.back().Key() != touch.Key()) {
            merged.push_back(std::move(touch));
            continue;
        }
        merged.back().points.insert(merged.back().points.end(), touch.points.begin(), touch.points.end());
        merged.back().impulse += touch.impulse;
    }
    const std::vector<TouchingPair> before = std::exchange(touches, merged);
    // Listeners may change the world, but not these two lists.
    auto old = before.begin();
    for (const TouchingPair& touch : merged) {
        for (; old != before.end() && old->Key() < touch.Key(); ++old) TellBoth(*old, Stage::Left);
        const bool isOld = old != before.end() && old->Key() == touch.Key();
        if (isOld) ++old;
        TellBoth(touch, isOld ? Stage::Stayed : Stage::Entered);
    }
    for (; old != before.end(); ++old) TellBoth(*old, Stage::Left);
}

} // namespace engine

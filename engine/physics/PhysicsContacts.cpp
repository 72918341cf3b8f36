#include "engine/object/World.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include <algorithm>

namespace engine {

ColliderState* FindHitCollider(const btCollisionObject& object, int partIndex) {
    if (ColliderState* collider = ColliderStateOf(object)) return collider;
    const std::vector<ColliderState*>& parts = BodyStateOf(object)->solidColliders;
    const bool exists = partIndex >= 0 && size_t(partIndex) < parts.size();
    return exists ? parts[size_t(partIndex)] : nullptr;
}

// ---- which pairs Bullet checks, and with which properties ----

// Bullet calls this function when the bounding boxes of two objects begin to overlap. If it returns false, the two objects never touch.
bool PhysicsWorld::PairFilter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    struct Side {
        const RigidBody* body = nullptr;
        bool isTrigger = false;

        explicit Side(const btBroadphaseProxy& proxy) {
            const auto& object = *static_cast<const btCollisionObject*>(proxy.m_clientObject);
            if (const ColliderState* collider = ColliderStateOf(object)) {
                body = collider->body;
                isTrigger = collider->isTrigger;
            } else {
                body = &BodyStateOf(object)->body;
            }
        }
        bool CanBePushed() const { return body && !body->isKinematic; }
    };
    const Side first(*a), second(*b);
    const bool neverMoveApart = first.body == second.body; // both belong to the same body, or neither belongs to a body
    if (neverMoveApart) return false;
    if (first.isTrigger || second.isTrigger) return true;
    return first.CanBePushed() || second.CanBePushed();
}

// Bullet calls this function for each part of a compound shape that is close to another shape.
static bool MayPartsTouch(const btCollisionShape* a, const btCollisionShape* b) {
    const auto* first = static_cast<const ColliderState*>(a->getUserPointer());
    const auto* second = static_cast<const ColliderState*>(b->getUserPointer());
    if (!first || !second) return true;
    return !PhysicsWorld::Ignores(first->collider, second->collider);
}

// Sets the friction and the bounce of a contact. Bullet calls this function for each new contact point.
static bool SetContactProperties(btManifoldPoint& point, const btCollisionObjectWrapper* a, int partA, int indexA, const btCollisionObjectWrapper* b, int partB,
                                 int indexB) {
    const ColliderState* first = FindHitCollider(*a->getCollisionObject(), indexA);
    const ColliderState* second = FindHitCollider(*b->getCollisionObject(), indexB);
    if (first && second) {
        point.m_combinedFriction = (first->collider.friction + second->collider.friction) / 2;
        point.m_combinedRestitution = (first->collider.bounce + second->collider.bounce) / 2;
    }
    // Corrects the normal, so that bodies don't bump into the edges between the triangles of a flat surface.
    if (a->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE) btAdjustInternalEdgeContacts(point, a, b, partA, indexA);
    else if (b->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE) btAdjustInternalEdgeContacts(point, b, a, partB, indexB);
    return true;
}

void PhysicsWorld::InstallContactCallbacks() {
    gCompoundChildShapePairCallback = MayPartsTouch;
    gCompoundCompoundChildShapePairCallback = MayPartsTouch;
    gContactAddedCallback = SetContactProperties;
}

// ---- finding the contacts of a step ----

static Vector3 VelocityBeforeContacts(const ColliderState& collider, Vector3 point) {
    if (!collider.body) return {};
    const BodyState& state = *PhysicsWorld::StateOf(*collider.body);
    return state.velocityBeforeContacts + Cross(state.angularVelocityBeforeContacts, point - collider.body->WorldCentreOfMass());
}

static TouchingPair MakePair(ColliderState& a, ColliderState& b) {
    const bool isInOrder = a.sequenceNumber < b.sequenceNumber;
    ColliderState& first = isInOrder ? a : b;
    ColliderState& second = isInOrder ? b : a;
    TouchingPair pair;
    pair.firstNumber = first.sequenceNumber;
    pair.secondNumber = second.sequenceNumber;
    pair.isTrigger = first.isTrigger || second.isTrigger;
    pair.first = &first.collider;
    pair.second = &second.collider;
    return pair;
}

// Adds a contact point between `a` and `b`, which are the pair's colliders in any order. If they don't touch there yet, only adds the impulse.
static void AddContactPoint(TouchingPair& pair, const btManifoldPoint& bulletPoint, const ColliderState& a, const ColliderState& b, bool isTouching) {
    const float sign = a.sequenceNumber < b.sequenceNumber ? 1 : -1; // Bullet's normal points towards `a`, ours towards the pair's first collider
    const Vector3 normal = FromBullet(bulletPoint.m_normalWorldOnB) * sign;
    const Vector3 point = FromBullet((bulletPoint.getPositionWorldOnA() + bulletPoint.getPositionWorldOnB()) * 0.5f);
    if (pair.points.empty()) pair.relativeVelocity = (VelocityBeforeContacts(b, point) - VelocityBeforeContacts(a, point)) * sign;
    if (isTouching) pair.points.push_back({point, normal});
    pair.impulse += normal * bulletPoint.getAppliedImpulse();
}

// Returns the pairs of colliders that touch after this step, or that Bullet has stopped just before they touch. The same pair can be in the result
// several times.
std::vector<TouchingPair> PhysicsWorld::FindTouchingPairs() {
    constexpr float maxGap = 0.01f; // m; a resting body sometimes hovers slightly above the body below it
    std::vector<TouchingPair> pairs;
    for (int i = 0; i < dispatcher->getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *dispatcher->getManifoldByIndexInternal(i);
        for (int j = 0; j < manifold.getNumContacts(); ++j) {
            const btManifoldPoint& point = manifold.getContactPoint(j);
            ColliderState* a = FindHitCollider(*manifold.getBody0(), point.m_index0);
            ColliderState* b = FindHitCollider(*manifold.getBody1(), point.m_index1);
            if (!a || !b || Ignores(a->collider, b->collider)) continue;
            const bool hasTrigger = a->isTrigger || b->isTrigger;
            const bool isTouching = point.getDistance() <= (hasTrigger ? 0 : maxGap);
            const bool isStopped = !hasTrigger && point.getAppliedImpulse() > 0;
            if (!isTouching && !isStopped) continue;

            TouchingPair pair = MakePair(*a, *b);
            const bool isSameAsPrevious = !pairs.empty() && pairs.back().SortKey() == pair.SortKey();
            if (!isSameAsPrevious) pairs.push_back(std::move(pair));
            if (!hasTrigger) AddContactPoint(pairs.back(), point, *a, *b, isTouching);
        }
    }
    return pairs;
}

bool PhysicsWorld::Overlaps(const btConvexShape& shape, const btTransform& pose, const ColliderState& collider) {
    if (!collider.shape.bulletShape) return false;
    struct OverlapCallback : btCollisionWorld::ContactResultCallback {
        bool hasOverlap = false;
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int, const btCollisionObjectWrapper*, int, int) override {
            if (point.getDistance() <= 0) hasOverlap = true;
            return 0;
        }
    } callback;
    btCollisionObject shapeObject, colliderObject;
    shapeObject.setCollisionShape(const_cast<btConvexShape*>(&shape));
    shapeObject.setWorldTransform(pose);
    colliderObject.setCollisionShape(collider.shape.bulletShape.get());
    colliderObject.setWorldTransform(collider.WorldTransform());
    bulletWorld->contactPairTest(&shapeObject, &colliderObject, callback);
    return callback.hasOverlap;
}

// ---- fast bodies ----

namespace {

// Finds the first obstacle in the path of a body. The same object is used for all colliders of the body.
class ObstacleSearch : public btCollisionWorld::ConvexResultCallback {
public:
    ObstacleSearch(const btVector3& movement, float minBlockedDistance, float seconds)
        : movement(movement), minBlockedDistance(minBlockedDistance), seconds(seconds) {}

    const ColliderState* movingCollider = nullptr; // set before each sweep
    bool isObstacleBody = false;                   // true if the first obstacle is a body; false if it is fixed

private:
    // Bullet calls this for each collider in the path. Returns the fraction of the path that is still free.
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isNormalInWorldSpace) override {
        const btCollisionObject& object = *result.m_hitCollisionObject;
        const int partIndex = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0;
        const ColliderState* obstacle = FindHitCollider(object, partIndex);
        const bool canCollide =
            obstacle && obstacle->body != movingCollider->body && !obstacle->isTrigger && !PhysicsWorld::Ignores(obstacle->collider, movingCollider->collider);
        if (!canCollide) return m_closestHitFraction;

        const btMatrix3x3& objectRotation = object.getWorldTransform().getBasis();
        btVector3 normal = isNormalInWorldSpace ? result.m_hitNormalLocal : objectRotation * result.m_hitNormalLocal;
        if (obstacle->shape.triangles) normal = NormalOfHitSide(normal, objectRotation * obstacle->shape.TriangleNormal(partIndex));

        const btRigidBody* obstacleBody = btRigidBody::upcast(&object);
        const float retreatDistance = obstacleBody ? std::max(-normal.dot(obstacleBody->getLinearVelocity()) * seconds, 0.0f) : 0;
        // The body may slide along an obstacle, or push one that moves away fast enough.
        const bool isBlocked = -normal.dot(movement) - retreatDistance > minBlockedDistance;
        const bool isFirst = result.m_hitFraction < m_closestHitFraction;
        if (isBlocked && isFirst) {
            isObstacleBody = obstacleBody != nullptr;
            m_closestHitFraction = result.m_hitFraction;
        }
        return m_closestHitFraction;
    }

    // Returns the normal of the side of a triangle that was hit. Bullet's normal can't be used for triangles: a body that slides along a
    // wall also hits the edges of the next triangles, and their normals would stop it.
    static btVector3 NormalOfHitSide(const btVector3& hitNormal, const btVector3& triangleNormal) {
        constexpr float minBackSideDot = -0.5f; // an edge can be hit slightly from behind, although the body is in front of the wall
        const bool isHitFromBehind = hitNormal.dot(triangleNormal) < minBackSideDot;
        return isHitFromBehind ? -triangleNormal : triangleNormal;
    }

    const btVector3 movement;       // m; from the start of the path to its end
    const float minBlockedDistance; // m; an obstacle that blocks a shorter part of the movement is ignored
    const float seconds;            // duration of the movement
};

} // namespace

// Moves a fast body back to the first obstacle that it has passed in this step. The next step then finds the contact. Bullet can only do
// this for bodies with a single convex shape.
void PhysicsWorld::StopAtObstacle(BodyState& state, float seconds) {
    RigidBody& body = state.body;
    const Pose& previousPose = state.poseBeforeStep;
    const Vector3 movement = body.position - previousPose.position;
    const float movedDistance = movement.Length();
    const float minDistance = state.smallestExtent * 0.5f; // after a shorter movement, the body still touches the obstacle
    if (movedDistance < minDistance) return;

    ObstacleSearch search(ToBullet(movement), minDistance, seconds);
    for (const ColliderState* collider : state.solidColliders) {
        const btCollisionShape* shape = collider->shape.bulletShape.get();
        if (!shape->isConvex()) continue;
        search.movingCollider = collider;
        const btTransform poseInBody = ToBullet(collider->pose.position, collider->pose.rotation);
        const btTransform start = ToBullet(previousPose.position, previousPose.rotation) * poseInBody;
        const btTransform end = ToBullet(body.position, body.rotation) * poseInBody;
        bulletWorld->convexSweepTest(static_cast<const btConvexShape*>(shape), start, end, search);
    }
    const bool hasObstacle = search.m_closestHitFraction < 1;
    if (!hasObstacle) return;

    // Move the body slightly into the obstacle. Otherwise, they might not touch in the next step: by then, the game may have moved the
    // other body, or this body may have turned its corner away.
    const float penetration = search.isObstacleBody ? 0.05f : 0.005f; // m
    const float freeDistance = search.m_closestHitFraction * movedDistance;
    body.position = previousPose.position + movement * std::min((freeDistance + penetration) / movedDistance, 1.0f);

    // A body that already touches the obstacle has to be able to turn. Otherwise, it would be stuck there for ever.
    constexpr float touchingDistance = 0.001f; // m
    const bool touchedBefore = freeDistance <= touchingDistance;
    if (!touchedBefore) body.rotation = previousPose.rotation;
    state.bulletBody->setWorldTransform(ToBullet(body.WorldCentreOfMass(), body.rotation));
}

namespace {

// Collects all colliders that a moving collider passes, if one of the two is a trigger.
class TriggerSearch : public btCollisionWorld::ConvexResultCallback {
public:
    explicit TriggerSearch(const ColliderState& movingCollider) : movingCollider(movingCollider) {}
    std::vector<ColliderState*> passedColliders;

private:
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool /*isNormalInWorldSpace*/) override {
        constexpr btScalar searchWholePath = 1;
        const int partIndex = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0;
        ColliderState* other = FindHitCollider(*result.m_hitCollisionObject, partIndex);
        if (!other || other->body == movingCollider.body) return searchWholePath;
        const bool hasTrigger = other->isTrigger || movingCollider.isTrigger;
        if (!hasTrigger || PhysicsWorld::Ignores(other->collider, movingCollider.collider)) return searchWholePath;
        const bool isKnown = std::find(passedColliders.begin(), passedColliders.end(), other) != passedColliders.end();
        if (!isKnown) passedColliders.push_back(other);
        return searchWholePath;
    }

    const ColliderState& movingCollider;
};

} // namespace

// Finds all triggers in the path of a fast body since the last step. FindTouchingPairs misses a trigger that the body has passed between
// two steps. If the body has triggers of its own, this function finds all colliders in their path.
std::vector<TouchingPair> PhysicsWorld::FindSweptTriggers(BodyState& state) {
    const RigidBody& body = state.body;
    const Pose start = state.triggerSearchPose;
    const Pose end{body.position, body.rotation};
    state.triggerSearchPose = end;
    const bool canBeFast = body.isKinematic || body.isContinuous;
    const bool isFast = canBeFast && Distance(start.position, end.position) >= state.smallestExtent * 0.5f;
    if (!isFast) return {};

    std::vector<TouchingPair> pairs;
    for (const Collider* collider : body.colliders) {
        ColliderState& movingCollider = *collider->state;
        const btCollisionShape* shape = movingCollider.shape.bulletShape.get();
        if (!shape || !shape->isConvex()) continue;
        TriggerSearch search(movingCollider);
        const btTransform poseInBody = ToBullet(movingCollider.pose.position, movingCollider.pose.rotation);
        bulletWorld->convexSweepTest(static_cast<const btConvexShape*>(shape), ToBullet(start.position, start.rotation) * poseInBody,
                                     ToBullet(end.position, end.rotation) * poseInBody, search);
        for (ColliderState* passedCollider : search.passedColliders) pairs.push_back(MakePair(movingCollider, *passedCollider));
    }
    return pairs;
}

// ---- notifying the listeners ----

namespace {

enum class ContactPhase { Entered, Stayed, Left };
enum class PairSide { First, Second };

// Returns the contact as the collider on this side of the pair sees it.
Contact MakeContact(const TouchingPair& pair, PairSide side, ContactPhase phase) {
    Collider& own = side == PairSide::First ? *pair.first : *pair.second;
    Collider& other = side == PairSide::First ? *pair.second : *pair.first;
    Contact contact{own, other, {}, pair.impulse, pair.relativeVelocity};
    if (!pair.isTrigger && phase != ContactPhase::Left) contact.points = pair.points;
    if (side == PairSide::Second) {
        for (ContactPoint& point : contact.points) point.normal = -point.normal;
        contact.impulse = -contact.impulse;
        contact.relativeVelocity = -contact.relativeVelocity;
    }
    return contact;
}

std::vector<Ref<ContactListener>> FindListeners(const Collider& collider) {
    std::vector<Ref<ContactListener>> listeners;
    const auto addListenersOf = [&](const SceneObject& object) {
        for (ContactListener* listener : object.GetAll<ContactListener>()) listeners.push_back(listener);
    };
    addListenersOf(collider.object);
    const RigidBody* body = collider.Body();
    if (body && &body->object != &collider.object) addListenersOf(body->object);
    return listeners;
}

void Notify(ContactListener& listener, const Contact& contact, ContactPhase phase) {
    switch (phase) {
    case ContactPhase::Entered: listener.ContactEntered(contact); break;
    case ContactPhase::Stayed: listener.ContactStayed(contact); break;
    case ContactPhase::Left: listener.ContactLeft(contact); break;
    }
}

void NotifyOfTrigger(ContactListener& listener, Collider& other, ContactPhase phase) {
    switch (phase) {
    case ContactPhase::Entered: listener.TriggerEntered(other); break;
    case ContactPhase::Stayed: listener.TriggerStayed(other); break;
    case ContactPhase::Left: listener.TriggerLeft(other); break;
    }
}

// Notifies the listeners of the collider on this side of the pair.
void NotifySide(const TouchingPair& pair, PairSide side, ContactPhase phase) {
    const Ref<Collider>& own = side == PairSide::First ? pair.first : pair.second;
    const Ref<Collider>& other = side == PairSide::First ? pair.second : pair.first;
    if (!own || !other || !own->IsRunning()) return;
    const std::vector<Ref<ContactListener>> listeners = FindListeners(*own);
    if (listeners.empty()) return;
    const Contact contact = MakeContact(pair, side, phase);
    for (const Ref<ContactListener>& listener : listeners) {
        // Each listener may destroy the colliders and the other listeners.
        if (!own || !other) return;
        if (!listener) continue;
        if (pair.isTrigger) NotifyOfTrigger(*listener, *other, phase);
        else Notify(*listener, contact, phase);
    }
}

void NotifyBothSides(const TouchingPair& pair, ContactPhase phase) {
    const bool areBothRunning = pair.first && pair.second && pair.first->IsRunning() && pair.second->IsRunning();
    if (phase != ContactPhase::Left && !areBothRunning) return;
    NotifySide(pair, PairSide::First, phase);
    NotifySide(pair, PairSide::Second, phase);
}

// Notifies the listeners of what has changed between the previous step and this one. `previous` or `current` is null if the pair wasn't found in that
// step.
void NotifyOfChange(const TouchingPair* previous, const TouchingPair* current) {
    const bool touchedBefore = previous && previous->IsTouching();
    const bool isTouching = current && current->IsTouching();
    if (touchedBefore && !isTouching) {
        NotifyBothSides(*previous, ContactPhase::Left);
    } else if (touchedBefore) {
        NotifyBothSides(*current, ContactPhase::Stayed);
    } else if (isTouching && previous) {
        // Bullet stopped a fast body in the previous step, just before it touched the obstacle. Report that crash with the new contact.
        TouchingPair crash = *current;
        crash.impulse += previous->impulse;
        crash.relativeVelocity = previous->relativeVelocity;
        NotifyBothSides(crash, ContactPhase::Entered);
    } else if (isTouching) {
        NotifyBothSides(*current, ContactPhase::Entered);
    }
}

// Sorts the pairs by SortKey. If a pair occurs several times, merges its contact points and impulses into one entry.
std::vector<TouchingPair> SortAndMerge(std::vector<TouchingPair> pairs) {
    std::stable_sort(pairs.begin(), pairs.end(), [](const TouchingPair& a, const TouchingPair& b) { return a.SortKey() < b.SortKey(); });
    std::vector<TouchingPair> merged;
    for (TouchingPair& pair : pairs) {
        const bool isNew = merged.empty() || merged.back().SortKey() != pair.SortKey();
        if (isNew) {
            merged.push_back(std::move(pair));
            continue;
        }
        TouchingPair& existing = merged.back();
        existing.points.insert(existing.points.end(), pair.points.begin(), pair.points.end());
        existing.impulse += pair.impulse;
    }
    return merged;
}

} // namespace

// Compares the pairs of this step with those of the previous step, and notifies the listeners of both colliders.
void PhysicsWorld::NotifyListeners(std::vector<TouchingPair> pairs) {
    // Listeners may change the physics world, so this function only uses its own copies.
    const std::vector<TouchingPair> currentPairs = SortAndMerge(std::move(pairs));
    const std::vector<TouchingPair> previousPairs = std::exchange(touchingPairs, currentPairs);

    // Both lists are sorted, so one pass through them is enough.
    auto previous = previousPairs.begin();
    for (const TouchingPair& current : currentPairs) {
        while (previous != previousPairs.end() && previous->SortKey() < current.SortKey()) {
            NotifyOfChange(&*previous, nullptr);
            ++previous;
        }
        const bool isKnown = previous != previousPairs.end() && previous->SortKey() == current.SortKey();
        NotifyOfChange(isKnown ? &*previous : nullptr, &current);
        if (isKnown) ++previous;
    }
    for (; previous != previousPairs.end(); ++previous) NotifyOfChange(&*previous, nullptr);
}

} // namespace engine

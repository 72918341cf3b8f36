#include "engine/object/SceneObject.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// ---- shared by all queries ----

// Decides which colliders a query can find.
struct QueryFilter {
    LayerMask layers = allLayers;
    Triggers triggers = Triggers::Ignore;
    const RigidBody* ignoredBody = nullptr; // only used by AcceptsAnyCollider

    bool Accepts(const ColliderState& state) const {
        if (state.isTrigger && triggers == Triggers::Ignore) return false;
        const int layer = state.collider.object.layer & 31;
        return (layers >> layer) & 1;
    }

    // Returns true if the filter accepts at least one collider of this Bullet object.
    bool AcceptsAnyCollider(const btCollisionObject& object) const {
        if (const ColliderState* collider = ColliderStateOf(object)) return Accepts(*collider);
        const BodyState& state = *BodyStateOf(object);
        if (&state.body == ignoredBody) return false;
        const std::vector<ColliderState*>& colliders = state.solidColliders;
        return std::any_of(colliders.begin(), colliders.end(), [&](const ColliderState* collider) { return Accepts(*collider); });
    }
};

enum class HitsToKeep { Nearest, NearestOfEachCollider };

// Collects the hits of a cast. Positions on the path are fractions: 0 is the start, and 1 is the end.
class HitList {
public:
    HitList(float pathLength, HitsToKeep hitsToKeep) : pathLength(pathLength), hitsToKeep(hitsToKeep) {}

    // `searchedFraction` is the part of the path that is still being searched. Returns the part that has to be searched after this hit.
    float Add(ColliderState& state, float fraction, Vector3 point, Vector3 normal, float searchedFraction) {
        const CastHit hit{&state.collider, point, normal, fraction * pathLength};
        if (hitsToKeep == HitsToKeep::Nearest) {
            if (hits.empty()) hits.push_back(hit);
            else if (fraction < searchedFraction) hits.front() = hit;
            return std::min(fraction, searchedFraction);
        }
        const auto previousHit = std::find_if(hits.begin(), hits.end(), [&](const CastHit& other) { return other.collider == &state.collider; });
        if (previousHit == hits.end()) hits.push_back(hit);
        else if (hit.distance < previousHit->distance) *previousHit = hit;
        return searchedFraction;
    }

    std::vector<CastHit> TakeSorted() {
        std::stable_sort(hits.begin(), hits.end(), [](const CastHit& a, const CastHit& b) { return a.distance < b.distance; });
        return std::move(hits);
    }

private:
    const float pathLength; // m
    const HitsToKeep hitsToKeep;
    std::vector<CastHit> hits;
};

// `Result` is Bullet's result of a ray cast or of a sweep.
template <class Result> Vector3 WorldNormal(const Result& result, const btCollisionObject& object, bool isNormalInWorldSpace) {
    const btVector3& normal = result.m_hitNormalLocal;
    return FromBullet(isNormalInWorldSpace ? normal : object.getWorldTransform().getBasis() * normal);
}

// ---- ray casts ----

// Receives the hits of a ray on a single collider from Bullet.
struct SingleRayCallback : btCollisionWorld::RayResultCallback {
    Vector3 normal; // normal of the nearest hit, in world space
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool isNormalInWorldSpace) override {
        normal = WorldNormal(result, *m_collisionObject, isNormalInWorldSpace);
        m_closestHitFraction = result.m_hitFraction;
        return m_closestHitFraction;
    }
};

// Tests all colliders along a ray. Derived classes decide which colliders the ray can hit, and what happens with the hits.
class RayTest : btBroadphaseRayCallback {
public:
    RayTest(Vector3 start, Vector3 path) : start(start), path(path), bulletStart(ToBullet(start)), bulletEnd(ToBullet(start + path)) {
        // The base class needs these values to find the bounding boxes along the ray.
        const btVector3 direction = (bulletEnd - bulletStart).normalized();
        for (int axis = 0; axis < 3; ++axis) {
            m_rayDirectionInverse[axis] = direction[axis] == 0 ? btScalar(BT_LARGE_FLOAT) : 1 / direction[axis];
            m_signs[axis] = m_rayDirectionInverse[axis] < 0;
        }
        m_lambda_max = direction.dot(bulletEnd - bulletStart);
    }
    virtual ~RayTest() = default;

    void Run() { PhysicsWorld::Get().BulletWorld().getBroadphase()->rayTest(bulletStart, bulletEnd, *this); }

protected:
    virtual bool CanHit(const ColliderState& state) const = 0;
    // Called for hits within `searchedFraction`. May reduce `searchedFraction`, so that farther colliders are no longer tested.
    virtual void OnHit(ColliderState& state, float fraction, Vector3 normal) = 0;

    const Vector3 start;
    const Vector3 path; // from the start to the end of the ray
    float searchedFraction = 1;

private:
    // Bullet calls this for each object whose bounding box is on the ray.
    bool process(const btBroadphaseProxy* proxy) override {
        auto& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
        if (ColliderState* collider = ColliderStateOf(object)) {
            TestCollider(*collider, object);
        } else {
            for (ColliderState* solidCollider : BodyStateOf(object)->solidColliders) TestCollider(*solidCollider, object);
        }
        return true;
    }

    void TestCollider(ColliderState& state, btCollisionObject& object) {
        if (!CanHit(state)) return;
        const btTransform colliderTransform = state.WorldTransform();
        if (state.geometry.kind == ColliderGeometry::Kind::Box) {
            TestBox(state, colliderTransform);
            return;
        }
        SingleRayCallback callback;
        callback.m_collisionObject = &object;
        callback.m_closestHitFraction = searchedFraction;
        callback.m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
        const btTransform startTransform(btQuaternion::getIdentity(), bulletStart);
        const btTransform endTransform(btQuaternion::getIdentity(), bulletEnd);
        btCollisionWorld::rayTestSingle(startTransform, endTransform, &object, state.shape.bulletShape.get(), colliderTransform, callback);
        const float hitFraction = callback.m_closestHitFraction;
        const bool startsInside = hitFraction <= 0;
        if (!startsInside && hitFraction < searchedFraction) OnHit(state, hitFraction, callback.normal);
    }

    // Calculates exactly where the ray enters a box. For large boxes, such as the ground, Bullet's own result can be wrong by several centimetres.
    void TestBox(ColliderState& state, const btTransform& boxTransform) {
        const btVector3 halfSize = static_cast<const btBoxShape*>(state.shape.bulletShape.get())->getHalfExtentsWithMargin();
        const btVector3 localStart = boxTransform.invXform(bulletStart);
        const btVector3 localPath = boxTransform.invXform(bulletEnd) - localStart;

        // Each axis limits the part of the ray that can be inside the box. Whatever remains after all three axes is inside.
        float enterFraction = 0;
        float exitFraction = searchedFraction;
        int enterAxis = -1; // the axis of the face through which the ray enters; -1 if the ray starts inside
        for (int axis = 0; axis < 3; ++axis) {
            if (localPath[axis] == 0) {
                const bool isBesideBox = std::abs(localStart[axis]) > halfSize[axis];
                if (isBesideBox) return;
                continue;
            }
            const float sign = localPath[axis] > 0 ? 1 : -1;
            const float nearFaceFraction = (-sign * halfSize[axis] - localStart[axis]) / localPath[axis];
            const float farFaceFraction = (sign * halfSize[axis] - localStart[axis]) / localPath[axis];
            if (nearFaceFraction > enterFraction) {
                enterFraction = nearFaceFraction;
                enterAxis = axis;
            }
            exitFraction = std::min(exitFraction, farFaceFraction);
        }
        const bool startsInside = enterAxis < 0;
        const bool misses = enterFraction >= exitFraction;
        if (startsInside || misses) return;

        btVector3 normal(0, 0, 0);
        normal[enterAxis] = localPath[enterAxis] > 0 ? -1 : 1;
        OnHit(state, enterFraction, FromBullet(boxTransform.getBasis() * normal));
    }

    const btVector3 bulletStart, bulletEnd;
};

// Adds all hits that a filter accepts to a HitList.
class RayQuery : public RayTest {
public:
    RayQuery(const QueryFilter& filter, HitList& hits, Vector3 start, Vector3 path) : RayTest(start, path), filter(filter), hits(hits) {}

private:
    bool CanHit(const ColliderState& state) const override { return filter.Accepts(state); }
    void OnHit(ColliderState& state, float fraction, Vector3 normal) override {
        searchedFraction = hits.Add(state, fraction, start + path * fraction, normal, searchedFraction);
    }

    const QueryFilter& filter;
    HitList& hits;
};

// ---- casts of spheres and boxes ----

// Receives the hits of a moving sphere or box from Bullet, and adds them to a HitList.
class SweepCallback : public btCollisionWorld::ConvexResultCallback {
public:
    SweepCallback(const QueryFilter& filter, HitList& hits, const btConvexShape& shape, const btTransform& start)
        : filter(filter), hits(hits), shape(shape), start(start) {
        shape.getAabb(start, startLow, startHigh);
    }

private:
    // Bullet calls this function first, because testing the shapes of an object takes much longer.
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return filter.AcceptsAnyCollider(*static_cast<const btCollisionObject*>(proxy->m_clientObject));
    }

    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isNormalInWorldSpace) override {
        const btCollisionObject& object = *result.m_hitCollisionObject;
        const int partIndex = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0;
        ColliderState* state = FindHitCollider(object, partIndex);
        if (!state || !filter.Accepts(*state) || OverlapsStart(*state)) return m_closestHitFraction;
        m_closestHitFraction =
            hits.Add(*state, result.m_hitFraction, FromBullet(result.m_hitPointLocal), WorldNormal(result, object, isNormalInWorldSpace), m_closestHitFraction);
        return m_closestHitFraction;
    }

    bool OverlapsStart(const ColliderState& state) {
        for (const auto& [testedCollider, overlaps] : testedColliders)
            if (testedCollider == &state) return overlaps;
        btVector3 low, high;
        state.shape.bulletShape->getAabb(state.WorldTransform(), low, high);
        const bool mayOverlap = TestAabbAgainstAabb2(startLow, startHigh, low, high);
        const bool overlaps = mayOverlap && PhysicsWorld::Get().Overlaps(shape, start, state);
        testedColliders.emplace_back(&state, overlaps);
        return overlaps;
    }

    const QueryFilter& filter;
    HitList& hits;
    const btConvexShape& shape;
    const btTransform& start;
    btVector3 startLow, startHigh;                                      // bounding box of the shape at the start
    std::vector<std::pair<const ColliderState*, bool>> testedColliders; // results of OverlapsStart
};

// ---- the functions that all queries of a kind use ----

struct CastPath {
    Vector3 start;
    Vector3 direction; // unit vector
    float length = 0;  // m

    CastPath(Vector3 start, Vector3 direction, float length)
        : start(start), direction(direction.Normalized()), length(std::min(length, Physics::maxCastDistance)) {}
    bool IsValid() const { return start.IsFinite() && direction.IsFinite() && direction != Vector3::Zero() && length > 0; }
    Vector3 End() const { return start + direction * length; }
};

std::vector<CastHit> CastRay(const CastPath& path, const QueryFilter& filter, HitsToKeep hitsToKeep) {
    if (!path.IsValid()) return {};
    PhysicsWorld::Get().SynchroniseIfOutdated();
    HitList hits(path.length, hitsToKeep);
    RayQuery query(filter, hits, path.start, path.direction * path.length);
    query.Run();
    return hits.TakeSorted();
}

std::vector<CastHit> CastShape(const btConvexShape& shape, const Quaternion& rotation, const CastPath& path, const QueryFilter& filter, HitsToKeep hitsToKeep) {
    if (!path.IsValid()) return {};
    PhysicsWorld::Get().SynchroniseIfOutdated();
    const btTransform start = ToBullet(path.start, rotation.Normalized());
    const btTransform end = ToBullet(path.End(), rotation.Normalized());
    HitList hits(path.length, hitsToKeep);
    SweepCallback callback(filter, hits, shape, start);
    PhysicsWorld::Get().BulletWorld().convexSweepTest(&shape, start, end, callback);
    return hits.TakeSorted();
}

std::optional<CastHit> FirstHit(const std::vector<CastHit>& hits) { return hits.empty() ? std::nullopt : std::optional(hits.front()); }

// Collects the colliders of all objects whose bounding boxes overlap a given box.
struct BoundingBoxCallback : btBroadphaseAabbCallback {
    std::vector<ColliderState*> colliders;
    bool process(const btBroadphaseProxy* proxy) override {
        const auto& object = *static_cast<const btCollisionObject*>(proxy->m_clientObject);
        if (ColliderState* collider = ColliderStateOf(object)) {
            colliders.push_back(collider);
        } else {
            const std::vector<ColliderState*>& solidColliders = BodyStateOf(object)->solidColliders;
            colliders.insert(colliders.end(), solidColliders.begin(), solidColliders.end());
        }
        return true;
    }
};

std::vector<Collider*> FindOverlapping(const btConvexShape& shape, Vector3 centre, const Quaternion& rotation, const QueryFilter& filter) {
    if (!centre.IsFinite()) return {};
    PhysicsWorld& world = PhysicsWorld::Get();
    world.SynchroniseIfOutdated();
    const btTransform shapeTransform = ToBullet(centre, rotation.Normalized());
    btVector3 low, high;
    shape.getAabb(shapeTransform, low, high);
    BoundingBoxCallback candidates;
    world.BulletWorld().getBroadphase()->aabbTest(low, high, candidates);

    const auto wasAddedEarlier = [](const ColliderState* a, const ColliderState* b) { return a->sequenceNumber < b->sequenceNumber; };
    std::sort(candidates.colliders.begin(), candidates.colliders.end(), wasAddedEarlier);
    std::vector<Collider*> overlapping;
    for (const ColliderState* state : candidates.colliders)
        if (filter.Accepts(*state) && world.Overlaps(shape, shapeTransform, *state)) overlapping.push_back(&state->collider);
    return overlapping;
}

constexpr float minSize = 0.001f; // m

btSphereShape Sphere(float radius) { return btSphereShape(std::max(radius, minSize)); }
btBoxShape Box(Vector3 halfSize) {
    return btBoxShape(btVector3(std::max(std::abs(halfSize.x), minSize), std::max(std::abs(halfSize.y), minSize), std::max(std::abs(halfSize.z), minSize)));
}

} // namespace

// ---- the queries of Physics.h ----

std::optional<CastHit> Physics::RayCast(Vector3 origin, Vector3 direction, float distance, LayerMask layers, Triggers triggers) {
    return FirstHit(CastRay({origin, direction, distance}, {layers, triggers}, HitsToKeep::Nearest));
}
std::vector<CastHit> Physics::RayCastAll(Vector3 origin, Vector3 direction, float distance, LayerMask layers, Triggers triggers) {
    return CastRay({origin, direction, distance}, {layers, triggers}, HitsToKeep::NearestOfEachCollider);
}
std::optional<CastHit> Physics::SphereCast(Vector3 origin, float radius, Vector3 direction, float distance, LayerMask layers, Triggers triggers) {
    return FirstHit(CastShape(Sphere(radius), {}, {origin, direction, distance}, {layers, triggers}, HitsToKeep::Nearest));
}
std::optional<CastHit> Physics::BoxCast(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance, LayerMask layers,
                                        Triggers triggers, const RigidBody* ignoredBody) {
    return FirstHit(CastShape(Box(halfSize), rotation, {centre, direction, distance}, {layers, triggers, ignoredBody}, HitsToKeep::Nearest));
}
std::vector<CastHit> Physics::BoxCastAll(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance, LayerMask layers,
                                         Triggers triggers) {
    return CastShape(Box(halfSize), rotation, {centre, direction, distance}, {layers, triggers}, HitsToKeep::NearestOfEachCollider);
}
std::vector<Collider*> Physics::OverlapSphere(Vector3 centre, float radius, LayerMask layers, Triggers triggers) {
    return FindOverlapping(Sphere(radius), centre, {}, {layers, triggers});
}
std::vector<Collider*> Physics::OverlapBox(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, LayerMask layers, Triggers triggers) {
    return FindOverlapping(Box(halfSize), centre, rotation, {layers, triggers});
}

std::optional<CastHit> Physics::WheelCast(const WheelCollider& wheel, Vector3 origin, Vector3 direction, float distance) {
    struct GroundQuery : RayTest {
        GroundQuery(const WheelCollider& wheel, Vector3 start, Vector3 path) : RayTest(start, path), wheel(wheel) {}
        bool CanHit(const ColliderState& state) const override {
            return !state.isTrigger && state.body != wheel.body && !state.collider.identity.Ignores(wheel.identity);
        }
        void OnHit(ColliderState& state, float fraction, Vector3 normal) override {
            searchedFraction = fraction;
            ground = &state.collider;
            groundNormal = normal;
        }
        std::optional<CastHit> Result(float rayLength) const {
            if (!ground) return {};
            return CastHit{ground, start + path * searchedFraction, groundNormal, rayLength * searchedFraction};
        }
        const WheelCollider& wheel;
        Collider* ground = nullptr; // the nearest collider so far
        Vector3 groundNormal;
    };
    GroundQuery query(wheel, origin, direction * distance);
    query.Run();
    return query.Result(distance);
}

// ---- ignored pairs ----

static void SetIgnored(CollisionIdentity& a, CollisionIdentity& b, bool ignore) {
    std::erase(a.ignoredIds, b.id);
    std::erase(b.ignoredIds, a.id);
    if (!ignore) return;
    a.ignoredIds.push_back(b.id);
    b.ignoredIds.push_back(a.id);
}

void Physics::IgnoreCollision(Collider& a, Collider& b, bool ignore) {
    SetIgnored(a.identity, b.identity, ignore);
    PhysicsWorld::Get().DiscardContacts(a);
}

void Physics::IgnoreCollision(Collider& a, WheelCollider& b, bool ignore) { SetIgnored(a.identity, b.identity, ignore); }

// ---- queries about a single collider ----

// The Bullet shape of a collider, and its transform. If the collider isn't running, it has no shape, so a temporary one is created.
struct PlacedShape {
    ColliderShape temporaryShape;
    const btCollisionShape* shape = nullptr; // null if the collider has no extent
    btTransform transform;

    explicit PlacedShape(const Collider& collider) {
        PhysicsWorld::Get().SynchroniseIfOutdated();
        const ColliderState* state = PhysicsWorld::StateOf(collider);
        if (state && state->shape.bulletShape) {
            shape = state->shape.bulletShape.get();
            transform = state->WorldTransform();
            return;
        }
        const ColliderGeometry geometry = collider.Geometry();
        temporaryShape = CreateShape(geometry, collider.transform.Scale());
        shape = temporaryShape.bulletShape.get();
        transform = ToBullet(collider.transform.ToWorldPoint(geometry.centre), collider.transform.Rotation());
    }
};

Bounds Collider::WorldBounds() const {
    const PlacedShape placed(*this);
    if (!placed.shape) return {transform.Position(), {}};
    btVector3 low, high;
    placed.shape->getAabb(placed.transform, low, high);
    const btVector3 halfSize = (high - low) * 0.5f;
    return {FromBullet((low + high) * 0.5f), {halfSize.x(), halfSize.y(), halfSize.z()}};
}

namespace {

struct SurfacePoint {
    Vector3 point;
    float distance = BT_LARGE_FLOAT; // m; distance from the point that was searched from
};

// Returns the point of a shape that is closest to `point`. Returns nothing if `point` is inside the shape.
std::optional<SurfacePoint> FindClosestPoint(const btConvexShape& shape, const btTransform& shapeTransform, Vector3 point) {
    btSphereShape pointShape(0);
    btVoronoiSimplexSolver simplexSolver;
    btGjkPairDetector detector(&pointShape, &shape, &simplexSolver, nullptr);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = btTransform(btQuaternion::getIdentity(), ToBullet(point));
    input.m_transformB = shapeTransform;
    btPointCollector result;
    detector.getClosestPoints(input, result, nullptr);
    if (!result.m_hasResult) return {};
    return SurfacePoint{FromBullet(result.m_pointInWorld), result.m_distance};
}

// Finds the closest point of a triangle mesh.
struct ClosestTriangleCallback : btTriangleCallback {
    Vector3 searchedPoint;
    btTransform meshTransform;
    SurfacePoint closest;
    void processTriangle(btVector3* corners, int /*partIndex*/, int /*triangleIndex*/) override {
        btTriangleShape triangle(corners[0], corners[1], corners[2]);
        triangle.setMargin(0);
        const std::optional<SurfacePoint> candidate = FindClosestPoint(triangle, meshTransform, searchedPoint);
        if (candidate && candidate->distance < closest.distance) closest = *candidate;
    }
};

} // namespace

Vector3 Collider::ClosestPoint(Vector3 point) const {
    const PlacedShape placed(*this);
    if (!placed.shape) return transform.Position();
    if (placed.shape->isConvex()) {
        const auto closest = FindClosestPoint(*static_cast<const btConvexShape*>(placed.shape), placed.transform, point);
        const bool isInside = !closest || closest->distance <= 0;
        return isInside ? point : closest->point;
    }
    ClosestTriangleCallback search;
    search.searchedPoint = point;
    search.meshTransform = placed.transform;
    search.closest.point = point; // the result if the mesh has no triangles
    const btVector3 farCorner(BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT);
    static_cast<const btConcaveShape*>(placed.shape)->processAllTriangles(&search, -farCorner, farCorner);
    return search.closest.point;
}

} // namespace engine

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

struct Question {
    LayerMask layers = allLayers;
    Triggers triggers = Triggers::Ignore;
    const RigidBody* except = nullptr;

    bool Wants(const ColliderState& state) const {
        if (state.isTrigger && triggers == Triggers::Ignore) return false;
        return layers >> (state.collider.object.layer & 31) & 1;
    }
    bool WantsSome(const btBroadphaseProxy& proxy) const {
        const auto& object = *static_cast<const btCollisionObject*>(proxy.m_clientObject);
        if (object.getUserIndex() == 0) return Wants(*static_cast<const ColliderState*>(object.getUserPointer()));
        const BodyState& state = *static_cast<const BodyState*>(object.getUserPointer());
        if (&state.body == except) return false;
        const std::vector<ColliderState*>& solids = state.solids;
        return std::any_of(solids.begin(), solids.end(), [&](const ColliderState* solid) { return Wants(*solid); });
    }
};

// Keeps the nearest hit of each collider, or of all.
class Hits {
public:
    Hits(const Question& question, float distance, bool onlyNearest) : question(question), distance(distance), onlyNearest(onlyNearest) {}

    // The fraction beyond which nothing is of interest any more.
    float Add(ColliderState& state, float fraction, Vector3 point, Vector3 normal, float closest) {
        const CastHit hit{&state.collider, point, normal, fraction * distance};
        if (onlyNearest) {
            if (hits.empty()) hits.push_back(hit);
            else if (fraction < closest) hits.front() = hit;
            return std::min(fraction, closest);
        }
        const auto known = std::find_if(hits.begin(), hits.end(), [&](const CastHit& other) { return other.collider == &state.collider; });
        if (known == hits.end()) hits.push_back(hit);
        else if (hit.distance < known->distance) *known = hit;
        return closest;
    }
    std::vector<CastHit> Take() {
        std::stable_sort(hits.begin(), hits.end(), [](const CastHit& a, const CastHit& b) { return a.distance < b.distance; });
        return std::move(hits);
    }

    const Question& question;

private:
    const float distance;
    const bool onlyNearest;
    std::vector<CastHit> hits;
};

template <class LocalResult> Vector3 WorldNormal(const LocalResult& result, const btCollisionObject& object, bool isInWorld) {
    return FromBullet(isInWorld ? result.m_hitNormalLocal : object.getWorldTransform().getBasis() * result.m_hitNormalLocal);
}
template <class LocalResult> ColliderState* HitCollider(const LocalResult& result, const btCollisionObject& object) {
    return PhysicsWorld::ColliderOf(object, result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0);
}

// A ray through the world. Boxes are solved exactly: Bullet's search is centimetres off on large ones, and grounds are large.
class Ray : btBroadphaseRayCallback {
public:
    Ray(Vector3 from, Vector3 way) : from(from), way(way), start(ToBullet(from)), end(ToBullet(from + way)) {
        const btVector3 direction = (end - start).normalized();
        for (int i = 0; i < 3; ++i) {
            m_rayDirectionInverse[i] = direction[i] == 0 ? btScalar(BT_LARGE_FLOAT) : 1 / direction[i];
            m_signs[i] = m_rayDirectionInverse[i] < 0;
        }
        m_lambda_max = direction.dot(end - start);
    }
    virtual ~Ray() = default;
    void Cast() { PhysicsWorld::Get().Bullet().getBroadphase()->rayTest(start, end, *this); }

protected:
    virtual bool Wants(const ColliderState& state) const = 0;
    virtual void Hit(ColliderState& state, float fraction, Vector3 normal) = 0; // may lower `closest`
    const Vector3 from, way;
    float closest = 1; // fraction beyond which nothing is of interest

private:
    bool process(const btBroadphaseProxy* proxy) override {
        auto& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
        if (object.getUserIndex() == 0) {
            Test(*static_cast<ColliderState*>(object.getUserPointer()), object);
        } else {
            for (ColliderState* solid : static_cast<BodyState*>(object.getUserPointer())->solids) Test(*solid, object);
        }
        return true;
    }

    void Test(ColliderState& state, btCollisionObject& object) {
        if (!Wants(state)) return;
        const btTransform place = state.WorldTransform();
        if (state.form.kind == ColliderForm::Kind::Box) return TestBox(state, place);
        struct Result : btCollisionWorld::RayResultCallback {
            btVector3 normal;
            btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool isInWorld) override {
                normal = isInWorld ? result.m_hitNormalLocal : m_collisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
                return m_closestHitFraction = result.m_hitFraction;
            }
        } result;
        result.m_collisionObject = &object;
        result.m_closestHitFraction = closest;
        result.m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
        btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), start), btTransform(btQuaternion::getIdentity(), end), &object,
                                        state.shape.shape.get(), place, result);
        if (result.m_closestHitFraction > 0 && result.m_closestHitFraction < closest) Hit(state, result.m_closestHitFraction, FromBullet(result.normal));
    }

    void TestBox(ColliderState& state, const btTransform& place) {
        const btVector3 half = static_cast<const btBoxShape*>(state.shape.shape.get())->getHalfExtentsWithMargin();
        const btVector3 origin = place.invXform(start), direction = place.invXform(end) - origin;
        float enter = 0, leave = closest;
        int side = -1;
        for (int i = 0; i < 3; ++i) {
            if (direction[i] == 0) {
                if (std::abs(origin[i]) > half[i]) return;
                continue;
            }
            const float sign = direction[i] > 0 ? 1 : -1;
            const float near = (-sign * half[i] - origin[i]) / direction[i], far = (sign * half[i] - origin[i]) / direction[i];
            if (near > enter) {
                enter = near;
                side = i;
            }
            leave = std::min(leave, far);
        }
        if (side < 0 || enter >= leave) return; // it starts inside, or misses
        btVector3 normal(0, 0, 0);
        normal[side] = direction[side] > 0 ? -1 : 1;
        Hit(state, enter, FromBullet(place.getBasis() * normal));
    }

    const btVector3 start, end;
};

class RayHits : public Ray {
public:
    RayHits(Hits& hits, Vector3 from, Vector3 way) : Ray(from, way), hits(hits) {}

private:
    bool Wants(const ColliderState& state) const override { return hits.question.Wants(state); }
    void Hit(ColliderState& state, float fraction, Vector3 normal) override { closest = hits.Add(state, fraction, from + way * fraction, normal, closest); }
    Hits& hits;
};

struct SweepHits : btCollisionWorld::ConvexResultCallback {
    SweepHits(Hits& hits, const btConvexShape& shape, const btTransform& from) : hits(hits), shape(shape), from(from) { shape.getAabb(from, low, high); }
    Hits& hits;
    const btConvexShape& shape;
    const btTransform& from;
    btVector3 low, high;
    std::vector<std::pair<const ColliderState*, bool>> known; // whether they overlap the start

    // Asked before the shapes are looked at, which takes far longer.
    bool needsCollision(btBroadphaseProxy* proxy) const override { return hits.question.WantsSome(*proxy); }

    bool OverlapsStart(const ColliderState& state) {
        for (const auto& [other, overlaps] : known)
            if (other == &state) return overlaps;
        btVector3 otherLow, otherHigh;
        state.shape.shape->getAabb(state.WorldTransform(), otherLow, otherHigh);
        const bool mayOverlap = TestAabbAgainstAabb2(low, high, otherLow, otherHigh);
        known.emplace_back(&state, mayOverlap && PhysicsWorld::Get().Overlaps(shape, from, state));
        return known.back().second;
    }
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isInWorld) override {
        ColliderState* state = HitCollider(result, *result.m_hitCollisionObject);
        if (!state || !hits.question.Wants(*state) || OverlapsStart(*state)) return m_closestHitFraction;
        m_closestHitFraction = hits.Add(*state, result.m_hitFraction, FromBullet(result.m_hitPointLocal),
                                        WorldNormal(result, *result.m_hitCollisionObject, isInWorld), m_closestHitFraction);
        return m_closestHitFraction;
    }
};

bool IsUsable(Vector3 origin, Vector3& direction, float& distance) {
    direction = direction.Normalized();
    distance = std::min(distance, Physics::maxCastDistance);
    return origin.IsFinite() && direction.IsFinite() && direction != Vector3::Zero() && distance > 0;
}

std::vector<CastHit> CastRay(Vector3 origin, Vector3 direction, float distance, const Question& question, bool onlyNearest) {
    if (!IsUsable(origin, direction, distance)) return {};
    PhysicsWorld::Get().SynchroniseIfNeeded();
    Hits hits(question, distance, onlyNearest);
    RayHits callback(hits, origin, direction * distance);
    callback.Cast();
    return hits.Take();
}

std::vector<CastHit> Sweep(const btConvexShape& shape, Vector3 origin, const Quaternion& rotation, Vector3 direction, float distance, const Question& question,
                           bool onlyNearest) {
    if (!IsUsable(origin, direction, distance)) return {};
    PhysicsWorld::Get().SynchroniseIfNeeded();
    const btTransform from = ToBullet(origin, rotation.Normalized());
    Hits hits(question, distance, onlyNearest);
    SweepHits callback(hits, shape, from);
    PhysicsWorld::Get().Bullet().convexSweepTest(&shape, from, ToBullet(origin + direction * distance, rotation.Normalized()), callback);
    return hits.Take();
}

std::optional<CastHit> First(const std::vector<CastHit>& hits) { return hits.empty() ? std::nullopt : std::optional(hits.front()); }

std::vector<Collider*> Overlap(const btConvexShape& shape, Vector3 centre, const Quaternion& rotation, const Question& question) {
    if (!centre.IsFinite()) return {};
    PhysicsWorld::Get().SynchroniseIfNeeded();
    struct Candidates : btBroadphaseAabbCallback {
        std::vector<ColliderState*> found;
        bool process(const btBroadphaseProxy* proxy) override {
            const auto* object = static_cast<const btCollisionObject*>(proxy->m_clientObject);
            if (object->getUserIndex() == 0) {
                found.push_back(static_cast<ColliderState*>(object->getUserPointer()));
            } else {
                const BodyState* body = static_cast<const BodyState*>(object->getUserPointer());
                found.insert(found.end(), body->solids.begin(), body->solids.end());
            }
            return true;
        }
    } candidates;
    const btTransform place = ToBullet(centre, rotation.Normalized());
    btVector3 low, high;
    shape.getAabb(place, low, high);
    PhysicsWorld::Get().Bullet().getBroadphase()->aabbTest(low, high, candidates);
    std::sort(candidates.found.begin(), candidates.found.end(), [](const ColliderState* a, const ColliderState* b) { return a->number < b->number; });
    std::vector<Collider*> overlapping;
    for (const ColliderState* state : candidates.found)
        if (question.Wants(*state) && PhysicsWorld::Get().Overlaps(shape, place, *state)) overlapping.push_back(&state->collider);
    return overlapping;
}

btSphereShape Sphere(float radius) { return btSphereShape(std::max(radius, 0.001f)); }
btBoxShape Box(Vector3 halfSize) {
    return btBoxShape(btVector3(std::max(std::abs(halfSize.x), 0.001f), std::max(std::abs(halfSize.y), 0.001f), std::max(std::abs(halfSize.z), 0.001f)));
}

} // namespace

std::optional<CastHit> Physics::RayCast(Vector3 origin, Vector3 direction, float distance, LayerMask layers, Triggers triggers) {
    return First(CastRay(origin, direction, distance, {layers, triggers}, true));
}
std::vector<CastHit> Physics::RayCastAll(Vector3 origin, Vector3 direction, float distance, LayerMask layers, Triggers triggers) {
    return CastRay(origin, direction, distance, {layers, triggers}, false);
}
std::optional<CastHit> Physics::SphereCast(Vector3 origin, float radius, Vector3 direction, float distance, LayerMask layers, Triggers triggers) {
    return First(Sweep(Sphere(radius), origin, {}, direction, distance, {layers, triggers}, true));
}
std::optional<CastHit> Physics::BoxCast(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance, LayerMask layers,
                                        Triggers triggers, const RigidBody* except) {
    return First(Sweep(Box(halfSize), centre, rotation, direction, distance, {layers, triggers, except}, true));
}
std::vector<CastHit> Physics::BoxCastAll(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance, LayerMask layers,
                                         Triggers triggers) {
    return Sweep(Box(halfSize), centre, rotation, direction, distance, {layers, triggers}, false);
}
std::vector<Collider*> Physics::OverlapSphere(Vector3 centre, float radius, LayerMask layers, Triggers triggers) {
    return Overlap(Sphere(radius), centre, {}, {layers, triggers});
}
std::vector<Collider*> Physics::OverlapBox(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, LayerMask layers, Triggers triggers) {
    return Overlap(Box(halfSize), centre, rotation, {layers, triggers});
}

std::optional<CastHit> Physics::WheelCast(const WheelCollider& wheel, Vector3 origin, Vector3 direction, float distance) {
    struct Ground : Ray {
        Ground(const WheelCollider& wheel, Vector3 from, Vector3 way) : Ray(from, way), wheel(wheel) {}
        bool Wants(const ColliderState& state) const override {
            return !state.isTrigger && state.body != wheel.body && !state.collider.identity.Ignores(wheel.identity);
        }
        void Hit(ColliderState& state, float fraction, Vector3 hitNormal) override {
            collider = &state.collider;
            normal = hitNormal;
            closest = fraction;
        }
        std::optional<CastHit> Result(float distance) const {
            if (!collider) return {};
            return CastHit{collider, from + way * closest, normal, distance * closest};
        }
        const WheelCollider& wheel;
        Collider* collider = nullptr;
        Vector3 normal;
    } ground(wheel, origin, direction * distance);
    ground.Cast();
    return ground.Result(distance);
}

// ---- ignored pairs ----

static void SetIgnored(CollisionIdentity& a, CollisionIdentity& b, bool ignore) {
    std::erase(a.ignored, b.number);
    std::erase(b.ignored, a.number);
    if (!ignore) return;
    a.ignored.push_back(b.number);
    b.ignored.push_back(a.number);
}

void Physics::IgnoreCollision(Collider& a, Collider& b, bool ignore) {
    SetIgnored(a.identity, b.identity, ignore);
    PhysicsWorld::Get().ForgetPairs(a);
}

void Physics::IgnoreCollision(Collider& a, WheelCollider& b, bool ignore) { SetIgnored(a.identity, b.identity, ignore); }

// ---- a collider's own place ----

// The shape of a collider that is not in the world is made for the question.
struct PlacedShape {
    ColliderShape made;
    const btCollisionShape* shape = nullptr;
    btTransform place;

    explicit PlacedShape(const Collider& collider) {
        PhysicsWorld::Get().SynchroniseIfNeeded();
        const ColliderState* state = PhysicsWorld::State(collider);
        if (state && state->shape.shape) {
            shape = state->shape.shape.get();
            place = state->WorldTransform();
            return;
        }
        const ColliderForm form = collider.Form();
        made = MakeShape(form, collider.transform.Scale());
        shape = made.shape.get();
        place = ToBullet(collider.transform.ToWorldPoint(form.centre), collider.transform.Rotation());
    }
};

Bounds Collider::WorldBounds() const {
    const PlacedShape placed(*this);
    if (!placed.shape) return {transform.Position(), {}};
    btVector3 low, high;
    placed.shape->getAabb(placed.place, low, high);
    const btVector3 half = (high - low) * 0.5f;
    return {FromBullet((low + high) * 0.5f), {half.x(), half.y(), half.z()}};
}

static bool FindClosest(const btConvexShape& shape, const btTransform& place, Vector3 point, Vector3& closest, float& distance) {
    btSphereShape dot(0);
    btVoronoiSimplexSolver simplex;
    btGjkPairDetector detector(&dot, &shape, &simplex, nullptr);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = btTransform(btQuaternion::getIdentity(), ToBullet(point));
    input.m_transformB = place;
    btPointCollector result;
    detector.getClosestPoints(input, result, nullptr);
    if (!result.m_hasResult || result.m_distance >= distance) return false;
    distance = result.m_distance;
    closest = FromBullet(result.m_pointInWorld);
    return true;
}

Vector3 Collider::ClosestPoint(Vector3 point) const {
    const PlacedShape placed(*this);
    if (!placed.shape) return transform.Position();
    Vector3 closest = point;
    float distance = BT_LARGE_FLOAT;
    if (placed.shape->isConvex()) {
        FindClosest(*static_cast<const btConvexShape*>(placed.shape), placed.place, point, closest, distance);
        return distance <= 0 ? point : closest;
    }
    struct Nearest : btTriangleCallback {
        Vector3 point, closest;
        btTransform place;
        float distance = BT_LARGE_FLOAT;
        void processTriangle(btVector3* corners, int, int) override {
            btTriangleShape triangle(corners[0], corners[1], corners[2]);
            triangle.setMargin(0);
            FindClosest(triangle, place, point, closest, distance);
        }
    } nearest;
    nearest.point = nearest.closest = point;
    nearest.place = placed.place;
    const btVector3 everywhere(BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT);
    static_cast<const btConcaveShape*>(placed.shape)->processAllTriangles(&nearest, -everywhere, everywhere);
    return nearest.closest;
}

} // namespace engine

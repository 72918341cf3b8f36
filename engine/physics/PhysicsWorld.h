#pragma once
#include "engine/physics/BulletFrame.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"

#include <btBulletDynamicsCommon.h>

#include <memory>
#include <tuple>
#include <vector>

// Only the source files in engine/physics/ include this header, because it includes the Bullet library.
namespace engine {

struct Pose {
    Vector3 position;
    Quaternion rotation;
    bool operator==(const Pose&) const = default;
};

// What PhysicsWorld knows about a running collider. The solid colliders of a body are parts of the body's compound shape. All other
// colliders, such as triggers and the colliders of fixed obstacles, are Bullet objects of their own.
struct ColliderState {
    explicit ColliderState(Collider& collider) : collider(collider) {}
    Collider& collider;
    uint32_t sequenceNumber = 0; // the later a collider was added to the world, the higher its number
    RigidBody* body = nullptr;   // the body that the collider belongs to, or null

    // The settings of the collider at the last Synchronise. They are compared with the current settings to notice changes.
    ColliderGeometry geometry;
    Vector3 scale;
    Pose pose; // relative to the body; in world space if there is no body
    bool isTrigger = false;
    // Transform::PoseVersion() when the collider was last synchronised. 0 if it has to be synchronised again. Not used if the collider has a body.
    uint32_t poseVersion = 0;

    ColliderShape shape;
    std::unique_ptr<btCollisionObject> bulletObject; // null for the solid colliders of a body

    btTransform WorldTransform() const;
};

// What PhysicsWorld knows about a running RigidBody.
struct BodyState {
    explicit BodyState(RigidBody& body) : body(body) {}
    RigidBody& body;
    std::unique_ptr<btCompoundShape> compound; // consists of all solid colliders
    std::unique_ptr<btRigidBody> bulletBody;
    std::vector<ColliderState*> solidColliders; // in the same order as the parts of the compound
    bool isCompoundOutdated = true;
    Vector3 compoundCentre; // the centre of mass for which the compound was built

    // These values are compared with the current ones to notice what the game has changed.
    bool wasKinematic = false; // at the last Synchronise
    uint32_t poseVersion = 0;  // Transform::PoseVersion() when physics last read or wrote the transform

    bool isTransformInterpolated = false; // true while the transform is between the poses of two steps
    Pose poseBeforeStep;                  // the pose before the last step
    Pose triggerSearchPose;               // the pose at the last call of FindSweptTriggers
    float smallestExtent = 0.5f;          // m; half the size of the body along its shortest side
    // The velocities in the last step, before contacts changed them.
    Vector3 velocityBeforeContacts, angularVelocityBeforeContacts;
};

// What PhysicsWorld knows about a running Joint.
struct JointState {
    explicit JointState(Joint& joint) : joint(joint) {}
    Joint& joint;
    std::unique_ptr<btConeTwistConstraint> constraint; // null if one of the bodies isn't running, or if both are kinematic

    // The bodies and centres of mass for which the constraint was built.
    const RigidBody* limb = nullptr;
    const RigidBody* connected = nullptr;
    Vector3 limbCentreOfMass, connectedCentreOfMass;
};

// Two colliders that touched in a step. `first` is the collider with the lower sequence number.
//
// Bullet stops a fast body up to 2 cm before it reaches an obstacle. In that step, the pair has an impulse, but no points.
struct TouchingPair {
    uint32_t firstNumber = 0, secondNumber = 0; // sequence numbers
    bool isTrigger = false;                     // true if at least one of the colliders is a trigger
    Ref<Collider> first, second;
    std::vector<ContactPoint> points; // the normals point towards `first`
    Vector3 impulse;                  // N·s, received by `first`
    Vector3 relativeVelocity;         // m/s; how `second` moved relative to `first`

    bool IsTouching() const { return isTrigger || !points.empty(); }
    auto SortKey() const { return std::tuple(firstNumber, secondNumber, isTrigger); }
};

// Keeps a Bullet world up to date with the physics components, and moves the bodies in each step.
//
// The results of a race must be the same each time. They depend on the order in which objects enter the Bullet world, so don't change it.
class PhysicsWorld {
public:
    static PhysicsWorld& Get();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Add(RigidBody& body);
    void Remove(RigidBody& body);
    void Add(WheelCollider& wheel);
    void Remove(WheelCollider& wheel);
    void Add(Joint& joint);
    void Remove(Joint& joint);

    void BeginSteps();
    void Step(float seconds);
    void EndSteps(float fraction);

    void Synchronise(); // applies all changes that the game has made to colliders, bodies and their transforms
    void SynchroniseIfOutdated() {
        if (isOutdated) Synchronise();
    }
    void ApplyTeleport(RigidBody& body);       // call this after the game has changed the pose of a body
    void MarkShapeChanged(Collider& collider); // the collider gets a new shape before the next query or step
    void DiscardContacts(Collider& collider);  // makes Bullet forget the collider's contacts and search for them again

    static ColliderState* StateOf(const Collider& collider) { return collider.state; }
    static BodyState* StateOf(const RigidBody& body) { return body.state; }
    static bool Ignores(const Collider& a, const Collider& b) { return a.identity.Ignores(b.identity); }
    bool Overlaps(const btConvexShape& shape, const btTransform& pose, const ColliderState& collider);

    btDiscreteDynamicsWorld& BulletWorld() { return *bulletWorld; }

private:
    struct PairFilter : btOverlapFilterCallback {
        bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
    };

    PhysicsWorld();
    ~PhysicsWorld();
    void CreateBulletWorld();
    void RecreateBulletWorldIfEmpty();
    static void InstallContactCallbacks();

    // ---- colliders ----
    void AttachToNearestBody(ColliderState& state);
    void DetachFromBodyAndWorld(ColliderState& state);
    void SynchroniseCollider(ColliderState& state);
    void CreateOrMoveBulletObject(ColliderState& state);
    void RemoveBulletObject(ColliderState& state);
    void MoveTriggersOfBodies();

    // ---- bodies ----
    static void AttachToNearestBody(WheelCollider& wheel);
    void SynchroniseBody(BodyState& state);
    static void ClearCompound(BodyState& state);
    void RebuildCompound(BodyState& state);
    static void RecentreCompound(BodyState& state);
    static void UpdateSizeAndCentreOfMass(BodyState& state);
    void ReinsertBody(BodyState& state);
    void WakeBodiesAround(const btCollisionObject& object);

    // ---- joints ----
    void SynchroniseJoint(JointState& state);
    void CreateConstraint(JointState& state);
    void RemoveConstraint(JointState& state);
    void RemoveConstraintsOf(const RigidBody& body);

    // ---- a step ----
    static void BeginStep(BodyState& state, float seconds);
    static void MoveToNextPose(RigidBody& body, float seconds);
    static void UpdateSleep(BodyState& state);
    static void CopyMotionToBullet(BodyState& state);
    void FinishStep(BodyState& state, float seconds);
    static void CopyMotionFromBullet(BodyState& state);
    void StopAtObstacle(BodyState& state, float seconds);

    // ---- contacts ----
    std::vector<TouchingPair> FindTouchingPairs();
    std::vector<TouchingPair> FindSweptTriggers(BodyState& state);
    void NotifyListeners(std::vector<TouchingPair> pairs);

    std::unique_ptr<btDefaultCollisionConfiguration> configuration;
    std::unique_ptr<btCollisionDispatcher> dispatcher;
    std::unique_ptr<btDbvtBroadphase> broadphase;
    std::unique_ptr<PairFilter> pairFilter;
    std::unique_ptr<btSequentialImpulseConstraintSolver> constraintSolver;
    std::unique_ptr<btDiscreteDynamicsWorld> bulletWorld;

    std::vector<std::unique_ptr<ColliderState>> colliders;
    std::vector<std::unique_ptr<BodyState>> bodies; // bodies of parents come before those of their children
    std::vector<WheelCollider*> wheels;
    std::vector<std::unique_ptr<JointState>> joints;
    std::vector<TouchingPair> touchingPairs; // the pairs that touched in the last step, sorted by SortKey
    uint32_t lastSequenceNumber = 0;
    bool isOutdated = false; // true if queries have to call Synchronise first
};

// ---- finding the state that belongs to a Bullet object ----

// Values of btCollisionObject::getUserIndex(). They say what getUserPointer() points to.
constexpr int colliderStateIndex = 0;
constexpr int bodyStateIndex = 1;

// Returns null if the object is a body.
inline ColliderState* ColliderStateOf(const btCollisionObject& object) {
    return object.getUserIndex() == colliderStateIndex ? static_cast<ColliderState*>(object.getUserPointer()) : nullptr;
}
// Returns null if the object is a single collider.
inline BodyState* BodyStateOf(const btCollisionObject& object) {
    return object.getUserIndex() == bodyStateIndex ? static_cast<BodyState*>(object.getUserPointer()) : nullptr;
}
// Returns the collider that was hit. For a body, `partIndex` says which part of its compound shape was hit. Returns null if there is no
// such part.
ColliderState* FindHitCollider(const btCollisionObject& object, int partIndex);

} // namespace engine

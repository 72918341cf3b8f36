#pragma once
#include "engine/physics/BulletFrame.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"

#include <btBulletDynamicsCommon.h>

#include <memory>
#include <tuple>
#include <vector>

// Inside the physics room only: the game's components as Bullet sees them.
namespace engine {

struct BodyPose {
    Vector3 position;
    Quaternion rotation;
    bool operator==(const BodyPose&) const = default;
};

// A running collider. Solids of a body are children of the body's compound shape; all others have an object of their own.
struct ColliderState {
    explicit ColliderState(Collider& collider) : collider(collider) {}
    Collider& collider;
    uint32_t number = 0;       // in the order of arrival
    RigidBody* body = nullptr; // that it belongs to
    ColliderForm form;
    Vector3 scale;
    BodyPose local; // in the body's frame, or in the world without one
    bool isTrigger = false;
    uint32_t seenVersion = 0; // of the transform; 0: to be looked at afresh
    ColliderShape shape;
    std::unique_ptr<btCollisionObject> object;

    btTransform WorldTransform() const;
};

struct BodyState {
    explicit BodyState(RigidBody& body) : body(body) {}
    RigidBody& body;
    std::unique_ptr<btCompoundShape> shape;
    std::unique_ptr<btRigidBody> object;
    std::vector<ColliderState*> solids; // by their index in the compound
    bool isShapeStale = true;
    bool wasKinematic = false;
    Vector3 shapeCentre;         // the centre of mass that the compound is built around
    uint32_t seenVersion = 0;    // of the transform
    bool isShownBetween = false; // the transform is at an interpolated place
    BodyPose before;             // the last step
    BodyPose checked;            // where triggers were last looked for
    float smallestExtent = 0.5f;
    Vector3 velocityBefore, angularVelocityBefore; // the contacts
};

struct JointState {
    explicit JointState(Joint& joint) : joint(joint) {}
    Joint& joint;
    std::unique_ptr<btConeTwistConstraint> constraint; // while one of the two bodies can give way
    const RigidBody* own = nullptr;
    const RigidBody* other = nullptr;
    Vector3 ownCentre, otherCentre; // of mass, that it is built around
};

// Two colliders that touch in a step, the one that came first into the world first.
struct TouchingPair {
    uint32_t firstNumber = 0, secondNumber = 0;
    bool isTrigger = false;
    Ref<Collider> first, second;
    std::vector<ContactPoint> points; // normals towards the first
    Vector3 impulse;                  // on the first
    Vector3 relativeVelocity;         // of the second, seen from the first

    auto Key() const { return std::tuple(firstNumber, secondNumber, isTrigger); }
};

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

    void Synchronise(); // takes over what the game changed since
    void SynchroniseIfNeeded() {
        if (isStale) Synchronise();
    }
    void Step(float seconds);
    void BeginSteps();
    void EndSteps(float fraction);
    void Place(RigidBody& body);
    void RefreshMass(RigidBody& body);
    void ForgetPairs(Collider& collider);
    void NoteForm(Collider& collider);

    static ColliderState* State(const Collider& collider) { return collider.state; }
    static BodyState* StateOf(const RigidBody& body) { return body.state; }
    static ColliderState* ColliderOf(const btCollisionObject& object, int childIndex);
    static bool Ignores(const Collider& a, const Collider& b) { return a.identity.Ignores(b.identity); }
    // Exact, for any two forms but two triangle meshes.
    bool Overlaps(const btConvexShape& shape, const btTransform& place, const ColliderState& collider);

    btDiscreteDynamicsWorld& Bullet() { return *bullet; }

private:
    struct PairFilter : btOverlapFilterCallback {
        bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
    };

    PhysicsWorld();
    ~PhysicsWorld();
    void Restart();
    static void InstallContactCallbacks();
    void Bind(ColliderState& state);
    void Unbind(ColliderState& state);
    void Synchronise(ColliderState& state);
    void PlaceTriggers();
    void PlaceOwnObject(ColliderState& state);
    void Synchronise(BodyState& state);
    void Synchronise(JointState& state);
    void Release(JointState& state);
    void ReleaseJoints(const RigidBody& body);
    void BuildCompound(BodyState& state);
    void ShiftCompound(BodyState& state);
    void Reinsert(BodyState& state);
    void RemoveObject(btCollisionObject& object);
    void WakeAround(const btCollisionObject& object);
    void BeginStep(BodyState& state, float seconds);
    void FinishStep(BodyState& state, float seconds);
    void StopAtWalls(BodyState& state, float seconds);
    std::vector<TouchingPair> FindTouches();
    void FindSweptTriggers(BodyState& state, std::vector<TouchingPair>& touches);
    void Tell(std::vector<TouchingPair> now);

    std::unique_ptr<btDefaultCollisionConfiguration> configuration;
    std::unique_ptr<btCollisionDispatcher> dispatcher;
    std::unique_ptr<btDbvtBroadphase> broadphase;
    std::unique_ptr<PairFilter> filter;
    std::unique_ptr<btSequentialImpulseConstraintSolver> solver;
    std::unique_ptr<btDiscreteDynamicsWorld> bullet;

    std::vector<std::unique_ptr<ColliderState>> colliders;
    std::vector<std::unique_ptr<BodyState>> bodies; // parents before their children
    std::vector<WheelCollider*> wheels;
    std::vector<std::unique_ptr<JointState>> joints;
    std::vector<TouchingPair> touches; // of the last step, sorted
    uint32_t lastNumber = 0;
    bool isStale = false;
};

} // namespace engine

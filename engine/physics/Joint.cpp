/*
 * Holds two bodies together with a Bullet cone-twist constraint. Created records the limb's pose
 * relative to the connected body, and Activated only registers a JointState. SynchroniseJoint then
 * creates the constraint once both bodies are running, and replaces it when a centre of mass
 * changes. The JointState outlives its constraint, so a joint can lose the constraint with one of
 * its bodies and get a new one later.
 */
#include "engine/physics/Joint.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/physics/PhysicsWorld.h"

namespace engine {

static const RegisterComponent<Joint> joint("Joint");

void Joint::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("connected", connected)("axis", axis)("hinge", hinge)("bend", bend)("sway", sway)("twist", twist);
}

void Joint::Created() {
    // The search starts at the parent, so that it doesn't find the limb's own body.
    if (!connected && object.Parent()) connected = object.Parent()->GetInParents<RigidBody>();
    if (!connected || !object.Get<RigidBody>()) {
        LogError(object.Path(), ": Joint: it needs a body here and one to hang on");
        return;
    }
    const Quaternion toConnected = connected->transform.Rotation().Inverse();
    initialPosition = toConnected * (transform.Position() - connected->transform.Position());
    initialRotation = toConnected * transform.Rotation();
}

void Joint::Activated() { PhysicsWorld::Get().Add(*this); }
void Joint::Deactivated() { PhysicsWorld::Get().Remove(*this); }

// ---- joints in the physics world ----

void PhysicsWorld::Add(Joint& joint) {
    joints.push_back(std::make_unique<JointState>(joint));
    // This pointer stays valid when the vector grows, because the vector holds pointers to the
    // states.
    joint.state = joints.back().get();
}

void PhysicsWorld::Remove(Joint& joint) {
    if (!joint.state) return;
    RemoveConstraint(*joint.state);
    std::erase_if(joints, [&](const auto& state) { return state.get() == joint.state; });
    joint.state = nullptr;
}

void PhysicsWorld::RemoveConstraint(JointState& state) {
    if (!state.constraint) return;
    // Bullet's world keeps a plain pointer to the constraint, so it has to be removed there before
    // it is deleted.
    bulletWorld->removeConstraint(state.constraint.get());
    state.constraint.reset();
}

void PhysicsWorld::RemoveConstraintsOf(const RigidBody& body) {
    // Compares the bodies that the constraint was built with, as the joint's own reference may
    // have changed since.
    for (const auto& state : joints)
        if (state->limb == &body || state->connected == &body) RemoveConstraint(*state);
}

void PhysicsWorld::SynchroniseJoint(JointState& state) {
    const Joint& joint = state.joint;
    RigidBody* limb = joint.object.Get<RigidBody>();
    RigidBody* connected = joint.connected.Get();
    const bool areBothRunning = limb && connected && limb->state && connected->state;
    const bool canMove = areBothRunning && !(limb->isKinematic && connected->isKinematic);
    if (!canMove) {
        RemoveConstraint(state);
        return;
    }
    // Both frames are measured from the centres of mass, so a shifted centre makes the constraint
    // outdated. Changes to the angles or axes alone don't rebuild it.
    const bool isUpToDate = state.constraint && state.limbCentreOfMass == limb->centreOfMass && state.connectedCentreOfMass == connected->centreOfMass;
    if (isUpToDate) return;

    RemoveConstraint(state);
    state.limb = limb;
    state.connected = connected;
    state.limbCentreOfMass = limb->centreOfMass;
    state.connectedCentreOfMass = connected->centreOfMass;
    CreateConstraint(state);
}

void PhysicsWorld::CreateConstraint(JointState& state) {
    const Joint& joint = state.joint;
    // Bullet wants a frame whose x axis points along the limb. The limb can turn equally far to both sides of this axis, so the connected
    // body's frame is turned to the middle of the bend.
    const Quaternion limbFrame = Quaternion::LookRotation(Cross(joint.axis, joint.hinge), joint.hinge);
    const Quaternion middleOfBend = Quaternion::AngleAxis((joint.bend.x + joint.bend.y) / 2, joint.hinge);
    // The origin of a Bullet body is its centre of mass, not the object's position, so it is
    // subtracted here. The rotations apply from right to left: limb frame, middle of the bend,
    // initial pose.
    const btTransform frameInConnected = ToBullet(joint.initialPosition - state.connectedCentreOfMass, joint.initialRotation * middleOfBend * limbFrame);
    // The pivot is the limb object's origin. With a centre of mass at (0, -0.2, 0), it lies at (0,
    // 0.2, 0) from that centre.
    const btTransform frameInLimb = ToBullet(-state.limbCentreOfMass, limbFrame);
    btRigidBody& connectedBody = *state.connected->state->bulletBody;
    btRigidBody& limbBody = *state.limb->state->bulletBody;
    state.constraint = std::make_unique<btConeTwistConstraint>(connectedBody, limbBody, frameInConnected, frameInLimb);

    const float sway = joint.sway * degreesToRadians;
    // Half the range, because Bullet's limits are symmetric. A bend from -10 to 90 gives 50
    // degrees to each side of the middle at 40.
    const float bend = (joint.bend.y - joint.bend.x) / 2 * degreesToRadians;
    const float twist = joint.twist * degreesToRadians;
    constexpr float softness = 1, biasFactor = 0.3f, relaxationFactor = 1;
    // Bullet expects the swing about the frame's z axis first, then about y, which is the hinge,
    // so sway comes before bend.
    state.constraint->setLimit(sway, bend, twist, softness, biasFactor, relaxationFactor);

    constexpr bool ignoresCollisions = true; // between the two bodies
    bulletWorld->addConstraint(state.constraint.get(), ignoresCollisions);
}

} // namespace engine

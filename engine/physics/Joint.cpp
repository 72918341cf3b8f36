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
    if (!connected && object.Parent()) connected = object.Parent()->GetInParents<RigidBody>();
    if (!connected || !object.Get<RigidBody>()) return LogError(object.Path(), ": Joint: it needs a body here and one to hang on");
    const Quaternion toConnected = connected->transform.Rotation().Inverse();
    restPlace = toConnected * (transform.Position() - connected->transform.Position());
    restTurn = toConnected * transform.Rotation();
}

void Joint::Activated() { PhysicsWorld::Get().Add(*this); }
void Joint::Deactivated() { PhysicsWorld::Get().Remove(*this); }

// ---- in the physics world ----

void PhysicsWorld::Add(Joint& joint) {
    joints.push_back(std::make_unique<JointState>(joint));
    joint.state = joints.back().get();
}

void PhysicsWorld::Remove(Joint& joint) {
    if (!joint.state) return;
    Release(*joint.state);
    std::erase_if(joints, [&](const auto& state) { return state.get() == joint.state; });
    joint.state = nullptr;
}

void PhysicsWorld::Release(JointState& state) {
    if (!state.constraint) return;
    bullet->removeConstraint(state.constraint.get());
    state.constraint.reset();
}

void PhysicsWorld::ReleaseJoints(const RigidBody& body) {
    for (const auto& state : joints)
        if (state->own == &body || state->other == &body) Release(*state);
}

void PhysicsWorld::Synchronise(JointState& state) {
    Joint& joint = state.joint;
    RigidBody* own = joint.object.Get<RigidBody>();
    RigidBody* other = joint.connected.Get();
    const bool holds = own && other && own->state && other->state && !(own->isKinematic && other->isKinematic); // two that are carried need none
    if (!holds) return Release(state);
    if (state.constraint && state.ownCentre == own->centreOfMass && state.otherCentre == other->centreOfMass) return;
    Release(state);
    state.own = own;
    state.other = other;
    state.ownCentre = own->centreOfMass;
    state.otherCentre = other->centreOfMass;

    // Bullet's cone lies about x, and is symmetrical: it stands in the middle of the bend.
    const Quaternion frame = Quaternion::LookRotation(Cross(joint.axis, joint.hinge), joint.hinge);
    const Quaternion middle = Quaternion::AngleAxis((joint.bend.x + joint.bend.y) / 2, joint.hinge);
    const btTransform onOther = ToBullet(joint.restPlace - state.otherCentre, joint.restTurn * middle * frame);
    const btTransform onOwn = ToBullet(-state.ownCentre, frame);
    state.constraint = std::make_unique<btConeTwistConstraint>(*other->state->object, *own->state->object, onOther, onOwn);
    constexpr float softness = 1, bias = 0.3f, relaxation = 1;
    state.constraint->setLimit(joint.sway * degreesToRadians, (joint.bend.y - joint.bend.x) / 2 * degreesToRadians, joint.twist * degreesToRadians, softness,
                               bias, relaxation);
    bullet->addConstraint(state.constraint.get(), true);
}

} // namespace engine

#include "engine/physics/BulletFrame.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "tests/support/TestWorld.h"

namespace engine {

namespace {

using Lines = std::vector<std::string>;

// Records the contacts and triggers that it is notified about.
class ContactRecorder : public Component, public ContactListener {
public:
    Lines events; // "touches OBJECT", "leaves OBJECT", "enters OBJECT" and "exits OBJECT"; the last two are for triggers
    std::vector<Contact> contacts;
    std::function<void()> onTouch; // called for each new contact

    void ContactEntered(const Contact& contact) override {
        contacts.push_back(contact);
        Record("touches", contact.other);
        if (onTouch) onTouch();
    }
    void ContactLeft(const Contact& contact) override { Record("leaves", contact.other); }
    void TriggerEntered(Collider& other) override {
        Record("enters", other);
        if (onTouch) onTouch();
    }
    void TriggerLeft(Collider& other) override { Record("exits", other); }

    // Returns the events since the last call.
    Lines TakeEvents() { return std::exchange(events, {}); }

private:
    void Record(const std::string& event, const Collider& other) { events.push_back(event + " " + other.object.name); }
};

// Creates an object with a component of type T.
template <class T> T& Make(const char* name, Vector3 position, SceneObject* parent = nullptr) {
    SceneObject& object = World::CreateObject(name, parent);
    object.transform.SetPosition(position);
    return object.Add<T>();
}

// Returns a flat square of 20 x 20 m, which can only be seen from above.
std::shared_ptr<const MeshData> Plate() {
    auto mesh = std::make_shared<MeshData>();
    for (const Vector3 corner : {Vector3{-10, 0, -10}, {-10, 0, 10}, {10, 0, 10}, {10, 0, -10}}) mesh->vertices.push_back({corner, Vector3::Up()});
    mesh->parts.push_back({"", {0, 1, 2, 0, 2, 3}});
    return mesh;
}

// Returns the names of all objects as one word.
std::string Names(const std::vector<Collider*>& colliders) {
    std::string names;
    for (const Collider* collider : colliders) names += collider->object.name;
    return names;
}
std::string Names(const std::vector<CastHit>& hits) {
    std::string names;
    for (const CastHit& hit : hits) names += hit.collider->object.name;
    return names;
}

void ExpectNear(Vector3 actual, Vector3 expected, float tolerance, const std::string& description = {}) {
    EXPECT_LT(Distance(actual, expected), tolerance) << description << ": " << actual.x << ", " << actual.y << ", " << actual.z;
}

} // namespace

class PhysicsTest : public TestWorld {};

TEST_F(PhysicsTest, RotationsAreTheSameInTheGameAndInThePhysicsLibrary) {
    const Quaternion rotation = Quaternion::FromEuler(20, 70, 310);
    const Vector3 point{1, 2, 3}, angularVelocity{0.3f, -2, 1};
    ExpectNear(FromBullet(quatRotate(ToBullet(rotation), ToBullet(point))), rotation * point, 1e-5f);
    ExpectNear(FromBullet(AngularVelocityToBullet(angularVelocity).cross(ToBullet(point))), Cross(angularVelocity, point), 1e-5f);

    // At one radian per second, a body has turned by one radian after a second.
    for (const Vector3 axis : {Vector3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}) {
        RigidBody& body = Make<RigidBody>("Body", {});
        body.usesGravity = false;
        body.angularDrag = 0;
        body.SetAngularVelocity(axis);
        Step(50);
        EXPECT_LT(Angle(body.transform.Rotation(), Quaternion::AngleAxis(radiansToDegrees, axis)), 0.5f);
    }
}

TEST_F(PhysicsTest, ForcesAndImpulsesChangeTheVelocityAsTheirModesSay) {
    static constexpr Vector3 right = Vector3::Right(), up = Vector3::Up(), forward = Vector3::Forward(), zero = Vector3::Zero();
    // The body is a cube of 1 m with a mass of 2 kg.
    const struct {
        const char* name;
        void (*push)(RigidBody& body);
        Vector3 expectedVelocity, expectedAngularVelocity; // after one step of 0.02 s
    } cases[] = {
        {"force", [](RigidBody& body) { body.AddForce(right * 100); }, right, zero},
        {"impulse", [](RigidBody& body) { body.AddForce(right * 2, ForceMode::Impulse); }, right, zero},
        {"acceleration", [](RigidBody& body) { body.AddForce(right * 50, ForceMode::Acceleration); }, right, zero},
        {"velocity change", [](RigidBody& body) { body.AddRelativeForce(right, ForceMode::VelocityChange); }, right, zero},
        {"impulse at the left side", [](RigidBody& body) { body.AddForceAt(forward * 2, right * -0.5f, ForceMode::Impulse); }, forward, up * 3},
        {"torque", [](RigidBody& body) { body.AddRelativeTorque(up * 50); }, zero, up * 3},
        {"can't move along x",
         [](RigidBody& body) {
             body.movableAxes.x = 0;
             body.AddForce((right + up) * 100);
         },
         up, zero},
        // The explosion is 2 m from the cube's side, so half of its force is left.
        {"explosion", [](RigidBody& body) { body.AddExplosionForce(200, right * -2.5f, 4); }, right, zero},
        {"explosion too far away", [](RigidBody& body) { body.AddExplosionForce(1e6f, right * -5, 4); }, zero, zero},
        {"kinematic",
         [](RigidBody& body) {
             body.isKinematic = true;
             body.AddForce(right * 100);
         },
         zero, zero},
    };
    for (const auto& [name, push, expectedVelocity, expectedAngularVelocity] : cases) {
        World::Clear();
        RigidBody& body = Make<RigidBody>("Cube", {});
        body.object.Add<BoxCollider>();
        body.mass = 2;
        body.usesGravity = false;
        body.angularDrag = 0;
        Step();

        push(body);
        Step();

        ExpectNear(body.Velocity(), expectedVelocity, 0.01f, name);
        ExpectNear(body.AngularVelocity(), expectedAngularVelocity, 0.01f, name);
    }
}

TEST_F(PhysicsTest, BodyFallsComesToRestAndReactsToChangedColliders) {
    Make<MeshCollider>("Floor", {}).mesh = Plate();
    BoxCollider& box = Make<BoxCollider>("Box", {0, 2, 0});
    Step(50);
    EXPECT_EQ(box.transform.Position().y, 2); // the box doesn't fall without a RigidBody

    RigidBody& body = box.object.Add<RigidBody>();
    EXPECT_EQ(box.Body(), &body);
    Step(200);
    EXPECT_NEAR(box.transform.Position().y, 0.5f, 0.02f);
    EXPECT_TRUE(body.IsSleeping());

    // The taller box overlaps the floor, which pushes it up.
    box.size = {1, 3, 1};
    Step(100);
    EXPECT_NEAR(box.transform.Position().y, 1.5f, 0.05f);

    BoxCollider& wall = Make<BoxCollider>("Wall", {30, 0, 0});
    Step();
    wall.size = {1, 20, 1};
    wall.NotifyShapeChanged();
    EXPECT_EQ(Names(Physics::OverlapSphere({30, 9, 0}, 0.1f)), "Wall");

    // A sleeping body wakes up and falls when its floor is removed.
    World::Find("Floor")->SetActive(false);
    Step(50);
    EXPECT_LT(box.transform.Position().y, -3);

    // When the body is removed, the collider stays where it is.
    box.transform.SetPosition({0, 30, 0});
    body.Stop();
    Step();
    EXPECT_NEAR(box.transform.Position().y, 30, 0.01f);
    World::DestroyNow(&body);
    Step(50);
    EXPECT_NEAR(box.transform.Position().y, 30, 0.01f);
    EXPECT_EQ(box.Body(), nullptr);
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 31, 0}, 0.1f)), "Box");
}

TEST_F(PhysicsTest, JointKeepsALimbWithinItsLimits) {
    const struct {
        const char* name;
        Vector3 torque;                 // N·m
        Vector3 expectedRotation;       // Euler angles in degrees
        Vector2 bendLimits = {-10, 80}; // degrees
    } cases[] = {
        {"bends forwards", {2, 0, 0}, {80, 0, 0}},
        {"bends only a little backwards", {-2, 0, 0}, {-10, 0, 0}},
        {"sways to the side", {0, 0, 2}, {0, 0, 30}, {-40, 40}}, // an arm sways furthest in the middle of its bend
        {"twists", {0, 0.2f, 0}, {0, 15, 0}},
    };
    for (const auto& [name, torque, expectedRotation, bendLimits] : cases) {
        World::Clear();
        RigidBody& shoulder = Make<RigidBody>("Shoulder", {3, 2, 1});
        shoulder.isKinematic = true;
        RigidBody& arm = Make<RigidBody>("Arm", {3, 1.8f, 1}, &shoulder.object);
        arm.usesGravity = false;
        CapsuleCollider& collider = arm.object.Add<CapsuleCollider>();
        collider.centre = {0, -0.3f, 0};
        collider.height = 0.6f;
        collider.radius = 0.1f;
        Joint& joint = arm.object.Add<Joint>();
        joint.bend = bendLimits;
        joint.sway = 30;
        joint.twist = 15;

        for (int i = 0; i < 100; ++i) {
            arm.AddTorque(torque);
            Step();
        }
        EXPECT_LT(Angle(arm.transform.Rotation(), Quaternion::FromEuler(expectedRotation)), 6) << name;
        ExpectNear(arm.transform.Position(), {3, 1.8f, 1}, 0.02f, name);

        // Without the shoulder, the arm can move freely.
        World::DestroyNow(&shoulder);
        Step(5);
        EXPECT_GT(arm.Velocity().Length() + arm.AngularVelocity().Length(), 0) << name;
    }
}

TEST_F(PhysicsTest, InterpolatedBodyMovesSmoothlyBetweenPhysicsSteps) {
    RigidBody& body = Make<RigidBody>("Body", {});
    body.usesGravity = false;
    body.isInterpolated = true;
    body.SetVelocity({0, 0, 10});
    Step(10);

    constexpr float frameLength = 0.008f; // shorter than a physics step
    float previousZ = body.transform.Position().z;
    for (int i = 0; i < 20; ++i) {
        Step(1, frameLength);
        const float z = body.transform.Position().z;
        EXPECT_NEAR(z - previousZ, 0.08f, 0.002f);
        previousZ = z;
    }
}

TEST_F(PhysicsTest, CastsFindTheNearestColliderButNotThoseAtTheirStart) {
    // Along the z axis: a box around the start (O), a trigger (T), two plates that show their back (B) and their front (F), and a sphere (S).
    // Rays pass through the back of a plate, but boxes don't.
    BoxCollider& startBox = Make<BoxCollider>("O", {});
    startBox.object.Add<RigidBody>().usesGravity = false;
    Make<BoxCollider>("T", {0, 0, 5}).isTrigger = true;
    MeshCollider& backPlate = Make<MeshCollider>("B", {0, 0, 8});
    backPlate.mesh = Plate();
    backPlate.transform.SetEuler({90, 0, 0});
    MeshCollider& frontPlate = Make<MeshCollider>("F", {0, 0, 10});
    frontPlate.mesh = Plate();
    frontPlate.transform.SetEuler({270, 0, 0});
    Make<SphereCollider>("S", {0, 0, 20}).object.layer = LayerIndex("Far");
    Make<BoxCollider>("G", {0, -1020, 0}).size = {2000, 2000, 2000}; // a huge ground (G) 20 m below

    const LayerMask farLayer = LayerMaskOf({"Far"});
    const LayerMask defaultAndFarLayers = farLayer | 1;
    const Triggers withTriggers = Triggers::Report;
    const Vector3 forward{0, 0, 1}, down{0, -1, 0};
    const std::optional<CastHit> ray = Physics::RayCast({}, forward);
    const std::optional<CastHit> rayToGround = Physics::RayCast({}, down);
    const struct {
        const char* name;
        std::optional<CastHit> hit;
        const char* expectedObject; // empty if nothing is hit
        float expectedDistance;
    } cases[] = {
        {"ray", ray, "F", 10},
        {"ray with triggers", Physics::RayCast({}, forward, 100, allLayers, withTriggers), "T", 4.5f},
        {"ray that is too short", Physics::RayCast({}, forward, 9.9f), "", 0},
        {"ray that only hits one layer", Physics::RayCast({}, forward, 100, farLayer), "S", 19.5f},
        {"ray that starts outside the box", Physics::RayCast({0, 0, -3}, forward), "O", 2.5f},
        {"ray to the huge ground", rayToGround, "G", 20},
        {"sphere", Physics::SphereCast({}, 0.25f, forward, 100, farLayer), "S", 19.25f},
        {"box", Physics::BoxCast({}, {0.5f, 0.2f, 1}, {}, forward, 100, allLayers, withTriggers), "T", 3.5f},
        {"box that starts in the trigger", Physics::BoxCast({0, 0, 4}, {0.5f, 0.2f, 1}, {}, forward, 100, defaultAndFarLayers, withTriggers), "B", 3},
    };
    for (const auto& [name, hit, expectedObject, expectedDistance] : cases) {
        EXPECT_EQ(hit ? hit->collider->object.name : "", expectedObject) << name;
        EXPECT_NEAR(hit ? hit->distance : 0, expectedDistance, 0.02f) << name;
    }
    ExpectNear(ray->normal, {0, 0, -1}, 1e-3f);
    ExpectNear(rayToGround->normal, {0, 1, 0}, 1e-3f);

    // Some queries return all colliders.
    EXPECT_EQ(Names(Physics::RayCastAll({0, 0, -3}, forward, 100, allLayers, withTriggers)), "OTFS");
    EXPECT_EQ(Names(Physics::BoxCastAll({}, {0.1f, 0.1f, 0.1f}, {}, forward, 100, farLayer, withTriggers)), "S");
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 0, 2}, 2.6f, allLayers, withTriggers)), "OT");
    EXPECT_EQ(Names(Physics::OverlapBox({0, 0, 9}, {1, 1, 1.1f})), "BF");
    Collider* smallBuffer[2];
    EXPECT_EQ(Physics::CopyToBuffer(std::span<Collider*>(smallBuffer), Physics::OverlapSphere({}, 30, allLayers, withTriggers)), 2);

    ExpectNear(startBox.ClosestPoint({3, 0.2f, 0}), {0.5f, 0.2f, 0}, 0.01f);
    ExpectNear(startBox.ClosestPoint({0.1f, 0.2f, 0}), {0.1f, 0.2f, 0}, 1e-4f);
    ExpectNear(frontPlate.ClosestPoint({2, 3, 4}), {2, 3, 10}, 0.01f);
    startBox.transform.SetEuler({0, 45, 0});
    Step();
    ExpectNear(startBox.WorldBounds().extents, {0.707f, 0.5f, 0.707f}, 0.01f);
}

TEST_F(PhysicsTest, TriggersReportFastBodiesHoweverTheyMove) {
    enum Movement { ByMovePosition, ByTeleport, ByVelocity };
    for (const Movement movement : {ByMovePosition, ByTeleport, ByVelocity})
        for (const bool isBallTrigger : {false, true}) {
            // A ball flies through a thin gate. One of them is the trigger.
            World::Clear();
            BoxCollider& gate = Make<BoxCollider>("Gate", {0, 0, 10});
            gate.size = {4, 4, 0.1f};
            gate.isTrigger = !isBallTrigger;
            ContactRecorder& gateRecorder = gate.object.Add<ContactRecorder>();
            gateRecorder.SetEnabled(false); // listeners are notified even if they are disabled

            RigidBody& body = Make<RigidBody>("Body", {});
            body.isKinematic = movement != ByVelocity;
            body.usesGravity = false;
            body.isContinuous = true;
            ContactRecorder& bodyRecorder = body.object.Add<ContactRecorder>(); // also notified about the ball, because it belongs to the body
            SphereCollider& ball = Make<SphereCollider>("Ball", {}, &body.object);
            ball.radius = 0.2f;
            ball.isTrigger = isBallTrigger;
            Step();

            constexpr float metresPerStep = 6;
            if (movement == ByVelocity) body.SetVelocity({0, 0, metresPerStep * 50});
            for (int i = 1; i <= 4; ++i) {
                const float z = metresPerStep * float(i);
                if (movement == ByMovePosition) body.MovePosition({0, 0, z});
                // A teleport doesn't touch anything on its way, so one of them has to end in the gate.
                if (movement == ByTeleport) body.Teleport({0, 0, i == 2 ? gate.transform.Position().z : z}, {});
                Step();
            }
            Step(2);

            const std::string description = Join("movement ", int(movement), isBallTrigger ? ", the ball is the trigger" : ", the gate is the trigger");
            EXPECT_EQ(gateRecorder.TakeEvents(), (Lines{"enters Ball", "exits Ball"})) << description;
            EXPECT_EQ(bodyRecorder.TakeEvents(), (Lines{"enters Gate", "exits Gate"})) << description;
        }
}

TEST_F(PhysicsTest, FastBodyDoesNotPassThroughThinWalls) {
    // A box, a plate that shows its front, and a plate that shows its back.
    constexpr float boxX = 0, frontPlateX = 20, backPlateX = 40;
    Make<BoxCollider>("Wall", {boxX, 0, 10}).size = {4, 4, 0.1f};
    for (const auto& [x, angle] : {std::pair(frontPlateX, 270.0f), std::pair(backPlateX, 90.0f)}) {
        MeshCollider& plate = Make<MeshCollider>("Plate", {x, 0, 10});
        plate.mesh = Plate();
        plate.transform.SetEuler({angle, 0, 0});
    }

    for (const float x : {boxX, frontPlateX, backPlateX}) {
        RigidBody& body = Make<RigidBody>("Bullet", {x, 0, 0});
        body.object.Add<SphereCollider>().radius = 0.2f;
        body.usesGravity = false;
        body.isContinuous = true;
        body.SetVelocity({0, 0, 300});
        Step(20);
        EXPECT_LT(body.Position().z, 10) << x;
    }
}

TEST_F(PhysicsTest, FastBodySlidesAlongAWallOfSeveralColliders) {
    constexpr float partLength = 4;
    for (int i = 0; i < 30; ++i) {
        MeshCollider& wallPart = Make<MeshCollider>("Wall", {partLength * float(i), 0, 10});
        wallPart.mesh = Plate();
        wallPart.transform.SetEuler({270, 0, 0});
        wallPart.transform.SetLocalScale({partLength / 20, 1, partLength / 20});
    }

    for (const float angleToWall : {3.0f, 10.0f, 20.0f}) { // degrees
        const Quaternion heading = Quaternion::FromEuler(0, 90 - angleToWall, 0);
        RigidBody& body = Make<RigidBody>("Body", {0, 0, 8});
        body.object.Add<BoxCollider>().size = {2, 1, 4};
        body.usesGravity = false;
        body.isContinuous = true;
        body.Teleport({0, 0, 8}, heading);
        body.SetVelocity(heading * Vector3{0, 0, 90});
        Step(40);
        EXPECT_GT(body.Position().x, 50) << angleToWall;
        EXPECT_LT(body.Position().z, 10) << angleToWall;
        World::DestroyNow(&body.object);
    }
}

TEST_F(PhysicsTest, FastCarHitsPeopleAndWallsButIsNotStoppedByTheRoadOnLanding) {
    const auto makeCar = [](Vector3 position, const Quaternion& rotation) -> RigidBody& {
        RigidBody& car = Make<RigidBody>("Car", position);
        car.object.Add<BoxCollider>().size = {2, 1, 4};
        car.mass = 1500;
        car.usesGravity = false;
        car.isContinuous = true;
        car.Teleport(position, rotation);
        return car;
    };

    // The car reaches a person who walks away from it. The game moves the person between the physics steps.
    RigidBody& walker = Make<RigidBody>("Walker", {0, 0, 10});
    walker.object.Add<SphereCollider>().radius = 0.3f;
    walker.usesGravity = false;
    ContactRecorder& recorder = walker.object.Add<ContactRecorder>();
    RigidBody& carBehindWalker = makeCar({}, {});
    carBehindWalker.SetVelocity({0, 0, 50});
    for (int i = 0; i < 20 && recorder.events.empty(); ++i) {
        walker.transform.SetPosition(walker.transform.Position() + Vector3{0, 0, 0.04f});
        Step();
    }
    EXPECT_EQ(recorder.TakeEvents(), Lines{"touches Car"});

    // A wall stops the car, although the car turns its nearest corner away from the wall.
    Make<BoxCollider>("Wall", {100, 0, 10}).size = {40, 4, 0.5f};
    RigidBody& turningCar = makeCar({100, 0, 6}, Quaternion::FromEuler(0, 120, 0));
    turningCar.SetVelocity({0, 0, 25});
    for (int i = 0; i < 15; ++i) {
        turningCar.SetAngularVelocity({0, -2, 0});
        Step();
    }
    EXPECT_LT(turningCar.Velocity().z, 5);

    // A car that lands on a road with one corner first isn't stopped by the road.
    Make<MeshCollider>("Road", {200, 0, 0}).mesh = Plate();
    RigidBody& landingCar = makeCar({200, 2.5f, -9}, Quaternion::FromEuler(-20, 0, 26));
    landingCar.usesGravity = true;
    landingCar.SetVelocity({0, -15, 48});
    Step(25);
    EXPECT_GT(landingCar.Position().z, 5);
}

TEST_F(PhysicsTest, ContactsReportPositionNormalAndImpulse) {
    BoxCollider& floor = Make<BoxCollider>("Floor", {0, -0.5f, 0});
    floor.size = {20, 1, 20};
    ContactRecorder& floorRecorder = floor.object.Add<ContactRecorder>();
    RigidBody& body = Make<RigidBody>("Ball", {2, 1.5f, 3});
    body.mass = 10;
    SphereCollider& ball = body.object.Add<SphereCollider>();
    ContactRecorder& ballRecorder = body.object.Add<ContactRecorder>();
    Step(60);

    // The ball has fallen by 1 m.
    ASSERT_EQ(ballRecorder.TakeEvents(), Lines{"touches Floor"});
    const Contact& contact = ballRecorder.contacts.front();
    ExpectNear(contact.Point(), {2, 0, 3}, 0.1f);
    ExpectNear(contact.Normal(), {0, 1, 0}, 0.01f);
    ExpectNear(contact.relativeVelocity, {0, 4.43f, 0}, 0.3f);
    EXPECT_NEAR(contact.impulse.y, 44, 5);
    ExpectNear(floorRecorder.contacts.front().Normal(), {0, -1, 0}, 0.01f);

    // A solid collider can become a trigger while it touches another one, and become solid again.
    ball.isTrigger = true;
    Step();
    EXPECT_EQ(ballRecorder.TakeEvents(), (Lines{"leaves Floor", "enters Floor"}));
    ball.isTrigger = false;
    body.Teleport({2, 5, 3}, {});
    Step(2);
    EXPECT_EQ(ballRecorder.TakeEvents(), Lines{"exits Floor"});

    Physics::IgnoreCollision(ball, floor);
    Step(100);
    EXPECT_LT(body.Position().y, -5);
    EXPECT_EQ(ballRecorder.TakeEvents(), Lines{});

    // A listener can destroy both objects.
    Physics::IgnoreCollision(ball, floor, false);
    body.Teleport({2, 0.6f, 3}, {});
    ballRecorder.onTouch = [] {
        World::DestroyNow(World::Find("Floor"));
        World::DestroyNow(World::Find("Ball"));
    };
    Step(20);
    EXPECT_FALSE(World::Find("Ball"));
}

TEST_F(PhysicsTest, ColliderMovesWithTheBodyOfItsParent) {
    RigidBody& body = Make<RigidBody>("Body", {0, 5, 0});
    body.isKinematic = true;
    BoxCollider& arm = Make<BoxCollider>("Arm", {3, 5, 0}, &body.object);
    Step();
    EXPECT_EQ(arm.Body(), &body);

    body.transform.SetEuler({0, 90, 0});                            // moves the arm from the right side to behind the body
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 5, -3}, 0.1f)), ""); // physics only notices this in the next step
    Step();
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 5, -3}, 0.1f)), "Arm");

    arm.object.SetParent(nullptr);
    arm.transform.SetPosition({0, 9, 0});
    Step();
    EXPECT_EQ(arm.Body(), nullptr);
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 9, 0}, 0.1f)), "Arm");
    arm.object.SetActive(false);
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 9, 0}, 0.1f)), "");
}

} // namespace engine

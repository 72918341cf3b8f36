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

constexpr float plateSize = 20; // m

// Returns a flat square, which can only be seen from above.
std::shared_ptr<const MeshData> Plate() {
    constexpr float half = plateSize / 2;
    auto mesh = std::make_shared<MeshData>();
    for (const Vector3 corner : {Vector3{-half, 0, -half}, {-half, 0, half}, {half, 0, half}, {half, 0, -half}})
        mesh->vertices.push_back({corner, Vector3::Up()});
    mesh->parts.push_back({"", {0, 1, 2, 0, 2, 3}});
    return mesh;
}

// Creates a plate that stands upright, like a wall. Its front or its back faces someone who looks along the z axis.
enum class Side { Front, Back };
MeshCollider& MakeUprightPlate(const char* name, Vector3 position, Side visibleSide) {
    MeshCollider& plate = Make<MeshCollider>(name, position);
    plate.mesh = Plate();
    plate.transform.SetEuler({visibleSide == Side::Front ? 270.0f : 90.0f, 0, 0});
    return plate;
}

Lines Names(const std::vector<Collider*>& colliders) {
    Lines names;
    for (const Collider* collider : colliders) names.push_back(collider->object.name);
    return names;
}
Lines Names(const std::vector<CastHit>& hits) {
    Lines names;
    for (const CastHit& hit : hits) names.push_back(hit.collider->object.name);
    return names;
}
// Returns the names of all colliders at a point.
Lines NamesAt(Vector3 point) { return Names(Physics::OverlapSphere(point, 0.1f)); }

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
}

TEST_F(PhysicsTest, BodyTurnsAtItsAngularVelocity) {
    for (const Vector3 axis : {Vector3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}) {
        RigidBody& body = Make<RigidBody>("Body", {});
        body.usesGravity = false;
        body.angularDrag = 0;
        body.SetAngularVelocity(axis); // one radian per second
        Step(50);                      // one second
        EXPECT_LT(Angle(body.transform.Rotation(), Quaternion::AngleAxis(radiansToDegrees, axis)), 0.5f);
    }
}

TEST_F(PhysicsTest, ForcesAndImpulsesChangeTheVelocityAsTheirModesSay) {
    static constexpr Vector3 right = Vector3::Right(), up = Vector3::Up(), forward = Vector3::Forward(), zero = Vector3::Zero();
    // The body is a cube of 1 m with a mass of 2 kg. A force of 100 N makes it 1 m/s faster in a physics step of 0.02 s. Its moment of inertia is
    // 1/3 kg·m², so an angular impulse of 1 N·m·s changes its angular velocity by 3 radians per second.
    const struct {
        const char* name;
        void (*push)(RigidBody& body);
        Vector3 expectedVelocity, expectedAngularVelocity; // after one step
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

TEST_F(PhysicsTest, ColliderOnlyFallsIfItHasABody) {
    Make<MeshCollider>("Floor", {}).mesh = Plate();
    BoxCollider& box = Make<BoxCollider>("Box", {0, 2, 0});
    Step(50); // 1 s
    EXPECT_EQ(box.transform.Position().y, 2);

    // With a body, the box falls on the floor and comes to rest.
    RigidBody& body = box.object.Add<RigidBody>();
    EXPECT_EQ(box.Body(), &body);
    Step(200); // 4 s
    EXPECT_NEAR(box.transform.Position().y, 0.5f, 0.02f);
    EXPECT_TRUE(body.IsSleeping());
}

TEST_F(PhysicsTest, SleepingBodyReactsToChangesOfItsColliderAndItsFloor) {
    Make<MeshCollider>("Floor", {}).mesh = Plate();
    BoxCollider& box = Make<BoxCollider>("Box", {0, 2, 0});
    const RigidBody& body = box.object.Add<RigidBody>();
    Step(200); // until the box lies on the floor
    ASSERT_TRUE(body.IsSleeping());

    // The taller box overlaps the floor, which pushes it up.
    box.size = {1, 3, 1};
    Step(100); // until the box is at rest again
    EXPECT_NEAR(box.transform.Position().y, 3.0f / 2, 0.05f);

    // Without its floor, the box falls for a second.
    World::Find("Floor")->SetActive(false);
    Step(50);
    EXPECT_LT(box.transform.Position().y, -3);
}

TEST_F(PhysicsTest, ColliderWithoutABodyCanChangeItsShape) {
    BoxCollider& wall = Make<BoxCollider>("Wall", {30, 0, 0});
    Step();
    wall.size = {1, 20, 1};
    wall.NotifyShapeChanged();
    EXPECT_EQ(NamesAt({30, 9, 0}), Lines{"Wall"});
}

TEST_F(PhysicsTest, ColliderStaysWhereItIsWhenItsBodyIsRemoved) {
    BoxCollider& box = Make<BoxCollider>("Box", {0, 30, 0});
    box.size = {1, 3, 1};
    RigidBody& body = box.object.Add<RigidBody>();
    Step();

    World::DestroyNow(&body);
    Step(50); // 1 s; the box would fall if it still had a body
    EXPECT_NEAR(box.transform.Position().y, 30, 0.01f);
    EXPECT_EQ(box.Body(), nullptr);
    EXPECT_EQ(NamesAt({0, 31, 0}), Lines{"Box"});
}

static constexpr float maxSway = 30, maxTwist = 15; // degrees

// Creates an arm that hangs down from the shoulder. A joint limits how far it bends, sways to the side and twists.
static RigidBody& MakeArm(RigidBody& shoulder, Vector3 position, Vector2 bendLimits) {
    RigidBody& arm = Make<RigidBody>("Arm", position, &shoulder.object);
    arm.usesGravity = false;
    CapsuleCollider& collider = arm.object.Add<CapsuleCollider>();
    collider.centre = {0, -0.3f, 0};
    collider.height = 0.6f;
    collider.radius = 0.1f;
    Joint& joint = arm.object.Add<Joint>();
    joint.bend = bendLimits;
    joint.sway = maxSway;
    joint.twist = maxTwist;
    return arm;
}

TEST_F(PhysicsTest, JointKeepsALimbWithinItsLimits) {
    const struct {
        const char* name;
        Vector3 torque;                 // N·m
        Vector3 expectedRotation;       // Euler angles in degrees
        Vector2 bendLimits = {-10, 80}; // degrees
    } cases[] = {
        {.name = "bends forwards", .torque = {2, 0, 0}, .expectedRotation = {80, 0, 0}},
        {.name = "bends only a little backwards", .torque = {-2, 0, 0}, .expectedRotation = {-10, 0, 0}},
        // An arm sways furthest in the middle of its bend, so the middle has to be straight down.
        {.name = "sways to the side", .torque = {0, 0, 2}, .expectedRotation = {0, 0, maxSway}, .bendLimits = {-40, 40}},
        {.name = "twists", .torque = {0, 0.2f, 0}, .expectedRotation = {0, maxTwist, 0}},
    };
    for (const auto& [name, torque, expectedRotation, bendLimits] : cases) {
        World::Clear();
        RigidBody& shoulder = Make<RigidBody>("Shoulder", {3, 2, 1});
        shoulder.isKinematic = true;
        const Vector3 armPosition{3, 1.8f, 1};
        RigidBody& arm = MakeArm(shoulder, armPosition, bendLimits);

        // Push the arm for 2 seconds.
        for (int i = 0; i < 100; ++i) {
            arm.AddTorque(torque);
            Step();
        }
        EXPECT_LT(Angle(arm.transform.Rotation(), Quaternion::FromEuler(expectedRotation)), 6) << name;
        ExpectNear(arm.transform.Position(), armPosition, 0.02f, name);

        // Without the shoulder, the joint no longer holds the arm.
        World::DestroyNow(&shoulder);
        Step(5);
        EXPECT_GT(arm.Velocity().Length() + arm.AngularVelocity().Length(), 0) << name;
    }
}

TEST_F(PhysicsTest, InterpolatedBodyMovesSmoothlyBetweenPhysicsSteps) {
    constexpr float speed = 10;           // m/s
    constexpr float frameLength = 0.008f; // seconds; shorter than a physics step
    RigidBody& body = Make<RigidBody>("Body", {});
    body.usesGravity = false;
    body.isInterpolated = true;
    body.SetVelocity({0, 0, speed});
    Step(10); // 0.2 s

    float previousZ = body.transform.Position().z;
    for (int i = 0; i < 20; ++i) {
        Step(1, frameLength);
        const float z = body.transform.Position().z;
        EXPECT_NEAR(z - previousZ, speed * frameLength, 0.002f);
        previousZ = z;
    }
}

// Tests questions about colliders that stand in a row along the z axis. The first one is around the origin, where most casts start.
class PhysicsQueryTest : public PhysicsTest {
public:
    static constexpr float triggerZ = 5, backPlateZ = 8, frontPlateZ = 10, sphereZ = 20, groundDepth = 20;
    static constexpr float halfSize = 0.5f; // m; half the sides of the boxes, and the radius of the sphere
    const Vector3 forward{0, 0, 1}, down{0, -1, 0};
    const LayerMask farLayer = LayerMaskOf({"Far"}); // only the sphere is on this layer

    BoxCollider& startBox = Make<BoxCollider>("Start", {});
    MeshCollider* frontPlate = nullptr;

    void SetUp() override {
        startBox.object.Add<RigidBody>().usesGravity = false;
        Make<BoxCollider>("Trigger", {0, 0, triggerZ}).isTrigger = true;
        MakeUprightPlate("BackPlate", {0, 0, backPlateZ}, Side::Back);
        frontPlate = &MakeUprightPlate("FrontPlate", {0, 0, frontPlateZ}, Side::Front);
        Make<SphereCollider>("Sphere", {0, 0, sphereZ}).object.layer = LayerIndex("Far");
        constexpr float groundSize = 2000;
        Make<BoxCollider>("Ground", {0, -groundDepth - groundSize / 2, 0}).size = {groundSize, groundSize, groundSize};
    }
};

TEST_F(PhysicsQueryTest, CastsFindTheNearestColliderButNotThoseAtTheirStart) {
    const LayerMask defaultAndFarLayers = farLayer | 1;
    const Triggers withTriggers = Triggers::Report;
    constexpr float sphereRadius = 0.25f; // of the sphere that is cast
    const Vector3 halfBox{0.5f, 0.2f, 1}; // half the size of the boxes that are cast
    const std::optional<CastHit> ray = Physics::RayCast({}, forward);
    const std::optional<CastHit> rayToGround = Physics::RayCast({}, down);
    const struct {
        const char* name;
        std::optional<CastHit> hit;
        const char* expectedObject;
        float expectedDistance; // m that the ray or shape travels before the hit
    } cases[] = {
        {
            .name = "ray", // passes through the back of a plate, but boxes don't
            .hit = ray,
            .expectedObject = "FrontPlate",
            .expectedDistance = frontPlateZ,
        },
        {
            .name = "ray with triggers",
            .hit = Physics::RayCast({}, forward, 100, allLayers, withTriggers),
            .expectedObject = "Trigger",
            .expectedDistance = triggerZ - halfSize,
        },
        {
            .name = "ray that only hits one layer",
            .hit = Physics::RayCast({}, forward, 100, farLayer),
            .expectedObject = "Sphere",
            .expectedDistance = sphereZ - halfSize,
        },
        {
            .name = "ray that starts outside the first box",
            .hit = Physics::RayCast({0, 0, -3}, forward),
            .expectedObject = "Start",
            .expectedDistance = 3 - halfSize,
        },
        {
            .name = "ray to the huge ground",
            .hit = rayToGround,
            .expectedObject = "Ground",
            .expectedDistance = groundDepth,
        },
        {
            .name = "sphere",
            .hit = Physics::SphereCast({}, sphereRadius, forward, 100, farLayer),
            .expectedObject = "Sphere",
            .expectedDistance = sphereZ - halfSize - sphereRadius,
        },
        {
            .name = "box",
            .hit = Physics::BoxCast({}, halfBox, {}, forward, 100, allLayers, withTriggers),
            .expectedObject = "Trigger",
            .expectedDistance = triggerZ - halfSize - halfBox.z,
        },
        {
            .name = "box that starts in the trigger",
            .hit = Physics::BoxCast({0, 0, 4}, halfBox, {}, forward, 100, defaultAndFarLayers, withTriggers),
            .expectedObject = "BackPlate",
            .expectedDistance = backPlateZ - 4 - halfBox.z,
        },
    };
    for (const auto& [name, hit, expectedObject, expectedDistance] : cases) {
        ASSERT_TRUE(hit) << name;
        EXPECT_EQ(hit->collider->object.name, expectedObject) << name;
        EXPECT_NEAR(hit->distance, expectedDistance, 0.02f) << name;
    }
    const std::optional<CastHit> rayThatIsTooShort = Physics::RayCast({}, forward, frontPlateZ - 0.1f);
    EXPECT_FALSE(rayThatIsTooShort);

    ExpectNear(ray->normal, -forward, 1e-3f);
    ExpectNear(rayToGround->normal, -down, 1e-3f);
}

TEST_F(PhysicsQueryTest, SomeQueriesReturnAllColliders) {
    const Triggers withTriggers = Triggers::Report;
    EXPECT_EQ(Names(Physics::RayCastAll({0, 0, -3}, forward, 100, allLayers, withTriggers)), (Lines{"Start", "Trigger", "FrontPlate", "Sphere"}));
    EXPECT_EQ(Names(Physics::BoxCastAll({}, {0.1f, 0.1f, 0.1f}, {}, forward, 100, farLayer, withTriggers)), Lines{"Sphere"});
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 0, 2}, 2.6f, allLayers, withTriggers)), (Lines{"Start", "Trigger"}));
    EXPECT_EQ(Names(Physics::OverlapBox({0, 0, 9}, {1, 1, 1.1f})), (Lines{"BackPlate", "FrontPlate"}));

    // There are more colliders than fit into the buffer.
    Collider* smallBuffer[2];
    EXPECT_EQ(Physics::CopyToBuffer(std::span<Collider*>(smallBuffer), Physics::OverlapSphere({}, 30, allLayers, withTriggers)), 2);
}

TEST_F(PhysicsQueryTest, ClosestPointIsOnTheSurfaceUnlessThePointIsInside) {
    ExpectNear(startBox.ClosestPoint({3, 0.2f, 0}), {0.5f, 0.2f, 0}, 0.01f);
    ExpectNear(startBox.ClosestPoint({0.1f, 0.2f, 0}), {0.1f, 0.2f, 0}, 1e-4f);
    ExpectNear(frontPlate->ClosestPoint({2, 3, 4}), {2, 3, frontPlateZ}, 0.01f);
}

TEST_F(PhysicsQueryTest, BoundsOfATurnedBoxContainItsCorners) {
    startBox.transform.SetEuler({0, 45, 0});
    Step();
    const float halfDiagonal = std::sqrt(0.5f);
    ExpectNear(startBox.WorldBounds().extents, {halfDiagonal, 0.5f, halfDiagonal}, 0.01f);
}

// Tests a ball that flies through a thin gate.
class GateTest : public PhysicsTest {
public:
    enum class TriggerObject { Gate, Ball };
    static constexpr float gateZ = 10;
    ContactRecorder* gateRecorder = nullptr;
    ContactRecorder* bodyRecorder = nullptr; // also notified about the ball, because it belongs to the body

    // Clears the world and creates the gate and the body with the ball. Returns the body.
    RigidBody& CreateGateAndBall(TriggerObject triggerObject) {
        World::Clear();
        BoxCollider& gate = Make<BoxCollider>("Gate", {0, 0, gateZ});
        gate.size = {4, 4, 0.1f};
        gate.isTrigger = triggerObject == TriggerObject::Gate;
        gateRecorder = &gate.object.Add<ContactRecorder>();
        gateRecorder->SetEnabled(false); // listeners are notified even if they are disabled

        RigidBody& body = Make<RigidBody>("Body", {});
        body.usesGravity = false;
        body.isContinuous = true;
        bodyRecorder = &body.object.Add<ContactRecorder>();
        SphereCollider& ball = Make<SphereCollider>("Ball", {}, &body.object);
        ball.radius = 0.2f;
        ball.isTrigger = triggerObject == TriggerObject::Ball;
        return body;
    }
    void ExpectBallHasPassedGate(const char* movement) {
        Step(2);
        EXPECT_EQ(gateRecorder->TakeEvents(), (Lines{"enters Ball", "exits Ball"})) << movement;
        EXPECT_EQ(bodyRecorder->TakeEvents(), (Lines{"enters Gate", "exits Gate"})) << movement;
    }
};

TEST_F(GateTest, TriggersReportFastBodiesHoweverTheyMove) {
    for (const TriggerObject triggerObject : {TriggerObject::Gate, TriggerObject::Ball}) {
        SCOPED_TRACE(triggerObject == TriggerObject::Gate ? "the gate is the trigger" : "the ball is the trigger");

        RigidBody& movedBody = CreateGateAndBall(triggerObject);
        movedBody.isKinematic = true;
        Step();
        for (const float z : {6.0f, 12.0f, 18.0f, 24.0f}) {
            movedBody.MovePosition({0, 0, z});
            Step();
        }
        ExpectBallHasPassedGate("MovePosition");

        // A teleport doesn't touch anything on its way, so one of them has to end in the gate.
        RigidBody& teleportedBody = CreateGateAndBall(triggerObject);
        teleportedBody.isKinematic = true;
        Step();
        for (const float z : {6.0f, gateZ, 18.0f, 24.0f}) {
            teleportedBody.Teleport({0, 0, z}, {});
            Step();
        }
        ExpectBallHasPassedGate("Teleport");

        RigidBody& flyingBody = CreateGateAndBall(triggerObject);
        Step();
        flyingBody.SetVelocity({0, 0, 300}); // 6 m in each step
        Step(4);
        ExpectBallHasPassedGate("velocity");
    }
}

TEST_F(PhysicsTest, FastBodyDoesNotPassThroughThinWalls) {
    constexpr float wallZ = 10;
    constexpr float boxX = 0, frontPlateX = 20, backPlateX = 40;
    Make<BoxCollider>("Box", {boxX, 0, wallZ}).size = {4, 4, 0.1f};
    MakeUprightPlate("FrontPlate", {frontPlateX, 0, wallZ}, Side::Front);
    MakeUprightPlate("BackPlate", {backPlateX, 0, wallZ}, Side::Back);

    for (const float x : {boxX, frontPlateX, backPlateX}) {
        RigidBody& body = Make<RigidBody>("Bullet", {x, 0, 0});
        body.object.Add<SphereCollider>().radius = 0.2f;
        body.usesGravity = false;
        body.isContinuous = true;
        body.SetVelocity({0, 0, 300}); // 6 m in each step
        Step(20);                      // 120 m at this speed
        EXPECT_LT(body.Position().z, wallZ) << x;
    }
}

TEST_F(PhysicsTest, FastBodySlidesAlongAWallOfSeveralColliders) {
    constexpr float wallZ = 10;
    constexpr float partLength = 4;
    for (int i = 0; i < 30; ++i) {
        MeshCollider& wallPart = MakeUprightPlate("Wall", {partLength * float(i), 0, wallZ}, Side::Front);
        wallPart.transform.SetLocalScale({partLength / plateSize, 1, partLength / plateSize});
    }

    for (const float angleToWall : {3.0f, 10.0f, 20.0f}) { // degrees
        const Quaternion heading = Quaternion::FromEuler(0, 90 - angleToWall, 0);
        RigidBody& body = Make<RigidBody>("Body", {0, 0, 8});
        body.object.Add<BoxCollider>().size = {2, 1, 4};
        body.usesGravity = false;
        body.isContinuous = true;
        body.Teleport({0, 0, 8}, heading);
        body.SetVelocity(heading * Vector3{0, 0, 90});
        Step(40); // 72 m at this speed
        EXPECT_GT(body.Position().x, 50) << angleToWall;
        EXPECT_LT(body.Position().z, wallZ) << angleToWall;
        World::DestroyNow(&body.object);
    }
}

// Returns the corners of a box with the size of a car.
static std::shared_ptr<const MeshData> CarBody() {
    auto mesh = std::make_shared<MeshData>();
    for (const float x : {-1.0f, 1.0f})
        for (const float y : {-0.5f, 0.5f})
            for (const float z : {-2.0f, 2.0f}) mesh->vertices.push_back({{x, y, z}, Vector3::Up()});
    return mesh;
}

// Creates a body with the size and mass of a car. Gravity is off, so the car needs no road.
static RigidBody& MakeCar(Vector3 position, const Quaternion& rotation) {
    RigidBody& car = Make<RigidBody>("Car", position);
    MeshCollider& collider = car.object.Add<MeshCollider>(); // like the cars in the game; a BoxCollider touches obstacles slightly later
    collider.mesh = CarBody();
    collider.isConvex = true;
    car.mass = 1500;
    car.usesGravity = false;
    car.isContinuous = true;
    car.Teleport(position, rotation);
    return car;
}

TEST_F(PhysicsTest, FastCarHitsAPersonWhoWalksAwayFromIt) {
    RigidBody& walker = Make<RigidBody>("Walker", {0, 0, 10});
    walker.object.Add<SphereCollider>().radius = 0.3f;
    walker.usesGravity = false;
    ContactRecorder& recorder = walker.object.Add<ContactRecorder>();
    RigidBody& car = MakeCar({}, {});
    car.SetVelocity({0, 0, 50});

    // The game moves the person between the physics steps.
    for (int i = 0; i < 20 && recorder.events.empty(); ++i) {
        walker.transform.SetPosition(walker.transform.Position() + Vector3{0, 0, 0.04f});
        Step();
    }
    EXPECT_EQ(recorder.TakeEvents(), Lines{"touches Car"});
}

TEST_F(PhysicsTest, WallStopsACarThatTurnsItsNearestCornerAway) {
    Make<BoxCollider>("Wall", {0, 0, 10}).size = {40, 4, 0.5f};
    RigidBody& car = MakeCar({0, 0, 6}, Quaternion::FromEuler(0, 120, 0));
    car.SetVelocity({0, 0, 25});
    for (int i = 0; i < 15; ++i) {
        car.SetAngularVelocity({0, -2, 0});
        Step();
    }
    EXPECT_LT(car.Velocity().z, 5);
}

TEST_F(PhysicsTest, FastCarReportsTheWholeImpulseOfACrash) {
    MakeUprightPlate("Wall", {0, 0, 10}, Side::Front);
    constexpr float speed = 30; // m/s; the car moves 0.6 m in each step
    // The start decides how far the car is from the wall in the last step before the crash.
    for (float startZ = 0; startZ < 0.6f; startZ += 0.005f) {
        RigidBody& car = MakeCar({0, 0, startZ}, {});
        const ContactRecorder& recorder = car.object.Add<ContactRecorder>();
        car.SetVelocity({0, 0, speed});
        Step(30);
        ASSERT_FALSE(recorder.contacts.empty()) << startZ;
        const Contact& contact = recorder.contacts.front();
        EXPECT_NEAR(contact.impulse.z, -car.mass * speed, 0.1f * car.mass * speed) << startZ;
        EXPECT_NEAR(contact.relativeVelocity.z, -speed, 1) << startZ;
        World::DestroyNow(&car.object);
    }
}

TEST_F(PhysicsTest, RoadDoesNotStopACarThatLandsOnOneCorner) {
    Make<MeshCollider>("Road", {}).mesh = Plate();
    RigidBody& car = MakeCar({0, 2.5f, -9}, Quaternion::FromEuler(-20, 0, 26));
    car.usesGravity = true;
    car.SetVelocity({0, -15, 48});
    Step(25); // half a second
    EXPECT_GT(car.Position().z, 5);
}

// Tests what contact listeners are told about a ball that falls on the floor from a height of 1 m.
class ContactTest : public PhysicsTest {
public:
    BoxCollider& floor = Make<BoxCollider>("Floor", {0, -0.5f, 0});
    ContactRecorder& floorRecorder = floor.object.Add<ContactRecorder>();
    RigidBody& body = Make<RigidBody>("Ball", {2, 1.5f, 3});
    SphereCollider& ball = body.object.Add<SphereCollider>();
    ContactRecorder& ballRecorder = body.object.Add<ContactRecorder>();

    void SetUp() override {
        floor.size = {20, 1, 20};
        body.mass = 10;
    }
    void WaitUntilBallHasLanded() { Step(60); }
};

TEST_F(ContactTest, ContactsReportPositionNormalAndImpulse) {
    WaitUntilBallHasLanded();
    ASSERT_EQ(ballRecorder.TakeEvents(), Lines{"touches Floor"});

    const Contact& contact = ballRecorder.contacts.front();
    const float speed = std::sqrt(2 * 9.81f * 1); // m/s after falling 1 m
    ExpectNear(contact.Point(), {2, 0, 3}, 0.1f);
    ExpectNear(contact.Normal(), {0, 1, 0}, 0.01f);
    ExpectNear(contact.relativeVelocity, {0, speed, 0}, 0.3f);
    EXPECT_NEAR(contact.impulse.y, body.mass * speed, 5);

    // The floor gets the same contact from its own point of view.
    ExpectNear(floorRecorder.contacts.front().Normal(), {0, -1, 0}, 0.01f);
}

TEST_F(ContactTest, SolidColliderCanBecomeATriggerAndSolidAgain) {
    WaitUntilBallHasLanded();
    ASSERT_EQ(ballRecorder.TakeEvents(), Lines{"touches Floor"});

    ball.isTrigger = true;
    Step();
    EXPECT_EQ(ballRecorder.TakeEvents(), (Lines{"leaves Floor", "enters Floor"}));

    ball.isTrigger = false;
    body.Teleport({2, 5, 3}, {});
    Step(2);
    EXPECT_EQ(ballRecorder.TakeEvents(), Lines{"exits Floor"});
}

TEST_F(ContactTest, IgnoredCollidersPassThroughEachOther) {
    Physics::IgnoreCollision(ball, floor);
    Step(100); // 2 s
    EXPECT_LT(body.Position().y, -5);
    EXPECT_EQ(ballRecorder.TakeEvents(), Lines{});

    // The ball touches the floor again when it isn't ignored any more.
    Physics::IgnoreCollision(ball, floor, false);
    body.Teleport({2, 0.6f, 3}, {});
    Step(20); // until the ball has landed
    ASSERT_FALSE(ballRecorder.events.empty());
    EXPECT_EQ(ballRecorder.events.front(), "touches Floor");
}

TEST_F(ContactTest, ListenerCanDestroyBothObjects) {
    ballRecorder.onTouch = [] {
        World::DestroyNow(World::Find("Floor"));
        World::DestroyNow(World::Find("Ball"));
    };
    WaitUntilBallHasLanded();
    EXPECT_FALSE(World::Find("Ball"));
}

TEST_F(PhysicsTest, ColliderMovesWithTheBodyOfItsParent) {
    RigidBody& body = Make<RigidBody>("Body", {0, 5, 0});
    body.isKinematic = true;
    BoxCollider& arm = Make<BoxCollider>("Arm", {3, 5, 0}, &body.object);
    Step();
    EXPECT_EQ(arm.Body(), &body);

    // Turn the body, so that the arm moves from its right side to behind it. Physics only notices this in the next step.
    const Vector3 behindBody{0, 5, -3};
    body.transform.SetEuler({0, 90, 0});
    EXPECT_EQ(NamesAt(behindBody), Lines{});
    Step();
    EXPECT_EQ(NamesAt(behindBody), Lines{"Arm"});

    // Without its parent, the arm doesn't belong to the body any more.
    const Vector3 aboveBody{0, 9, 0};
    arm.object.SetParent(nullptr);
    arm.transform.SetPosition(aboveBody);
    Step();
    EXPECT_EQ(arm.Body(), nullptr);
    EXPECT_EQ(NamesAt(aboveBody), Lines{"Arm"});

    arm.object.SetActive(false);
    EXPECT_EQ(NamesAt(aboveBody), Lines{});
}

} // namespace engine

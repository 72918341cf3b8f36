#include "engine/physics/BulletFrame.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "tests/support/TestWorld.h"

namespace engine {

namespace {

class Diary : public Component, public ContactListener {
public:
    std::vector<std::string> lines;
    std::vector<Contact> contacts;
    std::function<void()> onTouch;
    void Write(const char* what, const Collider& other) { lines.push_back(what + other.object.name); }
    void ContactEntered(const Contact& contact) override {
        contacts.push_back(contact);
        Write("+", contact.other);
        if (onTouch) onTouch();
    }
    void ContactLeft(const Contact& contact) override { Write("-", contact.other); }
    void TriggerEntered(Collider& other) override {
        Write("in ", other);
        if (onTouch) onTouch();
    }
    void TriggerLeft(Collider& other) override { Write("out ", other); }
    std::vector<std::string> Take() { return std::exchange(lines, {}); }
};
using Lines = std::vector<std::string>;

template <class T> T& Make(const char* name, Vector3 position, SceneObject* parent = nullptr) {
    SceneObject& object = World::CreateObject(name, parent);
    object.transform.SetPosition(position);
    return object.Add<T>();
}

// 20 x 20 m, seen from above.
std::shared_ptr<const MeshData> Plate() {
    auto mesh = std::make_shared<MeshData>();
    for (const Vector3 corner : {Vector3{-10, 0, -10}, {-10, 0, 10}, {10, 0, 10}, {10, 0, -10}}) mesh->vertices.push_back({corner, Vector3::Up()});
    mesh->parts.push_back({"", {0, 1, 2, 0, 2, 3}});
    return mesh;
}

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

void ExpectNear(Vector3 actual, Vector3 expected, float tolerance, const std::string& what = {}) {
    EXPECT_LT(Distance(actual, expected), tolerance) << what << ": " << actual.x << ", " << actual.y << ", " << actual.z;
}

} // namespace

class PhysicsTest : public TestWorld {};

TEST_F(PhysicsTest, TheFrameIsConvertedAtTheBorder) {
    const Quaternion turn = Quaternion::FromEuler(20, 70, 310);
    const Vector3 point{1, 2, 3}, spin{0.3f, -2, 1};
    ExpectNear(FromBullet(quatRotate(ToBullet(turn), ToBullet(point))), turn * point, 1e-5f);
    ExpectNear(FromBullet(AngularVelocityToBullet(spin).cross(ToBullet(point))), Cross(spin, point), 1e-5f);
    // And through a whole step: spins turn a body as the game's own rotations do.
    for (const Vector3 axis : {Vector3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}) {
        RigidBody& body = Make<RigidBody>("Top", {});
        body.usesGravity = false;
        body.angularDrag = 0;
        body.SetAngularVelocity(axis);
        Step(50);
        EXPECT_LT(Angle(body.transform.Rotation(), Quaternion::AngleAxis(radiansToDegrees, axis)), 0.5f);
    }
}

TEST_F(PhysicsTest, ForcesActAsTheirModesSay) {
    using Push = void (*)(RigidBody&);
    const struct {
        const char* name;
        Push push;
        Vector3 velocity, spin; // after one step of 0.02 s; the body weighs 2 kg and is a cube of 1 m
    } cases[] = {
        {"force",
         [](RigidBody& b) {
             b.AddForce({100, 0, 0});
         },
         {1, 0, 0},
         {}},
        {"impulse",
         [](RigidBody& b) {
             b.AddForce({2, 0, 0}, ForceMode::Impulse);
         },
         {1, 0, 0},
         {}},
        {"acceleration",
         [](RigidBody& b) {
             b.AddForce({50, 0, 0}, ForceMode::Acceleration);
         },
         {1, 0, 0},
         {}},
        {"velocity change",
         [](RigidBody& b) {
             b.AddRelativeForce({1, 0, 0}, ForceMode::VelocityChange);
         },
         {1, 0, 0},
         {}},
        {"at a point",
         [](RigidBody& b) {
             b.AddForceAt({0, 0, 2}, {-0.5f, 0, 0}, ForceMode::Impulse);
         },
         {0, 0, 1},
         {0, 3, 0}},
        {"torque",
         [](RigidBody& b) {
             b.AddRelativeTorque({0, 50, 0});
         },
         {},
         {0, 3, 0}},
        {"held axis",
         [](RigidBody& b) {
             b.movableAxes = {0, 1, 1};
             b.AddForce({100, 100, 0});
         },
         {0, 1, 0},
         {}},
        {"explosion",
         [](RigidBody& b) {
             b.AddExplosionForce(200, {-2.5f, 0, 0}, 4);
         },
         {1, 0, 0},
         {}}, // 2 m from its side: half
        {"far explosion",
         [](RigidBody& b) {
             b.AddExplosionForce(1e6f, {-5, 0, 0}, 4);
         },
         {},
         {}},
        {"kinematic",
         [](RigidBody& b) {
             b.isKinematic = true;
             b.AddForce({100, 0, 0});
         },
         {},
         {}},
    };
    for (const auto& one : cases) {
        World::Clear();
        RigidBody& body = Make<RigidBody>("Cube", {});
        body.object.Add<BoxCollider>();
        body.mass = 2;
        body.usesGravity = false;
        body.angularDrag = 0;
        Step();
        one.push(body);
        Step();
        ExpectNear(body.Velocity(), one.velocity, 0.01f, one.name);
        ExpectNear(body.AngularVelocity(), one.spin, 0.01f, one.name);
    }
}

TEST_F(PhysicsTest, BodiesFallRestAndFollowChangesAtRunTime) {
    Make<MeshCollider>("Floor", {}).mesh = Plate();
    BoxCollider& box = Make<BoxCollider>("Box", {0, 2, 0});
    Step(50);
    EXPECT_EQ(box.transform.Position().y, 2); // nobody moves it yet
    RigidBody& body = box.object.Add<RigidBody>();
    EXPECT_EQ(box.Body(), &body);
    Step(200);
    EXPECT_NEAR(box.transform.Position().y, 0.5f, 0.02f);
    EXPECT_TRUE(body.IsSleeping());

    box.size = {1, 3, 1}; // grows into the floor, and is pushed out
    Step(100);
    EXPECT_NEAR(box.transform.Position().y, 1.5f, 0.05f);
    BoxCollider& wall = Make<BoxCollider>("Wall", {30, 0, 0});
    Step();
    wall.size = {1, 20, 1};
    wall.NotifyShapeChanged();
    EXPECT_EQ(Names(Physics::OverlapSphere({30, 9, 0}, 0.1f)), "Wall");
    World::Find("Floor")->SetActive(false); // a sleeper notices that its ground has gone
    Step(50);
    EXPECT_LT(box.transform.Position().y, -3);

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

TEST_F(PhysicsTest, JointsHoldLimbsWithinTheirLimits) {
    const struct {
        const char* name;
        Vector3 torque;  // N·m
        Vector3 reached; // degrees about x, y and z
    } cases[] = {{"bends forwards", {2, 0, 0}, {80, 0, 0}},
                 {"not backwards", {-2, 0, 0}, {-10, 0, 0}},
                 {"to the side", {0, 0, 2}, {0, 0, 30}},
                 {"twists", {0, 0.2f, 0}, {0, 15, 0}}};
    for (const auto& one : cases) {
        World::Clear();
        RigidBody& shoulder = Make<RigidBody>("Shoulder", {3, 2, 1});
        shoulder.isKinematic = true;
        RigidBody& arm = Make<RigidBody>("Arm", {3, 1.8f, 1}, &shoulder.object);
        arm.usesGravity = false;
        CapsuleCollider& bone = arm.object.Add<CapsuleCollider>();
        bone.centre = {0, -0.3f, 0};
        bone.height = 0.6f;
        bone.radius = 0.1f;
        Joint& joint = arm.object.Add<Joint>();
        joint.bend = {-10, 80};
        joint.sway = 30;
        joint.twist = 15;
        const bool sways = one.torque.z != 0;
        if (sways) joint.bend = {-40, 40}; // the sway is widest in the middle of the bend
        for (int i = 0; i < 100; ++i) {
            arm.AddTorque(one.torque);
            Step();
        }
        EXPECT_LT(Angle(arm.transform.Rotation(), Quaternion::FromEuler(one.reached)), 6) << one.name;
        ExpectNear(arm.transform.Position(), {3, 1.8f, 1}, 0.02f, one.name);
        World::DestroyNow(&shoulder); // the arm is free
        Step(5);
        EXPECT_GT(arm.Velocity().Length() + arm.AngularVelocity().Length(), 0) << one.name;
    }
}

TEST_F(PhysicsTest, InterpolatedBodiesMoveSmoothlyBetweenSteps) {
    RigidBody& body = Make<RigidBody>("Body", {});
    body.usesGravity = false;
    body.isInterpolated = true;
    body.SetVelocity({0, 0, 10});
    Step(10);
    float last = body.transform.Position().z;
    for (int i = 0; i < 20; ++i) {
        Step(1, 0.008f);
        EXPECT_NEAR(body.transform.Position().z - last, 0.08f, 0.002f);
        last = body.transform.Position().z;
    }
}

TEST_F(PhysicsTest, CastsFindWhatIsAheadAndNotWhatTheyStartIn) {
    // Along z: the own body around the start, a trigger at 5, a wall's back at 8, its front at 10, a far box.
    const Triggers report = Triggers::Report;
    BoxCollider& own = Make<BoxCollider>("O", {});
    own.object.Add<RigidBody>().usesGravity = false;
    Make<BoxCollider>("T", {0, 0, 5}).isTrigger = true;
    Make<MeshCollider>("B", {0, 0, 8}).mesh = Plate();
    Make<MeshCollider>("F", {0, 0, 10}).mesh = Plate();
    World::Find("B")->transform.SetEuler({90, 0, 0});
    World::Find("F")->transform.SetEuler({270, 0, 0});
    Make<SphereCollider>("S", {0, 0, 20}).object.layer = LayerIndex("Far");
    Make<BoxCollider>("G", {0, -1020, 0}).size = {2000, 2000, 2000}; // a huge ground, 20 m below
    const LayerMask far = LayerMaskOf({"Far"});
    const Vector3 ahead{0, 0, 1};

    const struct {
        const char* name;
        std::optional<CastHit> hit;
        const char* found;
        float distance;
    } cases[] = {
        {"ray", Physics::RayCast({}, ahead), "F", 10},
        {"ray with triggers", Physics::RayCast({}, ahead, 100, allLayers, report), "T", 4.5f},
        {"ray too short", Physics::RayCast({}, ahead, 9.9f), "", 0},
        {"ray by layer", Physics::RayCast({}, ahead, 100, far), "S", 19.5f},
        {"ray from outside", Physics::RayCast({0, 0, -3}, ahead), "O", 2.5f},
        {"ray to a huge ground", Physics::RayCast({}, {0, -1, 0}), "G", 20},
        {"sphere", Physics::SphereCast({}, 0.25f, ahead, 100, far), "S", 19.25f},
        {"box", Physics::BoxCast({}, {0.5f, 0.2f, 1}, {}, ahead, 100, allLayers, report), "T", 3.5f},
        {"box that starts in the trigger", Physics::BoxCast({0, 0, 4}, {0.5f, 0.2f, 1}, {}, ahead, 100, far | 1, report), "B", 3},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(one.hit ? one.hit->collider->object.name : "", one.found) << one.name;
        EXPECT_NEAR(one.hit ? one.hit->distance : 0, one.distance, 0.02f) << one.name;
    }
    ExpectNear(cases[0].hit->normal, {0, 0, -1}, 1e-3f);
    ExpectNear(cases[5].hit->normal, {0, 1, 0}, 1e-3f);
    EXPECT_EQ(Names(Physics::RayCastAll({0, 0, -3}, ahead, 100, allLayers, report)), "OTFS");
    EXPECT_EQ(Names(Physics::BoxCastAll({}, {0.1f, 0.1f, 0.1f}, {}, ahead, 100, far, report)), "S");
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 0, 2}, 2.6f, allLayers, report)), "OT");
    EXPECT_EQ(Names(Physics::OverlapBox({0, 0, 9}, {1, 1, 1.1f})), "BF");
    Collider* two[2];
    EXPECT_EQ(Physics::CopyToBuffer(std::span<Collider*>(two), Physics::OverlapSphere({}, 30, allLayers, report)), 2);

    ExpectNear(own.ClosestPoint({3, 0.2f, 0}), {0.5f, 0.2f, 0}, 0.01f);
    ExpectNear(own.ClosestPoint({0.1f, 0.2f, 0}), {0.1f, 0.2f, 0}, 1e-4f);
    ExpectNear(World::Find("F")->Get<Collider>()->ClosestPoint({2, 3, 4}), {2, 3, 10}, 0.01f);
    own.transform.SetEuler({0, 45, 0});
    Step();
    ExpectNear(own.WorldBounds().extents, {0.707f, 0.5f, 0.707f}, 0.01f);
}

TEST_F(PhysicsTest, TriggersReportWhoeverComesHoweverTheyMove) {
    enum Way { Moved, Teleported, Dynamic };
    for (const Way way : {Moved, Teleported, Dynamic})
        for (const bool moverIsTrigger : {false, true}) {
            World::Clear();
            BoxCollider& gate = Make<BoxCollider>("Gate", {0, 0, 10});
            gate.size = {4, 4, 0.1f};
            gate.isTrigger = !moverIsTrigger;
            Diary& gateDiary = gate.object.Add<Diary>();
            gateDiary.SetEnabled(false);
            RigidBody& mover = Make<RigidBody>("Mover", {});
            mover.isKinematic = way != Dynamic;
            mover.usesGravity = false;
            mover.isContinuous = true;
            Diary& moverDiary = mover.object.Add<Diary>(); // told of the colliders below it as well
            SphereCollider& sphere = Make<SphereCollider>("Ball", {}, &mover.object);
            sphere.radius = 0.2f;
            sphere.isTrigger = moverIsTrigger;
            Step();
            const std::string place = Join("way ", int(way), moverIsTrigger ? ", a trigger moves" : "");
            if (way == Dynamic) mover.SetVelocity({0, 0, 300});
            for (int i = 1; i <= 4; ++i) { // 6 m a step: right through it
                if (way == Moved) mover.MovePosition({0, 0, 6.0f * float(i)});
                if (way == Teleported) mover.Teleport({0, 0, i == 2 ? 10.0f : 6.0f * float(i)}, {});
                Step();
            }
            Step(2);
            EXPECT_EQ(gateDiary.Take(), (Lines{"in Ball", "out Ball"})) << place;
            EXPECT_EQ(moverDiary.Take(), (Lines{"in Gate", "out Gate"})) << place;
        }
}

TEST_F(PhysicsTest, FastBodiesDoNotPassThroughThinWalls) {
    Make<BoxCollider>("Wall", {0, 0, 10}).size = {4, 4, 0.1f};
    for (const auto& [x, turn] : {std::pair(20.0f, 270.0f), std::pair(40.0f, 90.0f)}) { // met from the front, and from behind
        MeshCollider& plate = Make<MeshCollider>("Plate", {x, 0, 10});
        plate.mesh = Plate();
        plate.transform.SetEuler({turn, 0, 0});
    }
    for (const float x : {0.0f, 20.0f, 40.0f}) {
        RigidBody& body = Make<RigidBody>("Bullet", {x, 0, 0});
        body.object.Add<SphereCollider>().radius = 0.2f;
        body.usesGravity = false;
        body.isContinuous = true;
        body.SetVelocity({0, 0, 300});
        Step(20);
        EXPECT_LT(body.Position().z, 10) << x;
    }
}

TEST_F(PhysicsTest, FastBodiesSlideOverTheSeamsOfWalls) {
    for (int i = 0; i < 30; ++i) {
        MeshCollider& wall = Make<MeshCollider>("Wall", {4.0f * float(i), 0, 10});
        wall.mesh = Plate();
        wall.transform.SetEuler({270, 0, 0});
        wall.transform.SetLocalScale({0.2f, 1, 0.2f});
    }
    for (const float aslant : {3.0f, 10.0f, 20.0f}) { // degrees
        const Quaternion heading = Quaternion::FromEuler(0, 90 - aslant, 0);
        RigidBody& body = Make<RigidBody>("Body", {0, 0, 8});
        body.object.Add<BoxCollider>().size = {2, 1, 4};
        body.usesGravity = false;
        body.isContinuous = true;
        body.Teleport({0, 0, 8}, heading);
        body.SetVelocity(heading * Vector3{0, 0, 90});
        Step(40);
        EXPECT_GT(body.Position().x, 50) << aslant;
        EXPECT_LT(body.Position().z, 10) << aslant;
        World::DestroyNow(&body.object);
    }
}

TEST_F(PhysicsTest, FastBodiesTouchWhatGetsOutOfTheirWay) {
    const auto makeCar = [](Vector3 place, float heading) -> RigidBody& {
        RigidBody& car = Make<RigidBody>("Car", place);
        car.object.Add<BoxCollider>().size = {2, 1, 4};
        car.mass = 1500;
        car.usesGravity = false;
        car.isContinuous = true;
        car.Teleport(place, Quaternion::FromEuler(0, heading, 0));
        return car;
    };
    // somebody whom the game moves on between the steps
    RigidBody& walker = Make<RigidBody>("Walker", {0, 0, 10});
    walker.object.Add<SphereCollider>().radius = 0.3f;
    walker.usesGravity = false;
    Diary& diary = walker.object.Add<Diary>();
    RigidBody& behind = makeCar({}, 0);
    behind.SetVelocity({0, 0, 50});
    for (int i = 0; i < 20 && diary.lines.empty(); ++i) {
        walker.transform.SetPosition(walker.transform.Position() + Vector3{0, 0, 0.04f});
        Step();
    }
    EXPECT_EQ(diary.Take(), Lines{"+Car"});

    // a wall, from which it turns its corner
    Make<BoxCollider>("Wall", {100, 0, 10}).size = {40, 4, 0.5f};
    RigidBody& turning = makeCar({100, 0, 6}, 120);
    turning.SetVelocity({0, 0, 25});
    for (int i = 0; i < 15; ++i) {
        turning.SetAngularVelocity({0, -2, 0});
        Step();
    }
    EXPECT_LT(turning.Velocity().z, 5);

    // a road on which it lands askew: it slides on
    Make<MeshCollider>("Road", {200, 0, 0}).mesh = Plate();
    RigidBody& landing = makeCar({200, 2.5f, -9}, 0);
    landing.usesGravity = true;
    landing.Teleport({200, 2.5f, -9}, Quaternion::FromEuler(-20, 0, 26));
    landing.SetVelocity({0, -15, 48});
    Step(25);
    EXPECT_GT(landing.Position().z, 5);
}

TEST_F(PhysicsTest, ContactsTellWhereAndHowHard) {
    Make<BoxCollider>("Floor", {0, -0.5f, 0}).size = {20, 1, 20};
    Diary& floor = World::Find("Floor")->Add<Diary>();
    RigidBody& body = Make<RigidBody>("Ball", {2, 1.5f, 3});
    body.mass = 10;
    SphereCollider& ball = body.object.Add<SphereCollider>();
    Diary& diary = body.object.Add<Diary>();
    Step(60);
    ASSERT_EQ(diary.Take(), Lines{"+Floor"});
    const Contact& contact = diary.contacts.front();
    ExpectNear(contact.Point(), {2, 0, 3}, 0.1f);
    ExpectNear(contact.Normal(), {0, 1, 0}, 0.01f);
    ExpectNear(contact.relativeVelocity, {0, 4.43f, 0}, 0.3f); // the floor comes up to it: after a fall of 1 m
    EXPECT_NEAR(contact.impulse.y, 44, 5);
    ExpectNear(floor.contacts.front().Normal(), {0, -1, 0}, 0.01f);

    ball.isTrigger = true; // solid things turn into triggers while they touch, and back
    Step();
    EXPECT_EQ(diary.Take(), (Lines{"-Floor", "in Floor"}));
    ball.isTrigger = false;
    body.Teleport({2, 5, 3}, {});
    Step(2);
    EXPECT_EQ(diary.Take(), Lines{"out Floor"});
    floor.Take();

    Physics::IgnoreCollision(ball, *World::Find("Floor")->Get<Collider>());
    Step(100);
    EXPECT_LT(body.Position().y, -5);
    EXPECT_EQ(diary.Take(), Lines{});

    // A listener may destroy everything that takes part.
    Physics::IgnoreCollision(ball, *World::Find("Floor")->Get<Collider>(), false);
    body.Teleport({2, 0.6f, 3}, {});
    diary.onTouch = [] {
        World::DestroyNow(World::Find("Floor"));
        World::DestroyNow(World::Find("Ball"));
    };
    Step(20);
    EXPECT_FALSE(World::Find("Ball"));
}

TEST_F(PhysicsTest, CollidersBelongToTheNearestBodyAndMoveWithTheirTransforms) {
    RigidBody& body = Make<RigidBody>("Body", {0, 5, 0});
    body.isKinematic = true;
    BoxCollider& arm = Make<BoxCollider>("Arm", {3, 5, 0}, &body.object);
    Step();
    EXPECT_EQ(arm.Body(), &body);
    body.transform.SetEuler({0, 90, 0}); // to the right: the arm now points back
    EXPECT_EQ(Names(Physics::OverlapSphere({0, 5, -3}, 0.1f)), "") << "transforms are taken over in the next step";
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

#include "engine/app/Window.h"
#include "engine/object/Template.h"
#include "engine/render/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/LodGroup.h"
#include "engine/render/MeshView.h"
#include "engine/render/ParticleEffect.h"
#include "tests/support/TestWorld.h"

namespace engine {
namespace {

// Tests components that can be drawn. These tests don't need a display, because nothing is drawn.
using ViewTest = TestWorld;

// A camera at (10, 0, 0) that looks along the x axis. So +y is above its middle, and -z is to its right.
class CameraTest : public ViewTest {
public:
    static constexpr float width = 1280, height = 720; // pixels
    static constexpr float distance = 10;              // m; of the objects in front of the camera
    const Vector3 ahead{10 + distance, 0, 0}, behind{0, 0, 0};
    const Vector3 middleOfScreen{width / 2, height / 2, distance};
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    float halfViewWidth = 0; // m; half of what the camera sees at this distance
    float pixelsPerMetre = 0;

    void SetUp() override {
        Window::Resize(int(width), int(height));
        camera.transform.SetPosition({10, 0, 0});
        camera.transform.SetEuler({0, 90, 0});
        camera.fieldOfView = 60;
        const float halfViewHeight = distance * std::tan(30 * degreesToRadians);
        halfViewWidth = halfViewHeight * width / height;
        pixelsPerMetre = height / 2 / halfViewHeight;
    }
};

TEST_F(CameraTest, ConvertsBetweenWorldAndScreenPositions) {
    const struct {
        Vector3 world, screen;
    } cases[] = {
        {ahead, middleOfScreen},
        {ahead + Vector3{0, 1, 0}, middleOfScreen + Vector3{0, pixelsPerMetre, 0}},
        {ahead + Vector3{0, 0, -1}, middleOfScreen + Vector3{pixelsPerMetre, 0, 0}},
    };
    for (const auto& [world, screen] : cases) {
        EXPECT_LT(Distance(camera.WorldToScreen(world), screen), 0.1f);
        EXPECT_LT(Distance(camera.ScreenToWorld(screen), world), 0.01f);
    }

    const ViewRay rayAtRightEdge = camera.ScreenToRay({width, height / 2});
    const float expectedAngle = std::atan(halfViewWidth / distance) * radiansToDegrees;
    EXPECT_NEAR(SignedAngle(camera.transform.Forward(), rayAtRightEdge.direction, Vector3::Up()), expectedAngle, 0.1f);
}

TEST_F(CameraTest, OnlySeesWhatIsAhead) {
    EXPECT_TRUE(camera.CanSee(ahead, 1));
    EXPECT_FALSE(camera.CanSee(behind, 1));
    EXPECT_LT(camera.WorldToScreen(behind).z, 0);
}

TEST_F(CameraTest, ShiftMovesThePictureToTheLeft) {
    camera.shift = 0.25f;
    const Vector3 shiftedMiddle = middleOfScreen - Vector3{0.25f * width, 0, 0};
    EXPECT_LT(Distance(camera.WorldToScreen(ahead), shiftedMiddle), 0.1f);
    EXPECT_LT(Distance(camera.ScreenToWorld(shiftedMiddle), ahead), 0.01f);

    // So the camera sees more at its right and less at its left.
    const Vector3 beyondRightEdge = ahead + Vector3{0, 0, -(halfViewWidth + 4)};
    const Vector3 insideLeftEdge = ahead + Vector3{0, 0, halfViewWidth - 2};
    EXPECT_TRUE(camera.CanSee(beyondRightEdge, 1));
    EXPECT_FALSE(camera.CanSee(insideLeftEdge, 1));
}

TEST_F(ViewTest, MeshViewReportsWhenItBecomesVisibleOrInvisible) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    MeshView& view = World::CreateObject("Box").Add<MeshView>();
    view.SetMesh(MeshData::Box({1, 1, 1}));
    view.transform.SetPosition({0, 0, 10});
    std::vector<bool> changes;
    view.visibilityChanged.Add([&](bool isVisible) { changes.push_back(isVisible); });

    Step(2);
    camera.transform.SetEuler({0, 180, 0}); // the camera turns away
    Step(2);

    EXPECT_EQ(changes, (std::vector<bool>{true, false}));
}

// Animates the arm of a person. The clip "swing" turns the arm by 90 degrees in half a second, then back, again and again. The clip "reach"
// moves the arm from x = 1 to x = 3 once, also in half a second.
class AnimatorTest : public ViewTest {
public:
    static constexpr int reachIndex = 1; // index of the clip
    SceneObject& person = World::CreateObject("Person");
    SceneObject& arm = World::CreateObject("Arm", &person);
    Animator* animator = nullptr;

    void SetUp() override {
        World::CreateObject("Camera").Add<Camera>(); // objects are only animated while a camera sees them
        person.transform.SetPosition({0, 0, 10});
        arm.transform.SetLocalPosition({1, 0, 0});
        arm.Add<MeshView>().SetMesh(MeshData::Box({1, 1, 1}));

        const Quaternion turnedRotation = Quaternion::FromEuler(0, 90, 0);
        const AnimationClip::Part swingingArm{.path = "Arm", .rotations = {Quaternion{}, turnedRotation}};
        const AnimationClip::Part reachingArm{.path = "Arm", .positions = {{1, 0, 0}, {3, 0, 0}}};
        const auto clips = std::make_shared<AnimationClips>();
        clips->clips = {
            {.name = "swing", .length = 1, .isLoop = true, .parts = {swingingArm}},
            {.name = "reach", .length = 0.5f, .isLoop = false, .parts = {reachingArm}},
        };
        person.SetActive(false);
        animator = &person.Add<Animator>();
        animator->clips = std::shared_ptr<const AnimationClips>(clips);
        animator->fadeTime = 0.2f;
        person.SetActive(true);
    }
    // Returns how far the arm is turned, in degrees.
    float ArmAngle() const { return Angle(arm.transform.LocalRotation(), {}); }
};

TEST_F(AnimatorTest, RepeatsLoopingClips) {
    Step(12); // 0.24 s
    EXPECT_NEAR(ArmAngle(), 90 * 0.24f / 0.5f, 2);
    Step(38); // the end of the first loop
    EXPECT_NEAR(ArmAngle(), 0, 4);
    Step(25); // half a second
    EXPECT_NEAR(ArmAngle(), 90, 4);
}

TEST_F(AnimatorTest, FadesToAnotherClipAndKeepsItsLastPose) {
    Step(25); // the arm is now turned by 90 degrees
    animator->SetState(reachIndex);
    Step(5); // half of the fade
    EXPECT_NEAR(ArmAngle(), 90 / 2, 2);
    EXPECT_GT(arm.transform.LocalPosition().x, 1);

    Step(40); // 0.8 s, so the clip has ended
    EXPECT_NEAR(ArmAngle(), 0, 0.1f);
    EXPECT_NEAR(arm.transform.LocalPosition().x, 3, 1e-3f);
}

TEST_F(AnimatorTest, UnknownClipIsRefused) {
    animator->SetState(reachIndex);
    constexpr int unknownIndex = 7;
    animator->SetState(unknownIndex);
    EXPECT_EQ(animator->state, reachIndex);
    EXPECT_EQ(complaints.size(), 1u);
}

TEST_F(ViewTest, OwnMaterialOnlyChangesItsOwnMeshView) {
    MeshView& first = World::CreateObject("First").Add<MeshView>();
    MeshView& second = World::CreateObject("Second").Add<MeshView>();
    const std::shared_ptr<Material> sharedMaterial = Material::Make("paint", {1, 0, 0, 1});
    for (MeshView* view : {&first, &second}) {
        view->SetMesh(MeshData::Box({1, 1, 1}));
        view->SetMaterial(sharedMaterial);
    }

    first.OwnMaterial().SetColour("_Color", {0, 0, 1, 1});
    EXPECT_EQ(first.CurrentMaterial()->GetColour("_BaseColor").b, 1);
    EXPECT_EQ(second.CurrentMaterial()->GetColour("_BaseColor").b, 0);

    // A copy of the view has its own material, too.
    MeshView& copy = *World::Copy(first.object).Get<MeshView>();
    first.OwnMaterial().SetColour("_BaseColor", {0, 1, 0, 1});
    EXPECT_EQ(copy.CurrentMaterial()->GetColour("_BaseColor").b, 1);
}

TEST_F(ViewTest, InvalidMaterialFilesLogTheirErrors) {
    EXPECT_EQ(Material::FromAsset("invalid.json", "{"), nullptr);
    const auto material = Material::FromAsset("unknownShader.json", R"({"shader": "velvet", "_Metallic": 1})");
    ASSERT_TRUE(material);
    EXPECT_EQ(material->GetFloat("_Metallic"), 1);
    ASSERT_EQ(complaints.size(), 2u);
    EXPECT_NE(complaints[1].find("velvet"), std::string::npos);
}

// An effect that emits 10 particles per second. None of them disappears by itself during a test.
class ParticleEffectTest : public ViewTest {
public:
    SceneObject& object = World::CreateObject("Effect");
    ParticleEffect& effect = object.Add<ParticleEffect>();
    ParticleSettings& settings = effect.settings;

    void SetUp() override {
        settings.duration = 1;
        settings.lifetime = 10;
        settings.emission.rate = 10;
    }
    void StepHalfASecond() { Step(10, 0.05f); }
};

TEST_F(ParticleEffectTest, BurstsAddParticles) {
    settings.emission.bursts = {{.time = 0.25f, .minimum = 5, .maximum = 3, .cycles = 2, .interval = 0.5f}}; // the limits may be swapped
    StepHalfASecond();
    // The rate gives 5 particles, and the first burst adds 3 to 5. The count can be one more or less.
    EXPECT_GE(effect.ParticleCount(), 5 + 3 - 1);
    EXPECT_LE(effect.ParticleCount(), 5 + 5 + 1);
}

TEST_F(ParticleEffectTest, EmitsNothingWhileItIsSwitchedOffOrPaused) {
    StepHalfASecond();
    const int initialCount = effect.ParticleCount();

    settings.emission.isOn = false;
    StepHalfASecond();
    EXPECT_EQ(effect.ParticleCount(), initialCount);

    settings.emission.isOn = true;
    effect.Pause();
    StepHalfASecond();
    EXPECT_EQ(effect.ParticleCount(), initialCount);

    effect.Play();
    StepHalfASecond();
    EXPECT_GT(effect.ParticleCount(), initialCount);
}

TEST_F(ParticleEffectTest, StoppedEffectEndsWhenItsLastParticleHasDisappeared) {
    effect.stopAction = ParticleEffect::StopAction::Deactivate;
    int stoppedEvents = 0;
    effect.stopped.Add([&] { ++stoppedEvents; });
    StepHalfASecond();

    effect.Stop();
    Step();
    EXPECT_TRUE(effect.IsPlaying());
    EXPECT_FALSE(effect.IsEmitting());

    effect.Clear();
    Step();
    EXPECT_EQ(stoppedEvents, 1);
    EXPECT_FALSE(object.IsActive());
}

TEST_F(ParticleEffectTest, BurstHappensOnceIfTheEffectDoesNotLoop) {
    settings.loops = false;
    settings.duration = 0.2f;
    settings.emission.rate = 0;
    settings.emission.bursts = {{.time = 0, .minimum = 7, .maximum = 7}};

    Step(40, 0.017f); // 0.68 s, more than three times the duration

    EXPECT_EQ(effect.ParticleCount(), 7);
    EXPECT_FALSE(effect.IsEmitting());
}

} // namespace
} // namespace engine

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

TEST_F(ViewTest, CameraConvertsBetweenWorldAndScreenPositions) {
    Window::Resize(1280, 720);
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetPosition({10, 0, 0});
    camera.transform.SetEuler({0, 90, 0}); // looks along the x axis
    const struct {
        Vector3 world, screen;
    } cases[] = {{{20, 0, 0}, {640, 360, 10}}, {{20, 1, 0}, {640, 360 + 62.35f, 10}}, {{20, 0, -1}, {640 + 62.35f, 360, 10}}};
    for (const auto& [world, screen] : cases) {
        EXPECT_LT(Distance(camera.WorldToScreen(world), screen), 0.1f);
        EXPECT_LT(Distance(camera.ScreenToWorld(screen), world), 0.01f);
    }

    const Vector3 ahead{20, 0, 0}, behind{0, 0, 0};
    EXPECT_LT(camera.WorldToScreen(behind).z, 0);
    EXPECT_TRUE(camera.CanSee(ahead, 1));
    EXPECT_FALSE(camera.CanSee(behind, 1));
    const ViewRay ray = camera.ScreenToRay({1280, 360});
    EXPECT_NEAR(SignedAngle(Vector3::Right(), ray.direction, Vector3::Up()), 45.75f, 0.1f);

    // The shift moves everything to the left by 320 pixels. So the camera sees more at its right and less at its left.
    camera.shift = 0.25f;
    EXPECT_LT(Distance(camera.WorldToScreen(ahead), {320, 360, 10}), 0.1f);
    EXPECT_LT(Distance(camera.ScreenToWorld({320, 360, 10}), ahead), 0.01f);
    const Vector3 right{20, 0, -14}, left{20, 0, 8};
    EXPECT_TRUE(camera.CanSee(right, 1));
    EXPECT_FALSE(camera.CanSee(left, 1));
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

TEST_F(ViewTest, AnimatorPlaysClipsAndFadesBetweenThem) {
    World::CreateObject("Camera").Add<Camera>();
    SceneObject& person = World::CreateObject("Person");
    person.transform.SetPosition({0, 0, 10});
    SceneObject& arm = World::CreateObject("Arm", &person);
    arm.transform.SetLocalPosition({1, 0, 0});
    arm.Add<MeshView>().SetMesh(MeshData::Box({1, 1, 1}));

    // "swing" turns the arm by 90 degrees and back, again and again. "reach" moves it by 2 m once.
    const Quaternion turnedRotation = Quaternion::FromEuler(0, 90, 0);
    const AnimationClip swing{"swing", 1, true, {{"Arm", {Quaternion{}, turnedRotation}, {}}}};
    const AnimationClip reach{"reach", 0.5f, false, {{"Arm", {}, {{1, 0, 0}, {3, 0, 0}}}}};
    constexpr int reachIndex = 1;
    const auto clips = std::make_shared<AnimationClips>();
    clips->clips = {swing, reach};
    person.SetActive(false);
    Animator& animator = person.Add<Animator>();
    animator.clips = std::shared_ptr<const AnimationClips>(clips);
    animator.fadeTime = 0.2f;
    person.SetActive(true);
    const auto armAngle = [&] { return Angle(arm.transform.LocalRotation(), {}); };

    Step(12); // 0.24 s
    EXPECT_NEAR(armAngle(), 90 * 0.48f, 2);
    Step(38); // the end of the first loop
    EXPECT_NEAR(armAngle(), 0, 4);

    Step(25); // the arm is now turned by 90 degrees
    animator.SetState(reachIndex);
    Step(5); // half of the fade
    EXPECT_NEAR(armAngle(), 45, 2);
    EXPECT_GT(arm.transform.LocalPosition().x, 1);
    Step(40); // the clip has ended, and the arm keeps its last pose
    EXPECT_NEAR(armAngle(), 0, 0.1f);
    EXPECT_NEAR(arm.transform.LocalPosition().x, 3, 1e-3f);

    animator.SetState(7); // there is no such clip
    EXPECT_EQ(animator.state, reachIndex);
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

TEST_F(ViewTest, ParticleEffectCanBeChangedPausedAndStoppedWhileItPlays) {
    SceneObject& object = World::CreateObject("Effect");
    ParticleEffect& effect = object.Add<ParticleEffect>();
    ParticleSettings& settings = effect.settings;
    settings.duration = 1;
    settings.lifetime = 10;
    settings.emission.rate = 10;
    settings.emission.bursts = {{.time = 0.25f, .minimum = 5, .maximum = 3, .cycles = 2, .interval = 0.5f}}; // the limits may be swapped

    // In half a second, the rate gives 5 particles, and the first burst adds 3 to 5. The count can be one more or less.
    Step(10, 0.05f);
    EXPECT_GE(effect.ParticleCount(), 5 + 3 - 1);
    EXPECT_LE(effect.ParticleCount(), 5 + 5 + 1);

    settings.emission.bursts.clear();
    settings.emission.isOn = false;
    const int previousCount = effect.ParticleCount();
    Step(10, 0.05f);
    EXPECT_EQ(effect.ParticleCount(), previousCount);

    effect.Pause();
    settings.emission.isOn = true;
    Step(10, 0.05f);
    EXPECT_EQ(effect.ParticleCount(), previousCount);
    effect.Play();
    Step(10, 0.05f);
    EXPECT_GT(effect.ParticleCount(), previousCount);

    effect.stopAction = ParticleEffect::StopAction::Deactivate;
    int stoppedEvents = 0;
    effect.stopped.Add([&] { ++stoppedEvents; });
    effect.Stop();
    Step();
    EXPECT_TRUE(effect.IsPlaying()); // the effect still plays until its last particle has disappeared
    EXPECT_FALSE(effect.IsEmitting());
    effect.Clear();
    Step();
    EXPECT_EQ(stoppedEvents, 1);
    EXPECT_FALSE(object.IsActive());
}

TEST_F(ViewTest, BurstHappensOnceIfTheEffectDoesNotLoop) {
    ParticleEffect& effect = World::CreateObject("Explosion").Add<ParticleEffect>();
    effect.settings.loops = false;
    effect.settings.duration = 0.2f;
    effect.settings.lifetime = 10;
    effect.settings.emission.rate = 0;
    effect.settings.emission.bursts = {{.time = 0, .minimum = 7, .maximum = 7}};

    Step(40, 0.017f);

    EXPECT_EQ(effect.ParticleCount(), 7);
    EXPECT_FALSE(effect.IsEmitting());
}

} // namespace
} // namespace engine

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

// What the components of the picture do without a renderer.
using ViewTest = TestWorld;

TEST_F(ViewTest, CamerasConvertBetweenWorldAndScreen) {
    Window::Resize(1280, 720);
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetPosition({10, 0, 0});
    camera.transform.SetEuler({0, 90, 0}); // looks to +x
    const struct {
        Vector3 world, screen;
    } cases[] = {{{20, 0, 0}, {640, 360, 10}}, {{20, 1, 0}, {640, 360 + 62.35f, 10}}, {{20, 0, -1}, {640 + 62.35f, 360, 10}}};
    for (const auto& test : cases) {
        EXPECT_LT(Distance(camera.WorldToScreen(test.world), test.screen), 0.1f);
        EXPECT_LT(Distance(camera.ScreenToWorld(test.screen), test.world), 0.01f);
    }
    EXPECT_LT(camera.WorldToScreen({0, 0, 0}).z, 0);
    EXPECT_TRUE(camera.CanSee({20, 0, 0}, 1));
    EXPECT_FALSE(camera.CanSee({0, 0, 0}, 1));
    const ViewRay ray = camera.ScreenToRay({1280, 360});
    EXPECT_NEAR(SignedAngle(Vector3::Right(), ray.direction, Vector3::Up()), 45.75f, 0.1f);

    camera.shift = 0.25f; // of the width: 320 pixels
    EXPECT_LT(Distance(camera.WorldToScreen({20, 0, 0}), {320, 360, 10}), 0.1f);
    EXPECT_LT(Distance(camera.ScreenToWorld({320, 360, 10}), {20, 0, 0}), 0.01f);
    EXPECT_TRUE(camera.CanSee({20, 0, -14}, 1)); // at the right, where there is more to be seen now
    EXPECT_FALSE(camera.CanSee({20, 0, 8}, 1));
}

TEST_F(ViewTest, MeshViewsTellWhenTheyComeIntoSight) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    MeshView& view = World::CreateObject("Box").Add<MeshView>();
    view.SetMesh(MeshData::Box({1, 1, 1}));
    view.transform.SetPosition({0, 0, 10});
    std::vector<bool> seen;
    view.visibilityChanged.Add([&](bool visible) { seen.push_back(visible); });
    Step(2);
    camera.transform.SetEuler({0, 180, 0});
    Step(2);
    EXPECT_EQ(seen, (std::vector<bool>{true, false}));
}

TEST_F(ViewTest, AnAnimatorMovesLimbsByItsClipsAndFadesBetweenThem) {
    World::CreateObject("Camera").Add<Camera>();
    SceneObject& person = World::CreateObject("Person");
    person.transform.SetPosition({0, 0, 10});
    SceneObject& arm = World::CreateObject("Arm", &person);
    arm.transform.SetLocalPosition({1, 0, 0});
    arm.Add<MeshView>().SetMesh(MeshData::Box({1, 1, 1}));
    const Quaternion turned = Quaternion::FromEuler(0, 90, 0);
    auto clips = std::make_shared<AnimationClips>();
    clips->clips = {{"swing", 1, true, {{"Arm", {Quaternion{}, turned}, {}}}}, {"reach", 0.5f, false, {{"Arm", {}, {{1, 0, 0}, {3, 0, 0}}}}}};
    person.SetActive(false);
    Animator& animator = person.Add<Animator>();
    animator.clips = std::shared_ptr<const AnimationClips>(clips);
    animator.fadeTime = 0.2f;
    person.SetActive(true);
    const auto turn = [&] { return Angle(arm.transform.LocalRotation(), {}); };
    Step(12); // 0.24 s
    EXPECT_NEAR(turn(), 90 * 0.48f, 2);
    Step(38); // once round
    EXPECT_NEAR(turn(), 0, 4);
    Step(25);
    animator.SetState(1);
    Step(5); // half of the fade: half way back from the swing
    EXPECT_NEAR(turn(), 45, 2);
    EXPECT_GT(arm.transform.LocalPosition().x, 1);
    Step(40);
    EXPECT_NEAR(turn(), 0, 0.1f);
    EXPECT_NEAR(arm.transform.LocalPosition().x, 3, 1e-3f); // it stays at its end
    animator.SetState(7);
    EXPECT_EQ(animator.state, 1);
    EXPECT_EQ(complaints.size(), 1u);
}

TEST_F(ViewTest, OwnMaterialsShowOnOneViewOnly) {
    MeshView& first = World::CreateObject("First").Add<MeshView>();
    MeshView& second = World::CreateObject("Second").Add<MeshView>();
    const std::shared_ptr<Material> shared = Material::Make("paint", {1, 0, 0, 1});
    for (MeshView* view : {&first, &second}) {
        view->SetMesh(MeshData::Box({1, 1, 1}));
        view->SetMaterial(shared);
    }
    first.OwnMaterial().SetColour("_Color", {0, 0, 1, 1});
    EXPECT_EQ(first.CurrentMaterial()->GetColour("_BaseColor").b, 1);
    EXPECT_EQ(second.CurrentMaterial()->GetColour("_BaseColor").b, 0);
    MeshView& copy = *World::Copy(first.object).Get<MeshView>();
    first.OwnMaterial().SetColour("_BaseColor", {0, 1, 0, 1});
    EXPECT_EQ(copy.CurrentMaterial()->GetColour("_BaseColor").b, 1);
}

TEST_F(ViewTest, BrokenMaterialsNameTheirFault) {
    EXPECT_EQ(Material::FromAsset("broken.json", "{"), nullptr);
    const auto material = Material::FromAsset("odd.json", R"({"shader": "velvet", "_Metallic": 1})");
    ASSERT_TRUE(material);
    EXPECT_EQ(material->GetFloat("_Metallic"), 1);
    ASSERT_EQ(complaints.size(), 2u);
    EXPECT_NE(complaints[1].find("velvet"), std::string::npos);
}

TEST_F(ViewTest, ParticlesFollowTheirSettingsWhileTheyPlay) {
    SceneObject& object = World::CreateObject("Puff");
    ParticleEffect& effect = object.Add<ParticleEffect>();
    ParticleSettings& settings = effect.settings;
    settings.duration = 1;
    settings.lifetime = 10;
    settings.emission.rate = 10;
    settings.emission.bursts = {{0.25f, 5, 3, 2, 0.5f}}; // at 0.25 and 0.75 s, between 3 and 5
    Step(10, 0.05f);
    EXPECT_GE(effect.ParticleCount(), 5 + 3 - 1);
    EXPECT_LE(effect.ParticleCount(), 5 + 5 + 1);
    settings.emission.bursts.clear();
    settings.emission.isOn = false;
    const int before = effect.ParticleCount();
    Step(10, 0.05f);
    EXPECT_EQ(effect.ParticleCount(), before);

    effect.Pause();
    settings.emission.isOn = true;
    Step(10, 0.05f);
    EXPECT_EQ(effect.ParticleCount(), before);
    effect.Play();
    Step(10, 0.05f);
    EXPECT_GT(effect.ParticleCount(), before);

    effect.stopAction = ParticleEffect::StopAction::Deactivate;
    int stops = 0;
    effect.stopped.Add([&] { ++stops; });
    effect.Stop();
    Step();
    EXPECT_TRUE(effect.IsPlaying());
    EXPECT_FALSE(effect.IsEmitting());
    effect.Clear();
    Step();
    EXPECT_EQ(stops, 1);
    EXPECT_FALSE(object.IsActive());
}

TEST_F(ViewTest, OneShotBurstsComeOnce) {
    ParticleEffect& effect = World::CreateObject("Bang").Add<ParticleEffect>();
    effect.settings.loops = false;
    effect.settings.duration = 0.2f;
    effect.settings.lifetime = 10;
    effect.settings.emission.rate = 0;
    effect.settings.emission.bursts = {{0, 7, 7}};
    Step(40, 0.017f);
    EXPECT_EQ(effect.ParticleCount(), 7);
    EXPECT_FALSE(effect.IsEmitting());
}

} // namespace
} // namespace engine

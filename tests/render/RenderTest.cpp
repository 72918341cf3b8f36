#include "engine/app/Window.h"
#include "engine/render/Beam.h"
#include "engine/render/ColourLayer.h"
#include "engine/render/LodGroup.h"
#include "engine/render/MaterialTweens.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shaders.h"
#include "engine/render/SpotLight.h"
#include "engine/render/Trail.h"
#include "tests/render/Town.h"
#include "tests/support/TestWorld.h"

#include <cstdlib>

namespace engine {
namespace {

constexpr uint32_t white = 0xFFFFFFFF, red = 0xFF0000FF, green = 0xFF00FF00, blue = 0xFFFF0000;

// Needs a display; left out where there is none.
class RenderTest : public TestWorld {
public:
    void SetUp() override {
        if (!std::getenv("DISPLAY")) GTEST_SKIP() << "there is no display";
        ASSERT_TRUE(Window::Open("Test", 640, 360));
        ASSERT_TRUE(Renderer::Start());
        Step(); // takes away what canvases of earlier tests left
    }
    void TearDown() override {
        World::Clear();
        Renderer::Stop();
        Window::Close();
        for (const std::string& complaint : complaints) ADD_FAILURE() << complaint;
    }
    static uint32_t PixelAt(const Texture& picture, int x, int y) { // y up
        return picture.Image().rgba[size_t(picture.Height() - 1 - y) * size_t(picture.Width()) + size_t(x)];
    }
    static void AddQuad(UiGeometry& picture, Rect place, uint32_t colour, UiGeometry::Mask mask = UiGeometry::Mask::None) {
        const uint32_t first = uint32_t(picture.vertices.size()), index = uint32_t(picture.indices.size());
        for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}})
            picture.vertices.push_back({{place.x + corner.x * place.width, place.y + corner.y * place.height}, {corner.x, 1 - corner.y}, colour});
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) picture.indices.push_back(first + corner);
        picture.batches.push_back({nullptr, mask, index, 6});
    }
};

TEST_F(RenderTest, UserInterfaceLiesOverTheSceneWithMasksAndTextures) {
    using enum UiGeometry::Mask;
    UiGeometry lower, upper;
    AddQuad(lower, {0, 0, 100, 100}, red);
    AddQuad(lower, {0, 200, 100, 100}, white, Draw);
    AddQuad(lower, {50, 200, 100, 100}, white, Draw); // a mask inside it
    AddQuad(lower, {0, 200, 200, 50}, green, Inside);
    AddQuad(lower, {50, 200, 100, 100}, white, Clear);
    AddQuad(lower, {0, 250, 200, 50}, blue, Outside);
    AddQuad(lower, {0, 200, 100, 100}, white, Clear);
    AddQuad(upper, {50, 0, 20, 20}, white);
    upper.batches[0].texture = Texture::FromPixels({1, 2, {green, blue}}, false); // green above
    Renderer::SetUiGeometry(1, upper);
    Renderer::SetUiGeometry(0, lower);
    Step();
    const std::shared_ptr<Texture> screen = Renderer::ReadScreen();
    const uint32_t empty = PixelAt(*screen, 600, 300);
    const struct {
        int x, y;
        uint32_t colour;
        const char* what;
    } cases[] = {{20, 50, red, "plain"},
                 {60, 18, green, "upper part of the texture on the higher layer"},
                 {60, 2, blue, "its lower part"},
                 {25, 225, empty, "inside the outer mask only"},
                 {75, 225, green, "inside both"},
                 {125, 225, empty, "inside the inner mask only"},
                 {75, 275, empty, "inside, but drawn outside"},
                 {150, 275, blue, "outside"}};
    for (const auto& test : cases) EXPECT_EQ(PixelAt(*screen, test.x, test.y), test.colour) << test.what;
}

int Brightness(uint32_t pixel) { return int(pixel & 0xFF) + int(pixel >> 8 & 0xFF) + int(pixel >> 16 & 0xFF); }

// A board that floats over the ground, under a sun that stands to the left.
TEST_F(RenderTest, ThingsStandWhereTheyShouldAndThrowShadows) {
    SceneObject& sun = World::CreateObject("Sun");
    sun.transform.SetEuler({45, 90, 0}); // shines to +x, down
    sun.Add<SunLight>();
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetPosition({0, 20, 0});
    camera.transform.SetEuler({90, 0, 0}); // looks down; +x is right, +z is up
    camera.bloom = camera.vignette = camera.vividness = 0;
    Town::Block(nullptr, "Ground", {0, -0.5f, 0}, {60, 1, 60}, Town::Paint("#888888"));
    MeshView& board = Town::Block(nullptr, "Board", {0, 4, 4}, {2, 0.1f, 2}, Town::Paint("#FF0000", "unlit"));
    const auto at = [&](Vector3 place) {
        const Vector3 pixel = camera.WorldToScreen(place);
        return PixelAt(*Renderer::ReadScreen(), int(pixel.x), int(pixel.y));
    };
    Step(2);
    EXPECT_EQ(at({0, 4.05f, 4}) & 0xFFFF, 0xFFu) << "the board is red";
    const int lit = Brightness(at({-4, 0, 4}));
    EXPECT_LT(Brightness(at({4, 0, 4})), lit * 0.8f) << "its shadow falls to the right";
    EXPECT_NEAR(Brightness(at({4, 0, -4})), lit, 6);

    board.transform.SetPosition({0, 4, -4}); // scenery that moves after all
    Step();
    EXPECT_NEAR(Brightness(at({4, 0, 4})), lit, 6);
    EXPECT_EQ(at({0, 4.05f, -4}) & 0xFFFF, 0xFFu);
    World::DestroyNow(&board.object);
    Step();
    EXPECT_NEAR(Brightness(at({0, 0, -4})), lit, 6);
}

TEST_F(RenderTest, PicturesOfACameraAreSeeThroughWhereNothingStands) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.background = Colour::Clear();
    Town::Block(nullptr, "Box", {0, 0, 6}, {2, 2, 2}, Town::Paint("#00FF00", "unlit"), false);
    const std::shared_ptr<Texture> picture = camera.Capture(200, 100);
    EXPECT_EQ(PixelAt(*picture, 100, 50) >> 24, 0xFFu);
    EXPECT_EQ(PixelAt(*picture, 5, 5) >> 24, 0u);
    EXPECT_EQ(camera.target, nullptr);
}

TEST_F(RenderTest, CamerasOverTheUserInterfaceAndLevelsOfDetail) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.overUiLayer = 0;
    SceneObject& object = World::CreateObject("Box");
    object.transform.SetPosition({0, 0, 6});
    MeshView& fine = Town::Block(&object, "Fine", {}, {2, 2, 2}, Town::Paint("#FF0000", "unlit"), false);
    MeshView& coarse = Town::Block(&object, "Coarse", {}, {2, 2, 2}, Town::Paint("#0000FF", "unlit"), false);
    object.Add<LodGroup>().SetLevels({{0.4f, {&fine}}, {0.2f, {&fine}}, {0.05f, {&coarse}}});
    UiGeometry below, above;
    AddQuad(below, {0, 0, 640, 360}, white);
    AddQuad(above, {0, 0, 320, 360}, green);
    Renderer::SetUiGeometry(0, below);
    Renderer::SetUiGeometry(1, above);
    const struct {
        float distance;
        uint32_t colour;
    } cases[] = {{3, red}, {6, red}, {20, blue}, {60, white}}; // the last is too small to be shown
    for (const auto& test : cases) {
        object.transform.SetPosition({0, 0, test.distance});
        Step(2);
        const std::shared_ptr<Texture> screen = Renderer::ReadScreen();
        EXPECT_EQ(PixelAt(*screen, 325, 180), test.colour) << test.distance << " m";
        EXPECT_EQ(PixelAt(*screen, 315, 180), green);
    }
}

TEST_F(RenderTest, MaterialsShowTheirColoursPicturesAndGlow) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.bloom = camera.vignette = camera.vividness = 0;
    camera.background = Colour{0, 0, 0, 1};
    const std::shared_ptr<Material> material = Material::Make("unlit", {1, 0, 0, 1});
    Town::Block(nullptr, "Board", {0, 0, 3}, {2, 2, 0.1f}, material, false);
    const auto onePixel = [](uint32_t colour) { return Texture::FromPixels({1, 1, {colour}}, false); };
    const auto seen = [&] {
        Step();
        return PixelAt(*Renderer::ReadScreen(), 320, 180) & 0xFFFFFF;
    };
    EXPECT_EQ(seen(), 0x0000FFu);
    material->SetColour("_Color", {1, 1, 1, 1});
    material->SetTexture("_BaseMap", onePixel(0xFF404080));
    EXPECT_EQ(seen(), 0x404080u);
    material->SetTexture("_DetailAlbedoMap", onePixel(0xFFFF8080)); // twice as much blue, the others as they are
    EXPECT_EQ(seen(), 0x404080u) << "not before its keyword is on";
    material->SetKeyword("_DETAIL_MULX2", true);
    EXPECT_NEAR(float(seen() >> 16), 0x80, 2);
    material->SetTexture("_EmissionMap", onePixel(0xFF00FF00));
    material->SetKeyword("_EMISSION", true);
    material->SetColour("_EmissionColor", {0, 0, 0, 1});
    TweenMaterial(*material, "_EmissionColor", {1, 1, 1, 1}, 0.1f);
    Step(10);
    EXPECT_EQ(seen() >> 8 & 0xFF, 0xFFu);

    // All together have to compile too; at the end of their fading nothing of these is left.
    material->SetTexture("_EmissionMap", nullptr);
    material->SetKeyword("_EMISSION", false);
    TweenMaterial(*material, "_Value", 1, 0.1f);
    Step(10);
    for (const ShaderKind& kind : shaderKinds) {
        material->SetShader(std::string(kind.name));
        const uint32_t colour = seen();
        const bool fades = kind.defines.find("GHOST") != std::string::npos || kind.defines.find("DISSOLVES") != std::string::npos;
        EXPECT_EQ(colour == 0, fades) << kind.name << ": " << std::hex << colour;
    }
}

TEST_F(RenderTest, HousesHaveTheirOwnPaintAndShineFromInsideAfterDark) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.bloom = camera.vignette = camera.vividness = 0;
    EnvironmentSettings& sky = World::CreateObject("Sky").Add<Environment>().settings;
    sky.skyAmbient = sky.groundAmbient = {0.5f, 0.5f, 0.5f, 1};
    sky.reflectionIntensity = sky.ambientIntensity = 1;
    sky.hasFog = false;
    const std::shared_ptr<Material> material = Material::Make("facade", {1, 0, 0, 1});
    Town::Block(nullptr, "House", {0, 0, 3}, {2, 2, 0.1f}, material, false);
    const auto seen = [&](uint32_t picture, float windowLight) {
        material->SetTexture("_BaseMap", Texture::FromPixels({1, 1, {picture}}, false));
        sky.windowLight = windowLight;
        Step();
        return PixelAt(*Renderer::ReadScreen(), 320, 180) & 0xFFFFFF;
    };
    EXPECT_EQ(seen(0x00FFFFFF, 1) >> 8, 0u) << "painted: red only";
    EXPECT_EQ(seen(0x5500FF00, 1) & 0xFF00FF, 0u) << "its own green";
    EXPECT_EQ(seen(0x5500FF00, 0), seen(0x5500FF00, 1)) << "nothing shines there";
    EXPECT_GT(Brightness(seen(0xFFFFFFFF, 1)), Brightness(seen(0xFFFFFFFF, 0)) + 60);
}

TEST_F(RenderTest, LampsLightWhatStoodUnderThemAndWhatTheyPointAt) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.bloom = camera.vignette = camera.vividness = 0;
    EnvironmentSettings& night = World::CreateObject("Sky").Add<Environment>().settings;
    night.skyAmbient = night.groundAmbient = {0, 0, 0, 1};
    night.hasFog = false;
    const std::shared_ptr<MeshData> wall = MeshData::Box({2, 2, 0.1f});
    for (MeshData::Vertex& corner : wall->vertices) corner.colour = 0x00FFFFFF; // all of the lamps' light
    MeshView& view = Town::Block(nullptr, "Wall", {0, 0, 5}, {2, 2, 0.1f}, Town::Paint("#FFFFFF"), false);
    const auto seen = [&] {
        Step();
        return Brightness(PixelAt(*Renderer::ReadScreen(), 320, 180));
    };
    SceneObject& car = World::CreateObject("Car");
    car.Add<SpotLight>();
    EXPECT_LT(seen(), 10) << "by day nobody has lamps";
    night.lampLight = {0.5f, 0.5f, 0.5f, 1};
    Step(); // from now on
    const int inBeam = seen();
    car.transform.SetEuler({0, 90, 0});
    const int dark = seen();
    view.SetMesh(wall);
    const int underLamp = seen();
    EXPECT_GT(inBeam, 200);
    EXPECT_LT(dark, 10);
    EXPECT_NEAR(underLamp, 3 * 128, 12);

    // Paint with lights of its own has to compile at night, too. TearDown reports errors of the shader compiler.
    const std::shared_ptr<Material> paint = Material::Make("paint");
    paint->SetTexture("_EmissionMap", Texture::FromPixels({1, 1, {white}}, false));
    paint->SetKeyword("_EMISSION", true);
    view.SetAllMaterials(paint);
    EXPECT_GT(seen(), 0);
}

TEST_F(RenderTest, PaintMirrorsTheSceneryOnceDrawn) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.bloom = camera.vignette = camera.vividness = 0;
    Environment& environment = World::CreateObject("Sky").Add<Environment>();
    const std::shared_ptr<Material> chrome = Material::Make("paint", {0, 0, 0, 1});
    chrome->SetFloat("_Smoothness", 1);
    chrome->SetFloat("_Metallic", 1);
    MeshView& mirror = Town::Block(nullptr, "Mirror", {0, 0, 4}, {2, 2, 0.1f}, chrome, false);
    mirror.transform.SetEuler({0, -45, 0}); // shows what is at the right
    Town::Block(nullptr, "Wall", {-8, 0, 0}, {1, 20, 20}, Town::Paint("#FF0000", "unlit"));
    Town::Block(nullptr, "Wall", {8, 0, 0}, {1, 20, 20}, Town::Paint("#00FF00", "unlit"));
    const auto seen = [&] {
        Step(3);
        return PixelAt(*Renderer::ReadScreen(), 320, 180);
    };
    const uint32_t right = seen();
    mirror.transform.SetEuler({0, 45, 0});
    const uint32_t left = seen();
    EXPECT_GT(int(right >> 8 & 0xFF), int(right & 0xFF) + 60) << std::hex << right;
    EXPECT_GT(int(left & 0xFF), int(left >> 8 & 0xFF) + 60) << std::hex << left;
    environment.settings.reflectionIntensity = 0;
    EXPECT_LT(Brightness(seen()), 60);
    environment.settings.reflectionIntensity = 1;
    chrome->SetKeyword("_GLOSSYREFLECTIONS_OFF", true);
    EXPECT_LT(Brightness(seen()), 60);
}

TEST_F(RenderTest, BeamsTrailsAndAColourLook) {
    SceneObject& eye = World::CreateObject("Camera");
    Camera& camera = eye.Add<Camera>();
    camera.bloom = camera.vignette = 0;
    camera.background = Colour::Black();
    Beam& beam = World::CreateObject("Beam").Add<Beam>(); // from the left to the middle
    beam.points = {{-10, 0, 0}, {0, 0, 0}};
    beam.width = beam.endWidth = 1;
    beam.colour = beam.endColour = {1, 0, 0, 1};
    beam.transform.SetPosition({0, 0, 10});
    Trail& trail = World::CreateObject("Trail").Add<Trail>(); // upwards, to the right of it
    trail.width = 1;
    trail.colourOverTime = {{0, 1, 0, 1}};
    for (int i = 0; i < 8; ++i) {
        trail.transform.SetPosition({4, float(i) - 4, 10});
        Step();
    }
    const auto channels = [](uint32_t pixel) { return std::array<int, 3>{int(pixel & 0xFF), int(pixel >> 8 & 0xFF), int(pixel >> 16 & 0xFF)}; };
    constexpr int perMetre = 31; // pixels, at 10 m
    const int beamX = 320 - 3 * perMetre, trailX = 320 + 4 * perMetre;
    auto screen = Renderer::ReadScreen();
    EXPECT_GT(channels(PixelAt(*screen, beamX, 180))[0], 150);
    EXPECT_LT(channels(PixelAt(*screen, beamX, 180 + perMetre))[0], 20);
    EXPECT_GT(channels(PixelAt(*screen, trailX, 180 - 2 * perMetre))[1], 150);
    EXPECT_LT(channels(PixelAt(*screen, trailX, 180 + 4 * perMetre))[1], 20) << "it is there before the object";

    ColourLayer& layer = World::CreateObject("Look").Add<ColourLayer>();
    layer.look = ColourLook{{0, 0, 1, 1}, {0, 0, 1, 1}, 0, 1};
    const struct {
        float weight;
        int red, blue;
    } looks[] = {{0, 255, 0}, {0.5f, 128, 128}, {1, 0, 255}};
    for (const auto& look : looks) {
        layer.weight = look.weight;
        Step();
        screen = Renderer::ReadScreen();
        EXPECT_NEAR(channels(PixelAt(*screen, beamX, 180))[0], look.red, 30) << look.weight;
        EXPECT_NEAR(channels(PixelAt(*screen, beamX, 180))[2], look.blue, 30) << look.weight;
    }
}

TEST_F(RenderTest, StartsAgainWithTheSameWorld) {
    const Town town(4);
    Step(2);
    const std::string before = Renderer::ReadScreen()->ToPng();
    Renderer::Stop();
    Step();
    ASSERT_TRUE(Renderer::Start());
    Step(2);
    EXPECT_TRUE(Renderer::ReadScreen()->ToPng() == before);
}

} // namespace
} // namespace engine

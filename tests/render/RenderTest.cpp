#include "engine/app/Window.h"
#include "engine/object/Template.h"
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

constexpr uint32_t white = 0xFFFFFFFF, red = 0xFF0000FF, green = 0xFF00FF00, blue = 0xFFFF0000; // red is in the lowest byte

struct Channels {
    int red = 0, green = 0, blue = 0; // 0 to 255
    int Sum() const { return red + green + blue; }
    bool operator==(const Channels&) const = default;
};
Channels ChannelsOf(uint32_t pixel) { return {int(pixel & 0xFF), int(pixel >> 8 & 0xFF), int(pixel >> 16 & 0xFF)}; }

// Draws into a window and checks the pixels. These tests are skipped if there is no display.
class RenderTest : public TestWorld {
public:
    static constexpr int width = 640, height = 360; // pixels

    void SetUp() override {
        if (!std::getenv("DISPLAY")) GTEST_SKIP() << "there is no display";
        ASSERT_TRUE(Window::Open("Test", width, height));
        ASSERT_TRUE(Renderer::Start());
        Step(); // removes the user interface of earlier tests
    }
    void TearDown() override {
        World::Clear();
        Renderer::Stop();
        Window::Close();
        for (const std::string& complaint : complaints) ADD_FAILURE() << complaint;
    }

    // Creates a camera without post effects, so that colours appear unchanged.
    static Camera& CreateCamera() {
        Camera& camera = World::CreateObject("Camera").Add<Camera>();
        camera.bloom = 0;
        camera.vignette = 0;
        camera.vividness = 0;
        return camera;
    }

    // The position is counted from the lower left corner.
    static uint32_t PixelAt(const Texture& image, int x, int y) {
        const int row = image.Height() - 1 - y;
        return image.Image().rgba[size_t(row) * size_t(image.Width()) + size_t(x)];
    }
    // Draws a frame and returns the pixel in the middle of the window.
    uint32_t DrawCentrePixel() {
        Step();
        return PixelAt(*Renderer::ReadScreen(), width / 2, height / 2);
    }

    // Adds a rectangle as a batch of its own.
    static void AddRectangle(UiGeometry& geometry, Rect rect, uint32_t colour, UiGeometry::Mask mask = UiGeometry::Mask::None) {
        const uint32_t firstVertex = uint32_t(geometry.vertices.size());
        const uint32_t firstIndex = uint32_t(geometry.indices.size());
        for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            const Vector2 position{rect.x + corner.x * rect.width, rect.y + corner.y * rect.height};
            geometry.vertices.push_back({position, {corner.x, 1 - corner.y}, colour});
        }
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) geometry.indices.push_back(firstVertex + corner);
        geometry.batches.push_back({nullptr, mask, firstIndex, 6});
    }
};

TEST_F(RenderTest, UserInterfaceIsDrawnWithLayersMasksAndTextures) {
    // A small rectangle with a texture covers a part of the red one.
    UiGeometry lowerLayer, upperLayer;
    AddRectangle(lowerLayer, {0, 0, 100, 100}, red);
    AddRectangle(upperLayer, {50, 0, 20, 20}, white);
    upperLayer.batches[0].texture = Texture::FromPixels({1, 2, {green, blue}}, false); // green is above blue

    // The green rectangle is drawn where both masks overlap, and the blue one outside the outer mask.
    using enum UiGeometry::Mask;
    const Rect outerMask{0, 200, 100, 100}, innerMask{50, 200, 100, 100};
    AddRectangle(lowerLayer, outerMask, white, Draw);
    AddRectangle(lowerLayer, innerMask, white, Draw);
    AddRectangle(lowerLayer, {0, 200, 200, 50}, green, Inside);
    AddRectangle(lowerLayer, innerMask, white, Clear);
    AddRectangle(lowerLayer, {0, 250, 200, 50}, blue, Outside);
    AddRectangle(lowerLayer, outerMask, white, Clear);

    Renderer::SetUiGeometry(1, upperLayer);
    Renderer::SetUiGeometry(0, lowerLayer);
    Step();

    const std::shared_ptr<Texture> screen = Renderer::ReadScreen();
    const uint32_t background = PixelAt(*screen, 600, 300);
    const struct {
        int x, y;
        uint32_t expectedColour;
        const char* description;
    } cases[] = {{20, 50, red, "plain rectangle"},
                 {60, 18, green, "upper part of the texture on the upper layer"},
                 {60, 2, blue, "lower part of this texture"},
                 {25, 225, background, "green rectangle, inside the outer mask only"},
                 {75, 225, green, "green rectangle, inside both masks"},
                 {125, 225, background, "green rectangle, inside the inner mask only"},
                 {75, 275, background, "blue rectangle, inside the outer mask"},
                 {150, 275, blue, "blue rectangle, outside the outer mask"}};
    for (const auto& [x, y, expectedColour, description] : cases) EXPECT_EQ(PixelAt(*screen, x, y), expectedColour) << description;
}

TEST_F(RenderTest, EmptyMaskOnlyShowsWhatIsOutsideIt) {
    const char* canvasJson = R"({
        "name": "Canvas",
        "components": [{"type": "Canvas", "referenceSize": [640, 360]}],
        "children": [{
            "name": "Mask",
            "components": [
                {"type": "UiRect", "size": [300, 100]},
                {"type": "Picture", "fill": "horizontal", "fillAmount": 0},
                {"type": "UiMask", "followsShape": true}
            ],
            "children": [
                {
                    "name": "Inside",
                    "components": [{"type": "UiRect", "position": [-100, 0], "size": [50, 50]}, {"type": "Picture", "colour": "#FF0000"}]
                },
                {
                    "name": "Outside",
                    "components": [
                        {"type": "UiRect", "position": [100, 0], "size": [50, 50]},
                        {"type": "Picture", "colour": "#0000FF", "drawsOutsideMask": true}
                    ]
                }
            ]
        }]
    })";
    const auto canvasTemplate = Template::FromJson(canvasJson, "test");
    ASSERT_TRUE(canvasTemplate);
    canvasTemplate->Instantiate();
    Step(2);
    const std::shared_ptr<Texture> screen = Renderer::ReadScreen();
    EXPECT_NE(PixelAt(*screen, width / 2 - 100, height / 2), red);
    EXPECT_EQ(PixelAt(*screen, width / 2 + 100, height / 2), blue);
}

TEST_F(RenderTest, ObjectsAndTheirShadowsAreDrawnAtTheRightPosition) {
    SceneObject& sun = World::CreateObject("Sun");
    sun.transform.SetEuler({45, 90, 0}); // shines to the right and down
    sun.Add<SunLight>();
    Camera& camera = CreateCamera();
    camera.transform.SetPosition({0, 20, 0});
    camera.transform.SetEuler({90, 0, 0}); // looks down
    AddStaticBox("Ground", {0, -0.5f, 0}, {60, 1, 60}, MakeMaterial("#888888"));
    MeshView& board = AddStaticBox("Board", {0, 4, 4}, {2, 0.1f, 2}, MakeMaterial("#FF0000", "unlit"));
    const auto channelsAt = [&](Vector3 position) {
        const Vector3 pixel = camera.WorldToScreen(position);
        return ChannelsOf(PixelAt(*Renderer::ReadScreen(), int(pixel.x), int(pixel.y)));
    };
    const auto isRed = [](const Channels& channels) { return channels.red == 255 && channels.green == 0; };

    // The red board floats 4 m above the ground, so its shadow is 4 m to the right of it.
    const Vector3 topOfBoard{0, 4.05f, 4}, shadow{4, 0, 4}, sunlitGround{-4, 0, 4};
    const Vector3 topOfMovedBoard{0, 4.05f, -4}, movedShadow{4, 0, -4};
    Step(2);
    EXPECT_TRUE(isRed(channelsAt(topOfBoard)));
    const int sunlitBrightness = channelsAt(sunlitGround).Sum();
    EXPECT_LT(channelsAt(shadow).Sum(), sunlitBrightness * 0.8f);
    EXPECT_NEAR(channelsAt(movedShadow).Sum(), sunlitBrightness, 6);

    // Static objects are rarely moved, but it has to work.
    board.transform.SetPosition({0, 4, -4});
    Step();
    EXPECT_NEAR(channelsAt(shadow).Sum(), sunlitBrightness, 6);
    EXPECT_TRUE(isRed(channelsAt(topOfMovedBoard)));

    World::DestroyNow(&board.object);
    Step();
    const Vector3 groundBelowBoard{0, 0, -4};
    EXPECT_NEAR(channelsAt(groundBelowBoard).Sum(), sunlitBrightness, 6);
}

TEST_F(RenderTest, CapturedImageHasATransparentBackground) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.background = Colour::Clear();
    AddBox(nullptr, "Box", {0, 0, 6}, {2, 2, 2}, MakeMaterial("#00FF00", "unlit"));

    const std::shared_ptr<Texture> image = camera.Capture(200, 100);

    const auto alphaAt = [&](int x, int y) { return PixelAt(*image, x, y) >> 24; };
    EXPECT_EQ(alphaAt(100, 50), 255u); // the box is opaque
    EXPECT_EQ(alphaAt(5, 5), 0u);
    EXPECT_EQ(camera.target, nullptr);
}

TEST_F(RenderTest, CameraDrawsObjectBetweenTwoUiLayersInTheRightLevelOfDetail) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.overUiLayer = 0;
    SceneObject& object = World::CreateObject("Box");
    object.transform.SetPosition({0, 0, 6});
    MeshView& detailedView = AddBox(&object, "Detailed", {}, {2, 2, 2}, MakeMaterial("#FF0000", "unlit"));
    MeshView& simpleView = AddBox(&object, "Simple", {}, {2, 2, 2}, MakeMaterial("#0000FF", "unlit"));
    object.Add<LodGroup>().SetLevels({
        {.height = 0.4f, .views = {&detailedView}},
        {.height = 0.2f, .views = {&detailedView}},
        {.height = 0.05f, .views = {&simpleView}},
    });

    // The upper layer covers the left half of the window.
    UiGeometry lowerLayer, upperLayer;
    AddRectangle(lowerLayer, {0, 0, width, height}, white);
    AddRectangle(upperLayer, {0, 0, width / 2, height}, green);
    Renderer::SetUiGeometry(0, lowerLayer);
    Renderer::SetUiGeometry(1, upperLayer);

    const struct {
        float distance; // m
        uint32_t expectedColour;
    } cases[] = {{3, red}, {6, red}, {20, blue}, {60, white}}; // at 60 m, the object is too small to be drawn
    for (const auto& [distance, expectedColour] : cases) {
        object.transform.SetPosition({0, 0, distance});
        Step(2);
        const std::shared_ptr<Texture> screen = Renderer::ReadScreen();
        EXPECT_EQ(PixelAt(*screen, width / 2 + 5, height / 2), expectedColour) << distance << " m";
        EXPECT_EQ(PixelAt(*screen, width / 2 - 5, height / 2), green);
    }
}

class MaterialRenderTest : public RenderTest {
public:
    // Adds a camera and a white board in front of it. Returns the material of the board.
    static std::shared_ptr<Material> AddBoard() {
        CreateCamera().background = Colour{0, 0, 0, 1};
        const std::shared_ptr<Material> material = Material::Make("unlit", {1, 1, 1, 1});
        AddBox(nullptr, "Board", {0, 0, 3}, {2, 2, 0.1f}, material);
        return material;
    }
    static std::shared_ptr<Texture> MakeTexture(uint32_t colour) { return Texture::FromPixels({1, 1, {colour}}, false); }
    uint32_t DrawColour() { return DrawCentrePixel() & 0xFFFFFF; } // without alpha
};

TEST_F(MaterialRenderTest, MaterialShowsItsColourTexturesAndEmission) {
    const std::shared_ptr<Material> material = AddBoard();
    material->SetColour("_Color", {1, 0, 0, 1});
    EXPECT_EQ(DrawColour(), red & 0xFFFFFF);

    constexpr uint32_t baseColour = 0x404080; // blue, green and red
    material->SetColour("_Color", {1, 1, 1, 1});
    material->SetTexture("_BaseMap", MakeTexture(0xFF000000 | baseColour));
    EXPECT_EQ(DrawColour(), baseColour);

    // The detail texture doubles the blue and leaves the other channels unchanged. It needs a keyword.
    material->SetTexture("_DetailAlbedoMap", MakeTexture(0xFFFF8080));
    EXPECT_EQ(DrawColour(), baseColour);
    material->SetKeyword("_DETAIL_MULX2", true);
    EXPECT_NEAR(float(ChannelsOf(DrawColour()).blue), 2 * 0x40, 2);

    // The emission becomes brighter until it shows the full green of its texture.
    material->SetTexture("_EmissionMap", MakeTexture(green));
    material->SetKeyword("_EMISSION", true);
    material->SetColour("_EmissionColor", {0, 0, 0, 1});
    TweenMaterial(*material, "_EmissionColor", {1, 1, 1, 1}, 0.1f);
    Step(10); // 0.2 s
    EXPECT_EQ(ChannelsOf(DrawColour()).green, 255);
}

TEST_F(MaterialRenderTest, AllShadersCompileWithADetailTexture) {
    const std::shared_ptr<Material> material = AddBoard();
    material->SetTexture("_BaseMap", MakeTexture(0xFF404080));
    material->SetTexture("_DetailAlbedoMap", MakeTexture(0xFFFF8080));
    material->SetKeyword("_DETAIL_MULX2", true);
    TweenMaterial(*material, "_Value", 1, 0.1f); // makes the board invisible if the shader can fade out
    Step(10);                                    // 0.2 s, longer than the animation

    for (const ShaderKind& kind : shaderKinds) {
        material->SetShader(std::string(kind.name));
        const uint32_t colour = DrawColour();
        const bool isInvisible = colour == 0;
        const bool canFadeOut = kind.defines.find("GHOST") != std::string::npos || kind.defines.find("DISSOLVES") != std::string::npos;
        EXPECT_EQ(isInvisible, canFadeOut) << kind.name << ": " << std::hex << colour;
    }
}

TEST_F(RenderTest, FacadeIsPaintedAndItsWindowsAreLitAtNight) {
    CreateCamera();
    EnvironmentSettings& environment = World::CreateObject("Environment").Add<Environment>().settings;
    environment.skyAmbient = {0.5f, 0.5f, 0.5f, 1};
    environment.groundAmbient = {0.5f, 0.5f, 0.5f, 1};
    environment.reflectionIntensity = 1;
    environment.ambientIntensity = 1;
    environment.hasFog = false;
    const std::shared_ptr<Material> material = Material::Make("facade", {1, 0, 0, 1});
    AddBox(nullptr, "House", {0, 0, 3}, {2, 2, 0.1f}, material);
    const auto drawWith = [&](uint32_t texturePixel, float windowLight) {
        material->SetTexture("_BaseMap", Texture::FromPixels({1, 1, {texturePixel}}, false));
        environment.windowLight = windowLight;
        return ChannelsOf(DrawCentrePixel());
    };

    // The alpha of the texture tells what a pixel shows, see Shaders.h.
    constexpr uint32_t wall = 0x00FFFFFF, greenDoor = 0x5500FF00, litWindow = 0xFFFFFFFF;
    const Channels wallChannels = drawWith(wall, 1); // has the red colour of the material
    EXPECT_EQ(wallChannels.green, 0);
    EXPECT_EQ(wallChannels.blue, 0);
    const Channels doorChannels = drawWith(greenDoor, 1); // keeps the colour of the texture
    EXPECT_EQ(doorChannels.red, 0);
    EXPECT_EQ(doorChannels.blue, 0);
    EXPECT_EQ(drawWith(greenDoor, 0), doorChannels);
    EXPECT_GT(drawWith(litWindow, 1).Sum(), drawWith(litWindow, 0).Sum() + 60);
}

// Shows a white wall without any light from the sky.
class NightRenderTest : public RenderTest {
public:
    EnvironmentSettings* environment = nullptr;
    MeshView* wall = nullptr;

    void AddDarkWall() {
        CreateCamera();
        environment = &World::CreateObject("Environment").Add<Environment>().settings;
        environment->skyAmbient = {0, 0, 0, 1};
        environment->groundAmbient = {0, 0, 0, 1};
        environment->hasFog = false;
        wall = &AddBox(nullptr, "Wall", {0, 0, 5}, {2, 2, 0.1f}, MakeMaterial("#FFFFFF"));
    }
    // Lets street lamps and headlights shine with half of their full brightness.
    void TurnOnLamps() {
        environment->lampLight = {0.5f, 0.5f, 0.5f, 1};
        Step(); // materials only use their shader for lamp light from the next frame on
    }
    // The alpha of the vertex colours tells how much light of the street lamps reaches the wall: 0 means all of it.
    void PutWallUnderStreetLamp() {
        const std::shared_ptr<MeshData> mesh = MeshData::Box({2, 2, 0.1f});
        for (MeshData::Vertex& vertex : mesh->vertices) vertex.colour = 0x00FFFFFF;
        wall->SetMesh(mesh);
    }
    int DrawBrightness() { return ChannelsOf(DrawCentrePixel()).Sum(); }
};

TEST_F(NightRenderTest, HeadlightsLightTheWallAheadAtNight) {
    AddDarkWall();
    SceneObject& car = World::CreateObject("Car");
    car.Add<SpotLight>();
    EXPECT_LT(DrawBrightness(), 10); // by day, headlights have no effect

    TurnOnLamps();
    EXPECT_GT(DrawBrightness(), 200);
    car.transform.SetEuler({0, 90, 0}); // turns the headlights away from the wall
    EXPECT_LT(DrawBrightness(), 10);
}

TEST_F(NightRenderTest, StreetLampsLightTheirSurroundings) {
    AddDarkWall();
    TurnOnLamps();
    EXPECT_LT(DrawBrightness(), 10);

    PutWallUnderStreetLamp();
    constexpr int halfBrightness = 128; // of each channel
    EXPECT_NEAR(DrawBrightness(), 3 * halfBrightness, 12);
}

// TearDown reports errors of the shader compiler.
TEST_F(NightRenderTest, ShaderForPaintWithEmissionCompiles) {
    AddDarkWall();
    PutWallUnderStreetLamp();
    const std::shared_ptr<Material> paint = Material::Make("paint");
    paint->SetTexture("_EmissionMap", Texture::FromPixels({1, 1, {white}}, false));
    paint->SetKeyword("_EMISSION", true);
    wall->SetAllMaterials(paint);
    TurnOnLamps();
    EXPECT_GT(DrawBrightness(), 0);
}

TEST_F(RenderTest, PaintReflectsTheSceneryUnlessReflectionsAreOff) {
    CreateCamera();
    EnvironmentSettings& environment = World::CreateObject("Environment").Add<Environment>().settings;
    const std::shared_ptr<Material> chrome = Material::Make("paint", {0, 0, 0, 1});
    chrome->SetFloat("_Smoothness", 1);
    chrome->SetFloat("_Metallic", 1);
    MeshView& mirror = AddBox(nullptr, "Mirror", {0, 0, 4}, {2, 2, 0.1f}, chrome);
    AddStaticBox("LeftWall", {-8, 0, 0}, {1, 20, 20}, MakeMaterial("#FF0000", "unlit"));
    AddStaticBox("RightWall", {8, 0, 0}, {1, 20, 20}, MakeMaterial("#00FF00", "unlit"));
    const auto drawMirror = [&](float mirrorAngle) {
        mirror.transform.SetEuler({0, mirrorAngle, 0});
        Step(3);
        return ChannelsOf(PixelAt(*Renderer::ReadScreen(), width / 2, height / 2));
    };
    constexpr float showsRight = -45, showsLeft = 45; // degrees

    const Channels greenReflection = drawMirror(showsRight);
    EXPECT_GT(greenReflection.green, greenReflection.red + 60);
    const Channels redReflection = drawMirror(showsLeft);
    EXPECT_GT(redReflection.red, redReflection.green + 60);

    environment.reflectionIntensity = 0;
    EXPECT_LT(drawMirror(showsLeft).Sum(), 60);
    environment.reflectionIntensity = 1;
    chrome->SetKeyword("_GLOSSYREFLECTIONS_OFF", true);
    EXPECT_LT(drawMirror(showsLeft).Sum(), 60);
}

// Shows beams and trails at a distance of 10 m, on a black background.
class RibbonRenderTest : public RenderTest {
public:
    void AddCamera() {
        Camera& camera = World::CreateObject("Camera").Add<Camera>();
        camera.bloom = 0;
        camera.vignette = 0;
        camera.background = Colour::Black();
    }
    // Adds a red beam from the left edge to the middle of the window. It is 1 m wide.
    void AddBeam() {
        Beam& beam = World::CreateObject("Beam").Add<Beam>();
        beam.transform.SetPosition({0, 0, 10});
        beam.points = {{-10, 0, 0}, {0, 0, 0}};
        beam.width = 1;
        beam.endWidth = 1;
        beam.colour = {1, 0, 0, 1};
        beam.endColour = {1, 0, 0, 1};
    }
    // The position is in metres from the middle of the window.
    static Channels ChannelsAt(int x, int y) {
        constexpr int pixelsPerMetre = 31; // at a distance of 10 m
        return ChannelsOf(PixelAt(*Renderer::ReadScreen(), width / 2 + x * pixelsPerMetre, height / 2 + y * pixelsPerMetre));
    }
};

TEST_F(RibbonRenderTest, BeamIsDrawnWithItsWidth) {
    AddCamera();
    AddBeam();
    Step(2);
    EXPECT_GT(ChannelsAt(-3, 0).red, 150);
    EXPECT_LT(ChannelsAt(-3, 1).red, 20); // above the beam
}

TEST_F(RibbonRenderTest, TrailIsDrawnWhereItsObjectHasBeen) {
    AddCamera();
    Trail& trail = World::CreateObject("Trail").Add<Trail>();
    trail.width = 1;
    trail.colourOverTime = {{0, 1, 0, 1}};
    for (int y = -4; y <= 3; ++y) {
        trail.transform.SetPosition({4, float(y), 10});
        Step();
    }
    EXPECT_GT(ChannelsAt(4, -2).green, 150);
    EXPECT_LT(ChannelsAt(4, 4).green, 20); // above the trail
}

TEST_F(RibbonRenderTest, ColourLookIsAppliedByItsWeight) {
    AddCamera();
    AddBeam();
    const Colour blueColour{0, 0, 1, 1};
    ColourLayer& layer = World::CreateObject("Look").Add<ColourLayer>();
    layer.look = ColourLook{.shadows = blueColour, .lights = blueColour, .keepsColours = 0, .contribution = 1};
    const struct {
        float weight;
        int expectedRed, expectedBlue;
    } cases[] = {
        {.weight = 0, .expectedRed = 255, .expectedBlue = 0},
        {.weight = 0.5f, .expectedRed = 128, .expectedBlue = 128},
        {.weight = 1, .expectedRed = 0, .expectedBlue = 255},
    };
    for (const auto& [weight, expectedRed, expectedBlue] : cases) {
        layer.weight = weight;
        Step(2);
        const Channels beamChannels = ChannelsAt(-3, 0);
        EXPECT_NEAR(beamChannels.red, expectedRed, 30) << weight;
        EXPECT_NEAR(beamChannels.blue, expectedBlue, 30) << weight;
    }
}

TEST_F(RenderTest, RestartedRendererDrawsTheSameImage) {
    const Town town(4);
    Step(2);
    const std::string imageBefore = Renderer::ReadScreen()->ToPng();
    Renderer::Stop();
    Step();
    ASSERT_TRUE(Renderer::Start());
    Step(2);
    const bool isSameImage = Renderer::ReadScreen()->ToPng() == imageBefore;
    EXPECT_TRUE(isSameImage);
}

} // namespace
} // namespace engine

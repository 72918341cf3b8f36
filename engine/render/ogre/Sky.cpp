/*
 * Lights the scene with one sun, draws the sky around the camera and feeds the light values that
 * the shaders share. The constructor needs stage->scene; it sets up the shadow textures, a
 * directional light, and the dome and stars as boundless shapes. Update then reads the current sun
 * and environment settings, writes them to stage->light and lets UpdateSpot choose one spot light.
 * The shadow box is held both here and by the scene manager, which asks it to place the shadow
 * camera, so changing its fields is enough to change the shadows' size or switch them off.
 */
#include "engine/render/ogre/Sky.h"

#include "engine/render/Camera.h"
#include "engine/render/Environment.h"
#include "engine/render/SpotLight.h"
#include "engine/render/SunLight.h"

#include <cmath>
#include <random>

namespace engine::ogre {

namespace {

constexpr float shadowDepth = 400; // m along the light

// An upright box around what the camera looks at. It moves by whole shadow pixels, so that edges don't crawl.
class ShadowBox : public Ogre::ShadowCameraSetup {
public:
    float size = 70;
    int pixels = 1024;
    bool isOn = true;

    void getShadowCamera(const Ogre::SceneManager*, const Ogre::Camera* camera, const Ogre::Viewport*, const Ogre::Light* light, Ogre::Camera* shadowCamera,
                         size_t) const override {
        const Ogre::Quaternion turn = light->getParentSceneNode()->_getDerivedOrientation();
        // Flattened, so that looking up or down doesn't move the box. With a size of 70 the centre
        // is 29.4 m ahead of the camera, so the box reaches far ahead and just a little behind.
        Ogre::Vector3 ahead = camera->getDerivedDirection();
        ahead.y = 0;
        Ogre::Vector3 centre = camera->getDerivedPosition() + ahead.normalisedCopy() * (size * 0.42f);
        if (!isOn) centre.y = -1e5f; // where nothing stands in the light
        // A low sun sees the ground from the side, so that less height is enough for it.
        const float steepness = std::abs((turn * Ogre::Vector3::UNIT_Z).y);
        // With the sun overhead the steepness is 1 and the box is as high as it is wide. With the
        // sun 30 degrees above the horizon it is 0.5, and the height is 62% of the size, so the
        // same pixels show finer detail.
        const float height = size * std::min(steepness + 0.12f, 1.0f);
        const float pixel = size / float(pixels);
        // Snapping has to happen in the light's own axes, since those are the axes of the texture.
        // At size 70 and 1024 pixels a sideways step is about 7 cm.
        Ogre::Vector3 inLight = turn.Inverse() * centre;
        inLight.x = std::floor(inLight.x / pixel) * pixel;
        inLight.y = std::floor(inLight.y / (height / float(pixels))) * (height / float(pixels));
        // The camera looks along -z, so this moves it 200 m back towards the sun and puts the
        // centre about midway between the clip planes.
        inLight.z += shadowDepth / 2;

        shadowCamera->setProjectionType(Ogre::PT_ORTHOGRAPHIC);
        shadowCamera->setOrthoWindow(size, height);
        shadowCamera->setNearClipDistance(1);
        shadowCamera->setFarClipDistance(shadowDepth);
        shadowCamera->getParentSceneNode()->setPosition(turn * inLight);
        shadowCamera->getParentSceneNode()->setOrientation(turn);
    }
};
std::shared_ptr<ShadowBox> shadowBox;

// The eye is added so that the dome travels with the camera. Its depth is forced to just before
// the far plane, so that nearer things hide it.
const char* const domeVertex = R"(
uniform mat4 worldViewProj;
uniform vec3 eye;
in vec4 vertex; in vec2 uv0;
out vec3 direction;
out vec2 uv;
void main() {
    direction = vertex.xyz;
    uv = uv0;
    gl_Position = worldViewProj * vec4(vertex.xyz * 10.0 + eye, 1.0);
    gl_Position.z = gl_Position.w * 0.999999;
}
)";
// The horizon colour fades with the fourth power: at d.y = 0.5, low is 0.425 to the fourth, about
// 0.03, so nearly pure zenith. The square root at the end brightens dark tones, as a simple gamma
// curve. Alpha is 1 while fog.w is 0 and holds the disc while fog.w is 1, see SetGlowInAlpha.
const char* const domePixel = R"(
uniform vec3 sunInSky, zenith, horizon, sunGlow;
uniform vec2 sunDisc;
uniform vec4 fog;
uniform float stars;
uniform sampler2D clouds;
in vec3 direction;
in vec2 uv;
out vec4 pixel;
void main() {
    vec3 d = normalize(direction);
    float towardsSun = max(dot(d, sunInSky), 0.0);
    float glow = towardsSun * towardsSun;
    glow *= glow;
    float low = 1.0 - clamp(d.y * 1.15, 0.0, 1.0);
    low *= low;
    low *= low;
    vec3 light = mix(zenith, mix(horizon, sunGlow, glow), low) + sunGlow * (glow * glow * glow * 0.3);
    // Towards the sun clouds are bright all through, elsewhere they are lit from above and take on the sky's colour below.
    vec4 cloud = texture(clouds, uv);
    vec3 lit = mix(horizon, sunGlow, 0.35 + 0.65 * glow), shaded = mix(zenith, horizon, 0.55);
    light = mix(light, mix(shaded, lit * 1.08, clamp(cloud.r * 1.7 - 0.65, 0.0, 1.0)), cloud.a * (1.0 - 0.55 * min(stars, 1.0)));
    float disc = clamp((towardsSun - sunDisc.x) * sunDisc.y, 0.0, 1.0);
    // The moon has its seas.
    float seas = clamp(sin(d.x * 130.0 + 2.0) * sin(d.y * 150.0) + sin(d.z * 90.0) * 0.6, 0.0, 1.0) * min(stars, 1.0);
    light = mix(light, vec3(1.0, 0.95, 0.82) - vec3(0.42, 0.36, 0.2) * seas, disc);
    pixel = vec4(sqrt(light), mix(1.0, disc, fog.w));
}
)";

// Stars fade in between vertex.y 0.075 and 0.325, so that none shine right at the horizon. Their
// depth is a hair nearer than the dome's, so that the dome doesn't hide them.
const char* const starVertex = R"(
uniform mat4 worldViewProj;
uniform vec3 eye;
uniform float stars;
in vec4 vertex; in vec4 colour; in vec2 uv0;
out vec2 uv;
out vec3 light;
void main() {
    uv = uv0;
    light = colour.rgb * (stars * clamp(vertex.y * 4.0 - 0.3, 0.0, 1.0));
    gl_Position = worldViewProj * vec4(vertex.xyz * 10.0 + eye, 1.0);
    gl_Position.z = gl_Position.w * 0.999998;
}
)";
const char* const starPixel = R"(
in vec2 uv;
in vec3 light;
out vec4 pixel;
void main() {
    pixel = vec4(light, max(1.0 - dot(uv, uv), 0.0));
}
)";

// The centre must be a unit vector, or up wouldn't have the length of side, and mustn't point
// straight up, where the cross product is zero.
void AddQuad(std::vector<MeshData::Vertex>& vertices, std::vector<uint32_t>& indices, Vector3 centre, float size, uint32_t colour) {
    const Vector3 side = Cross(centre, Vector3::Up()).Normalized() * size, up = Cross(side, centre);
    const auto first = uint32_t(vertices.size());
    for (const Vector2 corner : {Vector2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) vertices.push_back({centre + side * corner.x + up * corner.y, {}, corner, colour});
    for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(first + corner);
}

std::unique_ptr<Shape> MakeStars() {
    constexpr int count = 900;
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;
    std::minstd_rand random(7); // the same sky each night
    // Scaled by hand, because the C++ standard fixes the numbers of minstd_rand but not those of
    // its distributions, which differ between libraries.
    const auto share = [&random] { return float(random() - std::minstd_rand::min()) / float(std::minstd_rand::max() - std::minstd_rand::min()); };
    for (int i = 0; i < count; ++i) {
        // Even heights spread points evenly over a sphere. They end at 0.98, which keeps AddQuad
        // away from the straight up case.
        const float height = 0.05f + 0.93f * share(), around = 2 * pi * share(), out = std::sqrt(1 - height * height);
        const float brightness = std::pow(share(), 4.0f), warmth = share();
        const float strength = 0.25f + 0.75f * brightness;
        const Colour colour{strength * (0.75f + 0.25f * warmth), strength * 0.85f, strength * (1 - 0.25f * warmth), 1};
        AddQuad(vertices, indices, {out * std::cos(around), height, out * std::sin(around)}, 0.0018f + 0.0022f * brightness, colour.ToBytes());
    }
    const auto buffers = std::make_shared<Buffers>(Buffers::Layout::Mesh, false);
    buffers->Write(vertices.data(), vertices.size(), indices.data(), indices.size());
    auto sky = std::make_unique<Shape>(buffers, *stage->scene);
    const Ogre::MaterialPtr material = MakePass("stars", starVertex, starPixel);
    Ogre::Pass& pass = *material->getTechnique(0)->getPass(0);
    SetBlending(pass, Material::Blend::Add);
    pass.getVertexProgramParameters()->setNamedAutoConstant("eye", Ogre::GpuProgramParameters::ACT_CAMERA_POSITION);
    // One priority after the dome, because the stars add their light to what is already there.
    sky->AddPart(0, indices.size(), {material, SkyQueue, 101});
    sky->SetBoundless();
    sky->isScenery = true;
    sky->fits = [](const Ogre::Camera& camera, bool) { return Environment::Current().stars > 0 && camera.getViewport()->getSkiesEnabled(); };
    return sky;
}

std::unique_ptr<Shape> MakeDome() {
    constexpr int sides = 32, rings = 24;
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;
    // Each ring has 33 vertices for 32 sides: the last lies on the first but has u = 1 instead of
    // 0, so that the clouds close without the whole picture being squeezed into one side.
    for (int ring = 0; ring <= rings; ++ring)
        for (int side = 0; side <= sides; ++side) {
            const float up = (float(ring) / rings - 0.5f) * pi, around = 2 * pi * float(side) / sides;
            vertices.push_back({{std::cos(up) * std::cos(around), std::sin(up), std::cos(up) * std::sin(around)},
                                {},
                                {float(side) / sides, 1 - std::max(std::sin(up), 0.0f)}});
            if (ring == rings || side == sides) continue;
            const uint32_t corner = uint32_t(ring * (sides + 1) + side), above = corner + sides + 1;
            for (const uint32_t index : {corner, above, corner + 1, corner + 1, above, above + 1}) indices.push_back(index);
        }
    const auto buffers = std::make_shared<Buffers>(Buffers::Layout::Mesh, false);
    buffers->Write(vertices.data(), vertices.size(), indices.data(), indices.size());
    auto dome = std::make_unique<Shape>(buffers, *stage->scene);
    const Ogre::MaterialPtr material = MakePass("sky", domeVertex, domePixel, {"clouds"});
    Ogre::Pass& pass = *material->getTechnique(0)->getPass(0);
    // Clouds wrap around the horizon, but v is clamped, or the zenith at 0 and the horizon at 1
    // would bleed into each other.
    pass.getTextureUnitState(0)->setTextureAddressingMode(Ogre::TextureUnitState::TAM_WRAP, Ogre::TextureUnitState::TAM_CLAMP,
                                                          Ogre::TextureUnitState::TAM_CLAMP);
    pass.getVertexProgramParameters()->setNamedAutoConstant("eye", Ogre::GpuProgramParameters::ACT_CAMERA_POSITION);
    dome->AddPart(0, indices.size(), {material, SkyQueue, 100});
    dome->SetBoundless();
    dome->isScenery = true;
    dome->fits = [](const Ogre::Camera& camera, bool) { return camera.getViewport()->getSkiesEnabled(); };
    return dome;
}

} // namespace

Sky::Sky() {
    Ogre::SceneManager& scene = *stage->scene;
    shadowBox = std::make_shared<ShadowBox>();
    scene.setShadowTechnique(Ogre::SHADOWTYPE_TEXTURE_ADDITIVE_INTEGRATED);
    scene.setShadowTextureSettings(uint16_t(shadowBox->pixels), 1, Ogre::PF_DEPTH16);
    scene.setShadowTextureCasterMaterial(ShadowCaster());
    scene.setShadowCameraSetup(shadowBox);
    scene.setShadowCasterRenderBackFaces(false);
    sun = scene.createLight();
    sun->setType(Ogre::Light::LT_DIRECTIONAL);
    sun->setCastShadows(true);
    sunNode = scene.getRootSceneNode()->createChildSceneNode();
    sunNode->attachObject(sun);
    dome = MakeDome();
    stars = MakeStars();
}

// The shapes destroy their nodes through the scene manager, so the scene must still exist here.
Sky::~Sky() {
    dome.reset();
    stars.reset();
    shadowBox.reset();
}

void Sky::Update() {
    const SunLight* light = SunLight::running.All().empty() ? nullptr : SunLight::running.All().back();
    const EnvironmentSettings& settings = Environment::Current();
    const Quaternion turn = light ? light->transform.Rotation() : Quaternion::FromEuler(90, 0, 0);
    // OGRE's lights shine along -z of their node, as its cameras look.
    sunNode->setOrientation(ToOgre(turn));
    shadowBox->isOn = light && light->castsShadows;
    if (light) shadowBox->size = light->shadowDistance * SunLight::shadowDistanceScale;
    Shape::shadowReach = shadowBox->isOn ? shadowBox->size * 1.2f : 0;

    Ogre::GpuSharedParameters& shared = *stage->light;
    const auto set = [&](const char* name, const Ogre::Vector3& value) { shared.setNamedConstant(name, value); };
    const Vector3 shining = turn * Vector3::Forward();
    set("sunDirection", -ToOgre(shining));
    set("sunInSky", -ToOgre(Quaternion::FromEuler(0, settings._Rotation, 0) * shining));
    set("sunLight", light ? ToLight(light->colour) * light->intensity : Ogre::Vector3::ZERO);
    set("skyAmbient", ToLight(settings.skyAmbient) * settings.ambientIntensity);
    set("groundAmbient", ToLight(settings.groundAmbient) * settings.ambientIntensity);
    set("lampLight", ToLight(settings.lampLight));
    stage->hasLamps = settings.lampLight.r + settings.lampLight.g + settings.lampLight.b > 0;
    set("zenith", ToLight(settings.zenith));
    set("horizon", ToLight(settings.horizon));
    shared.setNamedConstant("shadowFade", 3.0f / shadowBox->size);
    shared.setNamedConstant("stars", settings.stars);
    shared.setNamedConstant("windowLight", settings.windowLight);
    shared.setNamedConstant("reflectionIntensity", settings.reflectionIntensity);
    set("sunGlow", light ? ToLight(settings.sunGlow) : ToLight(settings.horizon));
    const float length = std::max(settings.fogEnd - settings.fogStart, 0.01f);
    fog = Ogre::Vector4(settings.fogStart, 1 / length, settings.hasFog ? settings.fogStrength : 0, 1);
    shared.setNamedConstant("fog", fog);
    const float edge = std::cos(settings.sunSize * degreesToRadians);
    // A dot product of unit vectors never reaches 2, which hides the disc when there is no sun.
    // Otherwise the disc's soft edge takes up a quarter of the way from edge to 1, since that
    // quarter times 4 / (1 - edge) is 1.
    const float disc[2] = {light ? edge : 2.0f, 4 / std::max(1 - edge, 1e-6f)};
    shared.setNamedConstant("sunDisc", disc, 2);
    // Without clouds the dome samples this one pixel, whose alpha of 0 leaves the sky's colour as
    // it is.
    static const std::shared_ptr<const Texture> clear = Texture::FromPixels({1, 1, {0}}, false);
    Ogre::TextureUnitState& clouds = *dome->Parts().front()->surface.material->getTechnique(0)->getPass(0)->getTextureUnitState(0);
    clouds.setTexture(TextureFor(settings.clouds ? settings.clouds.value.get() : clear.get()));
    UpdateSpot();
}

// Runs after Update has set hasLamps. Without a spot, just its light is set to zero; place and
// direction keep their last values.
void Sky::UpdateSpot() {
    const Camera* eye = Camera::Main();
    constexpr float seenAt = 7; // m before the camera, where a driven car is
    const SpotLight* spot = eye && stage->hasLamps ? SpotLight::Nearest(eye->transform.Position() + eye->transform.Forward() * seenAt) : nullptr;
    Ogre::GpuSharedParameters& shared = *stage->light;
    shared.setNamedConstant("spotLight", spot ? ToLight(spot->colour) * spot->intensity : Ogre::Vector3::ZERO);
    if (!spot) return;
    shared.setNamedConstant("spotPlace", Ogre::Vector4(ToOgre(spot->transform.Position()), 1 / std::max(spot->reach, 0.01f)));
    shared.setNamedConstant("spotWay", Ogre::Vector4(ToOgre(spot->transform.Forward()), std::cos(spot->angle * degreesToRadians)));
}

// Box and texture have to agree on the pixels, or the snapping would use the wrong step. Returning
// early spares OGRE from setting up the textures again.
void Sky::SetShadowPixels(int pixels) {
    if (shadowBox->pixels == pixels) return;
    shadowBox->pixels = pixels;
    stage->scene->setShadowTextureSettings(uint16_t(pixels), 1, Ogre::PF_DEPTH16);
}

// Sends the last fog again with a different w. Update puts w back to 1, so call this after it.
void Sky::SetGlowInAlpha(bool glow) {
    fog.w = glow ? 1 : 0;
    stage->light->setNamedConstant("fog", fog);
}

} // namespace engine::ogre

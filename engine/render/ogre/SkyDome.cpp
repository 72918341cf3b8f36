/*
 * Builds the sky as two drawables, a sphere and 900 small squares, each with its own material.
 * Both go through CreateSkyObject, whose vertex shader adds the camera's position to the mesh, so
 * that the sky moves along with the camera. The colours come from shader parameters and the clouds
 * from texture unit 0, which SetClouds fills for one object at a time. The star shader looks up
 * the same cloud picture as the dome, so its formula for the uv coordinates has to match the one
 * in CreateDomeMesh.
 */
#include "engine/render/ogre/SkyDome.h"

#include "engine/render/Environment.h"

#include <cmath>
#include <random>

namespace engine::ogre {

namespace {

// The dome and the stars are small spheres around the camera. The vertex shaders move them to the largest possible depth, behind everything else.
const char* const domeVertexShader = R"(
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
// Squaring twice gives a fourth power, which keeps the horizon's colour low in the sky: at
// skyDirection.y = 0.5, nearHorizon is 0.425 to the fourth, about 0.03. From a starBrightness of 1
// on, clouds cover at most 45 % of what is behind them. Light stays linear until the square root
// at the end.
const char* const domeFragmentShader = R"(
uniform vec3 visibleSunDirection, zenith, horizon, sunGlow;
uniform vec2 sunDisc; // cosine of the sun's radius, sharpness of its edge
uniform vec4 fog; // w: 1 if the alpha of the image stores how much a pixel glows
uniform float starBrightness;
uniform sampler2D clouds;
in vec3 direction;
in vec2 uv;
out vec4 pixel;
void main() {
    vec3 skyDirection = normalize(direction);
    float towardsSun = max(dot(skyDirection, visibleSunDirection), 0.0);
    float glow = towardsSun * towardsSun;
    glow *= glow;
    float nearHorizon = 1.0 - clamp(skyDirection.y * 1.15, 0.0, 1.0);
    nearHorizon *= nearHorizon;
    nearHorizon *= nearHorizon;
    vec3 light = mix(zenith, mix(horizon, sunGlow, glow), nearHorizon) + sunGlow * (glow * glow * glow * 0.3);

    // Clouds near the sun are bright everywhere. Others are only bright on top and take on the colour of the sky below.
    vec4 cloud = texture(clouds, uv);
    vec3 litColour = mix(horizon, sunGlow, 0.35 + 0.65 * glow), shadedColour = mix(zenith, horizon, 0.55);
    vec3 cloudColour = mix(shadedColour, litColour * 1.08, clamp(cloud.r * 1.7 - 0.65, 0.0, 1.0));
    light = mix(light, cloudColour, cloud.a * (1.0 - 0.55 * min(starBrightness, 1.0)));

    // At night, the sun is the moon and has dark spots.
    float sun = clamp((towardsSun - sunDisc.x) * sunDisc.y, 0.0, 1.0);
    float moonSpots = clamp(sin(skyDirection.x * 130.0 + 2.0) * sin(skyDirection.y * 150.0) + sin(skyDirection.z * 90.0) * 0.6, 0.0, 1.0) * min(starBrightness, 1.0);
    light = mix(light, vec3(1.0, 0.95, 0.82) - vec3(0.42, 0.36, 0.2) * moonSpots, sun);
    pixel = vec4(sqrt(light), mix(1.0, sun, fog.w));
}
)";

// The depth factor has to stay below the dome's 0.999999, or the stars would no longer lie in
// front of it. A star is dark up to a height of 0.075 and has its full light from 0.325 on,
// because 0.325 * 4 - 0.3 = 1.
const char* const starVertexShader = R"(
uniform mat4 worldViewProj;
uniform vec3 eye;
uniform float starBrightness;
in vec4 vertex; in vec4 colour; in vec2 uv0;
out vec3 direction;
out vec2 uv;
out vec3 light;
void main() {
    direction = vertex.xyz;
    uv = uv0;
    light = colour.rgb * (starBrightness * clamp(vertex.y * 4.0 - 0.3, 0.0, 1.0)); // stars fade near the horizon
    gl_Position = worldViewProj * vec4(vertex.xyz * 10.0 + eye, 1.0);
    gl_Position.z = gl_Position.w * 0.999998; // just in front of the dome
}
)";
// uvOnDome repeats the mapping of CreateDomeMesh: the angle around the vertical axis divided by 2
// pi, and 1 minus the height. atan returns -pi to pi, so u can be negative and needs the wrapping
// that CreateSkyMaterial sets. Alpha drops from 1 in the middle of the square to 0 at a distance
// of 1, so the corners have none.
const char* const starFragmentShader = R"(
uniform sampler2D clouds;
in vec3 direction;
in vec2 uv;
in vec3 light;
out vec4 pixel;
void main() {
    vec2 uvOnDome = vec2(atan(direction.z, direction.x) / 6.2831853, 1.0 - direction.y);
    float visiblePart = 1.0 - texture(clouds, uvOnDome).a; // clouds hide the stars
    pixel = vec4(light * visiblePart, max(1.0 - dot(uv, uv), 0.0));
}
)";

Ogre::MaterialPtr CreateSkyMaterial(const std::string& name, const char* vertexShader, const char* fragmentShader) {
    const Ogre::MaterialPtr material = CreateMaterial(name, vertexShader, fragmentShader, {"clouds"});
    // The sky closes in a circle, so u wraps around. v ends at the zenith and at the horizon;
    // wrapping it would blend the two there.
    FirstPass(material).getTextureUnitState(0)->setTextureAddressingMode(Ogre::TextureUnitState::TAM_WRAP, Ogre::TextureUnitState::TAM_CLAMP,
                                                                         Ogre::TextureUnitState::TAM_CLAMP);
    return material;
}

struct SkyMesh {
    std::vector<MeshData::Vertex> vertices; // directions from the camera in OGRE's coordinates
    std::vector<uint32_t> indices;
};

// The stage has to be open, because the object goes into its scene. The object gets a single part,
// whose material SetClouds changes later.
std::unique_ptr<Drawable> CreateSkyObject(const SkyMesh& mesh, const Ogre::MaterialPtr& material, uint16_t priority) {
    const auto gpuMesh = std::make_shared<GpuMesh>(GpuMesh::VertexLayout::Mesh, GpuMesh::Usage::Static);
    gpuMesh->Write(mesh.vertices, mesh.indices);
    auto object = std::make_unique<Drawable>(gpuMesh, *stage->scene);
    FirstPass(material).getVertexProgramParameters()->setNamedAutoConstant("eye", Ogre::GpuProgramParameters::ACT_CAMERA_POSITION);
    Surface surface;
    surface.material = material;
    surface.queue = SkyQueue;
    surface.priority = priority;
    object->AddPart(0, mesh.indices.size(), surface);
    // The vertices lie around the origin until the vertex shader moves them to the camera. Bounds
    // made from them would be in the wrong place, and the sky could be culled.
    object->SetInfiniteBounds();
    object->isScenery = true;
    return object;
}

// Adds a square that faces the camera. The uv coordinates go from -1 to 1.
void AddStar(SkyMesh& mesh, Vector3 direction, float size, uint32_t colour) {
    // The direction must have length 1 and must not point straight up, where this product would be
    // zero. CreateStarMesh keeps the height at about 0.98 or less.
    const Vector3 side = Cross(direction, Vector3::Up()).Normalized() * size;
    const Vector3 up = Cross(side, direction);
    const auto firstVertex = uint32_t(mesh.vertices.size());
    for (const Vector2 corner : {Vector2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
        mesh.vertices.push_back({direction + side * corner.x + up * corner.y, {}, corner, colour});
    // Two triangles share the corners 0 and 2. The second star starts at vertex 4 and gets 4, 5, 6
    // and 4, 6, 7.
    for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.indices.push_back(firstVertex + corner);
}

SkyMesh CreateStarMesh() {
    constexpr int count = 900;
    SkyMesh mesh;
    std::minstd_rand generator(7); // a fixed seed: the stars are always in the same places
    const auto randomFraction = [&generator] {
        return float(generator() - std::minstd_rand::min()) / float(std::minstd_rand::max() - std::minstd_rand::min());
    };
    for (int i = 0; i < count; ++i) {
        // The order of the calls to randomFraction is part of the pattern. One more call per star
        // would change the whole sky.
        const float height = 0.05f + 0.93f * randomFraction();
        const float angle = 2 * pi * randomFraction();
        // Gives the direction length 1, since the squares of height and distanceFromAxis then add
        // up to 1.
        const float distanceFromAxis = std::sqrt(1 - height * height);
        const float brightness = std::pow(randomFraction(), 4.0f); // most stars are faint
        const float warmth = randomFraction();
        // A random 0.5 becomes a brightness of 0.0625 and a strength of about 0.3. Even the
        // faintest star keeps a quarter of the full strength.
        const float strength = 0.25f + 0.75f * brightness;
        const Colour colour{strength * (0.75f + 0.25f * warmth), strength * 0.85f, strength * (1 - 0.25f * warmth), 1};
        const Vector3 direction{distanceFromAxis * std::cos(angle), height, distanceFromAxis * std::sin(angle)};
        const float size = 0.0018f + 0.0022f * brightness;
        AddStar(mesh, direction, size, colour.ToBytes());
    }
    return mesh;
}

SkyMesh CreateDomeMesh() {
    constexpr int sides = 32, rings = 24;
    SkyMesh mesh;
    for (int ring = 0; ring <= rings; ++ring)
        for (int side = 0; side <= sides; ++side) {
            // Goes from straight down at ring 0 to straight up at ring 24, with the horizon at
            // ring 12.
            const float elevation = (float(ring) / rings - 0.5f) * pi;
            const float angle = 2 * pi * float(side) / sides;
            const Vector3 direction{std::cos(elevation) * std::cos(angle), std::sin(elevation), std::cos(elevation) * std::sin(angle)};
            // The clouds only cover the sky above the horizon.
            const Vector2 uv{float(side) / sides, 1 - std::max(std::sin(elevation), 0.0f)};
            // The last vertex of a ring has the place of the first, but u = 1 instead of 0.
            // Without it, the last strip would run backwards through almost the whole cloud
            // picture.
            mesh.vertices.push_back({direction, {}, uv});
            if (ring == rings || side == sides) continue;
            // A ring has 33 vertices. Ring 2, side 5 is vertex 71, the one above it is 104, and
            // the triangles are 71, 104, 72 and 72, 104, 105.
            const uint32_t corner = uint32_t(ring * (sides + 1) + side);
            const uint32_t cornerAbove = corner + sides + 1;
            for (const uint32_t index : {corner, cornerAbove, corner + 1, corner + 1, cornerAbove, cornerAbove + 1}) mesh.indices.push_back(index);
        }
    return mesh;
}

} // namespace

std::unique_ptr<Drawable> CreateStars() {
    const Ogre::MaterialPtr material = CreateSkyMaterial("stars", starVertexShader, starFragmentShader);
    SetBlending(FirstPass(material), Material::Blend::Add);
    std::unique_ptr<Drawable> stars = CreateSkyObject(CreateStarMesh(), material, 101); // after the dome
    stars->isDrawnFor = [](const Ogre::Camera& camera, bool) { return Environment::Current().stars > 0 && camera.getViewport()->getSkiesEnabled(); };
    return stars;
}

std::unique_ptr<Drawable> CreateSkyDome() {
    const Ogre::MaterialPtr material = CreateSkyMaterial("sky", domeVertexShader, domeFragmentShader);
    std::unique_ptr<Drawable> dome = CreateSkyObject(CreateDomeMesh(), material, 100);
    dome->isDrawnFor = [](const Ogre::Camera& camera, bool) { return camera.getViewport()->getSkiesEnabled(); };
    return dome;
}

void SetClouds(const Drawable& skyObject, const Texture* clouds) {
    // With alpha 0, the dome mixes in no cloud and the stars keep their light.
    static const std::shared_ptr<const Texture> transparentPixel = Texture::FromPixels({1, 1, {0}}, false);
    const Ogre::MaterialPtr& material = skyObject.Parts().front()->surface.material;
    FirstPass(material).getTextureUnitState(0)->setTexture(GetGpuTexture(clouds ? clouds : transparentPixel.get()));
}

} // namespace engine::ogre

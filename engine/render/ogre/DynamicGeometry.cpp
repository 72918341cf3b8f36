#include "engine/render/ogre/DynamicGeometry.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/render/Camera.h"
#include "engine/render/Decal.h"
#include "engine/render/DynamicMesh.h"
#include "engine/render/ParticleEffect.h"
#include "engine/render/ogre/Drawable.h"

#include <cmath>

namespace engine::ogre {

namespace {

constexpr float minVisibleAlpha = 0.004f; // one step of an 8-bit channel

// What OGRE's scene contains for one of the components.
class DynamicObject : public GpuResource {
public:
    std::unique_ptr<Drawable> drawable;
    std::shared_ptr<const Material> material; // the material of the drawable
    int version = -1;                         // DynamicMesh::Version at the last update
    void Release() override { drawable.reset(); }
};

DynamicObject& GetDynamicObject(std::unique_ptr<GpuResource>& resource) {
    if (!resource) resource = std::make_unique<DynamicObject>();
    auto& object = static_cast<DynamicObject&>(*resource);
    if (!object.drawable) {
        const auto gpuMesh = std::make_shared<GpuMesh>(GpuMesh::VertexLayout::Mesh, GpuMesh::Usage::Dynamic);
        object.drawable = std::make_unique<Drawable>(gpuMesh, *stage->scene);
        object.version = -1;
    }
    return object;
}

// A rectangle in the scene.
struct Quad {
    Vector3 centre, toRightEdge, toTopEdge;
};

// Triangles in the engine's coordinates, relative to the drawable's node.
struct Geometry {
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;

    void AddQuad(const Quad& quad, const Colour& colour) {
        const auto& [centre, toRightEdge, toTopEdge] = quad;
        const uint32_t firstVertex = uint32_t(vertices.size());
        const Vector3 normal = Cross(toTopEdge, toRightEdge).Normalized();
        const uint32_t colourBytes = colour.ToBytes();
        vertices.push_back({centre - toRightEdge - toTopEdge, normal, {0, 1}, colourBytes});
        vertices.push_back({centre - toRightEdge + toTopEdge, normal, {0, 0}, colourBytes});
        vertices.push_back({centre + toRightEdge + toTopEdge, normal, {1, 0}, colourBytes});
        vertices.push_back({centre + toRightEdge - toTopEdge, normal, {1, 1}, colourBytes});
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(firstVertex + corner);
    }
};

void SetGeometry(DynamicObject& object, Geometry geometry, const std::shared_ptr<const Material>& material, int layer) {
    Bounds bounds{geometry.vertices.empty() ? Vector3{} : geometry.vertices.front().position, {}};
    for (const MeshData::Vertex& vertex : geometry.vertices) bounds.Include(vertex.position);
    ConvertToOgreCoordinates(geometry.vertices, geometry.indices);

    Drawable& drawable = *object.drawable;
    drawable.ClearParts();
    drawable.mesh->Write(geometry.vertices, geometry.indices);
    object.material = material;
    if (!geometry.indices.empty()) drawable.AddPart(0, geometry.indices.size(), GetSurface(*material));
    drawable.SetBounds(bounds);
    drawable.setVisibilityFlags(1u << layer);
}

std::shared_ptr<const Material> CreateSoftSpotMaterial(float depthBias) {
    const std::shared_ptr<Material> material = Material::Make("soft");
    material->SetFloat("_Smoothness", 1);
    material->SetFloat("_DepthBias", depthBias);
    material->SetDoubleSided(true);
    return material;
}

// The default materials: round spots with soft edges.
const std::shared_ptr<const Material>& SoftSpotInAir() {
    static const std::shared_ptr<const Material> material = CreateSoftSpotMaterial(0);
    return material;
}
const std::shared_ptr<const Material>& SoftSpotOnGround() {
    static const std::shared_ptr<const Material> material = CreateSoftSpotMaterial(1);
    return material;
}

// ---- particles ----

// Returns the colour of a particle at an age from 0 (start) to 1 (end of its life).
Colour ColourAt(const std::vector<Colour>& evenlySpacedColours, float relativeAge) {
    const size_t last = evenlySpacedColours.size() - 1;
    const float position = Clamp01(relativeAge) * float(last);
    const size_t index = std::min(size_t(position), last);
    const size_t nextIndex = std::min(index + 1, last);
    return Lerp(evenlySpacedColours[index], evenlySpacedColours[nextIndex], position - float(index));
}

Colour CurrentColour(const ParticleEffect::Particle& particle, const ParticleSettings& settings) {
    const float relativeAge = particle.age / particle.lifetime;
    Colour colour = particle.colour;
    if (!settings.colourOverLife.empty()) {
        const Colour factor = ColourAt(settings.colourOverLife, relativeAge);
        colour = {colour.r * factor.r, colour.g * factor.g, colour.b * factor.b, colour.a * factor.a};
    }
    if (!settings.alphaOverLife.keys.empty()) colour.a *= settings.alphaOverLife.At(relativeAge);
    return colour;
}

// Particles become transparent close to the camera and where they appear large. Otherwise, a single particle could hide the whole road.
float OpacityAtDistance(float distance) {
    constexpr float invisibleDistance = 0.8f, fullyVisibleDistance = 2.6f; // metres
    return Clamp01((distance - invisibleDistance) / (fullyVisibleDistance - invisibleDistance));
}
float OpacityForSize(float radius, float distance) {
    constexpr float largeSize = 0.15f, hugeSize = 0.45f; // radius divided by distance
    constexpr float opacityOfHugeParticle = 0.15f;
    return Lerp(1, opacityOfHugeParticle, (radius / distance - largeSize) / (hugeSize - largeSize));
}

struct Viewer {
    Vector3 position, right, up;
};

// A streak in the direction of flight, such as a spark.
Quad StreakQuad(Vector3 position, Vector3 velocity, float radius, float stretchSeconds, const Viewer& viewer) {
    const Vector3 halfStreak = velocity * (stretchSeconds / 2);
    const Vector3 toSide = Cross(halfStreak, position - viewer.position).Normalized() * radius;
    return {position, toSide, halfStreak + halfStreak.Normalized() * radius};
}

// A square that faces the camera. It is closer to the camera and smaller than the particle, but covers the same part of the image. Otherwise, the
// ground would cut off the lower half of a particle that lies on it.
Quad BillboardQuad(Vector3 position, float radius, float angleInDegrees, const Viewer& viewer) {
    const float distance = Distance(position, viewer.position);
    const float shift = std::min(radius, distance * 0.4f);
    const float drawnRadius = distance > 0 ? radius * (distance - shift) / distance : radius;
    const Vector3 drawnPosition = position + (viewer.position - position).Normalized() * shift;
    const float angle = angleInDegrees * degreesToRadians;
    const float cosine = std::cos(angle) * drawnRadius, sine = std::sin(angle) * drawnRadius;
    return {drawnPosition, viewer.right * cosine + viewer.up * sine, viewer.up * cosine - viewer.right * sine};
}

void AddParticle(Geometry& geometry, const ParticleEffect::Particle& particle, const ParticleEffect& effect, const Viewer& viewer) {
    const ParticleSettings& settings = effect.settings;
    Colour colour = CurrentColour(particle, settings);
    const float relativeAge = particle.age / particle.lifetime;
    const float sizeFactor = settings.sizeOverLife.keys.empty() ? 1 : settings.sizeOverLife.At(relativeAge);
    const float radius = particle.size / 2 * sizeFactor;
    if (colour.a < minVisibleAlpha || radius <= 0) return;

    Vector3 position = particle.position, velocity = particle.velocity;
    if (settings.movesWithObject) {
        position = effect.transform.ToWorldPoint(position);
        velocity = effect.transform.ToWorldDirection(velocity);
    }
    const float distance = Distance(position, viewer.position);
    colour.a *= OpacityAtDistance(distance);
    colour.a *= OpacityForSize(radius, distance);

    const bool isStreak = settings.stretch > 0;
    Quad quad = isStreak ? StreakQuad(position, velocity, radius, settings.stretch, viewer) : BillboardQuad(position, radius, particle.angle, viewer);
    quad.centre -= effect.transform.Position(); // the drawable's node is there
    geometry.AddQuad(quad, colour);
}

void UpdateParticles(ParticleEffect& effect, const Camera& camera) {
    if (effect.Particles().empty() || !effect.isShown) {
        if (effect.gpuResource) GetDynamicObject(effect.gpuResource).drawable->ClearParts();
        return;
    }
    const Viewer viewer{camera.transform.Position(), camera.transform.Right(), camera.transform.Up()};
    Geometry geometry;
    for (const ParticleEffect::Particle& particle : effect.Particles()) AddParticle(geometry, particle, effect, viewer);

    // OGRE sorts transparent objects by the distance of their nodes. So the node has to be at the effect's position.
    DynamicObject& object = GetDynamicObject(effect.gpuResource);
    object.drawable->node->setPosition(ToOgre(effect.transform.Position()));
    SetGeometry(object, std::move(geometry), effect.settings.material ? effect.settings.material.value : SoftSpotInAir(), effect.object.layer);
}

// ---- decals ----

// Moves the corners of a decal on the ground up to 0.3 m towards the camera. In the image, they stay where they are. But kerbs and bumps that rise
// above the decal don't hide it any more. The camera's position is relative to the decal.
void MoveTowardsCamera(Geometry& geometry, Vector3 cameraPosition) {
    constexpr float maxShift = 0.3f;            // metres
    constexpr float maxShiftedFraction = 0.15f; // of the distance to the camera
    for (MeshData::Vertex& corner : geometry.vertices) {
        const Vector3 toCamera = cameraPosition - corner.position;
        corner.position += toCamera * std::min(maxShift / std::max(toCamera.Length(), 0.01f), maxShiftedFraction);
    }
}

// Returns the factor for the opacity of a lamp's glow: 1 in front of the lamp, 0 beside and behind it, and a value in between where it fades.
float VisibilityOfLamp(const Transform& lamp, Vector3 cameraPosition) {
    constexpr float fullyVisibleFrom = 0.35f; // cosine of the angle between the lamp's direction and the direction to the camera
    const Vector3 toCamera = (cameraPosition - lamp.Position()).Normalized();
    return Clamp01(Dot(lamp.Forward(), toCamera) / fullyVisibleFrom);
}

void UpdateDecal(Decal& decal, const Camera& camera) {
    const Vector3 scale = decal.transform.Scale();
    const Transform& orientation = decal.facesCamera ? camera.transform : decal.transform;
    const Vector3 toRightEdge = orientation.Right() * (decal.size.x * scale.x / 2);
    const Vector3 toTopEdge = (decal.facesCamera ? orientation.Up() : orientation.Forward()) * (decal.size.y * scale.z / 2);
    float alpha = decal.colour.a * Clamp01(decal.fade);
    if (decal.isLamp) alpha *= VisibilityOfLamp(decal.transform, camera.transform.Position());
    Geometry geometry;
    if (alpha > minVisibleAlpha) geometry.AddQuad({{}, toRightEdge, toTopEdge}, decal.colour.WithAlpha(alpha));

    const Vector3 position = decal.transform.Position();
    if (!decal.facesCamera) MoveTowardsCamera(geometry, camera.transform.Position() - position);

    DynamicObject& object = GetDynamicObject(decal.gpuResource);
    object.drawable->node->setPosition(ToOgre(position));
    const std::shared_ptr<const Material>& defaultMaterial = decal.facesCamera ? SoftSpotInAir() : SoftSpotOnGround();
    SetGeometry(object, std::move(geometry), decal.material ? decal.material.value : defaultMaterial, decal.object.layer);
    for (const auto& part : object.drawable->Parts())
        if (part->surface.queue == OverlayQueue) part->surface.queue = GroundDecalQueue;
}

// ---- dynamic meshes ----

Geometry CopyGeometry(const DynamicMesh& mesh) {
    const bool areIndicesValid =
        mesh.indices.size() % 3 == 0 && std::ranges::all_of(mesh.indices, [&mesh](uint32_t index) { return index < mesh.vertices.size(); });
    if (areIndicesValid) return {mesh.vertices, mesh.indices};
    LogError(mesh.object.Path(), ": the indices of this DynamicMesh name vertices that are not there.");
    return {};
}

void UpdateDynamicMesh(DynamicMesh& mesh) {
    DynamicObject& object = GetDynamicObject(mesh.gpuResource);
    object.drawable->SetTransform(mesh.transform);
    const std::shared_ptr<const Material> material = mesh.material ? mesh.material.value : Material::Default();
    if (object.version != mesh.Version() || object.material != material) SetGeometry(object, CopyGeometry(mesh), material, mesh.object.layer);
    object.version = mesh.Version();
    for (const auto& part : object.drawable->Parts()) part->surface = GetSurface(*material); // the material may have changed
}

} // namespace

void UpdateDynamicGeometry() {
    for (DynamicMesh* mesh : DynamicMesh::running.All()) UpdateDynamicMesh(*mesh);
    const Camera* camera = Camera::Main();
    if (!camera) return;
    for (ParticleEffect* effect : ParticleEffect::running.All()) UpdateParticles(*effect, *camera);
    for (Decal* decal : Decal::running.All()) UpdateDecal(*decal, *camera);
}

} // namespace engine::ogre

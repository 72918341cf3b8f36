/*
 * Builds the triangles of particles, decals and dynamic meshes on the CPU and hands them to Ogre
 * shapes. UpdateLooseViews is the way in: it calls the Update that fits each running object, which
 * gathers a Geometry in the game's frame and passes it to Show. Show converts that to Ogre's
 * frame, writes the buffers and sets up the part to draw. What lasts between calls is the
 * LooseOnCard in the object's gpuResource. Particles and decals depend on the camera and are built
 * anew at each call, whereas a dynamic mesh is written again only after a change.
 */
#include "engine/render/ogre/LooseViews.h"

#include "engine/render/Camera.h"
#include "engine/render/Decal.h"
#include "engine/render/DynamicMesh.h"
#include "engine/render/ParticleEffect.h"
#include "engine/render/ogre/Shape.h"

#include <cmath>

namespace engine::ogre {

namespace {

class LooseOnCard : public GpuResource {
public:
    std::unique_ptr<Shape> shape;
    std::shared_ptr<const Material> material;
    // Version of the DynamicMesh whose triangles are in the buffers, or -1 if none have been
    // written. Particles and decals don't use it.
    int version = -1;
    void Release() override { shape.reset(); }
};

// Makes the card at first use, and the shape again after Release has dropped it. The cast is
// unchecked: the pointer passed in must be empty or hold a LooseOnCard.
LooseOnCard& CardOf(std::unique_ptr<GpuResource>& card) {
    if (!card) card = std::make_unique<LooseOnCard>();
    auto& loose = static_cast<LooseOnCard&>(*card);
    if (!loose.shape) {
        loose.shape = std::make_unique<Shape>(std::make_shared<Buffers>(Buffers::Layout::Mesh, true), *stage->scene);
        // New buffers are empty. With the old version kept, an unchanged DynamicMesh would not be
        // written into them.
        loose.version = -1;
    }
    return loose;
}

std::shared_ptr<const Material> SoftSpot(bool liesOnGround) {
    static const auto make = [](bool onGround) {
        const std::shared_ptr<Material> material = Material::Make("soft");
        material->SetFloat("_Smoothness", 1);
        material->SetFloat("_DepthBias", onGround ? 1 : 0);
        material->SetDoubleSided(true);
        return material;
    };
    static const std::shared_ptr<const Material> flying = make(false), lying = make(true);
    return liesOnGround ? lying : flying;
}

// Triangles in the game's frame, relative to the shape's node.
struct Geometry {
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;
    // The vectors right and up reach from the centre to the edges, so the quad is twice as long
    // each way. With right along +x and up along +y, the normal is -z. Corners run from lower left
    // over upper left and upper right to lower right, with v = 0 at the top.
    void AddQuad(Vector3 centre, Vector3 right, Vector3 up, const Colour& colour) {
        const uint32_t first = uint32_t(vertices.size());
        const Vector3 normal = Cross(up, right).Normalized();
        const uint32_t bytes = colour.ToBytes();
        vertices.push_back({centre - right - up, normal, {0, 1}, bytes});
        vertices.push_back({centre - right + up, normal, {0, 0}, bytes});
        vertices.push_back({centre + right + up, normal, {1, 0}, bytes});
        vertices.push_back({centre + right - up, normal, {1, 1}, bytes});
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(first + corner);
    }
};

// Takes the geometry by value because the conversion to Ogre's frame changes it in place. The
// bounds are gathered before that, so they are in the game's frame. Empty geometry leaves a shape
// without parts.
void Show(LooseOnCard& card, Geometry geometry, const std::shared_ptr<const Material>& material, const SceneObject& object) {
    // Starts at a real vertex. From zero, the bounds would also take in the node's origin, however
    // far away the triangles are.
    Bounds bounds{geometry.vertices.empty() ? Vector3{} : geometry.vertices.front().position, {}};
    for (const MeshData::Vertex& vertex : geometry.vertices) bounds.Include(vertex.position);
    ToOgreFrame(geometry.vertices, geometry.indices);
    card.material = material;
    card.shape->ClearParts();
    card.shape->buffers->Write(geometry.vertices.data(), geometry.vertices.size(), geometry.indices.data(), geometry.indices.size());
    if (!geometry.indices.empty()) card.shape->AddPart(0, geometry.indices.size(), SurfaceFor(*material));
    card.shape->SetBounds(bounds);
    card.shape->setVisibilityFlags(1u << object.layer);
}

// Spreads the colours evenly over 0 to 1. With three colours, a share of 0.75 gives place 1.5,
// halfway between the second and the third; a share of 1 stays on the last. The list must not be
// empty, as size() - 1 would wrap around.
Colour Over(const std::vector<Colour>& colours, float share) {
    const float place = Clamp01(share) * float(colours.size() - 1);
    const size_t index = std::min(size_t(place), colours.size() - 1), next = std::min(index + 1, colours.size() - 1);
    return Lerp(colours[index], colours[next], place - float(index));
}

void Update(ParticleEffect& effect, const Camera& camera) {
    if (effect.Particles().empty() || !effect.isShown) {
        // Clears what was drawn before. An effect that has no card yet doesn't get one just for
        // this.
        if (effect.gpuResource) CardOf(effect.gpuResource).shape->ClearParts();
        return;
    }
    LooseOnCard& card = CardOf(effect.gpuResource);
    const ParticleSettings& settings = effect.settings;
    // The node stands at the effect, which is what sorts it among other see-through things.
    const Vector3 origin = effect.transform.Position();
    const Quaternion view = camera.transform.Rotation();
    const Vector3 right = view * Vector3::Right(), up = view * Vector3::Up(), eye = camera.transform.Position();
    Geometry geometry;
    for (const ParticleEffect::Particle& particle : effect.Particles()) {
        const float share = particle.age / particle.lifetime;
        Colour colour = particle.colour;
        if (!settings.colourOverLife.empty()) {
            const Colour tint = Over(settings.colourOverLife, share);
            colour = {colour.r * tint.r, colour.g * tint.g, colour.b * tint.b, colour.a * tint.a};
        }
        if (!settings.alphaOverLife.keys.empty()) colour.a *= settings.alphaOverLife.At(share);
        const float half = particle.size / 2 * (settings.sizeOverLife.keys.empty() ? 1 : settings.sizeOverLife.At(share));
        // An alpha below 0.004 is about one step of a colour byte, too faint to be worth a quad.
        if (colour.a < 0.004f || half <= 0) continue;
        Vector3 place = particle.position, velocity = particle.velocity;
        // Such particles are stored relative to the effect; from here on, place and velocity are
        // in the world's frame for both kinds.
        if (settings.movesWithObject) {
            place = effect.transform.ToWorldPoint(place);
            velocity = effect.transform.ToWorldDirection(velocity);
        }
        // Drawn half its size closer to the eye, and as much smaller: it then doesn't cut through the ground it lies on.
        const float away = Distance(place, eye), pull = settings.stretch > 0 ? 0 : std::min(half, away * 0.4f);
        constexpr float gone = 0.8f, whole = 2.6f; // m from the eye, so that a puff that passes it doesn't cover the picture
        // At 1.7 m from the eye, for example, half of the alpha is left.
        colour.a *= Clamp01((away - gone) / (whole - gone));
        constexpr float large = 0.15f, huge = 0.45f, faintest = 0.15f; // of the picture's height: one sees the road through what is so close
        colour.a *= Lerp(1, faintest, (half / away - large) / (huge - large));
        // Keeps the size in the picture: with half = 1 at 10 m, pull is 1 and shrunk is 0.9, and
        // 0.9 / 9 equals 1 / 10.
        const float shrunk = away > 0 ? half * (away - pull) / away : half;
        place += (eye - place).Normalized() * pull;
        if (settings.stretch > 0) {
            const Vector3 along = velocity * (settings.stretch / 2);
            // Perpendicular to both the flight and the line of sight, so the streak turns its
            // broad side to the eye. Its half length is speed * stretch / 2 plus half: 10 m/s,
            // stretch 0.1 and half 0.2 give 0.7 m.
            const Vector3 side = Cross(along, place - eye).Normalized() * half;
            geometry.AddQuad(place - origin, side, along + along.Normalized() * half, colour);
        } else {
            const float turn = particle.angle * degreesToRadians, c = std::cos(turn) * shrunk, s = std::sin(turn) * shrunk;
            geometry.AddQuad(place - origin, right * c + up * s, up * c - right * s, colour);
        }
    }
    // Only the position goes to the node, as the corners already contain rotation and scale.
    card.shape->node->setPosition(ToOgre(origin));
    Show(card, std::move(geometry), settings.material ? settings.material.value : SoftSpot(false), effect.object);
}

void Update(Decal& decal, const Camera& camera) {
    LooseOnCard& card = CardOf(decal.gpuResource);
    Geometry geometry;
    const Vector3 scale = decal.transform.Scale();
    const Quaternion turn = decal.facesCamera ? camera.transform.Rotation() : decal.transform.Rotation();
    // A lying decal spans its own right and forward axes, which is why size.y goes with scale.z.
    const Vector3 up = decal.facesCamera ? turn * Vector3::Up() : turn * Vector3::Forward();
    const float alpha = decal.colour.a * Clamp01(decal.fade);
    if (alpha > 0.004f)
        geometry.AddQuad({}, turn * Vector3::Right() * (decal.size.x * scale.x / 2), up * (decal.size.y * scale.z / 2), decal.colour.WithAlpha(alpha));
    // One that lies is drawn a little closer to the eye, where it covers the same of the picture: kerbs and crests that
    // stand out of its plane then don't cut it off.
    const Vector3 origin = decal.transform.Position(), eye = camera.transform.Position() - origin;
    for (MeshData::Vertex& corner : geometry.vertices) {
        const Vector3 towardsEye = eye - corner.position;
        // Moves each corner along its own line of sight: 0.3 m from 2 m onwards, and 15 % of the
        // distance when nearer. The 0.01 prevents a division by zero.
        if (!decal.facesCamera) corner.position += towardsEye * std::min(0.3f / std::max(towardsEye.Length(), 0.01f), 0.15f);
    }
    card.shape->node->setPosition(ToOgre(origin));
    Show(card, std::move(geometry), decal.material ? decal.material.value : SoftSpot(!decal.facesCamera), decal.object);
    // Has to follow Show, which makes the parts anew with the queue that SurfaceFor chose.
    for (const auto& part : card.shape->Parts())
        if (part->surface.queue == MarkQueue) part->surface.queue = GroundMarkQueue;
}

// The vertices stay relative to the object and the node carries its whole transform, so moving the
// mesh doesn't rewrite the buffers.
void Update(DynamicMesh& mesh) {
    LooseOnCard& card = CardOf(mesh.gpuResource);
    const std::shared_ptr<const Material> material = mesh.material ? mesh.material.value : Material::Default();
    const Vector3 scale = mesh.transform.Scale();
    card.shape->node->setPosition(ToOgre(mesh.transform.Position()));
    card.shape->node->setOrientation(ToOgre(mesh.transform.Rotation()));
    card.shape->node->setScale(scale.x, scale.y, scale.z);
    if (card.version != mesh.Version() || card.material != material) {
        // An index past the last vertex would make the GPU read outside the buffer, so a faulty
        // mesh is replaced by an empty one.
        const bool isWhole =
            mesh.indices.size() % 3 == 0 && std::all_of(mesh.indices.begin(), mesh.indices.end(), [&](uint32_t index) { return index < mesh.vertices.size(); });
        if (!isWhole) LogError(mesh.object.Path(), ": the indices of this DynamicMesh name vertices that are not there.");
        Show(card, isWhole ? Geometry{mesh.vertices, mesh.indices} : Geometry{}, material, mesh.object);
    }
    // Also stored for a faulty mesh, so that the error isn't logged again at each call.
    card.version = mesh.Version();
    // Done at each call, so the surface follows the material even while the triangles stay.
    for (const auto& part : card.shape->Parts()) part->surface = SurfaceFor(*material);
}

} // namespace

// Dynamic meshes come before the camera check because they don't need one. Without a main camera,
// particles and decals keep their last triangles.
void UpdateLooseViews() {
    for (DynamicMesh* mesh : DynamicMesh::running.All()) Update(*mesh);
    const Camera* camera = Camera::Main();
    if (!camera) return;
    for (ParticleEffect* effect : ParticleEffect::running.All()) Update(*effect, *camera);
    for (Decal* decal : Decal::running.All()) Update(*decal, *camera);
}

} // namespace engine::ogre

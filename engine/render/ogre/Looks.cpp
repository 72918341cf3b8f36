/*
 * Merges pieces with like materials into few draws. While OGRE gathers a picture, Look::Add passes
 * each part to the batch for its technique and queue, which moves the triangles into world space
 * and leaves out those facing away. The first visible piece puts the batch into the render queue,
 * and the buffers are written when OGRE asks for the render operation, so all pieces must have
 * been added by then. A shared counter tells batches when a new picture begins.
 */
#include "engine/render/ogre/Looks.h"

namespace engine::ogre {

namespace {

// Tells the pictures apart that are drawn one after the other.
class PictureCounter : public Ogre::SceneManager::Listener {
public:
    // Starts at 1 while a batch starts at 0, so a new batch always sees a new picture at its first
    // piece.
    uint64_t picture = 1;
    // OGRE calls this before each search for visible objects, shadow textures included, so shadows
    // and the main view don't mix in a batch.
    void preFindVisibleObjects(Ogre::SceneManager*, Ogre::SceneManager::IlluminationRenderStage, Ogre::Viewport*) override { ++picture; }
};
PictureCounter counter;

// Multiplies byte by byte, with 255 as one, and 127 added for rounding: 128 by 128 gives 16511 /
// 255 = 64, and 255 leaves the other byte as it is.
uint32_t Tinted(uint32_t colour, uint32_t tint) {
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) result |= ((colour >> shift & 0xFF) * (tint >> shift & 0xFF) + 127) / 255 << shift;
    return result;
}

MeshData::Vertex Placed(const MeshData::Vertex& source, const Ogre::Affine3& place, uint32_t tint) {
    const auto turned = [&](Vector3 v, int row) { return place[row][0] * v.x + place[row][1] * v.y + place[row][2] * v.z; };
    const Vector3 p = source.position, n = source.normal;
    return {{turned(p, 0) + place[0][3], turned(p, 1) + place[1][3], turned(p, 2) + place[2][3]},
            {turned(n, 0), turned(n, 1), turned(n, 2)},
            source.uv,
            tint == 0xFFFFFFFFu ? source.colour : Tinted(source.colour, tint)};
}

// Infinitely far away for a camera without perspective.
Ogre::Vector4 EyeOf(const Ogre::Camera& camera) {
    // The fourth part is 1 for a place and 0 for a direction. In the dot product with a plane, a 0
    // drops the plane's distance, so only the triangle's facing counts.
    if (camera.getProjectionType() == Ogre::PT_PERSPECTIVE) return Ogre::Vector4(camera.getDerivedPosition());
    return Ogre::Vector4(-camera.getDerivedDirection(), 0);
}

// All casters look the same to the light.
Look& CasterLook(bool isDoubleSided) {
    // Two looks serve every caster, made on first use, so shadows need few batches however many
    // materials there are.
    static const auto make = [](bool doubleSided) {
        const std::shared_ptr<Material> material = Material::Make();
        material->SetDoubleSided(doubleSided);
        return std::make_unique<Look>(*material);
    };
    static const std::unique_ptr<Look> closed = make(false), open = make(true);
    return isDoubleSided ? *open : *closed;
}

} // namespace

class Look::Batch : public Ogre::Renderable {
public:
    Batch(const Surface& surface, unsigned short technique, uint8_t queue) : queue(queue), surface(surface), technique(technique) {}
    bool IsFor(unsigned short otherTechnique, uint8_t otherQueue) const { return technique == otherTechnique && queue == otherQueue; }

    // True for the first of this picture.
    bool Add(const Piece& piece, const Shape& shape, uint32_t tint) {
        // Starts over without freeing memory. The first shape of the picture also lends its lights
        // to the whole batch.
        if (picture != counter.picture) {
            picture = counter.picture;
            vertexCount = indexCount = 0;
            isWritten = false;
            lit = &shape;
        }
        const bool wasEmpty = indexCount == 0;
        const Ogre::Affine3& place = shape._getParentNodeFullTransform();
        const bool isMirrored = place.determinant() < 0, hasBack = surface.material->getTechnique(0)->getPass(0)->getCullingMode() == Ogre::CULL_NONE;
        // The eye is brought into the piece's own space, so the planes needn't be transformed. For
        // double-sided materials it is zero, which makes each dot product 0 and keeps every
        // triangle.
        const Ogre::Vector4 eye = hasBack ? Ogre::Vector4::ZERO : place.inverse() * EyeOf(*shape.camera);
        // Makes room for the whole piece before the loop, so the pointer to the corners stays
        // valid. Half as much again is added: a need of 300 gives 450.
        if (vertices.size() < vertexCount + piece.vertices.size()) vertices.resize((vertexCount + piece.vertices.size()) * 3 / 2);
        if (indices.size() < indexCount + piece.indices.size()) indices.resize((indexCount + piece.indices.size()) * 3 / 2);
        // The largest number means not placed yet. Vertices are copied when a kept triangle first
        // uses them, so those of hidden triangles cost nothing.
        places.assign(piece.vertices.size(), UINT32_MAX);
        for (size_t triangle = 0; triangle < piece.planes.size(); ++triangle) {
            if (piece.planes[triangle].dotProduct(eye) < -1e-4f) continue;
            uint32_t* corners = indices.data() + indexCount;
            for (size_t i = 0; i < 3; ++i) {
                const uint32_t index = piece.indices[triangle * 3 + i];
                if (places[index] == UINT32_MAX) {
                    places[index] = uint32_t(vertexCount);
                    vertices[vertexCount++] = Placed(piece.vertices[index], place, tint);
                }
                corners[i] = places[index];
            }
            // A mirroring transform turns the winding round; swapping two corners restores it.
            if (isMirrored) std::swap(corners[0], corners[1]);
            indexCount += 3;
        }
        // A piece without visible triangles leaves the batch empty, so the next one can still be
        // the first. Thus a batch is queued at most once for each picture, and not while empty.
        return wasEmpty && indexCount > 0;
    }

    const uint8_t queue;

private:
    const Ogre::MaterialPtr& getMaterial() const override { return surface.material; }
    Ogre::Technique* getTechnique() const override { return surface.material->getTechnique(technique); }
    void getRenderOperation(Ogre::RenderOperation& operation) override {
        // OGRE may ask several times for one picture, but the upload is needed once.
        if (!isWritten) buffers.Write(vertices.data(), vertexCount, indices.data(), indexCount);
        isWritten = true;
        range.indexBuffer = buffers.indices;
        range.indexCount = indexCount;
        operation.vertexData = &buffers.vertexData;
        operation.indexData = &range;
        operation.useIndexes = true;
        operation.operationType = Ogre::RenderOperation::OT_TRIANGLE_LIST;
    }
    // The vertices are in world space already.
    void getWorldTransforms(Ogre::Matrix4* transform) const override { *transform = Ogre::Matrix4::IDENTITY; }
    Ogre::Real getSquaredViewDepth(const Ogre::Camera*) const override { return 0; }
    const Ogre::LightList& getLights() const override { return lit->queryLights(); }

    const Surface surface;
    const unsigned short technique;
    const Shape* lit = nullptr;
    std::vector<MeshData::Vertex> vertices; // these two only grow
    std::vector<uint32_t> indices;
    std::vector<uint32_t> places; // of a piece's vertices among these
    size_t vertexCount = 0, indexCount = 0;
    uint64_t picture = 0;
    bool isWritten = false;
    Buffers buffers{Buffers::Layout::Mesh, true};
    Ogre::IndexData range;
};

// The copy is independent of the original. Its colour is white because each part's tint goes into
// its vertices, which lets parts of different colours share a draw.
Look::Look(const Material& like) : material(like.Copy()) { material->SetColour("_BaseColor", Colour::White()); }
// Stands here because destroying the batches needs the complete Batch class.
Look::~Look() = default;
void Look::Release() { batches.clear(); }

void Look::Add(const Shape::Part& part, Ogre::RenderQueue& queue) {
    const bool isShadow = stage->scene->_getCurrentRenderStage() == Ogre::SceneManager::IRS_RENDER_TO_TEXTURE;
    // Shadow pictures go to the shared caster look. The comparison with this ends the recursion
    // once that look is reached.
    if (isShadow && this != &CasterLook(material->IsDoubleSided())) return CasterLook(material->IsDoubleSided()).Add(part, queue);
    const unsigned short technique = part.TechniqueNumber();
    auto batch = std::find_if(batches.begin(), batches.end(), [&](const auto& known) { return known->IsFor(technique, part.surface.queue); });
    if (batch == batches.end()) {
        if (batches.empty()) {
            // Removing the counter first keeps it registered once, however many looks get their
            // first batch. Twice would count each picture double.
            stage->scene->removeListener(&counter);
            stage->scene->addListener(&counter);
        }
        batch = batches.insert(batch, std::make_unique<Batch>(SurfaceFor(*material), technique, part.surface.queue));
    }
    // Later pieces of the same picture need no queueing, as they join a batch that is already
    // there.
    if ((*batch)->Add(*part.piece, *part.shape, part.surface.tint)) queue.addRenderable(batch->get(), part.surface.queue, part.surface.priority);
}

// The list holds looks weakly, so one lives as long as somebody uses it. The search is linear, so
// callers should keep the result.
std::shared_ptr<Look> LookOf(const Material& material) {
    static std::vector<std::weak_ptr<Look>> looks;
    std::erase_if(looks, [](const auto& look) { return look.expired(); });
    for (const auto& known : looks)
        if (const std::shared_ptr<Look> look = known.lock(); look->material->IsLike(material)) {
            SurfaceFor(*look->material); // lamps may have been lit since
            return look;
        }
    const auto made = std::make_shared<Look>(material);
    looks.push_back(made);
    return made;
}

} // namespace engine::ogre

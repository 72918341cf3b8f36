/*
 * Puts vertices and triangles into OGRE hardware buffers and draws ranges of them as movable
 * objects. BuffersOf turns a mesh into OGRE's frame once and shares the result among the shapes
 * that show it; other buffers are filled directly through Write. A Shape hangs on a scene node of
 * its own and holds parts, each a range of the index buffer with a surface. For a camera, OGRE
 * calls _notifyCurrentCamera, which decides whether the shape is worth drawing, then isVisible,
 * which reports that, then _updateRenderQueue, which queues the parts.
 */
#include "engine/render/ogre/Shape.h"

#include "engine/render/UiPicture.h"
#include "engine/render/ogre/Looks.h"

#include <cmath>
#include <unordered_map>

namespace engine::ogre {

// ---- buffers ----

Buffers::Buffers(Layout layout, bool isRewritten)
    : usage(isRewritten ? Ogre::HardwareBuffer::HBU_DYNAMIC_WRITE_ONLY_DISCARDABLE : Ogre::HardwareBuffer::HBU_STATIC_WRITE_ONLY) {
    struct Element {
        size_t offset;
        Ogre::VertexElementType type;
        Ogre::VertexElementSemantic meaning;
        unsigned short index;
    };
    static const std::vector<Element> mesh = {{offsetof(MeshData::Vertex, position), Ogre::VET_FLOAT3, Ogre::VES_POSITION, 0},
                                              {offsetof(MeshData::Vertex, normal), Ogre::VET_FLOAT3, Ogre::VES_NORMAL, 0},
                                              {offsetof(MeshData::Vertex, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES, 0},
                                              {offsetof(MeshData::Vertex, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE, 0}};
    static const std::vector<Element> ui = {{offsetof(UiPicture::Vertex, position), Ogre::VET_FLOAT2, Ogre::VES_POSITION, 0},
                                            {offsetof(UiPicture::Vertex, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES, 0},
                                            {offsetof(UiPicture::Vertex, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE, 0}};
    vertexBytes = layout == Layout::Mesh ? sizeof(MeshData::Vertex) : sizeof(UiPicture::Vertex);
    for (const Element& element : layout == Layout::Mesh ? mesh : ui)
        vertexData.vertexDeclaration->addElement(0, element.offset, element.type, element.meaning, element.index);
}

// Reuses the hardware buffers while the data fits. A rewritten buffer grows with half as much room
// again, 100 vertices making room for 150, so that slow growth doesn't allocate each time. Growing
// replaces the index buffer, and AddPart copies the pointer to it, so add parts after writing.
void Buffers::Write(const void* vertices, size_t vertexCount, const uint32_t* newIndices, size_t indexCount) {
    vertexData.vertexCount = vertexCount;
    if (!vertexCount || !indexCount) return;
    auto& manager = Ogre::HardwareBufferManager::getSingleton();
    const bool isRewritten = usage != Ogre::HardwareBuffer::HBU_STATIC_WRITE_ONLY;
    const auto roomFor = [&](size_t count) { return isRewritten ? count + count / 2 : count; };
    if (vertexCount > vertexCapacity) {
        vertexCapacity = roomFor(vertexCount);
        vertexData.vertexBufferBinding->setBinding(0, manager.createVertexBuffer(vertexBytes, vertexCapacity, usage));
    }
    if (indexCount > indexCapacity) {
        indexCapacity = roomFor(indexCount);
        indices = manager.createIndexBuffer(Ogre::HardwareIndexBuffer::IT_32BIT, indexCapacity, usage);
    }
    vertexData.vertexBufferBinding->getBuffer(0)->writeData(0, vertexCount * vertexBytes, vertices, isRewritten);
    indices->writeData(0, indexCount * 4, newIndices, isRewritten);
}

// Flipping z mirrors the mesh, which would turn its triangles inside out, so two corners of each
// are swapped as well. The position (1, 2, 3) becomes (1, 2, -3); a second call would undo the
// first.
void ToOgreFrame(std::vector<MeshData::Vertex>& vertices, std::vector<uint32_t>& indices) {
    for (MeshData::Vertex& vertex : vertices) {
        vertex.position.z = -vertex.position.z;
        vertex.normal.z = -vertex.normal.z;
    }
    for (size_t i = 0; i + 2 < indices.size(); i += 3) std::swap(indices[i + 1], indices[i + 2]);
}

namespace {
struct KnownMesh {
    std::weak_ptr<const MeshData> mesh;
    std::shared_ptr<Buffers> buffers;
};
std::unordered_map<const MeshData*, KnownMesh> knownMeshes;
} // namespace

// Gives a part its own small vertex list, numbering vertices in order of first use: indices 7, 9,
// 7 become 0, 1, 0. Past 3000 distinct vertices the result is empty, which _updateRenderQueue
// takes as a sign to queue the part by itself. The number of indices must be a multiple of three.
static Piece PieceOf(const std::vector<MeshData::Vertex>& vertices, std::span<const uint32_t> indices) {
    constexpr size_t most = 3000; // vertices
    Piece piece;
    std::unordered_map<uint32_t, uint32_t> places;
    for (const uint32_t index : indices) {
        const auto [place, isNew] = places.emplace(index, uint32_t(piece.vertices.size()));
        if (isNew) piece.vertices.push_back(vertices[index]);
        if (piece.vertices.size() > most) return {};
        piece.indices.push_back(place->second);
    }
    for (size_t i = 0; i < piece.indices.size(); i += 3) {
        const auto corner = [&](size_t number) { return piece.vertices[piece.indices[i + number]].position; };
        // The plane is the unit normal and an offset that makes points on the triangle come out as
        // 0: one facing up at height 2 gives (0, 1, 0, -2), and a point at height 5 then yields 3.
        const Vector3 front = Cross(corner(1) - corner(0), corner(2) - corner(0)).Normalized();
        piece.planes.emplace_back(front.x, front.y, front.z, -Dot(front, corner(0)));
    }
    return piece;
}

std::shared_ptr<Buffers> BuffersOf(const std::shared_ptr<const MeshData>& mesh) {
    KnownMesh& known = knownMeshes[mesh.get()];
    // The key is a bare address, which a new mesh can get after an old one is gone. Comparing the
    // locked pointer tells the two apart and causes a rebuild.
    if (known.mesh.lock() == mesh) return known.buffers;
    std::vector<MeshData::Vertex> vertices = mesh->vertices;
    std::vector<uint32_t> indices;
    for (const MeshData::Part& part : mesh->parts) indices.insert(indices.end(), part.indices.begin(), part.indices.end());
    ToOgreFrame(vertices, indices);
    known.mesh = mesh;
    known.buffers = std::make_shared<Buffers>(Buffers::Layout::Mesh, false);
    known.buffers->Write(vertices.data(), vertices.size(), indices.data(), indices.size());
    size_t first = 0;
    for (const MeshData::Part& part : mesh->parts) {
        known.buffers->pieces.push_back(PieceOf(vertices, {indices.data() + first, part.indices.size()}));
        first += part.indices.size();
    }
    const std::shared_ptr<Buffers> made = known.buffers;
    // Sweeps out dead meshes when one is added, so that finding a known mesh stays cheap. The new
    // entry survives because the caller holds its mesh.
    std::erase_if(knownMeshes, [](const auto& entry) { return entry.second.mesh.expired(); });
    return made;
}

void ForgetMeshes() { knownMeshes.clear(); }

// ---- shapes ----

void Shape::Part::getRenderOperation(Ogre::RenderOperation& operation) {
    operation.vertexData = &shape->buffers->vertexData;
    operation.indexData = &range;
    operation.useIndexes = true;
    operation.operationType = Ogre::RenderOperation::OT_TRIANGLE_LIST;
}

void Shape::Part::getWorldTransforms(Ogre::Matrix4* transform) const {
    *transform = shape->hasPlacement ? shape->placement : Ogre::Matrix4(shape->_getParentNodeFullTransform());
}

// Picks the technique without shadows for shapes beyond shadowReach, unless the material has just
// one technique. Sky::Update sets the reach to 0 when the sun casts no shadows, and since no
// distance is below 0, materials with a choice then go without.
unsigned short Shape::Part::TechniqueNumber() const {
    const bool isShaded = surface.material->getNumTechniques() == 1 || (shape->receivesShadows && shape->distance < shadowReach);
    return isShaded ? inShadows : outOfShadows;
}

Ogre::Real Shape::Part::getSquaredViewDepth(const Ogre::Camera* camera) const { return shape->node->getSquaredViewDepth(camera); }

bool Shape::Part::preRender(Ogre::SceneManager*, Ogre::RenderSystem* system) {
    if (prepare) prepare(*system);
    return true;
}

Shape::Shape(std::shared_ptr<Buffers> buffers, Ogre::SceneManager& manager) : buffers(std::move(buffers)) {
    node = manager.getRootSceneNode()->createChildSceneNode();
    node->attachObject(this);
    mCastShadows = false;
}

Shape::~Shape() {
    node->detachObject(this);
    node->getCreator()->destroySceneNode(node);
}

Shape::Part& Shape::AddPart(size_t firstIndex, size_t indexCount, const Surface& surface) {
    // Each part has its own allocation, so that the returned reference and the pointers in OGRE's
    // render queue hold when the vector grows.
    Part& part = *parts.emplace_back(std::make_unique<Part>());
    part.shape = this;
    part.surface = surface;
    part.range.indexBuffer = buffers->indices;
    part.range.indexStart = firstIndex;
    part.range.indexCount = indexCount;
    return part;
}

void Shape::SetInScene(bool isInScene) {
    if (isInScene == IsInScene()) return;
    Ogre::Node* root = node->getCreator()->getRootSceneNode();
    isInScene ? root->addChild(node) : void(root->removeChild(node));
}

void Shape::SetBounds(const Bounds& bounds) {
    const Ogre::Vector3 centre = ToOgre(bounds.centre), half(bounds.extents.x, bounds.extents.y, bounds.extents.z);
    box.setExtents(centre - half, centre + half);
    radius = centre.length() + half.length();
    if (mParentNode) mParentNode->needUpdate();
}

void Shape::SetBoundless() {
    box.setInfinite();
    radius = 1e6f;
    if (mParentNode) mParentNode->needUpdate();
}

const Ogre::String& Shape::getMovableType() const {
    static const Ogre::String type = "Shape";
    return type;
}

void Shape::_notifyCurrentCamera(Ogre::Camera* camera) {
    MovableObject::_notifyCurrentCamera(camera);
    this->camera = camera;
    const Ogre::Camera& eye = *camera->getLodCamera(); // the light's own camera sees for another one
    const bool isShadow = &eye != camera;
    isFitting = (isScenery || !onlyScenery) && (!fits || fits(eye, isShadow));
    if (!isFitting) return;
    distance = box.isFinite() ? float(getWorldBoundingBox().distance(camera->getDerivedPosition())) : 0;
    // Small things need no shadow from far, and nothing needs to be drawn that is no larger than a pixel or two.
    if (box.isFinite() && eye.getProjectionType() == Ogre::PT_PERSPECTIVE) {
        // Half the height that the view covers at that distance. With a 90 degree view at 100 m it
        // is 100 m, so a shape needs a radius above 0.6 m to be drawn and above 3 m to cast a
        // shadow.
        const float away = float((getWorldBoundingBox().getCenter() - eye.getDerivedPosition()).length()) * std::tan(float(eye.getFOVy().valueRadians()) / 2);
        isFitting = radius > away * (isShadow ? 0.03f : 0.006f);
    }
}

void Shape::_updateRenderQueue(Ogre::RenderQueue* queue) {
    // Near things first: what they hide costs no pixels.
    constexpr float step = 15; // m
    const bool isSolid = !parts.empty() && (parts.front()->surface.queue == SolidQueue || parts.front()->surface.queue == DetailedQueue) && !hasPlacement;
    // Added to the priority in steps of 15 m, up to 30 steps, and OGRE draws lower priorities
    // first: a shape 100 m away gets 6. The first part decides for the whole shape whether this
    // applies.
    const int nearness = isSolid ? int(std::min(distance / step, 30.0f)) : 0;
    for (const auto& part : parts) {
        if (part->surface.look && part->piece && !part->piece->indices.empty()) part->surface.look->Add(*part, *queue);
        else if (part->range.indexCount) queue->addRenderable(part.get(), part->surface.queue, uint16_t(part->surface.priority + nearness));
    }
}

void Shape::visitRenderables(Ogre::Renderable::Visitor* visitor, bool) {
    for (const auto& part : parts) visitor->visit(part.get(), 0, false);
}

} // namespace engine::ogre

/*
 * Merges static mesh parts into one drawable per 80 m square, material, layer and pair of shadow
 * flags, and keeps those drawables in step as pieces come and go. Add files a piece under its
 * block and marks the block as changed, and so does destroying the piece's handle. Nothing is
 * built until Update, which drops empty blocks and builds the changed ones, so many changes
 * between two Updates cost one build per block. The functions share the global block map without a
 * lock, so they belong on one thread.
 */
#include "engine/render/ogre/Scenery.h"

#include <cmath>
#include <map>
#include <tuple>

namespace engine::ogre {

// The flags, layer and material repeat what is in the block's key, so that BuildBlock needs
// nothing but the block. Holding the material here also keeps its address from being reused while
// the key contains it.
struct Block {
    std::shared_ptr<const Material> material;
    std::map<int, Scenery::Piece> pieces; // the keys are the ids of the PieceHandles
    std::unique_ptr<Drawable> drawable;
    bool castsShadows, receivesShadows;
    int layer;
    bool isChanged = true; // true until the block is built again
};

namespace {

constexpr float blockSize = 80; // metres; small enough that many blocks are outside the camera's view

// Material, layer, castsShadows, receivesShadows, and the position of the block in units of blockSize.
using BlockKey = std::tuple<const Material*, int, bool, bool, int, int>;
std::map<BlockKey, std::unique_ptr<Block>> blocks;
int lastPieceId = 0;

// The result is in world coordinates.
void AppendPiece(const Scenery::Piece& piece, std::vector<MeshData::Vertex>& vertices, std::vector<uint32_t>& indices) {
    const std::vector<uint32_t>& pieceIndices = piece.mesh->parts[piece.part].indices;
    const bool isMirrored = piece.scale.x * piece.scale.y * piece.scale.z < 0;
    const auto inverse = [](float scale) { return scale == 0 ? 0 : 1 / scale; };
    // Normals scale by the inverse, or they would tilt off a stretched surface: with scale (2, 1,
    // 1) a normal's x is halved. A flattened axis gets 0 instead of infinity.
    const Vector3 normalScale{inverse(piece.scale.x), inverse(piece.scale.y), inverse(piece.scale.z)};

    constexpr uint32_t notAdded = UINT32_MAX;
    std::vector<uint32_t> newIndices(piece.mesh->vertices.size(), notAdded); // maps indices of the piece's mesh to indices of `vertices`
    const auto appendCorner = [&](uint32_t pieceIndex) {
        uint32_t& newIndex = newIndices[pieceIndex];
        if (newIndex == notAdded) {
            newIndex = uint32_t(vertices.size());
            MeshData::Vertex vertex = piece.mesh->vertices[pieceIndex];
            vertex.position = piece.position + piece.rotation * (piece.scale * vertex.position);
            vertex.normal = (piece.rotation * (normalScale * vertex.normal)).Normalized();
            vertices.push_back(vertex);
        }
        indices.push_back(newIndex);
    };
    for (size_t i = 0; i + 2 < pieceIndices.size(); i += 3) {
        appendCorner(pieceIndices[i]);
        // Mirroring turns triangles inside out. Swapping two corners turns them back.
        appendCorner(pieceIndices[isMirrored ? i + 2 : i + 1]);
        appendCorner(pieceIndices[isMirrored ? i + 1 : i + 2]);
    }
}

void BuildBlock(Block& block) {
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;
    for (const auto& [id, piece] : block.pieces) AppendPiece(piece, vertices, indices);
    // Cleared before the early return, so that a block without triangles isn't built again each
    // frame; it simply has no drawable.
    block.isChanged = false;
    block.drawable.reset();
    if (indices.empty()) return;

    // Starts at a real vertex, since starting at the origin would stretch a distant block's bounds
    // to there. This comes before the conversion, while the positions are still in the game's
    // coordinates.
    Bounds bounds{vertices.front().position, {}};
    for (const MeshData::Vertex& vertex : vertices) bounds.Include(vertex.position);
    ConvertToOgreCoordinates(vertices, indices);
    const auto gpuMesh = std::make_shared<GpuMesh>(GpuMesh::VertexLayout::Mesh, GpuMesh::Usage::Static);
    gpuMesh->Write(vertices, indices);

    block.drawable = std::make_unique<Drawable>(gpuMesh, *stage->scene);
    block.drawable->AddPart(0, indices.size(), GetSurface(*block.material));
    block.drawable->isScenery = true;
    block.drawable->SetBounds(bounds);
    block.drawable->setCastShadows(block.castsShadows && !block.material->HasKeyword("NO_SHADOW"));
    block.drawable->receivesShadows = block.receivesShadows;
    block.drawable->setVisibilityFlags(1u << block.layer);
}

} // namespace

Scenery::PieceHandle::~PieceHandle() {
    block->pieces.erase(id);
    block->isChanged = true;
}

std::unique_ptr<Scenery::PieceHandle> Scenery::Add(Piece piece, const MeshView& view, std::shared_ptr<const Material> material) {
    const Vector3 centre = view.WorldBounds().centre;
    // Rounds down instead of towards zero: x = -10 gives column -1, while a cast alone would give
    // 0 and make the squares at the origin twice as wide.
    const int column = int(std::floor(centre.x / blockSize));
    const int row = int(std::floor(centre.z / blockSize));
    std::unique_ptr<Block>& block = blocks[BlockKey{material.get(), view.object.layer, view.castsShadows, view.receivesShadows, column, row}];
    if (!block) {
        block = std::make_unique<Block>();
        block->castsShadows = view.castsShadows;
        block->receivesShadows = view.receivesShadows;
        block->layer = view.object.layer;
        block->material = std::move(material);
    }
    ++lastPieceId;
    block->pieces.emplace(lastPieceId, std::move(piece));
    block->isChanged = true;

    auto handle = std::make_unique<PieceHandle>();
    handle->block = block.get();
    handle->id = lastPieceId;
    return handle;
}

void Scenery::Update() {
    // A living handle keeps its piece in the block, so no block that a handle points to is dropped
    // here.
    std::erase_if(blocks, [](const auto& entry) { return entry.second->pieces.empty(); });
    for (const auto& [key, block] : blocks) {
        if (block->isChanged) BuildBlock(*block);
        else if (block->drawable) block->drawable->Parts().front()->surface = GetSurface(*block->material); // the material may have changed
    }
}

size_t Scenery::BlockCount() { return blocks.size(); }

void Scenery::Clear() { blocks.clear(); }

} // namespace engine::ogre

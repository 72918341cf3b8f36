#include "engine/render/ogre/Scenery.h"

#include <cmath>

namespace engine::ogre {

struct Block {
    std::shared_ptr<const Material> material;
    std::map<int, Scenery::Piece> pieces;
    std::unique_ptr<Shape> shape;
    bool castsShadows, receivesShadows;
    int layer;
    bool isChanged = true;
};

namespace {

constexpr float blockSize = 80; // m; small enough to leave out what is beside the camera

using Key = std::tuple<const Material*, int, bool, bool, int, int>;
std::map<Key, std::unique_ptr<Block>> blocks;
int lastId = 0;

void Append(const Scenery::Piece& piece, std::vector<MeshData::Vertex>& vertices, std::vector<uint32_t>& indices) {
    const std::vector<uint32_t>& source = piece.mesh->parts[piece.part].indices;
    std::vector<uint32_t> places(piece.mesh->vertices.size(), UINT32_MAX);
    const bool isMirrored = piece.scale.x * piece.scale.y * piece.scale.z < 0;
    const auto inverse = [](float scale) { return scale == 0 ? 0 : 1 / scale; };
    const Vector3 normalScale{inverse(piece.scale.x), inverse(piece.scale.y), inverse(piece.scale.z)};
    for (size_t i = 0; i < source.size(); ++i) {
        const uint32_t index = source[isMirrored ? i / 3 * 3 + (3 - i % 3) % 3 : i];
        if (places[index] == UINT32_MAX) {
            places[index] = uint32_t(vertices.size());
            MeshData::Vertex vertex = piece.mesh->vertices[index];
            vertex.position = piece.position + piece.rotation * (piece.scale * vertex.position);
            vertex.normal = (piece.rotation * (normalScale * vertex.normal)).Normalized();
            vertices.push_back(vertex);
        }
        indices.push_back(places[index]);
    }
}

void Build(Block& block) {
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;
    for (const auto& [id, piece] : block.pieces) Append(piece, vertices, indices);
    block.isChanged = false;
    block.shape.reset();
    if (indices.empty()) return;
    Bounds bounds{vertices.front().position, {}};
    for (const MeshData::Vertex& vertex : vertices) bounds.Include(vertex.position);
    ToOgreFrame(vertices, indices);
    const auto buffers = std::make_shared<Buffers>(Buffers::Layout::Mesh, false);
    buffers->Write(vertices.data(), vertices.size(), indices.data(), indices.size());
    block.shape = std::make_unique<Shape>(buffers, *stage->scene);
    block.shape->AddPart(0, indices.size(), SurfaceFor(*block.material));
    block.shape->isScenery = true;
    block.shape->SetBounds(bounds);
    block.shape->setCastShadows(block.castsShadows && !block.material->HasKeyword("NO_SHADOW"));
    block.shape->receivesShadows = block.receivesShadows;
    block.shape->setVisibilityFlags(1u << block.layer);
}

} // namespace

Scenery::Membership::~Membership() {
    block->pieces.erase(id);
    block->isChanged = true;
}

std::unique_ptr<Scenery::Membership> Scenery::Add(Piece piece, const MeshView& view, std::shared_ptr<const Material> material) {
    const Vector3 centre = view.WorldBounds().centre;
    std::unique_ptr<Block>& block = blocks[Key{material.get(), view.object.layer, view.castsShadows, view.receivesShadows,
                                               int(std::floor(centre.x / blockSize)), int(std::floor(centre.z / blockSize))}];
    if (!block) {
        block = std::make_unique<Block>();
        block->castsShadows = view.castsShadows;
        block->receivesShadows = view.receivesShadows;
        block->layer = view.object.layer;
        block->material = std::move(material);
    }
    auto membership = std::make_unique<Membership>();
    membership->block = block.get();
    membership->id = ++lastId;
    block->pieces.emplace(lastId, std::move(piece));
    block->isChanged = true;
    return membership;
}

void Scenery::Update() {
    std::erase_if(blocks, [](const auto& entry) { return entry.second->pieces.empty(); });
    for (const auto& [key, block] : blocks) {
        if (block->isChanged) Build(*block);
        else if (block->shape) block->shape->Parts().front()->surface = SurfaceFor(*block->material);
    }
}

size_t Scenery::BlockCount() { return blocks.size(); }

void Scenery::Clear() { blocks.clear(); }

} // namespace engine::ogre

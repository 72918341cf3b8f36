#pragma once
#include "engine/render/MeshView.h"
#include "engine/render/ogre/Drawable.h"

namespace engine::ogre {

// Merges static meshes into blocks, so that a whole town needs only a few dozen draw calls. A block contains all mesh parts in a square of
// 80 x 80 m that have the same material. If a part is added or removed, its block is built again.
class Scenery {
public:
    // A part of a mesh and where it is in the world.
    struct Piece {
        std::shared_ptr<const MeshData> mesh;
        size_t part = 0; // index in MeshData::parts
        Vector3 position, scale;
        Quaternion rotation;
    };
    // Belongs to the owner of a piece. When the handle is destroyed, the piece is removed from the scenery.
    class PieceHandle {
    public:
        ~PieceHandle();

    private:
        friend class Scenery;
        struct Block* block = nullptr;
        int id = 0;
    };

    static std::unique_ptr<PieceHandle> Add(Piece piece, const MeshView& view, std::shared_ptr<const Material> material);
    static void Update(); // called once a frame; builds the blocks that have changed
    static size_t BlockCount();
    static void Clear();
};

} // namespace engine::ogre

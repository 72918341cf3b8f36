#pragma once
#include "engine/render/MeshView.h"
#include "engine/render/ogre/Shape.h"

#include <map>
#include <tuple>

namespace engine::ogre {

// Static meshes of a neighbourhood that share a material become one shape, so that a town is a few dozen draws.
class Scenery {
public:
    struct Piece {
        std::shared_ptr<const MeshData> mesh;
        size_t part = 0;
        Vector3 position, scale;
        Quaternion rotation;
    };
    // As long as it lives, the piece stands there.
    class Membership {
    public:
        ~Membership();

    private:
        friend class Scenery;
        struct Block* block = nullptr;
        int id = 0;
    };

    static std::unique_ptr<Membership> Add(Piece piece, const MeshView& view, std::shared_ptr<const Material> material);
    static void Update(); // builds what changed
    static size_t BlockCount();
    static void Clear();
};

} // namespace engine::ogre

#pragma once
#include "engine/render/MeshData.h"
#include "engine/render/ogre/Surfaces.h"

#include <functional>
#include <memory>
#include <vector>

namespace engine::ogre {

// A small part of a mesh, for what is drawn together with others. Empty for a large one.
struct Piece {
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Ogre::Vector4> planes; // of the triangles; a place in front of one is above 0
};

// Vertices and triangles on the card, in OGRE's frame.
class Buffers {
public:
    enum class Layout { Mesh, Ui }; // MeshData::Vertex, UiPicture::Vertex
    explicit Buffers(Layout layout, bool isRewritten);
    // Grows when there is more than before.
    void Write(const void* vertices, size_t vertexCount, const uint32_t* indices, size_t indexCount);

    std::vector<Piece> pieces; // of a mesh, by its part
    Ogre::VertexData vertexData;
    Ogre::HardwareIndexBufferSharedPtr indices;

private:
    size_t vertexBytes = 0, vertexCapacity = 0, indexCapacity = 0;
    Ogre::HardwareBuffer::Usage usage;
};

void ToOgreFrame(std::vector<MeshData::Vertex>& vertices, std::vector<uint32_t>& indices);
std::shared_ptr<Buffers> BuffersOf(const std::shared_ptr<const MeshData>& mesh); // shared by all who show it
void ForgetMeshes();

// Something to draw: ranges of one buffer, each with its material.
class Shape : public Ogre::MovableObject {
public:
    struct Part : Ogre::Renderable {
        Shape* shape = nullptr;
        Surface surface;
        const Piece* piece = nullptr;
        Ogre::IndexData range;
        std::function<void(Ogre::RenderSystem&)> prepare; // just before it is drawn

        const Ogre::MaterialPtr& getMaterial() const override { return surface.material; }
        unsigned short TechniqueNumber() const;
        Ogre::Technique* getTechnique() const override { return surface.material->getTechnique(TechniqueNumber()); }
        void getRenderOperation(Ogre::RenderOperation& operation) override;
        void getWorldTransforms(Ogre::Matrix4* transform) const override;
        Ogre::Real getSquaredViewDepth(const Ogre::Camera* camera) const override;
        const Ogre::LightList& getLights() const override { return shape->queryLights(); }
        bool preRender(Ogre::SceneManager* manager, Ogre::RenderSystem* system) override;
        void UseWindowPixels() { mUseIdentityProjection = mUseIdentityView = true; }
    };

    explicit Shape(std::shared_ptr<Buffers> buffers, Ogre::SceneManager& manager);
    ~Shape() override;

    std::shared_ptr<Buffers> buffers;
    Ogre::SceneNode* node = nullptr;                   // its own
    Ogre::Matrix4 placement = Ogre::Matrix4::IDENTITY; // instead of the node's when it is drawn in window pixels
    bool hasPlacement = false;
    bool isScenery = false;
    inline static bool onlyScenery = false;                       // nothing else is drawn for now
    std::function<bool(const Ogre::Camera&, bool isShadow)> fits; // whether this camera gets to see it, or its shadow

    Part& AddPart(size_t firstIndex, size_t indexCount, const Surface& surface);
    void ClearParts() { parts.clear(); }
    std::vector<std::unique_ptr<Part>>& Parts() { return parts; }
    void SetInScene(bool isInScene); // as it is from the start; outside, it costs nothing
    bool IsInScene() const { return node->getParent() != nullptr; }
    void SetBounds(const Bounds& bounds); // in the game's frame
    void SetBoundless();
    bool receivesShadows = true;
    const Ogre::Camera* camera = nullptr;  // the current one
    inline static float shadowReach = 100; // m from the camera, where shadows end

    const Ogre::String& getMovableType() const override;
    const Ogre::AxisAlignedBox& getBoundingBox() const override { return box; }
    Ogre::Real getBoundingRadius() const override { return radius; }
    void _notifyCurrentCamera(Ogre::Camera* camera) override;
    bool isVisible() const override { return isFitting && MovableObject::isVisible(); }
    void _updateRenderQueue(Ogre::RenderQueue* queue) override;
    void visitRenderables(Ogre::Renderable::Visitor* visitor, bool debug) override;

private:
    std::vector<std::unique_ptr<Part>> parts;
    Ogre::AxisAlignedBox box;
    float radius = 0;
    bool isFitting = true;
    float distance = 0; // m from the current camera
};

} // namespace engine::ogre

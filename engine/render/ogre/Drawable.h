#pragma once
#include "engine/render/ogre/GpuMesh.h"
#include "engine/render/ogre/Surfaces.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace engine {
class Transform;
}

namespace engine::ogre {

// An object that OGRE can draw. It consists of a mesh on the GPU and a scene node for its position. Each part of the mesh has its own material.
//
// For each camera, OGRE first calls _notifyCurrentCamera. If isVisible then returns true, OGRE calls _updateRenderQueue, which adds the parts
// to the render queue or to a DynamicBatcher.
class Drawable : public Ogre::MovableObject {
public:
    struct Part : Ogre::Renderable {
        Drawable* drawable = nullptr;
        Surface surface;
        const BatchGeometry* batchGeometry = nullptr; // null if the part is always drawn on its own
        Ogre::IndexData indexRange;
        std::function<void(Ogre::RenderSystem&)> beforeDraw; // called just before OGRE draws the part; can be empty

        unsigned short TechniqueIndex() const; // returns techniqueWithShadows or techniqueWithoutShadows
        void IgnoreCamera() { mUseIdentityProjection = mUseIdentityView = true; }

        const Ogre::MaterialPtr& getMaterial() const override { return surface.material; }
        Ogre::Technique* getTechnique() const override { return surface.material->getTechnique(TechniqueIndex()); }
        void getRenderOperation(Ogre::RenderOperation& operation) override;
        void getWorldTransforms(Ogre::Matrix4* transform) const override;
        Ogre::Real getSquaredViewDepth(const Ogre::Camera* camera) const override;
        const Ogre::LightList& getLights() const override { return drawable->queryLights(); }
        bool preRender(Ogre::SceneManager* manager, Ogre::RenderSystem* system) override;
    };

    Drawable(std::shared_ptr<GpuMesh> mesh, Ogre::SceneManager& manager);
    ~Drawable() override;

    const std::shared_ptr<GpuMesh> mesh;
    Ogre::SceneNode* node = nullptr;
    std::optional<Ogre::Matrix4> uiTransform; // replaces the node's transform for the user interface; converts window pixels to OGRE's clip space
    bool receivesShadows = true;
    bool isScenery = false; // true if the object appears in reflections
    // Additional condition for drawing the object, such as its level of detail. Empty: always drawn. In a shadow pass, `camera` is the camera
    // that will see the shadow.
    std::function<bool(const Ogre::Camera& camera, bool isShadowPass)> isDrawnFor;

    inline static bool drawsOnlyScenery = false; // true while the reflections are drawn
    inline static float shadowDistance = 100;    // metres; objects farther away from the camera receive no shadows

    Part& AddPart(size_t firstIndex, size_t indexCount, const Surface& surface);
    void ClearParts() { parts.clear(); }
    const std::vector<std::unique_ptr<Part>>& Parts() const { return parts; }
    const Ogre::Camera& CurrentCamera() const { return *currentCamera; } // the camera that OGRE is drawing for
    // Adds the object to the scene or removes it. Outside the scene, it isn't drawn and costs no time. New objects are in the scene.
    void SetInScene(bool isInScene);
    bool IsInScene() const { return node->getParent() != nullptr; }
    void SetTransform(const Transform& transform); // moves the object to the world position, rotation and scale of an engine object
    void SetBounds(const Bounds& bounds);          // in the engine's coordinates, relative to the node
    void SetInfiniteBounds();                      // for objects that are in view of every camera

    const Ogre::String& getMovableType() const override;
    const Ogre::AxisAlignedBox& getBoundingBox() const override { return box; }
    Ogre::Real getBoundingRadius() const override { return radius; }
    void _notifyCurrentCamera(Ogre::Camera* camera) override;
    bool isVisible() const override { return isDrawnForCurrentCamera && MovableObject::isVisible(); }
    void _updateRenderQueue(Ogre::RenderQueue* queue) override;
    void visitRenderables(Ogre::Renderable::Visitor* visitor, bool debugRenderables) override;

private:
    bool IsLargeEnoughFor(const Ogre::Camera& viewer, bool isShadowPass) const;

    std::vector<std::unique_ptr<Part>> parts;
    Ogre::AxisAlignedBox box;
    float radius = 0;
    const Ogre::Camera* currentCamera = nullptr;
    bool isDrawnForCurrentCamera = true;
    float distanceToCamera = 0; // metres from the current camera to the box
};

} // namespace engine::ogre

#pragma once
#include "engine/render/ogre/Drawable.h"

namespace engine::ogre {

// Merges small moving objects into a single draw call. Wheels and traffic, for example, would otherwise need one draw call each. A batcher
// accepts all parts whose materials only differ in their base colour; it stores that colour in the vertices. The merged mesh is built again
// for each camera and leaves out triangles that face away from it.
class DynamicBatcher : public GpuResource {
public:
    explicit DynamicBatcher(const Material& material);
    ~DynamicBatcher() override;
    void Release() override;

    const std::shared_ptr<Material> material; // copy with a white base colour
    // Adds a part to the merged mesh for the current camera. The first part also adds the merged mesh to OGRE's render queue.
    void Add(const Drawable::Part& part, Ogre::RenderQueue& renderQueue);

private:
    class Batch;
    Batch& FindOrCreateBatch(unsigned short technique, uint8_t queue);
    std::vector<std::unique_ptr<Batch>> batches; // one for each technique and queue
};

// Returns the batcher for a material. Materials that only differ in their base colour share a batcher.
std::shared_ptr<DynamicBatcher> GetDynamicBatcher(const Material& material);

} // namespace engine::ogre

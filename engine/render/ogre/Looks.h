#pragma once
#include "engine/render/ogre/Shape.h"

namespace engine::ogre {

// Small things that move, such as wheels and traffic, would cost a draw call each. Those that look alike but for their
// colour are put into one mesh instead, anew for each picture that they are in, without the triangles that face away.
class Look : public GpuResource {
public:
    explicit Look(const Material& like);
    ~Look() override;
    void Release() override;

    const std::shared_ptr<Material> material; // white, as the vertices carry the colours
    void Add(const Shape::Part& part, Ogre::RenderQueue& queue);

private:
    class Batch;
    std::vector<std::unique_ptr<Batch>> batches; // one for each layer of the picture, in and out of shadows
};

// Shared by all materials that are like this one.
std::shared_ptr<Look> LookOf(const Material& material);

} // namespace engine::ogre

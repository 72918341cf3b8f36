#pragma once

namespace engine {

// What the renderer keeps for a texture, a material or a component. It goes with its owner, or before it when the
// renderer stops; then it can be made again.
class GpuResource {
public:
    GpuResource();
    virtual ~GpuResource();
    GpuResource(const GpuResource&) = delete;
    GpuResource& operator=(const GpuResource&) = delete;
    virtual void Release() = 0;
    static void ReleaseAll();

private:
    // A chain, which outlives everything else at the end of the program.
    GpuResource* previous = nullptr;
    GpuResource* next = nullptr;
    static GpuResource* first;
};

} // namespace engine

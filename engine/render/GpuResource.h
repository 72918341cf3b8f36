#pragma once

namespace engine {

// Base class for the GPU data of a texture, a material or a component. The renderer creates the data when it first draws the owner. The data
// is destroyed with its owner. When the renderer stops, it releases the data of all owners; after a restart, it creates the data again.
class GpuResource {
public:
    GpuResource();
    virtual ~GpuResource();
    GpuResource(const GpuResource&) = delete;
    GpuResource& operator=(const GpuResource&) = delete;
    virtual void Release() = 0; // frees the GPU data
    static void ReleaseAll();

private:
    // All resources form a linked list. A global container wouldn't work: at the end of the program, it could be destroyed before the last
    // resources.
    GpuResource* previous = nullptr;
    GpuResource* next = nullptr;
    static GpuResource* first;
};

} // namespace engine

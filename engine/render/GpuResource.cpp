/*
 * Links each resource into a list on construction and unlinks it on destruction, both without a
 * search.
 */
#include "engine/render/GpuResource.h"

namespace engine {

GpuResource* GpuResource::first = nullptr;

GpuResource::GpuResource() : next(first) {
    if (next) next->previous = this;
    first = this;
}

GpuResource::~GpuResource() {
    if (previous) previous->next = next;
    else first = next;
    if (next) next->previous = previous;
}

void GpuResource::ReleaseAll() {
    // Reads next after Release, so Release must not destroy its resource.
    for (GpuResource* resource = first; resource; resource = resource->next) resource->Release();
}

} // namespace engine

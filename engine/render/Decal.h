#pragma once
#include "engine/content/Assets.h"
#include "engine/object/World.h"
#include "engine/render/Material.h"
#include "engine/render/Roster.h"

namespace engine {

// A picture that lies on what is under it: a blob shadow, the glow below a car, a mark on the road, or, facing the
// camera, the shine of a lamp. It lies in its object's ground plane, on top of surfaces that are closer than a hand.
class Decal : public Component {
public:
    Vector2 size{1, 1}; // m along x and z
    Colour colour;
    float fade = 1; // 0: gone
    bool facesCamera = false;
    Asset<Material> material; // none: a soft round spot

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("size", size)("colour", colour)("fade", fade)("facesCamera", facesCamera)("material", material);
    }
    void Activated() override { running.Add(*this); }
    void Deactivated() override {
        running.Remove(*this);
        gpuResource.reset();
    }

    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterPlace = 0;
    static Roster<Decal> running;
};

} // namespace engine

#pragma once
#include "engine/content/Assets.h"
#include "engine/object/World.h"
#include "engine/render/Material.h"
#include "engine/render/Roster.h"

namespace engine {

// A flat image in the scene. Most decals lie on the ground, such as the shadow below a car or a scorch mark. Others always face the camera,
// such as the glow of a headlight.
class Decal : public Component {
public:
    Vector2 size{1, 1}; // metres along the object's x and z axes
    Colour colour;
    float fade = 1;           // opacity from 0 to 1; multiplies the alpha of the colour
    bool facesCamera = false; // false: lies in the object's xz plane
    bool isLamp = false;      // true: the glow of a lamp that shines in the object's forward direction; it can't be seen from behind
    Asset<Material> material; // null: a round spot with a soft edge

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("size", size)("colour", colour)("fade", fade)("facesCamera", facesCamera)("isLamp", isLamp)("material", material);
    }
    void Activated() override { running.Add(*this); }
    void Deactivated() override {
        running.Remove(*this);
        gpuResource.reset();
    }

    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterIndex = 0;
    static Roster<Decal> running;
};

} // namespace engine

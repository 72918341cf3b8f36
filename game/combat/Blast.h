#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace engine {
class Collider;
class RigidBody;
} // namespace engine

namespace zento {

// How hard a kind of projectile hits what is around it.
struct BlastSettings {
    float upwards;                                   // m/s that a body is lifted by, at the side that faces the blast
    float force;                                     // N a kilogram of a light body, at the centre
    float fallOff;                                   // less of that with each metre
    float share;                                     // of the force that takes effect
    float heaviest;                                  // kg from which a body hardly moves
    float parkedCarMass;                             // kg
    float ForceOn(float mass, float distance) const; // N
};

// Half the size of what is hit, m.
struct Outline {
    float width = 0.5f, length = 1;
};

// What stands or drives here by itself gets ready to fly. Its size becomes the outline.
void Rouse(Collider& hit, float parkedCarMass, Outline& outline);

struct Blast {
    const BlastSettings& settings;
    Vector3 centre; // of whom it reaches,
    float radius = 0;
    LayerMask layers = engine::allLayers;
    Vector3 source; // and where it pushes from,
    float pushRadius = 0;
    // What a weapon does with players' cars before they are pushed. It may set the size; false spares them.
    std::function<bool(Collider& hit, Outline& outline)> meet = nullptr;

    // Wakes parked cars and props, stops drivers, and throws each body once however many colliders it has.
    std::vector<Ref<RigidBody>> Explode() const;
};

// Bodies after a blast: none flies out of the world, and each is helped down once.
class ThrownBodies {
public:
    void Set(std::vector<Ref<RigidBody>> thrown);
    void LimitSpeeds();
    void PushDown(); // in each fixed step; over when one is gone
    static Vector3 Limited(Vector3 velocity);

private:
    struct Thrown {
        Ref<RigidBody> body;
        bool canApplyDownForce = true;
    };
    std::vector<Thrown> bodies;
};

} // namespace zento

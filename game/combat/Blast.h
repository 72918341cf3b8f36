#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace engine {
class Collider;
class RigidBody;
} // namespace engine

namespace zento {

// Settings for the blast of one kind of projectile. ForceOnBody computes the force from these values.
struct BlastSettings {
    float liftSpeed;         // m/s; upward speed that the blast gives to a body
    float forcePerKilogram;  // N/kg; force on a light body at the centre of the blast
    float forceLossPerMetre; // N/kg; the force decreases by this amount with each metre
    float forceFactor;       // multiplier for the final force
    float immovableMass;     // kg; heavier bodies hardly move
    float parkedCarMass;     // kg; a parked car gets this mass when the blast hits it

    float ForceOnBody(float mass, float distance) const; // returns the force in newtons on a body at this distance
};

// The size of a vehicle or prop in metres. For players' cars, this is half the width and half the length. For all other vehicles and for
// props, it is the full width and the full length.
struct HalfSize {
    float width = 0.5f;
    float length = 1;
};

// Prepares an object that was hit by a blast or a rocket. Props and parked cars get a rigid body, and AI drivers lose control of their car.
// Call collider.Body() again after this function, because the body may be new.
void PrepareForBlast(Collider& collider, float parkedCarMass);

// An explosion that throws the bodies around it.
struct Blast {
    const BlastSettings& settings;
    Vector3 centre;
    float radius = 0; // metres from the centre; objects within this distance are affected
    LayerMask layers = engine::allLayers;
    Vector3 source;                                                      // the force pushes bodies away from this point
    float pushRadius = 0;                                                // metres from the source; the force is 0 beyond this distance
    std::function<bool(const Collider& collider)> isProtected = nullptr; // returns true if the blast must not affect an object
    std::function<void(const Collider& collider)> onHit = nullptr;       // called for each object that the blast affects

    std::vector<Ref<RigidBody>> Explode() const; // returns the thrown bodies without duplicates

private:
    void Throw(RigidBody& body, const Transform& objectTransform, const HalfSize& halfSize) const;
};

// Controls the bodies that a blast has thrown. Limits their speed to keep them in the world. Pushes each body down once when it begins to
// fall.
class ThrownBodies {
public:
    void SetBodies(std::vector<Ref<RigidBody>> newBodies); // replaces the bodies of the previous blast
    void DampenHighSpeeds();
    void PushFallingBodiesDown();                        // call this in each physics step
    static Vector3 DampenHighVelocity(Vector3 velocity); // m/s

private:
    struct ThrownBody {
        Ref<RigidBody> body;
        bool canApplyDownForce = true; // false after the body was pushed down
    };
    std::vector<ThrownBody> bodies;
};

} // namespace zento

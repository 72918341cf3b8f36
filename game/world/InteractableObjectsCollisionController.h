#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/race/MissionsTrackingScript.h"

namespace engine {
class RigidBody;
}

namespace zento {

// A prop beside the road. It stands as a trigger until a car knocks it over; then it is a body that flies, and is gone
// some seconds later. A slow car is stopped by it, unless it is light.
class InteractableObjectsCollisionController : public Component, public ContactListener {
public:
    Interactables _interactableType = Interactables::Any;
    bool hasEmission = false, hasTwoColliders = false, shouldScatter = false;
    Ref<SceneObject> emissionLight; // at night; its first child only on capable devices
    Ref<Collider> secondCollider;
    std::vector<Ref<Collider>> scatteredBoxes; // of the parts that it breaks into; disabled until then
    std::vector<Ref<SceneObject>> scatterObjects;
    bool isLightWeight = false;                                   // it never stops a car
    float rigidbodyMass = 5;                                      // kg
    float autoDestroyTime = 5;                                    // s from the hit
    float vehicleWidth = 0, vehicleLength = 0, vehicleHeight = 0; // m, for blasts

    void OnMissileHit(Collider& hit); // by a blast or bullet: it becomes a body

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;
    void TriggerEntered(Collider& other) override;
    void ContactLeft(const Contact& contact) override;

private:
    bool TakeSpeedOf(const Collider& car); // false: it is no car
    void KnockOver(const Collider& car);
    void Fly();
    void Scatter();
    void BeSolid();
    RigidBody& BodyOf(SceneObject& part);
    Routine Remove();
    void ClearView() const;
    void ShowLight();
    Ref<Collider> col;
    Ref<RigidBody> rb;
    float carSpeed = 0;   // km/h, of whoever hit it last
    Vector3 carDirection; // against its flight, and as strong as it is heavy
    bool isKnockedOver = false;
};

} // namespace zento

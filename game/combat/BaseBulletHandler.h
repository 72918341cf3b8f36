#pragma once
#include "engine/object/Layers.h"
#include "engine/object/Template.h"
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace engine {
class RigidBody;
}

namespace zento {

class BaseWeaponHandler;

// Base class of the projectiles in multiplayer races. After its flight, a projectile returns to its weapon and is used again. Every client
// simulates all projectiles. Only the shooter's client reports hits to the server.
class BaseBulletHandler : public Component, public ContactListener {
public:
    // ---- set in the template ----
    Ref<SceneObject> bulletTrailGo, smokeTrailGo; // trail effects; can be null
    Ref<SceneObject> bulletfbx;                   // the projectile's model
    float delayedDisable = 1;                     // seconds between the end of the flight and the return to the weapon
    float distanceToStop = 3;                     // metres; a gun bullet ends its flight when it is this close to its target

    // ---- state ----
    Ref<BaseWeaponHandler> baseWeaponHandler; // the weapon that fired this projectile; null if the weapon was destroyed
    LayerMask checkTargetRaycastLayer = 0;    // layers that the blast affects
    bool isResetAlready = true;               // false from the launch to the end of the flight
    bool canMove = false;                     // true while the projectile is moving and can hit something

    RigidBody* GetRigidbody();
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers);
    virtual void AddImpulse(Vector3 impulse); // starts the flight
    virtual void OnFireCallback();
    virtual void ToggleTrailsEffect(bool toShow, bool showTrails); // toShow is for the bullet trail, showTrails for the smoke trail
    virtual void ResetOnCollision();                               // ends the flight and shows the explosion; does nothing if the flight has already ended
    virtual void ResetAllTrans(SceneObject* parentTrans, bool setActive); // attaches the projectile to a new parent and moves it there
    virtual void EmitDataOnWeaponImpact(const std::string& playerId);
    virtual void ShowExplosionEffect() = 0;
    // Pushes the projectile towards the target with a force in newtons. Returns the distance to the target in metres.
    float FollowTargetWithRotation(Vector3 target, float force);

    void Describe(Fields& fields) override;
    void Activated() override;

    // Returns the point at the edge of a vehicle that faces `source`. The vehicle is treated as a rectangle seen from above.
    // halfWidth and halfLength are in metres.
    static Vector3 GetHitPosition(const Transform& vehicle, Vector3 source, float halfWidth, float halfLength);

protected:
    bool IsFiredByLocalPlayer() const;
    bool IsShootersCar(const Collider& other) const; // returns true for the car that carries the weapon
    static bool IsShielded(const RigidBody& car);    // returns true while a shield protects the car from hits
    void ShowHitEffect(Vector3 position, const Quaternion& rotation) const;
    void ReportHitToServer(const Collider& opponent); // reports the hit to the server; does nothing if another player has fired
    float maxFlightTime = 10;                         // maximum duration of a flight in seconds

private:
    void ReturnToPool();
    RoutineHandle lifetimeTimer; // timer for the end of the flight, and then for the return to the weapon
    Ref<RigidBody> rgBody;
    Asset<Template> bulletHitPrefab; // hit effect; copied from the weapon, because the weapon can be destroyed during the flight
};

} // namespace zento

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

// A projectile: idle in its weapon's pool, in flight, or ended until its trail has faded. It flies on every client; only
// the shooter's reports whom it hit, while the forces on bodies act wherever it flies.
class BaseBulletHandler : public Component, public ContactListener {
public:
    // ---- authored ----
    Ref<SceneObject> bulletTrailGo, smokeTrailGo; // optional
    Ref<SceneObject> bulletfbx;                   // the model
    float delayedDisable = 1;                     // s between a hit and the way back into the pool
    float distanceToStop = 3;                     // m from the target at which a homing one has arrived

    // ---- how it goes ----
    Ref<BaseWeaponHandler> baseWeaponHandler; // that launched it
    LayerMask checkTargetRaycastLayer;
    bool isResetAlready = true, canMove = false; // its flight has ended; it flies

    RigidBody* GetRigidbody();
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers);
    virtual void OnFireCallback();
    virtual void ToggleTrailsEffect(bool toShow, bool showTrails);
    virtual void ResetOnCollision(); // ends the flight, once
    virtual void ResetAllTrans(SceneObject* parentTrans, bool setActive);
    virtual void AddImpulse(Vector3 impulse);
    virtual void EmitDataOnWeaponImpact(const std::string& playerId);
    virtual void ShowExplosionEffect() = 0;
    float FollowTargetWithRotation(Vector3 target, float speed); // returns how far it is, m

    void Describe(Fields& fields) override;
    void Activated() override;

    // Where the line from the middle of a vehicle to `from` leaves its outline: w to either side, l to front and back.
    static Vector3 GetHitPosition(const Transform& vehicle, Vector3 from, float w, float l);

protected:
    bool IsOfLocalPlayer() const;
    bool IsOwnCar(const Collider& touched) const;                  // of the weapon that launched it
    static bool IsShielded(const RigidBody& car);                  // it was just knocked out, and is left alone
    void ShowHit(Vector3 place, const Quaternion& rotation) const; // also when the car that shot has left
    void ReportHit(const Collider& opponent);                      // to the server, when it is the local player's shot
    float longestFlight = 10;                                      // s, after which it ends by itself, whatever its arc says

private:
    void ReturnToWeapon();
    RoutineHandle next; // the end of its flight, or the way back; a new launch cancels it
    Ref<RigidBody> rgBody;
    Asset<Template> bulletHitPrefab; // of the weapon
};

} // namespace zento

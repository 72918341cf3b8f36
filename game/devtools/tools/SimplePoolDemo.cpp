#include "engine/input/ActionMaps.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/RigidBody.h"
#include "game/core/SimplePool.h"

namespace zento {

static const std::string bulletsPool = "Bullets", grenadesPool = "Grenades";

// A bullet that returns to its pool when it hits something, or after 5 seconds.
class BulletObject : public Component, public ContactListener {
public:
    void Activated() override {
        pendingReturn = CallAfter(5, [this] { PoolBullet(); });
    }
    void Deactivated() override { pendingReturn.Stop(); }
    void ContactEntered(const Contact&) override { PoolBullet(); }
    void PoolBullet() {
        // A bullet that hits two objects at once must only be returned once. Idle bullets are inactive.
        if (object.IsActive()) SimplePoolHelper::Push<Transform>(&transform, bulletsPool);
    }

private:
    RoutineHandle pendingReturn;
};
static const RegisterComponent<BulletObject> bulletObject("BulletObject");

// Tests object pools. Throws bullets and grenades that are taken from pools when the developer presses a key.
class SimplePoolDemo : public Component {
public:
    Ref<SceneObject> prePoolTrans;                // parent of the idle objects
    Ref<SceneObject> onPoolTrans;                 // parent of the objects in use
    Ref<SceneObject> bulletPrefab, grenadePrefab; // originals of the objects

    void Created() override {
        SimplePool<Transform>& bullets = SetUpPool(bulletsPool, bulletPrefab);
        bullets.OnPop = [this, activate = bullets.OnPop](const Ref<Transform>& bullet) {
            activate(bullet);
            bullet->SetPose(transform.Position(), transform.Rotation());
        };
        SetUpPool(grenadesPool, grenadePrefab);
        bullets.Populate(1);
        SimplePoolHelper::GetPool<Seconds>().CreateFunction = [](const auto&) { return std::make_shared<Seconds>(6.0f); };
        actions = InputActionAsset::Load("input/pool-demo.json");
        if (actions) actions->Enable();
    }
    void Destroyed() override {
        // Pools are global. Empty them, because their callbacks use this component.
        for (const std::string& name : {bulletsPool, grenadesPool}) SimplePoolHelper::GetPool<Transform>(name) = SimplePool<Transform>();
    }
    void Frame() override {
        const auto isPressed = [this](const char* action) { return actions && actions->FindAction(action)->WasPressedThisFrame(); };
        if (isPressed("Bullet")) {
            Transform& bullet = *SimplePoolHelper::Pop<Transform>(bulletsPool);
            SetVelocity(bullet, transform.Forward() * 100);
        }
        if (isPressed("Grenade")) {
            Transform& grenade = *SimplePoolHelper::Pop<Transform>(grenadesPool);
            grenade.SetPosition(transform.Position());
            SetVelocity(grenade, transform.Forward() * 30 + Vector3::Up() * 15);
        }
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("prePoolTrans", prePoolTrans)("onPoolTrans", onPoolTrans)("bulletPrefab", bulletPrefab)("grenadePrefab", grenadePrefab);
    }

private:
    SimplePool<Transform>& SetUpPool(const std::string& name, Ref<SceneObject> original) {
        SimplePool<Transform>& pool = SimplePoolHelper::GetPool<Transform>(name);
        const auto deactivate = [this](const Ref<Transform>& item) {
            item->object.SetParent(prePoolTrans);
            item->object.SetActive(false);
        };
        pool.OnPush = deactivate;
        pool.OnPop = [this](const Ref<Transform>& item) {
            item->object.SetParent(onPoolTrans);
            item->object.SetActive(true);
        };
        pool.CreateFunction = [deactivate, original](const Ref<Transform>&) {
            const Ref<Transform> copy = &World::Copy(*original).transform;
            deactivate(copy);
            return copy;
        };
        return pool;
    }
    static void SetVelocity(Transform& item, Vector3 velocity) {
        if (auto* body = item.object.Get<RigidBody>()) body->SetVelocity(velocity);
    }

    std::shared_ptr<InputActionAsset> actions;
};
static const RegisterComponent<SimplePoolDemo> simplePoolDemo("SimplePoolDemo");

} // namespace zento

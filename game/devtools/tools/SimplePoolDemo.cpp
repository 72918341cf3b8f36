#include "engine/input/ActionMaps.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/RigidBody.h"
#include "game/core/SimplePool.h"

namespace zento {

static const std::string bulletsPool = "Bullets", grenadesPool = "Grenades";

// Goes back to its pool when it hits something, or after a while.
class BulletObject : public Component, public ContactListener {
public:
    void Activated() override {
        flight = CallAfter(5, [this] { PoolBullet(); });
    }
    void Deactivated() override { flight.Stop(); }
    void ContactEntered(const Contact&) override { PoolBullet(); }
    void PoolBullet() {
        if (object.IsActive()) SimplePoolHelper::Push<Transform>(&transform, bulletsPool); // it may hit two things at once
    }

private:
    RoutineHandle flight;
};
static const RegisterComponent<BulletObject> bulletObject("BulletObject");

// Throws bullets and grenades out of pools.
class SimplePoolDemo : public Component {
public:
    Ref<SceneObject> prePoolTrans, onPoolTrans; // hold the idle ones, and those in use
    Ref<SceneObject> bulletPrefab, grenadePrefab;

    void Created() override {
        SimplePool<Transform>& bullets = FillHooks(bulletsPool, bulletPrefab);
        bullets.OnPop = [this, take = bullets.OnPop](const Ref<Transform>& bullet) {
            take(bullet);
            bullet->SetPose(transform.Position(), transform.Rotation());
        };
        FillHooks(grenadesPool, grenadePrefab);
        bullets.Populate(1);
        SimplePoolHelper::GetPool<Seconds>().CreateFunction = [](const auto&) { return std::make_shared<Seconds>(6.0f); };
        actions = InputActionAsset::Load("input/pool-demo.json");
        if (actions) actions->Enable();
    }
    // The pools outlive this scene.
    void Destroyed() override {
        for (const std::string& name : {bulletsPool, grenadesPool}) SimplePoolHelper::GetPool<Transform>(name) = SimplePool<Transform>();
    }
    void Frame() override {
        const auto isPressed = [this](const char* action) { return actions && actions->FindAction(action)->WasPressedThisFrame(); };
        if (isPressed("Bullet")) Throw(*SimplePoolHelper::Pop<Transform>(bulletsPool), transform.Forward() * 100);
        if (!isPressed("Grenade")) return;
        Transform& grenade = *SimplePoolHelper::Pop<Transform>(grenadesPool);
        grenade.SetPosition(transform.Position());
        Throw(grenade, transform.Forward() * 30 + Vector3::Up() * 15);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("prePoolTrans", prePoolTrans)("onPoolTrans", onPoolTrans)("bulletPrefab", bulletPrefab)("grenadePrefab", grenadePrefab);
    }

private:
    SimplePool<Transform>& FillHooks(const std::string& name, Ref<SceneObject> original) {
        SimplePool<Transform>& pool = SimplePoolHelper::GetPool<Transform>(name);
        const auto store = [this](const Ref<Transform>& item) {
            item->object.SetParent(prePoolTrans);
            item->object.SetActive(false);
        };
        pool.OnPush = store;
        pool.OnPop = [this](const Ref<Transform>& item) {
            item->object.SetParent(onPoolTrans);
            item->object.SetActive(true);
        };
        pool.CreateFunction = [store, original](const Ref<Transform>&) {
            const Ref<Transform> made = &World::Copy(*original).transform;
            store(made);
            return made;
        };
        return pool;
    }
    static void Throw(Transform& item, Vector3 velocity) {
        if (auto* body = item.object.Get<RigidBody>()) body->SetVelocity(velocity);
    }

    std::shared_ptr<InputActionAsset> actions;
};
static const RegisterComponent<SimplePoolDemo> simplePoolDemo("SimplePoolDemo");

} // namespace zento

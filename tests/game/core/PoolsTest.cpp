/*
 * Tests the object pool, the shared pools that are found by type and name, and the map with enum
 * keys. MakePool connects a pool with a blueprint and with callbacks that switch objects off when
 * they return and on when they leave, so IsActive shows whether the callbacks have run.
 */
#include "game/core/EnumMap.h"
#include "game/core/RaceState.h"
#include "game/core/SimplePool.h"
#include "game/core/UserSettings.h"
#include "game/race/MissionsTrackingScript.h"
#include "tests/support/TestWorld.h"

namespace zento {

using PoolsTest = TestWorld;

// Returns a pool whose idle objects are inactive.
static SimplePool<SceneObject> MakePool(SceneObject& blueprint) {
    SimplePool<SceneObject> pool;
    pool.Blueprint = &blueprint;
    pool.OnPush = [](const Ref<SceneObject>& object) { object->SetActive(false); };
    pool.OnPop = [](const Ref<SceneObject>& object) { object->SetActive(true); };
    return pool;
}

TEST_F(PoolsTest, SharedPoolIsIdentifiedByItsName) {
    const SimplePool<SceneObject>& pool = SimplePoolHelper::GetPool<SceneObject>("Bullets");
    EXPECT_EQ(&pool, &SimplePoolHelper::GetPool<SceneObject>("Bullets"));
    EXPECT_NE(&pool, &SimplePoolHelper::GetPool<SceneObject>());
}

TEST_F(PoolsTest, PoolWithoutABlueprintCannotCreateObjects) {
    SimplePool<SceneObject> pool;
    // Without a blueprint, Pop gives an empty reference and Populate reports false.
    EXPECT_FALSE(pool.Pop());
    EXPECT_FALSE(pool.Populate(3));
}

TEST_F(PoolsTest, PoolReusesTheObjectThatWasReturnedLast) {
    SimplePool<SceneObject> pool = MakePool(World::CreateObject("Bullet"));
    EXPECT_TRUE(pool.Populate(3));
    const Ref<SceneObject> first = pool.Pop();
    const Ref<SceneObject> second = pool.Pop();
    // Two of the three objects are out, so one is idle. After both returns, three are idle with
    // second on top. Once second is destroyed, Pop has to pass over it and give first, which
    // leaves one idle object for Pop(3).
    pool.Push(first);
    pool.Push(second);
    EXPECT_FALSE(second->IsActive());

    World::DestroyNow(second);
    EXPECT_EQ(pool.Pop().Get(), first.Get()) << "destroyed objects must be skipped";
    EXPECT_TRUE(first->IsActive());
    EXPECT_EQ(pool.Pop(3).size(), 3u); // one idle object and two new ones
}

TEST_F(PoolsTest, ClearedPoolDestroysItsIdleObjectsButNotItsBlueprint) {
    SceneObject& bullet = World::CreateObject("Bullet");
    SimplePool<SceneObject> pool = MakePool(bullet);
    // The pool is still empty here, so this creates the object from the blueprint.
    const Ref<SceneObject> idleBullet = pool.Pop();
    pool.Push(idleBullet);
    pool.Clear();
    Step(); // destroyed objects disappear at the end of the frame
    EXPECT_FALSE(idleBullet);
    EXPECT_TRUE(bullet.IsActive());
}

TEST_F(PoolsTest, EnumMapAddsTheKeysThatAreMissingInTheData) {
    EnumMap<MissionsType, int> map;
    // Keys and values are parallel lists: the first name belongs to the first value.
    ReadRecord(ParseJson(R"({"m_enums": ["pos"], "m_values": [7]})").value, map, "test");
    EXPECT_EQ(map.Keys().size(), 7u); // all kinds of missions
    EXPECT_EQ(map[MissionsType::pos], 7);
    EXPECT_EQ(map[MissionsType::drift], 0);
}

} // namespace zento

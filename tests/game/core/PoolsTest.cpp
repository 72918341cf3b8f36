#include "game/core/EnumMap.h"
#include "game/core/RaceState.h"
#include "game/core/SimplePool.h"
#include "game/core/UserSettings.h"
#include "game/race/MissionsTrackingScript.h"
#include "tests/support/TestWorld.h"

namespace zento {

using PoolsTest = TestWorld;

TEST_F(PoolsTest, PoolReusesTheObjectThatWasReturnedLast) {
    SceneObject& bullet = World::CreateObject("Bullet");
    SimplePool<SceneObject>& pool = SimplePoolHelper::GetPool<SceneObject>("Bullets of this test");
    EXPECT_EQ(&pool, &SimplePoolHelper::GetPool<SceneObject>("Bullets of this test"));
    EXPECT_NE(&pool, &SimplePoolHelper::GetPool<SceneObject>());
    EXPECT_FALSE(pool.Pop()); // the pool can't create objects yet
    EXPECT_FALSE(pool.Populate(3));

    pool.Blueprint = &bullet;
    pool.OnPush = [](const Ref<SceneObject>& object) { object->SetActive(false); };
    pool.OnPop = [](const Ref<SceneObject>& object) { object->SetActive(true); };
    EXPECT_TRUE(pool.Populate(3));
    const Ref<SceneObject> first = pool.Pop();
    const Ref<SceneObject> second = pool.Pop();
    pool.Push(first);
    pool.Push(second);
    EXPECT_FALSE(second->IsActive());
    World::DestroyNow(second);
    EXPECT_EQ(pool.Pop().Get(), first.Get()) << "destroyed objects must be skipped";
    EXPECT_TRUE(first->IsActive());
    EXPECT_EQ(pool.Pop(3).size(), 3u); // one idle object and two new ones

    pool.Push(first);
    pool.Clear();
    Step();
    EXPECT_FALSE(first);
    EXPECT_TRUE(bullet.IsActive());
}

TEST_F(PoolsTest, EnumMapAddsTheKeysThatAreMissingInTheData) {
    EnumMap<MissionsType, int> map;
    ReadRecord(ParseJson(R"({"m_enums": ["pos"], "m_values": [7]})").value, map, "test");
    EXPECT_EQ(map.Keys().size(), 7u);
    EXPECT_EQ(map[MissionsType::pos], 7);
    EXPECT_EQ(map[MissionsType::drift], 0);
}

} // namespace zento

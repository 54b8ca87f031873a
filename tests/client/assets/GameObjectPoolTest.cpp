/*
 * Exercises GameObjectPool and the GopManager that keeps the pools by name. An object goes from
 * Get to its holder and back through Release, which switches it off and puts it below the pool;
 * from there it is handed out again, oldest first, or destroyed once it has waited too long. The
 * tests also pin down what is refused, such as a second release, an empty key or an existing pool
 * name.
 */
#include "client/assets/AssetCache.h"
#include "client/assets/GopManager.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using AssetManagement::AssetCache;

namespace
{
class GameObjectPoolTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        pool = GopManager::Instance()->TryGet(GopManager::Effect);
    }

    Ref<GameObjectPool> pool;
};

TEST_F(GameObjectPoolTest, WhatWasReleasedFirstComesBackFirst)
{
    // With false as its second argument Get only looks; without it, a miss makes a new object
    // named after the key.
    EXPECT_FALSE(pool->Get("fire", false));
    Ref<SceneObject> one = pool->Get("fire"), two = pool->Get("fire");
    EXPECT_EQ(one->name(), "fire");
    pool->Release(one, "");
    EXPECT_TRUE(one->activeSelf());
    pool->Release(one, "fire");
    pool->Release(two, "fire");
    EXPECT_FALSE(one->activeSelf());
    EXPECT_EQ(one->transform()->parent(), pool->transform());
    EXPECT_EQ(pool->Get("fire"), one.get());
    EXPECT_EQ(pool->Get("fire"), two.get());
    EXPECT_FALSE(pool->ContainsKey("fire"));

    pool->Release(one, "smoke"); // in the place that "fire" had
    pool->Release(two, "smoke");
    DestroyNow(one);
    EXPECT_EQ(pool->Get("smoke"), two.get());
}

TEST_F(GameObjectPoolTest, NoObjectReachesTwoHolders)
{
    Ref<SceneObject> one = pool->Get("fire"), two = pool->Get("fire");
    GameObjectPool& other = *GopManager::Instance()->TryGet(GopManager::Avatar);
    pool->Release(one, "fire");
    // An object that waits in a pool is refused under the same key, another key and another pool
    // alike, since a second entry would let two callers get it.
    pool->Release(one, "fire");
    TakeLog("GameObjectPool::Release fire fire is in a pool already");
    pool->Release(one, "smoke");
    TakeLog("GameObjectPool::Release smoke");
    other.Release(one, "fire");
    TakeLog("GameObjectPool::Release fire");
    pool->Release(two, "fire");
    EXPECT_EQ(pool->Get("fire", false), one.get());
    Destroy(two); // it is still there until the frame ends
    EXPECT_FALSE(pool->Get("fire", false));
    other.Release(one, "fire"); // handed out, though still below the first pool
    EXPECT_EQ(other.Get("fire", false), one.get());
}

TEST_F(GameObjectPoolTest, WhatWaitsTooLongEnds)
{
    auto bundle = New<AssetManagement::XAssetBundle>("a", OpenBundle({{"box.prefab", R"({"name": "box"})"}}));
    Object* box = bundle->Bundle->Load("box.prefab");
    Ref<SceneObject> copy =
        static_cast<SceneObject*>(AssetCache::InstantiateObject(bundle, box, "box.prefab"));
    Ref<SceneObject> late = SceneObject::Make("late");
    pool->Release(copy, "box");
    // From here on copy means the object that the pool really holds, so the checks below follow
    // that one.
    copy = pool->poolMap().at("box").front().p_GameObject; // the fresh one
    Step(1);
    pool->Release(late, "box");
    // The pooled copy has now waited 20.5 seconds and late 19.5. The 60 short frames add only
    // 0.06, so they give the pool a chance to look while late stays under the limit.
    Step(19.5);
    EXPECT_TRUE(copy); // it looks only now and then
    Steps(60, 0.001);
    EXPECT_FALSE(copy);
    EXPECT_EQ(bundle->RawReferenceCount, 0); // it went through the cache
    EXPECT_TRUE(late);
    pool->lifeTimeLength = 1;
    Steps(60, 0.001);
    EXPECT_FALSE(late);
    EXPECT_EQ(pool->typeCount(), 0);
}

TEST_F(GameObjectPoolTest, PoolsAreMadeOnceAndEmptiedByName)
{
    GopManager& manager = *GopManager::Instance();
    EXPECT_EQ(manager.TryGet(GopManager::Effect), pool.get());
    EXPECT_FALSE(manager.Get("other"));
    EXPECT_FALSE(manager.Create(GopManager::Effect));
    TakeLog("GopManager::Create()  poolName = EffectGmObj already exist");
    EXPECT_FALSE(manager.Create(""));
    TakeLog("GopManager::Create()  poolName=null");

    GameObjectPool& other = *manager.TryGet("other");
    Ref<SceneObject> kept = SceneObject::Make("kept"), gone = SceneObject::Make("gone");
    pool->Release(kept, "a");
    other.Release(gone, "a");
    // The names given are those to spare: the Effect pool keeps its object while "other" loses its
    // own.
    manager.ClearAll({GopManager::Effect});
    Step();
    EXPECT_TRUE(kept);
    EXPECT_FALSE(gone);

    DestroyNow(manager.sceneObject());
    EXPECT_FALSE(GopManager::Instance());
    EXPECT_FALSE(kept);
}
} // namespace

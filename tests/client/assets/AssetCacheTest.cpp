/*
 * Checks how the asset cache counts the uses of assets and copies, and when it lets them and their
 * bundle go. The fixture opens a bundle with a template and a text, and the tests follow
 * RawReferenceCount and BeginDestoryTime of that bundle as uses come and go. The cache is reached
 * through static functions, so the fixture holds only the bundle and its two assets.
 */
#include "client/assets/AssetCache.h"

#include "engine/assets/TextAsset.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using AssetManagement::AssetCache;
using AssetManagement::XAssetBundle;

namespace
{
class AssetCacheTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        bundle = New<XAssetBundle>("01/a.asset",
                                   OpenBundle({{"box.prefab", R"({"name": "box"})"}, {"a.txt", "A"}}));
        box = bundle->Bundle->Load("box.prefab");
        text = bundle->Bundle->Load("a.txt");
        // Adds a fraction to the clock, as the end times expected below are counted from whole
        // seconds.
        Step(10.5);
    }

    Ref<XAssetBundle> bundle;
    Ref<Object> box, text;
};

TEST_F(AssetCacheTest, AnAssetStaysForAsLongAsItIsUsed)
{
    EXPECT_FALSE(AssetCache::ContainsRawObject("a.txt"));
    AssetCache::AddRawObjectNotRef(bundle, text, "a.txt");
    // Filing alone is no use: the count stays 0 until the asset is served.
    EXPECT_EQ(bundle->RawReferenceCount, 0);
    EXPECT_EQ(AssetCache::GetRawObject<TextAsset>("a.txt"), text.get());
    // What is served before the loader knows its bundle counts on the bundle all the same.
    EXPECT_EQ(AssetCache::AddRawObject(nullptr, text, "a.txt"), text.get());
    EXPECT_THROW(AssetCache::GetRawObject<SceneObject>("a.txt"), std::invalid_argument);
    // The call that threw for the wrong type adds no use, so two releases are enough below.
    EXPECT_EQ(bundle->RawReferenceCount, 2);

    AssetCache::DestroyAsset(text);
    EXPECT_TRUE(AssetCache::ContainsRawObject("a.txt"));
    // -1 means that no end is set, as one use remains.
    EXPECT_EQ(bundle->BeginDestoryTime, -1);
    AssetCache::DestroyAsset(text);
    EXPECT_FALSE(AssetCache::ContainsRawObject("a.txt"));
    EXPECT_FALSE(AssetCache::ContainsRawObject(text));
    // The last release sets the end five seconds on from the whole second: at 10.5 that is 15.
    EXPECT_EQ(bundle->BeginDestoryTime, static_cast<int>(Clock::gameTime()) + 5);
    EXPECT_TRUE(text); // it is the bundle's

    // One release too many is logged and leaves the count at 0 instead of taking it below.
    AssetCache::DestroyAsset(text);
    TakeLog("AssetsCache:DestroyAsset Object Cache not exist a");
    EXPECT_EQ(bundle->RawReferenceCount, 0);
    AssetCache::DestroyAsset(nullptr);
    TakeLog("AssetsCache::DestroyObject obj == null ");
}

TEST_F(AssetCacheTest, EachCopyOfATemplateHoldsIt)
{
    Ref<Object> one = AssetCache::InstantiateObject(bundle, box, "box.prefab");
    // The path is enough here, as the first call filed the template under it.
    Ref<Object> two = AssetCache::InstantiateObject("box.prefab");
    EXPECT_NE(one, two);
    EXPECT_NE(one, box);
    EXPECT_TRUE(AssetCache::ContainsInstanceObject(one));
    EXPECT_EQ(bundle->RawReferenceCount, 2);

    // The copy is out of the cache and off the count at once, but lives for another second: it is
    // there after 0.5 and gone after 0.5 + 2 * 0.4 = 1.3.
    AssetCache::DestroyAsset(one, 1);
    EXPECT_FALSE(AssetCache::ContainsInstanceObject(one));
    EXPECT_EQ(bundle->RawReferenceCount, 1);
    Step(0.5);
    EXPECT_TRUE(one);
    Steps(2, 0.4);
    EXPECT_FALSE(one);
    EXPECT_TRUE(two);

    // With one copy left the check sets no end. After the last one it sets thirty seconds, not the
    // five that follow the last release of the text above.
    AssetCache::CheckAssetBundleRawObjectRef(*bundle);
    EXPECT_EQ(bundle->BeginDestoryTime, -1);
    AssetCache::DestroyAsset(two);
    AssetCache::CheckAssetBundleRawObjectRef(*bundle);
    EXPECT_EQ(bundle->BeginDestoryTime, static_cast<int>(Clock::gameTime()) + 30);
}

TEST_F(AssetCacheTest, AnUnloadedBundleLeavesNothingBehind)
{
    Ref<Object> copy = AssetCache::InstantiateObject(bundle, box, "box.prefab");
    // Clears the cache's entries for the bundle before it goes. The copy is an object of its own
    // and survives, though the cache no longer knows it.
    AssetCache::UnloadCacheByAssetBudnle(*bundle);
    bundle->UnLoad(true);
    EXPECT_TRUE(copy);
    EXPECT_FALSE(AssetCache::ContainsInstanceObject(copy));
    EXPECT_FALSE(AssetCache::ContainsRawObject("box.prefab"));
    EXPECT_TRUE(AssetCache::AllRawObjectMap().empty());
}

TEST_F(AssetCacheTest, AnAssetWithoutABundleEndsWithItsLastUse)
{
    // No bundle owns this one, so the last release destroys it and the reference held here turns
    // false.
    Ref<Object> own = New<TextAsset>("text");
    AssetCache::AddRawObject(nullptr, own, "own");
    AssetCache::DestroyAsset(own);
    EXPECT_FALSE(own);
}
} // namespace

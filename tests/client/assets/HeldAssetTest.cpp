/*
 * Tests how HeldAsset handles count towards their bundle's RawReferenceCount. A found or copied
 * handle adds one, a move passes the hold on, and the count falls when a handle is reassigned or
 * its component destroyed. The fixture puts two text assets into AssetCache without a reference,
 * so the counts checked here come from handles alone.
 */
#include "client/assets/HeldAsset.h"

#include "engine/assets/TextAsset.h"
#include "engine/objects/Register.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using namespace AssetManagement;

namespace
{
// Both fields are registered so that Instantiate copies them and scripts can reach them by name.
class Holder : public Component
{
    REGISTERED(Holder)

public:
    HeldAsset<TextAsset> text;
    std::vector<HeldAsset<TextAsset>> texts;
};
REGISTER(Holder, Component)
{
    c.Field<&Holder::text>("text");
    c.Field<&Holder::texts>("texts");
}

class HeldAssetTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        bundle = New<XAssetBundle>("texts", OpenBundle({{"a.txt", "A"}, {"b.txt", "B"}}));
        for (const char* name : {"a.txt", "b.txt"})
            AssetCache::AddRawObjectNotRef(bundle, bundle->Bundle->Load(name), name);
    }
    int held() const { return bundle->RawReferenceCount; }

    Ref<XAssetBundle> bundle;
};

TEST_F(HeldAssetTest, EveryCopyHoldsTheAssetForItself)
{
    using Text = HeldAsset<TextAsset>;
    EXPECT_FALSE(HeldAsset<SceneObject>::Find("a.txt"));
    EXPECT_FALSE(Text::Find("c.txt"));
    EXPECT_EQ(held(), 0);
    {
        Text one = Text::Find("a.txt"), two = one;
        EXPECT_EQ(held(), 2);
        // Now two holds "b.txt" and one still holds "a.txt". The move then drops "a.txt" and takes
        // over the hold on "b.txt", so the count goes from 2 to 1.
        two = Text::Find("b.txt");
        one = std::move(two);
        EXPECT_EQ(one->text(), "B");
        EXPECT_EQ(held(), 1);
        two = one.get(); // only referred to
        one = nullptr;
        EXPECT_EQ(held(), 0);
        EXPECT_TRUE(two);
    }
    EXPECT_EQ(held(), 0);
    EXPECT_EQ(bundle->BeginDestoryTime, static_cast<int>(Clock::gameTime()) + 5);
}

TEST_F(HeldAssetTest, AWidgetsCopyKeepsWhatTheOriginalLetsGo)
{
    auto* original = SceneObject::Make("original")->AddComponent<Holder>();
    original->text = HeldAsset<TextAsset>::Find("a.txt");
    original->texts = {original->text, HeldAsset<TextAsset>::Find("b.txt")};
    Ref<SceneObject> copy = Instantiate(original->sceneObject());
    // The original has three handles, one in text and two in texts, and the copy has as many.
    EXPECT_EQ(held(), 6);
    DestroyNow(original->sceneObject());
    Step();
    EXPECT_EQ(held(), 3);
    EXPECT_EQ(copy->GetComponent<Holder>()->text->text(), "A");

    // Scripts see the asset and may put another in its place, which they hold for themselves.
    LuaState::Set("holder", Ref<Object>(copy->GetComponent<Holder>()));
    // Indices count from 0 here, so texts[1] is the second asset, the one that reads "B".
    EXPECT_EQ(Lua("local a = holder.text.text  holder.text = holder.texts[1]  return a .. holder.text.text"),
              "AB");
    DestroyNow(copy);
    Step();
    EXPECT_EQ(held(), 0);
}

TEST_F(HeldAssetTest, AHandleThatOutlivesTheBundleHarmsNobody)
{
    auto text = HeldAsset<TextAsset>::Find("a.txt");
    AssetCache::UnloadCacheByAssetBudnle(*bundle);
    // The same object is back under the same name, so the old handle's release must not be taken
    // off the new entry.
    AssetCache::AddRawObject(bundle, text.get(), "a.txt"); // loaded anew
    text = nullptr;
    EXPECT_TRUE(AssetCache::ContainsRawObject("a.txt"));
}
} // namespace

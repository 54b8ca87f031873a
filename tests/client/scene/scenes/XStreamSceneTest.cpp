/*
 * Checks that a streaming scene brings in prefabs as a camera comes to see them, keeps them once
 * they are there, and withholds or drops them by load level. The fixture offers four prefabs, puts
 * a camera at the origin and builds a root whose stream entries give bounds, a level and sometimes
 * a parent. The tests turn the camera or set the level, step some frames and read back which
 * entries have an object.
 */
#include "client/scene/scenes/XStreamScene.h"

#include "client/scene/scenes/XSceneMatQuality.h"
#include "engine/device/Device.h"
#include "tests/client/PackageAssets.h"

using testing::ElementsAre;
using LoadLevel = XStreamScene::LoadLevel;

namespace
{
/// A scene with things to its front and back, of which a camera at the origin sees one side.
class XStreamSceneTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        const std::string thing = R"({"components": [{"type": "XStreamSceneObject"}]})";
        Offer({{"near.prefab", thing},
               {"far.prefab", thing},
               {"behind.prefab", thing},
               {"rich.prefab", thing}});
        SceneObject* eye = SceneObject::Make("eye");
        eye->tag = "MainCamera";
        camera = eye->AddComponent<Camera>();
        // The entries try parentNodeIdx on both sides of its range: 1 picks the child "second",
        // while 7 is past the two children and the object then hangs under the root. Only "rich"
        // is marked Low, and only "behind" lies at negative z.
        root = ObjectFromJson(R"({"children": [{"name": "first"}, {"name": "second"}], "components": [
            {"type": "XStreamScene", "fields": {"streamObjects": [
                {"assetName": "near.prefab", "loadLevel": "High",
                 "bounds": {"center": [0, 0, 10], "extents": [1, 1, 1]}, "parentNodeIdx": 1},
                {"assetName": "rich.prefab", "loadLevel": "Low",
                 "bounds": {"center": [1, 0, 10], "extents": [1, 1, 1]}},
                {"assetName": "far.prefab", "loadLevel": "High",
                 "bounds": {"center": [0, 0, 80], "extents": [1, 1, 1]}},
                {"assetName": "behind.prefab", "loadLevel": "High",
                 "bounds": {"center": [0, 0, -10], "extents": [1, 1, 1]}, "parentNodeIdx": 7}]}}]})");
        stream = root->GetComponent<XStreamScene>();
    }
    std::vector<std::string> Loaded() const
    {
        // The names follow the order of streamObjects, not the order of arrival, so tests can
        // compare them with ElementsAre.
        std::vector<std::string> names;
        for (const auto& object : stream->streamObjects)
            if (object->ssObject)
                names.push_back(object->ssObject->name());
        return names;
    }

    Camera* camera = nullptr;
    SceneObject* root = nullptr;
    Ref<XStreamScene> stream;
};
} // namespace

TEST_F(XStreamSceneTest, ObjectsComeAsTheyComeIntoView)
{
    Steps(20);
    EXPECT_THAT(Loaded(), ElementsAre("near(Clone)", "rich(Clone)", "far(Clone)"));
    EXPECT_EQ(stream->streamObjects[0]->ssObject->transform()->parent()->name(), "second");
    // Half a turn about y makes the camera look along negative z, where "behind" is, and away from
    // the other three.
    camera->transform()->setEulerAngles({0, 180, 0});
    Steps(20);
    EXPECT_EQ(Loaded().size(), 4u) << "what has come stays";
    EXPECT_EQ(stream->streamObjects[3]->ssObject->transform()->parent(), root->transform());

    stream->Release();
    DestroyNow(root);
    Steps(3);
}

TEST_F(XStreamSceneTest, WhatLeavesTheViewInTimeNeverComes)
{
    Steps(2); // they are waiting now
    camera->transform()->setEulerAngles({0, 90, 0});
    Steps(20);
    // One object may have been made in the two steps before the turn. The others must drop out of
    // the wait, as the camera now looks along x while the bounds lie along z.
    EXPECT_LE(Loaded().size(), 1u);
    Device::facts.systemMemory = 4096;
}

TEST_F(XStreamSceneTest, ALowLevelLeavesOutWhatIsMarked)
{
    // An entry marked High comes at both levels, one marked Low only while the current level is
    // High.
    stream->setCurrentLoadLevel(LoadLevel::Low);
    Steps(20);
    EXPECT_THAT(Loaded(), ElementsAre("near(Clone)", "far(Clone)"));
    stream->setCurrentLoadLevel(LoadLevel::High);
    Steps(20);
    EXPECT_EQ(Loaded().size(), 3u);
    // Held across the change of level, so that the check below sees the object itself destroyed
    // and not just forgotten by its entry.
    const Ref<XStreamSceneObject> rich = stream->streamObjects[1]->ssObject;
    stream->setCurrentLoadLevel(LoadLevel::Low);
    Steps(2);
    EXPECT_FALSE(rich);
    EXPECT_EQ(Loaded().size(), 2u);
}

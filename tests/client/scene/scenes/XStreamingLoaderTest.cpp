/*
 * Checks a loader that gives a scene's renderers their meshes and materials, and its handles their
 * prefabs, out of asset bundles. The fixture writes one bundle per asset, opens a scene and builds
 * renderers that name what they need by a group id and an index within that group. The tests
 * follow the loading flag from start to end, then look at the renderers and at the bundles still
 * open. Loads that are delayed, replaced, stopped or cut off by unloading the scene are covered
 * too.
 */
#include "client/scene/scenes/XStreamingLoader.h"

#include "client/assets/AssetBundleManager.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/client/PackageAssets.h"

using namespace AssetManagement;
using testing::ElementsAre;

namespace
{
/// Each asset has a bundle of its own.
class OwnBundles : public DefaultAssetLoaderOptions
{
public:
    // Offer adds a name here as it writes the bundle, which happens after the options were handed
    // to the asset manager.
    std::set<std::string> names;

    // An asset and its bundle share one name, and a name that was not offered gets an empty one.
    std::string GetAssetBundleName(const std::string& name) const override
    {
        return names.contains(name) ? name : "";
    }
    bool IsEditorLoad(const std::string&) const override { return false; }
    bool ContainsAsset(const std::string& name) const override { return names.contains(name); }
};

/// The scene "town_streaming" with three renderers, whose meshes and materials come in groups.
class XStreamingLoaderTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        options = New<OwnBundles>();
        AssetManager::Instance()->Initialize(options);
        const char* mesh =
            R"({"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "subMeshes": [{"triangles": [0, 1, 2]}]})";
        // Both groups hold "m.mesh" at index 0 and "n.mesh" at index 1. So "far", which asks for
        // index 1 of group 2, has to end up with "n".
        for (int group : {0, 2}) // there is no group 1
            Offer("town_Mesh_" + std::to_string(group) + ".asset",
                  R"({"type": "XStreamingMeshRefGroup", "fields": {"id": )" + std::to_string(group) +
                      R"(, "meshes": [{"asset": "m.mesh"}, {"asset": "n.mesh"}]}})",
                  {{"m.mesh", mesh}, {"n.mesh", mesh}});
        Offer(
            "town_Material_0.asset",
            R"({"type": "XStreamingMaterialRefGroup", "fields": {"materials": [{"asset": "a.mat"}, {"asset": "b.mat"}]}})",
            {{"lit.shader", R"({"shaderName": "X_Shader/B_Scene/Light BlinnPhong"})"},
             {"a.mat", R"({"shader": {"asset": "lit.shader"}})"},
             {"b.mat", R"({"shader": {"asset": "lit.shader"}})"}});
        Offer("well.prefab", R"({"children": [{"name": "water"}]})", {});

        SceneObject::Make("XScene"); // of a scene that stays open
        // The scene is made active before the root is built, so that the root belongs to it and
        // goes when the active scene is unloaded.
        Scenes::SetActive(Scenes::Create("town_streaming"));
        // "ground" asks for index 9 of a group with two meshes, which is the failing case: it is
        // logged and the renderer stays disabled.
        root = ObjectFromJson(R"({"components": [{"type": "XStreamingScene", "fields": {
            "referenceCenter": [0, 0, 0], "streamingPrefabHandles": [{"ref": "well"}]}}],
            "children": [
                {"name": "well", "position": [1, 2, 3], "components": [{"type": "XStreamingPrefabHandle"}]},)" +
                                  House("near", 1, 0, 0) + "," + House("far", 50, 2, 1) + "," +
                                  House("ground", 20, 0, 9) + "]}",
                              "XScene");
    }
    static std::string House(const std::string& name, int x, int group, int index)
    {
        // Renderers start disabled, so finding one enabled shows that the loader has filled it.
        // The first material id is index 1 of group 0, which is "b.mat". The second, with -1
        // twice, names nothing but still has to keep its slot.
        return R"({"name": ")" + name + R"(", "position": [)" + std::to_string(x) + R"(, 0, 0],
            "layer": ")" +
               (name == "ground" ? "floor" : "Default") + R"(",
            "components": [{"type": "MeshFilter"}, {"type": "MeshRenderer", "enabled": false},
            {"type": "XStreamingRendererHandle", "fields": {
                "meshId": {"referenceGroupId": )" +
               std::to_string(group) + R"(, "referenceIndex": )" + std::to_string(index) + R"(},
                "materialIds": [{"referenceGroupId": 0, "referenceIndex": 1},
                                {"referenceGroupId": -1, "referenceIndex": -1}]}}]})";
    }
    void Offer(const std::string& name, const std::string& content, std::vector<ContentFile> files)
    {
        // The asset goes into the bundle after the files it refers to, and the bundle takes the
        // asset's name.
        options->names.insert(name);
        files.push_back({name, content});
        WriteFile(options->GetBuildinAssetPath(name), BundleBytes(files, name));
    }
    MeshRenderer* Find(const char* name) const
    {
        return root->transform()->Find(name)->GetComponent<MeshRenderer>();
    }
    static std::vector<std::string> OpenBundles()
    {
        std::vector<std::string> names;
        for (const auto& [name, bundle] : AssetBundleManager::Instance()->XAssetBundleMap())
            names.push_back(name);
        return names;
    }
    void Finish()
    {
        XStreamingLoader* loader = XStreamingLoader::instance();
        // The start has to be awaited first: the flag is still false until the load begins, and
        // waiting for its end alone could return at once.
        StepUntil([&] { return loader->loading; });
        WaitUntil([&] { return !loader->loading; });
    }

    Ref<OwnBundles> options;
    Ref<SceneObject> root;
};
} // namespace

TEST_F(XStreamingLoaderTest, RenderersGetWhatTheirGroupsBring)
{
    // Set before the load finishes, so that the call is not missed. The scene has one prefab
    // handle, hence the expected count of 1.
    Lua("done = 0 native.XStreamingLoader.instance.onPrefabLoadDone = function() done = done + 1 end");
    Finish();
    TakeLog("ground: there is no entry 9 in group 0");
    for (const char* name : {"near", "far"})
    {
        ASSERT_TRUE(Find(name)->mesh()) << name;
        EXPECT_TRUE(Find(name)->enabled());
        EXPECT_EQ(Find(name)->sharedMaterial()->name(), "b");
        EXPECT_EQ(Find(name)->sharedMaterials().size(), 2u) << "each reference keeps its place";
    }
    EXPECT_EQ(Find("far")->mesh()->name(), "n");
    EXPECT_FALSE(Find("ground")->enabled());
    EXPECT_EQ(Lua("return done"), "1");
    // The clone hangs under its handle with a local position of zero, so it stands where the
    // handle does, at 1, 2, 3.
    const Transform* well = root->transform()->Find("well/well(Clone)");
    ASSERT_TRUE(well);
    EXPECT_EQ(well->localPosition(), c_zero);
    EXPECT_TRUE(well->Find("water"));
    // Bundles close some steps after the load has ended, and the mesh must outlive them, which the
    // last check makes sure of.
    Steps(3);
    EXPECT_THAT(OpenBundles(), testing::IsEmpty()) << "nobody waits for them any more";
    EXPECT_TRUE(Find("near")->mesh());
}

TEST_F(XStreamingLoaderTest, WhatIsOutOfSightComesLater)
{
    // Has to be set before the load runs. Renderers out of view then wait for their mesh, and the
    // bundles they need stay open meanwhile.
    XStreamingLoader::DelayExtractInVisiables = true;
    XStreamingLoader* loader = XStreamingLoader::instance();
    // So long an interval keeps the loader from serving the unseen renderers by itself during the
    // first checks; setting it to 0 further down lets it do so.
    loader->autoExtractInVisiableInterial = 1000;
    SceneObject* eye = SceneObject::Make("eye");
    eye->tag = "MainCamera";
    eye->AddComponent<Camera>();
    // From z -5 a field of view of 10 degrees reaches about 0.44 to either side of the axis
    // vertically (5 times the tangent of 5 degrees). "near" at x 1 is straight ahead, "far" at x
    // 50 is well outside.
    eye->transform()->setPosition({1, 0, -5});
    eye->GetComponent<Camera>()->fieldOfView = 10;
    Finish();
    Steps(3);
    EXPECT_TRUE(Find("near")->mesh());
    EXPECT_FALSE(Find("far")->mesh());
    EXPECT_FALSE(OpenBundles().empty()) << "they are still wanted";
    loader->autoExtractInVisiableInterial = 0;
    Steps(3);
    EXPECT_TRUE(Find("far")->mesh());
    // A renderer that is filled late gets fade parameters in its property block, and y lies
    // exactly 1 after x.
    PropertyBlock block;
    Find("far")->GetPropertyBlock(block);
    EXPECT_EQ(block.GetVector("_DitherFadeAnimaParams").y, block.GetVector("_DitherFadeAnimaParams").x + 1);
    TakeLog("ground: there is no entry 9 in group 0");
    TakeLog("[All Renderer Visiable Once!]");
    EXPECT_THAT(OpenBundles(), testing::IsEmpty());
}

TEST_F(XStreamingLoaderTest, ANewLoadTakesThePlaceOfOneThatRuns)
{
    XStreamingLoader* loader = XStreamingLoader::instance();
    StepUntil([&] { return loader->loading; });
    const int first = XStreamingLoader::LoadUID();
    // Called while the first load still runs. LoadUID goes up within the call, before another step
    // is made.
    loader->Load(c_zero, 1, 1, 0);
    EXPECT_EQ(XStreamingLoader::LoadUID(), first + 1);
    Finish();
    TakeLog("ground: there is no entry 9 in group 0");
    EXPECT_TRUE(Find("near")->mesh());
    // A single child shows that the load that was replaced left no second clone of the prefab
    // behind.
    EXPECT_EQ(root->transform()->Find("well")->childCount(), 1);
    loader->Load(c_zero, 1, 1, 0);
    Step();
    // Stopped one step after it was started; the load must not take itself up again in the steps
    // that follow.
    loader->Stop();
    Steps(10);
    EXPECT_FALSE(loader->loading);
}

TEST_F(XStreamingLoaderTest, ALoadEndsWithItsScene)
{
    XStreamingLoader* loader = XStreamingLoader::instance();
    StepUntil([&] { return loader->loading; });
    Scenes::Unload(Scenes::active());
    // The reference turns false once the unloaded scene has destroyed its root. The two steps
    // after it give the loader time to end and to close its bundles.
    StepUntil([&] { return !root; });
    Steps(2);
    EXPECT_FALSE(loader->loading);
    EXPECT_THAT(OpenBundles(), testing::IsEmpty());
}

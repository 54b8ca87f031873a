/*
 * Checks how assets, scenes and templates are loaded out of bundles, shared between those who ask,
 * and let go again. Options decides which bundle an asset lies in and whether that bundle is
 * shipped; the fixture writes matching files and puts a fake Download behind
 * BundleDownload::s_Start, so a test plays the network by setting fields. Requests go through
 * AssetUtility and advance while frames are stepped. Steps with large time values let the
 * unloading delays run out, after which Loaded() shows what remains.
 */
#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/BaseAssetLoader.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/assets/GopManager.h"
#include "client/assets/ObjectLoad.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "engine/assets/TextAsset.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/rendering/textures/Sprite.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

using namespace AssetManagement;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
/// Three bundles: the first needs the others.
class Options : public DefaultAssetLoaderOptions
{
public:
    // lost.txt is assigned to bundle a, but Bytes() does not put it there, which gives the case of
    // a bundle that opens and lacks the asset.
    std::map<std::string, std::string> bundles{{"box.prefab", "a"}, {"a.txt", "a"},
                                               {"lost.txt", "a"},   {"b.txt", "b"},
                                               {"room.scene", "s"}, {"Cellar.scene", "s"}};
    // Taking a name out makes the loader download that bundle, although SetUp has written its file
    // to the built-in path.
    std::set<std::string> shipped{"a", "b", "c", "s"};

    std::string GetAssetBundleName(const std::string& name) const override
    {
        auto at = bundles.find(name);
        return at == bundles.end() ? "" : at->second;
    }
    std::vector<std::string> GetAssetBundleDependence(const std::string& name) const override
    {
        return name == "a" ? std::vector<std::string>{"b", "c"} : std::vector<std::string>();
    }
    bool GetAssetBundleIsBuildin(const std::string& name) const override { return shipped.contains(name); }
    bool GetAssetBundleIsNeeedDownload(const std::string&) const override { return true; }
    bool IsEditorLoad(const std::string&) const override { return false; }
    bool ContainsAsset(const std::string& name) const override { return bundles.contains(name); }
};

// A download that moves no data. The test writes the file to SavePath() and then sets isDone, in
// this order, since the loader reads the saved file once the download is done; or it sets error or
// isAborted instead.
class Download : public BundleDownload
{
public:
    void Update() override {}
    bool IsDone() override { return isDone; }
    std::string Error() const override { return error; }
    std::int64_t GetReceivedBytes() const override { return 10; }
    bool IsAborted() const override { return isAborted; }

    bool isDone = false, isAborted = false;
    std::string error;
};

class TemplateUser : public Component
{
    REGISTERED(TemplateUser)

public:
    ObjectLoad load{this};
};
REGISTER(TemplateUser, Component) {}

class AssetLoadingTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        options = New<Options>();
        AssetManager::Instance()->Initialize(options);
        for (const char* name : {"a", "b", "c", "s"})
            WriteFile(options->GetBuildinAssetPath(name), Bytes(name));
        // The hook is static and captures this, so it is set anew for the running test. download
        // keeps the latest attempt; a test that needs an earlier one must copy the reference
        // first.
        BundleDownload::s_Start = [this](const std::string& bundle, const std::string&, std::int32_t)
        {
            asked.push_back(bundle);
            return download = New<Download>();
        };
    }

    // Builds a bundle's content from its name. Names other than a and s get one text file: b holds
    // b.txt with the text b.
    static std::string Bytes(const std::string& name)
    {
        if (name == "a")
            return BundleBytes({{"box.prefab", R"({"name": "box"})"}, {"a.txt", "A"}}, name);
        // Cellar.scene lies in a folder of the bundle while Options knows it by its bare name, so
        // opening it depends on a match by file name.
        if (name == "s")
            return BundleBytes({{"room.scene", R"({"objects": [{"name": "table"}]})"},
                                {"house/Cellar.scene", R"({"objects": [{"name": "barrel"}]})"}},
                               name);
        return BundleBytes({{name + ".txt", name}}, name);
    }
    std::string SavePath(const std::string& name) const { return options->GetAssetDownloadSavePath(name); }
    static std::set<std::string> Loaded()
    {
        std::set<std::string> names;
        for (const auto& [name, bundle] : AssetBundleManager::Instance()->XAssetBundleMap())
            names.insert(name);
        return names;
    }
    Ref<AssetInternalLoader> Load(const std::string& name)
    {
        Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<Object>(name);
        WaitUntil([&] { return loader->IsDone(); });
        Step(0.001);
        return loader;
    }

    Ref<Options> options;
    Ref<Download> download;
    std::vector<std::string> asked; ///< for download
};

// Follows one asset from two requests to the unloading of its bundles. The loaders stay referenced
// to the end of the test, so it is the instances, not the loaders, that keep the bundles.
TEST_F(AssetLoadingTest, AnAssetIsSharedAndGoesWithAllThatItNeeds)
{
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<SceneObject>("box.prefab");
    EXPECT_EQ(AssetUtility::LoadAsset<SceneObject>("box.prefab"), loader.get());
    std::vector<float> progress;
    Ref<AssetInternalLoader> again;
    loader->onProgress = [&](float value) { progress.push_back(value); };
    // Asks again from inside the callback: the finished loader must not be handed out there, since
    // its completion has already been announced and a new waiter would miss it.
    loader->onComplete = [&](AssetInternalLoader*)
    { again = AssetUtility::LoadAsset<SceneObject>("box.prefab"); };
    WaitUntil([&] { return again != nullptr; });
    EXPECT_NE(again, loader);
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_EQ(progress.back(), 1);
    EXPECT_EQ(loader->Error(), "");
    EXPECT_EQ(Loaded(), (std::set<std::string>{"a", "b", "c"}));

    Ref<Object> one = loader->Instantiate();
    Ref<Object> two = loader->Instantiate();
    ASSERT_TRUE(one && two);
    AssetUtility::DestroyAsset(one);
    Steps(3, 40);
    EXPECT_EQ(Loaded().size(), 3u);
    // With the last instance gone a delay begins: after four seconds the three bundles are still
    // there, after six the first has gone. Bundle a goes before b and c, which it needs; they
    // follow in the next two frames.
    AssetUtility::DestroyAsset(two);
    Step(4);
    EXPECT_EQ(Loaded().size(), 3u);
    Step(2);
    EXPECT_EQ(Loaded(), (std::set<std::string>{"b", "c"}));
    Step();
    EXPECT_EQ(Loaded().size(), 1u); // one a frame
    Step();
    EXPECT_TRUE(Loaded().empty());
}

// Covers the ways a wish can end: overtaken, fulfilled after loading, fulfilled at once, failed,
// or dropped because parent or owner is gone. came collects what was delivered, so its size tells
// how many callbacks have run.
TEST_F(AssetLoadingTest, ACopyOfATemplateComesToWhoStillWantsIt)
{
    auto* owner = SceneObject::Make("owner")->AddComponent<TemplateUser>();
    Ref<Transform> parent = SceneObject::Make("parent")->transform();
    const ObjectLoad::Wish wish{.name = "box.prefab", .pool = GopManager::Effect, .parent = parent};
    std::vector<Ref<SceneObject>> came;
    const auto take = [&](SceneObject* object) { came.push_back(object); };
    const auto waitFor = [&](const char* name)
    {
        Load(name);
        Steps(2);
    };

    // One ObjectLoad has one wish at a time. The second Start replaces the first, though both name
    // the same asset.
    owner->load.Start(wish, [](SceneObject*) { ADD_FAILURE() << "a newer wish has overtaken it"; });
    owner->load.Start(wish, take);
    EXPECT_TRUE(came.empty());
    WaitUntil([&] { return !owner->load.isLoading(); });
    ASSERT_EQ(came.size(), 1u);
    EXPECT_EQ(came[0]->transform()->parent(), parent.get());

    // Out of the pool, as the template has it, then copied at once as long as the template is there.
    came[0]->transform()->setLocalPosition({1, 2, 3});
    // GiveBack gets the same pool and name as the wish. The next Start then delivers inside the
    // call, and with the template's position, not the {1, 2, 3} set above.
    ObjectLoad::GiveBack(came[0], GopManager::Effect, "box.prefab");
    owner->load.Start(wish, take);
    ASSERT_EQ(came.size(), 2u);
    EXPECT_EQ(came[1]->transform()->localPosition(), c_zero);
    Step();
    EXPECT_FALSE(came[0]);
    EXPECT_EQ(came[1]->transform()->parent(), parent.get());
    // This wish names no parent, so its copy outlives the parent's end below and has to be given
    // back by hand before the bundles can go.
    owner->load.Start({.name = "box.prefab", .atOnce = true}, take);
    ASSERT_EQ(came.size(), 3u);
    EXPECT_NE(came[2], came[0]);

    // Failure calls back too, with null. This is the fourth entry in came, and the count stays at
    // four to the end.
    owner->load.Start({.name = "lost.txt"}, take);
    WaitUntil([&] { return !owner->load.isLoading(); });
    EXPECT_FALSE(came.back());
    EXPECT_EQ(owner->load.error(), "XAssetBundle Contains false name=lost.txt");

    // Neither after the parent's end nor after the owner's.
    owner->load.Start({.name = "box.prefab", .parent = parent}, take);
    DestroyNow(parent->sceneObject());
    waitFor("box.prefab");
    EXPECT_FALSE(owner->load.isLoading());
    owner->load.Start({.name = "box.prefab"}, take);
    DestroyNow(owner);
    waitFor("box.prefab");
    EXPECT_EQ(came.size(), 4u);
    ObjectLoad::GiveBack(came[2]);
    Steps(3, 40);
    EXPECT_TRUE(Loaded().empty()) << "nobody holds the template";
}

TEST_F(AssetLoadingTest, APictureComesAsTextureAndAsSpriteAtOnce)
{
    options->bundles["dot.png"] = "b";
    const Color32 white[] = {{255, 255, 255, 255}};
    WriteFile(options->GetBuildinAssetPath("b"),
              BundleBytes({{"dot.png", Pictures::EncodePng(1, 1, white)}}, "b"));
    // The preload names no type, and the request for a texture joins it. The sprite is asked for
    // while that is under way; both kinds must come out of the one picture.
    Ref<AssetInternalLoader> before = AssetUtility::PreLoadAsset("dot.png");
    Ref<AssetInternalLoader> texture = AssetUtility::LoadAsset<Texture>("dot.png");
    Ref<AssetInternalLoader> sprite = AssetUtility::LoadAsset<Sprite>("dot.png");
    EXPECT_EQ(before, texture);
    EXPECT_EQ(sprite.get(), AssetUtility::LoadAsset<Sprite>("dot.png"));
    WaitUntil([&] { return texture->IsDone() && sprite->IsDone(); });
    EXPECT_TRUE(texture->GetRawObject<Texture>());
    EXPECT_TRUE(dynamic_cast<Sprite*>(sprite->Instantiate()));
    Step();
    EXPECT_TRUE(AssetManager::Instance()->assetLoader().empty());
}

TEST_F(AssetLoadingTest, ADamagedCopyIsReplacedByADownload)
{
    // A saved copy is preferred to the shipped one, so this file hides the good copy that SetUp
    // wrote.
    WriteFile(SavePath("a"), "damaged");
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>("a.txt");
    WaitUntil([&] { return download != nullptr; });
    TakeLog("本地文件异常修复 m_LoaderType=LocalSave  assetBundleName=a");
    download->isAborted = true; // a queue was paused
    Ref<Download> first = download;
    WaitUntil([&] { return download != first; });
    // An abort is not a failure: the loader stays open and a second download is started.
    EXPECT_FALSE(loader->IsDone());
    WriteFile(SavePath("a"), Bytes("a"));
    download->isDone = true;
    WaitUntil([&] { return loader->IsDone(); });
    EXPECT_EQ(loader->Error(), "");
    EXPECT_THAT(asked, ElementsAre("a", "a"));
    EXPECT_EQ(loader->GetRawObject<TextAsset>()->text(), "A");
    EXPECT_FALSE(loader->GetRawObject<SceneObject>());
    EXPECT_EQ(loader->XAssetBundle()->RawReferenceCount, 1) << "what is of another kind is not held";
}

// Here the broken file is itself the fruit of a download. Fetching it again could go on without
// end, so the loader gives up with an error after one attempt.
TEST_F(AssetLoadingTest, ADownloadThatCannotBeReadIsNotRepeated)
{
    options->shipped.erase("b");
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>("b.txt");
    WaitUntil([&] { return download != nullptr; });
    EXPECT_TRUE(AssetBundleManager::Instance()->IsDownloading("b"));
    EXPECT_EQ(AssetBundleManager::Instance()->GetAssetBundleReceivedBytes("b"), 10);
    WriteFile(SavePath("b"), "damaged");
    download->isDone = true;
    WaitUntil([&] { return loader->IsDone(); });
    TakeLog("本地文件异常修复 m_LoaderType=LocalSave  assetBundleName=b");
    EXPECT_EQ(loader->Error(), "AssetBundle is Null");
    EXPECT_EQ(asked.size(), 1u);
}

// The pause before an attempt grows with the failures in a row: hardly any before the first, about
// one second before the second, about two before the third. The third is caused by a.txt, which
// needs b, so the count belongs to the bundle and not to the asset.
TEST_F(AssetLoadingTest, AFailedBundleIsAskedForAgainAtTheNextWish)
{
    options->shipped.erase("b");
    // Makes one attempt fail and returns how long it took to start. The error has to wait until
    // asked has grown; set earlier, it would go to the previous attempt's object.
    const auto fail = [&](const std::string& name)
    {
        const Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>(name);
        const std::size_t before = asked.size();
        const double start = Clock::realTime();
        WaitUntil([&] { return asked.size() > before; });
        const double pause = Clock::realTime() - start;
        download->error = "gone";
        WaitUntil([&] { return loader->IsDone(); });
        EXPECT_THAT(loader->Error(), HasSubstr("AssetBundleDownloader error gone"));
        return pause;
    };
    EXPECT_LT(fail("b.txt"), 0.5);
    EXPECT_NEAR(fail("b.txt"), 1, 0.3);
    EXPECT_NEAR(fail("a.txt"), 2, 0.3) << "what needs it fails with it";

    // Who waited hears of the failure, even when somebody asks again in that moment.
    const Ref<AssetInternalLoader> first = AssetUtility::LoadAsset<TextAsset>("a.txt");
    const std::size_t before = asked.size();
    WaitUntil([&] { return asked.size() > before; });
    download->error = "gone again";
    // second joins the attempt that has just failed, and the wish repeated after it leads to a new
    // one. first must still get the old error and not be carried over to the new attempt.
    Ref<AssetInternalLoader> second = AssetUtility::LoadAsset<TextAsset>("b.txt");
    WaitUntil([&] { return second->IsDone(); });
    second = AssetUtility::LoadAsset<TextAsset>("b.txt");
    WaitUntil([&] { return first->IsDone(); });
    EXPECT_THAT(first->Error(), HasSubstr("gone again"));
    WaitUntil([&] { return asked.size() > before + 1; });
    WriteFile(SavePath("b"), Bytes("b"));
    download->isDone = true;
    WaitUntil([&] { return second->IsDone(); });
    EXPECT_EQ(second->Error(), "");
    EXPECT_THAT(AssetBundleManager::Instance()->Error(), testing::IsEmpty());

    // The failed attempts hold nothing.
    EXPECT_EQ(Load("a.txt")->Error(), "");
    // A reference kept by one of the failed attempts would show here as a count above one.
    EXPECT_EQ(AssetBundleManager::Instance()->GetReferenceCount("b"), 1);
    Steps(8, 40);
    EXPECT_TRUE(Loaded().empty());
}

TEST_F(AssetLoadingTest, WhatCannotBeLoadedSaysWhy)
{
    EXPECT_EQ(Load("lost.txt")->Error(), "XAssetBundle Contains false name=lost.txt");
    EXPECT_EQ(Load("unknown")->Error(),
              "AssetInternalLoader::Update  m_AssetBundleName IsNullOrEmpty unknown");
    EXPECT_EQ(New<AssetInternalLoader>("Non-existe")->GetProgress(), 1);
    EXPECT_FALSE(AssetUtility::LoadAsset<Object>(""));
    TakeLog("AssetManager::LoadBundleAsset is IsNullOrEmpty assetName=");
    options->shipped.clear();
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<Object>("room.scene");
    WaitUntil([&] { return download != nullptr; });
    download->error = "gone";
    WaitUntil([&] { return loader->IsDone(); });
    EXPECT_EQ(loader->Error(), "AssetBundleDownloader error gone");
}

TEST_F(AssetLoadingTest, ShippedCopiesMayBeRenamedAndMasked)
{
    // The first table maps a bundle to its path, so b is read from x/1. The second gives the
    // number used for masking, which must agree with the one passed to Mask() below.
    WriteFile(options->GetBuildinAssetPath("convert.txt"), "b|x/1|md5\nc|x/2|md5\n");
    WriteFile(options->GetBuildinAssetPath("assetmodify.txt"), "b|300\n");
    std::string masked = Bytes("b");
    XFileUtility::Mask(masked, 300);
    WriteFile(options->GetBuildinAssetPath("x/1"), masked);
    EXPECT_EQ(Load("b.txt")->Error(), "");

    // SetUp has put a good copy of c at its usual built-in path. It is not used once the table
    // names another place; the missing x/2 leads to a download.
    options->bundles["c.txt"] = "c";
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>("c.txt");
    WaitUntil([&] { return download != nullptr; }); // the renamed copy is missing
    TakeLog("Convert转换路径加载失败c to x/2");
    WriteFile(SavePath("c"), Bytes("c"));
    download->isDone = true;
    WaitUntil([&] { return loader->IsDone(); });
    EXPECT_EQ(loader->Error(), "");
}

// With m_usePAD set, shipped bundles are taken from an asset pack. A request for one stays open,
// without being done, until s_playAssetPackRequest holds a pack.
TEST_F(AssetLoadingTest, BundlesOfThePackageMayComeFromTheStore)
{
    XConfig::s_DefaultConfig = New<XConfig>();
    XConfig::s_DefaultConfig->m_usePAD = true;
    WriteFile(SavePath("c"), Bytes("c"));
    options->bundles["c.txt"] = "c";
    EXPECT_EQ(Load("c.txt")->Error(), ""); // saved copies need no store
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>("b.txt");
    Steps(5);
    EXPECT_FALSE(loader->IsDone());
    WritePackage("pack/b", Bytes("b"));
    AssetBundleLoader::s_playAssetPackRequest = AssetPackRequest::Start("pack");
    WaitUntil([&] { return loader->IsDone(); });
    EXPECT_EQ(loader->Error(), "");
}

// Nobody holds a preloaded asset: its count is 0, yet it stays for a while. After 28 seconds the
// bundle is still there, after 56 it is gone and the cache has forgotten the object too.
TEST_F(AssetLoadingTest, APreloadedAssetIsKnownButNotHeld)
{
    Ref<AssetInternalLoader> loader = AssetUtility::PreLoadAsset("b.txt");
    WaitUntil([&] { return AssetCache::ContainsRawObject("b.txt"); });
    EXPECT_EQ(loader->XAssetBundle()->RawReferenceCount, 0);
    Steps(2, 14);
    EXPECT_EQ(Loaded().size(), 1u);
    Steps(2, 14);
    EXPECT_TRUE(Loaded().empty());
    EXPECT_FALSE(AssetCache::ContainsRawObject("b.txt"));
}

TEST_F(AssetLoadingTest, AScenesPreloadDoesNotKeepItShut)
{
    Ref<AssetInternalLoader> loader = AssetUtility::LoadScene("room.scene", LoadSceneMode::Additive);
    // The preload joins the loader that is opening the scene. It must not turn it into one that
    // stops before the scene is open, hence the wait for an object of the scene.
    EXPECT_EQ(AssetUtility::PreLoadAsset("room.scene"), loader.get());
    WaitUntil([&] { return loader->IsDone() && Scenes::FindObject("table"); });
}

TEST_F(AssetLoadingTest, ALoaderThatIsDroppedHalfWayKeepsNoBundle)
{
    // Made directly and not through the manager, so the test has to call Update() itself. It stops
    // once the operation exists and then drops the loader, whose end must give back the bundle.
    auto loader = New<AssetInternalLoader>("b.txt");
    WaitUntil(
        [&]
        {
            if (!loader->asyncOperation())
                loader->Update();
            return loader->asyncOperation() != nullptr;
        });
    loader = nullptr;
    Steps(3, 40);
    EXPECT_TRUE(Loaded().empty());
}

// Time alone does not unload a scene's bundle: it survives two minutes and goes within
// UnloadScene(), without a further frame. The second visit shows that neither this nor the surplus
// unload keeps the scene from being loaded anew.
TEST_F(AssetLoadingTest, ASceneOpensAndItsBundleGoesOnDemand)
{
    for (int visits = 0; visits < 2; ++visits)
    {
        Ref<AssetInternalLoader> loader = AssetUtility::LoadScene("room.scene", LoadSceneMode::Additive);
        WaitUntil([&] { return loader->asyncOperation() && loader->IsDone(); });
        EXPECT_EQ(loader->Error(), "");
        EXPECT_TRUE(Scenes::FindObject("table"));
        Steps(3, 40);
        EXPECT_EQ(Loaded().size(), 1u);
        for (int times = 0; times < 2; ++times) // once too often
            AssetManager::Instance()->StartRoutine(AssetManager::Instance()->UnloadScene("room.scene"));
        EXPECT_TRUE(Loaded().empty());
    }
}

TEST_F(AssetLoadingTest, EachSceneOfABundleOpensByItsName)
{
    const auto open = [&](const char* name)
    {
        const Ref<AssetInternalLoader> loader = AssetUtility::LoadScene(name, LoadSceneMode::Additive);
        WaitUntil([&] { return loader->asyncOperation() && loader->IsDone(); });
        EXPECT_EQ(loader->Error(), "");
    };
    // Closes the scene first and then gives up its hold on the bundle. Scenes knows it by its bare
    // name, such as Cellar, the manager by the asset name Cellar.scene.
    const auto leave = [&](const char* name)
    {
        const Ref<SceneOperation> close = Scenes::Unload(Scenes::Find(std::string(name)));
        WaitUntil([&] { return close->done(); });
        AssetManager::Instance()->StartRoutine(
            AssetManager::Instance()->UnloadScene(std::string(name) + ".scene"));
    };
    open("Cellar.scene");
    EXPECT_TRUE(Scenes::FindObject("barrel"));
    EXPECT_FALSE(Scenes::FindObject("table"));
    open("room.scene");
    EXPECT_TRUE(Scenes::FindObject("table"));
    leave("Cellar");
    EXPECT_EQ(Loaded(), std::set<std::string>{"s"}) << "the other one still needs it";
    leave("room");
    EXPECT_TRUE(Loaded().empty());
}

TEST_F(AssetLoadingTest, ScriptsLoadAndRelease)
{
    Lua(R"(
        Utility = native.AssetManagement.AssetUtility
        loader = Utility.LoadAsset("box.prefab", native.SceneObject)
        loader.onComplete = function(done) box = done:Instantiate() end)");
    WaitUntil([&] { return Lua("return box ~= nil") == "true"; });
    EXPECT_EQ(Lua("return box.name"), "box(Clone)");
    Lua("Utility.DestroyAsset(box)");
    Step();
    EXPECT_TRUE(AssetCache::AllInstanceObjectMap().empty());

    // With the switch on, x/chair.prefab loses its folder and gets _low before the extension, and
    // the result is an asset that Options knows. With the switch off the name comes back
    // unchanged.
    options->bundles["chair_low.prefab"] = "a";
    EXPECT_EQ(Lua("return Utility.GetLowLevelAssetName('x/chair.prefab')"), "x/chair.prefab");
    EXPECT_EQ(Lua("Utility.TryGetLowAssetName = true return Utility.GetLowLevelAssetName('x/chair.prefab')"),
              "chair_low.prefab");
    // box.prefab needs a, b and c. With b alone shipped, a and c remain, hence the count of 2.
    options->shipped = {"b"};
    EXPECT_EQ(Lua("return Utility.GetNeedDownloadBundleCount('box.prefab')"), "2");
    EXPECT_EQ(Lua("return Utility.DownloadAssetByAssetName('box.prefab')"), "2");
    EXPECT_THAT(asked, ElementsAre("a", "c"));
}

class Caption : public BaseAssetLoader<TextAsset>
{
    REGISTERED(Caption)

public:
    std::string file = "a.txt", shown;

protected:
    std::string AssetName() const override { return file; }
    std::string EditorAssetName() const override { return {}; }
    void OnAssetAssigned(TextAsset* text) override { shown = text->text(); }
};
REGISTER(Caption, Component) {}

// Two components share one cached asset. The second finds it there, so OnAssetAssigned() runs
// within AddComponent(), without a frame in between. The asset leaves the cache as soon as its
// last holder is destroyed.
TEST_F(AssetLoadingTest, AComponentHoldsItsAssetUntilItEnds)
{
    Ref<Caption> one = SceneObject::Make("one")->AddComponent<Caption>();
    WaitUntil([&] { return one->shown == "A"; });
    Ref<Caption> two = SceneObject::Make("two")->AddComponent<Caption>();
    EXPECT_EQ(two->shown, "A"); // at once, being there already
    DestroyNow(one);
    EXPECT_TRUE(AssetCache::ContainsRawObject("a.txt"));
    DestroyNow(two);
    EXPECT_FALSE(AssetCache::ContainsRawObject("a.txt"));
}
} // namespace

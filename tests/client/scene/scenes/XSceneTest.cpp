/*
 * Checks how XScene loads, hides, registers and unloads scenes, using real bundle files written by
 * the tests. Offer writes a bundle and makes its name known, Load asks for the scene and waits for
 * onComplete. Find then reads XScene's own register, while Open reads what the engine really has
 * open, and many tests compare the two. Closing goes on after completion, so waiting includes some
 * extra frames. Later tests cover lights and cameras at activation, lightmaps, scripts and the
 * fading in of streamed scenes.
 */
#include "client/scene/scenes/XScene.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/core/XCamera.h"
#include "client/scene/look/RendererLightmapData.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/quality/ParticleQualityComponent.h"
#include "client/scene/scenes/XSceneMatQuality.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Light.h"
#include "engine/rendering/light/Lightmaps.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

#include <random>

using namespace AssetManagement;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
constexpr LoadSceneMode c_single = LoadSceneMode::Single, c_additive = LoadSceneMode::Additive;

/// Each scene has a bundle of its own.
class WorldOptions : public DefaultAssetLoaderOptions
{
public:
    // The whole catalogue: a name in here is known, and serves as asset, bundle and path alike.
    // Any other name gets an empty bundle name.
    std::set<std::string> names;

    std::string GetAssetBundleName(const std::string& name) const override
    {
        return ContainsAsset(name) ? name : "";
    }
    std::string GetAssetPathAtName(const std::string& name) const override
    {
        return GetAssetBundleName(name);
    }
    std::vector<std::string> GetAssetBundleDependence(const std::string&) const override { return {}; }
    // Offer writes to the path for built-in bundles, so all of them have to count as built in.
    bool GetAssetBundleIsBuildin(const std::string&) const override { return true; }
    // Keeps loading on the way through bundles.
    bool IsEditorLoad(const std::string&) const override { return false; }
    bool ContainsAsset(const std::string& name) const override { return names.contains(name); }
};

class XSceneTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        options = New<WorldOptions>();
        AssetManager::Instance()->Initialize(options);
        for (const char* name : {"a", "b", "c"})
            Offer(name, R"({"objects": [{"name": "XScene", "children": [{"name": "thing"}]}]})");
        XScene::onComplete.Add([this] { ++completed; });
    }

    void Offer(const std::string& name, const std::string& content)
    {
        options->names.insert(name);
        // May be called again for the same name, which replaces the file; the test of a failed
        // scene repairs its bundle in this way.
        WriteFile(options->GetBuildinAssetPath(name), BundleBytes({{name + ".scene", content}}, name));
    }
    void Load(const std::string& name, LoadSceneMode mode = c_single)
    {
        XScene::LoadScene(name, mode);
        WaitForMore(1);
    }
    void WaitForMore(int scenes)
    {
        // Read after the request has been made, so this relies on completion coming in a later
        // frame and not from within LoadScene. With several scenes it waits until all have been
        // told.
        const int wanted = completed + scenes;
        WaitUntil([&] { return completed == wanted; });
        Steps(5); // what is closed afterwards
    }
    static XScene* Find(const std::string& name)
    {
        const Ref<XScene>* found = XScene::xScenes().TryGet(name);
        return found ? found->get() : nullptr;
    }
    /// The open scenes with a world in them. A hidden one stands in brackets.
    static std::vector<std::string> Open()
    {
        std::vector<std::string> open;
        // Asks the engine and not XScene, which makes it an independent check of the register.
        // Scenes without a root named "XScene", such as "Empty", are left out.
        for (int i = 0; i < Scenes::count(); ++i)
            for (const Ref<SceneObject>& root : Scenes::At(i)->rootObjects())
                if (const std::string& name = Scenes::At(i)->name(); root->name() == "XScene")
                    open.push_back(root->activeSelf() ? name : "(" + name + ")");
        return open;
    }

    Ref<WorldOptions> options;
    int completed = 0;
};

TEST_F(XSceneTest, ASingleSceneTakesThePlaceOfAllOthers)
{
    std::vector<float> progress;
    int handles = 0;
    XScene::onProgress = [&](float value) { progress.push_back(value); };
    XScene::onProgressLoader = [&](AssetInternalLoader* loader) { handles += loader != nullptr; };
    XScene::LoadScene("a", c_single);
    // The scene is in the register from the request on, while it is still loading, and the empty
    // scene is open meanwhile.
    ASSERT_TRUE(XScene::ContainsScene("a"));
    EXPECT_TRUE(Find("a")->isLoading());
    EXPECT_TRUE(Scenes::Find("Empty"));
    WaitUntil([&] { return !Find("a")->isLoading(); });
    EXPECT_EQ(completed, 0) << "a frame later";
    Step();
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(progress.back(), 1);
    // Each progress value comes with a loader that is not null, so both counts agree.
    EXPECT_EQ(handles, static_cast<int>(progress.size()));

    Load("b", c_additive);
    EXPECT_THAT(Open(), ElementsAre("(a)", "b"));
    // Holding a reference keeps the object alive past its unloading, so it can still be asked. It
    // then reports that it is unloaded and finds nothing, even for an empty path.
    const Ref<XScene> a = Find("a");
    Load("c");
    EXPECT_THAT(Open(), ElementsAre("c"));
    EXPECT_TRUE(a->isUnload());
    EXPECT_EQ(a->FindObject(nullptr, ""), nullptr);
    EXPECT_EQ(XScene::xScenes().mList, std::vector<std::string>{"c"});
    EXPECT_EQ(XScene::activeXScene, Find("c"));
    EXPECT_EQ(Scenes::active()->name(), "c");
}

TEST_F(XSceneTest, ARegisteredSceneBecomesActiveAgain)
{
    Load("a");
    Load("b", c_additive);
    // Shows its effect at the end: when "b" becomes active again it hides "c", but leaves the root
    // of "a" visible.
    Find("a")->isAddDisabledRoot = false;
    Load("c", c_additive);
    EXPECT_THAT(Open(), ElementsAre("(a)", "(b)", "c"));
    Load("a", c_additive);
    EXPECT_THAT(Open(), ElementsAre("a", "(b)", "c")) << "loaded as a single one, it hides no other";
    EXPECT_EQ(XScene::activeLastXScene, Find("c"));
    Load("b", c_additive);
    EXPECT_THAT(Open(), ElementsAre("a", "b", "(c)"));

    // Holds for one load and is reset by it, as the last check shows.
    XScene::thisLoadNoUnloadasset = true;
    const Ref<XScene> b = Find("b");
    const Ref<XSceneMatQuality> quality = b->matQuality();
    // "b" is registered already, so the same XScene is kept and the others are closed. Its quality
    // component must not be added a second time.
    Load("b");
    EXPECT_THAT(Open(), ElementsAre("b"));
    EXPECT_EQ(Find("b"), b.get());
    EXPECT_EQ(b->sceneRootTransform()->sceneObject()->GetComponents(ClassOf<XSceneMatQuality>()),
              std::vector<Ref<Component>>{quality});
    EXPECT_FALSE(XScene::thisLoadNoUnloadasset);
}

TEST_F(XSceneTest, APreloadedSceneWaitsHiddenBesideTheRunningOne)
{
    Load("a");
    XScene::PreLoadScene("b", c_single);
    // Preloading counts as a completion too, but the running scene stays active and visible. The
    // mode asked for is kept with the scene.
    WaitForMore(1);
    EXPECT_THAT(Open(), ElementsAre("a", "(b)"));
    EXPECT_EQ(XScene::activeXScene, Find("a"));
    EXPECT_EQ(Find("b")->loadSceneMode(), c_single);
    const auto addCamera = [](const std::string& scene)
    {
        // New objects go to the active scene, so it is switched before the camera is made.
        Scenes::SetActive(Scenes::Find(scene));
        SceneObject* camera = SceneObject::Make("camera of " + scene);
        camera->tag = "MainCamera";
        camera->AddComponent<Camera>();
    };
    addCamera("a");
    ASSERT_EQ(XCamera::mainCamera()->name(), "camera of a"); // remembered from here on
    addCamera("b");
    std::string seen;
    // The main camera was remembered from "a". By the time completion is told this must have been
    // renewed, or listeners would get the camera of a scene that is closing.
    XScene::onComplete.Add([&] { seen = XCamera::mainCamera() ? XCamera::mainCamera()->name() : "none"; });
    Load("b");
    EXPECT_THAT(Open(), ElementsAre("b"));
    EXPECT_EQ(seen, "camera of b");
}

TEST_F(XSceneTest, RequestsOfOneFrameAreServedInTurn)
{
    Load("a");
    // "b" closes "a", "c" closes "b", and "a" is then loaded anew beside "c" and hides it. All
    // three report completion, including the one that is replaced right away.
    XScene::LoadScene("b", c_single);
    XScene::LoadScene("c", c_single);
    XScene::LoadScene("a", c_additive);
    WaitForMore(3);
    EXPECT_THAT(Open(), ElementsAre("(c)", "a"));
}

TEST_F(XSceneTest, WhenAllAreUnloadedTheEmptySceneStays)
{
    Load("a");
    Load("b", c_additive);
    XScene::UnLoadAllScene();
    Steps(20);
    EXPECT_THAT(Open(), IsEmpty());
    // Unloading does not count as a completion.
    EXPECT_EQ(completed, 2);
    // The empty scene is there already, and asking again must not add a second scene or camera.
    XScene::CreateEmptyScene();
    ASSERT_EQ(Scenes::count(), 1);
    EXPECT_EQ(Scenes::At(0)->name(), "Empty");
    EXPECT_EQ(Camera::all().size(), 1u);
    EXPECT_EQ(Camera::all()[0]->depth, -99);
    EXPECT_EQ(Camera::all()[0]->sceneObject()->scene(), Scenes::At(0));

    Load("a");
    Load("b", c_additive);
    // An unknown name among them does no harm.
    for (const char* name : {"a", "b", "unknown"}) // at once, as nobody waits
        XScene::UnLoadScene(name);
    EXPECT_THAT(XScene::xScenes().mList, IsEmpty());
    Steps(10);
    EXPECT_THAT(Open(), IsEmpty());
}

TEST_F(XSceneTest, ASceneThatIsStillLoadingIsUnloadedWhenItHasCome)
{
    Load("a");
    XScene::LoadScene("b", c_additive);
    // The request cannot be taken back, but the name leaves the register at once. When the scene
    // arrives it has to be closed, without taking the active place from "a".
    XScene::UnLoadScene("b");
    EXPECT_FALSE(XScene::ContainsScene("b"));
    WaitUntil([] { return Scenes::Find("b"); });
    Steps(5);
    EXPECT_THAT(Open(), ElementsAre("a"));
    EXPECT_EQ(XScene::activeXScene, Find("a"));

    // The same scene waits until the old one has gone.
    Load("b", c_additive);
    XScene::UnLoadScene("b");
    Load("b", c_additive);
    EXPECT_THAT(Open(), ElementsAre("(a)", "b"));
}

TEST_F(XSceneTest, WhateverIsAskedForWhenTheRegisterKnowsWhatIsOpen)
{
    // The fixed seed makes all rounds repeat exactly. The remainder is used instead of a library
    // distribution, whose results may differ between standard libraries.
    std::mt19937 random(7);
    const auto any = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    for (int round = 0; round < 50; ++round)
    {
        std::string asked;
        // One to six requests in a round, with zero to three frames between them, so that they
        // meet loads in different states.
        for (int i = any(6); i >= 0; --i)
        {
            const std::string name(1, static_cast<char>('a' + any(3)));
            const LoadSceneMode mode = any(2) ? c_single : c_additive;
            // 0 to 3 load, 4 preloads, 5 unloads all, 6 reloads and 7 unloads. A 6 for a scene
            // that is not registered falls through to unloading, since ReLoadErrScene would log a
            // line for it.
            const int what = any(8);
            asked += Format("{0}{1}{2} ", what, name, static_cast<int>(mode));
            if (what < 4)
                XScene::LoadScene(name, mode);
            else if (what == 4)
                XScene::PreLoadScene(name, mode);
            else if (what == 5)
                XScene::UnLoadAllScene();
            else if (what == 6 && XScene::ContainsScene(name))
                XScene::ReLoadErrScene(name);
            else
                XScene::UnLoadScene(name);
            for (int frames = any(4); frames > 0; --frames)
                Step(0.001);
        }
        // Each round ends with a plain load, so it is known which scene must be active however the
        // requests before it turned out.
        const std::string last = any(2) ? "b" : "c";
        XScene::LoadScene(last, c_additive);
        WaitUntil([&] { return XScene::activeXScene && XScene::activeXScene->assetName() == last; });
        for (int i = 0; i < 30; ++i)
        {
            // Gives real time as well as frames, so that closing and late arrivals can finish
            // before the two lists are compared.
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            Step(0.001);
        }
        std::vector<std::string> open = Open(), known = XScene::xScenes().mList;
        // The register also holds hidden scenes, so the brackets are dropped; the names are sorted
        // because the two orders may differ.
        for (std::string& name : open)
            std::erase_if(name, [](char c) { return c == '(' || c == ')'; });
        std::sort(open.begin(), open.end());
        std::sort(known.begin(), known.end());
        ASSERT_EQ(open, known) << asked;
        ASSERT_EQ(XScene::activeXScene, Find(last)) << asked;
    }
    XScene::UnLoadAllScene();
    Steps(20);
    // After all rounds no bundle may be held any more, which would show a reference that was not
    // given back.
    EXPECT_THAT(AssetBundleManager::Instance()->XAssetBundleMap(), IsEmpty());
}

TEST_F(XSceneTest, AFailedSceneCanBeLoadedAnew)
{
    Load("a");
    // Overwrites the bundle from SetUp while the name stays known, so the load gets as far as
    // reading the file and fails there.
    WriteFile(options->GetBuildinAssetPath("b"), "damaged");
    int errors = 0;
    XScene::onError = [&](AssetInternalLoader* loader) { errors += !loader->Error().empty(); };
    XScene::LoadScene("b", c_additive);
    WaitUntil([&] { return errors == 1; });
    for (const char* line : {"本地文件异常修复", "XScene.OnAssetLoadComplete Error ", "场景加载异常"})
        TakeLog(line);
    // A failed scene stays registered without loading; this is what lets ReLoadErrScene find it
    // once the file is whole again. For "c", which was not asked for, it returns false and logs.
    EXPECT_TRUE(XScene::ContainsScene("b"));
    EXPECT_FALSE(Find("b")->isLoading());

    Offer("b", R"({"objects": [{"name": "XScene"}]})");
    EXPECT_TRUE(XScene::ReLoadErrScene("b"));
    WaitForMore(1);
    EXPECT_THAT(Open(), ElementsAre("(a)", "b"));
    EXPECT_FALSE(XScene::ReLoadErrScene("c"));
    TakeLog("XScene:ReLoadErrScene not exist  c");

    XScene::LoadScene("nowhere", c_additive);
    TakeLog("资源不存在 assetName=nowhere");
    // A name the options do not know is registered as well, but must not be left loading.
    EXPECT_FALSE(Find("nowhere")->isLoading());

    // Makes the load fail although the file is good. "c" then stays registered as failed, and an
    // ordinary load has to recover from that without an unload before it.
    XScene::testErr = true;
    XScene::onError = [&](AssetInternalLoader*) { errors = 2; };
    XScene::LoadScene("c", c_single);
    WaitUntil([&] { return errors == 2; });
    XScene::testErr = false;
    Load("c"); // without clearing it first
    EXPECT_THAT(Open(), ElementsAre("c"));
}

TEST_F(XSceneTest, ActivationPutsTheSceneInOrder)
{
    Offer("full", R"({
        "environment": {"sun": {"ref": "XScene/Sun"}},
        "objects": [{
            "name": "XScene",
            "components": [{"type": "XStreamScene"}, {"type": "XEnvironmentSetting", "fields": {"shadowsLight": {"ref": "XScene/Shadows"}}}],
            "children": [
                {"name": "Sun", "components": [{"type": "Light", "fields": {"shadows": "Soft"}}]},
                {"name": "Shadows", "components": [{"type": "Light"}]},
                {"name": "Cameras", "children": [
                    {"name": "stray", "components": [{"type": "Camera"}]},
                    {"name": "quiet", "components": [{"type": "Camera", "enabled": false}]}]},
                {"name": "Effects"},
                {"name": "Houses", "children": [
                    {"name": "Static", "children": [{"name": "wall", "components": [{"type": "MeshRenderer"}]}]},
                    {"name": "moving"}]}
            ]}]})");
    std::vector<std::string> shadows;
    // Kept in a variable because the same action is needed to remove it. It writes to a local
    // list, so it must not stay attached after this test.
    Action<Light*> listener = [&](Light* light) { shadows.push_back(light->name()); };
    XScene::onShadowLight().Add(listener);
    Load("full");
    XScene::onShadowLight().Remove(listener);
    TakeLog("XScene::InitActivedCamera stray 美术检查是否是异常相机");
    const Ref<XScene> scene = Find("full");
    // The sun casts soft shadows in its data, and both it and the light named in the environment
    // setting are told. Afterwards the main light itself has its shadows off.
    EXPECT_THAT(shadows, ElementsAre("Sun", "Shadows"));
    EXPECT_EQ(scene->mainLight()->shadows, LightShadows::None);
    const auto object = [&](const char* path)
    { return static_cast<SceneObject*>(scene->FindObject(&ClassOf<SceneObject>(), path)); };
    // An enabled camera inside a scene is logged and its object switched off. "quiet" has its
    // camera disabled already and is left as it is.
    EXPECT_FALSE(object("Cameras/stray")->activeSelf());
    EXPECT_TRUE(object("Cameras/quiet")->activeSelf());
    // The data gives "Effects" no components, so this one was added on activation. Asking for a
    // type that is absent gives null, although the path exists.
    EXPECT_TRUE(scene->FindObject(&ClassOf<ParticleQualityComponent>(), "Effects"));
    EXPECT_EQ(scene->FindObject(&ClassOf<Camera>(), "Effects"), nullptr);
    scene->SetEnvActive(false);
    EXPECT_FALSE(scene->environmentSetting()->enabled());

    scene->InitStaticBatching();
    // A second call must leave the batch of the first as it is. "StaticBatching" is not in the
    // data; it can be found only after batching.
    scene->InitStaticBatching();
    SceneObject* batch = object("Houses/StaticBatching");
    EXPECT_EQ(batch->GetComponentInChildren<Renderer>()->staticBatch, batch);

    EXPECT_EQ(Lua("return native.XScene.activeXScene.streamScene.currentLoadLevel.name"), "Low");
}

TEST_F(XSceneTest, AnAdditiveSceneHasItsOwnLightmaps)
{
    const auto world = [](int index)
    {
        // Two lightmap entries for each scene. The index of the wall counts within its own scene,
        // and -1 means that it has none.
        return R"({"lightmaps": {"textures": [null, null]}, "objects": [{"name": "XScene", "children": [
            {"name": "wall", "components": [{"type": "MeshRenderer"},
             {"type": "RendererLightmapData", "fields": {"lightmapIndex": )" +
               std::to_string(index) + R"(, "lightmapScaleOffset": [1, 2, 3, 4]}}]}]}]})";
    };
    Offer("first", world(1));
    Offer("second", world(1));
    Offer("unlit", world(-1));
    const auto index = [](const char* scene)
    { return static_cast<Renderer*>(Find(scene)->FindObject(&ClassOf<Renderer>(), "wall"))->lightmapIndex; };
    Load("first");
    Load("second", c_additive);
    Load("unlit", c_additive);
    // Loading it again must not shift the index again. "first" holds entries 0 and 1, so "second"
    // starts at 2 and its index 1 becomes 3; -1 is left alone.
    Load("second", c_additive);
    EXPECT_EQ(index("first"), 1);
    EXPECT_EQ(index("second"), 3);
    EXPECT_EQ(index("unlit"), -1);

    // Others may close before a scene has come.
    Load("a");
    Load("first", c_additive);
    XScene::LoadScene("second", c_additive);
    // "first" may free its entries before or after "second" claims its own, so the start is 0 or 2
    // and the index 1 or 3. Either is right if it agrees with where the engine says the scene's
    // lightmaps begin.
    XScene::UnLoadScene("first");
    WaitForMore(1);
    EXPECT_TRUE(index("second") == 1 || index("second") == 3);
    EXPECT_EQ(index("second"), Lightmaps::FirstOf(*Scenes::Find("second")) + 1);
    EXPECT_LT(index("second"), Lightmaps::count());
}

TEST_F(XSceneTest, ScriptsFollowALoad)
{
    Lua(R"(
        XScene = native.XScene
        XScene.onComplete = function() done = XScene.activeXScene.assetName end
        XScene.LoadScene("a", native.LoadSceneMode.Single))");
    WaitUntil([&] { return Lua("return done") == "a"; });
    EXPECT_EQ(Lua("return XScene.activeXScene:FindObject(nil, 'thing').name"), "thing");
    EXPECT_EQ(Lua("return XScene.activeXScene:FindObject(native.SceneObject, 'thing').activeSelf"), "true");
    EXPECT_EQ(Lua("return XScene.xScenes['a'] == XScene.activeXScene and XScene.activeXScene.isLoading"),
              "false");
    // Unloading is a coroutine, so it does its work only when something runs it, here the timer.
    Lua("native.TimerManager.AddCoroutine(XScene.activeXScene:UnloadScene(true))");
    Steps(5);
    EXPECT_THAT(Open(), IsEmpty());
}

TEST_F(XSceneTest, AStreamedSceneFadesInFromItsCentre)
{
    // Fixes the clock, as the shader gets points in time and not durations: a delay of 5 and a
    // length of 10 give 100 + 5 = 105 and 105 + 10 = 115.
    Clock::SetRealTime(100);
    XScene::Streaming_SetDitherInfo("missing", 2);
    Lua("native.XScene.Streaming_PlayFadeinAnimation(1, 2, 3, 50, 10, 5)");
    EXPECT_EQ(ShaderGlobals::GetFloat("_DitherScale"), 2);
    EXPECT_EQ(ShaderGlobals::GetVector("_DitherGlobalCircleFadeAnimaCenter"), Vector4(1, 2, 3, 50));
    EXPECT_EQ(ShaderGlobals::GetVector("_DitherGlobalCircleFadeAnimaParams"), Vector4(105, 115, 0.28f, 0));
    // The last two arguments arrive in swapped order: 0.5 goes to w and 0.25 to z. Without them z
    // is 0.28 and w is 0.
    Lua("native.XScene.Streaming_PlayFadeinAnimation(1, 2, 3, 50, 10, 5, 0.5, 0.25)");
    EXPECT_EQ(ShaderGlobals::GetVector("_DitherGlobalCircleFadeAnimaParams"), Vector4(105, 115, 0.25f, 0.5f));

    // Another scene is there at once. Who comes back in time sees the rest of it.
    Scene *streamed = Scenes::active(), *next = Scenes::Create("next");
    // The fade belongs to the scene that was active when it began, so another scene gets zeros. On
    // return the same points in time are set again, and the fade goes on from where the clock is
    // by then.
    Scenes::SetActive(next);
    EXPECT_EQ(ShaderGlobals::GetVector("_DitherGlobalCircleFadeAnimaParams"), Vector4(0));
    Scenes::SetActive(streamed);
    EXPECT_EQ(ShaderGlobals::GetVector("_DitherGlobalCircleFadeAnimaParams"), Vector4(105, 115, 0.25f, 0.5f));

    std::vector<Ref<Component>> handles{nullptr};
    for (float x : {1.0f, 5.0f, 3.0f})
    {
        handles.emplace_back(SceneObject::Make()->transform());
        static_cast<Transform&>(*handles.back()).setPosition({x, 0, 0});
    }
    // The farthest comes first: x = 5, then 3, then 1. The null at the front is dropped.
    EXPECT_THAT(XScene::Streaming_SortRendererHandlesByPos(handles, c_zero),
                ElementsAre(handles[2], handles[3], handles[1]));
    EXPECT_EQ(XScene::Streaming_GetRawMeshRefGroup(nullptr), nullptr);
}
} // namespace

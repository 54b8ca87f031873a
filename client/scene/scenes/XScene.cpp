/*
 * Keeps the register of scenes and serves the requests to load them. LoadScene and PreLoadScene
 * start a ServeRequest routine, which waits for its turn and for running loads, then activates a
 * registered scene or loads a new one. A single scene that is not preloaded also closes the others
 * before a new load starts. UnLoadScene bypasses the line, so MustWait also looks at the scenes
 * that are closing.
 */
#include "client/scene/scenes/XScene.h"

#include "client/assets/AssetBundleManager.h"
#include "client/core/TimerManager.h"
#include "client/core/XLogger.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/scenes/XSceneMatQuality.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"

using AssetManagement::AssetBundleManager;
using AssetManagement::AssetInternalLoader;

REGISTER(XScene, Counted)
{
    c.Constructor<std::string, LoadSceneMode>();
    c.Static<&XScene::GLOBAL_SCENE_MAT_QUALITY>("GLOBAL_SCENE_MAT_QUALITY");
    c.Static<&XScene::onProgress>("onProgress");
    c.Static<&XScene::onProgressLoader>("onProgressLoader");
    c.Static<&XScene::onComplete>("onComplete");
    c.Static<&XScene::onError>("onError");
    c.Static<&XScene::activeXScene>("activeXScene", Marks::Read);
    c.Static<&XScene::activeLastXScene>("activeLastXScene", Marks::Read);
    c.Static<&XScene::testErr>("testErr");
    c.Static<&XScene::staticBatchingEnabled>("staticBatchingEnabled");
    c.Static<&XScene::thisLoadNoUnloadasset>("thisLoadNoUnloadasset");
    c.Static<&XScene::thisLoadNoUnloadassetBefore>("thisLoadNoUnloadassetBefore");
    c.Static<&XScene::s_XScenes>("xScenes", Marks::Read);
    c.Field<&XScene::isAddDisabledRoot>("isAddDisabledRoot", Marks::ReadWrite);
    c.Field<&XScene::lightmapDataIndexOffset>("lightmapDataIndexOffset", Marks::ReadWrite);
    c.Operation<&XScene::LoadScene>("LoadScene");
    c.Operation<&XScene::PreLoadScene>("PreLoadScene");
    c.Operation<&XScene::UnLoadScene>("UnLoadScene");
    c.Operation<&XScene::UnLoadAllScene>("UnLoadAllScene");
    c.Operation<&XScene::ContainsScene>("ContainsScene");
    c.Operation<&XScene::ReLoadErrScene>("ReLoadErrScene");
    c.Operation<&XScene::CreateEmptyScene>("CreateEmptyScene");

    c.Operation<&XScene::Load>("Load");
    c.Operation<&XScene::UnloadScene>("UnloadScene");
    c.Property<&XScene::assetName>("assetName");
    c.Property<&XScene::isLoading>("isLoading");
    c.Property<&XScene::isUnload>("isUnload");
    c.Property<&XScene::isPreload>("isPreload");
    c.Property<&XScene::loadSceneMode>("loadSceneMode");

    c.Operation<&XScene::ActivedScene>("ActivedScene");
    c.Operation<&XScene::DisabledOtherScene>("DisabledOtherScene");
    c.Operation<&XScene::FindObject>("FindObject");
    c.Operation<&XScene::SetEnvActive>("SetEnvActive");
    c.Operation<&XScene::InitStaticBatching>("InitStaticBatching");
    c.Operation<&XScene::InitEffectQuality>("InitEffectQuality");
    c.Operation<&XScene::DestroyStreamScene>("DestroyStreamScene");
    c.Property<&XScene::sceneRootTransform>("sceneRootTransform");
    c.Property<&XScene::streamScene>("streamScene");
    c.Property<&XScene::matQuality>("matQuality");
    c.Property<&XScene::environmentSetting>("environmentSetting");
    c.Property<&XScene::mainLight>("mainLight");

    c.Static<&XScene::s_ditherTextureName>("s_ditherTextureName");
    c.Static<&XScene::s_ditherScale>("s_ditherScale");
    c.Static<&XScene::_fadeInAnima_roughness>("_fadeInAnima_roughness");
    c.Static<&XScene::_fadeInAnima_spread>("_fadeInAnima_spread");
    c.Static<&XScene::s_temp_v4_1>("s_temp_v4_1");
    c.Static<&XScene::s_temp_v4_2>("s_temp_v4_2");
    c.Static<&XScene::s_bayerDitherId>("_BayerDither4x4_ID");
    c.Static<&XScene::s_ditherScaleId>("_DitherScale_ID");
    c.Static<&XScene::s_fadeCenterId>("_DitherGlobalCircleFadeAnimaCenter_ID");
    c.Static<&XScene::s_fadeParamsId>("_DitherGlobalCircleFadeAnimaParams_ID");
    c.Operation<&XScene::Streaming_SetDitherInfo>("Streaming_SetDitherInfo");
    // The overloads differ in their number of arguments; the longer one also takes spread and
    // roughness.
    c.Operation<Overload<float, float, float, float, float, float>(&XScene::Streaming_PlayFadeinAnimation)>(
        "Streaming_PlayFadeinAnimation");
    c.Operation<Overload<float, float, float, float, float, float, float, float>(
        &XScene::Streaming_PlayFadeinAnimation)>("Streaming_PlayFadeinAnimation");
    c.Operation<&XScene::Streaming_SortRendererHandlesByPos>("Streaming_SortRendererHandlesByPos");
    c.Operation<&XScene::Streaming_GetRawMeshRefGroup>("Streaming_GetRawMeshRefGroup");
    c.Operation<&XScene::Streaming_GetRawMaterialhRefGroup>("Streaming_GetRawMaterialhRefGroup");
}

namespace
{
/// Position of a request in the queue. Each request runs to its end before the next one, since two requests that close
/// and load scenes alternately would close each other's scenes.
class PlaceInLine
{
public:
    // The object lives in the routine's frame, so its address stays valid across waits and serves
    // as its identity. The destructor gives up the place however the routine ends.
    PlaceInLine() { s_line.push_back(this); }
    ~PlaceInLine() { std::erase(s_line, this); }
    // A copy would have an address that is not in the line, and so could never be first.
    PlaceInLine(const PlaceInLine&) = delete;

    // The line is not empty here, because it holds at least this object.
    bool isFirst() const { return s_line.front() == this; }

private:
    static inline std::vector<const PlaceInLine*> s_line;
};

void DisableCameras(const Scene* scene)
{
    // Works on a copy, since switching objects off may change the list of cameras.
    for (const Ref<Camera>& camera : std::vector<Ref<Camera>>(Camera::all().begin(), Camera::all().end()))
        if (camera && camera->sceneObject()->scene() == scene)
            camera->sceneObject()->SetActive(false);
}
} // namespace

void XScene::ClearCallbacks()
{
    onProgress = nullptr;
    onProgressLoader = nullptr;
    onComplete = nullptr;
    onError = nullptr;
}

// The pointer does not keep the scene; code that waits between uses should hold a Ref, as
// ServeRequest does.
XScene* XScene::Find(const std::string& assetName)
{
    const Ref<XScene>* found = s_XScenes.TryGet(assetName);
    return found ? found->get() : nullptr;
}

void XScene::LoadScene(const std::string& assetName, LoadSceneMode mode)
{
    TimerManager::AddCoroutine(ServeRequest(assetName, mode, false));
}

void XScene::PreLoadScene(const std::string& assetName, LoadSceneMode mode)
{
    TimerManager::AddCoroutine(ServeRequest(assetName, mode, true));
}

// Starts without a place in line, and does nothing for a name that is not registered.
void XScene::UnLoadScene(const std::string& assetName)
{
    if (XScene* scene = Find(assetName))
        TimerManager::AddCoroutine(scene->UnloadScene(true));
}

void XScene::UnLoadAllScene()
{
    // With an empty name ServeRequest finds nothing registered, opens the empty scene, closes all
    // the others and then skips the load.
    LoadScene({}, LoadSceneMode::Single);
}

bool XScene::ReLoadErrScene(const std::string& assetName)
{
    XScene* scene = Find(assetName);
    if (!scene)
    {
        XLogger::ERROR_Format("XScene:ReLoadErrScene not exist  {0}", assetName);
        return false;
    }
    // Mode and name are read before the unload, which takes the scene out of the register.
    const LoadSceneMode mode = scene->loadSceneMode();
    const std::string name = assetName; // copy, since `assetName` may be the scene's own
    UnLoadScene(name);
    AssetBundleManager::Instance()
        ->UnloadAllAssetBundle(); // otherwise the bundle would report the same error again
    // Only queued here: MustWait holds the request back while the old scene of this name is still
    // closing.
    LoadScene(name, mode);
    return true;
}

// A load in progress blocks all requests, even if its scene is already closing. A scene that is
// merely closing blocks only requests for its own name, since the two would otherwise overlap.
bool XScene::MustWait(const std::string& assetName)
{
    return std::any_of(s_XScenes.mList.begin(), s_XScenes.mList.end(),
                       [](const std::string& name) { return s_XScenes[name]->isLoading(); }) ||
           std::any_of(s_unloading.begin(), s_unloading.end(),
                       [&](const Ref<XScene>& scene)
                       { return scene->isLoading() || scene->assetName() == assetName; });
}

// The name is taken by value, because the routine outlives the call and a reference could dangle
// after the first wait.
Ref<Routine> XScene::ServeRequest(std::string assetName, LoadSceneMode mode, bool preload)
{
    const PlaceInLine place;
    // Both conditions are tested again after each frame, as an unload can start while this request
    // is waiting.
    while (!place.isFirst() || MustWait(assetName))
        co_await NextFrame();

    Ref<XScene> registered = Find(assetName);
    // MustWait has ruled out a load in progress, so a missing engine scene means failure. The
    // scene is removed, and the cleared reference makes the code below load it anew.
    if (registered && !registered->m_EngineScene) // the load has failed
    {
        const Ref<Routine> unload = registered->UnloadScene(true);
        co_await unload;
        registered = nullptr;
    }
    const bool isSingle = mode == LoadSceneMode::Single;
    if (registered)
    {
        registered->ActivedScene();
        registered->DisabledOtherScene();
        // The other scenes end after `onComplete`, which is to find the new one's camera.
        for (const std::string& name : std::vector(s_XScenes.mList))
            if (const Ref<XScene> other = Find(name); isSingle && !preload && other && other != registered)
                DisableCameras(other->m_EngineScene);
        // Leaves one frame between the activation and the callback, as `onComplete` promises.
        co_await NextFrame();
        onComplete.Raise();
    }
    else if (isSingle)
        CreateEmptyScene();

    if (isSingle && !preload)
    {
        // Collected first, because unloading with `true` removes scenes from the register that the
        // loop walks through. The references also keep them alive until their turn.
        std::vector<Ref<XScene>> others;
        for (const std::string& name : s_XScenes.mList)
            if (name != assetName)
                others.push_back(s_XScenes[name]);
        for (const Ref<XScene>& other : others)
        {
            const Ref<Routine> unload = other->UnloadScene(true);
            // The scenes close one at a time, and a new load starts only after the last has gone.
            co_await unload;
        }
    }

    // No load follows for a scene that was already registered, so the flags that a load would
    // reset at its end are reset here.
    if (registered)
        thisLoadNoUnloadasset = thisLoadNoUnloadassetBefore = false;
    else if (!assetName.empty())
    {
        const Ref<XScene> scene = New<XScene>(assetName, mode);
        scene->Load(preload);
        // The scene is registered before this routine gives up its place, so the next request sees
        // it in MustWait and waits while it loads.
        s_XScenes.Set(assetName, scene);
    }
}

void XScene::CreateEmptyScene()
{
    // Repeated calls are harmless to the scene list: an empty scene that is already open is kept,
    // with its camera.
    if (Scenes::Find(c_empty))
        return;
    Scene* empty = Scenes::Create(c_empty);
    const Ref<Scene> active = Scenes::active();
    Scenes::SetActive(empty); // new objects are created there
    SceneObject::Make("EmptyCamera")->AddComponent<Camera>()->depth = -99;
    // The former scene becomes active again, so that later objects are not created in the empty
    // one.
    Scenes::SetActive(active);
}

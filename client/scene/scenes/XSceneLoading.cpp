// Loading and closing of a scene.

#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/core/TimerManager.h"
#include "client/core/XLogger.h"
#include "client/scene/scenes/XScene.h"
#include "engine/rendering/light/Lightmaps.h"

using AssetManagement::AssetInternalLoader;
using AssetManagement::AssetManager;
using AssetManagement::AssetUtility;

/// Marks a scene as closing while its routine runs.
struct XScene::Unloading
{
    explicit Unloading(XScene& unloaded) : scene(&unloaded) { s_unloading.push_back(scene); }
    ~Unloading() { std::erase(s_unloading, scene); }
    // The destructor of a copy would take the scene off the list while its routine is still
    // running.
    Unloading(const Unloading&) = delete;

    // Keeps the scene alive through the routine's waits, even after the register has let go of it.
    const Ref<XScene> scene;
};

void XScene::Load(bool preload)
{
    // A call during a load is ignored, including its preload value.
    if (m_IsLoading)
        return;
    m_IsPreload = preload;
    m_IsLoading = true;
    // Subscribed before the load starts, so that the engine's report can't be missed.
    Scenes::onLoaded.Add(this, &XScene::OnSceneLoaded);
    // For a single scene, the engine would close the running world before the player enters the preloaded scene.
    m_loader = AssetUtility::LoadScene(m_AssetName,
                                       isBesideOthers() ? LoadSceneMode::Additive : LoadSceneMode::Single);
    if (!m_loader)
        return EndLoad();
    m_loader->onProgress.Add(this, &XScene::OnAssetLoadProgress);
    m_loader->onComplete.Add(this, &XScene::OnAssetLoadComplete);
}

// Clearing m_IsLoading lets Load be called again and ends the wait in UnloadScene.
void XScene::EndLoad()
{
    m_IsLoading = false;
    Scenes::onLoaded.Remove(this, &XScene::OnSceneLoaded);
}

void XScene::OnAssetLoadProgress(float progress)
{
    onProgress.Raise(progress);
    onProgressLoader.Raise(m_loader);
}

void XScene::OnSceneLoaded(Scene* scene, bool)
{
    // The event is also raised for other scenes.
    const auto* operation = dynamic_cast<SceneOperation*>(m_loader ? m_loader->asyncOperation() : nullptr);
    // With testErr set the report is ignored, which leaves it to OnAssetLoadComplete to end the
    // load and raise onError. That method also drops m_loader, so a report is matched only if it
    // comes earlier.
    if (testErr || !operation || operation->scene() != scene)
        return;
    EndLoad();
    m_EngineScene = scene;
    if (isBesideOthers()) // other scenes may have closed during the load
        lightmapDataIndexOffset = Lightmaps::FirstOf(*scene);
    // When the scene is closing, hiding the root is enough: UnloadScene is waiting for m_IsLoading
    // to drop and then closes the scene.
    if (!isClosing())
        TimerManager::AddCoroutine(FinishLoad());
    else if (SceneObject* root = FindRoot(m_EngineScene)) // the scene was closed during the load
        root->SetActive(false);
}

Ref<Routine> XScene::FinishLoad()
{
    InitScene();
    // Listeners of onComplete run a frame after InitScene. They are also called for a preloaded
    // scene, whose root is still off.
    co_await NextFrame();
    onComplete.Raise();
    // Reset after the listeners, which can thus still read both flags.
    thisLoadNoUnloadasset = thisLoadNoUnloadassetBefore = false;
}

void XScene::InitScene()
{
    if (m_IsPreload)
    {
        // A preloaded scene is just hidden here; its root is taken and its lights are set up when
        // ActivedScene is called later.
        if (SceneObject* root = FindRoot(m_EngineScene))
            root->SetActive(false);
        return;
    }
    // The other roots go off before this one comes on, so the two aren't shown together.
    DisabledOtherScene();
    ActivedScene();
    if (!m_XSceneRoot)
        XLogger::WARNING_Format("XScene::InitScene. m_XSceneRoot is null  rootCount = {0}",
                                m_EngineScene->rootObjects().size());
}

void XScene::OnAssetLoadComplete(AssetInternalLoader* loader)
{
    // The method runs after successful loads too; for those OnSceneLoaded ends the load, not this
    // method.
    m_loader = nullptr;
    const std::string error = loader->Error();
    if (error.empty() && !testErr)
        return;
    const bool isTest = testErr; // copy, since a listener may change it
    // The load is ended before onError is raised, so a listener may call Load again at once.
    EndLoad();
    onError.Raise(loader);
    if (isTest)
        return;
    const std::string message = Format("XScene.OnAssetLoadComplete Error {0}", error);
    XLogger::ERROR(message);
    XLogger::ReportException("场景加载异常", message, "XScene::OnAssetLoadComplete");
}

Ref<Routine> XScene::UnloadScene(bool remove)
{
    // Another scene may have been registered under the same name meanwhile; that one stays.
    if (remove && Find(m_AssetName) == this)
        s_XScenes.Remove(m_AssetName);
    // A second call waits for the first to finish, so both callers go on only when the scene is
    // closed. The check has to precede the mark below, or the routine would wait for itself.
    if (isClosing())
    {
        while (isClosing())
            co_await NextFrame();
        co_return;
    }
    const Unloading mark(*this);
    m_IsUnload = true;
    DestroyStreamScene();
    m_XSceneRoot = nullptr;
    m_XSceneRootTransform = nullptr;
    if (activeLastXScene == this)
        activeLastXScene = nullptr;

    while (m_IsLoading) // the engine can't cancel a load
        co_await NextFrame();
    FindSceneToClose();
    if (m_EngineScene)
    {
        // Creates a replacement first, so that the engine is not left without an open scene.
        if (IsLastOpen())
            CreateEmptyScene();
        const Ref<SceneOperation> close = Scenes::Unload(m_EngineScene);
        if (close)
            co_await close;
    }
    // The assets are given back after the engine has closed the scene, whose objects may use them
    // until then.
    const Ref<Routine> release = AssetManager::Instance()->UnloadScene(m_AssetName);
    co_await release;
}

bool XScene::isClosing() const
{
    return std::find(s_unloading.begin(), s_unloading.end(), this) != s_unloading.end();
}

void XScene::FindSceneToClose()
{
    // Without a report by the engine, the active scene is the loaded one, unless it is registered.
    Scene* active = Scenes::active();
    // Closing scenes are searched as well as registered ones, since UnloadScene may already have
    // taken the owner of the active scene out of the register.
    const auto isOwner = [&](const Ref<XScene>& scene) { return scene->m_EngineScene == active; };
    if (!m_EngineScene.handle() && active->name() != c_empty &&
        std::none_of(s_XScenes.mList.begin(), s_XScenes.mList.end(),
                     [&](const std::string& name) { return isOwner(s_XScenes[name]); }) &&
        std::none_of(s_unloading.begin(), s_unloading.end(), isOwner))
        m_EngineScene = active;
}

// Counts closing scenes as gone. With A and B open and both closing the answer is true, though two
// scenes are still there; a test for a count of 1 would miss this.
bool XScene::IsLastOpen() const
{
    for (int i = 0; i < Scenes::count(); ++i)
        if (std::none_of(s_unloading.begin(), s_unloading.end(),
                         [&](const Ref<XScene>& scene) { return scene->m_EngineScene == Scenes::At(i); }))
            return false;
    return true;
}

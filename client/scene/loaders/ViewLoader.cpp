#include "client/scene/loaders/ViewLoader.h"

#include "client/core/EngineExtension.h"
#include "client/core/XLogger.h"
#include "client/gui/views/XViewport.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(ViewLoader, Component)
{
    c.Field<&ViewLoader::loader>("loader", Marks::ReadWrite);
    c.Field<&ViewLoader::targetViewName>("targetViewName");
    c.Field<&ViewLoader::checkDownload>("checkDownload");
    c.Field<&ViewLoader::loadprefab>("loadprefab");
    c.Field<&ViewLoader::luaViewName>("luaViewName");
    c.Field<&ViewLoader::rawLoadGameObject>("rawLoadGameObject", Marks::ReadWrite);
    c.Field<&ViewLoader::instanceLoadGameObject>("instanceLoadGameObject", Marks::ReadWrite);
    c.Operation<&ViewLoader::ReStart>("ReStart");
}

static const AtStart s_added = []
{
    XGUI::XViewport::showLoading = [](SceneObject& at, AssetInternalLoader& loader)
    {
        auto* view = EngineExtension::TryAddComponent<ViewLoader>(at);
        view->loader = &loader;
        view->ReStart();
    };
};

void ViewLoader::ReStart()
{
    if (!loader)
        return XLogger::ERROR("ViewLoader::Start loader is null");
    // Ends the earlier watch, so that two routines never handle the same view.
    StopAllRoutines();
    // A view that is already visible stays and gets the new loader.
    if (instanceLoadGameObject)
        InitLoadView();
    if (sceneObject()->activeInHierarchy()) // otherwise once it is shown
        StartRoutine(Watch());
}

void ViewLoader::OnEnable()
{
    if (loader) // the load may have ended while the object was inactive
        ReStart();
}

Ref<Routine> ViewLoader::Watch()
{
    // Allows one request per watch, so a template that fails to load is not tried again each
    // frame.
    bool isRequested = false;
    while (loader && !loader->IsDone())
    {
        // With checkDownload set, a load that never downloads shows nothing; without it, the view
        // is wanted from the first pass.
        const bool isWanted = !checkDownload || loader->IsDownloading();
        if (isWanted && !instanceLoadGameObject && !std::exchange(isRequested, true))
        {
            const Ref<Routine> show = ShowLoadView();
            co_await show;
        }
        co_await NextFrame();
    }
    // Also reached at once when the loader is already done, which removes a view left from before.
    RemoveLoadView();
}

Ref<Routine> ViewLoader::ShowLoadView()
{
    if (!rawLoadGameObject)
        co_await rawLoadGameObject.Load(loadprefab);
    if (loader && !loader->IsDone()) // otherwise the real view was faster
        InitLoadView();
}

void ViewLoader::InitLoadView()
{
    if (!rawLoadGameObject)
        return;
    if (!instanceLoadGameObject)
        instanceLoadGameObject = Instantiate(rawLoadGameObject, transform());
    if (!LuaState::isOpen())
        return;
    const auto create = LuaState::Get<LuaValue>("G_FUNC_CREATE_VIEW");
    if (!create)
        return XLogger::ERROR("ViewLoader::InitLoadView G_FUNC_CREATE_VIEW is null");
    // Without its scripts, the view is still shown and removed in time.
    Log::Guard(
        [&]
        {
            // The script object is created once per visible view; later calls just set the fields
            // and refresh it.
            if (!m_LuaViewObject)
                m_LuaViewObject = create.Call<LuaTable>(luaViewName, instanceLoadGameObject);
            m_LuaViewObject.Set("asyncLoader", loader);
            m_LuaViewObject.Set("targetViewName", targetViewName);
            if (const auto refresh = m_LuaViewObject.Get<LuaValue>("on_open_refresh"))
                refresh.Call(m_LuaViewObject);
        });
}

void ViewLoader::RemoveLoadView()
{
    // Taken out of the member first, so a repeated call does not dispose twice. The scripts let go
    // before the instance they were given is destroyed.
    if (const LuaTable view = std::exchange(m_LuaViewObject, {}))
    {
        if (const auto dispose = view.Get<LuaValue>("dispose"))
            Log::Guard([&] { dispose.Call(view); });
        else
            XLogger::ERROR("ViewLoader::OnDestroy dispose is null");
    }
    DestroyNow(std::exchange(instanceLoadGameObject, nullptr));
}

void ViewLoader::OnDestroy()
{
    RemoveLoadView();
    rawLoadGameObject = nullptr;
}

/*
 * Loads a small scene as a hidden child of a persistent object and keeps it for whichever view
 * asks next. CreateFakeScene starts a load, and OnLoaded creates the object and calls
 * onCompleteFun, which therefore must be set before the load ends. UnloadFakeScene has to come
 * before a change of scene, since OnLoaded keeps an object that already exists.
 */
#include "client/scene/stages/XFakeManager.h"

#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/core/PersistentObject.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(XFakeManager, Component)
{
    c.Static<&XFakeManager::s_Instance>("s_Instance");
    c.Static<&XFakeManager::isGuanbi>("isGuanbi");
    c.Property<&XFakeManager::Instance>("Instance");
    c.Callback<&XFakeManager::onCompleteFun>("onCompleteFun");
    c.Property<&XFakeManager::FakeScene>("FakeScene");
    c.Field<&XFakeManager::FakeSceneName>("FakeSceneName", Marks::ReadWrite);
    c.Operation<&XFakeManager::CreateFakeScene>("CreateFakeScene");
    c.Operation<&XFakeManager::UnloadFakeScene>("UnloadFakeScene");
}

XFakeManager* XFakeManager::Instance()
{
    if (!s_Instance)
        s_Instance = MakePersistentObject("XFakeManager")->AddComponent<XFakeManager>();
    return s_Instance;
}

void XFakeManager::CreateFakeScene(const std::string& scene)
{
    // An earlier load may still be running and must no longer report here.
    if (m_LoadScene)
        m_LoadScene->onComplete.Remove(this, &XFakeManager::OnLoaded);
    m_LoadScene = AssetManager::Instance()->LoadBundleAsset<SceneObject>(scene);
    if (m_LoadScene)
        m_LoadScene->onComplete.Add(this, &XFakeManager::OnLoaded);
}

void XFakeManager::OnLoaded(AssetInternalLoader* loader)
{
    if (loader != m_LoadScene || m_Prefab || isGuanbi || !loader->Error().empty())
        return;
    m_Prefab = loader->Instantiate<SceneObject>(transform());
    if (!m_Prefab)
        return;
    m_Prefab->SetActive(false);
    // Emptied before the call, so that the callback can set a new one without losing it.
    const Action<> complete = std::exchange(onCompleteFun, {});
    complete.Raise();
}

void XFakeManager::UnloadFakeScene()
{
    if (const Ref<SceneObject> scene = std::exchange(m_Prefab, nullptr))
        AssetUtility::DestroyAsset(scene);
}

void XFakeManager::LateUpdate()
{
    if (isGuanbi && m_Prefab && m_Prefab->activeSelf())
        m_Prefab->SetActive(false);
}

#include "client/scene/stages/StagedScene.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/GopManager.h"
#include "client/core/TimerManager.h"
#include "client/core/XCamera.h"
#include "engine/objects/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/camera/Camera.h"

using namespace AssetManagement;

static GameObjectPool* Pool()
{
    GopManager* pools = GopManager::Instance();
    return pools ? pools->TryGet(GopManager::GUIAvatarScene) : nullptr;
}

void StagedScene::Open(const std::string& assetName, Action<SceneObject*> onReady)
{
    if (m_assetName != assetName)
        Close();
    m_assetName = assetName;
    if (GameObjectPool* pool = m_object ? nullptr : Pool())
        m_object = pool->Get(assetName, false);
    if (m_object)
        return onReady(m_object);
    TimerManager::DelCoroutine(m_load);
    m_load = TimerManager::AddCoroutine(Load(assetName, std::move(onReady)));
}

Ref<Routine> StagedScene::Load(std::string assetName, Action<SceneObject*> onReady)
{
    const Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<SceneObject>(assetName);
    if (!loader)
        co_return;
    if (!loader->IsDone())
        co_await loader;
    if (loader->Error().empty())
        m_object = loader->Instantiate<SceneObject>();
    if (m_object)
        onReady(m_object);
}

void StagedScene::Close()
{
    TimerManager::DelCoroutine(std::exchange(m_load, nullptr));
    const Ref<SceneObject> scene = std::exchange(m_object, nullptr);
    if (GameObjectPool* pool = scene ? Pool() : nullptr)
        pool->Release(scene, m_assetName);
}

void StagedScene::End()
{
    const Ref<SceneObject> scene = std::exchange(m_object, nullptr);
    Close();
    if (AssetCache::ContainsInstanceObject(scene))
        AssetUtility::DestroyAsset(scene);
    else
        Destroy(scene);
}

SceneObject* StagedScene::MakeStage(std::string name, Vector3 position)
{
    SceneObject* stage = SceneObject::Make(std::move(name));
    stage->transform()->setPosition(position);
    Scenes::Persist(stage);
    return stage;
}

Vector3 StagedScene::ToScene(Vector2 screen, const Camera& sceneCamera)
{
    const Camera* gui = XCamera::guiCamera();
    const Vector3 point(screen, 0);
    return gui ? sceneCamera.ViewportToScreenPoint(gui->ScreenToViewportPoint(point)) : point;
}

Transform* StagedScene::Hit(Vector2 screen, const Camera& sceneCamera)
{
    RaycastHit hit;
    Physics::Raycast(sceneCamera.ScreenPointToRay(ToScene(screen, sceneCamera)), hit);
    return hit.transform();
}

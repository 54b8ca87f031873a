// Changes inside a scene when it becomes active.

#include "client/core/EngineExtension.h"
#include "client/core/XLogger.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/quality/ParticleQualityComponent.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/scenes/XSceneMatQuality.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/renderers/Renderer.h"

Action<Light*>& XScene::onShadowLight()
{
    // A function-local static is built at the first call, so other code can subscribe before a
    // scene exists. The one list serves all scenes.
    static Action<Light*> listeners;
    return listeners;
}

XSceneMatQuality* XScene::matQuality() const
{
    return m_MatQuality;
}

XEnvironmentSetting* XScene::environmentSetting() const
{
    return m_EnvironmentSetting;
}

Light* XScene::mainLight() const
{
    return m_MainLight;
}

// TakeRoot has to come before the Init calls: InitLight reads m_EnvironmentSetting, and the other
// two search below m_XSceneRootTransform. Without a root they find nothing and return quietly.
void XScene::ActivedScene()
{
    activeLastXScene = std::exchange(activeXScene.stored(), this);
    if (m_EngineScene)
        Scenes::SetActive(m_EngineScene);
    // The root is taken once and then kept. Taking it again on a later activation would add a
    // second XSceneMatQuality to it.
    if (!m_XSceneRoot)
        if (SceneObject* root = FindRoot(m_EngineScene))
            TakeRoot(root);
    if (m_XSceneRoot)
        m_XSceneRoot->SetActive(true);
    InitLight();
    InitActivedCamera();
    InitEffectQuality();
}

// Searches the top level of the scene, not the children, and returns the first object with that
// exact name. A null scene gives null, so callers needn't check m_EngineScene first.
SceneObject* XScene::FindRoot(const Scene* scene)
{
    if (scene)
        for (const Ref<SceneObject>& root : scene->rootObjects())
            if (root->name() == "XScene")
                return root;
    return nullptr;
}

void XScene::TakeRoot(SceneObject* root)
{
    m_XSceneRoot = root;
    m_XSceneRootTransform = root->transform();
    m_StreamScene = root->GetComponent<XStreamScene>();
    m_EnvironmentSetting = root->GetComponentInChildren<XEnvironmentSetting>();
    m_MatQuality = root->AddComponent<XSceneMatQuality>();
}

void XScene::DisabledOtherScene()
{
    if (m_LoadSceneMode != LoadSceneMode::Additive)
        return;
    // Works on a copy of the names, since switching a root off can run code that changes the
    // register.
    for (const std::string& name : std::vector(s_XScenes.mList))
    {
        const Ref<XScene> other = Find(name);
        if (other && other != this && other->isAddDisabledRoot && other->m_XSceneRoot)
            other->m_XSceneRoot->SetActive(false);
    }
}

void XScene::InitLight()
{
    // Without a sun, m_MainLight keeps its former value and no light is reported here.
    if (Light* sun = Environment::current().sun)
    {
        m_MainLight = sun;
        sun->shadows = LightShadows::None;
        onShadowLight().Raise(sun);
    }
    // Raised after the sun, so a listener that keeps the last light it was given ends up with the
    // one from the environment setting.
    if (m_EnvironmentSetting && m_EnvironmentSetting->shadowsLight)
        onShadowLight().Raise(m_EnvironmentSetting->shadowsLight);
}

void XScene::InitActivedCamera()
{
    // The cast isn't checked at run time, so a lookup with a null class has to yield a Transform.
    const auto* cameras = static_cast<Transform*>(FindObject(nullptr, "Cameras"));
    if (!cameras)
        return;
    // Switches off the whole object of a camera left enabled below "Cameras", not just the
    // component, and logs its name so that the artists can check it.
    for (const Ref<Component>& camera : cameras->sceneObject()->GetComponentsInChildren(ClassOf<Camera>()))
        if (camera && camera->enabled())
        {
            const std::string name = camera->name(); // copy, since the camera may be destroyed
            camera->sceneObject()->SetActive(false);
            XLogger::ERROR_Format("XScene::InitActivedCamera {0} 美术检查是否是异常相机", name);
        }
}

void XScene::InitEffectQuality()
{
    if (Transform* effects = m_XSceneRootTransform ? m_XSceneRootTransform->Find("Effects") : nullptr)
        EngineExtension::TryAddComponent<ParticleQualityComponent>(*effects->sceneObject());
}

// Gives null before TakeRoot has run and again once UnloadScene has cleared the root's transform.
Object* XScene::FindObject(const Class* type, const std::string& relative) const
{
    return m_XSceneRootTransform ? EngineExtension::FindComponent(*m_XSceneRootTransform, type, relative)
                                 : nullptr;
}

void XScene::SetEnvActive(bool active)
{
    if (m_EnvironmentSetting)
        m_EnvironmentSetting->setEnabled(active);
}

void XScene::InitStaticBatching()
{
    if (!m_XSceneRootTransform)
        return;
    // Looks exactly two levels below the root: root/Buildings/static is combined, while
    // root/static and root/Buildings/Old/static are not.
    for (const Transform* child : m_XSceneRootTransform->children())
        for (const Transform* group : child->children())
            if (SceneObject* object = group->sceneObject();
                object->name() == "static" || object->name() == "Static")
            {
                object->setName("StaticBatching"); // marks the object, so that it is combined only once
                Renderer::CombineStatic(*object);
            }
}

void XScene::DestroyStreamScene()
{
    if (m_StreamScene)
        m_StreamScene->Release();
}

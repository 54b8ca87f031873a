/*
 * Puts instances of templates into a story. XSCreatePrefab makes one below itself on creation,
 * adapts its cameras if its own name asks for that, and can drive a particle system by unscaled
 * time. XSNextNewStory waits first, then makes an instance that outlives a change of scene and is
 * destroyed after a set time.
 */
#include "client/story/stage/XSCreatePrefab.h"

#include "client/core/XSInterface.h"
#include "client/story/stage/StoryScene.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/effects/FastBloom.h"

REGISTER(XSCreatePrefab, Component)
{
    using P = XSCreatePrefab;
    c.Field<&P::m_RawGameObject>("m_RawGameObject");
    c.Field<&P::m_EffectIgnoreTimeScale>("m_EffectIgnoreTimeScale");
    c.Field<&P::m_CameraLayerMask>("m_CameraLayerMask");
    c.Field<&P::m_Inatance>("m_Inatance", Marks::Read);
    c.Field<&P::m_ParticleSystem>("m_ParticleSystem", Marks::Read);
}

REGISTER(XSNextNewStory, Component)
{
    c.Field<&XSNextNewStory::nextTime>("nextTime");
    c.Field<&XSNextNewStory::prefab>("prefab");
    c.Field<&XSNextNewStory::nextDestoryTime>("nextDestoryTime");
}

void XSCreatePrefab::OnCreate()
{
    m_Inatance = StoryScene::Show(*this, m_RawGameObject, transform());
    if (!m_Inatance)
        return;
    m_Inatance->SetActive(true);
    // The name tested is that of this object, not of the template: "camera01" fits, "maincamera"
    // does not.
    if (name().starts_with("camera") || name().find("sxj") != std::string::npos)
        SetUpCameras();
    if (m_EffectIgnoreTimeScale && m_Inatance)
        m_ParticleSystem = m_Inatance->GetComponentInChildren<ParticleSystem>();
}

void XSCreatePrefab::SetUpCameras()
{
    m_Inatance->ForEachInChildren<Camera>(
        true,
        [this](Camera& camera)
        {
            std::vector<std::string> hidden;
            // A mask of its own replaces the camera's and leaves the list of hidden names empty.
            // With a mask of 0, the names go to SetUpCamera instead.
            if (XSInterface::gameInterface && m_CameraLayerMask != 0)
                camera.cullingMask = m_CameraLayerMask;
            else if (XSInterface::gameInterface)
                hidden = {"EtTrigger", "ShadowsCast", "Entity", "UI", "GMEntityLayer"};
            if (XSInterface::gameInterface && camera.GetComponent<FastBloom>())
                XSInterface::gameInterface->SetBloomQuality(*camera.sceneObject(), true);
            StoryScene::SetUpCamera(camera, hidden);
        });
}

void XSCreatePrefab::OnEnable()
{
    // Enabling the object again restarts the count of seconds that Update hands to Simulate.
    m_since = Clock::unscaledTime();
}

/// Slow motion does not touch the effect.
void XSCreatePrefab::Update()
{
    if (m_ParticleSystem)
        m_ParticleSystem->Simulate(static_cast<float>(Clock::unscaledTime() - m_since));
}

void XSNextNewStory::Start()
{
    StartRoutine(ShowNext());
}

Ref<Routine> XSNextNewStory::ShowNext()
{
    if (!prefab)
        co_return;
    co_await Seconds(nextTime);
    // Asked again because the field may have changed during the wait.
    if (!prefab)
        co_return;
    SceneObject* next = Instantiate(prefab.get());
    Scenes::Persist(next);
    ::Destroy(next, nextDestoryTime);
}

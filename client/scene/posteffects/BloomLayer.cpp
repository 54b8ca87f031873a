/*
 * Splits the picture between two cameras while a post effect is enabled: the main one draws the
 * chosen layers, and a second one draws the rest over the result. Start builds the second camera,
 * Update switches it and the main mask along with the effect, and BeforeRender passes on the
 * current target and mask.
 */
#include "client/scene/posteffects/BloomLayer.h"

#include "client/scene/look/CameraNotFog.h"
#include "engine/objects/Register.h"

REGISTER(BloomLayer, Component)
{
    c.Field<&BloomLayer::layer>("layer");
}

void BloomLayer::Start()
{
    m_Camera = GetComponent<Camera>();
    m_PostEffectsBase = GetComponent<XImageEffects::PostEffectsBase>();
    if (!m_Camera)
        return;
    SceneObject* object = SceneObject::Make("PPECamera" + std::to_string(id()), transform());
    m_PPECamera = object->AddComponent<Camera>();
    m_PPECamera->CopyFrom(*m_Camera);
    m_PPECamera->clearMode = CameraClear::Nothing;
    // Greater depth draws it after the main camera, and without clearing, the finished image stays
    // underneath.
    m_PPECamera->depth = m_Camera->depth + 1;
    m_PPECamera->useOcclusionCulling = m_PPECamera->allowMsaa = m_PPECamera->allowHdr = false;
    if (GetComponent<CameraNotFog>())
        object->AddComponent<CameraNotFog>();
}

void BloomLayer::Update()
{
    if (!m_Camera || !m_PPECamera)
        return;
    const bool hasEffect = m_PostEffectsBase && m_PostEffectsBase->enabled();
    m_PPECamera->setEnabled(hasEffect && m_Camera->enabled());
    if (hasEffect)
        m_Camera->cullingMask.Set(*this, layer);
    else
        m_Camera->cullingMask.Release(*this);
}

void BloomLayer::BeforeRender()
{
    if (!m_Camera || !m_PPECamera)
        return;
    m_PPECamera->setTarget(m_Camera->target());
    // The complement of the main mask: with layer = 4, bit 2 is left out here and is the only one
    // drawn there.
    m_PPECamera->cullingMask = ~layer;
}

void BloomLayer::OnDisable()
{
    if (m_PPECamera)
    {
        m_PPECamera->setTarget(nullptr);
        m_PPECamera->setEnabled(false);
    }
    if (m_Camera)
        m_Camera->cullingMask.Release(*this);
}

void BloomLayer::OnDestroy()
{
    if (m_PPECamera)
        Destroy(m_PPECamera->sceneObject());
}

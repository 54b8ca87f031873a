#pragma once

#include "engine/rendering/renderers/ParticleSystem.h"

/// Shows an instance of a template below its object, such as a moving camera or an effect. The cameras of an object whose
/// name begins with "camera" or contains "sxj" are set up for stories.
class XSCreatePrefab : public Component
{
    REGISTERED(XSCreatePrefab)

public:
    Ref<SceneObject> m_RawGameObject;
    bool m_EffectIgnoreTimeScale = false;
    std::int32_t m_CameraLayerMask = 0; ///< what those cameras see; 0 for all that stories show

protected:
    void OnCreate() override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override { ::Destroy(m_Inatance.get()); }

private:
    void SetUpCameras();

    Ref<SceneObject> m_Inatance;
    Ref<ParticleSystem> m_ParticleSystem;
    double m_since = 0; ///< unscaled time of its making
};

/// Shows a template some seconds later, also when the scene has changed by then.
class XSNextNewStory : public Component
{
    REGISTERED(XSNextNewStory)

public:
    float nextTime = 2;
    Ref<SceneObject> prefab;
    float nextDestoryTime = 3; ///< seconds for which it is there

protected:
    void Start() override;

private:
    Ref<Routine> ShowNext();
};

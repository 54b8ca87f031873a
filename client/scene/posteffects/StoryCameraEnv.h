#pragma once

#include "client/scene/posteffects/BloomQuality.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/renderers/ReflectiveWater.h"

/// Settings of the older bloom, which is always off.
class BloomParams : public Counted
{
    REGISTERED(BloomParams)

public:
    float threshold = 0, intensity = 0, blursize = 0;
    Vector3 tonemapping{0};
};

/// Component of a story's camera: sets its level of detail and the water that it reflects in.
class StoryCameraEnv : public Component, public CameraHook
{
    REGISTERED(StoryCameraEnv)

public:
    static inline State<std::int32_t> lodid = 90; ///< id of the level of detail in `GlobalQualitySetting`

    Ref<ReflectiveWater> water;

    /// Kept for scripts
    void SetBloomParameter(Ref<BloomParams> parameter) { m_BloomParams = std::move(parameter); }
    void SetWater(ReflectiveWater* reflective) { water = reflective; }

    void BeforeRender() override;
    void AfterRender() override;

protected:
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;

private:
    float lastlodBias = 1;
    Ref<BloomQuality> m_BloomQuality;
    Ref<BloomParams> m_BloomParams;
};

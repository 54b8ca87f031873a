#pragma once

#include "client/scene/posteffects/BloomPlus.h"
#include "client/scene/posteffects/CameraUnreal.h"
#include "client/scene/posteffects/PostProcessHandle.h"
#include "engine/rendering/effects/ColorCorrectionRamp.h"
#include "engine/rendering/effects/DepthOfField.h"
#include "engine/rendering/effects/FastBloom.h"

class ParticleQualityComponent;

/// What scripts set up on cameras, effects and sounds that content cannot set up itself, and a few texts.
class XOptimizeUtility
{
public:
    REGISTERED_VALUE(XOptimizeUtility)

    // Each gives the component that the object has, or a new one, with its shaders. Those that are not loaded yet
    // follow for the first, the last and the post-processing.
    static FastBloom* CreateBloom(SceneObject& go);
    static XImageEffects::BloomPlus* CreateBloomPlus(SceneObject& go);
    static ColorCorrectionRamp* CreateCorrectionRamp(SceneObject& go);
    static DepthOfField* CreateDepthOfField(SceneObject& go);
    static XImageEffects::CameraUnreal* CreateCameraUnreal(SceneObject& go);
    static PostProcessLayer* CreatePPV2(SceneObject& go, Ref<PostProcessHandle>& handle);

    static void DynamicBoneEnabled(SceneObject& go, bool value);
    /// Sounds without a way through the mixer get the group of that name, or of their object's name for an empty one.
    static void AudioMixerGroupInit(SceneObject& go, const std::string& groupName);
    static ParticleQualityComponent* InitSceneParticleQuality(SceneObject& go, bool async);
    // For all cameras below the object.
    static void BloomQualityInit(SceneObject& go, bool isUI, std::int32_t qualityType, bool checkPostState);
    static void BloomQualitySetPostState(SceneObject& go, bool checkPostState);
    /// Shows developers how the program is doing.
    static void InitDebug();

    /// In characters.
    static std::int32_t GetSubStringLen(const std::string& str);
    static std::string GetGsubString(std::string str);
    /// The first so many characters.
    static std::string StrCutter(const std::string& pstr, std::int32_t Num);
    /// With commas after the fifth and the eighth character.
    static std::string FormatFightModulus(const std::string& pStr);
    /// Written out in full where that is not too long.
    static std::string FloatToString(float value);
};

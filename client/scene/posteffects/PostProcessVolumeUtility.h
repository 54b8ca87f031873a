#pragma once

#include "engine/rendering/effects/PostProcessVolume.h"

class Tween;

/// Enables effects of a volume, with priority over other volumes.
class PostProcessVolumeUtility
{
public:
    REGISTERED_VALUE(PostProcessVolumeUtility)

    /// Returns the volume's profile, and creates it when missing.
    static PostProcessProfile* TryGetPofile(PostProcessVolume* volume);
    /// Returns the settings of one effect, and creates them when missing.
    static PostEffectSettings* TryGetSetting(PostProcessVolume* volume, const Class& effect);

    /// Fades in and out in that time each. With a time of 0 the effect stays until it is hidden, and null is returned.
    static Ref<Tween> DisplayRadialBlur(PostProcessVolume* volume, float lerp, float time);
    static Ref<Tween> DisplayGrayscale(PostProcessVolume* volume, bool isGary, float time);
    static void DisplayBloom(PostProcessVolume* volume, float intensity, float threshold);
    static void DisplayDepthOfField(PostProcessVolume* volume, float focusDistance, float aperture,
                                    float focalLength);

    // With `remove`, the settings are removed, too.
    static void HideRadialBlur(PostProcessVolume* volume, bool remove);
    static void HideGrayscale(PostProcessVolume* volume, bool remove);
    static void HideBloom(PostProcessVolume* volume, bool remove);
    static void HideDepthOfField(PostProcessVolume* volume, bool remove);
};

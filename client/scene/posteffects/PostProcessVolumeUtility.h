#pragma once

#include "engine/rendering/effects/PostProcessVolume.h"

class Tween;

/// Switches the effects of a volume. What is set takes effect whatever other volumes say.
class PostProcessVolumeUtility
{
public:
    REGISTERED_VALUE(PostProcessVolumeUtility)

    /// The volume's own, made when it has none.
    static PostProcessProfile* TryGetPofile(PostProcessVolume* volume);
    /// Of one effect, made when they are missing.
    static PostEffectSettings* TryGetSetting(PostProcessVolume* volume, const Class& effect);

    /// Comes and goes in that time each. Without a time it stays until it is hidden, and there is no tween.
    static Ref<Tween> DisplayRadialBlur(PostProcessVolume* volume, float lerp, float time);
    static Ref<Tween> DisplayGrayscale(PostProcessVolume* volume, bool isGary, float time);
    static void DisplayBloom(PostProcessVolume* volume, float intensity, float threshold);
    static void DisplayDepthOfField(PostProcessVolume* volume, float focusDistance, float aperture,
                                    float focalLength);

    // With `remove` its settings go, too.
    static void HideRadialBlur(PostProcessVolume* volume, bool remove);
    static void HideGrayscale(PostProcessVolume* volume, bool remove);
    static void HideBloom(PostProcessVolume* volume, bool remove);
    static void HideDepthOfField(PostProcessVolume* volume, bool remove);
};

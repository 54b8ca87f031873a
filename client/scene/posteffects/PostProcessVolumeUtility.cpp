/*
 * Switches effects of a post-processing volume on and off for scripts, creating the profile and
 * the effect's settings when they are needed. Displaying enables the settings and overrides their
 * values; radial blur and grey can also return a tween that fades them. Several displays may
 * overlap on the same settings, so these two count them in `displays`, and a tween acts only while
 * its own number is the latest.
 */
#include "client/scene/posteffects/PostProcessVolumeUtility.h"

#include "client/scene/posteffects/GrayScale.h"
#include "client/scene/posteffects/RadialBlur.h"
#include "engine/objects/Register.h"
#include "engine/rendering/effects/PostBloom.h"
#include "engine/rendering/effects/PostDepthOfField.h"
#include "engine/tweening/Tweens.h"

REGISTER(PostProcessVolumeUtility)
{
    using T = PostProcessVolumeUtility;
    c.Operation<&T::TryGetPofile>("TryGetPofile");
    c.Operation<&T::TryGetSetting>("TryGetSetting");
    c.Operation<&T::DisplayRadialBlur>("DisplayRadialBlur");
    c.Operation<&T::HideRadialBlur>("HideRadialBlur");
    c.Operation<&T::DisplayGrayscale>("DisplayGrayscale");
    c.Operation<&T::HideGrayscale>("HideGrayscale");
    c.Operation<&T::DisplayBloom>("DisplayBloom");
    c.Operation<&T::HideBloom>("HideBloom");
    c.Operation<&T::DisplayDepthOfField>("DisplayDepthOfField");
    c.Operation<&T::HideDepthOfField>("HideDepthOfField");
}

namespace
{
template <class T>
T* Settings(PostProcessVolume* volume)
{
    // The cast holds because the settings are requested by the class of T itself. Null passes
    // through.
    return static_cast<T*>(PostProcessVolumeUtility::TryGetSetting(volume, ClassOf<T>()));
}

template <class T>
void Hide(PostProcessVolume* volume, bool remove)
{
    // Creates the settings if the volume has none, so hiding also works on an effect that was
    // never displayed. It gives null only when there are no settings to be had, such as for a null
    // volume.
    T* settings = Settings<T>(volume);
    if (!settings)
        return;
    settings->enabled.Override(false);
    // The profile exists here, since the settings were obtained through it.
    if (remove)
        volume->profile->Remove(ClassOf<T>());
}

/// Animates a parameter from its present value, until the effect is displayed again.
template <class T>
Ref<Tween> Fade(T& settings, PostParameter<float> T::*parameter, float to, float time)
{
    // The functions below run after this one has returned, so they hold a Ref of their own instead
    // of the reference `settings`.
    const Ref<T> kept = &settings;
    return Tweens::Number(
        kept, [kept, parameter] { return ((*kept).*parameter).value; },
        [kept, parameter, display = settings.displays](double value)
        {
            // A fade begun as display 1 keeps running after display 2 has started, but no longer
            // writes.
            if (kept->displays == display)
                ((*kept).*parameter).Override(static_cast<float>(value));
        },
        to, time);
}
} // namespace

PostProcessProfile* PostProcessVolumeUtility::TryGetPofile(PostProcessVolume* volume)
{
    if (!volume)
        return nullptr;
    // Stored in the volume, so later calls find the same profile and its settings.
    if (!volume->profile)
        volume->profile = New<PostProcessProfile>();
    return volume->profile;
}

PostEffectSettings* PostProcessVolumeUtility::TryGetSetting(PostProcessVolume* volume, const Class& effect)
{
    PostProcessProfile* profile = TryGetPofile(volume);
    return profile ? profile->Obtain(effect) : nullptr;
}

Ref<Tween> PostProcessVolumeUtility::DisplayRadialBlur(PostProcessVolume* volume, float lerp, float time)
{
    auto* blur = Settings<RadialBlur>(volume);
    if (!blur)
        return nullptr;
    // Has to be raised before Fade is called, which remembers the number it finds. Raising it
    // afterwards would silence the new fades and let the older ones go on writing.
    const int display = ++blur->displays;
    blur->enabled.Override(true);
    blur->lerpFactor.Override(lerp);
    // With a positive time the blur starts at nothing and is animated below. Otherwise it has its
    // full value at once and stays until it is hidden.
    blur->leftLerpFactor.Override(time > 0 ? 0 : lerp);
    if (!(time > 0))
        return nullptr;
    Ref<TweenSequence> sequence = Tweens::Sequence();
    // Rises to `lerp` and falls back to 0, each within `time`: 0.3 s makes 0.6 s in all.
    sequence->Add(Fade(*blur, &RadialBlur::leftLerpFactor, lerp, time));
    sequence->Add(Fade(*blur, &RadialBlur::leftLerpFactor, 0, time));
    sequence->Call( // scripts may replace all other listeners by their own
        [blur = Ref<RadialBlur>(blur), display]
        {
            // A later display uses the same settings, so the end of this one must not switch them
            // off.
            if (blur && blur->displays == display)
                blur->enabled.Override(false);
        });
    return sequence;
}

Ref<Tween> PostProcessVolumeUtility::DisplayGrayscale(PostProcessVolume* volume, bool isGary, float time)
{
    auto* grey = Settings<GrayScale>(volume);
    if (!grey)
        return nullptr;
    // Raised even when the grey is switched off, so that a fade still running stops writing.
    ++grey->displays;
    grey->enabled.Override(isGary);
    if (!isGary)
        return nullptr;
    // The fade starts from the present value, so without this it would begin at the default of 0.5
    // or wherever an earlier fade had stopped.
    grey->blend.Override(0);
    return Fade(*grey, &GrayScale::blend, 1, time);
}

void PostProcessVolumeUtility::DisplayBloom(PostProcessVolume* volume, float intensity, float threshold)
{
    // The values apply at once. No tween is involved, so there are no displays to count.
    if (auto* bloom = Settings<PostBloom>(volume))
    {
        bloom->enabled.Override(true);
        bloom->intensity.Override(intensity);
        bloom->threshold.Override(threshold);
    }
}

void PostProcessVolumeUtility::DisplayDepthOfField(PostProcessVolume* volume, float focusDistance,
                                                   float aperture, float focalLength)
{
    // As with bloom, a repeated call simply replaces the earlier values.
    if (auto* depth = Settings<PostDepthOfField>(volume))
    {
        depth->enabled.Override(true);
        depth->focusDistance.Override(focusDistance);
        depth->aperture.Override(aperture);
        depth->focalLength.Override(focalLength);
    }
}

void PostProcessVolumeUtility::HideRadialBlur(PostProcessVolume* volume, bool remove)
{
    // The number of displays stays as it is, so a running fade still writes its factor, but it
    // never enables the blur again.
    Hide<RadialBlur>(volume, remove);
}

void PostProcessVolumeUtility::HideGrayscale(PostProcessVolume* volume, bool remove)
{
    // After a removal, a fade still running holds the removed settings through its Ref and goes on
    // writing to those.
    Hide<GrayScale>(volume, remove);
}

void PostProcessVolumeUtility::HideBloom(PostProcessVolume* volume, bool remove)
{
    Hide<PostBloom>(volume, remove);
}

void PostProcessVolumeUtility::HideDepthOfField(PostProcessVolume* volume, bool remove)
{
    Hide<PostDepthOfField>(volume, remove);
}

#pragma once

#include "engine/media/AudioSource.h"
#include "engine/rendering/light/Light.h"

/// Thunder: flashes of a light and of all characters' rim light, with a sound.
class XSFlashLight : public Component
{
    REGISTERED(XSFlashLight)

public:
    enum class FlashMode : std::int32_t
    {
        once = 1, ///< when the component is enabled
        loop = 2
    };

    FlashMode mFlashMode = FlashMode::once;
    float repeatTime = 4;    ///< seconds between flashes
    float startTime = 4;     ///< seconds before the first repeated flash
    Ref<Light> thunderLight; ///< the sun by default
    Color colorLight = c_white;
    float waitTime = 0;                  ///< seconds from the sound to the light
    std::vector<Vector2> intensityArray; ///< steps of a flash: brightness and seconds
    std::vector<Color> colors;           ///< rim colours of the steps
    Ref<AudioClip> sound;
    float soundVolume = 1;
    Ref<AudioSource> source;

    void StartFlash();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;

private:
    Ref<Routine> Flash();
    /// Gives the light its colour.
    void TakeLight();
    void ReleaseLight();
    /// Whether the scene's look decides on the light between the flashes.
    bool hasLook() const;

    // Values at the start, for scripts
    float oldIntensity = 0;
    Color oldColor;

    Ref<Light> m_lit; ///< the light that it has changed last; scripts may set another
    Ref<Routine> m_flash;
};

ENUMERATION(XSFlashLight::FlashMode)

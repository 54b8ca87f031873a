#pragma once

#include "engine/media/AudioSource.h"
#include "engine/objects/State.h"
#include "engine/rendering/light/Light.h"

/// Thunder: flashes of a light, and of the rims of all characters, with a sound.
class XSFlashLight : public Component
{
    REGISTERED(XSFlashLight)

public:
    enum class FlashMode : std::int32_t
    {
        once = 1, ///< when it is enabled
        loop = 2
    };

    FlashMode mFlashMode = FlashMode::once;
    float repeatTime = 4;    ///< seconds between flashes
    float startTime = 4;     ///< seconds before the first one that repeats
    Ref<Light> thunderLight; ///< the sun unless set
    Color colorLight = c_white;
    float waitTime = 0;                  ///< seconds from the sound to the light
    std::vector<Vector2> intensityArray; ///< the steps of a flash: brightness and seconds
    std::vector<Color> colors;           ///< of the rims, step by step
    Ref<AudioClip> sound;
    float soundVolume = 1;
    Ref<AudioSource> source;

    void StartFlash();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    Ref<Routine> Flash();

    static inline State<std::vector<Ref<XSFlashLight>>> s_existing;

    float oldIntensity = 0;
    Color m_lightColor; ///< that the light had
    Color oldColor;     ///< of the rims
    Ref<Routine> m_flash;
};

ENUMERATION(XSFlashLight::FlashMode)

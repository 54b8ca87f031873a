#include "client/scene/look/XSFlashLight.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/ShaderGlobals.h"

REGISTER_ENUM(XSFlashLight::FlashMode)
{
    c.Value("once", XSFlashLight::FlashMode::once);
    c.Value("loop", XSFlashLight::FlashMode::loop);
}

REGISTER(XSFlashLight, Component)
{
    c.Field<&XSFlashLight::oldIntensity>("oldIntensity", Marks::ReadWrite);
    c.Field<&XSFlashLight::oldColor>("oldColor", Marks::ReadWrite);
    c.Field<&XSFlashLight::mFlashMode>("mFlashMode");
    c.Field<&XSFlashLight::repeatTime>("repeatTime");
    c.Field<&XSFlashLight::startTime>("startTime");
    c.Field<&XSFlashLight::thunderLight>("thunderLight");
    c.Field<&XSFlashLight::colorLight>("colorLight");
    c.Field<&XSFlashLight::waitTime>("waitTime");
    c.Field<&XSFlashLight::intensityArray>("intensityArray");
    c.Field<&XSFlashLight::colors>("colors");
    c.Field<&XSFlashLight::sound>("sound");
    c.Field<&XSFlashLight::soundVolume>("soundVolume");
    c.Field<&XSFlashLight::source>("source");
    c.Operation<&XSFlashLight::StartFlash>("StartFlash");
}

static const PropertyId c_rimColor("_GlobalRimColor");

void XSFlashLight::OnCreate()
{
    if (!thunderLight)
        thunderLight = Environment::Of(*this).sun;
    if (thunderLight)
    {
        oldIntensity = thunderLight->intensity;
        thunderLight->color = colorLight;
    }
    oldColor = ShaderGlobals::GetColor(c_rimColor);
    if (!sound)
        return;
    source = EngineExtension::TryAddComponent<AudioSource>(*sceneObject());
    source->setClip(sound);
    source->volume = soundVolume;
}

void XSFlashLight::OnEnable()
{
    if (mFlashMode == FlashMode::once)
        StartFlash();
    else
        Invoke("StartFlash", startTime, repeatTime);
}

void XSFlashLight::OnDisable()
{
    CancelInvoke();
    if (thunderLight)
        thunderLight->intensity = oldIntensity;
    if (m_flash) // others may have changed it since then
        ShaderGlobals::SetColor(c_rimColor, oldColor);
    StopRoutine(std::exchange(m_flash, nullptr));
}

void XSFlashLight::StartFlash()
{
    if (source)
        source->Play();
    StopRoutine(m_flash);
    m_flash = StartRoutine(Flash());
}

Ref<Routine> XSFlashLight::Flash()
{
    co_await Seconds(waitTime);
    for (std::size_t i = 0; i < intensityArray.size(); ++i)
    {
        if (thunderLight)
            thunderLight->intensity = intensityArray[i].x;
        if (i < colors.size())
            ShaderGlobals::SetColor(c_rimColor, colors[i]);
        co_await Seconds(intensityArray[i].y);
    }
    if (mFlashMode == FlashMode::once)
        ShaderGlobals::SetColor(c_rimColor, oldColor);
}

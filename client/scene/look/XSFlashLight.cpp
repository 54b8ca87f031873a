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
    // Another component that shares the light may be flashing.
    const auto first = std::ranges::find_if(s_existing, [&](const auto& other)
                                            { return other && other->thunderLight == thunderLight; });
    const XSFlashLight* known = first == s_existing.end() ? nullptr : first->get();
    if (thunderLight)
    {
        oldIntensity = known ? known->oldIntensity : thunderLight->intensity.Get();
        m_lightColor = known ? known->m_lightColor : thunderLight->color.Get();
        thunderLight->color = colorLight;
    }
    oldColor = known ? known->oldColor : ShaderGlobals::GetColor(c_rimColor);
    s_existing.emplace_back(this);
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
    if (m_flash) // other components may have changed the light since
        ShaderGlobals::SetColor(c_rimColor, oldColor);
    StopRoutine(std::exchange(m_flash, nullptr));
}

void XSFlashLight::OnDestroy()
{
    std::erase(s_existing.stored(), this);
    if (thunderLight)
        thunderLight->color = m_lightColor;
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

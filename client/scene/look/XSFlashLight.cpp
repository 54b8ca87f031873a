/*
 * Plays thunder as a routine that steps through pairs of brightness and duration. The light and
 * the rim colour are not written outright but overridden in this component's name, so each can be
 * released later. If the scene's look decides on the light, the flash holds it only while it runs;
 * otherwise the colour is held from OnEnable to OnDisable. Single and repeated flashes both go
 * through StartFlash, which restarts a flash under way.
 */
#include "client/scene/look/XSFlashLight.h"

#include "client/core/EngineExtension.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/PropertyOverrides.h"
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
        oldIntensity = thunderLight->intensity;
    oldColor = ShaderGlobals::GetColor(c_rimColor);
    if (!sound)
        return;
    source = EngineExtension::TryAddComponent<AudioSource>(*sceneObject());
    source->setClip(sound);
    source->volume = soundVolume;
}

void XSFlashLight::OnEnable()
{
    if (!hasLook())
        TakeLight();
    if (mFlashMode == FlashMode::once)
        StartFlash();
    else
        Invoke("StartFlash", startTime, repeatTime);
}

bool XSFlashLight::hasLook() const
{
    return thunderLight && XEnvironmentSetting::Blends(*thunderLight);
}

void XSFlashLight::TakeLight()
{
    // A script may have set another light since the last step, so the old one is released before
    // m_lit forgets it.
    if (m_lit != thunderLight)
        ReleaseLight();
    m_lit = thunderLight;
    if (m_lit)
        m_lit->color.Set(*this, colorLight);
}

void XSFlashLight::ReleaseLight()
{
    if (!m_lit)
        return;
    m_lit->color.Release(*this);
    m_lit->intensity.Release(*this);
}

void XSFlashLight::Start()
{
    // OnEnable may have taken the light before the look was there to claim it.
    if (hasLook()) // by now
        ReleaseLight();
}

void XSFlashLight::OnDisable()
{
    // Stops the repeats first, so that none can begin a new flash after the running one has ended.
    CancelInvoke();
    StopRoutine(std::exchange(m_flash, nullptr));
    ReleaseLight();
    PropertyOverrides::Release(*this);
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
        TakeLight();
        if (m_lit)
            m_lit->intensity.Set(*this, intensityArray[i].x);
        // With three steps and two colours, the third step keeps the second colour.
        if (i < colors.size())
            PropertyOverrides::Set(*this, nullptr, c_rimColor, colors[i]);
        co_await Seconds(intensityArray[i].y);
    }
    if (hasLook())
        ReleaseLight();
    // A loop without a look keeps its last rim colour until the next flash or OnDisable.
    if (hasLook() || mFlashMode == FlashMode::once)
        PropertyOverrides::Release(*this);
}

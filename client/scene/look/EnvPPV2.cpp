/*
 * Copies the effects of the look that the scene is heading for into the volume's profile, on every
 * fifth frame. Without a setting or a target look, the profile becomes null.
 */
#include "client/scene/look/EnvPPV2.h"

#include "client/scene/look/XEnvironmentSetting.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(EnvPPV2, Component)
{
    c.Field<&EnvPPV2::ppv>("ppv");
    c.Operation<&EnvPPV2::SetPPV>("SetPPV");
}

void EnvPPV2::Start()
{
    if (!ppv)
        ppv = GetComponent<PostProcessVolume>();
}

void EnvPPV2::Update()
{
    if (!ppv || Clock::frameCount() % 5 != 0)
        return;
    const XEnvironmentSetting* setting = XEnvironmentSetting::current();
    ppv->profile = setting && setting->toParameter ? setting->toParameter->ppv2 : nullptr;
}

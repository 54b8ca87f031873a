/*
 * Writes colour and range into the environment of its own scene at the moment of enabling. Later
 * changes to the fields count only when it is enabled again.
 */
#include "client/scene/look/FogSetting.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"

REGISTER(FogSetting, Component)
{
    c.Field<&FogSetting::fogColor>("fogColor");
    c.Field<&FogSetting::fogStartDistance>("fogStartDistance");
    c.Field<&FogSetting::fogEndDistance>("fogEndDistance");
}

void FogSetting::OnEnable()
{
    Environment& environment = Environment::Of(*this);
    environment.fogColor = fogColor;
    environment.fogStart = fogStartDistance;
    environment.fogEnd = fogEndDistance;
}

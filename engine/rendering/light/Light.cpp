/*
 * Registers the light's enums and fields by name and keeps the list of enabled lights, which
 * OnEnable extends at its end and OnDisable shortens.
 */
#include "engine/rendering/light/Light.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(LightType)
{
    c.Value("Spot", LightType::Spot);
    c.Value("Directional", LightType::Directional);
    c.Value("Point", LightType::Point);
}

REGISTER_ENUM(LightShadows)
{
    c.Value("None", LightShadows::None);
    c.Value("Hard", LightShadows::Hard);
    c.Value("Soft", LightShadows::Soft);
}

REGISTER(Light, Component)
{
    c.Field<&Light::type>("type");
    c.Field<&Light::color>("color");
    c.Field<&Light::intensity>("intensity");
    c.Field<&Light::range>("range");
    c.Field<&Light::spotAngle>("spotAngle");
    c.Field<&Light::cullingMask>("cullingMask");
    c.Field<&Light::shadows>("shadows");
    c.Field<&Light::shadowStrength>("shadowStrength");
}

namespace
{
// Plain pointers that own nothing, so a light has to leave through OnDisable before it is
// destroyed.
std::vector<Light*> s_active;
}

const std::vector<Light*>& Light::active()
{
    return s_active;
}

void Light::OnEnable()
{
    s_active.push_back(this);
}

void Light::OnDisable()
{
    // Erasing keeps the order of the others, as active() promises.
    std::erase(s_active, this);
}

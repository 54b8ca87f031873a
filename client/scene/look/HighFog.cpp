/*
 * Passes the height range of the component in force to the shaders in each Update.
 */
#include "client/scene/look/HighFog.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderGlobals.h"

REGISTER(HighFog, Component)
{
    c.Property<&HighFog::Insatnce>("Insatnce");
    c.Field<&HighFog::start>("start");
    c.Field<&HighFog::end>("end");
}

void HighFog::Write(float start, float end)
{
    static const PropertyId c_start("_HFogStart"), c_end("_HFogEnd");
    ShaderGlobals::SetFloat(c_start, start);
    ShaderGlobals::SetFloat(c_end, end);
}

void HighFog::Update()
{
    // The stored start is held at or below the stored end: 5 and 2 become 2 and 2.
    start = std::min(start.beneath(), end.beneath());
    if (Insatnce() == this)
        Write(std::min(start.Get(), end.Get()), end);
}

void HighFog::OnDisable()
{
    // Tested before the removal, after which Insatnce() would name another component.
    if (Insatnce() == this)
        Write(-10000, -10000); // below everything
    s_inForce.Remove(this);
}

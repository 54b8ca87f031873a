#include "client/gui/screen/XGUICamera.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/ShaderGlobals.h"

static PropertyId GlobalRimColor_ID()
{
    static const PropertyId s_id("_GlobalRimColor");
    return s_id;
}

REGISTER(XGUICamera, Component)
{
    c.Static<&XGUICamera::GlobalRimColor>("GlobalRimColor");
    c.Property<[] { return GlobalRimColor_ID().value; }>("GlobalRimColor_ID");
}

void XGUICamera::BeforeRender()
{
    m_RevertFogState = std::exchange(Environment::current().fog, false);
    lastGlobalRimColor = ShaderGlobals::GetColor(GlobalRimColor_ID());
    ShaderGlobals::SetColor(GlobalRimColor_ID(), GlobalRimColor);
}

void XGUICamera::AfterRender()
{
    Environment::current().fog = m_RevertFogState;
    ShaderGlobals::SetColor(GlobalRimColor_ID(), lastGlobalRimColor);
}

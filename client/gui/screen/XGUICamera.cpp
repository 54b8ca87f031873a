/*
 * Switches fog off and overrides the global rim colour just before this camera renders, and
 * releases both right afterwards. The component passes itself as the owner in both hooks, so the
 * release must name the same object as the override.
 */
#include "client/gui/screen/XGUICamera.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/PropertyOverrides.h"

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
    Environment::current().fog.Set(*this, false);
    PropertyOverrides::Set(*this, nullptr, GlobalRimColor_ID(), GlobalRimColor);
}

void XGUICamera::AfterRender()
{
    Environment::current().Release(*this);
    PropertyOverrides::Release(*this);
}

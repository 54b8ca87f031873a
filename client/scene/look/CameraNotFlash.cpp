/*
 * Overrides the global rim colour with a clear one under this component's key, which AfterRender
 * uses to release it.
 */
#include "client/scene/look/CameraNotFlash.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/PropertyOverrides.h"

REGISTER(CameraNotFlash, Component) {}

void CameraNotFlash::BeforeRender()
{
    static const PropertyId c_rim("_GlobalRimColor");
    PropertyOverrides::Set(*this, nullptr, c_rim, c_clear);
}

void CameraNotFlash::AfterRender()
{
    PropertyOverrides::Release(*this);
}

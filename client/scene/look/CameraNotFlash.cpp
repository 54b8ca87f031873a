#include "client/scene/look/CameraNotFlash.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderGlobals.h"

REGISTER(CameraNotFlash, Component) {}

static const PropertyId c_rim("_GlobalRimColor");

void CameraNotFlash::BeforeRender()
{
    m_rim = ShaderGlobals::GetColor(c_rim);
    ShaderGlobals::SetColor(c_rim, c_clear);
}

void CameraNotFlash::AfterRender()
{
    ShaderGlobals::SetColor(c_rim, m_rim);
}

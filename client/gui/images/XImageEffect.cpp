/*
 * Gives the image the GUIDistort material when its effect type is LiuGuang, and with any other
 * value sets no material. Start runs the base class first and then InitMaterial.
 */
#include "client/gui/images/XImageEffect.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER_ENUM(XImageEffect::ImageEffectType)
{
    c.Value("LiuGuang", XImageEffect::ImageEffectType::LiuGuang);
}

REGISTER(XImageEffect, XImage)
{
    c.Field<&XImageEffect::m_effectType>("m_effectType", Marks::Content);
}

void XImageEffect::Start()
{
    XImage::Start();
    InitMaterial();
}

void XImageEffect::InitMaterial()
{
    if (m_effectType != ImageEffectType::LiuGuang)
        return;
    m_EffectMaterial = XShader::GetMaterial("GUIDistort");
    setMaterial(m_EffectMaterial);
}

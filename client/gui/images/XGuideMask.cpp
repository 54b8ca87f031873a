/*
 * Keeps the settings of a mask in fields and writes them to the material of the graphic on the
 * same object. Because the fields outlast a change of material, `Start` can pass on values that
 * were set before it created its own.
 */
#include "client/gui/images/XGuideMask.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"

REGISTER(XGuideMask, Component)
{
    c.Field<&XGuideMask::maskType>("maskType", Marks::Content);
    c.Field<&XGuideMask::screenWidth>("screenWidth", Marks::Content);
    c.Field<&XGuideMask::vector4>("vector4", Marks::Content);
    c.Operation<&XGuideMask::SetMaterial>("SetMaterial");
    c.Operation<&XGuideMask::SetMat>("SetMat");
}

void XGuideMask::Start()
{
    Shader* shader = XShader::GetShader("X_Shader/G_GUI/GuideMask");
    if (!shader || !graphic)
        return;
    // `SetMat` writes to whatever material the graphic has at that moment, so the new one must be
    // in place first.
    graphic->setMaterial(New<Material>(shader));
    SetMat();
}

void XGuideMask::SetMaterial(int _maskType, float _screenWidth, Vector4 _vector4)
{
    maskType = _maskType;
    screenWidth = _screenWidth;
    vector4 = _vector4;
    SetMat();
}

void XGuideMask::SetMat()
{
    if (!graphic)
        return;
    Material& material = *graphic->material();
    material.SetFloat("_MaskType", static_cast<float>(maskType));
    material.SetFloat("_ScreenWidth", screenWidth);
    material.SetVector("_Origin", vector4);
}

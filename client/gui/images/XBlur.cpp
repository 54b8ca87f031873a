/*
 * Gives blurred images one shared material, which the first `Start` that finds the shader creates
 * with its own radius; later images take it over without changing the radius, which only
 * `setRadius` does.
 */
#include "client/gui/images/XBlur.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XBlur, Image)
{
    c.Field<&XBlur::m_Radius>("m_Radius", Marks::Content);
    c.Property<&XBlur::Radius, &XBlur::setRadius>("Radius");
}

void XBlur::Start()
{
    Shader* shader = s_BlurMaterial ? nullptr : XShader::GetShader("X_Shader/G_GUI/Blur");
    if (shader)
    {
        s_BlurMaterial = New<Material>(shader);
        s_BlurMaterial->SetFloat("_Radius", m_Radius);
    }
    if (s_BlurMaterial)
        setMaterial(s_BlurMaterial);
}

void XBlur::setRadius(float radius)
{
    m_Radius = radius;
    if (s_BlurMaterial)
        s_BlurMaterial->SetFloat("_Radius", radius);
}

/*
 * Draws an image effect with a material that is made on first use and made anew when the shader
 * field changes.
 */
#include "engine/rendering/effects/ShaderEffect.h"

#include "engine/objects/Register.h"

REGISTER(ShaderEffect, Component)
{
    c.Field<&ShaderEffect::shader>("shader");
}

void ShaderEffect::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    if (!shader || !shader->isSupported)
        return;
    if (!m_material || m_material->shader() != shader)
        m_material = New<Material>(shader);
    Draw(*m_material, source, destination);
}

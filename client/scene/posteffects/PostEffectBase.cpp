/*
 * Runs an image effect with one shader: RenderImage obtains the material and passes it to the
 * derived class's Draw, or copies the image when there is none.
 */
#include "client/scene/posteffects/PostEffectBase.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(PostEffectBase, Component)
{
    c.Property<&PostEffectBase::_Material>("_Material");
    c.Operation<[](PostEffectBase& effect, RenderTexture& source, RenderTexture* destination)
                { effect.RenderImage(source, destination); }>("RenderImage");
}

Material* PostEffectBase::_Material()
{
    // Checked on each call while there is no material, so a shader that arrives late takes effect
    // with the next image.
    if (!_material && shader && shader->isSupported)
        _material = New<Material>(shader);
    return _material;
}

void PostEffectBase::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    if (Material* material = _Material())
        Draw(*material, source, destination);
    else
        Graphics::Blit(&source, destination);
}

void PostEffectBase::TakeShader(const std::string& name)
{
    // Stored first because TakeNamedShader takes no argument and may run only later, when the
    // shaders are ready.
    m_shaderName = name;
    if (XShader::isInitSuccessful)
        TakeNamedShader();
    else
        XShader::onShaderInitFinish.Add(this, &PostEffectBase::TakeNamedShader);
}

void PostEffectBase::TakeNamedShader()
{
    shader = XShader::GetShader(m_shaderName);
}

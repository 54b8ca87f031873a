#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

/// Base of image effects with one shader. While the shader is missing, the image stays as it is.
class PostEffectBase : public Component, public ImageHook
{
    REGISTERED(PostEffectBase)

public:
    /// Returns null without a shader that the device supports.
    Material* _Material();

    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    /// Called when the shaders are loaded.
    void TakeShader(const std::string& name);
    virtual void Draw(Material& material, RenderTexture& source, RenderTexture* destination) = 0;

    Ref<Shader> shader;

private:
    void TakeNamedShader();

    std::string m_shaderName;
    Ref<Material> _material;
};

#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

/// Reworks its camera's picture with one shader. While that is missing, the picture stays as it is.
class PostEffectBase : public Component, public ImageHook
{
    REGISTERED(PostEffectBase)

public:
    /// None without a shader that works here.
    Material* _Material();

    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    /// As soon as the shaders are there.
    void TakeShader(const std::string& name);
    virtual void Draw(Material& material, RenderTexture& source, RenderTexture* destination) = 0;

    Ref<Shader> shader;

private:
    void TakeNamedShader();

    std::string m_shaderName;
    Ref<Material> _material;
};

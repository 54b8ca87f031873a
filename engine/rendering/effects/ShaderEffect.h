#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

/// Base of the older effects on a camera's picture: each draws with one shader that it is given.
class ShaderEffect : public Component, public ImageHook
{
    REGISTERED(ShaderEffect)

public:
    Ref<Shader> shader; ///< without it the picture stays as it is

    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    virtual void Draw(Material& material, RenderTexture& source, RenderTexture* destination) = 0;

private:
    Ref<Material> m_material;
};

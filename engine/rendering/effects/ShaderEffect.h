#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

/// Base of image effects that use a single shader, set in content.
class ShaderEffect : public Component, public ImageHook
{
    REGISTERED(ShaderEffect)

public:
    Ref<Shader> shader; ///< null: no effect

    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    virtual void Draw(Material& material, RenderTexture& source, RenderTexture* destination) = 0;

private:
    Ref<Material> m_material;
};

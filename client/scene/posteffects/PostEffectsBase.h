#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

namespace XImageEffects
{

/// Base of image effects whose shaders are named by the content or the creator. The component disables itself on
/// devices that don't support it.
class PostEffectsBase : public Component, public ImageHook
{
    REGISTERED(PostEffectsBase)

public:
    /// Creates missing resources. Returns false when the device doesn't support the effect.
    virtual bool CheckResources() { return isSupported; }

protected:
    bool CheckSupport(bool needDepth);
    /// Returns the given material if it has the shader, otherwise a new one; null when the device doesn't support the
    /// shader.
    static Ref<Material> CheckShaderAndCreateMaterial(Shader* shader, Ref<Material> material);
    void ReportAutoDisable();

    bool supportHDRTextures = true;
    bool supportDX11 = false;
    bool isSupported = true;
};

} // namespace XImageEffects

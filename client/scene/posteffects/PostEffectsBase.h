#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

namespace XImageEffects
{

/// Reworks its camera's picture with shaders that content or its creator names. Switches itself off where the device
/// is not up to it.
class PostEffectsBase : public Component, public ImageHook
{
    REGISTERED(PostEffectsBase)

public:
    /// Makes what is missing; false when the effect cannot be drawn here.
    virtual bool CheckResources() { return isSupported; }

protected:
    bool CheckSupport(bool needDepth);
    /// The given material when it has that shader, else a new one; none when the shader does not work here.
    static Ref<Material> CheckShaderAndCreateMaterial(Shader* shader, Ref<Material> material);
    void ReportAutoDisable();

    bool supportHDRTextures = true;
    bool supportDX11 = false;
    bool isSupported = true;
};

} // namespace XImageEffects

/*
 * Gives image effects their device check, their material and a way to switch themselves off with a
 * warning. A derived class such as CameraUnreal uses these from its CheckResources, before it
 * draws.
 */
#include "client/scene/posteffects/PostEffectsBase.h"

#include "engine/device/Device.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/RenderTexture.h"

using namespace XImageEffects;

REGISTER(PostEffectsBase, Component)
{
    c.Operation<&PostEffectsBase::CheckResources>("CheckResources");
}

bool PostEffectsBase::CheckSupport(bool /*needDepth: every device has depth textures*/)
{
    // Only recorded; a device without this format still counts as supported.
    supportHDRTextures = RenderTexture::Supports(RenderFormat::HalfFloat);
    isSupported = Device::facts.imageEffects;
    return isSupported;
}

Ref<Material> PostEffectsBase::CheckShaderAndCreateMaterial(Shader* shader, Ref<Material> material)
{
    // Callers assign the result, so null also drops a material that they had before.
    if (!shader || !shader->isSupported)
        return nullptr;
    return material && material->shader() == shader ? material : New<Material>(shader);
}

void PostEffectsBase::ReportAutoDisable()
{
    Log::Warning("The image effect " + std::string(classRecord().name()) +
                 " has been disabled as it's not supported on the current platform.");
    setEnabled(false);
}

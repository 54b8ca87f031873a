#pragma once

#include "client/scene/posteffects/PostEffectsBase.h"

namespace XImageEffects
{

/// Removes the colour from the camera's image.
class CameraUnreal : public PostEffectsBase
{
    REGISTERED(CameraUnreal)

public:
    float grayScaleAmount = 0; ///< from 0 to 1
    Ref<Shader> shader;

    bool CheckResources() override;
    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    void OnDisable() override { material = nullptr; }

private:
    Ref<Material> material;
};

} // namespace XImageEffects

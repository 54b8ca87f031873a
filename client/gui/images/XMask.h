#pragma once

#include "engine/rendering/textures/Sprite.h"
#include "engine/ui/MeshEffect.h"

/// Masks the image on its object with a second sprite, which can rotate, and sets its blend mode.
class XMask : public MeshEffect
{
    REGISTERED(XMask)

public:
    Ref<Sprite> sprite;
    float maskRotateSpeed = 0; ///< 0 for a mask that does not rotate

    /// Codes of blend factors; 5 is source alpha, 10 one minus source alpha.
    void SetBlendMode(std::int32_t src, std::int32_t dst);
    void SetBlendModeEx() {}

    void ModifyMesh(GraphicMesh& mesh) override;

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void SetBlendFactors(Material& shown) const;

    std::int32_t srcFactor = 5;
    std::int32_t dstFactor = 10;
    Ref<Material> material;
};

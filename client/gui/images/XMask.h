#pragma once

#include "engine/rendering/textures/Sprite.h"
#include "engine/ui/MeshEffect.h"

/// Cuts the image on its object out with a second sprite, which may turn, and chooses how it blends.
class XMask : public MeshEffect
{
    REGISTERED(XMask)

public:
    Ref<Sprite> sprite;
    float maskRotateSpeed = 0; ///< above 0 the mask turns

    /// Codes of blend factors; 5 is the source's alpha, 10 one minus that.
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

#pragma once

#include "engine/rendering/renderers/Renderer.h"
#include "engine/rendering/textures/Sprite.h"

/// Mask for sprites and particles, which are visible only inside or only outside of it.
class SpriteMask : public Renderer
{
    REGISTERED(SpriteMask)

public:
    Sprite* sprite() const { return m_sprite; }
    void setSprite(Ref<Sprite> sprite) { m_sprite = std::move(sprite); }
    float alphaCutoff = 0.2f;

    /// Masks only sorting orders above the back and up to the front; otherwise all.
    bool isCustomRangeActive = false;
    int frontSortingOrder = 0;
    int backSortingOrder = 0;

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    Ref<Sprite> m_sprite;
    std::array<Vertex, 4> m_corners; ///< referenced by the draws
};

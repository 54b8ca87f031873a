#pragma once

#include "engine/rendering/renderers/Renderer.h"
#include "engine/rendering/textures/Sprite.h"

/// A shape that sprites and particles show themselves inside or outside of.
class SpriteMask : public Renderer
{
    REGISTERED(SpriteMask)

public:
    Sprite* sprite() const { return m_sprite; }
    void setSprite(Ref<Sprite> sprite) { m_sprite = std::move(sprite); }
    float alphaCutoff = 0.2f;

    /// With an own range it masks what has a sorting order above the back and up to the front.
    bool isCustomRangeActive = false;
    int frontSortingOrder = 0;
    int backSortingOrder = 0;

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    Ref<Sprite> m_sprite;
    std::array<Vertex, 4> m_corners; ///< lent to the draws
};

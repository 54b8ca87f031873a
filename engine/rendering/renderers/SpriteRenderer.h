/*
 * Declares a renderer that keeps a sprite, its tint and its mirroring, and builds the quad from
 * them when draws are collected.
 */
#pragma once

#include "engine/rendering/renderers/Renderer.h"
#include "engine/rendering/textures/Sprite.h"

/// Draws a sprite at its object's position.
class SpriteRenderer : public Renderer
{
    REGISTERED(SpriteRenderer)

public:
    Sprite* sprite() const { return m_sprite; }
    void setSprite(Ref<Sprite> sprite) { m_sprite = std::move(sprite); }
    Color color = c_white;
    bool flipX = false;
    bool flipY = false;
    MaskInteraction maskInteraction = MaskInteraction::None;

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    Ref<Sprite> m_sprite;
    // Must stay in place until the draws are done; the next AddDraws writes over it.
    std::array<Vertex, 4> m_corners; ///< referenced by the draws
};

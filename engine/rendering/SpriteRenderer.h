/*
 * Declares the renderer for a single sprite and the enumeration for its mask setting. Its bounds()
 * replaces the point-sized box of the base.
 */
#pragma once

#include "engine/rendering/Renderer.h"
#include "engine/rendering/Sprite.h"

enum class MaskInteraction : std::uint8_t
{
    None,
    VisibleInside,
    VisibleOutside
};

/// Shows a sprite in the scene, around its object's position.
class SpriteRenderer : public Renderer
{
    REGISTERED(SpriteRenderer)

public:
    Sprite* sprite() const { return m_sprite; }
    // Null is allowed: bounds() then falls back to the object's position.
    void setSprite(Ref<Sprite> sprite) { m_sprite = std::move(sprite); }
    Color color = c_white;
    bool flipX = false;
    bool flipY = false;
    MaskInteraction maskInteraction = MaskInteraction::None;

    Bounds bounds() const override;

private:
    Ref<Sprite> m_sprite;
};

ENUMERATION(MaskInteraction)

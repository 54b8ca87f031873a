#pragma once

#include "engine/rendering/textures/Texture.h"
#include "engine/rendering/textures/Vertex.h"

/// Rectangle of a texture that is shown as an image of its own.
class Sprite : public Asset
{
    REGISTERED(Sprite)

public:
    Sprite() = default;
    /// Whole texture, or a rectangle in pixels. The pivot is relative to it, from 0 to 1.
    explicit Sprite(Ref<Texture> texture);
    Sprite(Ref<Texture> texture, Rect rect, Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100,
           Vector4 border = Vector4(0));

    Texture* texture() const { return m_texture; }
    Rect rect() const { return m_rect; } ///< in pixels from the texture's lower left corner
    Vector2 pivot() const { return m_pivot; }
    float pixelsPerUnit() const { return m_pixelsPerUnit; }
    Vector4 border() const { return m_border; } ///< left, bottom, right, top; in pixels

    /// Transparent pixels that were cut off around the rectangle: left, bottom, right, top.
    Vector4 padding{0};

    /// Texture coordinates of the rectangle, and of its inside without the border: two opposite corners.
    Vector4 outerUv() const;
    Vector4 innerUv() const;
    /// Around the pivot, in world units.
    Bounds bounds() const;

private:
    Vector4 UvOf(Vector4 inset) const;

    Ref<Texture> m_texture;
    Rect m_rect;
    Vector2 m_pivot{0.5f, 0.5f};
    float m_pixelsPerUnit = 100;
    Vector4 m_border{0};
};

/// Positions and texture coordinates of the corners: lower left, upper left, upper right, lower right.
void FillQuad(const Sprite& sprite, std::span<Vertex, 4> corners);

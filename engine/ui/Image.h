#pragma once

#include "engine/rendering/textures/Sprite.h"
#include "engine/ui/Graphic.h"

/// Shows a sprite: stretched, with borders of constant size, tiled, or partly filled.
class Image : public Graphic
{
    REGISTERED(Image)

public:
    enum class Type : std::uint8_t
    {
        Simple,
        Sliced,
        Tiled,
        Filled
    };
    enum class FillMethod : std::uint8_t
    {
        Horizontal,
        Vertical,
        Radial90,
        Radial180,
        Radial360
    };

    Sprite* sprite() const { return m_sprite; }
    virtual void setSprite(Ref<Sprite> sprite);
    /// Replaces the sprite while it is set.
    Sprite* overrideSprite() const { return m_overrideSprite; }
    void setOverrideSprite(Ref<Sprite> sprite);
    /// Sprite that is shown.
    Sprite* activeSprite() const { return m_overrideSprite ? m_overrideSprite : m_sprite; }

    Type type() const { return m_type; }
    void setType(Type type) { Set(m_type, type); }
    bool fillCenter() const { return m_fillCenter; }
    void setFillCenter(bool fill) { Set(m_fillCenter, fill); }
    /// Radial360 until it is set. Bars are Horizontal.
    FillMethod fillMethod() const { return m_fillMethod; }
    void setFillMethod(FillMethod method) { Set(m_fillMethod, method); }
    /// Horizontal: 0 left, 1 right. Vertical: 0 bottom, 1 top. Radial 90: the corners clockwise from the lower
    /// left. Radial 180: the edges clockwise from the bottom. Radial 360: the same counter-clockwise.
    int fillOrigin() const { return m_fillOrigin; }
    void setFillOrigin(int origin) { Set(m_fillOrigin, origin); }
    bool fillClockwise() const { return m_fillClockwise; }
    void setFillClockwise(bool clockwise) { Set(m_fillClockwise, clockwise); }
    /// Visible part, from 0 to 1, for the type `Filled`. An image without a sprite is always full.
    float fillAmount() const { return m_fillAmount; }
    void setFillAmount(float amount) { Set(m_fillAmount, Clamp01(amount)); }

    /// Pixels of the sprite per canvas unit. A sprite made for scenes has a hundred times as many.
    float pixelsPerUnit() const;
    /// Size of the sprite in canvas units; 0 without one.
    Vector2 nativeSize() const;
    virtual void SetNativeSize();
    /// Borders in canvas units, scaled down where the rectangle is too small for them.
    Vector4 AdjustedBorder(const Rect& rect) const;

    Texture* mainTexture() const override;
    LayoutSize GetLayoutSize(int axis) const override;

protected:
    void OnPopulateMesh(GraphicMesh& mesh) override;

    /// Lines that divide a sprite with borders into nine cells, on the rectangle and in the texture.
    struct Slices
    {
        Vector2 places[4];
        Vector2 uvs[4];
    };
    Slices SlicesOf(const Rect& rect) const;
    /// Adds some columns from the left and rows from below.
    void AddSlices(GraphicMesh& mesh, const Slices& slices, int columns = 3, int rows = 3) const;

    /// Whether one quad can show all tiles, because the texture repeats.
    bool TextureRepeats() const;
    /// Adds tiles between the borders, cut off at their end, and tiled borders.
    void AddTiles(GraphicMesh& mesh, const Rect& rect, Vector2 tile, Vector2 count, bool withCenter) const;

private:
    template <class T>
    void Set(T& field, T value)
    {
        if (std::exchange(field, value) != value)
            SetVerticesDirty();
    }
    void SetSprite(Ref<Sprite>& field, Ref<Sprite> sprite);

    // Defined in ImageMesh.cpp.
    struct Shape;
    void AddTiled(GraphicMesh& mesh, const Shape& shape) const;
    void AddFilled(GraphicMesh& mesh, const Shape& shape) const;

    Ref<Sprite> m_sprite;
    Ref<Sprite> m_overrideSprite;
    Type m_type = Type::Simple;
    bool m_fillCenter = true;
    FillMethod m_fillMethod = FillMethod::Radial360;
    int m_fillOrigin = 0;
    bool m_fillClockwise = true;
    float m_fillAmount = 1;
};

ENUMERATION(Image::Type)
ENUMERATION(Image::FillMethod)

#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

/// An image that repeats its sprite, such as a row of stars. Its size follows from the number of tiles, which may
/// overlap.
class XTiledImage : public XImage
{
    REGISTERED(XTiledImage)

public:
    /// From where the tiles are laid out.
    enum class AlignMode : std::int32_t
    {
        Left = 0,
        LeftTop = 1,
        LeftBottom = 2,
        Top = 3,
        Center = 4,
        Bottom = 5,
        RightBottom = 6,
        RightTop = 7,
        Right = 8
    };

    /// How far each tile moves over its neighbour, towards the aligned side.
    Vector2 AdjustOffset() const { return m_adjustOffset; }
    void setAdjustOffset(Vector2 offset) { Set(m_adjustOffset, offset); }
    AlignMode TiledAlignMode() const { return m_tiledAlignMode; }
    void setTiledAlignMode(AlignMode mode) { Set(m_tiledAlignMode, mode); }
    /// Of a tile, in pixels. Asked while it is zero, it becomes that of the sprite, and stays so with other
    /// sprites until it is set again.
    Vector2 OverrideSpriteSize();
    void setOverrideSpriteSize(Vector2 size) { Set(m_overrideSpriteSize, size); }
    /// Tiles down, and across. Parts of a tile are allowed.
    float Column() const { return m_column; }
    void setColumn(float count) { Set(m_column, count); }
    float Row() const { return m_row; }
    void setRow(float count) { Set(m_row, count); }

    /// Gives a visible image the size of all its tiles.
    void CalculateRect();
    /// The same whether it is visible or not, as for a new sprite.
    void SetNativeSize() override;

protected:
    void OnCreate() override;
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    template <class T>
    void Set(T& field, T value)
    {
        field = value;
        CalculateRect();
    }
    Vector2 tileSize() const;
    /// Larger tiles where the mesh would become too large.
    Vector2 LimitCount(Vector2 count, bool hasBorder) const;
    void AddCenter(GraphicMesh& mesh, const Slices& slices, Vector2 tile, Vector2 count) const;

    Vector2 m_adjustOffset{0};
    AlignMode m_tiledAlignMode = AlignMode::LeftTop;
    Vector2 m_overrideSpriteSize{0};
    float m_column = 1;
    float m_row = 1;
};

} // namespace XGUI

ENUMERATION(XGUI::XTiledImage::AlignMode)

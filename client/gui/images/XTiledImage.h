#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

/// Image that repeats its sprite, such as a row of stars. The number of tiles, which may overlap, sets its size.
class XTiledImage : public XImage
{
    REGISTERED(XTiledImage)

public:
    /// Corner or edge where the tiles start.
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

    /// Overlap of neighbouring tiles, towards the aligned side.
    Vector2 AdjustOffset() const { return m_adjustOffset; }
    void setAdjustOffset(Vector2 offset) { Set(m_adjustOffset, offset); }
    AlignMode TiledAlignMode() const { return m_tiledAlignMode; }
    void setTiledAlignMode(AlignMode mode) { Set(m_tiledAlignMode, mode); }
    /// Size of a tile, in pixels. When it is read while zero, it becomes the size of the sprite, and keeps that for
    /// other sprites until it is set again.
    Vector2 OverrideSpriteSize();
    void setOverrideSpriteSize(Vector2 size) { Set(m_overrideSpriteSize, size); }
    /// Number of rows and columns. Fractions show a part of a tile.
    float Column() const { return m_column; }
    void setColumn(float count) { Set(m_column, count); }
    float Row() const { return m_row; }
    void setRow(float count) { Set(m_row, count); }

    /// Sets the size of a visible image to that of all its tiles.
    void CalculateRect();
    /// Like `CalculateRect`, but also while invisible.
    void SetNativeSize() override;
    void setVisible(bool visible) override;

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
    /// Limits the tiles to what a mesh can hold.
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

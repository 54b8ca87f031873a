/*
 * Colours each vertex of a graphic by its place between the lowest and highest position along one
 * axis. Two pairs of colours exist: the shown pair, which `ModifyMesh` reads, and an optional
 * remembered pair, which lets the grey style replace the shown one and later give it back. The
 * setters and `SetGray` update the remembered colours first and then pass through `Show`, which
 * stores the shown pair and calls `Refresh`.
 */
#include "client/gui/images/GradientEffect.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(GradientEffect::Direction)
{
    c.Value("Horizontal", GradientEffect::Direction::Horizontal);
    c.Value("Vertical", GradientEffect::Direction::Vertical);
}

REGISTER(GradientEffect, MeshEffect)
{
    c.Field<&GradientEffect::m_Direction>("m_Direction", Marks::Content);
    c.Field<&GradientEffect::_topColor>("_topColor", Marks::Content);
    c.Field<&GradientEffect::_bottomColor>("_bottomColor", Marks::Content);
    // The original may be grey at the moment.
    using Effect = GradientEffect;
    c.Property<[](const Effect& self) { return self._topCacheColor.value_or(self._topColor); },
               [](Effect& self, Color color) { self._topCacheColor = color; }>("ownTopColor", Marks::Content);
    c.Property<[](const Effect& self) { return self._bottomCacheColor.value_or(self._bottomColor); },
               [](Effect& self, Color color) { self._bottomCacheColor = color; }>("ownBottomColor",
                                                                                  Marks::Content);
    c.Property<&GradientEffect::topColor, &GradientEffect::setTopColor>("topColor");
    c.Property<&GradientEffect::bottomColor, &GradientEffect::setBottomColor>("bottomColor");
    c.Operation<&GradientEffect::SetGray>("SetGray");
}

void GradientEffect::setTopColor(Color color)
{
    _topCacheColor = color;
    Show(color, _bottomColor);
}

void GradientEffect::setBottomColor(Color color)
{
    _bottomCacheColor = color;
    Show(_topColor, color);
}

void GradientEffect::SetGray(bool gray)
{
    // `value_or` keeps a colour that is already remembered, so a second call with true does not
    // store the grey as the graphic's own colour.
    _topCacheColor = _topCacheColor.value_or(_topColor);
    _bottomCacheColor = _bottomCacheColor.value_or(_bottomColor);
    Show(gray ? _garyTopColor : *_topCacheColor, gray ? _garyBottomColor : *_bottomCacheColor);
}

void GradientEffect::Show(Color top, Color bottom)
{
    _topColor = top;
    _bottomColor = bottom;
    Refresh();
}

void GradientEffect::ModifyMesh(GraphicMesh& mesh)
{
    int axis = m_Direction == Direction::Vertical;
    Color from = topColor(), to = bottomColor();
    if (axis)
        std::swap(from, to);
    // Without vertices both stay infinite, but then the loop that uses them does not run either.
    float low = INFINITY, high = -INFINITY;
    for (const Vertex& vertex : mesh.vertices)
    {
        low = std::min(low, vertex.position[axis]);
        high = std::max(high, vertex.position[axis]);
    }
    // With positions from -50 to 50, a vertex at 0 gets an even mixture. When all positions are
    // equal, the check avoids a division by zero and all get `from`.
    for (Vertex& vertex : mesh.vertices)
        vertex.color =
            ToColor32(Lerp(from, to, high > low ? (vertex.position[axis] - low) / (high - low) : 0));
}

/*
 * Shows an image together with its mirror image. ModifyMesh lets Squeeze move the vertices first,
 * because the copy is made from their new positions, and then appends the reflected vertices and
 * their triangles. The vertices are taken to come in fours, one group for each quad.
 */
#include "client/gui/images/XMirrorImage.h"

#include "engine/objects/LiveField.h"
#include "engine/ui/Image.h"

REGISTER_ENUM(XMirrorImage::MirrorDirection)
{
    c.Alias("MirrorDirection");
    c.Value("Right", XMirrorImage::MirrorDirection::Right);
    c.Value("Left", XMirrorImage::MirrorDirection::Left);
    c.Value("Down", XMirrorImage::MirrorDirection::Down);
}

REGISTER(XMirrorImage, MeshEffect)
{
    LiveField<&XMirrorImage::m_MirrorDirection, &MeshEffect::Refresh>(c, "m_MirrorDirection");
    LiveField<&XMirrorImage::m_Offset, &MeshEffect::Refresh>(c, "m_Offset");
}

namespace
{
/// Squeezes a sprite with borders: its right column keeps its width and starts at `middle`.
void SqueezeCells(std::vector<Vertex>& corners, float middle)
{
    // The 36 vertices are nine quads, column by column, so the right column begins at 24. Its
    // width has to be read before the loops move these vertices.
    const float border = corners[27].position.x - corners[24].position.x;
    // The right edge of the middle column and the left edge of the right column move together, so
    // no gap opens between them.
    for (int i : {14, 15, 18, 19, 22, 23, 24, 25, 28, 29, 32, 33})
        corners[static_cast<std::size_t>(i)].position.x = middle;
    for (int i : {26, 27, 30, 31, 34, 35})
        corners[static_cast<std::size_t>(i)].position.x = middle + border;
}
} // namespace

void XMirrorImage::Squeeze(GraphicMesh& mesh, const Image& image, const Rect& rect) const
{
    const bool toRight = m_MirrorDirection == MirrorDirection::Right;
    const float low = rect.min()[axis()], half = rect.size()[axis()] / 2;
    if (image.type() == Image::Type::Sliced && mesh.vertices.size() >= 36)
    {
        if (toRight)
            SqueezeCells(mesh.vertices, low + half);
        return;
    }
    // With an offset of 0 and a rectangle from -50 to 50, Right maps -50 to -50 and 50 to 0.
    // Otherwise half is added, and the result runs from 0 to 50.
    const float shift = toRight ? -m_Offset / 2 : m_Offset + half;
    for (Vertex& vertex : mesh.vertices)
        vertex.position[axis()] = (vertex.position[axis()] + low) / 2 + shift;
}

void XMirrorImage::ModifyMesh(GraphicMesh& mesh)
{
    auto* image = dynamic_cast<Image*>(graphic());
    if (!image || mesh.vertices.empty())
        return;
    const Rect rect = image->pixelAdjustedRect();
    Squeeze(mesh, *image, rect);

    // Taken before the vector grows: it is also the index at which the copy begins.
    const std::size_t count = mesh.vertices.size();
    mesh.vertices.reserve(2 * count);
    // In reverse order, so that the faces of the copy are still front faces.
    for (std::size_t i = count; i-- > 0;)
    {
        Vertex copy = mesh.vertices[i];
        // Reflects around the centre: with a centre of 10, a vertex at 4 lands at 16.
        copy.position[axis()] = 2 * rect.center()[axis()] - copy.position[axis()];
        mesh.vertices.push_back(copy);
    }
    // Four vertices give a copy at 4 to 7, with the triangles 4, 5, 6 and 4, 6, 7. The condition
    // leaves out an incomplete last group.
    for (std::size_t i = count; i + 3 < 2 * count; i += 4)
    {
        mesh.AddTriangle(i, i + 1, i + 2);
        mesh.AddTriangle(i, i + 2, i + 3);
    }
}

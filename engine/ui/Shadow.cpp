/*
 * Draws tinted, shifted copies of a graphic's mesh behind it, one for a shadow and four for an
 * outline. Both ModifyMesh overrides only choose the offsets and hand them to AddBehind, which
 * appends the copied corners and reorders the triangles.
 */
#include "engine/ui/Shadow.h"

#include "engine/objects/Register.h"

REGISTER(Shadow, MeshEffect)
{
    c.Property<&Shadow::effectColor, &Shadow::setEffectColor>("effectColor", Marks::All);
    c.Property<&Shadow::effectDistance, &Shadow::setEffectDistance>("effectDistance", Marks::All);
    c.Property<&Shadow::useGraphicAlpha, &Shadow::setUseGraphicAlpha>("useGraphicAlpha", Marks::All);
}

REGISTER(Outline, Shadow) {}

void Shadow::AddBehind(GraphicMesh& mesh, std::span<const Vector2> offsets) const
{
    const std::size_t corners = mesh.vertices.size(), triangles = mesh.triangles.size();
    // The copies come after the shape's own corners, which keep their numbers, but are drawn before it.
    std::vector<std::uint16_t> shape = std::exchange(mesh.triangles, {});
    mesh.vertices.reserve(corners * (offsets.size() + 1));
    Color32 color = ToColor32(m_effectColor);
    for (Vector2 offset : offsets)
    {
        std::size_t first = mesh.vertices.size();
        // Runs to the corner count taken at the start, so a later offset copies the shape and not
        // the copies made before.
        for (std::size_t i = 0; i < corners; ++i)
        {
            Vertex copy = mesh.vertices[i];
            copy.position += Vector3(offset, 0);
            // Two half transparent alphas multiply: 128 * 128 / 255 gives 64.
            std::uint8_t alpha =
                m_useGraphicAlpha ? static_cast<std::uint8_t>(color.a * copy.color.a / 255) : color.a;
            copy.color = {color.r, color.g, color.b, alpha};
            mesh.vertices.push_back(copy);
        }
        for (std::size_t i = 0; i + 2 < triangles; i += 3)
            mesh.AddTriangle(first + shape[i], first + shape[i + 1], first + shape[i + 2]);
    }
    // Triangles are drawn in order, so the shape's own must come last to cover the copies.
    mesh.triangles.insert(mesh.triangles.end(), shape.begin(), shape.end());
}

void Shadow::ModifyMesh(GraphicMesh& mesh)
{
    AddBehind(mesh, std::array{m_effectDistance});
}

void Outline::ModifyMesh(GraphicMesh& mesh)
{
    // The offset and its mirror images reach all four diagonals: (1, -1) gives (1, 1), (-1, -1)
    // and (-1, 1) as well.
    Vector2 far = effectDistance(), other(far.x, -far.y);
    AddBehind(mesh, std::array{far, other, -other, -far});
}

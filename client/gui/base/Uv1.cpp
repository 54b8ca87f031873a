/*
 * Gives mesh effects a second set of texture coordinates, and has the canvas pass them on.
 */
#include "client/gui/base/Uv1.h"

#include "engine/ui/Canvas.h"

void UseUv1(const MeshEffect& effect)
{
    if (Canvas* canvas = effect.canvas())
        canvas->AddShaderChannels(ShaderChannels::Uv1);
}

void SetQuadUv1(GraphicMesh& mesh, Vector4 rect)
{
    // From the left bottom corner by left top and right top to right bottom; the quad's vertices
    // must have the same order.
    const Vector4 corners[]{
        {rect.x, rect.y, 0, 0}, {rect.x, rect.w, 0, 0}, {rect.z, rect.w, 0, 0}, {rect.z, rect.y, 0, 0}};
    // A mesh with fewer than four vertices gets only the first corners.
    for (std::size_t i = 0; i < std::min(std::size(corners), mesh.vertices.size()); ++i)
        mesh.vertices[i].uv1 = corners[i];
}

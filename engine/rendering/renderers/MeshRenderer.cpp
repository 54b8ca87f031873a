/*
 * Draws the mesh that the filter on the same object holds at that moment; without a mesh it adds
 * no draws.
 */
#include "engine/rendering/renderers/MeshRenderer.h"

#include "engine/objects/Register.h"

REGISTER(MeshRenderer, Renderer) {}

void Renderer::CombineStatic(SceneObject& root)
{
    // Merges no geometry: it only marks the renderers below with their common root.
    root.ForEachInChildren<MeshRenderer>(true, [&](MeshRenderer& renderer) { renderer.staticBatch = &root; });
}

Mesh* MeshRenderer::mesh() const
{
    // The filter is looked up at first use and remembered; while none is found, each call tries
    // again.
    if (!m_filter && sceneObject())
        m_filter = sceneObject()->GetComponent<MeshFilter>();
    return m_filter ? m_filter->sharedMesh() : nullptr;
}

void MeshRenderer::AddDraws(const View& view, DrawList& list)
{
    const Mesh* shape = mesh();
    if (!shape)
        return;
    Draw draw = Prepare(view);
    AddMesh(draw, *shape, list);
}

Bounds MeshRenderer::bounds() const
{
    Mesh* shape = mesh();
    return shape ? Transformed(shape->bounds(), transform()->localToWorld()) : Renderer::bounds();
}

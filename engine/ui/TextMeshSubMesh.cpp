/*
 * Draws a mesh that its owner has built instead of generating one.
 */
#include "engine/ui/TextMeshSubMesh.h"

#include "engine/objects/Register.h"

REGISTER(TextMeshSubMesh, Graphic) {}

void TextMeshSubMesh::Show(const GraphicMesh& mesh, Ref<Texture> texture, Ref<Material> material)
{
    // Stored before the rebuild, because OnPopulateMesh copies from it.
    m_shown = mesh;
    m_texture = std::move(texture);
    setMaterial(std::move(material));
    SetVerticesDirty();
    Rebuild();
}

void TextMeshSubMesh::OnPopulateMesh(GraphicMesh& mesh)
{
    mesh = m_shown;
}

/*
 * Holds an object's mesh and replaces it with a private copy on request.
 */
#include "engine/rendering/renderers/MeshFilter.h"

#include "engine/objects/Register.h"

REGISTER(MeshFilter, Component)
{
    c.Field<&MeshFilter::m_mesh>("mesh", Marks::Content);
    c.Property<&MeshFilter::sharedMesh, &MeshFilter::setSharedMesh>("sharedMesh");
    c.Property<&MeshFilter::mesh, &MeshFilter::setSharedMesh>("mesh");
}

void MeshFilter::setSharedMesh(Ref<Mesh> mesh)
{
    m_mesh = std::move(mesh);
}

Mesh* MeshFilter::mesh()
{
    // Once the copy is in use, further calls return it; a different mesh set later is copied at
    // the next call.
    if (m_mesh && m_mesh != m_own)
        m_mesh = m_own = m_mesh->Copy();
    return m_mesh;
}

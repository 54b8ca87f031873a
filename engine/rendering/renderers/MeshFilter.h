#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/materials/Mesh.h"

/// Mesh of its object, drawn by a `MeshRenderer` on the same object.
class MeshFilter : public Component
{
    REGISTERED(MeshFilter)

public:
    Mesh* sharedMesh() const { return m_mesh; }
    void setSharedMesh(Ref<Mesh> mesh);
    /// Copy of the mesh that belongs to this filter, made at the first call.
    Mesh* mesh();

private:
    Ref<Mesh> m_mesh;
    Ref<Mesh> m_own; ///< copy that `mesh` made
};

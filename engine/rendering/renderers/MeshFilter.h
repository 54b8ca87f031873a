#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/materials/Mesh.h"

/// Gives its object a shape, which a `MeshRenderer` beside it draws.
class MeshFilter : public Component
{
    REGISTERED(MeshFilter)

public:
    Mesh* sharedMesh() const { return m_mesh; }
    void setSharedMesh(Ref<Mesh> mesh);
    /// The mesh as this filter's own copy, made at the first call.
    Mesh* mesh();

private:
    Ref<Mesh> m_mesh;
    Ref<Mesh> m_own; ///< the copy that `mesh` made
};

#pragma once

#include "engine/rendering/materials/Mesh.h"
#include "engine/rendering/renderers/Renderer.h"

/// Skinning: draws a mesh that its bones deform.
class SkinnedMeshRenderer : public Renderer
{
    REGISTERED(SkinnedMeshRenderer)

public:
    Mesh* sharedMesh() const { return m_mesh; }
    void setSharedMesh(Ref<Mesh> mesh) { m_mesh = std::move(mesh); }

    /// In the order of the mesh's bone indices. Missing bones follow the root bone.
    std::vector<Ref<Transform>> bones;
    Ref<Transform> rootBone;
    /// In the space of the root bone, or of the object without one. By default those of the mesh.
    Bounds localBounds;
    bool updateWhenOffscreen = false; ///< stored, but not used

    /// Writes the current shape into a mesh. Drawn at the object's position and rotation with scale 1, it
    /// covers the original.
    void BakeMesh(Mesh& into) const;
    /// Matrices from mesh space to the world, one for each bone of the mesh.
    void FillBoneMatrices(std::vector<Matrix4>& matrices) const;

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    Ref<Mesh> m_mesh;
};

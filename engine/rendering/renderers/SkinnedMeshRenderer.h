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

    /// In the order in which the mesh numbers them. May be shorter: what is missing follows the root bone.
    std::vector<Ref<Transform>> bones;
    Ref<Transform> rootBone;
    /// Around the root bone, or around the object without one. The mesh's own unless set.
    Bounds localBounds;
    bool updateWhenOffscreen = false; ///< stored only

    /// Gives the shape of this moment. Drawn at the object's position and rotation with scale 1, it covers the
    /// original.
    void BakeMesh(Mesh& into) const;
    /// From the mesh's space into the world, one for each bone of the mesh.
    void FillBoneMatrices(std::vector<Matrix4>& matrices) const;

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    Ref<Mesh> m_mesh;
};

/*
 * Registers the skinned mesh's settings and derives its bounds from the stored local box, not from
 * the mesh or the bones' poses.
 */
#include "engine/rendering/SkinnedMeshRenderer.h"

#include "engine/objects/Register.h"

REGISTER(SkinnedMeshRenderer, Renderer)
{
    c.Field<&SkinnedMeshRenderer::m_mesh>("mesh", Marks::Content);
    c.Field<&SkinnedMeshRenderer::bones>("bones");
    c.Field<&SkinnedMeshRenderer::rootBone>("rootBone");
    c.Field<&SkinnedMeshRenderer::localBounds>("localBounds");
    c.Field<&SkinnedMeshRenderer::updateWhenOffscreen>("updateWhenOffscreen");
    c.Property<&SkinnedMeshRenderer::sharedMesh, &SkinnedMeshRenderer::setSharedMesh>("sharedMesh");
}

Bounds SkinnedMeshRenderer::bounds() const
{
    if (!m_mesh)
        return Renderer::bounds();
    // The box is relative to the root bone if there is one, so it follows that bone.
    const Transform* around = rootBone ? rootBone.get() : transform();
    return Transformed(localBounds, around->localToWorld());
}

/*
 * Writes a stencil value, a comparison and a render queue into materials. The version for a
 * renderer passes each of its materials to the version for one material, and removal takes the
 * same path with value 0 and the comparison Disabled.
 */
#include "client/scene/loaders/ModelStencilUtility.h"

#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(ModelStencilUtility)
{
    c.Operation<&ModelStencilUtility::RemoveRendererFromStencil>("RemoveRendererFromStencil");
    c.Operation<&ModelStencilUtility::TryRemoveRendererFromStencil>("TryRemoveRendererFromStencil");
}

void ModelStencilUtility::Set(Material& material, int stencilRef, CompareFunction comparison, int queue)
{
    static const PropertyId c_reference("_Stencil"), c_comparison("_StencilComp");
    material.SetFloat(c_reference, static_cast<float>(stencilRef));
    material.SetFloat(c_comparison, static_cast<float>(comparison));
    material.setRenderQueue(queue);
}

void ModelStencilUtility::Set(Renderer& renderer, int stencilRef, CompareFunction comparison)
{
    // Removal comes through here as well, so the materials have this queue afterwards too.
    constexpr int c_afterMask = 2501;
    // A renderer may have empty material slots, which are skipped.
    for (const Ref<Material>& material : renderer.materials())
        if (material)
            Set(*material, stencilRef, comparison, c_afterMask);
}

void ModelStencilUtility::RemoveRendererFromStencil(Renderer& renderer)
{
    Set(renderer, 0, CompareFunction::Disabled);
}

void ModelStencilUtility::TryRemoveRendererFromStencil(SceneObject* gobj)
{
    if (gobj)
        gobj->ForEachInChildren<Renderer>(false, &RemoveRendererFromStencil);
}

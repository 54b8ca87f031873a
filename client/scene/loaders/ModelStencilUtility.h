#pragma once

#include "engine/rendering/materials/CompareFunction.h"
#include "engine/rendering/materials/Material.h"

class Renderer;
class SceneObject;

/// Applies the stencil mask of the interface to models, and removes it again.
class ModelStencilUtility
{
public:
    REGISTERED_VALUE(ModelStencilUtility)

    static void RemoveRendererFromStencil(Renderer& renderer);
    static void TryRemoveRendererFromStencil(SceneObject* gobj);

    /// Sets the stencil comparison and the render queue.
    static void Set(Material& material, int stencilRef, CompareFunction comparison, int queue);
    /// Does the same for the renderer's own material copies.
    static void Set(Renderer& renderer, int stencilRef, CompareFunction comparison);
};

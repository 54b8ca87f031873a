#pragma once

#include "engine/rendering/materials/CompareFunction.h"
#include "engine/rendering/materials/Material.h"

class Renderer;
class SceneObject;

/// Puts what is drawn under a mask of the interface, and takes it out again.
class ModelStencilUtility
{
public:
    REGISTERED_VALUE(ModelStencilUtility)

    static void RemoveRendererFromStencil(Renderer& renderer);
    static void TryRemoveRendererFromStencil(SceneObject* gobj);

    /// Where its pixels show, and when it is drawn.
    static void Set(Material& material, int stencilRef, CompareFunction comparison, int queue);
    /// The same for the renderer's own copies of its materials.
    static void Set(Renderer& renderer, int stencilRef, CompareFunction comparison);
};

#pragma once

#include "engine/objects/Type.h"

class SceneObject;

/// Part of the interface that masks the models below it with its own shape.
class IModelStencil
{
public:
    REGISTERED_VALUE(IModelStencil)

    virtual ~IModelStencil() = default;

    /// Stencil value that is written where models may be visible.
    virtual int StencilRef() const = 0;
    /// Draws everything below the object only where the comparison with the stencil value succeeds.
    virtual void TryGetRendererNdoProcess(SceneObject* gobj, int stencilComp) = 0;
};

/// Marks objects that can be masked in this way.
class IModelStencilable
{
public:
    REGISTERED_VALUE(IModelStencilable)

    virtual ~IModelStencilable() = default;
};

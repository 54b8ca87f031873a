#pragma once

#include "engine/objects/Type.h"

class SceneObject;

/// Part of the interface that cuts the models below it to its own shape.
class IModelStencil
{
public:
    REGISTERED_VALUE(IModelStencil)

    virtual ~IModelStencil() = default;

    /// The number that it writes where the models may show.
    virtual int StencilRef() const = 0;
    /// Everything drawn below the object shows where that number compares so.
    virtual void TryGetRendererNdoProcess(SceneObject* gobj, int stencilComp) = 0;
};

/// Marks what can be cut that way.
class IModelStencilable
{
public:
    REGISTERED_VALUE(IModelStencilable)

    virtual ~IModelStencilable() = default;
};

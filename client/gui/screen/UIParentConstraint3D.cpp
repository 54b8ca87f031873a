/*
 * Puts the element under a canvas in the scene and lets a ParentConstraint tie it to a target.
 * TryConstraint does all of this in one call and can be repeated with another canvas or target.
 */
#include "client/gui/screen/UIParentConstraint3D.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER(UIParentConstraint3D, Component)
{
    using T = UIParentConstraint3D;
    c.Field<&T::worldSpaceCanvasTrans>("worldSpaceCanvasTrans");
    c.Field<&T::target>("target");
    c.Field<&T::parentConstraint>("parentConstraint");
    c.Operation<&T::TryConstraint>("TryConstraint");
}

ParentConstraint* UIParentConstraint3D::TryConstraint(Ref<Transform> _worldSpaceCanvasTrans,
                                                      Ref<Transform> _target)
{
    worldSpaceCanvasTrans = _worldSpaceCanvasTrans;
    target = _target;
    // The fields have already been replaced at this point, but an existing constraint keeps its
    // sources and state.
    if (!worldSpaceCanvasTrans || !target)
        return nullptr;
    parentConstraint = EngineExtension::TryAddComponent<ParentConstraint>(*sceneObject());
    transform()->SetParent(worldSpaceCanvasTrans);
    // Sources left from an earlier call would share the influence with the new target, so they are
    // removed first.
    while (parentConstraint->sourceCount() > 0)
        parentConstraint->RemoveSource(0);
    parentConstraint->AddSource({target, 1});
    parentConstraint->active = true;
    return parentConstraint;
}

#pragma once

#include "engine/animation/Constraint.h"

/// Attaches an element of a canvas in the scene to an object there.
class UIParentConstraint3D : public Component
{
    REGISTERED(UIParentConstraint3D)

public:
    Ref<Transform> worldSpaceCanvasTrans;
    Ref<Transform> target;
    Ref<ParentConstraint> parentConstraint;

    /// Sets the only source of the constraint. Returns the constraint; null when one of the two objects is missing.
    ParentConstraint* TryConstraint(Ref<Transform> _worldSpaceCanvasTrans, Ref<Transform> _target);
};

#pragma once

#include "engine/animation/Constraint.h"

/// Ties an element of a canvas that stands in the world to an object there.
class UIParentConstraint3D : public Component
{
    REGISTERED(UIParentConstraint3D)

public:
    Ref<Transform> worldSpaceCanvasTrans;
    Ref<Transform> target;
    Ref<ParentConstraint> parentConstraint;

    /// To this one alone; gives the constraint, or none when one of the two is missing.
    ParentConstraint* TryConstraint(Ref<Transform> _worldSpaceCanvasTrans, Ref<Transform> _target);
};

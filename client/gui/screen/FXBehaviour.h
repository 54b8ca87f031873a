#pragma once

#include "engine/objects/SceneObject.h"

class Canvas;

/// Base of components that sort effects between elements of the user interface. Gives scripts access to the common
/// components of its object.
class FXBehaviour : public Component
{
    REGISTERED(FXBehaviour)

public:
    /// Nearest canvas above the object, not counting one on the object itself. Null without one.
    Canvas* GetRootCanvas() const;

protected:
    /// Sorting order to which the object's own is added.
    int baseOrder() const;
};

#pragma once

#include "engine/objects/SceneObject.h"

class Canvas;

/// Base of what sorts effects among the interface. Gives scripts the usual components of its object.
class FXBehaviour : public Component
{
    REGISTERED(FXBehaviour)

public:
    /// The nearest one above the object; one on the object itself does not count. None without any.
    Canvas* GetRootCanvas() const;

protected:
    /// The order that the object's own counts from.
    int baseOrder() const;
};

#pragma once

#include "client/scene/world/WorldEntity.h"
#include "engine/objects/State.h"
#include "engine/objects/Transform.h"

/// The player's character, as the camera sees it. Set by the world's code.
class LocalPlayer : public WorldEntity
{
public:
    static inline State<Weak<LocalPlayer>> current; ///< null before it exists
    /// Character from which the scene measures distances. Set by the scripts.
    static inline State<Ref<Transform>> focusTarget;

    virtual Vector3 position() const = 0;
    /// Returns whether the body is loaded, so that it can be hidden.
    virtual bool skinInitialized() const = 0;
    virtual void ShowAvatar(bool visible) = 0;
};

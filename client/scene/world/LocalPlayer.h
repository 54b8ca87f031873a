#pragma once

#include "client/scene/world/WorldEntity.h"
#include "engine/objects/State.h"
#include "engine/objects/Transform.h"

/// The player's own figure in the world, as its camera needs it. The world names the one there is.
class LocalPlayer : public WorldEntity
{
public:
    static inline State<Weak<LocalPlayer>> current; ///< none before it exists
    /// The character that the scene measures its distances from. The scripts name it.
    static inline State<Ref<Transform>> focusTarget;

    virtual Vector3 position() const = 0;
    /// Its looks have been built, so that they can be hidden.
    virtual bool skinInitialized() const = 0;
    virtual void ShowAvatar(bool visible) = 0;
};

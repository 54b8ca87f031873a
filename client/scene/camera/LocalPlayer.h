#pragma once

#include "engine/objects/Math.h"

class Transform;

/// The player's own figure in the world, as its camera needs it. The world names the one there is.
class LocalPlayer
{
public:
    virtual ~LocalPlayer() = default;

    static inline Weak<LocalPlayer> current; ///< none before it exists

    virtual Transform* transform() const = 0;
    virtual Vector3 position() const = 0;
    /// Its looks have been built, so that they can be hidden.
    virtual bool skinInitialized() const = 0;
    virtual void ShowAvatar(bool visible) = 0;
    /// Whether there is ground under the point, looked for with a box of so many units to each side.
    virtual bool FindsFloor(Vector3 point, float size, float depth) const = 0;
};

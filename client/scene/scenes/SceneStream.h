#pragma once

#include "engine/objects/Type.h"

/// What a world scene's root may carry to bring in the scene's objects bit by bit.
class SceneStream
{
public:
    REGISTERED_VALUE(SceneStream)

    virtual ~SceneStream() = default;

    /// A low level leaves out what only fast devices with enough memory show.
    virtual void SetLevel(bool isHigh) = 0;
    /// Lets go of all that it has brought in. Once the scene closes, and again when the component ends.
    virtual void Release() = 0;
};

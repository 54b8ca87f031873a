#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// Rotates the object endlessly.
class GameObjRotate : public Component
{
    REGISTERED(GameObjRotate)

public:
    Vector3 axis{0}; ///< degrees about the object's own axes
    float rate = 0;  ///< rotations per second

protected:
    void Update() override;
};

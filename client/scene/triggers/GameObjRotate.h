#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// Turns for ever.
class GameObjRotate : public Component
{
    REGISTERED(GameObjRotate)

public:
    Vector3 axis{0}; ///< degrees about its own axes
    float rate = 0;  ///< how often a second

protected:
    void Update() override;
};

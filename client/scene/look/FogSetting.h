#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// Gives its scene this fog when it is enabled.
class FogSetting : public Component
{
    REGISTERED(FogSetting)

public:
    Color fogColor = c_white;
    float fogStartDistance = 0, fogEndDistance = 300;

protected:
    void OnEnable() override;
};

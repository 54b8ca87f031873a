#pragma once

#include "engine/objects/Component.h"

/// Sets the target frame rate to its value whenever it differs.
class FDeltaFPS2 : public Component
{
    REGISTERED(FDeltaFPS2)

public:
    std::int32_t Fps = 30;
    bool Switch = true;

protected:
    void Update() override;
};

#pragma once

#include "engine/objects/Component.h"

/// Keeps the target frame rate at its value.
class FDeltaFPS2 : public Component
{
    REGISTERED(FDeltaFPS2)

public:
    std::int32_t Fps = 30;
    bool Switch = true;

protected:
    void Update() override;
};

#pragma once

#include "engine/objects/Component.h"

/// Turns each camera below it once around, one after the other, so that a scene can be measured from every side.
class SceneCameraProfiler : public Component
{
    REGISTERED(SceneCameraProfiler)

public:
    float rotationSpeed = 20; ///< degrees a second

protected:
    void OnCreate() override;

private:
    Ref<Routine> Sweep();
};

#pragma once

#include "engine/device/Touch.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

/// Tells of zooming by mouse wheel, -1 or 1, and by two fingers.
class MultipleFingerScaleTouch : public Component
{
    REGISTERED(MultipleFingerScaleTouch)

public:
    float factor = 0.01f; ///< for each pixel that the fingers spread
    Action<float> onPinch;

protected:
    void Update() override;
    void OnDestroy() override { onPinch = nullptr; }

private:
    Touch oldTouch1, oldTouch2; ///< that the next spread is measured against
};

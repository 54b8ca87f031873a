#pragma once

#include "engine/device/Touch.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

/// Tells of zooming by mouse wheel, -1 or 1, and by two fingers beside the interface. Fingers that went down on the
/// interface, such as a thumb on the stick, are none of its business.
class MultipleFingerScaleTouch : public Component
{
    REGISTERED(MultipleFingerScaleTouch)

public:
    float factor = 0.01f; ///< for each pixel that the fingers spread
    Action<float /*distance*/> onPinch;

protected:
    void Update() override;
    void OnDestroy() override { onPinch = nullptr; }

private:
    Touch oldTouch1, oldTouch2; ///< that the next spread is measured against
    bool m_isPinching = false;  ///< those two are still the ones
};

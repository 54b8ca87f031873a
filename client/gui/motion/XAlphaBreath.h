#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

class CanvasGroup;

/// Lets its object fade down and up again without end.
class XAlphaBreath : public Component
{
    REGISTERED(XAlphaBreath)

public:
    Vector2 alphaTween{1}; ///< low, high
    float speed = 1;       ///< seconds of one way
    float delay = 0;       ///< seconds before each way

protected:
    void OnCreate() override;
    void Update() override;

private:
    Ref<CanvasGroup> m_canvasgroup;
    // For the group.
    bool interactable = false;
    bool blocksRaycasts = false;
    bool ignoreParentGroups = true;

    float coutAlpha = 1;
    bool isforward = false; ///< getting more opaque
    float timeintal = 0;    ///< seconds since the last way ended
};

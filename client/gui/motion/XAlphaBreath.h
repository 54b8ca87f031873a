#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

class CanvasGroup;

/// Fades its object out and in again in an endless loop.
class XAlphaBreath : public Component
{
    REGISTERED(XAlphaBreath)

public:
    Vector2 alphaTween{1}; ///< minimum and maximum
    float speed = 1;       ///< duration of one direction, in seconds
    float delay = 0;       ///< before each direction, in seconds

protected:
    void OnCreate() override;
    void Update() override;

private:
    Ref<CanvasGroup> m_canvasgroup;
    // Settings of the canvas group:
    bool interactable = false;
    bool blocksRaycasts = false;
    bool ignoreParentGroups = true;

    float coutAlpha = 1;
    bool isforward = false; ///< whether it fades in
    float timeintal = 0;    ///< since the last change of direction, in seconds
};

#pragma once

#include "engine/objects/Math.h"
#include "engine/ui/RectTransform.h"

/// Slides a rectangle between two positions.
class SlideTween : public Component
{
    REGISTERED(SlideTween)

public:
    // In the space of its parent:
    Vector3 forwardPoint{0};
    Vector3 backPoint{0};
    Ref<RectTransform> MoveTarget;
    bool isBegin = false; ///< whether it last moved to the forward position

    void Play(bool isOn, float duration = c_duration);
    void PlayOpposite() { Play(!isBegin); }
    void Stop();

private:
    static constexpr float c_duration = 0.3f;
};

#pragma once

#include "engine/objects/Math.h"
#include "engine/ui/RectTransform.h"

/// Slides a rectangle between two places.
class SlideTween : public Component
{
    REGISTERED(SlideTween)

public:
    // In the space of its parent.
    Vector3 forwardPoint{0};
    Vector3 backPoint{0};
    Ref<RectTransform> MoveTarget;
    bool isBegin = false; ///< the last way was to the forward point

    void Play(bool isOn, float duration = c_duration);
    void PlayOpposite() { Play(!isBegin); }
    void Stop();

private:
    static constexpr float c_duration = 0.3f;
};

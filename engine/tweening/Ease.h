#pragma once

#include "engine/objects/Type.h"

/// The curves that shape a movement, by the codes that scripts and content write.
enum class Ease : std::int32_t
{
    Unset,
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    Flash, ///< this and the rest are linear
    InFlash,
    OutFlash,
    InOutFlash,
    Zero,
    Custom
};

/// The share of the way at a share of the time. Codes without a curve give `x` itself.
double Eased(Ease ease, double x);

ENUMERATION(Ease)

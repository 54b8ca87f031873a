#pragma once

#include "engine/objects/Type.h"

/// Easing curves, with the codes that scripts and content use.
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
    Flash, ///< this and all below are linear
    InFlash,
    OutFlash,
    InOutFlash,
    Zero,
    Custom
};

/// Evaluates the curve for a fraction of the time. Codes without a curve return `x` itself.
double Eased(Ease ease, double x);

ENUMERATION(Ease)

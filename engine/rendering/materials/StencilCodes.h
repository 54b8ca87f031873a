#pragma once

#include "engine/objects/Type.h"

/// Comparison for depth and stencil tests, with the codes of "_ZTest" and "_StencilComp".
enum class ComparisonFunction : std::uint8_t
{
    Disabled,
    Never,
    Less,
    Equal,
    LessEqual,
    Greater,
    NotEqual,
    GreaterEqual,
    Always
};

/// Stencil operation for pixels that pass, with the codes of "_StencilOp".
enum class StencilOperation : std::uint8_t
{
    Keep,
    Zero,
    Replace,
    IncrementSaturate,
    DecrementSaturate,
    Invert,
    IncrementWrap,
    DecrementWrap
};

ENUMERATION(ComparisonFunction)
ENUMERATION(StencilOperation)

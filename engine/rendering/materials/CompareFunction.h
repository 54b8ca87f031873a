#pragma once

#include "engine/objects/Type.h"

/// Comparison for depth and stencil tests, with the codes of "_StencilComp" and "_ZTest".
enum class CompareFunction : std::int32_t
{
    Disabled = 0,
    Never = 1,
    Less = 2,
    Equal = 3,
    LessEqual = 4,
    Greater = 5,
    NotEqual = 6,
    GreaterEqual = 7,
    Always = 8
};

/// Stencil operation for pixels that pass, with the codes of "_StencilOp".
enum class StencilOp : std::int32_t
{
    Keep = 0,
    Zero = 1,
    Replace = 2,
    IncrementSaturate = 3,
    DecrementSaturate = 4,
    Invert = 5,
    IncrementWrap = 6,
    DecrementWrap = 7
};

ENUMERATION(CompareFunction)
ENUMERATION(StencilOp)

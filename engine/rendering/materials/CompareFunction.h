#pragma once

#include "engine/objects/Type.h"

/// What materials have in "_StencilComp" and "_ZTest": when a pixel passes.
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

/// What materials have in "_StencilOp": what becomes of the stencil's number where a pixel passes.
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

#pragma once

#include "engine/objects/Type.h"

/// When something counts as drawn, as "_ZTest" and "_StencilComp" of a material number it.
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

/// What a drawn pixel does to the stencil, as "_StencilOp" of a material numbers it.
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

/*
 * Registers the text names of the comparison functions and stencil operations, one call for each
 * enumerator. The names are written out by hand and not derived from the enumerations, so a new
 * enumerator needs its own line here as well.
 */
#include "engine/rendering/materials/StencilCodes.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(ComparisonFunction)
{
    c.Value("Disabled", ComparisonFunction::Disabled);
    c.Value("Never", ComparisonFunction::Never);
    c.Value("Less", ComparisonFunction::Less);
    c.Value("Equal", ComparisonFunction::Equal);
    c.Value("LessEqual", ComparisonFunction::LessEqual);
    c.Value("Greater", ComparisonFunction::Greater);
    c.Value("NotEqual", ComparisonFunction::NotEqual);
    c.Value("GreaterEqual", ComparisonFunction::GreaterEqual);
    c.Value("Always", ComparisonFunction::Always);
}

REGISTER_ENUM(StencilOperation)
{
    c.Value("Keep", StencilOperation::Keep);
    c.Value("Zero", StencilOperation::Zero);
    c.Value("Replace", StencilOperation::Replace);
    // The two Saturate operations stop at the ends of the stencil range, while the two Wrap
    // operations continue from the other end.
    c.Value("IncrementSaturate", StencilOperation::IncrementSaturate);
    c.Value("DecrementSaturate", StencilOperation::DecrementSaturate);
    c.Value("Invert", StencilOperation::Invert);
    c.Value("IncrementWrap", StencilOperation::IncrementWrap);
    c.Value("DecrementWrap", StencilOperation::DecrementWrap);
}

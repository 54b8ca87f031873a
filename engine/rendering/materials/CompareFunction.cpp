/*
 * Registers the names of the comparisons and stencil operations. The numeric codes come from the
 * enums in the header, so the order of the lines here does not matter.
 */
#include "engine/rendering/materials/CompareFunction.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(CompareFunction)
{
    c.Value("Disabled", CompareFunction::Disabled);
    c.Value("Never", CompareFunction::Never);
    c.Value("Less", CompareFunction::Less);
    c.Value("Equal", CompareFunction::Equal);
    c.Value("LessEqual", CompareFunction::LessEqual);
    c.Value("Greater", CompareFunction::Greater);
    c.Value("NotEqual", CompareFunction::NotEqual);
    c.Value("GreaterEqual", CompareFunction::GreaterEqual);
    c.Value("Always", CompareFunction::Always);
}

REGISTER_ENUM(StencilOp)
{
    c.Value("Keep", StencilOp::Keep);
    c.Value("Zero", StencilOp::Zero);
    c.Value("Replace", StencilOp::Replace);
    // Saturating stops at the limit: in a stencil of 8 bits, 255 stays 255, while IncrementWrap
    // goes on to 0.
    c.Value("IncrementSaturate", StencilOp::IncrementSaturate);
    c.Value("DecrementSaturate", StencilOp::DecrementSaturate);
    c.Value("Invert", StencilOp::Invert);
    c.Value("IncrementWrap", StencilOp::IncrementWrap);
    c.Value("DecrementWrap", StencilOp::DecrementWrap);
}

#pragma once

struct lua_State;

// Operators of values, set in the metatable on top.
namespace lua
{

/// "+", "-", "*", "/" and "==" of vectors and their like: component by component, but for rotations.
void SetArithmetic(lua_State* L);
/// Members of enumerations whose values are bits go together by "|" and "&", with numbers too.
void SetBitOperators(lua_State* L);

} // namespace lua

#pragma once

#include "engine/lua/LuaState.h"

/// Variable arguments: last parameter of an operation that takes any number of script values.
struct LuaVarargs
{
    std::vector<LuaValue> values;
};

/// Converts a script value to text as the program writes it: integers without a decimal point, "True" and
/// "False", an empty text for nil, the name of an object.
std::string ToText(const LuaValue& value);

template <>
struct TypeInfo<LuaVarargs>
{
    static const ScriptOps ops;
    static constexpr Type type = []
    {
        Type made = detail::MakeType<LuaVarargs>(Kind::Script);
        made.script = &ops;
        return made;
    }();
};

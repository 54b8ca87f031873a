#pragma once

#include "engine/objects/Type.h"

/// The number that stands for the name of a shader property or keyword. Code that sets a property in every
/// frame keeps one; everywhere else a name will do.
struct PropertyId
{
    PropertyId() = default;
    PropertyId(int known) : value(known) {}
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}

    const std::string& name() const;
    friend bool operator==(PropertyId, PropertyId) = default;

    int value = 0; ///< 0 is no property
};

/// Scripts pass a name or a number.
template <>
struct TypeInfo<PropertyId>
{
    static const ScriptOps ops;
    static constexpr Type type = []
    {
        Type made = detail::MakeType<PropertyId>(Kind::Script);
        made.script = &ops;
        return made;
    }();
};

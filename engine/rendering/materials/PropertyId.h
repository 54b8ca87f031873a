#pragma once

#include "engine/objects/Type.h"

/// Id of a shader property's or keyword's name. Code that sets a property in every
/// frame keeps the id; otherwise pass the name.
struct PropertyId
{
    PropertyId() = default;
    PropertyId(int known) : value(known) {}
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}

    const std::string& name() const;
    friend bool operator==(PropertyId, PropertyId) = default;

    int value = 0; ///< 0 for no property
};

/// Scripts pass a name or an id.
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

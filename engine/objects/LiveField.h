#pragma once

#include "engine/objects/Register.h"

/// Registers a field that scripts may also change while it is in use: `Changed` is called after each new value.
///
///     LiveField<&Dropdown::captionText, &Dropdown::ShowCaption>(c, "captionText");
template <auto Member, auto Changed, class T>
void LiveField(ClassBuilder<T>& c, std::string_view name)
{
    using Value = typename detail::FieldOf<decltype(Member)>::Type;
    c.template Field<Member>(name, Marks::Content);
    c.template Property<[](const T& self) { return self.*Member; },
                        [](T& self, Value value)
                        {
                            self.*Member = std::move(value);
                            std::invoke(Changed, self);
                        }>(name);
}

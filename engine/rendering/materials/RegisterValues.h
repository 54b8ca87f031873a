#pragma once

#include "engine/objects/Register.h"
#include "engine/rendering/materials/PropertyOverrides.h"

/// Registers the operations that materials, property blocks and the shader globals have in common.
template <class T>
void RegisterValues(ClassBuilder<T>& c)
{
    c.template Operation<&T::SetFloat>("SetFloat");
    c.template Operation<&T::SetInt>("SetInt");
    c.template Operation<&T::SetVector>("SetVector");
    c.template Operation<&T::SetColor>("SetColor");
    c.template Operation<&T::SetTexture>("SetTexture");
    c.template Operation<&T::GetTexture>("GetTexture");
}

/// Registers getters of values that others may override: scripts read what they have set. The global values have no
/// `Self`.
template <class... Self, class T>
void RegisterOverriddenValues(ClassBuilder<T>& c)
{
    using enum PropertyValues::Place;
    using Overrides = PropertyOverrides;
    c.template Operation<[](const Self&... self, PropertyId id)
                         { return Overrides::Beneath(self..., id, Number).r; }>("GetFloat");
    c.template Operation<[](const Self&... self, PropertyId id)
                         { return static_cast<int>(Overrides::Beneath(self..., id, Number).r); }>("GetInt");
    c.template Operation<[](const Self&... self, PropertyId id)
                         {
                             const Color value = Overrides::Beneath(self..., id, Vector);
                             return Vector4(value.r, value.g, value.b, value.a);
                         }>("GetVector");
    c.template Operation<[](const Self&... self, PropertyId id)
                         { return Overrides::Beneath(self..., id, Vector); }>("GetColor");
}

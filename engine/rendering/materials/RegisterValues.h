#pragma once

#include "engine/objects/Register.h"

/// Registers the operations that materials, property blocks and the shader globals have in common.
template <class T>
void RegisterValues(ClassBuilder<T>& c)
{
    c.template Operation<&T::SetFloat>("SetFloat");
    c.template Operation<&T::SetInt>("SetInt");
    c.template Operation<&T::SetVector>("SetVector");
    c.template Operation<&T::SetColor>("SetColor");
    c.template Operation<&T::SetTexture>("SetTexture");
    c.template Operation<&T::GetFloat>("GetFloat");
    c.template Operation<&T::GetInt>("GetInt");
    c.template Operation<&T::GetVector>("GetVector");
    c.template Operation<&T::GetColor>("GetColor");
    c.template Operation<&T::GetTexture>("GetTexture");
}

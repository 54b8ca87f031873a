#pragma once

#include "engine/rendering/textures/Texture.h"

/// Parameter of an effect, and whether it overrides that of volumes with a lower priority.
template <class T>
struct PostParameter
{
    T value{};
    bool isOverridden = false;

    PostParameter() = default;
    PostParameter(T initial, bool overridden = false) : value(std::move(initial)), isOverridden(overridden) {}
    /// Sets the value and enables it.
    void Override(T wanted)
    {
        value = std::move(wanted);
        isOverridden = true;
    }
};

template <>
const Class& ClassOf<PostParameter<bool>>();
template <>
const Class& ClassOf<PostParameter<int>>();
template <>
const Class& ClassOf<PostParameter<float>>();
template <>
const Class& ClassOf<PostParameter<Vector2>>();
template <>
const Class& ClassOf<PostParameter<Color>>();
template <>
const Class& ClassOf<PostParameter<Ref<Texture>>>();

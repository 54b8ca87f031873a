#pragma once

#include "engine/rendering/textures/Texture.h"

/// A value of an effect, and whether a volume puts it in the place of what lower volumes say.
template <class T>
struct PostParameter
{
    T value{};
    bool isOverridden = false;

    PostParameter() = default;
    PostParameter(T initial, bool overridden = false) : value(std::move(initial)), isOverridden(overridden) {}
    /// Sets the value so that it takes effect.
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

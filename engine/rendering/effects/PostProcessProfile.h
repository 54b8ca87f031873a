#pragma once

#include "engine/rendering/effects/PostEffectSettings.h"

/// The settings of any number of effects, at most one of each kind.
class PostProcessProfile : public Asset
{
    REGISTERED(PostProcessProfile)

public:
    std::vector<Ref<PostEffectSettings>> settings;

    /// None when the profile says nothing of the effect.
    PostEffectSettings* Get(const Class& effect) const;
    /// Those that are there, or new ones.
    PostEffectSettings* Obtain(const Class& effect);
    void Remove(const Class& effect);
    template <class T>
    T* Get() const
    {
        return static_cast<T*>(Get(ClassOf<T>()));
    }
    template <class T>
    T* Obtain()
    {
        return static_cast<T*>(Obtain(ClassOf<T>()));
    }
};

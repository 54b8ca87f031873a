#pragma once

#include "engine/rendering/effects/PostEffectSettings.h"

/// Settings of any number of effects, at most one of each kind.
class PostProcessProfile : public Asset
{
    REGISTERED(PostProcessProfile)

public:
    std::vector<Ref<PostEffectSettings>> settings;

    /// Settings of an effect; null when the profile has none.
    PostEffectSettings* Get(const Class& effect) const;
    /// Existing or new settings of an effect.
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

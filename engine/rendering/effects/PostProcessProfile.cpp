/*
 * Keeps a list of effect settings and finds entries by the exact class of each object. Obtain asks
 * Get first and appends only when that finds nothing, so it does not add a second entry of a
 * class.
 */
#include "engine/rendering/effects/PostProcessProfile.h"

#include "engine/objects/Register.h"

REGISTER(PostProcessProfile, Asset)
{
    c.Field<&PostProcessProfile::settings>("settings");
    // Get and Obtain also exist as templates, so the lambdas pick the versions that take a class
    // at run time.
    c.Operation<[](PostProcessProfile& self, const Class& effect) { return self.Get(effect); }>("Get");
    c.Operation<[](PostProcessProfile& self, const Class& effect) { return self.Obtain(effect); }>("Obtain");
    c.Operation<&PostProcessProfile::Remove>("Remove");
}

PostEffectSettings* PostProcessProfile::Get(const Class& effect) const
{
    // Null entries are skipped. Class records are compared by address, so a derived class does not
    // match.
    for (const Ref<PostEffectSettings>& one : settings)
        if (one && &one->classRecord() == &effect)
            return one;
    return nullptr;
}

PostEffectSettings* PostProcessProfile::Obtain(const Class& effect)
{
    if (PostEffectSettings* known = Get(effect))
        return known;
    if (!effect.Is(ClassOf<PostEffectSettings>()) || effect.isAbstract())
        throw std::invalid_argument(std::string(effect.name()) + " is no effect");
    settings.push_back(Ref<PostEffectSettings>::Adopt(effect.Create()->handle()));
    return settings.back();
}

void PostProcessProfile::Remove(const Class& effect)
{
    std::erase_if(settings, [&](const auto& one) { return one && &one->classRecord() == &effect; });
}

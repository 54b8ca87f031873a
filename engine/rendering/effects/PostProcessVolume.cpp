/*
 * Keeps a list of the enabled volumes, which a volume joins in OnEnable and leaves in OnDisable.
 * The list holds plain pointers in the order of enabling, not of priority.
 */
#include "engine/rendering/effects/PostProcessVolume.h"

#include "engine/objects/Register.h"

REGISTER(PostProcessVolume, Component)
{
    c.Field<&PostProcessVolume::isGlobal>("isGlobal");
    c.Field<&PostProcessVolume::priority>("priority");
    c.Field<&PostProcessVolume::sharedProfile>("sharedProfile");
    c.Field<&PostProcessVolume::profile>("profile");
}

namespace
{
std::vector<PostProcessVolume*> s_active;
}

const std::vector<PostProcessVolume*>& PostProcessVolume::active()
{
    return s_active;
}

void PostProcessVolume::OnEnable()
{
    s_active.push_back(this);
}

void PostProcessVolume::OnDisable()
{
    std::erase(s_active, this);
}

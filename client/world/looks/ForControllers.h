#pragma once

#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/world/entities/GMEntity.h"

namespace RirUdero
{

/// The controller if it can be driven, else null. Those of a hidden body can: they keep their state, and what they are
/// told shows once the body does.
inline AnimationController* Ready(AnimationController* controller)
{
    if (controller && !controller->initialised())
        controller->Rebind();
    return controller && controller->enabled() && controller->initialised() ? controller : nullptr;
}

template <class F>
void GMEntity::ForControllers(std::int32_t tag, F&& act) const
{
    if (!m_mainAvatar)
        return;
    for (std::size_t i = 0; i < mainAvatarAnimators.size(); ++i)
    {
        const int index = static_cast<int>(i);
        if (!XAvatar::IsTagged(mainAvatarAnimators.GetKey(index), tag))
            continue;
        const Ref<PartAnimators> part = mainAvatarAnimators.GetValue(index);
        for (std::size_t j = 0; j < part->animators.size(); ++j)
            if (AnimationController* controller = Ready(part->animators[j]))
                act(*controller);
    }
}

} // namespace RirUdero

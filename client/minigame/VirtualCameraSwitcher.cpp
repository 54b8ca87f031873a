/*
 * Makes one virtual camera active by raising its priority and lowering that of the other
 * registered ones. `activationCamera` remembers the last switch. Registering leaves the priority
 * alone, so a camera added later gives way only at the next change of active camera.
 */
#include "client/minigame/VirtualCameraSwitcher.h"

#include "engine/objects/Register.h"

REGISTER(VirtualCameraSwitcher)
{
    using Switcher = VirtualCameraSwitcher;
    c.Static<&Switcher::activationCamera>("activationCamera");
    c.Operation<&Switcher::Register>("Register");
    c.Operation<&Switcher::Unregister>("Unregister");
    c.Operation<&Switcher::SwitchCamera>("SwitchCamera");
    c.Operation<&Switcher::IsActiveCamera>("IsActiveCamera");
    c.Operation<&Switcher::GetActiveCamera>("GetActiveCamera");
    c.Operation<&Switcher::SetFollow>("SetFollow");
}

namespace
{
constexpr int c_shown = 10;
constexpr int c_hidden = 0;
} // namespace

void VirtualCameraSwitcher::Register(VirtualCamera* camera)
{
    if (camera)
        cameras.emplace_back(camera);
}

// Removes a single entry; a camera registered twice stays known once.
void VirtualCameraSwitcher::Unregister(VirtualCamera* camera)
{
    const auto found = std::ranges::find(cameras, camera, &Ref<VirtualCamera>::get);
    if (camera && found != cameras.end())
        cameras.erase(found);
}

bool VirtualCameraSwitcher::SwitchCamera(VirtualCamera* camera)
{
    if (!camera)
        return false;
    // Set before the early return, so switching to the active camera again restores its priority.
    camera->setPriority(c_shown);
    if (IsActiveCamera(camera))
        return true;
    activationCamera = Ref(camera);
    // Destroyed cameras must go before the loop, which dereferences each entry.
    std::erase_if(cameras, [](const Ref<VirtualCamera>& one) { return !one; });
    for (const Ref<VirtualCamera>& other : cameras)
        if (other != camera && other->priority() > c_hidden)
            other->setPriority(c_hidden);
    return true;
}

void VirtualCameraSwitcher::SetFollow(Transform* trans)
{
    if (trans)
        for (const Ref<VirtualCamera>& camera : cameras)
            if (camera)
                camera->follow = trans;
}

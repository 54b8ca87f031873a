#pragma once

#include "engine/animation/VirtualCamera.h"
#include "engine/objects/State.h"

/// Makes one virtual camera the active one.
class VirtualCameraSwitcher
{
public:
    REGISTERED_VALUE(VirtualCameraSwitcher)

    static inline State<Ref<VirtualCamera>> activationCamera;

    /// Those that it knows make way for the active one.
    static void Register(VirtualCamera* camera);
    static void Unregister(VirtualCamera* camera);
    /// The camera need not be registered. False for null.
    static bool SwitchCamera(VirtualCamera* camera);
    static bool IsActiveCamera(VirtualCamera* camera) { return camera && activationCamera == camera; }
    static VirtualCamera* GetActiveCamera() { return activationCamera; }
    /// Sets the target of all registered cameras.
    static void SetFollow(Transform* trans);

private:
    static inline State<std::vector<Ref<VirtualCamera>>> cameras;
};

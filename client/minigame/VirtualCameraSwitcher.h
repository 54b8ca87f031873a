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
    /// It need not be registered. False without a camera.
    static bool SwitchCamera(VirtualCamera* camera);
    static bool IsActiveCamera(VirtualCamera* camera) { return camera && activationCamera == camera; }
    static VirtualCamera* GetActiveCamera() { return activationCamera; }
    /// What all registered ones follow from now on.
    static void SetFollow(Transform* trans);

private:
    static inline State<std::vector<Ref<VirtualCamera>>> cameras;
};

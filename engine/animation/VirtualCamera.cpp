/*
 * Chooses the virtual camera with the highest priority in each frame and copies its position and
 * view to the Camera beside each brain. Enabled cameras and brains keep themselves in two lists.
 * The counter s_raised is shared by the cameras and settles which of several equals wins.
 */
#include "engine/animation/VirtualCamera.h"

#include "engine/animation/ActiveList.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"

REGISTER(VirtualCamera, Component)
{
    c.Field<&VirtualCamera::m_priority>("priority", Marks::Content);
    c.Property<&VirtualCamera::priority, &VirtualCamera::setPriority>("priority");
    c.Field<&VirtualCamera::follow>("follow");
    c.Field<&VirtualCamera::offset>("offset");
    c.Field<&VirtualCamera::fieldOfView>("fieldOfView");
    c.Field<&VirtualCamera::orthographicSize>("orthographicSize");
    c.Field<&VirtualCamera::nearPlane>("nearPlane");
    c.Field<&VirtualCamera::farPlane>("farPlane");
}

REGISTER(CameraBrain, Component)
{
    c.Property<&CameraBrain::activeCamera>("activeCamera");
}

REGISTER(SmoothPath, Component)
{
    c.Field<&SmoothPath::points>("points");
    c.Field<&SmoothPath::isLooped>("isLooped");
}

namespace
{
ActiveList<VirtualCamera> s_cameras;
ActiveList<CameraBrain> s_brains;
std::int64_t s_raised = 0;
} // namespace

void VirtualCamera::OnEnable()
{
    // Each enabling takes a higher number, so of two cameras with priority 10 the one enabled
    // later wins.
    m_raised = ++s_raised;
    s_cameras.Add(this);
}

void VirtualCamera::OnDisable()
{
    s_cameras.Remove(this);
}

void VirtualCamera::setPriority(int priority)
{
    // Compares with the old priority, so it must come before the assignment. Setting the same
    // priority again lifts a camera above its equals, while lowering it keeps its old number.
    if (priority >= m_priority)
        m_raised = ++s_raised;
    m_priority = priority;
}

VirtualCamera* VirtualCamera::Highest()
{
    VirtualCamera* highest = nullptr;
    // Pairs compare the priority first and m_raised only among equals. The result is null when no
    // camera is enabled.
    for (VirtualCamera* one : s_cameras.items())
        if (one && (!highest || std::pair(one->m_priority, one->m_raised) >
                                    std::pair(highest->m_priority, highest->m_raised)))
            highest = one;
    return highest;
}

void VirtualCamera::Aim(Camera& camera)
{
    // Moves the virtual camera itself first, since its transform is what gets copied below. The
    // target gives the position only; the rotation stays its own.
    if (follow)
        transform()->setPosition(follow->position() + offset);
    camera.transform()->setPosition(transform()->position());
    camera.transform()->setRotation(transform()->rotation());
    camera.fieldOfView = fieldOfView;
    camera.orthographicSize = orthographicSize;
    camera.nearPlane = nearPlane;
    camera.farPlane = farPlane;
}

void CameraBrain::OnEnable()
{
    s_brains.Add(this);
}

void CameraBrain::OnDisable()
{
    s_brains.Remove(this);
}

void CameraBrain::RunFrame()
{
    s_brains.ForEach(
        [](CameraBrain& brain)
        {
            // Kept even when the object has no Camera, so that activeCamera can still tell it.
            brain.m_active = VirtualCamera::Highest();
            auto* camera = brain.GetComponent<Camera>();
            if (camera && brain.m_active)
                brain.m_active->Aim(*camera);
        });
}

/*
 * Steers a camera found at or below its object with the mouse: the left or right button turns it,
 * the middle button moves its target and the wheel zooms. Update reads the input each frame and
 * leaves the camera alone during touches, over the interface, or without a camera or target.
 */
#include "client/devtools/editor/XEditorCameraController.h"

#include "client/scene/camera/MMOCamera.h"
#include "engine/device/Input.h"
#include "engine/objects/Register.h"
#include "engine/ui/EventSystem.h"

REGISTER(XEditorCameraController, Component) {}

void XEditorCameraController::Start()
{
    m_MMOCamera = sceneObject()->GetComponentInChildren<MMOCamera>();
}

void XEditorCameraController::Update()
{
    if (!m_MMOCamera || !m_MMOCamera->m_Target || Input::touchCount() > 0 || IsOverInterface())
        return;
    constexpr int c_left = 0, c_right = 1, c_middle = 2;
    // Movement grows with the distance, but the factor stays at 3 or more: a distance of 100 gives
    // 10, while 20 gives 3 instead of 2.
    const float distance = std::max(m_MMOCamera->currentDist() / 10, 3.0f);
    if (Input::GetMouseButton(c_middle))
        MoveTarget(distance);
    else if (Input::GetMouseButton(c_left) || Input::GetMouseButton(c_right))
        m_MMOCamera->SimpleControll(distance * Input::GetAxis("Mouse X"),
                                    -distance * Input::GetAxis("Mouse Y"), 0);
    if (const float scroll = Input::mouseScroll().y; scroll != 0)
        m_MMOCamera->SimpleControll(0, 0, -distance * 2 * scroll);
}

/// What takes touches for the scene does not count.
bool XEditorCameraController::IsOverInterface()
{
    const Ref<PointerEvent> mouse = New<PointerEvent>();
    mouse->position = Input::mousePosition();
    result.clear();
    EventSystem::RaycastAll(*mouse, result);
    // Only the first hit is judged, by its name; hits behind it do not matter.
    return !result.empty() && result[0].object &&
           result[0].object->name().find("TouchLayer") == std::string::npos;
}

/// Along the ground, as the camera sees it.
void XEditorCameraController::MoveTarget(float distance)
{
    const Transform& camera = *m_MMOCamera->mcamera()->transform();
    Vector3 right = camera.right(), forward = camera.forward();
    // Without their heights, both directions keep the target at its level. Forward gets shorter
    // the more the camera looks down, so it is brought back to length 1.
    right.y = forward.y = 0;
    forward = Normalized(forward);
    Transform& target = *m_MMOCamera->m_Target;
    // Subtracted, so that the ground seems to follow the mouse: dragging to the right moves the
    // target to the left.
    target.setPosition(target.position() -
                       distance * 0.5f *
                           (Input::GetAxis("Mouse X") * right + Input::GetAxis("Mouse Y") * forward));
}

/*
 * Raises a camera rotation when triggered and moves the camera's field of view to a set value over
 * the following frames. Execute starts the change and Update carries it on while bolfield is set.
 * The static s_latest lets a newer trigger take over from an older one.
 */
#include "client/scene/triggers/CameraRotateFarTrigger.h"

#include "client/core/XCamera.h"
#include "client/scene/camera/MMOCamera.h"
#include "client/scene/triggers/Approach.h"
#include "engine/objects/Register.h"

REGISTER(CameraRotateFarTrigger, Trigger)
{
    using T = CameraRotateFarTrigger;
    c.Static<&T::SetGameCameraRotate>("SetGameCameraRotate");
    c.Static<&T::GameCamera>("GameCamera");
    c.Field<&T::rotateAxis>("rotateAxis");
    c.Field<&T::fieldOfView>("fieldOfView");
    c.Field<&T::fieldSpeed>("fieldSpeed");
    c.Field<&T::tarCamera>("tarCamera");
}

Camera* CameraRotateFarTrigger::TheCamera()
{
    if (GameCamera)
        return GameCamera;
    if (!tarCamera)
        tarCamera = XCamera::mainCamera();
    return tarCamera;
}

void CameraRotateFarTrigger::Start()
{
    Trigger::Start();
    if (GameCamera)
        tarCamera = GameCamera;
}

void CameraRotateFarTrigger::Execute(TriggerMode mode, Collider* other)
{
    Trigger::Execute(mode, other);
    const Camera* camera = TheCamera();
    bolfield = camera && camera->fieldOfView != fieldOfView;
    s_latest = this;
    // Cleared here so that, if it is set later, Update knows the rig has claimed the field of
    // view.
    if (auto* rig = camera ? camera->sceneObject()->GetComponentInParent<MMOCamera>() : nullptr)
        rig->m_FieldOfViewAdjuest = false;
    if (!SetGameCameraRotate)
        return;
    SetGameCameraRotate.Raise(rotateAxis);
    if (!bolfield)
        Dead();
}

void CameraRotateFarTrigger::Update()
{
    HeedNewPlayer();
    Camera* camera = bolfield ? TheCamera() : nullptr;
    if (!camera)
        return;
    const auto* rig = camera->sceneObject()->GetComponentInParent<MMOCamera>();
    const bool isOvertaken = s_latest != this || (rig && rig->m_FieldOfViewAdjuest);
    // Once overtaken, Approach is skipped and the value left alone. Otherwise, from 60 towards 40
    // at speed 2, a frame of 0.05 seconds gives 58.
    if (!isOvertaken && !Approach(camera->fieldOfView, fieldOfView, fieldSpeed))
        return;
    bolfield = false;
    Dead();
}

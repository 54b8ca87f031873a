#include "client/scene/triggers/FollowCamRotate.h"

#include "client/core/XCamera.h"
#include "engine/objects/Register.h"

REGISTER(FollowCamRotate, Component)
{
    c.Field<&FollowCamRotate::offsetY>("offsetY");
    c.Field<&FollowCamRotate::target>("target");
}

void FollowCamRotate::Update()
{
    if (!target)
        target = XCamera::mainCameraTransform();
    if (!target)
        return;
    const Vector3 angles = transform()->eulerAngles();
    transform()->setEulerAngles({angles.x, target->eulerAngles().y + offsetY, angles.z});
}

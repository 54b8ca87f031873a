#include "client/scene/camera/CameraAspect.h"

#include "engine/objects/Register.h"

REGISTER(CameraAspect, Component)
{
    c.Field<&CameraAspect::width>("width");
    c.Field<&CameraAspect::height>("height");
    c.Field<&CameraAspect::targetCamera>("targetCamera");
    c.Operation<&CameraAspect::SetAspect>("SetAspect");
}

void CameraAspect::OnCreate()
{
    if (!targetCamera)
        targetCamera = GetComponent<Camera>();
    SetAspect(width, height);
}

void CameraAspect::SetAspect(float w, float h)
{
    width = w;
    height = h;
    if (targetCamera && w > 0 && h > 0)
        targetCamera->setAspect(w / h);
}

#include "client/scene/camera/RotateFollow.h"

#include "client/core/LateOrder.h"
#include "client/scene/camera/CameraAngle.h"
#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(RotateFollow, Component)
{
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Field<&RotateFollow::m_OffsetRotateX>("OffsetRotateX", Marks::Content);
    c.Field<&RotateFollow::m_OffsetRotateY>("OffsetRotateY", Marks::Content);
    c.Field<&RotateFollow::m_ZoomRotateXMin>("ZoomRotateXMin", Marks::Content);
    c.Field<&RotateFollow::m_ZoomRotateXMax>("ZoomRotateXMax", Marks::Content);
    c.Field<&RotateFollow::m_ZoomRotateYMin>("ZoomRotateYMin", Marks::Content);
    c.Field<&RotateFollow::m_ZoomRotateYMax>("ZoomRotateYMax", Marks::Content);
    c.Operation<&RotateFollow::SetControllValues>("SetControllValues");
}

void RotateFollow::SetControllValues(float x, float y)
{
    m_OriginalAngles = {LimitedAngle(x, m_ZoomRotateXMin, m_ZoomRotateXMax),
                        LimitedAngle(y, m_ZoomRotateYMin, m_ZoomRotateYMax)};
}

void RotateFollow::LateUpdate()
{
    transform()->setLocalEulerAngles(
        {m_OriginalAngles.x + m_OffsetRotateX, m_OriginalAngles.y + m_OffsetRotateY, 0});
}

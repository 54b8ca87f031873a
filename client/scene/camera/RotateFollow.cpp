/*
 * Stores a pitch and yaw, limited as they come in, and turns the object to them plus an offset in
 * each late update.
 */
#include "client/scene/camera/RotateFollow.h"

#include "client/core/LateOrder.h"
#include "client/scene/camera/CameraAngle.h"
#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(RotateFollow, Component)
{
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Field<&RotateFollow::m_OffsetRotateX>("m_OffsetRotateX");
    c.Field<&RotateFollow::m_OffsetRotateY>("m_OffsetRotateY");
    c.Field<&RotateFollow::m_ZoomRotateXMin>("m_ZoomRotateXMin");
    c.Field<&RotateFollow::m_ZoomRotateXMax>("m_ZoomRotateXMax");
    c.Field<&RotateFollow::m_ZoomRotateYMin>("m_ZoomRotateYMin");
    c.Field<&RotateFollow::m_ZoomRotateYMax>("m_ZoomRotateYMax");
    c.Field<&RotateFollow::m_OriginalAngles>("m_OriginalAngles");
    c.Field<&RotateFollow::m_RotateAngles>("m_RotateAngles");
    c.Operation<&RotateFollow::SetControllValues>("SetControllValues");
}

void RotateFollow::SetControllValues(float x, float y)
{
    // The limits work only at this moment: a limit field that changes later leaves the stored
    // angles alone until the next call.
    m_OriginalAngles = {LimitedAngle(x, m_ZoomRotateXMin, m_ZoomRotateXMax),
                        LimitedAngle(y, m_ZoomRotateYMin, m_ZoomRotateYMax)};
}

void RotateFollow::LateUpdate()
{
    // The offset comes after the limits, so the shown angle may pass them: a stored pitch of 73
    // with an offset of 10 shows 83.
    m_RotateAngles = m_OriginalAngles + Vector2(m_OffsetRotateX, m_OffsetRotateY);
    transform()->setLocalEulerAngles({m_RotateAngles, 0});
}

#include "client/scene/camera/CameraHitWater.h"

#include "client/core/LateOrder.h"
#include "client/scene/world/WorldGround.h"
#include "engine/objects/Register.h"

REGISTER(CameraHitWater, Component)
{
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Field<&CameraHitWater::islimit>("islimit");
    c.Field<&CameraHitWater::isloading>("isloading");
    c.Field<&CameraHitWater::upWaterDis>("upWaterDis");
    c.Callback<&CameraHitWater::onChange>("onChange");
    c.Property<&CameraHitWater::isUnderWater>("isUnderWater");
}

void CameraHitWater::Start()
{
    islimit = isloading = false;
    m_rig = sceneObject()->GetComponentInParent<MMOCamera>(true);
}

void CameraHitWater::LateUpdate()
{
    constexpr float c_middle = 1.7f, c_half = 0.3f, c_under = 0.2f;
    const std::optional<float> height = WorldGround::HeightAboveWater(transform()->position());
    if (!height)
        return SetUnderWater(false);
    if (islimit && *height < c_middle + c_half)
        return RaisePitch(10);
    if (!isloading && *height >= c_middle && *height < c_middle + c_half)
        RaisePitch(-5);
    else if (!isloading && *height > c_middle - c_half && *height < c_middle)
        RaisePitch(10);
    if (*height < c_under)
        SetUnderWater(true);
    else if (*height >= upWaterDis)
        SetUnderWater(false);
}

void CameraHitWater::RaisePitch(float degrees)
{
    if (m_rig)
        m_rig->SetControllValuesImmediately(m_rig->m_RotateAngles.x + degrees, m_rig->m_RotateAngles.y,
                                            m_rig->m_RotateAngles.z);
}

void CameraHitWater::SetUnderWater(bool isUnder)
{
    if (std::exchange(m_isUnderWater, isUnder) != isUnder)
        onChange.Raise(isUnder);
}

void CameraHitWater::OnDisable()
{
    m_isUnderWater = islimit = isloading = false;
}

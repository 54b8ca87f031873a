#include "client/core/CurveMotionUlitity.h"

#include "engine/objects/Register.h"

REGISTER(CurveMotionUlitity)
{
    c.Operation<&CurveMotionUlitity::GetSportData>("GetSportData");
    c.Operation<&CurveMotionUlitity::GetMotionPos>("GetMotionPos");
    c.Operation<&CurveMotionUlitity::GetMotionPos3DCurve>("GetMotionPos3DCurve");
}

Ref<CurveMotionData> CurveMotionUlitity::GetSportData(std::int32_t curveId)
{
    Ref<CurveMotionData> data = New<CurveMotionData>();
    return data->curves.Take(curveId) ? data : nullptr;
}

Vector3 CurveMotionUlitity::GetMotionPos(const CurveMotionData& data, float progress)
{
    return data.curves.PlaceBetween(data.startPos, data.targetPos, data.mirror, progress);
}

Vector3 CurveMotionUlitity::GetMotionPos3DCurve(const CurveMotionData& data, float progress)
{
    const std::optional<Vector3> place = data.curves.PlaceOnPath(progress);
    return place ? data.startPos + LookRotation(data.targetPos - data.startPos) * (*place * data.mirror)
                 : c_zero;
}

#include "client/core/CurveMotionUlitity.h"

#include "client/core/SportLibrary.h"
#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

REGISTER(CurveMotionUlitity)
{
    c.Operation<[](std::int32_t curveId) { return CurveMotionUlitity::GetSportData(curveId); }>("GetSportData");
    c.Operation<&CurveMotionUlitity::GetMotionPos>("GetMotionPos");
    c.Operation<&CurveMotionUlitity::GetMotionPos3DCurve>("GetMotionPos3DCurve");
}

Ref<CurveMotionData> CurveMotionUlitity::GetSportData(std::int32_t curveId, std::string_view who)
{
    if (!SportLibrary::sl)
    {
        XLogger::ERROR_Format("{1}.PlaySport 曲线运动库不存在！ curveId={0}", curveId, who);
        return nullptr;
    }
    const SportLibrary::SportCurveObject* entry = SportLibrary::sl->GetCurve(curveId);
    if (!entry || !entry->sportCurve)
    {
        XLogger::ERROR_Format("{1}.PlaySport 曲线数据不存在！ curveId={0}", curveId, who);
        return nullptr;
    }
    const SportLibrary::SportCurve& curves = *entry->sportCurve;
    Ref<CurveMotionData> data = New<CurveMotionData>();
    data->curveForward = curves.curveFoward;
    data->curveRight = curves.curveRight;
    data->curveUp = curves.curveUp;
    data->curveScaleX = curves.curveScaleX;
    data->curveScaleY = curves.curveScaleY;
    data->curveScaleZ = curves.curveScaleZ;
    data->curve3DPosX = curves.curve3DPosX;
    data->curve3DPosY = curves.curve3DPosY;
    data->curve3DPosZ = curves.curve3DPosZ;
    return data;
}

Vector3 CurveMotionUlitity::GetMotionPos(const CurveMotionData& data, float progress)
{
    const Vector3 way = data.targetPos - data.startPos;
    Vector3 place(0);
    if (data.curveForward.length() > 0)
        place = data.startPos + way * data.curveForward.Evaluate(progress);
    if (data.curveRight.length() > 0)
        place += LookRotation(way) * Vector3(data.mirror.x, 0, 0) * data.curveRight.Evaluate(progress);
    if (data.curveUp.length() > 0)
        place.y += data.mirror.y * data.curveUp.Evaluate(progress);
    return place;
}

Vector3 CurveMotionUlitity::GetMotionPos3DCurve(const CurveMotionData& data, float progress)
{
    const Curve &x = data.curve3DPosX, &y = data.curve3DPosY, &z = data.curve3DPosZ;
    if (x.length() == 0 || y.length() == 0 || z.length() == 0)
        return c_zero;
    const Vector3 place(x.Evaluate(progress), y.Evaluate(progress), z.Evaluate(progress));
    return data.startPos + LookRotation(data.targetPos - data.startPos) * (place * data.mirror);
}

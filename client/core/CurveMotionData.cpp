#include "client/core/CurveMotionData.h"

#include "engine/objects/Register.h"

REGISTER(CurveMotionData, Counted)
{
    c.Field<&CurveMotionData::startPos>("startPos");
    c.Field<&CurveMotionData::targetPos>("targetPos");
    c.Field<&CurveMotionData::useCurveScale>("useCurveScale");
    c.Field<&CurveMotionData::curveForward>("curveForward");
    c.Field<&CurveMotionData::curveRight>("curveRight");
    c.Field<&CurveMotionData::curveUp>("curveUp");
    c.Field<&CurveMotionData::curveScaleX>("curveScaleX");
    c.Field<&CurveMotionData::curveScaleY>("curveScaleY");
    c.Field<&CurveMotionData::curveScaleZ>("curveScaleZ");
    c.Field<&CurveMotionData::curve3DPosX>("curve3DPosX");
    c.Field<&CurveMotionData::curve3DPosY>("curve3DPosY");
    c.Field<&CurveMotionData::curve3DPosZ>("curve3DPosZ");
    c.Field<&CurveMotionData::mirror>("mirror");
}

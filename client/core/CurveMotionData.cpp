#include "client/core/CurveMotionData.h"

#include "engine/objects/Register.h"

REGISTER(CurveMotionData, Counted)
{
    using D = CurveMotionData;
    using Curves = MotionCurves::Curves;
    c.Field<&D::startPos>("m_StartPos", "startPos");
    c.Field<&D::targetPos>("m_TargetPos", "targetPos");
    c.Field<&D::useCurveScale>("useCurveScale");
    RegisterCurve<&D::curves, &Curves::curveFoward>(c, "curveForward");
    RegisterCurve<&D::curves, &Curves::curveRight>(c, "curveRight");
    RegisterCurve<&D::curves, &Curves::curveUp>(c, "curveUp");
    RegisterCurve<&D::curves, &Curves::curveScaleX>(c, "curveScaleX");
    RegisterCurve<&D::curves, &Curves::curveScaleY>(c, "curveScaleY");
    RegisterCurve<&D::curves, &Curves::curveScaleZ>(c, "curveScaleZ");
    RegisterCurve<&D::curves, &Curves::curve3DPosX>(c, "curve3DPosX");
    RegisterCurve<&D::curves, &Curves::curve3DPosY>(c, "curve3DPosY");
    RegisterCurve<&D::curves, &Curves::curve3DPosZ>(c, "curve3DPosZ");
    c.Field<&D::mirror>("mirror");
}

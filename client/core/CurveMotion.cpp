#include "client/core/CurveMotion.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(CurveMotion::UpdateMode)
{
    c.Value("Update", CurveMotion::UpdateMode::Update);
    c.Value("Simulation", CurveMotion::UpdateMode::Simulation);
}

REGISTER_ENUM(CurveMotion::CurveType)
{
    c.Value("Normal", CurveMotion::CurveType::Normal);
    c.Value("D3", CurveMotion::CurveType::D3);
}

REGISTER(CurveMotion, Component)
{
    using M = CurveMotion;
    using Curves = MotionCurves::Curves;
    c.Field<&M::m_UpdateMode>("m_UpdateMode", "updateMode");
    c.Field<&M::m_CurrentTime>("m_CurrentTime", "currentTime");
    c.Field<&M::m_TotalTime>("m_TotalTime", "totalTime");
    c.Field<&M::m_Speed>("m_Speed", "speed");
    c.Field<&M::m_StartPos>("m_StartPos", "startPos");
    c.Field<&M::m_TargetPos>("m_TargetPos", "targetPos");
    c.Field<&M::m_Target>("m_Target", "target");
    c.Field<&M::m_IsMotioning>("m_IsMotioning", "isMotioning");
    c.Field<&M::m_EnableRotate>("m_EnableRotate", "enableRotate");
    c.Field<&M::sportId>("sportId");
    c.Field<&M::useCurveScale>("useCurveScale");
    c.Field<&M::m_IsBack>("m_IsBack", "isBack");
    c.Field<&M::m_IsResetPosWhenDisable>("m_IsResetPosWhenDisable", "isResetPosWhenDisable");
    c.Field<&M::m_CurveType>("m_CurveType", "curveType");
    c.Field<&M::mirror>("mirror");
    c.Field<&M::drawGizmos>("drawGizmos");
    c.Field<&M::minMotionDistance>("minMotionDistance");
    c.Field<&M::maxMotionDistance>("maxMotionDistance");
    RegisterCurve<&M::curves, &Curves::curveFoward>(c, "curveForward");
    RegisterCurve<&M::curves, &Curves::curveRight>(c, "curveRight");
    RegisterCurve<&M::curves, &Curves::curveUp>(c, "curveUp");
    RegisterCurve<&M::curves, &Curves::curveScaleX>(c, "curveScaleX");
    RegisterCurve<&M::curves, &Curves::curveScaleY>(c, "curveScaleY");
    RegisterCurve<&M::curves, &Curves::curveScaleZ>(c, "curveScaleZ");
    RegisterCurve<&M::curves, &Curves::curve3DPosX>(c, "curve3DPosX");
    RegisterCurve<&M::curves, &Curves::curve3DPosY>(c, "curve3DPosY");
    RegisterCurve<&M::curves, &Curves::curve3DPosZ>(c, "curve3DPosZ");
    RegisterCurve<&M::curves, &Curves::curveRotateX>(c, "curveRotateX");
    RegisterCurve<&M::curves, &Curves::curveRotateY>(c, "curveRotateY");
    RegisterCurve<&M::curves, &Curves::curveRotateZ>(c, "curveRotateZ");
    c.Callback<&M::onPositionSet>("onPositionSet");
    c.Callback<&M::onRotateSet>("onRotateSet");
    c.Property<&M::transform>("cacheTransform");
    c.Operation<&M::SetSportData>("SetSportData");
    c.Operation<&M::Play>("Play");
    c.Operation<&M::Resert>("Resert");
    c.Operation<&M::SimulationUpdate>("SimulationUpdate");
    c.Operation<&M::ReCalcTime>("ReCalcTime");
    c.Operation<&M::GetMotionPos>("GetMotionPos");
    c.Operation<&M::GetMotionPos3DCurve>("GetMotionPos3DCurve");
    c.Operation<&M::GetRotateByCurve>("GetRotateByCurve");
}

REGISTER(GMEntityMotion, CurveMotion) {}

void CurveMotion::SetSportData(std::int32_t curveId)
{
    curves.Take(curveId);
}

void CurveMotion::Resert()
{
    m_Speed = minMotionDistance = maxMotionDistance = 0;
    m_EnableRotate = false;
    curves = {};
}

void CurveMotion::ReCalcTime()
{
    if (m_Speed > 0)
        m_TotalTime = glm::distance(target(), m_StartPos) / m_Speed;
}

void CurveMotion::Play()
{
    if (minMotionDistance != 0 || maxMotionDistance != 0)
        if (const float distance = glm::distance(m_StartPos, target());
            distance < minMotionDistance || distance > maxMotionDistance)
            return;
    m_CurrentTime = 0;
    m_IsMotioning = true;
    m_StartPos = transform()->localPosition();
    if (m_EnableRotate)
        m_TargetPos = m_StartPos;
    ReCalcTime();
    UpdateInternal(0);
}

void CurveMotion::Update()
{
    if (m_UpdateMode == UpdateMode::Update && m_IsMotioning)
        UpdateInternal(static_cast<float>(Clock::deltaTime()));
}

void CurveMotion::SimulationUpdate()
{
    if (m_UpdateMode == UpdateMode::Simulation)
        UpdateInternal(0);
}

void CurveMotion::OnDisable()
{
    if (m_IsResetPosWhenDisable)
        transform()->setLocalPosition(m_StartPos);
}

void CurveMotion::UpdateInternal(float deltaTime)
{
    m_CurrentTime += deltaTime;
    const float left = m_IsBack ? m_TotalTime - m_CurrentTime : m_CurrentTime;
    const float v = m_TotalTime > 0 ? std::clamp(left / m_TotalTime, 0.0f, 1.0f) : 0;
    // Listeners may end the motion's object.
    const Ref<CurveMotion> guard(this);
    const auto place = [&](Vector3 position)
    {
        if (onPositionSet)
            onPositionSet.Raise(position);
        else
            transform()->setLocalPosition(position);
    };
    if (m_CurveType == CurveType::D3)
    {
        Vector3 scale;
        place(GetMotionPos3DCurve(v, scale));
        if (guard)
            transform()->setLocalScale(scale);
    }
    else if (m_CurveType == CurveType::Normal)
        place(GetMotionPos(v));
    if (!guard)
        return;
    if (m_EnableRotate)
    {
        if (onRotateSet)
            onRotateSet.Raise(GetRotateByCurve(v));
        else
            transform()->setLocalEulerAngles(GetRotateByCurve(v));
    }
    if (guard && !(m_CurrentTime < m_TotalTime)) // a length that is no number ends it too
        m_IsMotioning = false;
}

Vector3 CurveMotion::GetMotionPos(float v) const
{
    return curves.PlaceBetween(m_StartPos, target(), mirror, v);
}

Vector3 CurveMotion::GetMotionPos3DCurve(float v, Vector3& scale) const
{
    scale = c_one;
    const std::optional<Vector3> at = curves.PlaceOnPath(v);
    if (!at)
        return c_zero;
    if (const auto size = Evaluated(curves->curveScaleX, curves->curveScaleY, curves->curveScaleZ, v))
        scale = *size;
    const Vector3 way = target() - m_StartPos;
    Vector3 place = *at;
    if (useCurveScale)
    {
        const auto end = [](const Curve& curve) { return curve.keys.back().value; };
        const float length = glm::length(
            Vector3(end(curves->curve3DPosX), end(curves->curve3DPosY), end(curves->curve3DPosZ)));
        // A shorter way shrinks the whole path, a longer one only stretches it.
        if (const float stretch = glm::length(way) / length; length > 0 && std::isfinite(stretch))
            place *= stretch < 1 ? Vector3(stretch) : Vector3(1, 1, stretch);
    }
    return m_StartPos + LookRotation(way) * (place * mirror);
}

Vector3 CurveMotion::GetRotateByCurve(float v) const
{
    return Evaluated(curves->curveRotateX, curves->curveRotateY, curves->curveRotateZ, v).value_or(c_zero);
}

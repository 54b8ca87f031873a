/*
 * Turns a progress value into a position, either relative to a line or on a free path. The curves
 * are copied on write: Take shares those of the library, and Own separates them before a change.
 */
#include "client/core/MotionCurves.h"

#include "client/core/XLogger.h"

const MotionCurves::Curves& MotionCurves::None()
{
    // One empty set serves every object without curves, so operator-> never yields null.
    static const Ref<Curves> s_none = New<Curves>();
    return *s_none;
}

MotionCurves::Curves& MotionCurves::Own()
{
    if (!m_curves)
        m_curves = New<Curves>();
    else if (m_curves->handle()->strong > 1)
        m_curves = New<Curves>(*m_curves);
    return *m_curves;
}

bool MotionCurves::Take(std::int32_t curveId, std::string_view who)
{
    const SportLibrary* library = SportLibrary::GetCurvelibrary();
    const SportLibrary::SportCurveObject* entry = library ? library->GetCurve(curveId) : nullptr;
    if (entry && entry->sportCurve)
    {
        m_curves = entry->sportCurve;
        return true;
    }
    XLogger::ERROR_Format(library ? "{1}.PlaySport 曲线数据不存在！ curveId={0}"
                                  : "{1}.PlaySport 曲线运动库不存在！ curveId={0}",
                          curveId, who);
    return false;
}

bool MotionCurves::Lead(bool isPath) const
{
    // A path needs all three position curves, while a line needs only the forward curve; sideways
    // or upward curves alone do not count.
    return isPath ? PlaceOnPath(0).has_value() : operator->()->curveFoward.length() > 0;
}

Vector3 MotionCurves::PlaceBetween(Vector3 start, Vector3 target, Vector3 mirror, float progress) const
{
    // From (0,0,0) to (10,0,0), a forward value of 0.5 gives x = 5; an upward value of 1 with
    // mirror.y = 2 then adds 2 to y.
    const Curves& curves = *operator->();
    const Vector3 way = target - start;
    Vector3 place(0);
    if (curves.curveFoward.length() > 0)
        place = start + way * curves.curveFoward.Evaluate(progress);
    if (curves.curveRight.length() > 0)
        place += LookRotation(way) * Vector3(mirror.x, 0, 0) * curves.curveRight.Evaluate(progress);
    if (curves.curveUp.length() > 0)
        place.y += mirror.y * curves.curveUp.Evaluate(progress);
    return place;
}

std::optional<Vector3> MotionCurves::PlaceOnPath(float progress) const
{
    const Curves& curves = *operator->();
    return Evaluated(curves.curve3DPosX, curves.curve3DPosY, curves.curve3DPosZ, progress);
}

std::optional<Vector3> Evaluated(const Curve& x, const Curve& y, const Curve& z, float progress)
{
    if (x.length() == 0 || y.length() == 0 || z.length() == 0)
        return std::nullopt;
    return Vector3(x.Evaluate(progress), y.Evaluate(progress), z.Evaluate(progress));
}

#pragma once

#include "client/core/SportLibrary.h"
#include "engine/objects/Class.h"
#include "engine/objects/Math.h"

/// Curves of a motion. They are shared with the library and with copies until one of them is set.
class MotionCurves
{
public:
    using Curves = SportLibrary::SportCurve;

    const Curves* operator->() const { return m_curves ? m_curves.get() : &None(); }
    /// Copy for changes.
    Curves& Own();
    /// Takes the curves of a library entry. An unknown id changes nothing and logs an error of `who`.
    bool Take(std::int32_t curveId, std::string_view who = "CurveMotion");

    /// Whether they define a motion: relative to a line, or on a path of their own.
    bool Lead(bool isPath) const;
    /// Position relative to the straight line between the points.
    Vector3 PlaceBetween(Vector3 start, Vector3 target, Vector3 mirror, float progress) const;
    /// Position on the path of the three position curves; empty when one is missing.
    std::optional<Vector3> PlaceOnPath(float progress) const;

private:
    static const Curves& None();

    Ref<Curves> m_curves;
};

/// Values of three curves; empty when one of them is missing.
std::optional<Vector3> Evaluated(const Curve& x, const Curve& y, const Curve& z, float progress);

/// Registers one of the curves like a field of the class.
template <auto Member, Curve MotionCurves::Curves::*Which, class T>
void RegisterCurve(ClassBuilder<T>& c, std::string_view name)
{
    c.template Property<[](T& self) -> const Curve& { return (self.*Member).operator->()->*Which; },
                        [](T& self, const Curve& curve) { (self.*Member).Own().*Which = curve; }>(
        name, Marks::ReadWrite | Marks::Content);
}

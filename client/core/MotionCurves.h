#pragma once

#include "client/core/SportLibrary.h"
#include "engine/objects/Class.h"
#include "engine/objects/Math.h"

/// The curves that a motion follows. It shares them with the library and with its copies until one of them is set.
class MotionCurves
{
public:
    using Curves = SportLibrary::SportCurve;

    const Curves* operator->() const { return m_curves ? m_curves.get() : &None(); }
    /// To write to.
    Curves& Own();
    /// Those of the library's entry. Without one they stay as they are, and an error of `who` goes to the log.
    bool Take(std::int32_t curveId, std::string_view who = "CurveMotion");

    /// Whether they lead anywhere: along a line, or on a path of their own.
    bool Lead(bool isPath) const;
    /// Along the line between the points, and aside and above it.
    Vector3 PlaceBetween(Vector3 start, Vector3 target, Vector3 mirror, float progress) const;
    /// On the path that the three position curves draw; none without all of them.
    std::optional<Vector3> PlaceOnPath(float progress) const;

private:
    static const Curves& None();

    Ref<Curves> m_curves;
};

/// The value of three curves at once; none when one of them is missing.
std::optional<Vector3> Evaluated(const Curve& x, const Curve& y, const Curve& z, float progress);

/// Registers one of a class's curves like a field of the class.
template <auto Member, Curve MotionCurves::Curves::*Which, class T>
void RegisterCurve(ClassBuilder<T>& c, std::string_view name)
{
    c.template Property<[](T& self) -> const Curve& { return (self.*Member).operator->()->*Which; },
                        [](T& self, const Curve& curve) { (self.*Member).Own().*Which = curve; }>(
        name, Marks::ReadWrite | Marks::Content);
}

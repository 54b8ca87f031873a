/*
 * Keeps a list of curve sets with ids and offers scripts the operations to find, add, copy and
 * remove them. Every addition here goes through AddCurve(bool), which assigns the id and creates
 * an empty SportCurve for the other methods to fill. The list holds a reference to each entry, and
 * the plain pointers handed out rely on it.
 */
#include "client/core/SportLibrary.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

REGISTER(SportLibrary::SportCurve, Counted)
{
    c.Field<&SportCurve::curveFoward>("curveFoward");
    c.Field<&SportCurve::curveUp>("curveUp");
    c.Field<&SportCurve::curveRight>("curveRight");
    c.Field<&SportCurve::curve3DPosX>("curve3DPosX");
    c.Field<&SportCurve::curve3DPosY>("curve3DPosY");
    c.Field<&SportCurve::curve3DPosZ>("curve3DPosZ");
    c.Field<&SportCurve::curveScaleX>("curveScaleX");
    c.Field<&SportCurve::curveScaleY>("curveScaleY");
    c.Field<&SportCurve::curveScaleZ>("curveScaleZ");
    c.Field<&SportCurve::curveRotateX>("curveRotateX");
    c.Field<&SportCurve::curveRotateY>("curveRotateY");
    c.Field<&SportCurve::curveRotateZ>("curveRotateZ");
    c.Operation<[](SportCurve& curves) { return New<SportCurve>(curves); }>("Clone");
}

REGISTER(SportLibrary::SportCurveObject, Counted)
{
    c.Field<&SportCurveObject::curveId>("curveId");
    c.Field<&SportCurveObject::desc>("desc");
    c.Field<&SportCurveObject::creatDate>("creatDate");
    c.Field<&SportCurveObject::sportCurve>("sportCurve");
    c.Field<&SportCurveObject::isBuilding>("isBuilding");
    // Copies the reference to the curves, so the clone shares its SportCurve with the original.
    // CopyData copies the curves themselves.
    c.Operation<[](SportCurveObject& entry) { return New<SportCurveObject>(entry); }>("Clone");
}

REGISTER(SportLibrary, Asset)
{
    c.Field<&SportLibrary::list>("list");
    c.Static<&SportLibrary::sl>("sl");
    c.Operation<&SportLibrary::GetCurvelibrary>("GetCurvelibrary");
    c.Operation<&SportLibrary::GetCurve>("GetCurve");
    c.Operation<Overload<Curve, Curve, Curve>(&SportLibrary::AddCurve)>("AddCurve");
    c.Operation<Overload<bool>(&SportLibrary::AddCurve)>("AddCurve");
    c.Operation<&SportLibrary::CopyData>("CopyData");
    c.Operation<&SportLibrary::AddTestCurve>("AddTestCurve");
    c.Operation<&SportLibrary::DelCurve>("DelCurve");
}

namespace
{
Curve RandomCurve()
{
    auto random = [] { return Random::Range(1.0f, 19.0f); };
    Curve curve = Curve::Linear(random(), random(), random(), random());
    for (int count = Random::Range(1, 20); count > 0; --count)
    {
        float at = Random::Range(10.0f, 99.0f);
        curve.AddKey(at, at);
    }
    return curve;
}
} // namespace

SportLibrary::SportCurveObject* SportLibrary::GetCurve(std::int32_t id) const
{
    // Null entries in the list are passed over.
    auto found =
        std::find_if(list.begin(), list.end(),
                     [id](const Ref<SportCurveObject>& entry) { return entry && entry->curveId == id; });
    return found == list.end() ? nullptr : found->get();
}

SportLibrary::SportCurveObject* SportLibrary::AddCurve(bool isBuilding)
{
    Ref<SportCurveObject> entry = New<SportCurveObject>();
    // Counts on from the last entry, not from the highest id: after 1, 2, 3, removing 3 makes the
    // next id 3 again.
    entry->curveId = list.empty() ? 1 : list.back()->curveId + 1;
    entry->creatDate =
        std::chrono::floor<std::chrono::milliseconds>(Clock::wallTime()).time_since_epoch().count();
    entry->sportCurve = New<SportCurve>();
    entry->isBuilding = isBuilding;
    list.push_back(entry);
    return entry;
}

SportLibrary::SportCurveObject* SportLibrary::AddCurve(Curve px, Curve py, Curve pz)
{
    // Entries made this way are not marked as being authored, so DelCurve may remove them.
    SportCurveObject* entry = AddCurve(false);
    entry->sportCurve->curve3DPosX = std::move(px);
    entry->sportCurve->curve3DPosY = std::move(py);
    entry->sportCurve->curve3DPosZ = std::move(pz);
    return entry;
}

void SportLibrary::CopyData(std::int32_t index, bool isBuilding)
{
    // `index` is an id, as GetCurve takes it, and not a position in the list. An unknown one
    // changes nothing.
    Ref<SportCurveObject> original = GetCurve(index);
    if (!original)
        return;
    SportCurveObject* copy = AddCurve(isBuilding);
    // The copy keeps the id and creation time that AddCurve gave it and takes over only the
    // description and curves.
    copy->desc = original->desc;
    if (original->sportCurve)
        *copy->sportCurve = *original->sportCurve;
}

void SportLibrary::AddTestCurve(bool isBuilding)
{
    // The other nine curves stay as AddCurve made them, without keys.
    SportCurve& curves = *AddCurve(isBuilding)->sportCurve;
    curves.curveFoward = RandomCurve();
    curves.curveRight = RandomCurve();
    curves.curveUp = RandomCurve();
}

Ref<SportLibrary::SportCurveObject> SportLibrary::DelCurve(std::int32_t id)
{
    // Holding a reference keeps the entry alive for the caller after the list has dropped its own.
    // An unknown id gives null.
    Ref<SportCurveObject> entry = GetCurve(id);
    if (entry && !entry->isBuilding)
        list.erase(std::find(list.begin(), list.end(), entry));
    return entry;
}

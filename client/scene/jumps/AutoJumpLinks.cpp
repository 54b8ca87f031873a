/*
 * Prepares a jump's trigger, path link and entry in its group, and calculates positions on the
 * flight curve. GetCorners reads the control points from the transforms, GetPosList turns them
 * into a list that is kept, and BezierTime gives the position for one moment of the jump. Both end
 * in the static Bezier functions, which depend on nothing but their arguments.
 */
#include "client/scene/jumps/AutoJumpLinks.h"

#include "client/core/Coordinates.h"
#include "client/scene/jumps/AutoJumpGroup.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/NavMeshAreas.h"
#include "engine/physics/OffMeshLink.h"
#include "engine/rendering/renderers/LineRenderer.h"

using Points = AutoJumpLinks::Points;

REGISTER(AutoJumpLinks, Component)
{
    using T = AutoJumpLinks;
    c.Field<&T::start>("start");
    c.Field<&T::end>("end");
    c.Field<&T::corners>("corners");
    c.Field<&T::pointLenth>("pointLenth");
    c.Field<&T::group>("group");
    c.Field<&T::configCode>("configCode");
    c.Operation<&T::GetCorners>("GetCorners");
    c.Operation<&T::GetPosList>("GetPosList");
    c.Operation<[](T&, float t, const Points& p) { return T::Bezier(t, p); }>("Bezier");
    c.Operation<[](T&, const Points& p, float totalNum) { return T::Bezier(p, totalNum); }>("Bezier");
    c.Operation<[](T&, const Points& p, float totalNum, Points& corners)
                { return corners = T::Bezier(p, totalNum); }>("Bezier");
    c.Operation<&T::BezierTime>("BezierTime");
    // The points passed here are ignored; the object's own control points are used.
    c.Operation<[](T& self, float curTime, float totalTime, const Points&)
                { return self.BezierTime(curTime, totalTime); }>("BezierTime");
    c.Operation<[](T& self, float curTime, float totalTime, float& y, float& z)
                { return Coordinates(self.BezierTime(curTime, totalTime), y, z); }>("BezierTimeLua");
}

void AutoJumpLinks::Start()
{
    if (auto* box = GetComponent<BoxCollider>())
        box->setTrigger(true);
    if (auto* line = GetComponent<LineRenderer>()) // shows authors the curve
        line->setEnabled(false);
    // The group's jumpFinish compares its steps with the size of this map, so each link that joins
    // or leaves changes when the row is finished.
    if (group)
        group->m_jumps.try_emplace(id(), this);
    MakeLink();
    sceneObject()->setLayer(Layers::Find("EtTrigger"));
    sceneObject()->tag = "SkipGate";
}

void AutoJumpLinks::MakeLink()
{
    nvOffLink = GetComponent<OffMeshLink>();
    // A link that already joins the same two transforms is reused. One with other ends is left as
    // it is, and a second link is added.
    if (!nvOffLink || nvOffLink->startTransform() != start || nvOffLink->endTransform() != end)
        nvOffLink = AddComponent<OffMeshLink>();
    nvOffLink->setStartTransform(start);
    nvOffLink->setEndTransform(end);
    nvOffLink->setArea(NavMeshAreas::Find("Walkable"));
    nvOffLink->setBiDirectional(false);
    nvOffLink->UpdatePositions();
}

void AutoJumpLinks::OnDestroy()
{
    if (group)
        group->m_jumps.erase(id());
}

const Points& AutoJumpLinks::GetCorners()
{
    // The same vector is refilled in each call, so a reference returned earlier shows the new
    // positions. Null transforms are skipped, which leaves fewer control points.
    controlPoints.clear();
    const auto add = [this](const Ref<Transform>& place)
    {
        if (place)
            controlPoints.push_back(place->position());
    };
    add(start);
    std::ranges::for_each(corners, add);
    add(end);
    return controlPoints;
}

const Points& AutoJumpLinks::GetPosList()
{
    // Transforms that move after the first call don't change this list.
    if (!posList)
        posList = Bezier(GetCorners(), static_cast<float>(pointLenth));
    return *posList;
}

Vector3 AutoJumpLinks::Bezier(float t, const Points& p)
{
    if (p.empty())
        return c_zero;
    Points left = p;
    // Blends neighbours until one point is left. For t = 0.5, the x values 0, 4, 4 become 2, 4 and
    // then 3. Working in place is fine because left[i + 1] still has its old value when left[i] is
    // written.
    while (left.size() > 1)
    {
        for (std::size_t i = 0; i + 1 < left.size(); ++i)
            left[i] = left[i] * (1 - t) + left[i + 1] * t;
        left.pop_back();
    }
    return left.front();
}

Points AutoJumpLinks::Bezier(const Points& p, float totalNum)
{
    constexpr float c_max = 10000;
    Points places;
    if (p.empty())
        return places;
    // A count of zero or less gives one step of 1, hence only the end point; the upper limit
    // bounds the length of the loop.
    const float step = totalNum > 0 ? 1 / std::min(totalNum, c_max) : 1;
    float t = 0;
    // t grows before it is used, which leaves out the start: a count of 4 gives 0.25, 0.5, 0.75
    // and 1.
    do
        places.push_back(Bezier(t += step, p));
    while (t < 1);
    return places;
}

Vector3 AutoJumpLinks::BezierTime(float curTime, float totalTime)
{
    const float time = totalTime > 0 ? totalTime : 1;
    // A time past the end stays at the end: 3 of 2 seconds gives 1. The control points of the last
    // GetCorners call are reused, so moved transforms count only after it is called again.
    return Bezier(std::min(curTime, time) / time, controlPoints.empty() ? GetCorners() : controlPoints);
}

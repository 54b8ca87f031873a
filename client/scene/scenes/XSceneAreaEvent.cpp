/*
 * Tests the target's position against a set of boxes every few frames, and raises a box's onChange
 * with true on entering and false on leaving. Add and Remove just queue their box; at the next
 * check TakeChanges brings the queues into m_AllAreas, then CheckEntering and CheckLeaving keep
 * m_EnterAreas in step with the target. Listeners run in the middle of these passes and may call
 * back into this class, so the loops hold their own reference to the current box and read the
 * lists afresh. Without a target no check runs and the queues wait.
 */
#include "client/scene/scenes/XSceneAreaEvent.h"

#include "client/core/PersistentObject.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(XSceneAreaEvent::XSceneArea, Counted)
{
    using Area = XSceneAreaEvent::XSceneArea;
    c.Callback<&Area::onChange>("onChange");
    c.Field<&Area::name>("name");
    c.Field<&Area::bounds>("bounds");
    c.Field<&Area::counter>("counter");
    c.Field<&Area::rateTime>("rateTime");
}

REGISTER(XSceneAreaEvent, Component)
{
    c.Static<&XSceneAreaEvent::s_TickFrameCount>("s_TickFrameCount");
    c.Property<&XSceneAreaEvent::instance>("instance");
    c.Property<&XSceneAreaEvent::target, &XSceneAreaEvent::setTarget>("target");
    c.Operation<&XSceneAreaEvent::Add>("Add");
    c.Operation<&XSceneAreaEvent::Remove>("Remove");
    c.Operation<&XSceneAreaEvent::Clear>("Clear");
}

XSceneAreaEvent* XSceneAreaEvent::instance()
{
    if (!m_Instance)
    {
        SceneObject* object = MakePersistentObject("XSceneAreaEvent");
        // The parent is optional; without it the object stays at the top level.
        if (const SceneObject* parent = Scenes::FindObject("virad"))
            object->transform()->SetParent(parent->transform());
        m_Instance = object->AddComponent<XSceneAreaEvent>();
    }
    return m_Instance;
}

XSceneAreaEvent::XSceneArea* XSceneAreaEvent::Add(const std::string& name, float x, float y, float z,
                                                  float sizeX, float sizeY, float sizeZ,
                                                  Action<bool> onChange, float rate)
{
    const Ref<XSceneArea> area = New<XSceneArea>();
    area->onChange = std::move(onChange);
    area->name = name;
    // Bounds takes a centre and half the size: x = 100 with sizeX = 10 covers 95 to 105.
    area->bounds = {{x, y, z}, Vector3(sizeX, sizeY, sizeZ) / 2.0f};
    area->counter = area->rateTime = rate;
    m_WaitAdd.push_back(area);
    // The reference in the list keeps the returned box alive after this method ends.
    return area;
}

void XSceneAreaEvent::Remove(XSceneArea* area)
{
    m_WaitRemove.emplace_back(area);
}

void XSceneAreaEvent::Clear()
{
    // Keeps boxes that a listener adds meanwhile.
    const Areas entered = std::exchange(m_EnterAreas, {});
    // All lists are emptied before the first listener runs, so what a listener adds lands in fresh
    // lists and isn't forgotten below.
    const Areas forgotten[] = {std::exchange(m_AllAreas, {}), std::exchange(m_WaitAdd, {})};
    m_WaitRemove.clear();
    for (const Ref<XSceneArea>& area : entered)
        area->onChange.Raise(false);
    for (const Areas& areas : forgotten)
        for (const Ref<XSceneArea>& area : areas)
            area->onChange = nullptr;
}

bool XSceneAreaEvent::Has(const Areas& areas, const XSceneArea* area)
{
    return std::find(areas.begin(), areas.end(), area) != areas.end();
}

bool XSceneAreaEvent::IsInside(const XSceneArea& area) const
{
    return area.bounds.Contains(m_target->position());
}

void XSceneAreaEvent::Update()
{
    // The lower bound of 1 avoids a division by zero. With 5, the checks fall on frames 5, 10, 15
    // and so on.
    if (!m_target || Clock::frameCount() % std::max<std::int32_t>(s_TickFrameCount, 1) != 0)
        return;
    TakeChanges();
    CheckEntering();
    CheckLeaving();
}

void XSceneAreaEvent::TakeChanges()
{
    for (const Ref<XSceneArea>& area : std::exchange(m_WaitRemove, {}))
    {
        // Both lists are searched, so a box added and removed between two checks is dropped before
        // it is ever tested. Unlike Clear, a removal doesn't report false for an entered box.
        if (std::erase(m_AllAreas, area) + std::erase(m_WaitAdd, area) > 0)
            area->onChange = nullptr;
        std::erase(m_EnterAreas, area);
    }
    for (Ref<XSceneArea>& area : std::exchange(m_WaitAdd, {}))
        m_AllAreas.push_back(std::move(area));
}

// Listeners may clear the lists and the target.

void XSceneAreaEvent::CheckEntering()
{
    // The size and the target are read anew on each pass, because a listener may have called Clear
    // or setTarget(nullptr), and IsInside needs a target.
    for (std::size_t i = 0; i < m_AllAreas.size() && m_target; ++i)
    {
        const Ref<XSceneArea> area = m_AllAreas[i];
        const bool isLimited = area->rateTime > 0;
        if (!IsInside(*area) || Has(m_EnterAreas, area))
        {
            if (isLimited && area->counter <= area->rateTime)
                area->counter += static_cast<float>(Clock::deltaTime());
            continue;
        }
        if (isLimited && area->counter <= area->rateTime)
            continue;
        if (isLimited)
            area->counter = 0;
        // Listed before the listener runs, so that a Clear called from within it also reports
        // false for this box.
        m_EnterAreas.push_back(area);
        area->onChange.Raise(true);
    }
}

// Runs after CheckEntering, so a target that moves from one box to another between two checks gets
// true for the new box before false for the old one.
void XSceneAreaEvent::CheckLeaving()
{
    for (std::size_t i = 0; i < m_EnterAreas.size() && m_target;)
    {
        const Ref<XSceneArea> area = m_EnterAreas[i];
        if (IsInside(*area))
        {
            ++i;
            continue;
        }
        // The next box moves into this place, so i stays: when A leaves {A, B, C}, B is at index
        // 0. Erasing first also keeps a Clear in the listener from reporting the box twice.
        m_EnterAreas.erase(m_EnterAreas.begin() + static_cast<std::ptrdiff_t>(i));
        area->onChange.Raise(false);
    }
}

/*
 * Keeps the navigation mesh's record of a link in step with the component. Each setter stores its
 * value and passes the whole link to `NavMeshWorld` again, as enabling does; disabling takes it
 * out. Nothing here watches the two transforms, so code that moves one calls `UpdatePositions`
 * afterwards.
 */
#include "engine/physics/OffMeshLink.h"

#include "engine/objects/Register.h"
#include "engine/physics/NavMeshWorld.h"

REGISTER(OffMeshLink, Component)
{
    c.Property<&OffMeshLink::startTransform, &OffMeshLink::setStartTransform>("startTransform", Marks::All);
    c.Property<&OffMeshLink::endTransform, &OffMeshLink::setEndTransform>("endTransform", Marks::All);
    c.Property<&OffMeshLink::biDirectional, &OffMeshLink::setBiDirectional>("biDirectional", Marks::All);
    c.Property<&OffMeshLink::area, &OffMeshLink::setArea>("area", Marks::All);
    c.Operation<&OffMeshLink::UpdatePositions>("UpdatePositions");
}

void OffMeshLink::setStartTransform(Ref<Transform> start)
{
    m_start = std::move(start);
    UpdatePositions();
}

void OffMeshLink::setEndTransform(Ref<Transform> end)
{
    m_end = std::move(end);
    UpdatePositions();
}

void OffMeshLink::setBiDirectional(bool both)
{
    m_biDirectional = both;
    UpdatePositions();
}

void OffMeshLink::setArea(int area)
{
    m_area = area;
    UpdatePositions();
}

void OffMeshLink::UpdatePositions()
{
    // A disabled link just stores its values; `OnEnable` passes them on later.
    if (isActiveAndEnabled())
        NavMeshWorld::SetLink(*this);
}

void OffMeshLink::OnEnable()
{
    NavMeshWorld::SetLink(*this);
}

void OffMeshLink::OnDisable()
{
    NavMeshWorld::RemoveLink(*this);
}

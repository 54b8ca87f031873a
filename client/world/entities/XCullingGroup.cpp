/*
 * Gives each joined object one slot, which is both the index of its sphere in the engine's culling
 * group and of its entry in m_ICullings. Positions go in through UpdateBoundingSphere; events come
 * back through OnStateChanged, which turns the slot into the object again. m_ObjectToIndexDic
 * holds the opposite way, from object to slot, and has to change together with m_ICullings. An
 * object must be added before its sphere can be moved or queried, and XCullingBehaviour shows that
 * order: join in Start, move in Update, leave in OnDestroy.
 */
#include "client/world/entities/XCullingGroup.h"

#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(XCullingGroup::ICulling) {}

REGISTER(XCullingGroup, Component)
{
    using Group = XCullingGroup;
    using Places = std::vector<std::int32_t>;
    c.Field<&Group::gizmoDraw>("gizmoDraw");
    c.Callback<&Group::onVisibleEvent>("onVisibleEvent");
    c.Callback<&Group::onDistanceEvent>("onDistanceEvent");
    c.Property<&Group::cullingGroup>("cullingGroup");
    c.Property<&Group::distances, &Group::setDistances>("distances");
    c.Property<&Group::targetCamera, &Group::setTargetCamera>("targetCamera");
    c.Property<&Group::referenceTransform, &Group::setReferenceTransform>("referenceTransform");
    c.Operation<&Group::AddCullingObject>("AddCullingObject");
    c.Operation<&Group::RemoveCullingObject>("RemoveCullingObject");
    c.Operation<&Group::UpdateBoundingSphere>("UpdateBoundingSphere");
    c.Operation<&Group::IsVisible>("IsVisible");
    c.Operation<&Group::GetDistance>("GetDistance");
    c.Operation<&Group::GetCullingObjectByIndex>("GetCullingObjectByIndex");
    // Scripts get their own copy of the first `count` slots, because the shared list keeps its
    // full size and is overwritten by the next query.
    c.Operation<[](Group& group, bool visible, Ref<Shared<Places>>& result, std::int32_t firstIndex)
                {
                    Places* places = nullptr;
                    const std::int32_t count = group.QueryIndices(visible, places, firstIndex);
                    result = New<Shared<Places>>(Places(places->begin(), places->begin() + count));
                    return count;
                }>("QueryIndices");
    c.Operation<&Group::Clear>("Clear");
    c.Operation<&Group::Dispose>("Dispose");
}

REGISTER(XCullingBehaviour, Component)
{
    c.Interface<XCullingGroup::ICulling>();
    c.Field<&XCullingBehaviour::radius>("radius");
    c.Field<&XCullingBehaviour::group>("group");
    c.Property<&XCullingBehaviour::cullingGroup>("cullingGroup");
}

namespace
{
// Position of the spheres that belong to no object. The group is told to test all slots, used or
// not, so the empty ones must lie far from any view.
constexpr Vector3 c_parked(0, -999999, 0);

// For log messages only. Gives an empty name for null and for a participant that is no Object.
std::string NameOf(XCullingGroup::ICulling* object)
{
    const auto* known = dynamic_cast<const Object*>(object);
    return known ? known->name() : "";
}
} // namespace

// All lists get their full size here and keep it, so a slot number below m_CapacitySize is a valid
// index in each of them.
void XCullingGroup::OnCreate()
{
    m_BoundingSpheres = New<CullingGroup::Spheres>();
    m_BoundingSpheres->items.assign(m_CapacitySize, BoundingSphere{c_parked, 0});
    m_ICullings.resize(m_CapacitySize);
    m_QueryResult.resize(m_CapacitySize);
    m_CullingGroup = New<CullingGroup>();
    m_CullingGroup->onStateChanged.Add(this, &XCullingGroup::OnStateChanged);
    m_CullingGroup->SetBoundingSpheres(m_BoundingSpheres);
    m_CullingGroup->SetBoundingSphereCount(m_CapacitySize);
    m_CullingGroup->SetBoundingDistances(m_Distances);
    // Hands over a camera that was set before the group existed; the setter could only remember it
    // then.
    setTargetCamera(m_TargetCamera);
}

void XCullingGroup::Dispose()
{
    if (!m_CullingGroup)
        return;
    m_CullingGroup->onStateChanged.Remove(this, &XCullingGroup::OnStateChanged);
    m_CullingGroup->Dispose();
}

void XCullingGroup::Update()
{
    if (m_CullingGroup && m_ReferenceTransform)
        m_CullingGroup->SetDistanceReferencePoint(m_ReferenceTransform);
}

void XCullingGroup::setDistances(std::vector<float> distances)
{
    m_Distances = std::move(distances);
    if (m_CullingGroup)
        m_CullingGroup->SetBoundingDistances(m_Distances);
}

// The first camera also becomes the reference for distances if there is none yet. A later camera
// leaves that reference as it is, so measuring from the new one takes a call of
// setReferenceTransform.
void XCullingGroup::setTargetCamera(Camera* camera)
{
    m_TargetCamera = camera;
    if (m_CullingGroup)
        m_CullingGroup->camera = camera;
    if (camera && !m_ReferenceTransform)
        setReferenceTransform(camera->transform());
}

void XCullingGroup::setReferenceTransform(Transform* reference)
{
    m_ReferenceTransform = reference;
    if (m_CullingGroup)
        m_CullingGroup->SetDistanceReferencePoint(m_ReferenceTransform);
}

std::int32_t XCullingGroup::IndexOf(ICulling* object) const
{
    const auto found = m_ObjectToIndexDic.find(object);
    return found == m_ObjectToIndexDic.end() ? -1 : found->second;
}

// Tries the slot after the last one filled, and searches for a gap only if that is taken. The
// first object gets slot 1; after slot 511 the next try is 512, which wraps to 0. The sphere stays
// where it was parked until the object calls UpdateBoundingSphere.
void XCullingGroup::AddCullingObject(ICulling* object)
{
    if (!object)
        return;
    std::int32_t next = m_CullinWpos + 1;
    if (next >= m_CapacitySize)
        m_CullinWpos = next = 0;
    if (IndexOf(object) >= 0)
        return Log::Error(
            Format("XCullingGroup::AddCullingObject m_ObjectToIndexDic exist. {0}", NameOf(object)));
    if (m_ICullings[static_cast<std::size_t>(next)])
    {
        const auto free =
            std::ranges::find_if(m_ICullings, [](const Ref<ICulling>& place) { return !place; });
        // No gap means that 512 objects have joined. The object is then not told of any group, so
        // its cullingGroup() doesn't change.
        if (free == m_ICullings.end())
            return Log::Error(Format("XCullingGroup::AddCullingObject Sapce() failed. {0}", m_CullinWpos));
        next = static_cast<std::int32_t>(free - m_ICullings.begin());
    }
    m_CullinWpos = next;
    m_ICullings[static_cast<std::size_t>(next)] = object;
    m_ObjectToIndexDic[object] = next;
    m_CullingGroup->ResetIndex(next); // events of the slot's previous object don't count
    object->setCullingGroup(this);
}

// The slot is emptied before the object is told, so an event that still arrives for it finds no
// object and is dropped.
void XCullingGroup::RemoveCullingObject(ICulling* object)
{
    const std::int32_t index = IndexOf(object);
    if (index < 0)
        return Log::Error(Format("XCullingGroup::RemoveCullingObject idx range invalid. {0}:{1}  {2}", index,
                                 m_CullinWpos, NameOf(object)));
    sphere(index).position = c_parked;
    m_ICullings[static_cast<std::size_t>(index)] = nullptr;
    m_ObjectToIndexDic.erase(object);
    object->setCullingGroup(nullptr);
}

void XCullingGroup::UpdateBoundingSphere(ICulling* object, Vector3 position, float radius)
{
    const std::int32_t index = IndexOf(object);
    if (index < 0)
        return Log::Error(Format("XCullingGroup::UpdateBoundingSphere idx range invalid. {0}:{1}  {2}", index,
                                 m_CullinWpos, NameOf(object)));
    sphere(index) = {position, radius};
}

// Answers false for an object outside the group, too, and logs an error for it.
bool XCullingGroup::IsVisible(ICulling* object) const
{
    const std::int32_t index = IndexOf(object);
    if (index >= 0)
        return m_CullingGroup->IsVisible(index);
    Log::Error(Format("XCullingGroup::IsVisible idx range invalid. {0}:{1}  {2}", index, m_CullinWpos,
                      NameOf(object)));
    return false;
}

std::int32_t XCullingGroup::GetDistance(ICulling* object) const
{
    const std::int32_t index = IndexOf(object);
    if (index >= 0)
        return m_CullingGroup->GetDistance(index);
    Log::Error(Format("XCullingGroup::GetDistance idx range invalid. {0}:{1}  {2}", index, m_CullinWpos,
                      NameOf(object)));
    return -1;
}

// Null without an error is an empty slot; null with an error is a number outside the list.
XCullingGroup::ICulling* XCullingGroup::GetCullingObjectByIndex(std::int32_t idx) const
{
    if (idx >= 0 && idx < std::ssize(m_ICullings))
        return m_ICullings[static_cast<std::size_t>(idx)];
    Log::Error(
        Format("XCullingGroup::GetCullingObjectByIndex idx range invalid. {0}:{1} ", idx, m_CullinWpos));
    return nullptr;
}

// `result` points to the group's own list, of which only the first returned number of entries
// count. They hold until the next query.
std::int32_t XCullingGroup::QueryIndices(bool visible, std::vector<std::int32_t>*& result,
                                         std::int32_t firstIndex)
{
    result = &m_QueryResult;
    return m_CullingGroup ? m_CullingGroup->QueryIndices(visible, m_QueryResult, std::max(firstIndex, 0)) : 0;
}

// Slots are handed out from 1 again, as in a new group.
void XCullingGroup::Clear()
{
    m_CullinWpos = 0;
    m_ObjectToIndexDic.clear();
    std::ranges::fill(m_ICullings, nullptr);
}

// One event can report both changes: visibility is passed on first, then distance. With the limits
// 2, 5 and 10, a move from band 0 to band 2 calls OnXCullingDistance(2, 3).
void XCullingGroup::OnStateChanged(CullingEvent event)
{
    const Ref<ICulling> object = m_ICullings[static_cast<std::size_t>(event.index)];
    if (!object)
        return;
    if (event.hasBecomeVisible() || event.hasBecomeInvisible())
    {
        object->OnXCullingVisible(event.isVisible);
        onVisibleEvent.Raise(dynamic_cast<Counted*>(object.get()), event.isVisible);
    }
    // The object is tested again because the calls above ran code of the object and of the
    // listeners.
    if (object && event.previousDistance != event.currentDistance && !m_Distances.empty())
    {
        const auto limits = static_cast<std::int32_t>(m_Distances.size());
        object->OnXCullingDistance(event.currentDistance, limits);
        onDistanceEvent.Raise(dynamic_cast<Counted*>(object.get()), event.currentDistance, limits);
    }
}

void XCullingBehaviour::Start()
{
    if (group)
        group->AddCullingObject(this);
}

// m_cullingGroup is set only once the group has accepted the object. Testing it keeps an object
// that found the group full from logging an error in every frame.
void XCullingBehaviour::Update()
{
    if (group && m_cullingGroup)
        group->UpdateBoundingSphere(this, transform()->position(), radius);
}

void XCullingBehaviour::OnDestroy()
{
    if (group && m_cullingGroup)
        group->RemoveCullingObject(this);
}

// With three limits, bands 0, 1 and 2 give 0, 0.5 and 1; band 3, beyond the last limit, would give
// 1.5 and is clamped to 1. A single limit would divide by zero, so it stays green.
void XCullingBehaviour::OnXCullingDistance(std::int32_t lod, std::int32_t lodMax)
{
    auto* renderer = GetComponent<Renderer>();
    if (!renderer)
        return;
    const float far = lodMax <= 1 ? 0 : Clamp01(float(lod) / float(lodMax - 1));
    PropertyBlock block;
    block.SetColor("_Color", {far, 1 - far, 0, 1});
    renderer->SetPropertyBlock(&block);
}

/*
 * Tells listeners when bounding spheres enter or leave a camera's view or move to another distance
 * band. Each group puts a weak reference to itself into s_groups, and the frame's culling phase
 * runs EvaluateAll over that list. An evaluation compares the spheres in use with their stored
 * states, saves the new states and then raises the events. IsVisible, GetDistance and QueryIndices
 * read the stored states and compute nothing anew.
 */
#include "engine/rendering/camera/CullingGroup.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Register.h"

REGISTER(BoundingSphere)
{
    c.Constructor<Vector3, float>();
    c.Field<&BoundingSphere::position>("position");
    c.Field<&BoundingSphere::radius>("radius");
}

REGISTER(CullingEvent)
{
    c.Field<&CullingEvent::index>("index");
    c.Field<&CullingEvent::isVisible>("isVisible");
    c.Field<&CullingEvent::wasVisible>("wasVisible");
    c.Field<&CullingEvent::currentDistance>("currentDistance");
    c.Field<&CullingEvent::previousDistance>("previousDistance");
    c.Property<&CullingEvent::hasBecomeVisible>("hasBecomeVisible");
    c.Property<&CullingEvent::hasBecomeInvisible>("hasBecomeInvisible");
}

REGISTER(CullingGroup, Counted)
{
    c.Field<&CullingGroup::enabled>("enabled");
    c.Field<&CullingGroup::camera>("camera");
    c.Callback<&CullingGroup::onStateChanged>("onStateChanged");
    c.Operation<&CullingGroup::SetBoundingSpheres>("SetBoundingSpheres");
    c.Operation<&CullingGroup::SetBoundingSphereCount>("SetBoundingSphereCount");
    c.Operation<&CullingGroup::SetBoundingDistances>("SetBoundingDistances");
    c.Operation<Overload<Ref<Transform>>(&CullingGroup::SetDistanceReferencePoint)>(
        "SetDistanceReferencePoint");
    c.Operation<Overload<Vector3>(&CullingGroup::SetDistanceReferencePoint)>("SetDistanceReferencePoint");
    c.Operation<&CullingGroup::IsVisible>("IsVisible");
    c.Operation<&CullingGroup::GetDistance>("GetDistance");
    c.Operation<&CullingGroup::QueryIndices>("QueryIndices");
    c.Operation<&CullingGroup::ResetIndex>("ResetIndex");
    c.Operation<&CullingGroup::Dispose>("Dispose");
}

namespace
{
std::vector<Weak<CullingGroup>> s_groups;

const AtStart s_joined = [] { Frame::Add(Phase::Culling, &CullingGroup::EvaluateAll); };
} // namespace

CullingGroup::CullingGroup()
{
    s_groups.emplace_back(this);
}

CullingGroup::~CullingGroup() = default;

void CullingGroup::EvaluateAll()
{
    // The destructor leaves its entry behind, so dead groups are dropped here.
    std::erase_if(s_groups, [](const Weak<CullingGroup>& group) { return !group; });
    // A listener may create a group, which appends to s_groups. An index survives the
    // reallocation, and the Ref keeps a group alive while its own events run.
    for (std::size_t i = 0; i < s_groups.size(); ++i)
        if (Ref<CullingGroup> group = s_groups[i].Lock())
            group->Evaluate();
}

int CullingGroup::BandOf(const State& state) const
{
    // Caps c_beyond, the band of a fresh state, at the number of limits. With limits 10 and 20 it
    // reads as band 2, like a sphere at distance 25, so a new sphere that is far and unseen raises
    // no event.
    return std::min(state.band, static_cast<int>(m_limits.size()));
}

void CullingGroup::Evaluate()
{
    // Returning here keeps the old states, so queries go on giving the last results.
    if (!enabled || !camera || !camera->sceneObject() || !m_spheres)
        return;
    Vector3 from = m_reference ? m_reference->position() : m_point;
    Frustum frustum = camera->frustum();
    const std::vector<BoundingSphere>& spheres = m_spheres->items;
    // Spheres that come into use start out invisible and beyond the last limit.
    m_states.resize(std::min<std::size_t>(std::max(m_count, 0), spheres.size()));

    // All are up to date before the first listener asks.
    m_events.clear();
    for (std::size_t i = 0; i < m_states.size(); ++i)
    {
        State& state = m_states[i];
        float distance = glm::distance(spheres[i].position, from);
        // The search needs ascending limits. With 10 and 20, distance 5 gives band 0, exactly 10
        // gives 1 and 25 gives 2.
        State now{Overlaps(frustum, spheres[i].position, spheres[i].radius),
                  static_cast<int>(std::upper_bound(m_limits.begin(), m_limits.end(), distance) -
                                   m_limits.begin())};
        if (now.visible != state.visible || now.band != BandOf(state))
            m_events.push_back({static_cast<int>(i), now.visible, state.visible, now.band, BandOf(state)});
        state = now;
    }
    for (std::size_t i = 0; i < m_events.size(); ++i)
        onStateChanged.Raise(m_events[i]);
}

void CullingGroup::SetDistanceReferencePoint(Vector3 point)
{
    // Evaluate prefers the transform, so it must go for the point to count.
    m_reference = nullptr;
    m_point = point;
}

bool CullingGroup::IsVisible(int index) const
{
    return index >= 0 && index < static_cast<int>(m_states.size()) && m_states[index].visible;
}

int CullingGroup::GetDistance(int index) const
{
    // An unknown index counts as beyond the last limit.
    return index >= 0 && index < static_cast<int>(m_states.size()) ? BandOf(m_states[index])
                                                                   : static_cast<int>(m_limits.size());
}

int CullingGroup::QueryIndices(bool visible, std::vector<int>& result, int first) const
{
    std::size_t found = 0;
    // `first` is the sphere to start from. Writing begins at result[0] and ends when the list is
    // full, as it is not enlarged here.
    for (std::size_t i = std::max(first, 0); i < m_states.size() && found < result.size(); ++i)
        if (m_states[i].visible == visible)
            result[found++] = static_cast<int>(i);
    return static_cast<int>(found);
}

void CullingGroup::ResetIndex(int index)
{
    if (index >= 0 && index < static_cast<int>(m_states.size()))
        m_states[index] = {};
}

void CullingGroup::Dispose()
{
    enabled = false;
    onStateChanged.Clear();
    m_spheres = nullptr;
    m_states.clear();
}

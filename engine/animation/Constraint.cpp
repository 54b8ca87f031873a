/*
 * Moves, turns or scales objects after their sources, in an order that follows from who depends on
 * whom. RunFrame begins a pass in which each active constraint first runs those that move its
 * sources or its own ancestors, then applies itself and notes where its sources were. Follow goes
 * through the order of that pass again and reapplies only constraints whose sources have moved
 * since. The derived classes decide in Apply which of position, rotation and scale they blend and
 * write.
 */
#include "engine/animation/Constraint.h"

#include "engine/animation/ActiveList.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(ConstraintSource)
{
    c.Field<&ConstraintSource::transform>("transform");
    c.Field<&ConstraintSource::weight>("weight");
    c.Field<&ConstraintSource::positionOffset>("positionOffset");
    c.Field<&ConstraintSource::rotationOffset>("rotationOffset");
}

REGISTER(Constraint, Component)
{
    c.Field<&Constraint::active>("active");
    c.Field<&Constraint::m_sources>("sources", Marks::Content);
    c.Field<&Constraint::restPosition>("restPosition");
    c.Field<&Constraint::restRotation>("restRotation");
    c.Field<&Constraint::restScale>("restScale");
    c.Property<&Constraint::sourceCount>("sourceCount");
    c.Operation<&Constraint::GetSource>("GetSource");
    c.Operation<&Constraint::SetSource>("SetSource");
    c.Operation<&Constraint::AddSource>("AddSource");
    c.Operation<&Constraint::RemoveSource>("RemoveSource");
    c.Operation<&Constraint::SetPositionOffset>("SetPositionOffset");
    c.Operation<&Constraint::SetRotationOffset>("SetRotationOffset");
}

REGISTER(ParentConstraint, Constraint) {}
REGISTER(PositionConstraint, Constraint) {}

REGISTER(ScaleConstraint, Constraint)
{
    c.Field<&ScaleConstraint::scaleOffset>("scaleOffset");
}

namespace
{
ActiveList<Constraint> s_running;
// Holds the enabled constraints by the object they sit on, of which one can have several. RunAbove
// uses it to find what moves an ancestor.
std::unordered_multimap<const SceneObject*, Constraint*> s_byObject;
// Raised before each pass, so the first has number 1 and a new constraint, with m_pass 0, does not
// count as done.
std::int64_t s_pass = 0;
std::vector<Ref<Constraint>> s_order; ///< of the last pass

/// The mean over the sources that count; false when there is none.
template <class F>
bool Blend(const std::vector<ConstraintSource>& sources, F&& add)
{
    float sum = 0;
    for (const ConstraintSource& source : sources)
        if (source.transform && source.weight > 0 && std::isfinite(source.weight))
        {
            sum += source.weight;
            // Weights 1, 1 and 2 give the parts 1, 0.5 and 0.5, which leaves shares of 0.25, 0.25
            // and 0.5 in the result. The first part is 1, so the caller's initial value drops out.
            add(source, source.weight / sum); // the part that this one has in the mean so far
        }
    return sum > 0;
}
} // namespace

void Constraint::OnEnable()
{
    s_running.Add(this);
    s_byObject.emplace(sceneObject(), this);
}

void Constraint::OnDisable()
{
    s_running.Remove(this);
    auto [first, last] = s_byObject.equal_range(sceneObject());
    // Other constraints may share the object, so only the entry of this one is erased. It must be
    // there, which holds as long as each OnDisable follows an OnEnable.
    s_byObject.erase(std::find_if(first, last, [&](const auto& one) { return one.second == this; }));
}

void Constraint::SetSource(int index, ConstraintSource source)
{
    // A negative index becomes a huge one in the cast, so at() throws for it as well.
    m_sources.at(static_cast<std::size_t>(index)) = std::move(source);
}

int Constraint::AddSource(ConstraintSource source)
{
    m_sources.push_back(std::move(source));
    return sourceCount() - 1;
}

void Constraint::SetTarget(Transform* target)
{
    // A null target also switches the constraint off, and a later target switches it on again.
    active = target;
    ConstraintSource source = m_sources.empty() ? ConstraintSource{} : m_sources.front();
    source.transform = target;
    if (m_sources.empty())
        AddSource(std::move(source));
    else
        SetSource(0, std::move(source));
}

void Constraint::RemoveSource(int index)
{
    m_sources.at(static_cast<std::size_t>(index)); // throws for one that is not there
    m_sources.erase(m_sources.begin() + index);
}

void Constraint::SetPositionOffset(int index, Vector3 offset)
{
    m_sources.at(static_cast<std::size_t>(index)).positionOffset = offset;
}

void Constraint::SetRotationOffset(int index, Vector3 degrees)
{
    m_sources.at(static_cast<std::size_t>(index)).rotationOffset = degrees;
}

void Constraint::RunFrame()
{
    ++s_pass;
    s_order.clear();
    s_running.ForEach([](Constraint& one) { one.Run(); });
}

void Constraint::Follow()
{
    // The order puts sources first, so a constraint moved here is noticed by those after it that
    // follow it.
    for (const Ref<Constraint>& one : s_order)
        if (one && one->isActiveAndEnabled() && one->isBehind())
            one->ApplyNow();
}

bool Constraint::isBehind() const
{
    // m_seen matches the sources by index. If their number has changed since the last evaluation,
    // the constraint waits for the next pass.
    if (!active || m_seen.size() != m_sources.size())
        return false;
    for (std::size_t i = 0; i < m_sources.size(); ++i)
        if (const Transform* source = m_sources[i].transform; source && source->localToWorld() != m_seen[i])
            return true;
    return false;
}

void Constraint::Run()
{
    // In a circle the one met first runs last.
    if (!active || m_pass == s_pass)
        return;
    // Marked before the recursion, which would not end otherwise. If A and B follow each other and
    // A is met first, B finds A marked and applies itself, then A does.
    m_pass = s_pass;
    for (const ConstraintSource& source : m_sources)
        RunAbove(source.transform);
    // An ancestor that moved later would carry this object away from the place it was just given.
    RunAbove(transform()->parent());
    ApplyNow();
    s_order.emplace_back(this);
}

void Constraint::ApplyNow()
{
    Apply();
    // Noted after Apply, so if a source hangs below this object, the move just made does not count
    // as a change. Null sources get an identity matrix to keep the indices aligned.
    m_seen.clear();
    for (const ConstraintSource& source : m_sources)
        m_seen.push_back(source.transform ? source.transform->localToWorld() : Matrix4(1));
}

void Constraint::RunAbove(const Transform* from)
{
    for (const Transform* at = from; at; at = at->parent())
    {
        // The loop holds iterators into s_byObject while other constraints run, so nothing called
        // from here may enable or disable a constraint.
        auto [first, last] = s_byObject.equal_range(at->sceneObject());
        for (; first != last; ++first)
            first->second->Run();
    }
}

bool Constraint::BlendPosition(Vector3& position) const
{
    return Blend(
        m_sources, [&](const ConstraintSource& source, float part)
        { position = glm::mix(position, source.transform->TransformPoint(source.positionOffset), part); });
}

bool Constraint::BlendRotation(Quaternion& rotation) const
{
    return Blend(m_sources,
                 [&](const ConstraintSource& source, float part)
                 {
                     Quaternion one = source.transform->rotation() * FromEuler(source.rotationOffset);
                     // The first source is taken as it is. Rotations are blended pair by pair, so
                     // with three or more sources the result can depend on their order.
                     rotation = part >= 1 ? one : Slerp(rotation, one, part);
                 });
}

bool Constraint::BlendScale(Vector3& scale) const
{
    return Blend(m_sources, [&](const ConstraintSource& source, float part)
                 { scale = glm::mix(scale, source.transform->lossyScale(), part); });
}

void ParentConstraint::Apply()
{
    Vector3 position{0};
    Quaternion rotation = c_identity;
    if (!BlendPosition(position) || !BlendRotation(rotation))
        return;
    transform()->setRotation(rotation);
    transform()->setPosition(position);
}

void PositionConstraint::Apply()
{
    Vector3 position{0};
    if (BlendPosition(position))
        transform()->setPosition(position);
}

void ScaleConstraint::Apply()
{
    Vector3 scale{1};
    if (!BlendScale(scale))
        return;
    scale *= scaleOffset;
    if (const Transform* parent = transform()->parent())
    {
        // The blended scale is a world scale, but a local one is set. Source scale 2, offset 1.5
        // and parent scale 0.5 give 3 / 0.5 = 6. An axis that the parent flattens to 0 gets 0
        // instead of a division by zero.
        Vector3 above = parent->lossyScale();
        for (int axis = 0; axis < 3; ++axis)
            scale[axis] = above[axis] == 0 ? 0 : scale[axis] / above[axis];
    }
    transform()->setLocalScale(scale);
}

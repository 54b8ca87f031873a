// Movement of effects, apart from following an anchor.

#include "client/avatar/parts/Bones.h"
#include "client/core/CurveMotionUlitity.h"
#include "client/world/effects/PEffect.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

namespace
{
/// Speed of the particles along an axis. A different value marks the stream as changed.
template <int Axis>
float Speed(PEffect& effect)
{
    return effect.stream.speed[Axis];
}
template <int Axis>
void SetSpeed(PEffect& effect, float speed)
{
    // Only the mark is set here. ApplyStream writes all three axes together, so changes to several
    // axes need just one write.
    if (std::exchange(effect.stream.speed[Axis], speed) != speed)
        effect.stream.isChanged = true;
}
} // namespace

EXTEND(PEffect)
{
    using E = PEffect;
    c.Operation<[](E& e, bool value) { e.isBoneEffect = value; }>("SetIsBoneEffectSign");
    c.Operation<[](E& e, bool value) { e.isFollowEffect = value; }>("SetIsFollowEffectSign");
    c.Operation<&E::Bone_Update_Position>("Bone_Update_Position");
    c.Operation<&E::SetSportData>("SetSportData");
    c.Operation<&E::SetFollowTarget>("SetFollowTarget");
    c.Operation<[](E& e, float time) { e.flight.seconds = time; }>("SetFollowingMoveTime");
    c.Operation<[](E& e, float x, float y, float z) {
        e.flight.step = {x, y, z};
    }>("SetFollowingMoveDirWhenNoTarget");
    c.Operation<[](E& e, bool sign) { e.flight.isHideWhenNoTarget = sign; }>("SetIsHideWhenNoTarget");
    c.Operation<&E::Following_Update_Position>("Following_Update_Position");
    c.Operation<&E::GetTargetEulerAngles>("GetTargetEulerAngles");
    c.Operation<&E::SetLineRenderData>("SetLineRenderData");
    c.Operation<&E::Tween_SetSpeed>("Tween_SetSpeed");
    c.Operation<&E::Tween_SetStartPos>("Tween_SetStartPos");
    c.Property<[](E& e) { return e.glide.isOn; }, [](E& e, bool on) { e.glide.isOn = on; }>("m_Tween_Dirt");
    // Unlike Tween_SetStartPos, this only stores the start: the effect is not moved and the glide
    // is not switched on.
    c.Property<[](E& e) { return e.glide.start; }, [](E& e, Vector3 from) { e.glide.start = from; }>(
        "m_Tween_Start_Pos");
    c.Property<[](E& e) { return e.glide.speed; }, [](E& e, float speed) { e.glide.speed = speed; }>(
        "m_Tween_Speed");
    c.Property<[](E& e) { return e.stream.isOn; },
               [](E& e, bool on)
               {
                   // Setting the present value again does nothing. A real switch marks the stream
                   // as changed, so that the speeds are written even if none of them changed while
                   // it was off.
                   if (std::exchange(e.stream.isOn, on) == on)
                       return;
                   e.stream.isChanged = true;
                   e.ApplyStream();
               }>("OverrideDirect");
    c.Property<&Speed<0>, &SetSpeed<0>>("MultiplierX");
    c.Property<&Speed<1>, &SetSpeed<1>>("MultiplierY");
    c.Property<&Speed<2>, &SetSpeed<2>>("MultiplierZ");
}

// Parts on bones

void PEffect::FindBones()
{
    // Set even if no part is found, so that Bone_Update_Position does not search the children
    // again on each call. The caller has to make sure that m_asset is there.
    m_hasBones = true;
    m_bones.clear();
    for (int i = 0; i < m_asset->childCount(); ++i)
    {
        Transform* child = m_asset->GetChild(i);
        std::string bone = BoneOfEffect(child->name());
        // The first usable child for a bone wins; later children with the same bone are left out
        // and are not moved by Bone_Update_Position.
        const bool isNew =
            std::ranges::find(m_bones, bone, &decltype(m_bones)::value_type::first) == m_bones.end();
        // Parts that are hidden by the present quality may be shown later.
        const bool isPart = child->sceneObject()->activeSelf() ||
                            std::ranges::any_of(m_QualityCtrlObjects, [&](const PEffectObjectLayerInfo& info)
                                                { return info.gameObject == child->sceneObject(); });
        if (isPart && isNew)
            m_bones.emplace_back(std::move(bone), child);
    }
}

void PEffect::Bone_Update_Position()
{
    if (!m_asset)
        return;
    if (!m_hasBones)
        FindBones();
    const GMEntity* owner = GetGMEntity();
    for (const auto& [bone, part] : m_bones)
    {
        // Without an entity, all parts go to m_ownerTarget. With one, a part with an empty bone
        // name goes to the entity's own transform and the others to their bones.
        const Transform* anchor = m_ownerTarget;
        if (owner)
            anchor =
                bone.empty() ? owner->transform() : owner->Utility_GetBoneByPart(defaultBonePart, bone, true);
        // A part that is gone or a bone that the entity lacks is passed over, and the other parts
        // still move.
        if (!part || !anchor)
            continue;
        part->setPosition(anchor->position());
        part->setRotation(anchor->rotation());
    }
}

// Flight to a point

void PEffect::SetSportData(std::int32_t curveId)
{
    flight.way.curves.Take(curveId, "PEffect");
}

void PEffect::SetFollowTarget(Vector3 targetPos)
{
    if (!m_gameObject || !IsPlace(targetPos))
        return;
    flight.way.targetPos = targetPos;
    // Brings the effect to its anchor first, so that the flight starts from its present place.
    // With the two steps swapped, startPos would hold an outdated position.
    Location_Update_Position();
    flight.way.startPos = transform()->position();
}

void PEffect::Following_Update_Position(float time)
{
    constexpr float c_reached = 0.1f;
    if (!m_gameObject)
        return;
    const Vector3 target = flight.way.targetPos;
    // Without a target, the effect either ends at once or moves on by flight.step. The step
    // applies per call and is not scaled by time.
    if (IsNone(target))
    {
        if (flight.isHideWhenNoTarget)
            m_isEnd = true;
        else if (IsPlace(transform()->position() + flight.step))
            transform()->Translate(flight.step, true);
        return;
    }
    const Vector3 at = CurveMotionUlitity::GetMotionPos(flight.way, time);
    if (!flight.way.curves.Lead(false) || !IsPlace(at)) // the curve is missing in the content
        return;
    // The position has to be set before the angles, because GetTargetEulerAngles measures the
    // direction from where the transform is now.
    transform()->setPosition(at);
    Vector3 angles;
    GetTargetEulerAngles(target.x, target.y, target.z, angles.x, angles.y, angles.z);
    transform()->setLocalEulerAngles(angles);
    // The flight ends within 0.1 of the target: at a distance of 0.05 it is over, at 0.2 it goes
    // on.
    if (glm::distance(at, target) < c_reached)
        m_isEnd = true;
}

void PEffect::GetTargetEulerAngles(float tx, float ty, float tz, float& x, float& y, float& z) const
{
    // Without an object, or without a distance to the target, there is no direction to look in,
    // and all three angles come out as zero.
    const Vector3 way = m_gameObject ? Vector3(tx, ty, tz) - transform()->position() : c_zero;
    const Vector3 angles = IsNone(way) ? c_zero : ToEuler(LookRotation(way));
    x = angles.x;
    y = angles.y;
    z = angles.z;
}

// Lines between two entities

void PEffect::SetLineRenderData(std::int32_t Enitiy1, std::int32_t Enitiy2, const std::string& BoneName1,
                                const std::string& BoneName2, float originalL, bool alpha)
{
    // Hidden until UpdateLine has placed both ends, so that no line shows at a wrong place before
    // that.
    if (m_gameObject)
        m_gameObject->SetActive(false);
    // Assigning the whole structure also resets the markers and line renderers of an earlier use,
    // which makes UpdateLine look them up again.
    m_line = {.isOn = true,
              .startEntity = Enitiy1,
              .targetEntity = Enitiy2,
              .startBone = BoneName1,
              .targetBone = BoneName2,
              .restLength = originalL,
              .isFading = alpha};
}

void PEffect::UpdateLine()
{
    if (!m_asset)
        return;
    const GMEntity* from = GMEntityManager::GetEntity(m_line.startEntity);
    const GMEntity* to = GMEntityManager::GetEntity(m_line.targetEntity);
    if (!from || !to)
    {
        // Nothing is left to draw. Its id and its time stay, by which it ends.
        Loader_Release();
        m_line = {};
        isCullingVisible = false;
        return;
    }
    // This pass only looks up the parts; the line is drawn from the next call on. The search
    // repeats until both markers and at least one line are found, and the object stays hidden so
    // long. The list is cleared first, as a repeated search would add the same lines again.
    if (!m_line.start || !m_line.target || m_line.lines.empty())
    {
        m_line.lines.clear();
        m_line.start = m_asset->Find("start_eff");
        m_line.target = m_asset->Find("target_eff");
        if (const Transform* lines = m_asset->Find("line_eff"))
            lines->sceneObject()->ForEachInChildren<LineRenderer>(true, [&](LineRenderer& line)
                                                                  { m_line.lines.emplace_back(&line); });
        return;
    }
    // With an empty bone name or a missing bone, the marker keeps its present position.
    const auto follow = [](Transform& marker, const GMEntity& entity, const std::string& bone)
    {
        if (const Transform* at = bone.empty() ? nullptr : entity.Utility_GetBoneByPart(0, bone, true))
            marker.setPosition(at->position());
    };
    follow(*m_line.start, *from, m_line.startBone);
    follow(*m_line.target, *to, m_line.targetBone);
    const float length = glm::distance(m_line.start->position(), m_line.target->position());
    // The line fades as it is stretched beyond its rest length: with a rest length of 5, a length
    // of 10 gives 0.5, while a length of 4 gives 1.25, which is clamped to 1. A length of zero
    // gives 1 and avoids the division.
    const float alpha = length > 0 ? Clamp01(m_line.restLength / length) : 1;
    for (const Ref<LineRenderer>& line : m_line.lines)
    {
        if (!line)
            continue;
        if (m_line.isFading && line->alphaKeyCount > 0)
            line->startColor = line->endColor = {1, 1, 1, alpha};
        // The markers were placed in world space; reading their local positions gives both ends in
        // the space of their parent.
        line->SetPositions({m_line.start->localPosition(), m_line.target->localPosition()});
    }
    // Comes last, so that the line appears only with its ends in place.
    if (!m_gameObject->activeSelf())
        m_gameObject->SetActive(true);
}

// Movement to the entity

void PEffect::Tween_SetSpeed(float sp)
{
    glide.speed = sp;
    glide.isOn = true;
}

void PEffect::Tween_SetStartPos(float x, float y, float z)
{
    if (!m_gameObject || !IsPlace({x, y, z}))
        return;
    glide.start = {x, y, z};
    transform()->setPosition(glide.start);
    glide.isOn = true;
}

void PEffect::UpdateGlide()
{
    // While the entity cannot be found, the glide pauses: neither the progress nor the position
    // changes.
    const GMEntity* owner = glide.isOn && m_gameObject ? GetGMEntity() : nullptr;
    if (!owner)
        return;
    // Progress is the share of the way covered, so speed is in ways per second, not in distance:
    // 0.5 takes two seconds however far the entity is.
    glide.progress += static_cast<float>(Clock::deltaTime()) * glide.speed;
    // The end point is read anew on each call, so the effect still arrives at an entity that
    // moves. An invalid position is skipped, but progress goes on and the effect still ends.
    if (const Vector3 at = Lerp(glide.start, owner->worldPosition(), glide.progress); IsPlace(at))
        transform()->setPosition(at);
    if (glide.progress >= 1)
        m_isEnd = true;
}

// Direction of the particles

void PEffect::ApplyStream()
{
    // The mark is cleared only after all tests have passed. If the component list is not valid
    // yet, the change stays pending for a later call.
    if (!stream.isOn || !stream.isChanged || !CheckComponentListVaild())
        return;
    stream.isChanged = false;
    // The ramp rises from 0 to 1 over the life of a particle and is multiplied by the speed: with
    // a speed of 3, a particle has 1.5 at half its life.
    const Curve ramp = Curve::Linear(0, 0, 1, 1);
    for (const Ref<ParticleSystem>& particles : m_particles)
        if (particles)
            particles->velocityOverLifetime = {true, true,           ramp,           ramp,
                                               ramp, stream.speed.x, stream.speed.y, stream.speed.z};
}

// Moved by a tween, along a curve, or together with another transform.

#include "client/world/entities/GMEntity.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace RirUdero;

// Moves an entity by a tween, by its CurveMotion component, or by copying another transform. Tween
// and curve both report positions to Motion_OnTweenSet, which checks them, puts them on the ground
// if asked, and writes the transform. Motion_Begin comes before a new motion is set up, so that
// two never write to the same entity. Attachment works apart from this: Move_SetAttachTarget
// stores the target and mode, and MoveSpecial_Update copies the pose.
EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Field<&E::Motion_isGround>("Motion_isGround");
    c.Property<&E::isMotioning>("isMotioning");
    c.Property<&E::tweener>("tweener");
    c.Property<&E::curveMotion>("curveMotion");
    c.Operation<&E::Motion_TweenPosition>("Motion_TweenPosition");
    c.Operation<&E::Motion_CurvePosition>("Motion_CurvePosition");
    c.Operation<&E::Motion_Curve_FollowTarget>("Motion_Curve_FollowTarget");
    c.Operation<&E::StopAllMotion>("StopAllMotion");
    c.Operation<&E::Move_SetAttachTarget>("Move_SetAttachTarget");
}

CurveMotion* GMEntity::curveMotion()
{
    // The component is found or added on first use, and the position callback is bound at that
    // moment. Without a game object and with nothing cached the result is null, which callers must
    // test.
    if (!m_CurveMotion && m_gameObject)
    {
        m_CurveMotion = m_gameObject->GetComponent<CurveMotion>();
        if (!m_CurveMotion)
            m_CurveMotion = m_gameObject->AddComponent<CurveMotion>();
        m_CurveMotion->onPositionSet = {this, &GMEntity::Motion_OnTweenSet};
    }
    return m_CurveMotion;
}

void GMEntity::StopAllMotion()
{
    // Reads the field and not curveMotion(), so stopping does not add a component to an entity
    // that has none.
    if (m_CurveMotion)
    {
        m_CurveMotion->Resert();
        m_CurveMotion->m_IsMotioning = false;
    }
    if (m_tweener)
        m_tweener->Kill();
    m_tweener = nullptr;
}

void GMEntity::Motion_Begin(bool isGround)
{
    // The old motion stops before the flags change, or it could go on writing positions under the
    // new ground setting.
    StopAllMotion();
    Motion_isGround = isGround;
    m_isMotioning = true;
}

void GMEntity::Motion_TweenPosition(float x, float y, float z, float duration, bool isGround,
                                    std::int32_t ease, float delay)
{
    const Vector3 target(x, y, z);
    // Tested before Motion_Begin, so a refused target leaves a running motion as it was.
    if (!m_gameObject || !IsPlace(target))
        return;
    Motion_Begin(isGround);
    m_tweener =
        Tweens::Vector(transform(), Callback<Vector3>([self = Ref(this)] { return self->localPosition(); }),
                       Action<Vector3>(this, &GMEntity::Motion_OnTweenSet), target, duration);
    m_tweener->setKey(transform());
    m_tweener->ease = static_cast<Ease>(ease);
    // A negative delay counts as none: -0.5 becomes 0, while 0.3 stays.
    m_tweener->delay = std::max(delay, 0.0f);
    m_tweener->onComplete = {this, &GMEntity::Motion_OnComplete};
}

void GMEntity::Motion_OnComplete()
{
    m_isMotioning = false;
    m_tweener = nullptr;
}

void GMEntity::Motion_OnTweenSet(Vector3 position)
{
    if (!m_gameObject || !IsPlace(position))
        return;
    if (Motion_isGround)
    {
        // The probe uses the new x and z but the entity's present height, so the motion's own y is
        // dropped. With the motion at y 10 and a floor at 2.5, the entity is set to 2.5.
        const auto floor = Move_GroundAt({position.x, localPosition().y, position.z}, Ground::floor());
        if (!floor)
            return StopAllMotion(); // it stays at the edge
        position.y = *floor;
    }
    transform()->setLocalPosition(position);
}

void GMEntity::Motion_PlayCurve(float duration, std::int32_t curveId, bool useCurveScale,
                                std::int32_t curveType, float mirror)
{
    // Callers must have called curveMotion() and tested it, as the pointer is used here without a
    // check.
    CurveMotion& motion = *m_CurveMotion;
    motion.m_TotalTime = duration;
    motion.useCurveScale = useCurveScale;
    motion.m_CurveType = static_cast<CurveMotion::CurveType>(curveType);
    motion.mirror = Vector3(mirror);
    motion.SetSportData(curveId);
    // Without a usable curve this takes back the true that Motion_Begin has set, and Play is not
    // reached.
    m_isMotioning = motion.curves.Lead(motion.m_CurveType == CurveMotion::CurveType::D3);
    if (!m_isMotioning) // content lacks the curve
        return;
    motion.Play();
    motion.setEnabled(true);
}

void GMEntity::Motion_CurvePosition(float x, float y, float z, float duration, std::int32_t curveId,
                                    bool isGround, bool useCurveScale, std::int32_t curveType, float mirror)
{
    const Vector3 target(x, y, z);
    if (!curveMotion() || !IsPlace(target))
        return;
    Motion_Begin(isGround);
    // A target left from an earlier follow must go, or it would stand beside the fixed position.
    m_CurveMotion->m_Target = nullptr;
    m_CurveMotion->m_TargetPos = target;
    Motion_PlayCurve(duration, curveId, useCurveScale, curveType, mirror);
}

void GMEntity::Motion_Curve_FollowTarget(Transform* target, float duration, std::int32_t curveId,
                                         bool isGround, bool useCurveScale, std::int32_t curveType,
                                         float mirror)
{
    if (!curveMotion() || !target)
        return;
    Motion_Begin(isGround);
    m_CurveMotion->m_Target = target;
    Motion_PlayCurve(duration, curveId, useCurveScale, curveType, mirror);
}

void GMEntity::Motion_Update()
{
    m_isMotioning = m_CurveMotion && m_CurveMotion->m_IsMotioning;
}

// With another transform.

void GMEntity::Move_SetAttachTarget(Transform* ts)
{
    // Read before the mode and the target are overwritten below, since both are needed to tell a
    // real detachment from a call that changes nothing.
    const bool wasAttached = m_MoveAttachSpecial_Target || m_Move_MoveMode == MoveMode::SPECIAL_ATTACHTARGET;
    if (ts)
        Move_Enter(MoveMode::SPECIAL_ATTACHTARGET);
    else if (m_Move_MoveMode == MoveMode::SPECIAL_ATTACHTARGET)
        m_Move_MoveMode = MoveMode::NONE;
    m_isLateUpdateEnabled = ts != nullptr;
    m_MoveAttachSpecial_Target = ts;
    if (ts || !wasAttached || !m_gameObject)
        return;
    const Vector3 at = worldPosition();
    // On detaching, the entity is set down: at height 4.2 over a floor at 1 it goes to 1 and keeps
    // x and z. Without ground it keeps the last copied pose.
    const std::optional<float> height = Move_GroundAt(at, Ground::floor());
    if (!height)
        return;
    transform()->setPosition({at.x, *height, at.z});
    transform()->setLocalRotation(YawOnly());
}

void GMEntity::MoveSpecial_Update()
{
    if (!m_MoveAttachSpecial_Target || !m_gameObject)
        return;
    // The world pose is copied as it is, with no offset.
    transform()->setPosition(m_MoveAttachSpecial_Target->position());
    transform()->setRotation(m_MoveAttachSpecial_Target->rotation());
}

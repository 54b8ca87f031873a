// Movement by a tween or along a curve.

#include "client/world/entities/GMEntity.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"
#include "engine/tweening/Tweens.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using M = EntityMotion;
    Through<&GMEntity::movement, &EntityMovement::motion> motion(c);
    motion.Field<&M::Motion_isGround>("Motion_isGround");
    motion.Property<&M::isMotioning>("isMotioning");
    motion.Property<&M::tweener>("tweener");
    motion.Property<&M::curveMotion>("curveMotion");
    motion.Operation<&M::Motion_TweenPosition>("Motion_TweenPosition");
    motion.Operation<&M::Motion_CurvePosition>("Motion_CurvePosition");
    motion.Operation<&M::Motion_Curve_FollowTarget>("Motion_Curve_FollowTarget");
    motion.Operation<&M::StopAllMotion>("StopAllMotion");
}

CurveMotion* EntityMotion::curveMotion()
{
    if (SceneObject* object = m_CurveMotion ? nullptr : m_entity.gameObject())
    {
        m_CurveMotion = object->GetComponent<CurveMotion>();
        if (!m_CurveMotion)
            m_CurveMotion = object->AddComponent<CurveMotion>();
        m_CurveMotion->onPositionSet = Action<Vector3>(&m_entity, [this](Vector3 at) { Place(at); });
    }
    return m_CurveMotion;
}

void EntityMotion::Release()
{
    StopAllMotion();
    if (m_CurveMotion)
        m_CurveMotion->setEnabled(false);
    m_CurveMotion = nullptr;
    m_isMotioning = Motion_isGround = false;
}

void EntityMotion::StopAllMotion()
{
    if (m_CurveMotion)
    {
        m_CurveMotion->Resert();
        m_CurveMotion->m_IsMotioning = false;
    }
    if (m_tweener)
        m_tweener->Kill();
    m_tweener = nullptr;
}

void EntityMotion::Begin(bool isGround)
{
    StopAllMotion();
    Motion_isGround = isGround;
    m_isMotioning = true;
    m_isCarrying = false;
}

void EntityMotion::Motion_TweenPosition(float x, float y, float z, float duration, bool isGround,
                                        std::int32_t ease, float delay)
{
    const Vector3 target(x, y, z);
    if (!m_entity.gameObject() || !IsPlace(target))
        return;
    Begin(isGround);
    Transform* body = m_entity.transform();
    m_tweener =
        Tweens::Vector(body, Callback<Vector3>([self = Ref(&m_entity)] { return self->localPosition(); }),
                       Action<Vector3>(&m_entity, [this](Vector3 at) { Place(at); }), target, duration);
    m_tweener->setKey(body);
    m_tweener->ease = static_cast<Ease>(ease);
    m_tweener->delay = std::max(delay, 0.0f);
    m_tweener->onStart = Action<>(&m_entity, [this] { m_isCarrying = true; });
    m_tweener->onComplete = Action<>(&m_entity,
                                     [this]
                                     {
                                         m_isMotioning = false;
                                         m_tweener = nullptr;
                                     });
}

void EntityMotion::Place(Vector3 position)
{
    if (!m_entity.gameObject() || !IsPlace(position))
        return;
    if (Motion_isGround)
    {
        const auto floor = m_entity.movement.turn.HeightAt(
            {position.x, m_entity.localPosition().y, position.z}, Ground::floor());
        if (!floor)
            return StopAllMotion(); // the entity stays at the edge
        position.y = *floor;
    }
    m_entity.transform()->setLocalPosition(position);
}

void EntityMotion::PlayCurve(float duration, std::int32_t curveId, bool useCurveScale, std::int32_t curveType,
                             float mirror)
{
    CurveMotion& motion = *m_CurveMotion;
    motion.m_TotalTime = duration;
    motion.useCurveScale = useCurveScale;
    motion.m_CurveType = static_cast<CurveMotion::CurveType>(curveType);
    motion.mirror = Vector3(mirror);
    motion.SetSportData(curveId);
    m_isMotioning = motion.curves.Lead(motion.m_CurveType == CurveMotion::CurveType::D3);
    if (!m_isMotioning) // the curve is missing in the content
        return;
    motion.Play();
    motion.setEnabled(true);
}

void EntityMotion::Motion_CurvePosition(float x, float y, float z, float duration, std::int32_t curveId,
                                        bool isGround, bool useCurveScale, std::int32_t curveType,
                                        float mirror)
{
    const Vector3 target(x, y, z);
    if (!curveMotion() || !IsPlace(target))
        return;
    Begin(isGround);
    m_CurveMotion->m_Target = nullptr;
    m_CurveMotion->m_TargetPos = target;
    PlayCurve(duration, curveId, useCurveScale, curveType, mirror);
}

void EntityMotion::Motion_Curve_FollowTarget(Transform* target, float duration, std::int32_t curveId,
                                             bool isGround, bool useCurveScale, std::int32_t curveType,
                                             float mirror)
{
    if (!curveMotion() || !target)
        return;
    Begin(isGround);
    m_CurveMotion->m_Target = target;
    PlayCurve(duration, curveId, useCurveScale, curveType, mirror);
}

void EntityMotion::Update()
{
    m_isMotioning = m_CurveMotion && m_CurveMotion->m_IsMotioning;
}

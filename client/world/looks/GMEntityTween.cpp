// Rotation towards a target, change of size, and distance to another entity.

#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Operation<Overload<Transform*, float, bool>(&E::Tween_FaceToTarget)>("Tween_FaceToTarget");
    c.Operation<Overload<Vector3, float, bool>(&E::Tween_FaceToTarget)>("Tween_FaceToTarget");
    c.Operation<[](E& e, float x, float y, float z, float time, bool isAxisY) {
        e.Tween_FaceToTarget({x, y, z}, time, isAxisY);
    }>("Tween_FaceToTargetPoint");
    c.Operation<&E::Tween_FaceToEntity>("Tween_FaceToEntity");
    c.Operation<&E::Tween_SetAngle>("Tween_SetAngle");
    c.Operation<&E::Tween_SetScale>("Tween_SetScale");
    c.Operation<&E::Tween_Release>("Tween_Release");
    c.Operation<&E::Utility_Distance>("Utility_Distance");
}

void GMEntity::Face(Quaternion rotation, float time)
{
    movement.turn.Aim(rotation, time); // scripts call the speed a time
    // A value that is not above 0, or is not a number, gets one update at once instead of waiting
    // for the next.
    if (!(time > 0))
        movement.turn.Update(1);
}

void GMEntity::Tween_FaceToTarget(Transform* ts, float time, bool isAxisY)
{
    // The local position is passed because the other overload subtracts localPosition() from it;
    // both have to refer to the same parent space.
    if (ts)
        Tween_FaceToTarget(ts->localPosition(), time, isAxisY);
}

void GMEntity::Tween_FaceToTarget(Vector3 tpos, float time, bool isAxisY)
{
    // Ends the turn in progress even if no new one follows.
    movement.turn.Move_StopRotaction();
    Vector3 direction = tpos - localPosition();
    // From (0, 0, 0) to (3, 4, 0) this leads to the direction (1, 0, 0). A target straight above
    // then leaves no direction, and the entity keeps its rotation.
    if (isAxisY)
        direction.y = 0;
    direction = Normalized(direction);
    if (!IsNone(direction))
        Face(LookRotation(direction), time);
}

void GMEntity::Tween_FaceToEntity(std::int32_t entityId, float time, bool isAxisY)
{
    if (const GMEntity* other = GMEntityManager::GetEntity(entityId))
        Tween_FaceToTarget(other->transform(), time, isAxisY);
}

void GMEntity::Tween_SetAngle(float anglex, float angley, float anglez, float time)
{
    if (IsPlace({anglex, angley, anglez}))
        Face(FromEuler(anglex, angley, anglez), time);
}

void GMEntity::Tween_SetScale(float x, float y, float z, float time, Ease ease)
{
    // The former tween goes first, since two would write the same scale; it ends even if the new
    // size is rejected below.
    if (m_scaleTween)
        m_scaleTween->Kill();
    m_scaleTween = nullptr;
    if (!m_gameObject || !IsPlace({x, y, z}))
        return;
    m_scaleTween = Tweens::Scale(*transform(), {x, y, z}, time);
    m_scaleTween->ease = ease;
}

void GMEntity::Tween_Release()
{
    if (m_gameObject)
        Tweens::Kill(transform());
    // Dropped so that Tween_SetScale doesn't call Kill on a tween that has already been killed.
    m_scaleTween = nullptr;
}

float GMEntity::Utility_Distance(std::int32_t entityId) const
{
    // An unknown id gives 0, the same as an entity at the same place, so callers have to check the
    // id if the difference matters.
    const GMEntity* other = GMEntityManager::GetEntity(entityId);
    return other ? glm::distance(worldPosition(), other->worldPosition()) : 0;
}

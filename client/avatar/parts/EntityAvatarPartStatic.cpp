#include "client/avatar/parts/EntityAvatarPartStatic.h"

#include "engine/animation/Constraint.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace RirUdero;

REGISTER(EntityAvatarPartStatic, Component) {}

void EntityAvatarPartStatic::SetStatic(bool b)
{
    staticPos.reset();
    staticAngles.reset();
    StartRoutine(ActiveParentConstraintCo(!b));
}

void EntityAvatarPartStatic::SetStaticPos(Vector3 position)
{
    if (IsFinite(position))
        staticPos = position;
}

void EntityAvatarPartStatic::SetStaticAngles(Vector3 degrees)
{
    if (IsFinite(degrees))
        staticAngles = degrees;
}

Ref<Routine> EntityAvatarPartStatic::ActiveParentConstraintCo(bool b)
{
    co_await NextFrame();
    co_await EndOfFrame(); // it has followed its bone
    staticPos = frame ? frame->InverseTransformPoint(transform()->position()) : transform()->position();
    staticAngles = frame ? ToEuler(glm::inverse(frame->rotation()) * transform()->rotation())
                         : transform()->eulerAngles();
    if (auto* constraint = GetComponent<ParentConstraint>())
        constraint->active = b;
    if (auto* constraint = GetComponent<ScaleConstraint>())
        constraint->active = b;
}

void EntityAvatarPartStatic::LateUpdate()
{
    if (staticPos)
        transform()->setPosition(frame ? frame->TransformPoint(*staticPos) : *staticPos);
    if (staticAngles)
        transform()->setRotation(frame ? frame->rotation() * FromEuler(*staticAngles)
                                       : FromEuler(*staticAngles));
}

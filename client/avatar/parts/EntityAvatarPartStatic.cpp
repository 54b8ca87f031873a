/*
 * Holds a part still by writing its recorded place back in each late update. SetStatic clears the
 * old place; the next LateUpdate only waits, and the one after it calls Record, which also
 * switches the constraints.
 */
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
    m_ConstraintsOn = !b;
    m_HasWaited = false;
}

void EntityAvatarPartStatic::SetStaticPos(Vector3 position)
{
    // A position that is not finite leaves the earlier one. One set while a recording is still due
    // is overwritten by it.
    if (IsFinite(position))
        staticPos = position;
}

void EntityAvatarPartStatic::SetStaticAngles(Vector3 degrees)
{
    if (IsFinite(degrees))
        staticAngles = degrees;
}

void EntityAvatarPartStatic::Record()
{
    staticPos = frame ? frame->InverseTransformPoint(transform()->position()) : transform()->position();
    // With the frame at 90 degrees and the part at 120 about the same axis, 30 is stored; when the
    // frame turns to 100, LateUpdate puts the part at 130.
    staticAngles = frame ? ToEuler(glm::inverse(frame->rotation()) * transform()->rotation())
                         : transform()->eulerAngles();
    if (auto* constraint = GetComponent<ParentConstraint>())
        constraint->active = *m_ConstraintsOn;
    if (auto* constraint = GetComponent<ScaleConstraint>())
        constraint->active = *m_ConstraintsOn;
    m_ConstraintsOn.reset();
}

void EntityAvatarPartStatic::LateUpdate()
{
    if (m_ConstraintsOn && std::exchange(m_HasWaited, true))
        Record();
    if (staticPos)
        transform()->setPosition(frame ? frame->TransformPoint(*staticPos) : *staticPos);
    if (staticAngles)
        transform()->setRotation(frame ? frame->rotation() * FromEuler(*staticAngles)
                                       : FromEuler(*staticAngles));
}

#pragma once

#include "client/core/CurveMotion.h"
#include "engine/tweening/Tween.h"

namespace RirUdero
{

/// What moves an entity instead of its own steps: a tween, a curve, or another transform.
struct Motions
{
    bool Motion_isGround = false;

protected:
    Ref<CurveMotion> m_CurveMotion;
    Ref<Tween> m_tweener;
    bool m_isMotioning = false;
    Ref<Transform> m_MoveAttachSpecial_Target;
    bool m_isLateUpdateEnabled = false;
    Ref<Tween> scaleTween;
};

} // namespace RirUdero

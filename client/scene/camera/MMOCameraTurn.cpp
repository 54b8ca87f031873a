// How the world camera turns: behind its target, towards an opponent, and to where the player wants it.

#include "client/scene/camera/MMOCamera.h"

bool MMOCamera::SwingBehindTarget(float deltaTime)
{
    if (!m_TailFollow || m_TailFollowRotateSpeed < 0.01f)
    {
        ResetTailingParam();
        return false;
    }
    delayTimer += deltaTime;
    if (delayTimer < m_DelayTime)
        return false;
    const float difference = Angle(transform()->forward(), m_Target->forward());
    if (!isResetingTailing && tempAnglesOffset <= 0)
        tempAnglesOffset = difference;
    if (tempAnglesOffset <= m_TailFollowAnglesOffest)
    {
        tempAnglesOffset = 0;
        EndSwingAtTarget();
        return false;
    }
    const bool isFast = tempAnglesOffset >= m_TailFollowAnglesOffestTwo;
    if (difference < (isFast ? m_TailFollowAnglesBackTwo : m_TailFollowAnglesBack))
    {
        ResetTailingParam();
        return false;
    }
    const Vector3 place = transform()->position();
    const bool hasMoved = glm::distance(place, lastTailPos) >= m_TailFollowEnabledDistance;
    if (hasMoved)
        Swing((isFast ? m_TailFollowRotateSpeedEx : m_TailFollowRotateSpeed) * deltaTime);
    lastTailPos = place;
    EndSwingAtTarget();
    return hasMoved;
}

void MMOCamera::Swing(float step)
{
    if (!std::exchange(isResetingTailing, true))
        targetAngel = m_Target->eulerAngles().y;
    // The shorter way round; beyond 0 it goes on below it, or comes from there.
    const float below = targetAngel > 0 ? targetAngel - 360 : 0;
    float& yaw = m_RotateAngles.y;
    if (yaw < 0)
        yaw += 360;
    if (yaw > targetAngel)
        yaw = yaw - targetAngel < 360 - yaw + targetAngel ? std::max(yaw - step, targetAngel)
                                                          : std::min(yaw - 360 + step, targetAngel);
    else
        yaw =
            targetAngel - yaw > yaw - below ? std::max(yaw - step, below) : std::min(yaw + step, targetAngel);
}

void MMOCamera::EndSwingAtTarget()
{
    if (isResetingTailing && m_RotateAngles.y == targetAngel)
        ResetTailingParam();
}

bool MMOCamera::LookAtAttackTarget()
{
    const Transform* opponent = attackTarget();
    if (!opponent || !m_AutoLookAttackTarget)
        return false;
    const Vector3 way = opponent->position() - m_Target->position();
    if (glm::length(way) < m_AttackToTargetDis)
        return false;
    const Quaternion look = LookRotation(way);
    m_RotateAngles.y = glm::degrees(glm::angle(look)) * glm::axis(look).y;
    isToPlayer = true;
    return true;
}

void MMOCamera::Turn(float deltaTime, bool isSwinging, bool isLooking)
{
    m_IsAutoOptimizeAttackViewing = false;
    // At a share of 0 a smooth turn would never end, unless a tween is about to raise it.
    const bool isTweened = tween && tween->running();
    const bool isAsked = turnSmoothing && (m_TurnSmoothing > 0 || isTweened);
    if (isAsked || (m_TurnSmoothing > 0 && !isSwinging))
        return TurnSmoothly(deltaTime, isLooking);
    const Quaternion pitch = FromEuler(m_RotateAngles.x, 0, 0);
    m_Pivot->setLocalRotation(
        m_TurnSmoothing > 0 ? Lerp(m_Pivot->localRotation(), pitch, m_TurnSmoothing * deltaTime) : pitch);
    transform()->setLocalRotation(FromEuler(0, m_RotateAngles.y, 0));
    if (turnSmoothing || (m_TurnSmoothing <= 0 && !isTweened))
        EndTurn();
}

/// At an even speed, from where the turn began. The steps do not depend on how far it is.
static void TurnEvenly(Transform& part, Quaternion to, float step, std::optional<Quaternion>& from,
                       float& progress)
{
    if (!from)
        from = part.localRotation();
    progress += step;
    part.setLocalRotation(Lerp(*from, to, progress));
    if (Angle(part.localRotation(), to) < 0.1f)
    {
        from.reset();
        progress = 0;
    }
}

void MMOCamera::TurnSmoothly(float deltaTime, bool isLooking)
{
    Transform &root = *transform(), &pivot = *m_Pivot;
    const Quaternion yaw = FromEuler(0, m_RotateAngles.y, 0);
    const Quaternion pitch = FromEuler(PitchToSeeAttackTarget(), 0, 0);
    const float step = m_TurnSmoothing * deltaTime;
    if (isLooking || isToPlayer)
    {
        // Slower the farther it has to turn.
        const float left = Clamp01(Angle(root.localRotation(), yaw) / 180);
        root.setLocalRotation(
            Lerp(root.localRotation(), yaw, m_AttackToTargetSpeed * deltaTime * (1 - left)));
        if (!isLooking && Angle(root.localRotation(), yaw) < 5)
            isToPlayer = false;
    }
    else if (m_isUniformVelocity)
        TurnEvenly(root, yaw, step, lastUniformVelocityQuaternion, progress);
    else
        root.setLocalRotation(Slerp(root.localRotation(), yaw, step));

    if (m_isUniformVelocity)
        TurnEvenly(pivot, pitch, step, lastUniformVelocityXQuaternion, xProgress);
    else
        pivot.setLocalRotation(Lerp(pivot.localRotation(), pitch, step));

    if (Angle(pivot.localRotation(), pitch) < 0.1f && Angle(root.localRotation(), yaw) <= 0.1f)
        EndTurn();
}

void MMOCamera::EndTurn()
{
    resetTurnSmoothing();
    setIsUniformVelocity(false);
    turnSmoothing = false;
}

float MMOCamera::PitchToSeeAttackTarget()
{
    const float wanted = m_RotateAngles.x;
    const Transform* opponent = attackTarget();
    if (!opponent || !m_AutoOptimizeAttackTargetView || !m_camera)
        return wanted;
    auto pitchOf = [](Vector3 direction) // from 0 to 360
    {
        const float pitch =
            glm::degrees(std::atan2(-direction.y, glm::length(Vector2(direction.x, direction.z))));
        return pitch < 0 ? pitch + 360 : pitch;
    };
    const Transform& eye = *m_camera->transform();
    const Vector3 forward = eye.forward(), way = opponent->position() - eye.position();
    const float upper =
        pitchOf(forward + eye.up() * std::tan(glm::radians(m_camera->fieldOfView) / 2)); ///< edge of the view
    if (upper >= m_ZoomRotateXMax)
        return wanted;
    const float pitch = pitchOf(forward) - upper + pitchOf(way + m_AutoOptimizeAttackTargetPosition);
    if (pitch <= m_ZoomRotateXMin || pitch >= wanted)
        return wanted;
    m_IsAutoOptimizeAttackViewing = wanted - pitch > 1;
    return pitch;
}

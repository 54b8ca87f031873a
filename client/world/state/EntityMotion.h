#pragma once

#include "client/core/CurveMotion.h"
#include "engine/tweening/Tween.h"

namespace RirUdero
{
class GMEntity;

/// Tween or curve that moves an entity for a while. The entity's mover waits meanwhile.
class EntityMotion
{
public:
    bool Motion_isGround = false; ///< keeps the entity on the floor

    explicit EntityMotion(GMEntity& entity) : m_entity(entity) {}
    void Release();
    void Update();

    bool isMotioning() const { return m_isMotioning; }
    /// Returns whether a tween is moving the entity. Its mover works meanwhile, but no point counts as reached.
    bool isCarrying() const { return m_tweener && m_tweener->running() && m_isCarrying; }
    Tween* tweener() const { return m_tweener; }
    CurveMotion* curveMotion();
    void Motion_TweenPosition(float x, float y, float z, float duration, bool isGround, std::int32_t ease,
                              float delay);
    void Motion_CurvePosition(float x, float y, float z, float duration, std::int32_t curveId, bool isGround,
                              bool useCurveScale, std::int32_t curveType, float mirror);
    void Motion_Curve_FollowTarget(Transform* target, float duration, std::int32_t curveId, bool isGround,
                                   bool useCurveScale, std::int32_t curveType, float mirror);
    void StopAllMotion();

private:
    void Begin(bool isGround);
    void PlayCurve(float duration, std::int32_t curveId, bool useCurveScale, std::int32_t curveType,
                   float mirror);
    void Place(Vector3 position);

    GMEntity& m_entity;
    Ref<CurveMotion> m_CurveMotion;
    Ref<Tween> m_tweener;
    bool m_isMotioning = false;
    bool m_isCarrying = false; ///< the delay of the tween is over
};

} // namespace RirUdero

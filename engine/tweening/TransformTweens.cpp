// Tweens of positions, scales and rotations.

#include "engine/objects/Transform.h"
#include "engine/tweening/Tweens.h"
#include "engine/tweening/ValueTween.h"

namespace
{
// Get and Set may be member functions or lambdas without captures, as std::invoke calls both
// kinds. The getter's explicit return type converts its result to V, for example from float to
// double for a single axis.
template <auto Get, auto Set, class V>
Ref<Tween> MakeTween(Transform& target, V end)
{
    Ref<Transform> moved(&target);
    return New<ValueTween<V>>(
        &target, [=]() -> V { return std::invoke(Get, *moved); },
        [=](V value) { std::invoke(Set, *moved, value); }, end);
}

// Each write reads the current position and changes one coordinate, so tweens of x and y can run
// on the same object together.
template <int Axis>
Ref<Tween> MakeAxisTween(Transform& target, double end)
{
    return MakeTween<[](Transform& self) { return self.localPosition()[Axis]; },
                     [](Transform& self, double value)
                     {
                         Vector3 position = self.localPosition();
                         position[Axis] = static_cast<float>(value);
                         self.setLocalPosition(position);
                     }>(target, end);
}

constexpr int c_allAxes = -1;

/// Works on angles, not on rotations, so that a curve may swing past the end.
class RotationTween final : public Tween
{
public:
    RotationTween(Transform& target, int axis, Vector3 end, RotateMode mode, bool world)
        : m_target(&target)
        , m_axis(axis)
        , m_end(end)
        , m_mode(mode)
        , m_world(world)
    {
        m_owner = &target;
    }

protected:
    void Begin(bool again) override
    {
        // Read in the space in which Write sets the angles, world or local.
        m_start = m_world ? m_target->eulerAngles() : m_target->localEulerAngles();
        m_done = 0;
        // A repeated start keeps the earlier change, so each further loop turns by the same amount
        // from where the last one ended. Worked out again, the change to a fixed end angle would
        // be nothing by then.
        if (again)
            return;
        // Relies on the two adding modes having the highest codes.
        bool adds = m_mode >= RotateMode::AddWorld;
        for (int i = 0; i < 3; ++i)
            if (m_axis == c_allAxes || m_axis == i)
                m_change[i] = adds                         ? m_end[i]
                              : m_mode == RotateMode::Full ? m_end[i] - m_start[i]
                                                           : DeltaAngle(m_start[i], m_end[i]);
    }

    void Write(double way) override
    {
        auto share = static_cast<float>(way);
        Quaternion turn = FromEuler(m_change * share);
        // What was added so far is taken back first, so that other turns of the same object stay.
        Quaternion before = glm::inverse(FromEuler(m_change * std::exchange(m_done, share)));
        // The order of the factors decides the space: factors left of the rotation turn about the
        // world's axes, those right of it about the object's own. Normalizing keeps rounding
        // errors from building up, since each result is the input of the next write.
        if (m_mode == RotateMode::AddWorld)
            m_target->setRotation(glm::normalize(turn * before * m_target->rotation()));
        else if (m_mode == RotateMode::AddLocal)
            m_target->setLocalRotation(glm::normalize(m_target->localRotation() * before * turn));
        else if (m_world)
            m_target->setEulerAngles(m_start + m_change * share);
        else
            m_target->setLocalEulerAngles(m_start + m_change * share);
    }

private:
    Ref<Transform> m_target;
    int m_axis;
    Vector3 m_end;
    RotateMode m_mode;
    bool m_world;
    Vector3 m_start{0};
    // In degrees per axis for the whole way; Write scales it by the progress, which may exceed 1.
    Vector3 m_change{0};
    float m_done = 0; ///< share of the turn that has been added
};

Vector3 OnAxis(int axis, float angle)
{
    Vector3 angles(0);
    // Clamping keeps the index inside the vector whatever axis a script passes.
    angles[std::clamp(axis, 0, 2)] = angle;
    return angles;
}
} // namespace

Ref<Tween> Tweens::Position(Transform& target, Vector3 end, float duration)
{
    // The getter and setter must name the same space, or the tween would start from a value in one
    // and write it in the other.
    return Start(MakeTween<&Transform::position, &Transform::setPosition>(target, end), duration, &target,
                 TweenedProperty::Position);
}

Ref<Tween> Tweens::LocalPosition(Transform& target, Vector3 end, float duration)
{
    return Start(MakeTween<&Transform::localPosition, &Transform::setLocalPosition>(target, end), duration,
                 &target, TweenedProperty::Position);
}

Ref<Tween> Tweens::LocalX(Transform& target, float end, float duration)
{
    // Tagged as Position like the tweens of the whole vector, so ending an object's position
    // tweens ends this one too.
    return Start(MakeAxisTween<0>(target, end), duration, &target, TweenedProperty::Position);
}

Ref<Tween> Tweens::LocalY(Transform& target, float end, float duration)
{
    return Start(MakeAxisTween<1>(target, end), duration, &target, TweenedProperty::Position);
}

Ref<Tween> Tweens::Scale(Transform& target, Vector3 end, float duration)
{
    return Start(MakeTween<&Transform::localScale, &Transform::setLocalScale>(target, end), duration, &target,
                 TweenedProperty::Scale);
}

Ref<Tween> Tweens::Rotation(Transform& target, Vector3 end, float duration, RotateMode mode)
{
    return Start(New<RotationTween>(target, c_allAxes, end, mode, true), duration, &target,
                 TweenedProperty::Rotation);
}

Ref<Tween> Tweens::LocalRotation(Transform& target, Vector3 end, float duration, RotateMode mode)
{
    return Start(New<RotationTween>(target, c_allAxes, end, mode, false), duration, &target,
                 TweenedProperty::Rotation);
}

Ref<Tween> Tweens::Angle(Transform& target, int axis, float end, float duration, RotateMode mode)
{
    // The other two angles of this end are zero, but the axis passed along keeps the tween from
    // turning towards them.
    return Start(New<RotationTween>(target, axis, OnAxis(axis, end), mode, true), duration, &target,
                 TweenedProperty::Rotation);
}

Ref<Tween> Tweens::LocalAngle(Transform& target, int axis, float end, float duration, RotateMode mode)
{
    return Start(New<RotationTween>(target, axis, OnAxis(axis, end), mode, false), duration, &target,
                 TweenedProperty::Rotation);
}

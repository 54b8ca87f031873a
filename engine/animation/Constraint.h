#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/Transform.h"

/// Object that a constraint follows.
struct ConstraintSource
{
    Ref<Transform> transform; ///< null sources are ignored
    float weight = 1;
    Vector3 positionOffset{0}; ///< in the source's space
    Vector3 rotationOffset{0}; ///< in degrees

    REGISTERED_VALUE(ConstraintSource)
};

/// Makes an object follow others, after these have moved. Without any source the object stays where it is.
class Constraint : public Component
{
    REGISTERED(Constraint)

public:
    bool active = false;
    // Pose without sources; stored, but not used.
    Vector3 restPosition{0};
    Vector3 restRotation{0};
    Vector3 restScale{1};

    int sourceCount() const { return static_cast<int>(m_sources.size()); }
    ConstraintSource GetSource(int index) const { return m_sources.at(static_cast<std::size_t>(index)); }
    void SetSource(int index, ConstraintSource source);
    /// Returns the index.
    int AddSource(ConstraintSource source);
    void RemoveSource(int index);
    /// Replaces the first source's transform and keeps its weight and offsets. With null the object rests.
    void SetTarget(Transform* target);
    void SetPositionOffset(int index, Vector3 offset);
    void SetRotationOffset(int index, Vector3 degrees);

    /// Evaluates all active constraints, each after those that move its sources.
    static void RunFrame();
    /// Evaluates constraints again whose sources have moved since, such as objects on a turned head.
    static void Follow();

protected:
    void OnEnable() override;
    void OnDisable() override;

    virtual void Apply() = 0;
    /// Weighted mean of the existing sources; false when there is none.
    bool BlendPosition(Vector3& position) const;
    bool BlendRotation(Quaternion& rotation) const;
    bool BlendScale(Vector3& scale) const;

private:
    void Run();
    void ApplyNow();
    bool isBehind() const;
    static void RunAbove(const Transform* from);

    std::vector<ConstraintSource> m_sources;
    std::int64_t m_pass = 0;     ///< id of the last pass in which it was evaluated
    std::vector<Matrix4> m_seen; ///< world matrices of the sources at that time
};

/// Follows position and rotation.
class ParentConstraint : public Constraint
{
    REGISTERED(ParentConstraint)

protected:
    void Apply() override;
};

class PositionConstraint : public Constraint
{
    REGISTERED(PositionConstraint)

protected:
    void Apply() override;
};

/// Scales like the source, times an offset.
class ScaleConstraint : public Constraint
{
    REGISTERED(ScaleConstraint)

public:
    Vector3 scaleOffset{1};

protected:
    void Apply() override;
};

#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/Transform.h"

/// What an object follows.
struct ConstraintSource
{
    Ref<Transform> transform; ///< one that is missing does not count
    float weight = 1;
    Vector3 positionOffset{0}; ///< in the source's space
    Vector3 rotationOffset{0}; ///< degrees

    REGISTERED_VALUE(ConstraintSource)
};

/// Ties an object to others, after they were moved. Without any source the object stays where it is.
class Constraint : public Component
{
    REGISTERED(Constraint)

public:
    bool active = false;
    // The pose without sources, stored only.
    Vector3 restPosition{0};
    Vector3 restRotation{0};
    Vector3 restScale{1};

    int sourceCount() const { return static_cast<int>(m_sources.size()); }
    ConstraintSource GetSource(int index) const { return m_sources.at(static_cast<std::size_t>(index)); }
    void SetSource(int index, ConstraintSource source);
    /// Gives its index.
    int AddSource(ConstraintSource source);
    void RemoveSource(int index);
    /// Puts another transform in the first one's place, with its weight and offsets. Without one the object rests.
    void SetTarget(Transform* target);
    void SetPositionOffset(int index, Vector3 offset);
    void SetRotationOffset(int index, Vector3 degrees);

    /// All that are active, each after those that move what it follows.
    static void RunFrame();
    /// Those whose sources were moved since, such as what hangs on a head that was bent in a late step.
    static void Follow();

protected:
    void OnEnable() override;
    void OnDisable() override;

    virtual void Apply() = 0;
    /// Weighted means over the living sources; false when there is none.
    bool BlendPosition(Vector3& position) const;
    bool BlendRotation(Quaternion& rotation) const;
    bool BlendScale(Vector3& scale) const;

private:
    void Run();
    void ApplyNow();
    bool isBehind() const;
    static void RunAbove(const Transform* from);

    std::vector<ConstraintSource> m_sources;
    std::int64_t m_pass = 0;     ///< in which it ran last, or is about to
    std::vector<Matrix4> m_seen; ///< where its sources were then
};

/// Position and rotation.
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

/// The source's size in the world times an offset.
class ScaleConstraint : public Constraint
{
    REGISTERED(ScaleConstraint)

public:
    Vector3 scaleOffset{1};

protected:
    void Apply() override;
};

#pragma once

#include "engine/objects/Transform.h"

class AutoJumpGroup;
class OffMeshLink;

/// Jump over a gap: a volume that characters touch, the curve of their flight, and a link that leads paths across. The
/// object has a box collider.
class AutoJumpLinks : public Component
{
    REGISTERED(AutoJumpLinks)

public:
    using Points = std::vector<Vector3>;

    Ref<Transform> start, end;
    std::vector<Ref<Transform>> corners; ///< points that the curve bends towards
    std::int32_t pointLenth = 15;        ///< number of segments in `GetPosList`
    Ref<AutoJumpGroup> group;            ///< row of jumps that the link belongs to; may be null
    std::int32_t configCode = 0;         ///< id in tables and scripts

    /// Returns the current positions of start, corners and end.
    const Points& GetCorners();
    /// Returns the positions along the curve, calculated once.
    const Points& GetPosList();

    /// Returns the position at a fraction of the curve through these points.
    static Vector3 Bezier(float t, const Points& p);
    /// Returns `count` positions along the curve, without the first one. Rounding may add one behind the end.
    static Points Bezier(const Points& p, float totalNum);
    /// Returns the position after a part of the jump's time. Without a time, the jump takes one second.
    Vector3 BezierTime(float curTime, float totalTime);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void MakeLink();

    Points controlPoints; ///< positions at the last call
    std::optional<Points> posList;
    Ref<OffMeshLink> nvOffLink;
};

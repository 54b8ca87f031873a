#pragma once

#include "engine/objects/Transform.h"

class AutoJumpGroup;
class OffMeshLink;

/// A jump over a gap: a volume that characters touch, a curve that they fly along, and a link by which paths lead
/// across. Its object carries a box collider.
class AutoJumpLinks : public Component
{
    REGISTERED(AutoJumpLinks)

public:
    using Points = std::vector<Vector3>;

    Ref<Transform> start, end;
    std::vector<Ref<Transform>> corners; ///< the curve is drawn towards these on its way
    std::int32_t pointLenth = 15;        ///< how many pieces `GetPosList` cuts it into
    Ref<AutoJumpGroup> group;            ///< the row of jumps that it belongs to, if any
    std::int32_t configCode = 0;         ///< by which tables and scripts know it

    /// Where start, corners and end are now.
    const Points& GetCorners();
    /// Places along the curve, worked out once.
    const Points& GetPosList();

    /// A share of the way along the curve of these points.
    static Vector3 Bezier(float t, const Points& p);
    /// So many places along it, without the first. Rounding may add one behind the end.
    static Points Bezier(const Points& p, float totalNum);
    /// After a part of the jump's time. Without a time it takes a second.
    Vector3 BezierTime(float curTime, float totalTime);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void MakeLink();

    Points vconrners; ///< as last gathered
    std::optional<Points> posList;
    Ref<OffMeshLink> nvOffLink;
};

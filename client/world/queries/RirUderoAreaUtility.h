#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/State.h"

namespace RirUdero
{

/// Finds the entities in an area in front of a position. An entity's radius counts, not only its centre.
class RirUderoAreaUtility
{
public:
    REGISTERED_VALUE(RirUderoAreaUtility)

    enum class AreaType : std::int32_t
    {
        Rect = 0,
        Circle = 1,
        Fan = 2
    };

    static inline State<float> correctionErrorY{5.0f}; ///< largest difference in height
    static inline State<float> minDistance{0.0f};
    static inline State<float> maxDistance{-1.0f}; ///< below 0 for no limit
    static inline State<std::vector<std::int32_t>> entityIds;

    // Parameters of the last query, for debug views
    static inline State<AreaType> areaType{AreaType::Rect};
    static inline State<Vector3> targetPoint;
    static inline State<float> targetAngle, circleRadius, circleOffsetDis, circleOffsetAngle, rectWidth,
        rectHeight, rectOffsetAngle, fanRadius, fanAngle, fanOffsetAngle;

    // Angles are in degrees from +z to +x. Each function fills `entityIds` and returns the number of ids.
    static std::int32_t GetAreaRectEntitys(float posx, float posy, float posz, float angle, float width,
                                           float height, float offsetAngle);
    static std::int32_t GetAreaCircleEntitys(float posx, float posy, float posz, float angle, float radius,
                                             float offsetDis, float offsetAngle);
    static std::int32_t GetAreaFanEntitys(float posx, float posy, float posz, float angle, float radius,
                                          float opening, float offsetAngle);

private:
    template <class IsInside>
    static std::int32_t Collect(Vector3 origin, IsInside&& isInside);
};

} // namespace RirUdero

ENUMERATION(RirUdero::RirUderoAreaUtility::AreaType)

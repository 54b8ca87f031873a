/*
 * Collects the ids of entities whose bodies touch a rectangle, circle or fan placed relative to a
 * position and an angle. Each query first stores its parameters in the static fields, then hands
 * its shape test to Collect, which walks the entity map and applies the shared distance and height
 * limits. The ids stay in entityIds until the next query replaces them, so a caller has to read or
 * copy them before that.
 */
#include "client/world/queries/RirUderoAreaUtility.h"

#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER_ENUM(RirUderoAreaUtility::AreaType)
{
    c.Value("Rect", RirUderoAreaUtility::AreaType::Rect);
    c.Value("Circle", RirUderoAreaUtility::AreaType::Circle);
    c.Value("Fan", RirUderoAreaUtility::AreaType::Fan);
}

REGISTER(RirUderoAreaUtility)
{
    using U = RirUderoAreaUtility;
    // The first three values are limits, not arguments of a query: they have to be set beforehand
    // and stay in force for later queries.
    c.Static<&U::correctionErrorY>("correctionErrorY");
    c.Static<&U::minDistance>("minDistance");
    c.Static<&U::maxDistance>("maxDistance");
    c.Static<&U::entityIds>("entityIds");
    c.Static<&U::areaType>("areaType");
    c.Static<&U::targetPoint>("targetPoint");
    c.Static<&U::targetAngle>("targetAngle", Marks::Read);
    c.Static<&U::circleRadius>("circleRadius", Marks::Read);
    c.Static<&U::circleOffsetDis>("circleOffsetDis", Marks::Read);
    c.Static<&U::circleOffsetAngle>("circleOffsetAngle", Marks::Read);
    c.Static<&U::rectWidth>("rectWidth", Marks::Read);
    c.Static<&U::rectHeight>("rectHeight", Marks::Read);
    c.Static<&U::rectOffsetAngle>("rectOffsetAngle", Marks::Read);
    c.Static<&U::fanRadius>("fanRadius", Marks::Read);
    c.Static<&U::fanAngle>("fanAngle", Marks::Read);
    c.Static<&U::fanOffsetAngle>("fanOffsetAngle", Marks::Read);
    c.Operation<&U::GetAreaRectEntitys>("GetAreaRectEntitys");
    c.Operation<&U::GetAreaCircleEntitys>("GetAreaCircleEntitys");
    c.Operation<&U::GetAreaFanEntitys>("GetAreaFanEntitys");
}

namespace
{
// 0 degrees gives +z and 90 degrees gives +x, which is why the sine goes to x and the cosine to z.
Vector3 Facing(float degrees)
{
    const float angle = glm::radians(degrees);
    return {std::sin(angle), 0, std::cos(angle)};
}

/// Returns the point relative to a viewer at `origin` who looks in the direction `degrees`.
Vector3 SeenFrom(Vector3 origin, float degrees, Vector3 point)
{
    // In the result, x is the way to the right and z the way ahead. For a viewer facing 90
    // degrees, a point 3 further along +x becomes x = 0, z = 3.
    const Vector3 forward = Facing(degrees), right(forward.z, 0, -forward.x), way = point - origin;
    return {glm::dot(way, right), way.y, glm::dot(way, forward)};
}
} // namespace

template <class IsInside>
std::int32_t RirUderoAreaUtility::Collect(Vector3 origin, IsInside&& isInside)
{
    entityIds.clear();
    const auto& entities = GMEntityManager::entityMap();
    for (const std::int32_t id : entities.mList)
    {
        const GMEntity& entity = *entities[id];
        const Vector3 at = entity.localPosition();
        const float radius = entity.volumeRadius();
        // Distances run to the rim of the body: a centre 5 away with a radius of 1 counts as 4. A
        // negative radius is treated as 0 here.
        const float distance = glm::distance(origin, at) - std::max(radius, 0.0f);
        // A body that encloses the origin gives a negative distance and passes whatever the
        // minimum and maximum are.
        const bool isNear =
            distance < 0 || (distance >= minDistance && (maxDistance < 0 || distance <= maxDistance));
        // The height limit is exclusive: with the value 5, an entity exactly 5 higher or lower is
        // left out.
        if (isNear && std::abs(origin.y - at.y) < correctionErrorY && isInside(at, radius))
            entityIds.push_back(id);
    }
    return static_cast<std::int32_t>(entityIds.size());
}

std::int32_t RirUderoAreaUtility::GetAreaRectEntitys(float posx, float posy, float posz, float angle,
                                                     float width, float height, float offsetAngle)
{
    const Vector3 origin(posx, posy, posz);
    areaType = AreaType::Rect;
    targetPoint = origin;
    targetAngle = angle + offsetAngle;
    rectWidth = width;
    rectHeight = height;
    rectOffsetAngle = offsetAngle;
    return Collect(origin,
                   [&](Vector3 at, float radius)
                   {
                       const Vector3 seen = SeenFrom(origin, angle + offsetAngle, at);
                       // The rectangle starts at the origin and grows by the radius on every side.
                       // Width 4, height 10 and radius 0.5 accept x from -2.5 to below 2.5 and z
                       // from -0.5 to below 10.5.
                       const float more = std::max(radius, 0.0f), side = width / 2 + more;
                       return seen.x >= -side && seen.x < side && seen.z >= -more && seen.z < height + more;
                   });
}

std::int32_t RirUderoAreaUtility::GetAreaCircleEntitys(float posx, float posy, float posz, float angle,
                                                       float radius, float offsetDis, float offsetAngle)
{
    // The offset moves only the circle. Collect still measures its distance limits from the
    // unmoved origin.
    const Vector3 origin(posx, posy, posz), center = origin + Facing(angle + offsetAngle) * offsetDis;
    areaType = AreaType::Circle;
    targetPoint = center;
    targetAngle = angle + offsetAngle;
    circleRadius = radius;
    circleOffsetDis = offsetDis;
    circleOffsetAngle = offsetAngle;
    return Collect(origin, [&](Vector3 at, float body)
                   { return glm::distance(center, at) - std::max(body, 0.0f) <= radius; });
}

std::int32_t RirUderoAreaUtility::GetAreaFanEntitys(float posx, float posy, float posz, float angle,
                                                    float radius, float opening, float offsetAngle)
{
    const Vector3 origin(posx, posy, posz), tip = origin + Facing(angle + offsetAngle) * radius;
    areaType = AreaType::Fan;
    targetPoint = origin;
    // Unlike in the other two queries, the offset is not included; a reader has to add
    // fanOffsetAngle to get the middle of the fan.
    targetAngle = angle;
    fanRadius = radius;
    fanAngle = opening;
    fanOffsetAngle = offsetAngle;
    return Collect(origin,
                   [&](Vector3 at, float body)
                   {
                       const float distance = glm::distance(origin, at) - body;
                       // A body that reaches the origin is inside whatever its bearing, which
                       // would say little at such a short distance.
                       if (distance <= 0)
                           return true;
                       // The angle is tested at the point of the body nearest to the tip, the far
                       // end of the fan's middle line. With radius 10 and opening 80, a centre at
                       // x = 5, z = 5 bears 45 degrees, but a body of 1 moves the tested point to
                       // about 4.3, 5.7, or 37 degrees, which is within 40.
                       const Vector3 edge =
                           SeenFrom(origin, angle + offsetAngle, at + Normalized(tip - at) * body);
                       const float bearing = glm::degrees(std::atan2(edge.x, edge.z));
                       return std::abs(bearing) <= opening / 2 && distance <= radius;
                   });
}

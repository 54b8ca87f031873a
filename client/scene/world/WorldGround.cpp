#include "client/scene/world/WorldGround.h"

#include "engine/objects/Layers.h"
#include "engine/physics/Physics.h"

int WorldGround::floor()
{
    static const int s_mask = Layers::Bit(Layers::Find("Floor"));
    return s_mask;
}

int WorldGround::wall()
{
    static const int s_mask = Layers::Bit(Layers::Find("Wall"));
    return s_mask;
}

int WorldGround::water()
{
    static const int s_mask = Layers::Bit(Layers::Find("WaterSurface"));
    return s_mask;
}

WorldGround::Look WorldGround::LookFrom(Vector3 point, float length, float offset)
{
    constexpr float c_high = 1000;
    const float raise = point.y > 0 || length < c_high ? 0 : c_high - point.y;
    return {point + c_up * (offset + raise), length + raise};
}

std::optional<RaycastHit> WorldGround::Below(Vector3 from, float length, int mask)
{
    RaycastHit hit;
    return Physics::Raycast(from, -c_up, hit, length, mask) ? std::optional(hit) : std::nullopt;
}

std::optional<RaycastHit> WorldGround::SphereBelow(Vector3 from, float radius, float length, int mask)
{
    RaycastHit hit;
    return Physics::SphereCast(from, radius, -c_up, hit, length, mask) ? std::optional(hit) : std::nullopt;
}

std::optional<RaycastHit> WorldGround::BoxBelow(Vector3 from, float halfSize, float length, int mask)
{
    RaycastHit hit;
    return Physics::BoxCast(from, Vector3(halfSize), -c_up, hit, c_identity, length, mask)
               ? std::optional(hit)
               : std::nullopt;
}

std::optional<float> WorldGround::HeightAboveWater(Vector3 point)
{
    constexpr float c_start = 200, c_length = 1000;
    const auto surface = Below(point + c_up * c_start, c_length, water());
    return surface ? std::optional(point.y - surface->point.y) : std::nullopt;
}

/*
 * Builds layer masks and looks straight down for the floor or water under a character. The masks
 * are joined from single bits, and a negative layer number adds no bit. HeightBelow runs Below
 * once for each surface and combines the two answers.
 */
#include "client/world/queries/Ground.h"

#include "client/scene/world/WorldGround.h"
#include "client/world/entities/GMEntityDefine.h"
#include "engine/objects/Layers.h"

using namespace RirUdero;

int Ground::Of(std::int32_t layer)
{
    return layer < 0 ? 0 : Layers::Bit(layer);
}

int Ground::floor()
{
    return Of(GMEntityDefine::floorLayer);
}

int Ground::floorAndWater()
{
    return floor() | Of(GMEntityDefine::waterSurface);
}

int Ground::all()
{
    return floorAndWater() | Of(GMEntityDefine::wallLayer);
}

std::optional<RaycastHit> Ground::Below(Vector3 feet, int mask)
{
    constexpr float c_length = 1000;
    const float reach = WorldGround::floorHeightOffset;
    // With an offset of 2 and feet at -3, this short ray covers -1 down to -5, so land there wins
    // over a roof higher up.
    if (feet.y <= 0) // elsewhere a height of 0 means unknown, and the search starts high above
        if (const auto near = WorldGround::Below(feet + c_up * reach, 2 * reach, mask))
            return near;
    const WorldGround::Look look = WorldGround::LookFrom(feet, c_length);
    return WorldGround::Below(look.from, look.length, mask);
}

std::optional<float> Ground::HeightBelow(Vector3 feet)
{
    const auto floor = Below(feet), water = Below(feet, Of(GMEntityDefine::waterSurface));
    // With only one surface hit, its height counts alone; with neither, the result is empty.
    if (!floor || !water)
        return floor ? std::optional(floor->point.y) : water ? std::optional(water->point.y) : std::nullopt;
    return std::max(floor->point.y, water->point.y);
}

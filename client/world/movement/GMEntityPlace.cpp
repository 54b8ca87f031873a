// Placement of entities on the ground.

#include "client/world/entities/GMEntity.h"
#include "client/world/queries/Ground.h"
#include "client/world/queries/RirUderoUtility.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"

using namespace RirUdero;

// Puts an entity at a given place or one step forward, taking the height from the floor found
// there where the call asks for it.
void GMEntity::SetPosition(float x, float y, float z, float flen)
{
    if (flen > 0)
        RirUderoUtility::GetFloorHeight(x, y, z, flen, y);
    SetPosition(x, y, z);
}

void GMEntity::SetPosition2D(float x, float z, float y)
{
    // A y of -1 stands for the present height.
    if (y == -1)
        y = localPosition().y;
    float height = 0;
    if (RirUderoUtility::GetFloorHeight(x, y, z, height))
        return SetPosition(x, height, z);
    // Without a floor at the place itself, a valid spot near it is tried before height 0 is used.
    if (Vector3 valid; RirUderoUtility::GetFloorValidPosition(x, y, z, valid, 2))
        return SetPosition(valid);
    Log::Warning(Format("GMEntity.SetPosition2D 此点位置无有效地面  x:{0} z:{1}   {2}", x, z, ToString()));
    SetPosition(x, 0, z);
}

void GMEntity::SetLocalPosition()
{
    const float step = static_cast<float>(Clock::deltaTime()) * moveSpeed;
    const Vector3 at = localPosition();
    // Without ground ahead it stays where it is.
    if (const std::optional<float> height = movement.turn.HeightAt(at + c_forward * step, Ground::all()))
        movement.Shift({0, *height - at.y, step});
}

#pragma once

#include "engine/objects/SceneObject.h"

namespace XGUI::EmojiText
{

/// Converts positions for scripts that place objects next to the sprites of a text.
struct Utility
{
    REGISTERED_VALUE(Utility)

    static Vector3 TransformPoint2World(const Transform& at, Vector3 point)
    {
        return at.TransformPoint(point);
    }
    static Vector3 TransformWorld2Point(const Transform& at, Vector3 point)
    {
        return at.InverseTransformPoint(point);
    }
};

} // namespace XGUI::EmojiText

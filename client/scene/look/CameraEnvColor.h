#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Fades the world's tint to another colour in its camera's picture. At the end all cameras have it.
class CameraEnvColor : public Component, public CameraHook
{
    REGISTERED(CameraEnvColor)

public:
    Color envSystemColor = c_white; ///< where it begins
    Color toColor = c_black;
    Curve curve = Curve::Linear(0, 0, 0.5f, 1); ///< share of the way over seconds
    float stime = -1;                           ///< seconds since the start; -1 while nothing fades

    /// To a colour of the form 0xAARRGGBB, always opaque, along a curve of the library if there is one of that number.
    void ToColor(std::uint32_t color, std::int32_t curveId);
    /// Along the straight line between two points of time and share.
    void ToColor(Color color, float time, std::int32_t valueStart, std::int32_t valueEnd,
                 std::int32_t timeStart);

    void BeforeRender() override;
    void AfterRender() override;

private:
    void Begin(Color from, Color to);
};

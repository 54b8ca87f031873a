#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Fades the world's tint to another colour in the camera's image. At the end, all cameras use that colour.
class CameraEnvColor : public Component, public CameraHook
{
    REGISTERED(CameraEnvColor)

public:
    Color envSystemColor = c_white; ///< start colour
    Color toColor = c_black;
    Curve curve = Curve::Linear(0, 0, 0.5f, 1); ///< progress over time in seconds
    float stime = -1;                           ///< seconds since the start; -1 without a fade

    /// Takes a colour as 0xAARRGGBB, without alpha, and the id of a curve in the library, if there is one.
    void ToColor(std::uint32_t color, std::int32_t curveId);
    /// Fades along a straight line between two points of time and progress.
    void ToColor(Color color, float time, std::int32_t valueStart, std::int32_t valueEnd,
                 std::int32_t timeStart);

    void BeforeRender() override;
    void AfterRender() override;

private:
    void Begin(Color from, Color to);
};

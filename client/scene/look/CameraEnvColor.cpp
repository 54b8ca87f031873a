/*
 * Moves a tint from envSystemColor to toColor along a curve while its camera draws. Both ToColor
 * methods choose the curve and call Begin, which resets the clock and enables the component.
 * BeforeRender then overrides the tint for this camera and AfterRender releases it, until the last
 * step writes the shared value and disables the component.
 */
#include "client/scene/look/CameraEnvColor.h"

#include "client/core/SportLibrary.h"
#include "client/core/XUtility.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/PropertyOverrides.h"
#include "engine/rendering/materials/ShaderGlobals.h"

REGISTER(CameraEnvColor, Component)
{
    using T = CameraEnvColor;
    c.Field<&T::envSystemColor>("envSystemColor");
    c.Field<&T::toColor>("toColor");
    c.Field<&T::curve>("curve");
    c.Field<&T::stime>("stime");
    c.Property<&T::GetComponent<Camera>>("camera");
    c.Operation<Overload<std::uint32_t, std::int32_t>(&T::ToColor)>("ToColor");
    c.Operation<Overload<Color, float, std::int32_t, std::int32_t, std::int32_t>(&T::ToColor)>("ToColor");
}

static const PropertyId c_tint("_XEnvColor");

void CameraEnvColor::Begin(Color from, Color to)
{
    envSystemColor = from;
    toColor = {to.r, to.g, to.b, 1};
    stime = 0;
    setEnabled(true);
}

void CameraEnvColor::ToColor(std::uint32_t color, std::int32_t curveId)
{
    const SportLibrary* library = SportLibrary::GetCurvelibrary();
    // An unknown id keeps the curve of the last fade.
    if (const auto* found = library ? library->GetCurve(curveId) : nullptr; found && found->sportCurve)
        curve = found->sportCurve->curveFoward;
    Begin(ShaderGlobals::GetColor(c_tint), XUtility::ColorOf(color));
}

void CameraEnvColor::ToColor(Color color, float time, std::int32_t valueStart, std::int32_t valueEnd,
                             std::int32_t timeStart)
{
    const XEnvironmentSetting* setting = XEnvironmentSetting::current();
    // The time given is the end point, not a length: from time 0 and progress 0 to time 2 and
    // progress 1, the progress after 0.5 seconds is 0.25.
    curve = Curve::Linear(static_cast<float>(timeStart), static_cast<float>(valueStart), time,
                          static_cast<float>(valueEnd));
    Begin(setting ? setting->GetCurColor() : ShaderGlobals::GetColor(c_tint), color);
}

void CameraEnvColor::BeforeRender()
{
    if (stime == -1 || curve.length() == 0)
        return;
    // The clock moves before the curve is read, so the first image is already one frame into the
    // fade. With the default curve and a frame of 0.1 seconds, it shows a fifth of the change.
    stime += static_cast<float>(Clock::deltaTime());
    const Color tint = Lerp(envSystemColor, toColor, curve.Evaluate(stime));
    if (stime < curve.duration())
        return PropertyOverrides::Set(*this, nullptr, c_tint, tint);
    ShaderGlobals::SetColor(c_tint, tint);
    stime = -1;
    setEnabled(false);
}

void CameraEnvColor::AfterRender()
{
    PropertyOverrides::Release(*this);
}

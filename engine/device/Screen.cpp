/*
 * Keeps the size and settings of the output in static state and registers them under names.
 * SetResolution only stores a request; Advance makes it the current size and passes it to Window,
 * and SetActual then overwrites width and height with what the window really has.
 */
#include "engine/device/Screen.h"

#include "engine/device/Window.h"
#include "engine/objects/Register.h"

REGISTER(Screen)
{
    c.Property<&Screen::width>("width");
    c.Property<&Screen::height>("height");
    c.Property<&Screen::fullScreen>("fullScreen");
    c.Operation<&Screen::SetResolution>("SetResolution");
    c.Static<&Screen::settings.orientation>("orientation");
    c.Static<&Screen::settings.verticalSync>("verticalSync");
    c.Static<&Screen::settings.sleepTimeout>("sleepTimeout");
    c.Static<&Screen::settings.textureLimit>("textureLimit");
    c.Static<&Screen::settings.bufferScale>("bufferScale");
    c.Constant("neverSleep", std::int64_t(Screen::c_neverSleep));
    c.Constant("systemSleep", std::int64_t(Screen::c_systemSleep));
}

REGISTER_ENUM(ScreenOrientation)
{
    c.Value("Undetermined", ScreenOrientation::Undetermined);
    c.Value("Portrait", ScreenOrientation::Portrait);
    c.Value("PortraitUpsideDown", ScreenOrientation::PortraitUpsideDown);
    c.Value("LandscapeLeft", ScreenOrientation::LandscapeLeft);
    c.Value("LandscapeRight", ScreenOrientation::LandscapeRight);
    c.Value("Automatic", ScreenOrientation::Automatic);
}

Screen::Size Screen::s_size;
std::optional<Screen::Size> Screen::s_wanted;
Screen::Settings Screen::settings;

namespace
{
constexpr int c_largest = 8192; ///< of which pictures can be taken within a moment; no screen has more
}

void Screen::SetResolution(int width, int height, bool fullScreen)
{
    // A later request before the next Advance replaces this one. A request for 0 x 10000 is stored
    // as 1 x 8192.
    s_wanted = {std::clamp(width, 1, c_largest), std::clamp(height, 1, c_largest), fullScreen};
}

void Screen::Advance()
{
    if (!s_wanted)
        return;
    // The exchange empties the request, so it is applied once. The size is stored before the call,
    // so that a SetActual during Resize has the last word.
    s_size = *std::exchange(s_wanted, std::nullopt);
    Window::Resize(s_size.width, s_size.height, s_size.fullScreen);
}

void Screen::SetActual(int width, int height)
{
    // A window of 0 x 0 counts as 1 x 1, so both sides stay positive. The full screen flag is left
    // as requested.
    s_size.width = std::max(width, 1);
    s_size.height = std::max(height, 1);
}

void Screen::Reset()
{
    s_size = {};
    // A request left over would otherwise replace the defaults at the next Advance.
    s_wanted.reset();
    settings = {};
}

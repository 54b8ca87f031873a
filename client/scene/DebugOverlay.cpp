/*
 * Draws one line of text with the frame rate and the renderer counts whenever the GUI is drawn.
 */
#include "client/scene/DebugOverlay.h"

#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(DebugOverlay, Component) {}

void DebugOverlay::OnGui()
{
    const double frame = Clock::smoothDeltaTime();
    const auto& renderers = Renderer::active();
    // A frame time of 0.02 shows 50.0; zero shows 0.0 instead of dividing by it. Empty entries
    // count in neither number.
    Gui::Label(
        {8, 8, 400, 24},
        Format(
            "{0:F1} fps, {1} of {2} renderers in sight", frame > 0 ? 1 / frame : 0.0,
            std::ranges::count_if(renderers, [](const Renderer* each) { return each && each->isVisible(); }),
            std::ranges::count_if(renderers, [](const Renderer* each) { return each != nullptr; })));
}

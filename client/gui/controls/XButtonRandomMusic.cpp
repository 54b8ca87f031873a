/*
 * Plays one entry of its own sound list at each press, through the function pointer in
 * XButtonMusic, so both classes use the same playback.
 */
#include "client/gui/controls/XButtonRandomMusic.h"

#include "client/gui/controls/XButtonMusic.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

using namespace XGUI;

REGISTER(XButtonRandomMusic, Component)
{
    c.Field<&XButtonRandomMusic::isEnable>("isEnable");
    c.Field<&XButtonRandomMusic::AudiomusicName>("AudiomusicName");
    c.Operation<&XButtonRandomMusic::OnPointerDown>("OnPointerDown");
}

void XButtonRandomMusic::OnPointerDown(PointerEvent&)
{
    // An empty list has no index to draw, so it must end here.
    if (!isEnable || AudiomusicName.empty())
        return;
    int index = Random::Range(0, static_cast<int>(AudiomusicName.size()));
    XButtonMusic::s_PlaySound(AudiomusicName[static_cast<std::size_t>(index)], 1);
}

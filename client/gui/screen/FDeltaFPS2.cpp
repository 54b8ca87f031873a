/*
 * On every tenth frame, while Switch is on, compares the engine's target frame rate with Fps and
 * corrects it.
 */
#include "client/gui/screen/FDeltaFPS2.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(FDeltaFPS2, Component)
{
    c.Field<&FDeltaFPS2::Fps>("Fps");
    c.Field<&FDeltaFPS2::Switch>("Switch");
}

void FDeltaFPS2::Update()
{
    if (Clock::frameCount() % 10 == 0 && Switch && Clock::targetFrameRate() != Fps)
        Clock::setTargetFrameRate(Fps);
}

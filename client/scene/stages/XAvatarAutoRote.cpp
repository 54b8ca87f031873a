/*
 * Turns the object about y by speed times the frame's time, independent of the frame rate: 20
 * degrees a second make 1 degree in 0.05 s.
 */
#include "client/scene/stages/XAvatarAutoRote.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

using namespace XGUI;

REGISTER(XAvatarAutoRote, Component)
{
    c.Field<&XAvatarAutoRote::speed>("speed");
}

void XAvatarAutoRote::Update()
{
    transform()->Rotate({0, speed * static_cast<float>(Clock::deltaTime()), 0});
}

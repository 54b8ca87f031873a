/*
 * On start, scales the button by the reciprocal of the interface's scale: at 1.25 it gets 0.8,
 * which multiplies to 1.
 */
#include "client/gui/screen/XCloseButtonAdapt.h"

#include "client/core/UIAdpat.h"
#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(XCloseButtonAdapt, Component) {}

void XCloseButtonAdapt::Start()
{
    transform()->setLocalScale(Vector3(1 / UIAdpat::AdpTargetScale()));
}

/*
 * Registers the two layer numbers as statics that scripts can reach.
 */
#include "client/gui/base/XDefine.h"

#include "engine/objects/Register.h"

REGISTER(XDefine)
{
    c.Constructor<>();
    c.Static<&XDefine::s_UILayer>("s_UILayer");
    c.Static<&XDefine::s_HideLayer>("s_HideLayer");
}

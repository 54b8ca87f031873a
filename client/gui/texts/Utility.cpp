/*
 * Registers two conversions between local and world positions, so that scripts can call them by
 * name.
 */
#include "client/gui/texts/Utility.h"

#include "engine/objects/Register.h"

using namespace XGUI::EmojiText;

REGISTER(Utility)
{
    c.Operation<&Utility::TransformPoint2World>("TransformPoint2World");
    c.Operation<&Utility::TransformWorld2Point>("TransformWorld2Point");
}

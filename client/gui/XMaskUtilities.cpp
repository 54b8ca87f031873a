/*
 * Offers the mask lookup to scripts as a static operation and leaves the search itself to
 * RectMask::Above.
 */
#include "client/gui/XMaskUtilities.h"

#include "engine/objects/Register.h"
#include "engine/ui/RectMask.h"

using namespace XGUI;

REGISTER(XMaskUtilities)
{
    c.Operation<&XMaskUtilities::GetRectMaskForClippable>("GetRectMaskForClippable");
}

RectMask* XMaskUtilities::GetRectMaskForClippable(const UIElement& element, bool ignoreAttachingCanvas)
{
    return RectMask::Above(element, ignoreAttachingCanvas);
}

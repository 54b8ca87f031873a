/*
 * Looks up the mask that clips an element, and moves the element from its former mask to the
 * current one.
 */
#include "client/gui/base/XMaskUtilities.h"

#include "engine/objects/Register.h"
#include "engine/ui/Graphic.h"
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

void XMaskUtilities::Update(Graphic& element, bool ignoreAttachingCanvas, Ref<RectMask>& mask)
{
    // Holds the former mask, because the next statement overwrites the caller's reference.
    Ref<RectMask> before = mask;
    // An element that is switched off or not maskable counts as having no mask, so it leaves the
    // former one.
    mask = element.maskable() && element.isActiveAndEnabled()
               ? GetRectMaskForClippable(element, ignoreAttachingCanvas)
               : nullptr;
    if (before && before != mask)
    {
        before->RemoveClippable(element);
        // The former mask no longer decides about the element, which could otherwise stay culled
        // with no mask to bring it back.
        element.setCulled(false);
    }
    if (mask)
        mask->AddClippable(element);
}

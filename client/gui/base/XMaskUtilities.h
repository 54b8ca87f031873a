#pragma once

#include "engine/objects/Type.h"

class Graphic;
class RectMask;
class UIElement;

namespace XGUI
{

/// Finds the masks of images and texts.
struct XMaskUtilities
{
    REGISTERED_VALUE(XMaskUtilities)

    /// The mask that clips the element. A canvas with an order of its own between the two cuts it off, unless such
    /// canvases are to be ignored.
    static RectMask* GetRectMaskForClippable(const UIElement& element, bool ignoreAttachingCanvas);
    /// Looks for the mask anew, and registers the element with that one in place of `mask`.
    static void Update(Graphic& element, bool ignoreAttachingCanvas, Ref<RectMask>& mask);
};

} // namespace XGUI

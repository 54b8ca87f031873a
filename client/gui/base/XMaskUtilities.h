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

    /// Mask that clips the element. A canvas with its own sorting order between the two separates them, unless such
    /// canvases are ignored.
    static RectMask* GetRectMaskForClippable(const UIElement& element, bool ignoreAttachingCanvas);
    /// Looks up the mask again, and registers the element with that one instead of `mask`.
    static void Update(Graphic& element, bool ignoreAttachingCanvas, Ref<RectMask>& mask);
};

} // namespace XGUI

#pragma once

#include "engine/objects/Type.h"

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
};

} // namespace XGUI

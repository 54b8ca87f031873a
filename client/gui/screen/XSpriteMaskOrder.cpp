/*
 * Derives the custom range of a sprite mask from the base order, and offers scripts an operation
 * on any object that refreshes the sorting of the effects and masks below it. Without a mask on
 * the object, nothing happens.
 */
#include "client/gui/screen/XSpriteMaskOrder.h"

#include "client/gui/screen/XSortingOrder.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/SpriteMask.h"

using namespace XGUI;

REGISTER(XSpriteMaskOrder, FXBehaviour)
{
    c.Field<&XSpriteMaskOrder::interval>("interval");
    c.Operation<&XSpriteMaskOrder::UpdateSortingOrder>("UpdateSortingOrder");
}

/// Updates all effects below, also inactive ones, after a change of the canvas.
static void UpdateAllChildSortingOrder(SceneObject& object)
{
    object.ForEachInChildren<XSortingOrder>(true, [](auto& order) { order.UpdateSortingOrder(); });
    object.ForEachInChildren<XSpriteMaskOrder>(true, [](auto& order) { order.UpdateSortingOrder(); });
}

EXTEND(SceneObject)
{
    c.Operation<&UpdateAllChildSortingOrder>("UpdateAllChildSortingOrder");
}

void XSpriteMaskOrder::UpdateSortingOrder()
{
    auto* mask = GetComponent<SpriteMask>();
    if (!mask)
        return;
    mask->isCustomRangeActive = true;
    // With a base of 10 and the default interval, the range runs from 9 at the back to 60 at the
    // front.
    mask->frontSortingOrder = baseOrder() + interval;
    mask->backSortingOrder = baseOrder() - 1;
}

/*
 * Gives the sprite mask on the same object a sorting range that follows the effect's base order.
 */
#include "client/gui_extra/XSpriteMaskOrder.h"

#include "engine/objects/Register.h"
#include "engine/rendering/SpriteMask.h"

using namespace XGUI;

REGISTER(XSpriteMaskOrder, FXBehaviour)
{
    c.Field<&XSpriteMaskOrder::interval>("interval");
    c.Operation<&XSpriteMaskOrder::UpdateSortingOrder>("UpdateSortingOrder");
}

void XSpriteMaskOrder::UpdateSortingOrder()
{
    auto* mask = GetComponent<SpriteMask>();
    if (!mask)
        return;
    mask->isCustomRangeActive = true;
    // With a base order of 10 and an interval of 5 the range runs from 9 to 15.
    mask->frontSortingOrder = baseOrder() + interval;
    mask->backSortingOrder = baseOrder() - 1;
}

/*
 * Moves a marker along the bar in proportion to the value and hides it at 0.
 */
#include "client/gui/controls/XProgressEffect.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XProgressEffect, XProgress)
{
    c.Field<&XProgressEffect::content>("content");
    c.Field<&XProgressEffect::effect>("effect");
}

void XProgressEffect::OnCreate()
{
    ReadSize();
}

void XProgressEffect::ReadSize()
{
    // The first size other than zero is kept as the full length.
    if (content && oriSize == Vector2(0))
        oriSize = content->size();
}

void XProgressEffect::setValue(float newValue)
{
    XProgress::setValue(newValue);
    PlaceMarker();
}

void XProgressEffect::PlaceMarker()
{
    ReadSize(); // scripts may set a bar before it is ever shown
    if (maxValue == 0)
        maxValue = 1;
    if (!effect)
        return;
    // 30 of 120 on a length of 400 gives x = 100; y is kept.
    effect->setAnchoredPosition({value / maxValue * oriSize.x, effect->anchoredPosition().y});
    effect->sceneObject()->SetActive(value != 0);
}

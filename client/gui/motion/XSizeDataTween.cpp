/*
 * Animates the size of a rectangle from startValue to endValue. Play first puts the rectangle at
 * its starting size through Place, then creates the tween with the chosen ease.
 */
#include "client/gui/motion/XSizeDataTween.h"

#include "engine/objects/Register.h"
#include "engine/ui/RectTransform.h"

using namespace XGUI;

REGISTER(XSizeDataTween, PropertyTween)
{
    c.Field<&XSizeDataTween::m_ease>("m_ease");
    c.Field<&XSizeDataTween::startValue>("startValue");
    c.Field<&XSizeDataTween::endValue>("endValue");
    c.Field<&XSizeDataTween::value>("value");
}

RectTransform* XSizeDataTween::rect() const
{
    return RectTransform::Of(transform());
}

Component* XSizeDataTween::moved() const
{
    return rect();
}

bool XSizeDataTween::Place(bool atEnd)
{
    if (rect())
        rect()->setSizeDelta(atEnd ? endValue : startValue);
    return rect();
}

void XSizeDataTween::Play()
{
    // Place returns false without a rectangle, which keeps rect() from being dereferenced when
    // null.
    if (Place(false))
        Tweens::Size(*rect(), endValue, duration)->ease = m_ease;
}

/*
 * Registers a slider that adds callbacks for clicks and finished drags to the base class, and
 * clears its listeners on request or on destruction.
 */
#include "client/gui/touch/XSlider.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XSlider, Slider)
{
    c.Callback<&XSlider::onEndDrag>("onEndDrag");
    c.Callback<&XSlider::onClick>("onClick");
    c.Property<&XSlider::Value2, &XSlider::setValue2>("Value2");
    c.Operation<&XSlider::ClearEvent>("ClearEvent");
    c.Operation<&XSlider::OnEndDrag>("OnEndDrag");
    c.Operation<&XSlider::OnPointerClick>("OnPointerClick");
}

void XSlider::ClearEvent()
{
    // The event may already be null, since a call of this method leaves it so and OnDestroy calls
    // it again.
    if (onValueChanged)
        onValueChanged->RemoveAllListeners();
    onValueChanged = nullptr;
}

void XSlider::OnDestroy()
{
    onEndDrag = nullptr;
    onClick = nullptr;
    ClearEvent();
}

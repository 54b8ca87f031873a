#pragma once

#include "engine/ui/Slider.h"

namespace XGUI
{

/// Slider that also reports clicks and the end of drags.
class XSlider : public Slider, public EndDragHandler, public PointerClickHandler
{
    REGISTERED(XSlider)

public:
    Action<> onEndDrag;
    Action<> onClick;

    /// Value that can be set without notifying listeners.
    float Value2() const { return value(); }
    void setValue2(float value) { SetValueWithoutNotify(value); }
    /// Removes all listeners.
    void ClearEvent();

    void OnEndDrag(PointerEvent&) override { onEndDrag.Raise(); }
    void OnPointerClick(PointerEvent&) override { onClick.Raise(); }

protected:
    void OnDestroy() override;
};

} // namespace XGUI

#pragma once

#include "engine/ui/Slider.h"

namespace XGUI
{

/// A slider that also tells when a drag on it ends and when it is clicked.
class XSlider : public Slider, public EndDragHandler, public PointerClickHandler
{
    REGISTERED(XSlider)

public:
    Action<> onEndDrag;
    Action<> onClick;

    /// Setting it this way tells nobody.
    float Value2() const { return value(); }
    void setValue2(float value) { SetValueWithoutNotify(value); }
    /// It tells nobody of a new value any more.
    void ClearEvent();

    void OnEndDrag(PointerEvent&) override { onEndDrag.Raise(); }
    void OnPointerClick(PointerEvent&) override { onClick.Raise(); }

protected:
    void OnDestroy() override;
};

} // namespace XGUI

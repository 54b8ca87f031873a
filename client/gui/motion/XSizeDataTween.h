/*
 * Declares a tween of a rectangle's size that starts with playAutomatically set. With the default
 * values the width grows from 0 to 740 while the height stays at 416.
 */
#pragma once

#include "client/gui/motion/PropertyTween.h"

class RectTransform;

namespace XGUI
{

/// Opens its rectangle like a scroll.
class XSizeDataTween : public PropertyTween
{
    REGISTERED(XSizeDataTween)

public:
    XSizeDataTween() { playAutomatically = true; }

    Vector2 startValue{0, 416};
    Vector2 endValue{740, 416};
    float value = 0; ///< stored, but not used

    void Play() override;

protected:
    // Empty on purpose of the override: the base class's own handling does not run when this
    // component is disabled.
    void OnDisable() override {}
    Component* moved() const override;
    TweenedProperty property() const override { return TweenedProperty::Size; }
    bool Place(bool atEnd) override;

private:
    RectTransform* rect() const;

    Ease m_ease = Ease::InOutBack;
};

} // namespace XGUI

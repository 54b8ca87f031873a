#pragma once

#include "client/gui/motion/PropertyTween.h"

namespace XGUI
{

/// Scales its object.
class XScaleTween : public PropertyTween
{
    REGISTERED(XScaleTween)

public:
    Vector3 startValue{0.8f};
    Vector3 endValue{1};
    float delay = 0; ///< before it starts, in seconds
    std::int32_t loops = 0;
    LoopType loopType = LoopType::Restart;
    bool useCustomCurve = false; ///< replaces the ease
    Curve animationCurve;

    void Play() override;
    /// Sets the pivot to fractions of the rectangle's size.
    void SetPivot(float fx, float fy);

protected:
    Component* moved() const override { return transform(); }
    TweenedProperty property() const override { return TweenedProperty::Scale; }
    bool Place(bool atEnd) override;

private:
    void Move();

    Ease m_ease = Ease::InOutBack;
};

} // namespace XGUI

#pragma once

#include "client/gui/motion/PropertyTween.h"

class CanvasGroup;

namespace XGUI
{

/// Fades its object and everything below it.
class XAlphaFade : public PropertyTween
{
    REGISTERED(XAlphaFade)

public:
    Vector2 alphaTween{1}; ///< start and end value
    float delay = 0;       ///< before the fade, in seconds
    LoopType loopType = LoopType::Yoyo;
    std::int32_t loopTimes = 0;
    Action<> onCompleteOnceCall; ///< called once, then removed

    void Play() override;

protected:
    void OnCreate() override;
    void OnDisable() override { Halt(); }
    Component* moved() const override;
    TweenedProperty property() const override { return TweenedProperty::Color; }
    bool Place(bool atEnd) override;

private:
    /// Created at the first use, which may be before the object is shown.
    CanvasGroup& Group();
    void Fade();
    void Complete() { std::exchange(onCompleteOnceCall, {})(); }

    Ref<CanvasGroup> m_canvasgroup;
    // Settings of the canvas group:
    bool interactable = false;
    bool blocksRaycasts = false;
    bool ignoreParentGroups = false;
};

} // namespace XGUI

#pragma once

#include "client/gui/motion/PropertyTween.h"

class CanvasGroup;

namespace XGUI
{

/// Fades its object with all below it.
class XAlphaFade : public PropertyTween
{
    REGISTERED(XAlphaFade)

public:
    Vector2 alphaTween{1}; ///< from, to
    float delay = 0;       ///< seconds before it fades
    LoopType loopType = LoopType::Yoyo;
    std::int32_t loopTimes = 0;
    Action<> onCompleteOnceCall; ///< forgotten once it was called

    void Play() override;

protected:
    void OnCreate() override;
    void OnDisable() override { Halt(); }
    Component* moved() const override;
    bool Place(bool atEnd) override;

private:
    /// Made at the first need: it may be told to fade before it is ever shown.
    CanvasGroup& Group();
    void Fade();
    void Complete() { std::exchange(onCompleteOnceCall, {})(); }

    Ref<CanvasGroup> m_canvasgroup;
    // For the group.
    bool interactable = false;
    bool blocksRaycasts = false;
    bool ignoreParentGroups = false;
};

} // namespace XGUI

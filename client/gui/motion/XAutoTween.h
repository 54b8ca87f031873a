#pragma once

#include "engine/objects/Component.h"
#include "engine/tweening/Tweens.h"

namespace XGUI
{

/// Lets its children hop one after another, in waves without end.
class XAutoTween : public Component
{
    REGISTERED(XAutoTween)

public:
    float minPercentage = 0.5f;  ///< content sets it; nothing reads it
    float maxPercentage = 0.65f; ///< units that they rise
    float duration = 0.24f;      ///< seconds of the way up
    float delayduration = 0.22f; ///< seconds between two neighbours
    float callLerp = 0;          ///< further seconds for each child before the next wave

    /// Looks for the children.
    void getTweenTrans();
    void PlayAutoAnim();
    void StopPlay();

protected:
    void OnDestroy() override { StopPlay(); }

private:
    void Repeat();

    std::vector<Ref<Transform>> tweenTranss;
    float callduration = 0; ///< seconds of real time from one wave to the next
    Ref<Tween> callTween;
};

} // namespace XGUI

#pragma once

#include "engine/objects/Component.h"
#include "engine/tweening/Tweens.h"

namespace XGUI
{

/// Makes its children jump one after another, in an endless loop.
class XAutoTween : public Component
{
    REGISTERED(XAutoTween)

public:
    float minPercentage = 0.5f;  ///< stored, but not used
    float maxPercentage = 0.65f; ///< height in units
    float duration = 0.24f;      ///< duration of the way up, in seconds
    float delayduration = 0.22f; ///< between two neighbours, in seconds
    float callLerp = 0;          ///< additional delay per child before the next loop, in seconds

    /// Finds the children again.
    void getTweenTrans();
    void PlayAutoAnim();
    void StopPlay();

protected:
    void OnDestroy() override { StopPlay(); }

private:
    void Repeat();

    std::vector<Ref<Transform>> tweenTranss;
    float callduration = 0; ///< duration of a loop, in seconds of real time
    Ref<Tween> callTween;
};

} // namespace XGUI

#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/tweening/Tweens.h"

namespace XGUI
{

/// Lets its object pop up for a moment and shrink away.
class XPointMagic : public Component
{
    REGISTERED(XPointMagic)

public:
    // Seconds.
    float bigduration = 0.2f;
    float norduration = 0.1f;
    float minayduration = 0.15f;
    float delayduration = 0.6f; ///< how long it is seen
    float callduration = 0.15f; ///< of real time, from its end to the callback
    // Scales.
    Vector3 maxVector3{1.3f};
    Vector3 norVector3{1};
    Vector3 minVector3{0};

    void PlayMagicAnim(Action<> callback = {});

protected:
    void OnDestroy() override;

private:
    Ref<Tween> callTween;
};

} // namespace XGUI

#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/tweening/Tweens.h"

namespace XGUI
{

/// Pops its object up for a moment, then shrinks it.
class XPointMagic : public Component
{
    REGISTERED(XPointMagic)

public:
    // In seconds:
    float bigduration = 0.2f;
    float norduration = 0.1f;
    float minayduration = 0.15f;
    float delayduration = 0.6f; ///< how long it is visible
    float callduration = 0.15f; ///< from its end to the callback, in seconds of real time
    // Scales:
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

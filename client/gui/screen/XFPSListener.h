#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

/// Reports, once, a frame rate that stays low.
class XFPSListener : public Component
{
    REGISTERED(XFPSListener)

public:
    Action<> onLowFrame;
    float triggerDuration = 10;
    float triggerFrameCount = 30;
    float calculateFrame = 10; ///< frames per sample
    float frameCount = 0;      ///< frame rate of the last sample

    void StartListen() { litening = true; }
    void Clear();

protected:
    void Update() override;

private:
    float curDuration = 0;
    float curFrame = 0;
    float curTime = 0;
    bool litening = false;
};

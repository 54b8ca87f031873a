/*
 * Watches for a frame rate that stays low and calls onLowFrame once when it has lasted too long.
 * Update averages over windows of calculateFrame frames and adds up the length of consecutive low
 * windows.
 */
#include "client/gui/screen/XFPSListener.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(XFPSListener, Component)
{
    c.Callback<&XFPSListener::onLowFrame>("onLowFrame");
    c.Field<&XFPSListener::triggerDuration>("triggerDuration");
    c.Field<&XFPSListener::triggerFrameCount>("triggerFrameCount");
    c.Field<&XFPSListener::calculateFrame>("calculateFrame");
    c.Field<&XFPSListener::frameCount>("frameCount");
    c.Operation<&XFPSListener::StartListen>("StartListen");
    c.Operation<&XFPSListener::Clear>("Clear");
}

void XFPSListener::Clear()
{
    onLowFrame.Clear();
    litening = false;
}

void XFPSListener::Update()
{
    if (!litening)
        return;
    if (curFrame < calculateFrame)
    {
        curFrame += 1;
        curTime += static_cast<float>(Clock::deltaTime());
        return;
    }
    // A window without elapsed time counts as not low, which also avoids a division by zero.
    frameCount = curTime > 0 ? curFrame / curTime : triggerFrameCount;
    // For example, 30 frames in 2 seconds give 15. With a limit of 20 this adds 2 seconds, while a
    // single window at or above the limit starts again from 0.
    curDuration = frameCount < triggerFrameCount ? curDuration + curTime : 0;
    curFrame = 0;
    curTime = 0;
    if (curDuration > triggerDuration)
    {
        // Switched off before the call, so a handler that turns listening on again is not
        // overruled.
        litening = false;
        curDuration = 0;
        onLowFrame();
    }
}

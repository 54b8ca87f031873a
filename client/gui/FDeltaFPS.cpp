/*
 * Measures the frame rate in two independent ways and holds the target rate. `FDeltaFPS` averages
 * over short intervals and raises its event repeatedly while the rate stays low; `XFPSListener`
 * samples a fixed number of frames and stops listening after one report. `FDeltaFPS2` only sets
 * the target.
 */
#include "client/gui/FDeltaFPS.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

#include <cmath>

REGISTER(FDeltaFPS, Counted)
{
    c.Property<&FDeltaFPS::Instance>("Instance");
    c.Callback<&FDeltaFPS::OnEvent>("OnEvent");
    c.Field<&FDeltaFPS::UpdateInterval>("UpdateInterval");
    c.Field<&FDeltaFPS::Accum>("Accum");
    c.Field<&FDeltaFPS::Frames>("Frames");
    c.Field<&FDeltaFPS::Timeleft>("Timeleft");
    c.Field<&FDeltaFPS::Fps>("Fps");
    c.Field<&FDeltaFPS::LowFrame>("LowFrame");
    c.Operation<&FDeltaFPS::UpdateEx>("UpdateEx");
    c.Operation<&FDeltaFPS::Reset>("Reset");
    c.Operation<&FDeltaFPS::CallChangeEvent>("CallChangeEvent");
}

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

REGISTER(FDeltaFPS2, Component)
{
    c.Field<&FDeltaFPS2::Fps>("Fps");
    c.Field<&FDeltaFPS2::Switch>("Switch");
}

Ref<FDeltaFPS> FDeltaFPS::m_Instance;

FDeltaFPS* FDeltaFPS::Instance()
{
    if (!m_Instance)
        m_Instance = New<FDeltaFPS>();
    return m_Instance;
}

void FDeltaFPS::UpdateEx(float deltaTime)
{
    // A frame without game time, at a time scale of 0, says nothing about the rate.
    if (deltaTime <= 0)
        return;
    Timeleft -= deltaTime;
    // Multiplying by the time scale turns game time back into the real rate: 0.04 s at scale 2 is
    // 50 frames per second.
    Accum += static_cast<float>(Clock::timeScale()) / deltaTime;
    ++Frames;
    // `Timeleft` starts at 0, so the very first counted frame already sets `Fps`.
    if (Timeleft <= 0)
    {
        Fps = std::floor(Accum / static_cast<float>(Frames));
        Reset();
    }

    float now = static_cast<float>(Clock::realTime());
    if (Fps >= static_cast<float>(LowFrame))
    {
        FrameLowTime = 0;
        return;
    }
    // After a report the start is 0 again, so the next low frame begins another 8 s.
    if (FrameLowTime == 0)
        FrameLowTime = now;
    if (now - FrameLowTime >= 8)
    {
        FrameLowTime = 0;
        CallChangeEvent();
    }
}

void FDeltaFPS::Reset()
{
    Accum = 0;
    Frames = 0;
    Timeleft = UpdateInterval;
}

void XFPSListener::Clear()
{
    // Handlers are dropped too, so they must be added again before the next `StartListen`.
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
    // Ten frames in 0.5 s give 20, which is below 30 and adds 0.5 s. The sum must exceed 10 s, so
    // the 21st such sample reports; one good sample resets it. Without elapsed time the rate
    // counts as not low, which avoids dividing by 0.
    frameCount = curTime > 0 ? curFrame / curTime : triggerFrameCount;
    curDuration = frameCount < triggerFrameCount ? curDuration + curTime : 0;
    curFrame = 0;
    curTime = 0;
    if (curDuration > triggerDuration)
    {
        // Switched off before the call, so that a handler can start listening again.
        litening = false;
        curDuration = 0;
        onLowFrame();
    }
}

void FDeltaFPS2::Update()
{
    // Looks at every tenth frame only, and sets the rate just when something else has changed it.
    if (Clock::frameCount() % 10 == 0 && Switch && Clock::targetFrameRate() != Fps)
        Clock::setTargetFrameRate(Fps);
}

/*
 * Measures the frame rate over short intervals and reports when it stays low. UpdateEx takes one
 * frame at a time, adds its rate to a sum, and at the end of the interval stores the mean in Fps
 * and starts over through Reset. It then compares Fps with LowFrame and raises OnEvent once the
 * rate has been low for 8 s of real time. One shared instance is created on first use.
 */
#include "client/core/FDeltaFPS.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/WrappingSum.h"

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
    // Dividing the time scale by the scaled frame time gives the rate in real time: at a scale of
    // 2, a frame of 1/60 s arrives as 1/30, and 2 / (1/30) is 60.
    Accum += static_cast<float>(Clock::timeScale()) / deltaTime;
    Frames = WrappingSum(Frames, 1);
    // Timeleft starts at 0, so the very first frame already yields a value for Fps.
    if (Timeleft <= 0)
    {
        constexpr float c_rounding = 0.001f; // 60 frames a second come out a hair below 60
        Fps = std::floor(Accum / static_cast<float>(Frames) + c_rounding);
        Reset();
    }

    float now = static_cast<float>(Clock::realTime());
    if (Fps >= static_cast<float>(LowFrame))
    {
        FrameLowTime = 0;
        return;
    }
    if (FrameLowTime == 0)
        FrameLowTime = now;
    if (now - FrameLowTime >= 8)
    {
        // Ends the period, so a rate that stays low raises the event again only after another 8 s.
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

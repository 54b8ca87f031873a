#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

/// The client's frame-rate meter. The timer service feeds it each frame.
class FDeltaFPS : public Counted
{
    REGISTERED(FDeltaFPS)

public:
    static FDeltaFPS* Instance();

    Action<> OnEvent; ///< raised after every 8 s of real time below `LowFrame`
    float UpdateInterval = 0.1f;
    float Accum = 0;
    std::int32_t Frames = 0;
    float Timeleft = 0;
    float Fps = 0;
    float FrameLowTime = 0; ///< when the present low stretch began; 0 while there is none
    std::int32_t LowFrame = 15;

    void UpdateEx(float deltaTime);
    void Reset();
    void CallChangeEvent() { OnEvent(); }

    static Ref<FDeltaFPS> m_Instance;
};

/// Watches once for a low frame rate that lasts, and reports it.
class XFPSListener : public Component
{
    REGISTERED(XFPSListener)

public:
    Action<> onLowFrame;
    float triggerDuration = 10;
    float triggerFrameCount = 30;
    float calculateFrame = 10; ///< frames in one sample
    float frameCount = 0;      ///< the rate of the last sample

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

/// Keeps the target frame rate at its value.
class FDeltaFPS2 : public Component
{
    REGISTERED(FDeltaFPS2)

public:
    std::int32_t Fps = 30;
    bool Switch = true;

protected:
    void Update() override;
};

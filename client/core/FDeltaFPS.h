#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"
#include "engine/objects/Type.h"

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

    static inline State<Ref<FDeltaFPS>> m_Instance;
};

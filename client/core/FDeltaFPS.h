#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"
#include "engine/objects/Type.h"

/// Frame-rate meter. Updated by the timer service in each frame.
class FDeltaFPS : public Counted
{
    REGISTERED(FDeltaFPS)

public:
    static FDeltaFPS* Instance();

    Action<> OnEvent; ///< after every 8 s of real time below `LowFrame`
    float UpdateInterval = 0.1f;
    float Accum = 0;
    std::int32_t Frames = 0;
    float Timeleft = 0;
    float Fps = 0;
    float FrameLowTime = 0; ///< start of the current period below `LowFrame`; 0 outside of one
    std::int32_t LowFrame = 15;

    void UpdateEx(float deltaTime);
    void Reset();
    void CallChangeEvent() { OnEvent(); }

    static inline State<Ref<FDeltaFPS>> m_Instance;
};

#pragma once

#include "client/avatar/parts/PartControllers.h"
#include "client/core/LatestRequest.h"

namespace RirUdero
{

/// Recording of an animation: its parameters, and the position that is shown.
struct GMEntityBake
{
    std::int32_t trigger = 0;
    std::int32_t integer = 0;
    std::int32_t integerValue = 0;
    std::string checkClipExist;
    std::int32_t tag = -1;
    Action<float> recorderDone;
    bool isPlaying = false;
    bool isRecord = false; ///< an animation has been recorded
    float currentTime = 0;
};

/// Animation controllers of an entity's parts, and their settings.
struct Animating
{
    // Stored for the scripts only
    float standBlendTreeIdx = 0;
    float runBlendTreeIdx = 0;
    bool crossBool = false;
    float recorderStopTime = 0; ///< length of the recording in seconds

protected:
    PartControllers mainAvatarAnimators;
    float m_runAnimationSpeed = 1;
    GMEntityBake m_bake;
    LatestRequest m_recording;
};

} // namespace RirUdero

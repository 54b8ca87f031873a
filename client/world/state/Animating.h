#pragma once

#include "client/avatar/parts/PartControllers.h"
#include "client/core/LatestRequest.h"

namespace RirUdero
{

/// A recording of an animation: how it is begun, and where it is shown.
struct GMEntityBake
{
    std::int32_t trigger = 0;
    std::int32_t integer = 0;
    std::int32_t integerValue = 0;
    std::string checkClipExist;
    std::int32_t tag = -1;
    Action<float> recorderDone;
    bool isPlaying = false;
    bool isRecord = false; ///< a motion has been recorded
    float currentTime = 0;
};

/// The controllers of an entity's parts, and what they are told.
struct Animating
{
    // Noted for the scripts.
    float standBlendTreeIdx = 0;
    float runBlendTreeIdx = 0;
    bool crossBool = false;
    float recorderStopTime = 0; ///< seconds recorded

protected:
    PartControllers mainAvatarAnimators;
    float m_runAnimationSpeed = 1;
    GMEntityBake m_bake;
    LatestRequest m_recording;
};

} // namespace RirUdero

/*
 * Feeds a 440 Hz sine wave into the simulated microphone on a machine without devices; with a real
 * one, the component switches itself off at the start.
 */
#include "client/platform/HummingMicrophone.h"

#include "client/platform/RuntimeRecordManager.h"
#include "engine/media/Microphone.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

#include <numbers>

REGISTER(HummingMicrophone, Component) {}

void HummingMicrophone::Start()
{
    if (Microphone::devices().empty())
        Microphone::Simulate({"hum"});
    else
        setEnabled(false);
}

void HummingMicrophone::Update()
{
    if (!Microphone::IsRecording({}))
        return;
    constexpr double c_pitch = 440;
    const double rate = RuntimeRecordManager::Instance()->Frequency;
    // One frame's samples: 0.02 s at a rate of 8000 gives 160. The cap of one second bounds the
    // buffer after a long stall.
    std::vector<float> heard(static_cast<std::size_t>(std::min(Clock::deltaTime(), 1.0) * rate));
    // The phase carries over between frames, so the wave goes on without a jump.
    for (float& sample : heard)
        sample = static_cast<float>(0.3 * std::sin(m_phase += 2 * std::numbers::pi * c_pitch / rate));
    Microphone::Feed(heard);
}

#pragma once

#include "engine/media/AudioClip.h"
#include "engine/objects/Routine.h"

/// Records sound. Without a window there is no device until a test simulates some. Only one recording at a
/// time; an empty device name means the first device.
class Microphone
{
public:
    REGISTERED_VALUE(Microphone)

    static std::vector<std::string> devices();

    static bool isAuthorized();
    /// Asks the player for permission. The answer comes in a later frame.
    static Ref<Waitable> RequestAuthorization();

    /// Starts recording into a new clip with one channel. With `loop` it continues at the start when it is
    /// full. Null when there is no such device, or no permission.
    static Ref<AudioClip> Start(const std::string& device, bool loop, int seconds, int rate);
    static bool IsRecording(const std::string& device);
    /// Number of frames recorded so far. It stays at the length of a full clip, and is 0 after the end.
    static int Position(const std::string& device);
    static void End(const std::string& device);

    /// For tests: sets the devices, the permission, and the player's answer.
    static void Simulate(std::vector<std::string> devices, bool isAuthorized = true, bool answer = true);
    /// For tests: samples that the recording gets.
    static void Feed(const std::vector<float>& samples);

    /// Called once a frame.
    static void Advance();
    static void Reset();
};

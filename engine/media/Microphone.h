#pragma once

#include "engine/media/AudioClip.h"
#include "engine/objects/Routine.h"

/// Records sound. Without a window there is no device until a test simulates some. One recording runs at a time;
/// an empty device name means the first.
class Microphone
{
public:
    REGISTERED_VALUE(Microphone)

    static std::vector<std::string> devices();

    static bool isAuthorized();
    /// Asks the player. The answer is there in a later frame.
    static Ref<Waitable> RequestAuthorization();

    /// Gives the clip of one channel that fills from now on. With `loop` it begins anew when it is full. None
    /// when there is no such device, or no authorization.
    static Ref<AudioClip> Start(const std::string& device, bool loop, int seconds, int rate);
    static bool IsRecording(const std::string& device);
    /// The frames recorded so far. It stays at the length of a full clip, and is 0 after the end.
    static int Position(const std::string& device);
    static void End(const std::string& device);

    /// For tests: the devices there are, whether they may be used, and what the player answers when asked.
    static void Simulate(std::vector<std::string> devices, bool isAuthorized = true, bool answer = true);
    /// For tests: what the running recording hears.
    static void Feed(const std::vector<float>& samples);

    /// For the frame.
    static void Advance();
    static void Reset();
};

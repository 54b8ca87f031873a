#pragma once

#include <csignal>

struct lua_State;

/// Ends scripts that never return: one that keeps a frame from its end for some seconds fails where it stands, with an
/// error that names its line. Once scripts have held up several frames in a row, they have less time. One at a time, on the
/// main thread.
class LoopGuard
{
public:
    /// Seconds that the main thread may compute within one frame, and then go on in the same call of a script: until
    /// then the program itself may have been busy.
    explicit LoopGuard(double patience = 5, double proof = 2);
    ~LoopGuard();
    LoopGuard(const LoopGuard&) = delete;

    /// Each frame.
    void Restart();

    /// For loops of the program that scripts can make endless. Raises an error when the script's time is up.
    static void Look(lua_State* L)
    {
        if (s_isDue) [[unlikely]]
            Check(L);
    }
    /// Whether the present call of a script has been ended, and only needs to get out.
    static bool isEnding();

    /// Seconds that scripts may still wait for something in this frame. Raises an error when there are none.
    static double WaitingTime(lua_State* L);
    static void CountWaiting(double seconds);

private:
    static void OnTime(int signal);
    static void Check(lua_State* L);

    static inline volatile std::sig_atomic_t s_isDue = 0; ///< to look at the clock
};

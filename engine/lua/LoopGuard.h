#pragma once

struct lua_State;

/// Ends scripts that never return: one that keeps a frame from its end for some seconds of computing fails where it
/// stands, with an error that names its line. One at a time, on the main thread.
class LoopGuard
{
public:
    /// Seconds that the main thread may compute within one frame, and then go on in scripts: until then the program
    /// itself may have been busy.
    explicit LoopGuard(double patience = 5, double proof = 2);
    ~LoopGuard();
    LoopGuard(const LoopGuard&) = delete;

    /// Each frame.
    void Restart();

    /// Whether it watches a slow frame.
    static bool isWatching();
    /// A coroutine has ended with an error, which goes on in the one that resumed it.
    static void HasFailed(lua_State* thread, lua_State* resumer);
};

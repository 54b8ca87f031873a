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

    /// Looks at the clock between two coroutines, too. True while it watches a slow frame.
    static bool Look(lua_State* L);

    /// While a script's coroutine runs: its time is that of whoever has resumed it.
    class Resumed
    {
    public:
        explicit Resumed(lua_State* resumer);
        ~Resumed();
        Resumed(const Resumed&) = delete;

    private:
        lua_State* m_resumer;
        bool m_isFirst;
    };
};

#pragma once

#include "engine/objects/Routine.h"

struct lua_State;

/// Coroutine written as a script function. It yields what it waits for: nothing or a number for the
/// next frame, a `Wait`, or any other object that can be waited for.
class LuaRoutine final : public Routine
{
public:
    /// Makes one from a function and its arguments, which are the whole stack.
    static Ref<LuaRoutine> Make(lua_State* L);
    ~LuaRoutine() override;

protected:
    bool Resume() override;
    void Unwind() override;

private:
    /// Runs to the next yield, which says what to wait for. False at the end.
    bool GoOn(Ref<Counted>& yielded, Wait& wait);

    lua_State* m_thread = nullptr;
    int m_held = 0;
    int m_state = 0;
    int m_arguments = 0;
};

#include "engine/lua/LuaRoutine.h"

#include "engine/lua/Convert.h"
#include "engine/lua/Coroutines.h"
#include "engine/lua/Held.h"
#include "engine/lua/LoopGuard.h"
#include "engine/lua/Protected.h"
#include "engine/objects/ScriptLine.h"

using namespace lua;

Ref<LuaRoutine> LuaRoutine::Make(lua_State* L)
{
    Ref<LuaRoutine> routine = New<LuaRoutine>();
    int count = lua_gettop(L);
    routine->m_thread = lua_newthread(L);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::held);
    lua_insert(L, -2);
    routine->m_held = luaL_ref(L, -2);
    lua_pop(L, 1);
    routine->m_state = LuaState::generation();
    routine->m_arguments = count - 1;
    if (!lua_checkstack(routine->m_thread, count)) // an error in there would pass by all that runs here
        luaL_error(L, "too many arguments for a routine");
    lua_xmove(L, routine->m_thread, count);
    return routine;
}

LuaRoutine::~LuaRoutine()
{
    Unwind();
}

void LuaRoutine::Unwind()
{
    if (m_thread && m_state == LuaState::generation())
        UnholdLater(m_held);
    m_thread = nullptr;
}

/// Whoever yields a number expects seconds to pass. 0 and the like are usual ways to wait for a frame.
static void WarnOfNoWait(lua_State* thread, const ObjectProxy* object)
{
    if (!lua_toboolean(thread, 1) || (lua_type(thread, 1) == LUA_TNUMBER && lua_tonumber(thread, 1) == 0))
        return;
    const LuaState::Running running(thread);
    ScriptLine::Warn("A routine cannot wait for a " +
                     std::string(object ? object->kind->name() : luaL_typename(thread, 1)) +
                     " and goes on in the next frame; native.Wait.Seconds waits for a time");
}

bool LuaRoutine::GoOn(Ref<Counted>& yielded, Wait& wait)
{
    lua_State* thread = m_thread;
    bool isDone = false;
    Protected(
        [&](lua_State* L)
        {
            // Each routine may start another one: all of them together have one limit.
            const int status = lua::Resume(thread, L, std::exchange(m_arguments, 0));
            isDone = status == LUA_OK;
            if (status != LUA_OK && status != LUA_YIELD)
            {
                lua_xmove(thread, L, 1);
                if (status != LUA_ERRMEM)
                    luaL_traceback(L, thread, PushMessage(L, 1), 0);
                const std::string message = ErrorText(L, status);
                if (std::exchange(m_thread, nullptr))
                    Unhold(L, m_held); // at once: it may have all the memory that others need
                LoopGuard::Look(L);    // ends the script that has started it, too
                throw LuaError(message);
            }
            if (lua_gettop(thread) == 0)
                return;
            const auto* proxy = At<ObjectProxy>(thread, 1, Holds::Object);
            yielded = proxy ? proxy->handle->object : nullptr;
            if (const auto* box = At<ValueBox>(thread, 1, Holds::Value); box && box->kind == &ClassOf<Wait>())
                wait = *static_cast<Wait*>(box->data());
            else if (!dynamic_cast<Waitable*>(yielded.get()))
                WarnOfNoWait(thread, proxy);
            lua_settop(thread, 0);
        });
    return !isDone;
}

bool LuaRoutine::Resume()
{
    const ScriptCall script; // one, however often it goes on in here
    while (m_thread && m_state == LuaState::generation())
    {
        Ref<Counted> yielded;
        Wait wait;
        if (!GoOn(yielded, wait))
            return false;
        if (auto* routine = dynamic_cast<Routine*>(yielded.get()))
        {
            if (!WaitFor(Ref<Routine>(routine)))
                continue; // it ended at once
        }
        else if (auto* operation = dynamic_cast<Waitable*>(yielded.get()))
            WaitFor(Wait{Wait::Done, 0, operation});
        else
            WaitFor(wait);
        return true;
    }
    return false;
}

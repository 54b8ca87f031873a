#include "engine/lua/LuaRoutine.h"

#include "engine/lua/Convert.h"
#include "engine/lua/Held.h"
#include "engine/lua/LuaState.h"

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
    luaL_checkstack(routine->m_thread, count, nullptr);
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

bool LuaRoutine::Resume()
{
    if (!m_thread || m_state != LuaState::generation())
        return false;
    lua_State* L = m_thread;
    while (true)
    {
        int status;
        {
            // Each routine may start another one: all of them together have one limit.
            lua_State* outer = LuaState::running();
            LuaState::Running running(L);
            CallInProgress call;
            status = lua_resume(L, outer, std::exchange(m_arguments, 0));
        }
        if (status == LUA_OK)
            return false;
        if (status != LUA_YIELD)
        {
            const char* message = luaL_tolstring(L, -1, nullptr);
            luaL_traceback(L, L, message, 0);
            throw LuaError(lua_tostring(L, -1));
        }

        int yielded = lua_gettop(L) > 0 ? 1 : 0;
        Counted* object = nullptr;
        Wait wait;
        if (auto* proxy = yielded ? At<ObjectProxy>(L, 1, Holds::Object) : nullptr)
            object = proxy->handle->object;
        else if (auto* box = yielded ? At<ValueBox>(L, 1, Holds::Value) : nullptr;
                 box && box->kind == &ClassOf<Wait>())
            wait = *static_cast<Wait*>(box->data());
        Ref<Counted> guard(object);
        lua_settop(L, 0);

        if (auto* routine = dynamic_cast<Routine*>(object))
        {
            if (!WaitFor(Ref<Routine>(routine)))
                continue; // it ended at once
        }
        else if (auto* operation = dynamic_cast<Waitable*>(object))
            WaitFor(Wait{Wait::Done, 0, operation});
        else
            WaitFor(wait);
        return true;
    }
}

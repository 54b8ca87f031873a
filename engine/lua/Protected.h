#pragma once

#include "engine/lua/LuaState.h"

#include <lua.hpp>

namespace lua
{
void RunProtected(void (*act)(lua_State* L, void* context), void* context);

/// Hands the function an empty script stack with room for 16 values. Any error of a script or of the stack itself, lack
/// of memory too, leaves as LuaError, with a trace of the scripts.
template <class F>
void Protected(F&& act)
{
    RunProtected([](lua_State* L, void* context) { (*static_cast<std::remove_reference_t<F>*>(context))(L); },
                 &act);
}

/// Exists while the program calls scripts. All that they call in turn belongs to the outermost one.
class ScriptCall
{
public:
    ScriptCall() { s_number += s_depth++ == 0; }
    ~ScriptCall() { --s_depth; }
    ScriptCall(const ScriptCall&) = delete;

    /// The number of the present one; 0 outside.
    static std::uint64_t number() { return s_depth > 0 ? s_number : 0; }

private:
    static inline int s_depth = 0;
    static inline std::uint64_t s_number = 0;
};

/// Pushes an error as text; of a plain table, such as {code = 5}, its fields. The index counts from the bottom.
const char* PushMessage(lua_State* L, int index);
/// The message on top of the stack, after a call that has failed with this status.
std::string ErrorText(lua_State* L, int status);
/// Notes where the script stands that gets no memory.
void NoteLackOfMemory();

/// Like `Read`, but false when the value does not fit. The stack slot may change its type: a number that is read as text
/// becomes a string.
bool TryRead(lua_State* L, int index, const Type& type, void* to);
} // namespace lua

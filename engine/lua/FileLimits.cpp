#include "engine/lua/FileLimits.h"

#include "engine/io/Files.h"
#include "engine/lua/Libraries.h"

#include <cerrno>

#include <sys/resource.h>

using Files::Access;

namespace
{
/// One in so many of the files that may be open is left to the program alone.
constexpr rlim_t c_ownShare = 8;

/// While it lives, the system refuses files that only the program itself may open.
class ScriptShare
{
public:
    ScriptShare()
    {
        getrlimit(RLIMIT_NOFILE, &m_before);
        const rlimit less{m_before.rlim_cur - m_before.rlim_cur / c_ownShare, m_before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &less);
    }
    ~ScriptShare() { setrlimit(RLIMIT_NOFILE, &m_before); }
    ScriptShare(const ScriptShare&) = delete;

private:
    rlimit m_before{};
};

int Original(lua_State* L)
{
    const ScriptShare share;
    return lua::CallReplaced(L);
}

int Refuse(lua_State* L, const char* path)
{
    errno = EACCES;
    return luaL_fileresult(L, 0, path);
}

int Open(lua_State* L)
{
    const char* path = luaL_checkstring(L, 1);
    const std::string_view mode = luaL_optstring(L, 2, "r");
    const bool isReading = mode.find_first_of("wa+") == mode.npos;
    return Files::IsInReach(path, isReading ? Access::Read : Access::Write) ? Original(L) : Refuse(L, path);
}

int Remove(lua_State* L)
{
    const char* path = luaL_checkstring(L, 1);
    return Files::IsInReach(path, Access::Delete) ? Original(L) : Refuse(L, path);
}

int Rename(lua_State* L)
{
    const char* from = luaL_checkstring(L, 1);
    return Files::MayMove(from, luaL_checkstring(L, 2)) ? Original(L) : Refuse(L, from);
}

/// Functions that take a path or an open file, and raise errors.
template <Access access>
int Use(lua_State* L)
{
    if (const char* path = lua_tostring(L, 1); path && !Files::IsInReach(path, access))
        return luaL_error(L, "%s: %s", path, std::strerror(EACCES));
    return Original(L);
}
} // namespace

void lua::LimitFiles(lua_State* L)
{
    lua_getglobal(L, "io");
    Replace(L, "open", &Open);
    Replace(L, "lines", &Use<Access::Read>);
    Replace(L, "input", &Use<Access::Read>);
    Replace(L, "output", &Use<Access::Write>);
    Replace(L, "tmpfile", &Original);
    lua_getglobal(L, "os");
    Replace(L, "remove", &Remove);
    Replace(L, "rename", &Rename);
    lua_pop(L, 2);
}

int lua::CallWithinShare(lua_State* L)
{
    const ScriptShare share;
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_insert(L, 1);
    lua_call(L, lua_gettop(L) - 1, LUA_MULTRET);
    return lua_gettop(L);
}

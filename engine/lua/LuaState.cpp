#include "engine/lua/LuaState.h"

#include "engine/io/Utf8.h"
#include "engine/lua/Classes.h"
#include "engine/lua/Finalizers.h"
#include "engine/lua/Guarded.h"
#include "engine/lua/Libraries.h"
#include "engine/lua/LuaAllocator.h"
#include "engine/lua/MemoryLimit.h"
#include "engine/lua/Profile.h"
#include "engine/lua/Protected.h"
#include "engine/lua/Sockets.h"
#include "engine/lua/Util.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Log.h"
#include "engine/objects/ScriptLine.h"

#include <csignal>

using namespace lua;

int LuaState::s_generation = 0;
lua_State* LuaState::s_running = nullptr;

namespace
{
lua_State* s_main = nullptr;
// A state that nobody closes may be in use until the very end.
LuaAllocator& s_memory = *new LuaAllocator(&NoteLackOfMemory);
int s_lastGeneration = 0;
std::vector<LuaState::Loader> s_loaders;

int Print(lua_State* L)
{
    std::string line;
    const int count = lua_gettop(L);
    lua_getglobal(L, "tostring"); // which a script may have replaced
    for (int i = 1; i <= count; ++i)
    {
        lua_pushvalue(L, count + 1);
        lua_pushvalue(L, i);
        lua_call(L, 1, 1);
        std::size_t length = 0;
        const char* text = lua_tolstring(L, -1, &length);
        if (!text)
            return luaL_error(L, "'tostring' must return a string to 'print'");
        if (i > 1)
            line += '\t';
        line.append(text, length);
        lua_pop(L, 1);
    }
    Log::Info(line);
    return 0;
}

/// An error where nobody catches it ends the program.
int Panic(lua_State* L)
{
    std::fprintf(stderr, "Script error outside all calls: %s\n", lua_tostring(L, -1));
    return 0;
}

/// Leaves the chunk, or throws.
void Load(lua_State* L, std::string_view source, const std::string& chunkName)
{
    source = Utf8::WithoutMark(source);
    if (LoadText(L, source, chunkName.c_str()) != LUA_OK)
    {
        std::string message = lua_tostring(L, -1);
        lua_pop(L, 1);
        throw LuaError(message);
    }
}

/// Modules that require each other would load each other without end. One that notices does so the second time.
void CheckCircle(lua_State* L, const std::string& chunkName)
{
    int running = 0;
    lua_Debug call{};
    for (int level = 0; lua_getstack(L, level, &call) && lua_getinfo(L, "S", &call); ++level)
        if (chunkName == call.source && call.what == std::string_view("main") && ++running == 3)
            throw LuaError(chunkName.substr(1) +
                           " requires this module, too; one of them has to do so later, in a function");
}

int SearchLoaders(lua_State* L)
{
    return Guarded(L,
                   [&]
                   {
                       std::string name = luaL_checkstring(L, 1);
                       // By index: a loader may add another.
                       for (std::size_t i = 0; i < s_loaders.size(); ++i)
                           if (std::optional<std::string> source = LuaState::Loader(s_loaders[i])(name))
                           {
                               CheckCircle(L, "@" + name);
                               Load(L, *source, "@" + name);
                               lua_pushlstring(L, name.data(), name.size());
                               return 2;
                           }
                       lua_pushfstring(L, "\n\tno script '%s'", name.c_str());
                       return 1;
                   });
}

/// Modules come from the built-in ones and the registered loaders alone.
void OpenModules(lua_State* L)
{
    lua_getglobal(L, "package");
    lua_pushstring(L, "");
    lua_setfield(L, -2, "path");
    lua_pushstring(L, "");
    lua_setfield(L, -2, "cpath");
    lua_getfield(L, -1, "searchers");
    lua_pushcfunction(L, &SearchLoaders);
    lua_rawseti(L, -2, 2);
    for (int i = 3; i <= 4; ++i)
    {
        lua_pushnil(L);
        lua_rawseti(L, -2, i);
    }
    lua_pop(L, 1);
    lua_getfield(L, -1, "preload");
    // Made here once: the library makes all of its methods anew, and a lack of memory would leave them as they are.
    // It ignores the signal of a closed pipe, which ends the program under `| head`, until a script needs that.
    const auto onClosedPipe = std::signal(SIGPIPE, SIG_DFL);
    lua_pushcfunction(L, &OpenSockets);
    lua_call(L, 0, 1);
    std::signal(SIGPIPE, onClosedPipe);
    lua_pushcclosure(
        L,
        [](lua_State* L)
        {
            std::signal(SIGPIPE, SIG_IGN);
            lua_pushvalue(L, lua_upvalueindex(1));
            return 1;
        },
        1);
    lua_setfield(L, -2, "socket.core");
    lua_pushcfunction(L, &OpenUtil);
    lua_setfield(L, -2, "native.util");
    lua_pop(L, 2);
}

/// "file:line: " of the script that is running, or nothing.
std::string RunningLine()
{
    lua_Debug at{};
    if (!FindLine(LuaState::running(), at))
        return {};
    return std::string(at.short_src) + ":" + std::to_string(at.currentline) + ": ";
}
std::string WithStack(const std::string& message)
{
    std::string text;
    Protected(
        [&](lua_State* L)
        {
            luaL_traceback(L, L, message.c_str(), 2);
            text = lua_tostring(L, -1);
        });
    return text;
}
const AtStart s_tellsLine = []
{
    ScriptLine::find = &RunningLine;
    ScriptLine::trace = &WithStack;
};

void NewRegistryTable(lua_State* L, const char& key, const char* weakness)
{
    lua_newtable(L);
    if (weakness)
    {
        lua_newtable(L);
        lua_pushstring(L, weakness);
        lua_setfield(L, -2, "__mode");
        lua_setmetatable(L, -2);
    }
    lua_rawsetp(L, LUA_REGISTRYINDEX, &key);
}

void NeedOpen()
{
    if (!s_main)
        throw LuaError("The script state is not open");
}
} // namespace

void LuaState::Open()
{
    if (s_main)
        throw LuaError("The script state is open already");
    s_main = s_running = lua_newstate(&LuaAllocator::Resize, &s_memory);
    lua_atpanic(s_main, &Panic);
    s_generation = ++s_lastGeneration;
    Protected(
        [](lua_State* L)
        {
            OpenLibraries(L);
            lua_pushcfunction(L, &Print);
            lua_setglobal(L, "print");
            NewRegistryTable(L, Keys::proxies, "v");
            NewRegistryTable(L, Keys::classes, nullptr);
            NewRegistryTable(L, Keys::functions, nullptr);
            NewRegistryTable(L, Keys::held, nullptr);
            OpenModules(L);
            OpenNative(L);
        });
}

void LuaState::Close()
{
    if (!s_main)
        return;
    if (ScriptCall::number())
        throw LuaError("The script state cannot close inside a script call");
    RunFinalizers();
    Profile::Stop();
    // Everything that the program holds reads as closed from here on, also in what the collector ends.
    s_generation = 0;
    {
        const ScriptCall finalizers;
        lua_close(std::exchange(s_main, nullptr));
    }
    s_running = nullptr;
    s_loaders.clear();
    ReleaseDropped();
}

bool LuaState::isOpen()
{
    return s_main != nullptr;
}

void LuaState::Tick()
{
    try
    {
        ReleaseDropped();
        if (s_memory.TakeRefusal())
            Collect();
        MemoryLimit::Tick();
        RunFinalizers();
    }
    catch (const std::exception& error)
    {
        ReportCallbackError(error);
    }
}

std::vector<LuaValue> LuaState::Run(std::string_view source, const std::string& chunkName)
{
    std::vector<LuaValue> results;
    Protected(
        [&](lua_State* L)
        {
            Load(L, source, chunkName);
            lua_call(L, 0, LUA_MULTRET);
            luaL_checkstack(L, 8, nullptr);
            for (int i = 1, top = lua_gettop(L); i <= top; ++i)
                results.push_back(LuaValue::At(L, i));
        });
    return results;
}

LuaTable LuaState::globals()
{
    LuaTable table;
    if (s_main)
        Protected(
            [&](lua_State* L)
            {
                lua_pushglobaltable(L);
                table = LuaTable(LuaValue::At(L, -1));
            });
    return table;
}

void LuaState::AddLoader(Loader loader)
{
    NeedOpen();
    s_loaders.push_back(std::move(loader));
}

double LuaState::memoryKilobytes()
{
    return s_main ? lua_gc(s_main, LUA_GCCOUNT, 0) + lua_gc(s_main, LUA_GCCOUNTB, 0) / 1024.0 : 0;
}

void LuaState::Collect()
{
    if (!s_main)
        return;
    Protected([](lua_State* L) { lua_gc(L, LUA_GCCOLLECT, 0); });
    RunFinalizers();
}

namespace
{
/// The collector tells a setting only when it gets another.
int Setting(int which)
{
    NeedOpen();
    int value = lua_gc(s_main, which, 0);
    lua_gc(s_main, which, value);
    return value;
}
} // namespace

int LuaState::pause()
{
    return Setting(LUA_GCSETPAUSE);
}
int LuaState::stepMultiplier()
{
    return Setting(LUA_GCSETSTEPMUL);
}

void LuaState::setPause(int percent)
{
    NeedOpen();
    lua_gc(s_main, LUA_GCSETPAUSE, percent);
}

void LuaState::setStepMultiplier(int percent)
{
    NeedOpen();
    lua_gc(s_main, LUA_GCSETSTEPMUL, percent);
}

std::vector<std::string> LuaState::HeldFunctions()
{
    std::vector<std::string> lines;
    if (!s_main)
        return lines;
    ReleaseDropped(); // what was dropped already is not held
    Protected(
        [&](lua_State* L)
        {
            lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::functions);
            for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1))
            {
                lua_Debug where{};
                lua_pushvalue(L, -2);
                lua_getinfo(L, ">S", &where);
                lines.push_back(std::string(where.short_src) + ":" + std::to_string(where.linedefined));
            }
        });
    return lines;
}

#pragma once

#include <map>
#include <string>

struct lua_State;

/// Measures where scripts spend their time: looks at the function that runs every hundred instructions.
class Profile
{
public:
    static void Start();
    /// Seconds by function, which is its "file:line".
    static std::map<std::string, double> Stop();
    static bool isOn() { return s_isOn; }
    /// For a coroutine that begins or goes on: each has a hook of its own.
    static void Join(lua_State* L)
    {
        if (s_isOn) [[unlikely]]
            SetHook(L);
    }

private:
    static void SetHook(lua_State* L);

    static inline bool s_isOn = false;
};

/*
 * Gives scripts written for PCs the window calls and constants they expect, on a client that has
 * no such window. The queries answer 0 or false and the setters do nothing, so a script runs on
 * without a check of its own.
 */
#include "client/platform/WindowsAPI.h"

#include "engine/lua/LuaState.h"
#include "engine/objects/Register.h"

REGISTER(WindowsAPI::COPYDATASTRUCT)
{
    c.Field<&COPYDATASTRUCT::dwData>("dwData");
    c.Field<&COPYDATASTRUCT::cbData>("cbData");
    c.Field<&COPYDATASTRUCT::lpData>("lpData");
}

REGISTER(WindowsAPI)
{
    c.Static<&WindowsAPI::wrapper>("wrapper");
    c.Constant("winHWND", std::int64_t(0));
    c.Constant("SWP_NOSIZE", std::int64_t(1));
    c.Constant("SWP_NOMOVE", std::int64_t(2));
    c.Constant("HWND_TOPMOST", std::int64_t(-1));
    c.Constant("HWND_NOTOPMOST", std::int64_t(-2));
    c.Operation<&WindowsAPI::GetProcessWnd>("GetProcessWnd");
    c.Operation<&WindowsAPI::GetMainWindowHandle>("GetMainWindowHandle");
    // The lambda takes the argument that scripts pass and drops it, for the C++ method has none.
    // The default lets them leave it out.
    c.Operation<[](LuaValue) { return WindowsAPI::IsMainWindow(); }>("IsMainWindow", {nullptr});
    c.Operation<[](LuaValue, LuaValue, LuaValue) { return WindowsAPI::_SetWindowLong(); }>(
        "_SetWindowLong", {nullptr, nullptr, nullptr});
    c.Operation<&WindowsAPI::SetWindowNotBorder>("SetWindowNotBorder");
    c.Operation<&WindowsAPI::SetWindowTextEngine>("SetWindowTextEngine");
    c.Operation<&WindowsAPI::SetShowWindow>("SetShowWindow");
    c.Operation<&WindowsAPI::ForegroundWindow>("ForegroundWindow");
}

// A property, so scripts read it without a call; it is false throughout.
REGISTER(SteamManager, Component)
{
    c.Property<&SteamManager::Initialized>("Initialized");
}

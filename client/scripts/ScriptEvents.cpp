/*
 * Looks up the event's number and the dispatcher anew in each call, so it follows whatever the
 * scripts have defined by then, and logs what the dispatch throws instead of passing it to the
 * caller.
 */
#include "client/scripts/ScriptEvents.h"

#include "client/core/XLogger.h"

void ScriptEvents::Raise(std::string_view eventName, std::string_view module, const LuaTable& data)
{
    if (!LuaState::isOpen())
        return;
    const auto id = LuaState::Get<LuaTable>("EventDefine").GetPath<std::int64_t>(eventName);
    const auto dispatch = LuaState::Get<LuaValue>("Dispatcher.dispatchEvent");
    if (!dispatch.isFunction())
        return XLogger::ERROR_Format("ScriptEvents::Raise {0}: there is no Dispatcher.dispatchEvent", module);
    try
    {
        dispatch.Call(id, data, LuaValue());
    }
    catch (const std::exception& error)
    {
        XLogger::ERROR_Format("XSInterfaceImpl::DoLuaAction {0}:dispatchEvent  {1}", module, error.what());
    }
}

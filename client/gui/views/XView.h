#pragma once

#include "client/gui/base/XIEvent.h"
#include "client/gui/views/EngineObjectStructure.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Component.h"

namespace XGUI
{

/// Base of views for scripts. Gives scripts access to its widgets by name, and removes their listeners when it is
/// destroyed.
class XView : public Component, public XIEvent
{
    REGISTERED(XView)

public:
    using ViewEvent = Event<>;

    /// First widget with that name; null without one.
    Object* Get(std::string_view name) const;
    /// Stores every widget in the table under its name.
    void InitInject(LuaTable tab);

    /// Raised once, when the view removes its listeners; null afterwards.
    ViewEvent* onDestroy() const { return m_OnDestroy; }
    void ClearEvent() override;
    /// Derived classes release their resources, then call this.
    void OnDestroy() override;

protected:
    /// Replaces `OnDestroy` for views that end without events and keep the listeners of their widgets.
    void EndSilently();

    EngineObjectStructure m_Objects;
    Ref<ViewEvent> m_OnDestroy = New<ViewEvent>();

private:
    LuaTable m_InjectLuaTable;
};

} // namespace XGUI

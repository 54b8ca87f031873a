#pragma once

#include "client/gui/base/XIEvent.h"
#include "client/gui/views/EngineObjectStructure.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Component.h"

namespace XGUI
{

/// Base of all that scripts treat as a view. It hands them its widgets by name and, when it ends, makes these
/// drop their listeners.
class XView : public Component, public XIEvent
{
    REGISTERED(XView)

public:
    using ViewEvent = Event<>;

    /// The first widget of that name; none when there is none.
    Object* Get(std::string_view name) const;
    /// Puts every widget into the table under its name.
    void InitInject(LuaTable tab);

    /// Raised once, when the view clears its events; none afterwards.
    ViewEvent* onDestroy() const { return m_OnDestroy; }
    void ClearEvent() override;
    /// A view of its own kind lets go of what it holds, then calls this.
    void OnDestroy() override;

protected:
    /// In place of the base's `OnDestroy`, for views that end without a word and leave their widgets alone.
    void EndSilently();

    EngineObjectStructure m_Objects;
    Ref<ViewEvent> m_OnDestroy = New<ViewEvent>();

private:
    LuaTable m_InjectLuaTable;
};

} // namespace XGUI

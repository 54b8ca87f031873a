/*
 * Gives scripts the widgets of a view by name, through Get or a table filled by InitInject. On
 * destruction, the view's own event is raised before the widgets remove their listeners.
 */
#include "client/gui/views/XView.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XView, Component)
{
    c.Interface<XIEvent>();
    c.Field<&XView::m_Objects>("m_Objects", Marks::Content);
    c.Operation<&XView::Start>("Start");
    c.Operation<&XView::Get>("Get");
    c.Operation<&XView::InitInject>("InitInject");
    c.Operation<&XView::ClearEvent>("ClearEvent");
    c.Operation<&XView::OnDestroy>("OnDestroy");
    c.Property<&XView::onDestroy>("onDestroy");
}

Object* XView::Get(std::string_view name) const
{
    for (const auto& entry : m_Objects.m_EngineObjects)
        if (entry.m_Name == name)
            return entry.m_Component;
    return nullptr;
}

void XView::InitInject(LuaTable tab)
{
    m_InjectLuaTable = std::move(tab);
    // When a name occurs twice, the last widget stays in the table, while Get returns the first.
    for (const auto& entry : m_Objects.m_EngineObjects)
        m_InjectLuaTable.Set(entry.m_Name, entry.m_Component);
}

void XView::ClearEvent()
{
    // Removed first, since a listener may clear the view again.
    Ref<ViewEvent> event = std::exchange(m_OnDestroy, nullptr);
    if (event)
        event->Invoke();
    Drop(event);
}

void XView::OnDestroy()
{
    m_InjectLuaTable = {};
    ClearEvent();
    // The list is emptied before the loop, so a nested call finds no widgets. Those without
    // XIEvent are skipped.
    for (const auto& entry : std::exchange(m_Objects.m_EngineObjects, {}))
        if (auto* widget = dynamic_cast<XIEvent*>(entry.m_Component.get()))
            widget->ClearEvent();
}

void XView::EndSilently()
{
    m_InjectLuaTable = {};
    Drop(m_OnDestroy);
}

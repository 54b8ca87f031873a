/*
 * Start reads the view names from the scripts once and sorts them, so views added later do not
 * appear. Search copies the matching names into the result, and the list view then has its rows
 * filled from that result by index. A tap on a row hands its name to OpenCloseView, which asks the
 * scripts for the state of the view and keeps none here.
 */
#include "client/devtools/profiler/XProfilerModuleAllView.h"

#include "client/devtools/profiler/Part.h"
#include "client/gui/lists/XListView.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"

REGISTER(XProfilerModuleAllView, Component)
{
    c.Operation<&XProfilerModuleAllView::OpenCloseView>("OpenCloseView");
}

// Changes only the letters A to Z, by adding 32: 'Q' (81) becomes 'q' (113). The bytes of other
// UTF-8 characters pass through unchanged.
static std::string ToLower(std::string text)
{
    std::ranges::transform(text, text.begin(),
                           [](char letter)
                           { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; });
    return text;
}

static std::vector<std::string> ViewNames()
{
    std::vector<std::string> names;
    if (!LuaEnvironment::Instance() || !LuaState::isOpen())
        return names;
    const std::vector<LuaValue> results =
        LuaState::Run("return require( 'game.framework.Context' )", "chunk");
    if (!results.empty())
        LuaTable(results.front())
            .Get<LuaTable>("__allView")
            .ForEach<std::string, LuaValue>([&](const std::string& name, const LuaValue&)
                                            { names.push_back(name); });
    // Lua gives the keys of a table in no fixed order, so without this the list could differ from
    // run to run.
    std::ranges::sort(names);
    return names;
}

void XProfilerModuleAllView::Start()
{
    m_ListView = &Part<XGUI::XListView>(*this, "ListView");
    // Attached before the first search sets a row count, so that the first rows are filled too.
    m_ListView->onUpdateRenderer()->AddListener(
        [self = Ref<XProfilerModuleAllView>(this)](XGUI::XListView::ListItemRenderer* item)
        {
            if (self && item->gameObject())
                self->FillRow(*item->gameObject(), item->index());
        });
    Part<InputField>(*this, "InputField").onValueChanged->AddListener(this, &XProfilerModuleAllView::Search);
    // Scripts without such a module have no views to list.
    Log::Guard([this] { m_AllView = ViewNames(); });
    Part<Text>(*this, "Count_Text").setText(Format("Views Count：{0}", m_AllView.size()));
    // An empty text is found at position 0 of every name, so this shows the full list.
    Search({});
}

void XProfilerModuleAllView::Search(std::string text)
{
    const std::string wanted = ToLower(text);
    m_SearchResult.clear();
    for (const std::string& name : m_AllView)
        if (ToLower(name).find(wanted) != std::string::npos)
            m_SearchResult.push_back(name);
    // The result must be complete by now, since FillRow reads it. Another search can give the same
    // count with other names, so the rows are also refreshed explicitly.
    m_ListView->setDataCount(static_cast<int>(m_SearchResult.size()));
    m_ListView->ForceRefresh();
}

void XProfilerModuleAllView::FillRow(SceneObject& row, int index) const
{
    // An index outside the current result leaves the row as it is.
    if (index < 0 || static_cast<std::size_t>(index) >= m_SearchResult.size())
        return;
    const std::string& name = m_SearchResult[static_cast<std::size_t>(index)];
    if (Text* text = EngineExtension::FindComponent<Text>(*row.transform(), "Text"))
        text->setText(name);
    auto* button = row.GetComponent<Button>();
    if (!button)
        return;
    // The same row can be filled again for another name. Without this, one tap would also open or
    // close the views it stood for earlier.
    button->onClick->RemoveAllListeners();
    // The listener holds its own copy of the name, because the next search clears the strings that
    // the reference points into.
    button->onClick->AddListener([name] { OpenCloseView(name); });
}

void XProfilerModuleAllView::OpenCloseView(const std::string& name)
{
    if (!LuaEnvironment::Instance() || !LuaState::isOpen())
        return;
    // All three functions are looked up before anything is called, so a missing one means that
    // nothing happens at all.
    const auto getView = LuaState::Get<LuaValue>("GUIManager.getView");
    const auto openView = LuaState::Get<LuaValue>("GUIManager.openView");
    const auto closeView = LuaState::Get<LuaValue>("GUIManager.closeView");
    if (!getView || !openView || !closeView)
        return;
    const bool isOpen = getView.Call<LuaTable>(name).Get<bool>("is_open");
    (isOpen ? closeView : openView).Call(name);
}

/*
 * Draws rows of text into a list view and keeps two choices, the sort column and the row that is
 * on. Bind has to come first: it hooks the view's render callback and prepares the templates, and
 * until then Redraw does nothing. Redraw passes the row count to the view, whose callback leads to
 * Fill, and Fill asks the derived class for each cell's text. In the other direction the heading
 * toggles set the sort column and call onSort, while a row's toggle ends in Choose.
 */
#include "client/devtools/profiler/ProfilerList.h"

#include "client/devtools/profiler/Part.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

void ProfilerList::Bind(Component& page, std::string_view path, std::vector<Heading> headings,
                        Action<> onSort)
{
    m_page = &page;
    m_headings = std::move(headings);
    m_view = &Part<XGUI::XListView>(page, path);
    // The list is a member of the page, so the callback tests the page before it touches anything
    // through this.
    m_view->onUpdateRenderer()->AddListener(
        [this, page = m_page](XGUI::VirtualList::ListItemRenderer* item)
        {
            if (page && item->gameObject())
                Fill(*item->gameObject(), item->index());
        });
    auto& head = Part<Transform>(page, std::string(path) + "/Head");
    // Spread makes the children named "Button_" and the column's name, which BindToggle then looks
    // up, so it has to run first.
    Spread(head, "Button");
    for (int i = 0; i < static_cast<int>(m_headings.size()); ++i)
        BindToggle(head, i, onSort);
    // The cells are spread in the row template itself, so that rows made from it have one for each
    // column.
    if (const SceneObject* row = m_view->itemTemplate())
        if (Transform* cells = row->transform()->Find("Horizontal Layout"))
            Spread(*cells, "Text");
}

/// Templates may have one part for all columns, which is copied for each, in place of one for every column.
void ProfilerList::Spread(Transform& parent, const std::string& part) const
{
    const Transform* model = parent.Find(part);
    if (!model)
        return;
    // Each column starts where the one before ended. Shares of 0.6, 0.2 and 0.2 give anchors from
    // 0 to 0.6, 0.6 to 0.8 and 0.8 to 1, and every copy is four units narrower than its share.
    float left = 0;
    for (const Heading& heading : m_headings)
    {
        SceneObject* copy = Instantiate(model->sceneObject(), &parent);
        copy->setName(part + "_" + heading.name);
        RectTransform& rect = *RectTransform::Of(copy->transform());
        rect.setAnchorMin({left, 0});
        rect.setAnchorMax({left += heading.share, 1});
        rect.setSizeDelta({-4, 0});
    }
    // The model goes last, because each copy is made from it.
    DestroyNow(model->sceneObject());
}

void ProfilerList::BindToggle(Transform& head, int column, const Action<>& onSort)
{
    const Heading& heading = m_headings[static_cast<std::size_t>(column)];
    auto* toggle = EngineExtension::FindComponent<Toggle>(head, std::string("Button_") + heading.name);
    if (!toggle)
        return;
    if (Text* title = EngineExtension::FindComponent<Text>(*toggle->transform(), "Text"))
        title->setText(heading.title);
    // Set without notice, or onSort would run while the page is still binding its parts.
    toggle->SetIsOnWithoutNotify(column == sortIndex);
    toggle->onValueChanged->AddListener(
        [this, page = m_page, column, onSort](bool isOn)
        {
            // A toggle that goes off reports too, and only the one that goes on names the new
            // column.
            if (!page || !isOn)
                return;
            sortIndex = column;
            onSort();
        });
}

void ProfilerList::Redraw(std::size_t rows)
{
    if (!m_view)
        return;
    m_view->setDataCount(static_cast<int>(rows));
    m_view->ForceRefresh();
}

void ProfilerList::Fill(SceneObject& row, int index)
{
    // The derived class looks up its rows by this index, so one beyond the present rows has to
    // stop here.
    if (index < 0 || index >= rowCount())
        return;
    for (int i = 0; i < static_cast<int>(m_headings.size()); ++i)
    {
        const std::string cell =
            std::string("Horizontal Layout/Text_") + m_headings[static_cast<std::size_t>(i)].name;
        if (Text* text = EngineExtension::FindComponent<Text>(*row.transform(), cell))
            text->setText(GetCell(index, i));
    }
    auto* toggle = row.GetComponent<Toggle>();
    if (!toggle)
        return;
    // The row may have shown another entry before.
    toggle->onValueChanged->RemoveAllListeners();
    // The choice is remembered by the first cell's text and not by the index, so it stays with its
    // entry when the rows are sorted anew.
    const std::string name = GetCell(index, 0);
    toggle->SetIsOnWithoutNotify(name == m_chosen);
    toggle->onValueChanged->AddListener(
        [this, page = m_page, index, name](bool isOn)
        {
            // The rows may have become fewer since this listener was added.
            if (!page || !isOn || index >= rowCount())
                return;
            m_chosen = name;
            Choose(index);
        });
}

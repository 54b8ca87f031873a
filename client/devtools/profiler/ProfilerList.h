#pragma once

#include "client/gui/lists/XListView.h"

/// A list on a page of the overlay: a row for each entry, with a cell for each column, and above it a toggle for each
/// column by which the rows can be sorted. The greatest come first.
class ProfilerList
{
public:
    ProfilerList() = default;
    ProfilerList(const ProfilerList&) = delete;
    virtual ~ProfilerList() = default;

    int sortIndex = 0; ///< of a column
    XGUI::XListView* view() const { return m_view; }

protected:
    struct Heading
    {
        const char* name; ///< as in "Button_name" and "Text_name", the column's toggle and cell
        const char* title;
        float share; ///< of the width
    };
    void Bind(Component& page, std::string_view path, std::vector<Heading> headings, Action<> onSort);
    /// Shows so many rows anew.
    void Redraw(std::size_t rows);

    virtual int rowCount() const = 0;
    virtual std::string GetCell(int row, int column) const = 0;
    virtual void Choose(int row) = 0;

private:
    void Spread(Transform& parent, const std::string& part) const;
    void BindToggle(Transform& head, int column, const Action<>& onSort);
    void Fill(SceneObject& row, int index);

    Ref<Component> m_page; ///< whose member this list is
    Ref<XGUI::XListView> m_view;
    std::vector<Heading> m_headings;
    std::optional<std::string> m_chosen; ///< the first cell of the row that is on
};

/// Sorts by one member of the entries, or by what a function makes of them.
template <auto Key>
constexpr auto By = [](const auto& a, const auto& b) { return std::invoke(Key, a) > std::invoke(Key, b); };

/// The same with its entries.
template <class Row>
class ProfilerTable : public ProfilerList
{
public:
    struct Column
    {
        Heading heading;
        std::string (*text)(const Row&);
        bool (*isGreater)(const Row&, const Row&) = nullptr; ///< none keeps the order
    };

    std::function<void(const Row&)> onChoose; ///< a row was switched on
    const std::vector<Row>& rows() const { return m_rows; }

    /// `onSort` is to show the rows again.
    void Bind(Component& page, std::string_view path, std::vector<Column> columns, Action<> onSort)
    {
        m_columns = std::move(columns);
        std::vector<Heading> headings;
        for (const Column& column : m_columns)
            headings.push_back(column.heading);
        ProfilerList::Bind(page, path, std::move(headings), std::move(onSort));
    }
    void Show(std::vector<Row> rows)
    {
        m_rows = std::move(rows);
        Sort();
    }
    void Sort()
    {
        if (auto* isGreater = m_columns.at(static_cast<std::size_t>(sortIndex)).isGreater)
            std::sort(m_rows.begin(), m_rows.end(), isGreater);
        Redraw(m_rows.size());
    }
    void ShowUnsorted(std::vector<Row> rows)
    {
        m_rows = std::move(rows);
        Redraw(m_rows.size());
    }

protected:
    int rowCount() const override { return static_cast<int>(m_rows.size()); }
    std::string GetCell(int row, int column) const override
    {
        return m_columns[static_cast<std::size_t>(column)].text(m_rows[static_cast<std::size_t>(row)]);
    }
    void Choose(int row) override
    {
        if (onChoose)
            onChoose(m_rows[static_cast<std::size_t>(row)]);
    }

private:
    std::vector<Column> m_columns;
    std::vector<Row> m_rows;
};

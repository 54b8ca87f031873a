/*
 * Arranges the copies made by the base class in a grid and centres an incomplete last row. The
 * base recalculation has to run first, since the placement works on its list of items; listeners
 * are told last, when positions and height are final.
 */
#include "client/gui/lists/XCenterLayoutLoader.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XCenterLayoutLoader, XLayoutLoader)
{
    c.Field<&XCenterLayoutLoader::m_columnCount>("m_columnCount", Marks::Content);
    c.Property<&XCenterLayoutLoader::columnCount, &XCenterLayoutLoader::setColumnCount>("columnCount");
    c.Field<&XCenterLayoutLoader::m_ItemSize>("m_ItemSize", Marks::Content);
    c.Property<&XCenterLayoutLoader::contentHeight>("contentHeight");
    c.Property<&XCenterLayoutLoader::onLayoutCompleteLua>("onLayoutCompleteLua");
}

void XCenterLayoutLoader::setColumnCount(int count)
{
    if (std::exchange(m_columnCount, count) != count)
        ForceRefresh();
}

void XCenterLayoutLoader::RecalculateView()
{
    XLayoutLoader::RecalculateView();
    // An empty list raises no completion event and keeps the former height.
    if (m_ListItems.empty())
        return;
    SetItemLocation();
    m_OnLayoutCompleteLua->Invoke();
}

void XCenterLayoutLoader::SetItemLocation()
{
    ReadTemplateSize(m_ItemSize);
    // At least one column, since the count is a divisor below.
    const int columns = std::max(m_columnCount, 1), count = static_cast<int>(m_ListItems.size());
    const int left = count % columns;
    // Half of the missing cells. Seven items in five columns leave 2, so items 5 and 6 move right
    // by 1.5 cells, and there are (7 + 4) / 5 = 2 rows.
    const float shift = left ? static_cast<float>(columns - left) / 2 : 0;
    if (m_ItemSize.y != 0)
        m_contentHeight = static_cast<float>((count + columns - 1) / columns) * m_ItemSize.y;
    for (int i = 0; i < count; ++i)
    {
        RectTransform* rect = m_ListItems[i]->transform();
        if (!rect)
            continue;
        Vector2 cell(i % columns, -(i / columns));
        if (count - i <= left)
            cell.x += shift;
        rect->setAnchorMin({0, 1});
        rect->setAnchorMax({0, 1});
        rect->setLocalPosition(Vector3(cell * m_ItemSize, 0));
    }
}

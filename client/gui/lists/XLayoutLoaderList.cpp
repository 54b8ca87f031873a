/*
 * Gives the loader a content rectangle and, for the grid layout, computes the place of each copy
 * from its index. A refresh first makes sure that the content exists, then lets the base class
 * create and anchor the copies, and only then places them, since their sizes are needed. The grid
 * also sets the size of the content and reports it.
 */
#include "client/gui/lists/XLayoutLoaderList.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(XLayoutLoaderList::GridConstraint)
{
    c.Value("ColumnCount", XLayoutLoaderList::GridConstraint::ColumnCount);
    c.Value("RowCount", XLayoutLoaderList::GridConstraint::RowCount);
}

REGISTER_ENUM(XLayoutLoaderList::ListLayout)
{
    c.Value("Horizontal", XLayoutLoaderList::ListLayout::Horizontal);
    c.Value("Vertical", XLayoutLoaderList::ListLayout::Vertical);
    c.Value("Grid", XLayoutLoaderList::ListLayout::Grid);
}

REGISTER(XLayoutLoaderList, XGUI::XLayoutLoader)
{
    c.Field<&XLayoutLoaderList::Spacing>("m_Spacing", "Spacing");
    c.Field<&XLayoutLoaderList::m_GridConstraint>("m_GridConstraint", Marks::Content);
    c.Field<&XLayoutLoaderList::m_GridConstraintCount>("m_GridConstraintCount", Marks::Content);
    c.Field<&XLayoutLoaderList::m_ListLayout>("m_ListLayout", Marks::Content);
    c.Field<&XLayoutLoaderList::m_ChildScale>("m_ChildScale", Marks::Content);
    c.Property<&XLayoutLoaderList::horizontalSpacing, &XLayoutLoaderList::setHorizontalSpacing>(
        "horizontalSpacing");
    c.Property<&XLayoutLoaderList::verticalSpacing, &XLayoutLoaderList::setVerticalSpacing>(
        "verticalSpacing");
}

constexpr Vector2 c_upperLeft(0, 1);

void XLayoutLoaderList::OnCreate()
{
    MakeContent();
}

void XLayoutLoaderList::MakeContent()
{
    // Both `OnCreate` and each refresh come here, and the flag lets only the first call do the
    // work.
    if (std::exchange(m_hasContent, true))
        return;
    Transform* child = transform()->Find("Content");
    if (!child)
        child = SceneObject::Make("Content")->transform();
    EngineExtension::SetParentOEx(*child, transform());
    content = EngineExtension::TryAddComponent<RectTransform>(*child->sceneObject());
    // With anchors and pivot in the upper left corner, a position is the offset between the two
    // corners. Y grows upwards, so places further down are negative.
    content->setAnchorMin(c_upperLeft);
    content->setAnchorMax(c_upperLeft);
    content->setPivot(c_upperLeft);
    content->setAnchoredPosition({0, 0});
}

void XLayoutLoaderList::SetSpacing(float& field, float spacing)
{
    if (std::exchange(field, spacing) != spacing)
        ForceRefresh();
}

void XLayoutLoaderList::RecalculateView()
{
    MakeContent(); // scripts may fill it before it is ever shown
    XLayoutLoader::RecalculateView();
    if (m_ListLayout == ListLayout::Grid && !m_ListItems.empty())
        UpdateItems();
}

void XLayoutLoaderList::AdjustAnchors(LayoutItemRenderer& item)
{
    RectTransform& rect = *item.transform();
    rect.setAnchorMin(c_upperLeft);
    rect.setAnchorMax(c_upperLeft);
    rect.setPivot(c_upperLeft);
    rect.setLocalScale(m_ChildScale);
}

void XLayoutLoaderList::UpdateItems()
{
    // At least 1, because the index is divided by it.
    const int line = std::max(m_GridConstraintCount, 1);
    Vector2 end(0);
    for (int i = 0; i < std::ssize(m_ListItems); ++i)
    {
        RectTransform* rect = m_ListItems[i]->transform();
        if (!rect)
            continue;
        // With 2 per line, index 5 gives x 1 and y 2. `ColumnCount` swaps them to column 2, row 1.
        Vector2 cell(i % line, i / line);
        if (m_GridConstraint == GridConstraint::ColumnCount)
            std::swap(cell.x, cell.y);
        // The step is the size of the copy itself, so an even grid needs copies of equal size. For
        // cell (1, 2), size 100 x 50 and spacing (10, 5) the place is (110, 110), set as (110,
        // -110), and the end is (210, 160).
        const Vector2 place = cell * (rect->size() + Spacing);
        rect->setAnchoredPosition(place * Vector2(1, -1));
        rect->setName("ItemClone_" + std::to_string(i));
        end = place + rect->size();
    }
    // The last copy determines the size.
    if (content)
        content->setSizeDelta(end);
    UpdateContentSize.Raise(end.x, end.y);
}

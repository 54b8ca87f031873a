#pragma once

#include "client/gui/lists/XLayoutLoader.h"

/// Places the copies of its template in a grid. Rows and columns are left to a layout group.
class XLayoutLoaderList : public XGUI::XLayoutLoader
{
    REGISTERED(XLayoutLoaderList)

public:
    enum class GridConstraint : std::int32_t
    {
        ColumnCount = 0, ///< fills columns first
        RowCount = 1     ///< fills rows first
    };
    enum class ListLayout : std::int32_t
    {
        Horizontal = 0,
        Vertical = 1,
        Grid = 2
    };

    Vector2 Spacing{0}; ///< takes effect at the next refresh when set as a whole
    float horizontalSpacing() const { return Spacing.x; }
    void setHorizontalSpacing(float spacing) { SetSpacing(Spacing.x, spacing); }
    float verticalSpacing() const { return Spacing.y; }
    void setVerticalSpacing(float spacing) { SetSpacing(Spacing.y, spacing); }

protected:
    void OnCreate() override;
    void RecalculateView() override;
    void AdjustAnchors(LayoutItemRenderer& item) override;

private:
    void MakeContent();
    void SetSpacing(float& field, float spacing);
    void UpdateItems();

    GridConstraint m_GridConstraint = GridConstraint::RowCount;
    int m_GridConstraintCount = 2; ///< copies per row or column
    ListLayout m_ListLayout = ListLayout::Vertical;
    Vector3 m_ChildScale{1};
    bool m_hasContent = false;
};

ENUMERATION(XLayoutLoaderList::GridConstraint)
ENUMERATION(XLayoutLoaderList::ListLayout)

/*
 * Spreads the children evenly over an ellipse, with angle and radii computed again from the child
 * count and the rectangle at each layout that has children.
 */
#include "client/gui/lists/XCircleLayout.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XCircleLayout, LayoutGroup)
{
    c.Field<&XCircleLayout::radiusX>("radiusX", Marks::ReadWrite);
    c.Field<&XCircleLayout::radiusY>("radiusY", Marks::ReadWrite);
    c.Field<&XCircleLayout::radian>("radian", Marks::ReadWrite);
    c.Operation<&XCircleLayout::RefreshLayout>("RefreshLayout");
    c.Operation<&XCircleLayout::LayoutCoroutine>("LayoutCoroutine");
    c.Operation<&XCircleLayout::CaclRadius>("CaclRadius");
}

void XCircleLayout::ApplyLayout(int axis)
{
    // One pass sets both coordinates, so the other axis has nothing left to do.
    if (axis == 0)
        RefreshLayout();
}

void XCircleLayout::RefreshLayout()
{
    const std::vector<RectTransform*>& children = CollectChildren();
    if (children.empty())
        return;
    CaclRadius(static_cast<int>(children.size()));
    for (std::size_t i = 0; i < children.size(); ++i)
    {
        float angle = radian * static_cast<float>(i);
        // Sine for x and cosine for y start at the top. With four children the step is a quarter
        // turn, so child 1 lies at (radiusX, 0).
        children[i]->setLocalPosition({radiusX * std::sin(angle), radiusY * std::cos(angle), 0});
    }
}

Ref<Routine> XCircleLayout::LayoutCoroutine()
{
    co_await NextFrame();
    RefreshLayout();
}

void XCircleLayout::CaclRadius(int count)
{
    // This overwrites values that scripts wrote to these fields.
    radian = glm::two_pi<float>() / static_cast<float>(std::max(count, 1));
    radiusX = rectTransform()->size().x / 2;
    radiusY = rectTransform()->size().y / 2;
}

/*
 * Ties a scene object to the index of the item it shows, and provides the helper that anchors
 * rectangles to the upper left.
 */
#include "client/gui/views/ItemRenderer.h"

#include "client/gui/base/EndTyping.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(ItemRenderer, Counted)
{
    c.Property<&ItemRenderer::index>("index");
    c.Property<&ItemRenderer::instanceID>("instanceID");
    c.Property<&ItemRenderer::gameObject>("gameObject");
    c.Property<&ItemRenderer::transform>("transform");
    c.Operation<&ItemRenderer::SetData>("SetData");
    c.Operation<&ItemRenderer::Destroy>("Destroy");
}

void XGUI::AnchorUpperLeft(RectTransform& rect, Vector2 pivot)
{
    constexpr Vector2 c_upperLeft(0, 1);
    // Minimum and maximum anchors at one point keep the size independent of the parent's. A
    // rectangle already set up this way is not written again.
    if (rect.pivot() == pivot && rect.anchorMin() == c_upperLeft && rect.anchorMax() == c_upperLeft)
        return;
    rect.setPivot(pivot);
    rect.setAnchorMin(c_upperLeft);
    rect.setAnchorMax(c_upperLeft);
}

void ItemRenderer::SetData(int index, SceneObject& object)
{
    // Must come before the new object is stored, since typing has to end in the old one. Setting
    // the same index again leaves typing alone.
    if (index != m_Index)
        EndTyping(m_GameObject);
    m_Index = index;
    m_InstanceID = object.id();
    m_GameObject = &object;
    m_Transform = RectTransform::Of(object.transform());
}

void ItemRenderer::Destroy()
{
    ::Destroy(m_GameObject);
}

#pragma once

#include "client/gui/lists/VirtualList.h"
#include "engine/objects/State.h"

namespace XGUI
{

/// List and grid view of the user interface. Items in slots can grow towards the bottom, as in perspective.
class XListView : public VirtualList
{
    REGISTERED(XListView)

public:
    static inline State<int> GloablFrameCreateCount = 0;

protected:
    int commonCreateCount() const override { return GloablFrameCreateCount; }
    void LayOutCustom() override;

private:
    void ScaleByHeight();

    bool m_IsPerspective = false;
    int m_PerspectiveSize = 720;     ///< height of the area in which items grow
    float m_scalebl = 0.2f;          ///< growth from its top to its bottom
    float m_offsetValue = 100;       ///< horizontal offset of an item's button for a growth of 1
    Ref<XScrollRect> m_ScrollRectBg; ///< scrolls together with this list
};

} // namespace XGUI

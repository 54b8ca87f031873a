#pragma once

#include "client/gui/lists/VirtualList.h"
#include "engine/objects/State.h"

namespace XGUI
{

/// The list and grid of the interface. With slots of its own it can also make items larger the lower they stand.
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
    int m_PerspectiveSize = 720;     ///< height of the band in which items grow
    float m_scalebl = 0.2f;          ///< growth from its upper to its lower end
    float m_offsetValue = 100;       ///< how far a whole unit of growth moves an item's button aside
    Ref<XScrollRect> m_ScrollRectBg; ///< scrolls along
};

} // namespace XGUI

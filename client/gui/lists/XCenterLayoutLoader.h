#pragma once

#include "client/gui/lists/XLayoutLoader.h"

namespace XGUI
{

/// Places the copies of its template in rows without gaps. An incomplete last row is centred.
class XCenterLayoutLoader : public XLayoutLoader
{
    REGISTERED(XCenterLayoutLoader)

public:
    int columnCount() const { return m_columnCount; }
    void setColumnCount(int count);
    /// Height of all rows; the content itself keeps its size.
    float contentHeight() const { return m_contentHeight; }
    /// Raised after the copies were placed.
    Event<>* onLayoutCompleteLua() const { return m_OnLayoutCompleteLua; }

protected:
    void RecalculateView() override;

private:
    void SetItemLocation();

    Vector2 m_ItemSize{0};
    float m_contentHeight = 0;
    Ref<Event<>> m_OnLayoutCompleteLua = New<Event<>>();
    int m_columnCount = 5;
};

} // namespace XGUI

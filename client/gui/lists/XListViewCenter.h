#pragma once

#include "client/gui/lists/ListAid.h"
#include "engine/objects/Action.h"
#include "engine/objects/Math.h"

namespace XGUI
{

/// After each drag, scrolls the item nearest to the middle of the view to the middle.
class XListViewCenter : public ListAid
{
    REGISTERED(XListViewCenter)

public:
    bool isInertia = true;     ///< waits until the scroll view has slowed down
    float m_Crossvalue = 0.5f; ///< point of an item that counts as its middle, as a fraction of its width
    Action<int /*index*/> OnCenterCallBack; ///< called with the selected item
    Action<int> onFinish;                   ///< for use by scripts

    void ScrollToIndex(int index, float smoothTime);
    /// Last selected item, or -1.
    int Getm_ToIndex() const { return m_ToIndex; }
    void OnBeginDrag(PointerEvent&) override { m_IsBeginDrag = true; }
    void OnEndDrag(PointerEvent& event) override;

protected:
    void FollowView() override;
    void OnEnable() override { Recenter(); }

private:
    void Scrolled(Vector2 position);
    void Recenter();

    bool m_IsBeginDrag = false;
    bool m_isInertiaDrag = false; ///< waits for the scroll view to slow down
    int m_ToIndex = -1;
    Vector2 m_scrollVect{0}; ///< last normalised position
    float HorizontalScrollValue = 0;
};

} // namespace XGUI

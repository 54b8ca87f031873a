#pragma once

#include "client/gui/lists/ListAid.h"
#include "engine/objects/Action.h"
#include "engine/objects/Math.h"

namespace XGUI
{

/// Beside a list: after each drag the item nearest to the middle of the view scrolls into it.
class XListViewCenter : public ListAid
{
    REGISTERED(XListViewCenter)

public:
    bool isInertia = true;        ///< waits until the fling has slowed down
    float m_Crossvalue = 0.5f;    ///< the share of an item's width that counts as its middle
    Action<int> OnCenterCallBack; ///< with the item that was chosen
    Action<int> onFinish;         ///< for scripts' own use

    void ScrollToIndex(int index, float smoothTime);
    /// The item chosen last, or -1.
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
    bool m_isInertiaDrag = false; ///< the fling is to slow down yet
    int m_ToIndex = -1;
    Vector2 m_scrollVect{0}; ///< the normalised position before
    float HorizontalScrollValue = 0;
};

} // namespace XGUI

#pragma once

#include "client/gui/lists/ListAid.h"
#include "engine/objects/Action.h"
#include "engine/objects/Math.h"

/// Snaps a list to its nearest item after a drag, once it moves slowly. Does nothing near the ends of the list.
class XListViewAutoSub : public XGUI::ListAid
{
    REGISTERED(XListViewAutoSub)

public:
    enum class ScrollType : std::int32_t
    {
        horizontal = 0,
        vertical = 1
    };

    Action<int /*index*/> onFinishCallBack; ///< called with the item when the list starts to snap

    void ScrollToIndex(int index);
    /// Item at the current position.
    int GetIndex() const;
    /// Last item that it snapped to, or -1.
    int Getm_ToIndex() const { return m_ToIndex; }
    /// Whether it may snap now. Near the ends of the list, it waits for the next drag.
    bool CheckCanSub();
    void AutoSub();
    void OnScroll(Vector2 position);

    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void FollowView() override;
    void OnDestroy() override { onFinishCallBack = nullptr; }

private:
    int axis() const { return static_cast<int>(scrollType); }
    bool isSlow() const;
    float place() const; ///< from 0 to 1

    ScrollType scrollType = ScrollType::horizontal;
    int m_ToIndex = -1;
    float smoothTime = 0.1f;
    bool isCenter = false; ///< snaps to the middle of the view
    bool m_IsBeginDrag = false;
    bool m_IsEndDrag = false;
    float endVelocity = 10; ///< in tenths of units per second
};

ENUMERATION(XListViewAutoSub::ScrollType)

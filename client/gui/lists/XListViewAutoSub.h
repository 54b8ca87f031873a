#pragma once

#include "client/gui/lists/ListAid.h"
#include "engine/objects/Action.h"
#include "engine/objects/Math.h"

/// Beside a list: once a drag has ended and the list is slow, the nearest item snaps into place. Near the ends the
/// list is left alone.
class XListViewAutoSub : public XGUI::ListAid
{
    REGISTERED(XListViewAutoSub)

public:
    enum class ScrollType : std::int32_t
    {
        horizontal = 0,
        vertical = 1
    };

    Action<int> onFinishCallBack; ///< with the item, as soon as the list moves towards it

    void ScrollToIndex(int index);
    /// The item that the list stands at now.
    int GetIndex() const;
    /// The item that it last snapped to, or -1.
    int Getm_ToIndex() const { return m_ToIndex; }
    /// Whether it may snap now. Near the ends this drag is over.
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
    float place() const; ///< 0 to 1

    ScrollType scrollType = ScrollType::horizontal;
    int m_ToIndex = -1;
    float smoothTime = 0.1f;
    bool isCenter = false; ///< the item goes to the middle of the view
    bool m_IsBeginDrag = false;
    bool m_IsEndDrag = false;
    float endVelocity = 10; ///< in tenths of units a second
};

ENUMERATION(XListViewAutoSub::ScrollType)

#pragma once

#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"

namespace XGUI
{

class XListView;
class XScrollRect;

/// Base of what stands on the same object as a list and its scroll view, and works with both.
class ListAid : public Component, public BeginDragHandler, public EndDragHandler, public OneFinger
{
    REGISTERED(ListAid)

protected:
    void OnCreate() override;
    void Start() override;
    /// There is a scroll view; scripts may have added the list or the view later than this.
    virtual void FollowView() = 0;

    Ref<XListView> m_XListView;
    Ref<XScrollRect> m_XScrollRect;
};

} // namespace XGUI

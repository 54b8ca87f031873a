#pragma once

#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"

namespace XGUI
{

class XListView;
class XScrollRect;

/// Base of components that extend a list and its scroll view on the same object.
class ListAid : public Component, public BeginDragHandler, public EndDragHandler, public OneFinger
{
    REGISTERED(ListAid)

protected:
    void OnCreate() override;
    void Start() override;
    /// Called when the scroll view is found. Scripts may add list and view later than this component.
    virtual void FollowView() = 0;

    Ref<XListView> m_XListView;
    Ref<XScrollRect> m_XScrollRect;

private:
    void FindParts();
};

} // namespace XGUI

#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/EventTrigger.h"

namespace XGUI
{

/// An event trigger whose listeners can be dropped.
class XEventTrigger : public EventTrigger, public XIEvent
{
    REGISTERED(XEventTrigger)

public:
    void ClearEvent() override;

protected:
    void OnDestroy() override { ClearEvent(); }
};

} // namespace XGUI

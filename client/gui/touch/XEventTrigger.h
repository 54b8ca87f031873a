#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/EventTrigger.h"

namespace XGUI
{

/// Event trigger whose listeners can be removed.
class XEventTrigger : public EventTrigger, public XIEvent
{
    REGISTERED(XEventTrigger)

public:
    void ClearEvent() override;

protected:
    void OnDestroy() override { ClearEvent(); }
};

} // namespace XGUI

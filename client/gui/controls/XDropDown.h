#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/Dropdown.h"

namespace XGUI
{

/// Drop-down list whose listeners can be removed.
class XDropDown : public Dropdown, public XIEvent
{
    REGISTERED(XDropDown)

public:
    /// Removes all listeners.
    void ClearEvent() override;

protected:
    void OnDestroy() override;
};

} // namespace XGUI

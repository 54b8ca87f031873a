#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/Dropdown.h"

namespace XGUI
{

/// A drop-down whose listeners can be dropped.
class XDropDown : public Dropdown, public XIEvent
{
    REGISTERED(XDropDown)

public:
    /// It tells nobody of a new value any more.
    void ClearEvent() override;

protected:
    void OnDestroy() override;
};

} // namespace XGUI

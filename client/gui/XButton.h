#pragma once

#include "client/gui/XIEvent.h"
#include "engine/ui/Button.h"

namespace XGUI
{

/// The button of every view.
class XButton : public Button, public XIEvent
{
    REGISTERED(XButton)

public:
    void ClearEvent() override;
};

} // namespace XGUI

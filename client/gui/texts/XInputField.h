#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/InputField.h"

namespace XGUI
{

/// Input field that also reports clicks.
class XInputField : public InputField, public XIEvent
{
    REGISTERED(XInputField)

public:
    Action<> OnPointerClickCallBack;

    void OnPointerClick(PointerEvent& event) override;
    /// Removes all listeners.
    void ClearEvent() override;

protected:
    void OnDestroy() override;
};

} // namespace XGUI

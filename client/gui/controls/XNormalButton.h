#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/Button.h"

namespace XGUI
{

/// A button that also tells of long presses. One that was long is no click.
class XNormalButton : public Button, public XIEvent
{
    REGISTERED(XNormalButton)

public:
    Action<> onLongClickHandler;
    Action<> onPointerDown;
    Action<> onPointerUp;
    Action<> onPointerExit;
    float longPressTime = 0.5f; ///< seconds
    bool longCalled = false;    ///< the last press was long

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit(PointerEvent& event) override;
    void OnLongClick();
    void ClearEvent() override;

protected:
    void OnDisable() override;
    void OnDestroy() override { ClearEvent(); }

private:
    void StopWaiting();
};

} // namespace XGUI

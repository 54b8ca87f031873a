#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/Button.h"

namespace XGUI
{

/// Button that also reports long presses. A long press does not count as a click.
class XNormalButton : public Button, public XIEvent
{
    REGISTERED(XNormalButton)

public:
    Action<> onLongClickHandler;
    Action<> onPointerDown;
    Action<> onPointerUp;
    Action<> onPointerExit;
    float longPressTime = 0.5f; ///< in seconds
    bool longCalled = false;    ///< whether the last press was long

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

    std::optional<int> m_pointer; ///< the first one that holds it; others do not start or end a long press
};

} // namespace XGUI

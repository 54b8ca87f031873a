#pragma once

#include "client/core/VirtualInputManager.h"
#include "client/gui/base/XIEvent.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"

#include <set>

namespace XGUI
{

/// Button that keeps a virtual axis at a value while at least one finger holds it. It overrides the joystick.
class XJoystickButton : public Component, public PointerDownHandler, public PointerUpHandler, public XIEvent
{
    REGISTERED(XJoystickButton)

public:
    std::string AxisName = "Horizontal";
    float value = 0;
    Action<bool /*isDown*/> OnPointer; ///< called with true when it is pressed, and false when it is released

    /// Name of the virtual button; reset to the object's name whenever this is enabled.
    const std::string& ButtonName() const { return m_ButtonName; }
    void setButtonName(const std::string& name) { m_ButtonName = name; }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void ClearEvent() override { OnPointer.Clear(); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ObtainButton();

    std::set<int> m_pointers; ///< pointers that hold it
    std::string m_ButtonName;
    Ref<VirtualInputManager::VirtualButton> m_VerticalVirtualButton;
    Ref<VirtualInputManager::VirtualButton> m_own; ///< last one that it registered
};

} // namespace XGUI

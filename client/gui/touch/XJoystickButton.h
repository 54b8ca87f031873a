#pragma once

#include "client/core/VirtualInputManager.h"
#include "client/gui/base/XIEvent.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"

#include <set>

namespace XGUI
{

/// While it is held, be it by one finger or more, a virtual axis stays at a value, whatever the stick says.
class XJoystickButton : public Component, public PointerDownHandler, public PointerUpHandler, public XIEvent
{
    REGISTERED(XJoystickButton)

public:
    std::string AxisName = "Horizontal";
    float value = 0;
    Action<bool> OnPointer; ///< pressed or let go

    /// Of the virtual button; the object's name since it was last enabled.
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

    std::set<int> m_pointers; ///< that hold it
    std::string m_ButtonName;
    Ref<VirtualInputManager::VirtualButton> m_VerticalVirtualButton;
};

} // namespace XGUI

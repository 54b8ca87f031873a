/*
 * Connects named on-screen controls with the virtual axes and buttons. Buttons are looked up in
 * VirtualInputManager at each call: an unknown one reads as not pressed, and setting it does
 * nothing. Axes are read through Axis, which creates what is missing.
 */
#include "client/core/MobileInput.h"

using VirtualAxis = VirtualInputManager::VirtualAxis;
using VirtualButton = VirtualInputManager::VirtualButton;

VirtualAxis& MobileInput::Axis(const std::string& name)
{
    // The index operator inserts a null reference for a new name, which is filled right away;
    // later calls return the same axis.
    Ref<VirtualAxis>& axis = m_VirtualAxes[name];
    if (!axis)
        axis = New<VirtualAxis>(name);
    return *axis;
}

// The second argument has no effect here: raw and smoothed reads give the same value.
float MobileInput::GetAxis(const std::string& name, bool)
{
    return Axis(name).GetValue();
}

bool MobileInput::GetButton(const std::string& name)
{
    const VirtualButton* button = VirtualInputManager::VirtualButtonReference(name);
    return button && button->GetButton();
}

bool MobileInput::GetButtonDown(const std::string& name)
{
    const VirtualButton* button = VirtualInputManager::VirtualButtonReference(name);
    return button && button->GetButtonDown();
}

bool MobileInput::GetButtonUp(const std::string& name)
{
    const VirtualButton* button = VirtualInputManager::VirtualButtonReference(name);
    return button && button->GetButtonUp();
}

void MobileInput::SetButtonDown(const std::string& name)
{
    if (VirtualButton* button = VirtualInputManager::VirtualButtonReference(name))
        button->Pressed();
}

void MobileInput::SetButtonUp(const std::string& name)
{
    if (VirtualButton* button = VirtualInputManager::VirtualButtonReference(name))
        button->Released();
}

void MobileInput::SetAxis(const std::string& name, float value)
{
    // Looks the axis up without creating it, so a value for an unknown name is dropped.
    if (VirtualAxis* axis = VirtualInputManager::VirtualAxisReference(name))
        axis->Update(value);
}

void MobileInput::SetAxisChange(const std::string& name, bool isChange)
{
    if (VirtualAxis* axis = VirtualInputManager::VirtualAxisReference(name))
        axis->isChange = isChange;
}

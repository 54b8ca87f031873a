#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{

class XButton;

/// Lets at most one of its buttons be selected.
class XButtonGroup : public Component
{
    REGISTERED(XButtonGroup)

public:
    // Buttons join while they are enabled, hidden ones too: those can be selected, and lose to others.
    void RegisterToggle(XButton& button);
    void UnregisterToggle(XButton& button);

    /// Deselects all others. An error when the button is not one of the group's.
    void NotifyToggleOn(XButton* button);
    void SetAllTogglesOff();
    // Of those that are not hidden.
    bool AnyTogglesOn() const;
    std::vector<Ref<XButton>> ActiveToggles() const;
    /// Whether a member besides that one is selected, hidden or not.
    bool HasOtherOn(const XButton& button) const;

private:
    void Deselect(const XButton* except);

    std::vector<Ref<XButton>> m_Buttons;
};

} // namespace XGUI

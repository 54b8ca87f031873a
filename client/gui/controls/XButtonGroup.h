#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{

class XButton;

/// Group of buttons of which at most one is selected.
class XButtonGroup : public Component
{
    REGISTERED(XButtonGroup)

public:
    // Buttons are members while they are enabled, also when hidden.
    void RegisterToggle(XButton& button);
    void UnregisterToggle(XButton& button);

    /// Deselects all other members. An error for a button that is not a member.
    void NotifyToggleOn(XButton* button);
    /// Deselects all members.
    void SetAllTogglesOff();
    // Hidden members do not count.
    bool AnyTogglesOn() const;
    std::vector<Ref<XButton>> ActiveToggles() const;
    /// Whether another member is selected, hidden or not.
    bool HasOtherOn(const XButton& button) const;

private:
    void Deselect(const XButton* except);

    std::vector<Ref<XButton>> m_Buttons;
};

} // namespace XGUI

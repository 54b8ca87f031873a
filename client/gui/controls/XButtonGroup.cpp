/*
 * Keeps a list of member buttons and deselects the others when one reports its selection. XButton
 * registers itself first and then calls NotifyToggleOn, which hands over to Deselect. Deselect
 * goes through SetSelected(false, true), which updates the look of each button but does not call
 * the group again, so the exchange ends there.
 */
#include "client/gui/controls/XButtonGroup.h"

#include "client/gui/controls/XButton.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XButtonGroup, Component)
{
    c.Operation<&XButtonGroup::RegisterToggle>("RegisterToggle");
    c.Operation<&XButtonGroup::UnregisterToggle>("UnregisterToggle");
    c.Operation<&XButtonGroup::NotifyToggleOn>("NotifyToggleOn");
    c.Operation<&XButtonGroup::SetAllTogglesOff>("SetAllTogglesOff");
    c.Operation<&XButtonGroup::AnyTogglesOn>("AnyTogglesOn");
    c.Operation<&XButtonGroup::ActiveToggles>("ActiveToggles");
}

void XButtonGroup::RegisterToggle(XButton& button)
{
    // Buttons that were moved to another group do not notify this one of their end.
    std::erase(m_Buttons, nullptr);
    // A button registers each time it is enabled, so a member must not get a second entry.
    if (std::find(m_Buttons.begin(), m_Buttons.end(), &button) == m_Buttons.end())
        m_Buttons.push_back(&button);
}

void XButtonGroup::UnregisterToggle(XButton& button)
{
    std::erase(m_Buttons, &button);
}

void XButtonGroup::NotifyToggleOn(XButton* button)
{
    // The exception comes before any button is changed, so a failed call leaves the selection of
    // the group as it was.
    if (!button || std::find(m_Buttons.begin(), m_Buttons.end(), button) == m_Buttons.end())
        throw std::invalid_argument(
            Format("XButton {0} is not part of XButtonGroup {1}", button ? button->name() : "", name()));
    Deselect(button);
}

void XButtonGroup::SetAllTogglesOff()
{
    Deselect(nullptr);
}

// With nullptr no member is spared. With members A, B and C and A as the exception, B and C are
// told to deselect, and SetSelected returns at once for one that is already off.
void XButtonGroup::Deselect(const XButton* except)
{
    // Objects shown by a button may contain further buttons, which become members.
    for (const Ref<XButton>& button : std::vector(m_Buttons))
        if (button && button != except)
            button->SetSelected(false, true);
}

std::vector<Ref<XButton>> XButtonGroup::ActiveToggles() const
{
    std::vector<Ref<XButton>> selected;
    for (const Ref<XButton>& button : m_Buttons)
        if (button && button->isSelected() && button->isActiveAndEnabled())
            selected.push_back(button);
    return selected;
}

bool XButtonGroup::HasOtherOn(const XButton& button) const
{
    // Hidden members count here, unlike in ActiveToggles, because a button asks this when it is
    // created and a script may have selected another one that is still hidden.
    return std::ranges::any_of(m_Buttons, [&](const Ref<XButton>& other)
                               { return other && other != &button && other->isSelected(); });
}

bool XButtonGroup::AnyTogglesOn() const
{
    return !ActiveToggles().empty();
}

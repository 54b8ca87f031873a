#include "engine/ui/ToggleGroup.h"

#include "engine/objects/Register.h"

REGISTER(ToggleGroup, UIElement)
{
    c.Field<&ToggleGroup::allowSwitchOff>("allowSwitchOff");
    c.Operation<&ToggleGroup::AnyTogglesOn>("AnyTogglesOn");
    c.Operation<&ToggleGroup::ActiveToggles>("ActiveToggles");
    c.Operation<&ToggleGroup::SetAllTogglesOff>("SetAllTogglesOff");
}

void ToggleGroup::Join(Toggle& toggle)
{
    Ref<Toggle> member(&toggle);
    if (std::find(m_toggles.begin(), m_toggles.end(), member) == m_toggles.end())
        m_toggles.push_back(member);
    // Content may have set several.
    if (toggle.isOn())
        SwitchOthersOff(toggle, true);
}

void ToggleGroup::Leave(Toggle& toggle)
{
    std::erase(m_toggles, Ref<Toggle>(&toggle));
}

void ToggleGroup::SwitchOthersOff(const Toggle& toggle, bool notify)
{
    for (const Ref<Toggle>& other : std::vector(m_toggles))
        if (other && other.get() != &toggle)
            notify ? other->setIsOn(false) : other->SetIsOnWithoutNotify(false);
}

std::vector<Ref<Toggle>> ToggleGroup::ActiveToggles() const
{
    std::vector<Ref<Toggle>> active;
    for (const Ref<Toggle>& toggle : m_toggles)
        if (toggle && toggle->isOn())
            active.push_back(toggle);
    return active;
}

bool ToggleGroup::AnyTogglesOn() const
{
    return !ActiveToggles().empty();
}

void ToggleGroup::SetAllTogglesOff()
{
    bool before = std::exchange(allowSwitchOff, true);
    for (const Ref<Toggle>& toggle : ActiveToggles())
        toggle->setIsOn(false);
    allowSwitchOff = before;
}

/*
 * Tracks member toggles and switches the others off when one goes on. Toggles call it when they
 * are enabled, disabled or switched; it answers through their setters, which lead back into Add.
 */
#include "engine/ui/ToggleGroup.h"

#include "engine/objects/Register.h"

REGISTER(ToggleGroup, UIElement)
{
    c.Field<&ToggleGroup::allowSwitchOff>("allowSwitchOff");
    c.Operation<&ToggleGroup::AnyTogglesOn>("AnyTogglesOn");
    c.Operation<&ToggleGroup::ActiveToggles>("ActiveToggles");
    c.Operation<&ToggleGroup::SetAllTogglesOff>("SetAllTogglesOff");
}

void ToggleGroup::Add(Toggle& toggle)
{
    // Null entries are removed only here; the methods that read the list skip them.
    std::erase(m_toggles, nullptr);
    Ref<Toggle> member(&toggle);
    if (std::find(m_toggles.begin(), m_toggles.end(), member) == m_toggles.end())
        m_toggles.push_back(member);
}

void ToggleGroup::Join(Toggle& toggle)
{
    Add(toggle);
    // Content may have set several.
    if (toggle.isOn())
        SwitchOthersOff(toggle, true);
}

void ToggleGroup::Leave(Toggle& toggle)
{
    std::erase(m_toggles, Ref<Toggle>(&toggle));
}

bool ToggleGroup::HasOtherOn(const Toggle& toggle) const
{
    return std::ranges::any_of(m_toggles, [&](const Ref<Toggle>& other)
                               { return other && other.get() != &toggle && other->isOn(); });
}

void ToggleGroup::SwitchOthersOff(const Toggle& toggle, bool notify)
{
    // Loops over a copy, because each setter can call Add and run listeners that change m_toggles,
    // which would invalidate the iterators.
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
    // Otherwise the last active toggle would refuse to go off in Toggle::Switch. The previous
    // setting returns after the loop.
    bool before = std::exchange(allowSwitchOff, true);
    for (const Ref<Toggle>& toggle : ActiveToggles())
        toggle->setIsOn(false);
    allowSwitchOff = before;
}

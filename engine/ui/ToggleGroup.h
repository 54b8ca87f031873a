#pragma once

#include "engine/ui/Toggle.h"

/// Lets at most one of its toggles be on.
class ToggleGroup : public UIElement
{
    REGISTERED(ToggleGroup)

public:
    bool allowSwitchOff = false; ///< the one that is on may be switched off by a click

    bool AnyTogglesOn() const;
    std::vector<Ref<Toggle>> ActiveToggles() const;
    void SetAllTogglesOff();

private:
    friend class Toggle;

    void Add(Toggle& toggle);
    /// Adds it; if it is on, all others go off.
    void Join(Toggle& toggle);
    void Leave(Toggle& toggle);
    bool HasOtherOn(const Toggle& toggle) const;
    void SwitchOthersOff(const Toggle& toggle, bool notify);

    std::vector<Ref<Toggle>> m_toggles; ///< enabled ones, hidden or not
};

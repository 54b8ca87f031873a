#pragma once

#include "engine/ui/Toggle.h"

/// Group of toggles of which at most one is on.
class ToggleGroup : public UIElement
{
    REGISTERED(ToggleGroup)

public:
    bool allowSwitchOff = false; ///< whether a click can switch the active one off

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

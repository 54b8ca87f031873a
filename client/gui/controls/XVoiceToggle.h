#pragma once

#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

namespace XGUI
{

class XVoiceToggleGroup;

/// A switch that goes off when another one of its group goes on, or when it is pressed again.
class XVoiceToggle : public Component
{
    REGISTERED(XVoiceToggle)

public:
    using OnValueChangeEvent = Event<>;

    Ref<OnValueChangeEvent> OnValueChange = New<OnValueChangeEvent>();
    bool isOn = false;
    Ref<XVoiceToggleGroup> group; ///< the one on the parent unless set

    /// Presses it.
    void ChageValue();
    void SwitchOn() { Switch(true); }
    void SwitchOff() { Switch(false); }
    void ForgetListeners();

protected:
    void OnEnable() override;
    void OnDestroy() override;

private:
    void Switch(bool on);
    void Tell();
};

/// At most one of its toggles is on.
class XVoiceToggleGroup : public Component
{
    REGISTERED(XVoiceToggleGroup)

public:
    /// Switches the toggle over and all others off.
    void NotifyToggleOn(XVoiceToggle& toggle);
    void AddToggle(XVoiceToggle& toggle);
    void RemoveToggle(const XVoiceToggle& toggle);

protected:
    /// Being hidden changes nothing. Scripts call it too, to forget all toggles.
    void OnDisable() override
    {
        if (!enabled() || isActiveAndEnabled())
            m_Toggles.clear();
    }

private:
    std::vector<Ref<XVoiceToggle>> m_Toggles;
};

} // namespace XGUI

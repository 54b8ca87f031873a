#pragma once

#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

namespace XGUI
{

class XVoiceToggleGroup;

/// Switch that goes off when another one of its group goes on, or when it is pressed again.
class XVoiceToggle : public Component
{
    REGISTERED(XVoiceToggle)

public:
    using OnValueChangeEvent = Event<>;

    Ref<OnValueChangeEvent> OnValueChange = New<OnValueChangeEvent>();
    bool isOn = false;
    Ref<XVoiceToggleGroup> group; ///< by default the one on the parent

    /// Acts like a press.
    void ChageValue();
    void SwitchOn() { Switch(true); }
    void SwitchOff() { Switch(false); }
    void ForgetListeners();

protected:
    void OnEnable() override;
    void OnDestroy() override;

private:
    void JoinGroup();
    void Switch(bool on);
    void Tell();
};

/// Group of voice switches of which at most one is on.
class XVoiceToggleGroup : public Component
{
    REGISTERED(XVoiceToggleGroup)

public:
    /// Toggles one switch and turns all others off.
    void NotifyToggleOn(XVoiceToggle& toggle);
    void AddToggle(XVoiceToggle& toggle);
    void RemoveToggle(const XVoiceToggle& toggle);

protected:
    /// Removes all switches when scripts call it or the group is disabled, but not when it is hidden.
    void OnDisable() override
    {
        if (!enabled() || isActiveAndEnabled())
            m_Toggles.clear();
    }

private:
    std::vector<Ref<XVoiceToggle>> m_Toggles;
};

} // namespace XGUI

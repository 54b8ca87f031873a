/*
 * Runs voice switches that share a group, normally the one on their parent. A switch joins when it
 * is enabled or pressed and leaves when it is destroyed. A press goes to the group, which switches
 * its members through SwitchOn and SwitchOff, and these inform the listeners of each.
 */
#include "client/gui/controls/XVoiceToggle.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XVoiceToggle, Component)
{
    c.Field<&XVoiceToggle::OnValueChange>("OnValueChange");
    c.Field<&XVoiceToggle::isOn>("m_IsOn", "isOn");
    c.Field<&XVoiceToggle::group>("m_Group", "group");
    c.Operation<&XVoiceToggle::ChageValue>("ChageValue");
    c.Operation<&XVoiceToggle::SwitchOn>("SwitchOn");
    c.Operation<&XVoiceToggle::SwitchOff>("SwitchOff");
    c.Operation<&XVoiceToggle::ForgetListeners>("OnDisable"); // called by scripts when they no longer need it
}

REGISTER(XVoiceToggleGroup, Component)
{
    c.Operation<&XVoiceToggleGroup::NotifyToggleOn>("NotifyToggleOn");
    c.Operation<&XVoiceToggleGroup::AddToggle>("AddToggle");
    c.Operation<&XVoiceToggleGroup::OnDisable>("OnDisable");
}

void XVoiceToggle::OnEnable()
{
    JoinGroup();
}

void XVoiceToggle::JoinGroup()
{
    if (Transform* parent = transform()->parent(); !group && parent)
        group = EngineExtension::TryAddComponent<XVoiceToggleGroup>(*parent->sceneObject());
    if (group)
        group->AddToggle(*this);
}

void XVoiceToggle::ForgetListeners()
{
    if (OnValueChange)
        OnValueChange->RemoveAllListeners();
}

void XVoiceToggle::OnDestroy()
{
    ForgetListeners();
    if (group)
        group->RemoveToggle(*this);
}

void XVoiceToggle::ChageValue()
{
    JoinGroup(); // scripts may press it before it is ever shown
    if (group)
        group->NotifyToggleOn(*this);
    Tell();
}

void XVoiceToggle::Switch(bool on)
{
    // Set before the listeners run, so they read the new state. They are also called when the
    // value stays the same.
    isOn = on;
    Tell();
}

void XVoiceToggle::Tell()
{
    if (OnValueChange)
        OnValueChange->Invoke();
}

void XVoiceToggleGroup::AddToggle(XVoiceToggle& toggle)
{
    // Joining is repeated at each enabling and press. With two entries, a press would turn a
    // switch on at the first and off again at the second.
    if (std::find(m_Toggles.begin(), m_Toggles.end(), &toggle) == m_Toggles.end())
        m_Toggles.emplace_back(&toggle);
}

void XVoiceToggleGroup::RemoveToggle(const XVoiceToggle& toggle)
{
    std::erase(m_Toggles, &toggle);
}

// If A is on and B is pressed, A goes off and B goes on, in the order in which they joined. If A
// is pressed while it is on, all go off.
void XVoiceToggleGroup::NotifyToggleOn(XVoiceToggle& toggle)
{
    // Listeners may destroy or hide some of them.
    for (const Ref<XVoiceToggle>& member : std::vector(m_Toggles))
        if (member && member == &toggle && !toggle.isOn)
            toggle.SwitchOn();
        else if (member)
            member->SwitchOff();
}

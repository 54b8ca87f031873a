/*
 * Keeps an on/off state, shows it by fading a graphic and coordinates it with a group. Clicks,
 * submits and both public setters end in Switch, which consults the group, then updates the
 * graphic and notifies listeners. Switching one on makes the group call the setters of the others,
 * so Switch runs again for each of them.
 */
#include "engine/ui/Toggle.h"

#include "engine/objects/Register.h"
#include "engine/ui/ToggleGroup.h"

REGISTER(Toggle, Selectable)
{
    c.Field<&Toggle::m_isOn>("isOn", Marks::Content);
    c.Field<&Toggle::m_group>("group", Marks::Content);
    c.Property<&Toggle::isOn, &Toggle::setIsOn>("isOn");
    c.Property<&Toggle::group, &Toggle::setGroup>("group");
    c.Field<&Toggle::m_graphic>("graphic", Marks::Content);
    c.Property<&Toggle::graphic, &Toggle::setGraphic>("graphic");
    c.Field<&Toggle::fadesGraphic>("fadesGraphic");
    c.Field<&Toggle::onValueChanged>("onValueChanged");
    c.Operation<&Toggle::SetIsOnWithoutNotify>("SetIsOnWithoutNotify");
    c.Operation<&Toggle::OnPointerClick>("OnPointerClick");
    c.Operation<&Toggle::OnSubmit>("OnSubmit");
}

ToggleGroup* Toggle::group() const
{
    return m_group;
}

void Toggle::setGroup(Ref<ToggleGroup> group)
{
    // The old group is left before its pointer is replaced. A disabled toggle joins the new one
    // later, in OnEnable.
    if (m_group)
        m_group->Leave(*this);
    m_group = std::move(group);
    if (m_group && enabled())
        m_group->Join(*this);
}

void Toggle::setGraphic(Ref<Graphic> graphic)
{
    m_graphic = std::move(graphic);
    ShowGraphic(true);
}

void Toggle::OnCreate()
{
    Selectable::OnCreate();
    // Scripts may have switched another one on before the first showing.
    if (m_isOn && m_group && m_group->HasOtherOn(*this))
        m_isOn = false;
}

void Toggle::OnEnable()
{
    Selectable::OnEnable();
    if (m_group)
        m_group->Join(*this);
    ShowGraphic(true);
}

void Toggle::OnDisable()
{
    if (m_group && !enabled()) // one that is only hidden stays a member
        m_group->Leave(*this);
    Selectable::OnDisable();
}

void Toggle::Switch(bool on, bool notify)
{
    if (m_isOn == on)
        return;
    if (m_group && enabled())
    {
        m_group->Add(*this); // it may never have been shown
        // This toggle is still on here, so a count of 1 means it is the last one.
        if (!on && !m_group->allowSwitchOff && m_group->ActiveToggles().size() == 1)
            return; // one of them stays on
        // Must be set before the others are switched off. Each of them then counts two active
        // toggles, itself and this one, and may go off; with a count of 1 it would refuse.
        m_isOn = on;
        if (on)
            m_group->SwitchOthersOff(*this, notify);
    }
    m_isOn = on;
    ShowGraphic(!fadesGraphic);
    if (notify && onValueChanged)
        onValueChanged->Invoke(on);
}

void Toggle::ShowGraphic(bool instant)
{
    if (m_graphic)
        m_graphic->CrossFadeAlpha(m_isOn ? 1.0f : 0.0f, instant ? 0 : 0.1f, true);
}

void Toggle::OnPointerClick(PointerEvent& event)
{
    if (Takes(event))
        setIsOn(!m_isOn);
}

void Toggle::OnSubmit(PointerEvent&)
{
    if (isActiveAndEnabled() && IsInteractable())
        setIsOn(!m_isOn);
}

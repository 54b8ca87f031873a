#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/Selectable.h"

class ToggleGroup;

/// Toggle: a control that is on or off.
class Toggle : public Selectable, public PointerClickHandler, public SubmitHandler
{
    REGISTERED(Toggle)

public:
    bool isOn() const { return m_isOn; }
    /// Notifies the listeners if the state changes.
    void setIsOn(bool on) { Switch(on, true); }
    void SetIsOnWithoutNotify(bool on) { Switch(on, false); }
    Ref<Event<bool /*isOn*/>> onValueChanged = New<Event<bool>>();

    /// Visible while it is on.
    Graphic* graphic() const { return m_graphic; }
    void setGraphic(Ref<Graphic> graphic);
    bool fadesGraphic = true;

    ToggleGroup* group() const;
    void setGroup(Ref<ToggleGroup> group);

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit(PointerEvent& event) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Switch(bool on, bool notify);
    void ShowGraphic(bool instant);

    bool m_isOn = false;
    Ref<Graphic> m_graphic;
    Ref<ToggleGroup> m_group;
};

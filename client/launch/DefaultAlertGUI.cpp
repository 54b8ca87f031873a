#include "client/launch/DefaultAlertGUI.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using ButtonOpt = DefaultAlertGUI::ButtonOpt;

REGISTER_ENUM(DefaultAlertGUI::ButtonOpt)
{
    c.Value("None", ButtonOpt::None);
    c.Value("Close", ButtonOpt::Close);
    c.Value("Sure", ButtonOpt::Sure);
    c.Value("Cancel", ButtonOpt::Cancel);
    c.Value("All", ButtonOpt::All);
}

REGISTER(DefaultAlertGUI, Component)
{
    c.Operation<&DefaultAlertGUI::Close>("Close");
    c.Operation<&DefaultAlertGUI::IsOpen>("IsOpen");
    c.Operation<&DefaultAlertGUI::Wait>("Wait");
}

static Ref<DefaultAlertGUI> s_DefaultAlertGUI;

DefaultAlertGUI* DefaultAlertGUI::Open(const std::string&, const std::string&, const std::string&,
                                       const std::string&, ButtonOpt)
{
    if (!s_DefaultAlertGUI)
        s_DefaultAlertGUI = SceneObject::Make("DefaultAlertGUI")->AddComponent<DefaultAlertGUI>();
    s_DefaultAlertGUI->btnResult = ButtonOpt::None;
    s_DefaultAlertGUI->isOpen = true;
    return s_DefaultAlertGUI;
}

void DefaultAlertGUI::Close()
{
    if (s_DefaultAlertGUI)
        s_DefaultAlertGUI->isOpen = false;
}

bool DefaultAlertGUI::IsOpen()
{
    return s_DefaultAlertGUI && s_DefaultAlertGUI->isOpen;
}

Ref<Routine> DefaultAlertGUI::Wait()
{
    while (btnResult == ButtonOpt::None)
        co_await NextFrame();
}

/*
 * Shows a message box from one persistent component, whose view comes and goes. Open fills in the
 * usual texts and calls Show, which loads and binds a view if none is up and then sets its texts
 * and buttons. A press stores its result, hides the view and raises onClick, while Wait watches
 * the same state frame by frame. Show uses the widgets unchecked, so it must not go on unless Load
 * has succeeded.
 */
#include "client/launch/DefaultAlertGUI.h"

#include "client/core/EngineExtension.h"
#include "client/core/PersistentObject.h"
#include "client/core/UpdateConst.h"
#include "client/core/XLogger.h"
#include "client/gui/controls/XButton.h"
#include "client/gui/motion/XButtonScaleTween.h"
#include "engine/device/Input.h"
#include "engine/objects/Register.h"
#include "engine/ui/Text.h"

using ButtonOpt = DefaultAlertGUI::ButtonOpt;
using XGUI::XButton;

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
    c.Static<&DefaultAlertGUI::s_AssetName>("s_AssetName");
    c.Property<&DefaultAlertGUI::Instance, [](DefaultAlertGUI* box) { s_DefaultAlertGUI = box; }>(
        "s_DefaultAlertGUI");
    c.Property<[](DefaultAlertGUI& self) { return self.m_view.object.get(); }>("instanceObject");
    c.Property<[](DefaultAlertGUI& self) {
        return self.m_view.object ? self.m_view.object->transform() : nullptr;
    }>("instanceTransform");
    c.Field<&DefaultAlertGUI::titleText>("titleText", Marks::Read);
    c.Field<&DefaultAlertGUI::contentText>("contentText", Marks::Read);
    c.Field<&DefaultAlertGUI::closeBtn>("closeBtn", Marks::Read);
    c.Field<&DefaultAlertGUI::sureBtn>("sureBtn", Marks::Read);
    c.Field<&DefaultAlertGUI::cancelBtn>("cancelBtn", Marks::Read);
    c.Field<&DefaultAlertGUI::btnResult>("btnResult", Marks::Read);
    c.Field<&DefaultAlertGUI::isOpen>("isOpen", Marks::Read);
    c.Callback<&DefaultAlertGUI::onClick>("onClick");
    // The buttons are given as the enumeration or as its number.
    c.Operation<&DefaultAlertGUI::Open>("Open", {"", "", std::int64_t(ButtonOpt::All)});
    c.Operation<&DefaultAlertGUI::Close>("Close");
    c.Operation<&DefaultAlertGUI::IsOpen>("IsOpen");
    c.Operation<&DefaultAlertGUI::Wait>("Wait");
}

DefaultAlertGUI* DefaultAlertGUI::Instance()
{
    if (!s_DefaultAlertGUI)
        s_DefaultAlertGUI = MakePersistentObject("DefaultAlertGUI")->AddComponent<DefaultAlertGUI>();
    return s_DefaultAlertGUI;
}

DefaultAlertGUI* DefaultAlertGUI::Open(const std::string& title, const std::string& content,
                                       const std::string& sureStr, const std::string& cancelStr,
                                       ButtonOpt opt)
{
    // Only the title and the two button labels have a usual text, looked up by number. The content
    // is passed on as it is, even when empty.
    auto filled = [](const std::string& text, std::int32_t usual)
    { return text.empty() ? UpdateConst::GetLanguage(usual) : text; };
    Instance()->Show(filled(title, 11301), content, filled(sureStr, 11206), filled(cancelStr, 11207), opt);
    return s_DefaultAlertGUI;
}

void DefaultAlertGUI::Close()
{
    // Closing this way is no answer: btnResult and m_presses stay as they were, so Wait does not
    // take it for a press.
    Instance()->Hide();
}

bool DefaultAlertGUI::IsOpen()
{
    return Instance()->isOpen;
}

// The result alone is not enough to end the loop. If a listener opens the next box, Show sets
// btnResult back to None before the next frame, but m_presses has gone from 3 to 4, say. A press
// made before the call ends it at once through btnResult.
Ref<Routine> DefaultAlertGUI::Wait()
{
    // Who hears of the press may open the next box at once.
    for (const std::int32_t before = m_presses; btnResult == ButtonOpt::None && m_presses == before;)
        co_await NextFrame();
}

/// Escape declines, or closes what only tells something. A question with one answer waits for that.
void DefaultAlertGUI::Update()
{
    if (!isOpen || !Input::GetKeyDown(Key::Escape))
        return;
    // Invoke runs the same listener as a click. The loop must end after it, because the press has
    // closed the view that both buttons belong to.
    for (XButton* button : {cancelBtn.get(), closeBtn.get()})
        if (button && button->isActiveAndEnabled())
            return button->onClick->Invoke();
}

void DefaultAlertGUI::Show(const std::string& title, const std::string& content, const std::string& sureStr,
                           const std::string& cancelStr, ButtonOpt opt)
{
    // Reset before loading, so that a box that cannot be shown does not report the answer to the
    // last one.
    btnResult = ButtonOpt::None;
    if (!m_view.object && !Load())
        return;
    // Sure with Cancel is 4 | 8 = 12: 12 & 2 is 0 and hides the close button, while 12 & 8 and 12
    // & 4 show the other two. All is -1, with every bit set, and shows all three.
    auto show = [opt](const XButton& button, ButtonOpt bit)
    { button.sceneObject()->SetActive(std::int32_t(opt) & std::int32_t(bit)); };
    show(*closeBtn, ButtonOpt::Close);
    show(*cancelBtn, ButtonOpt::Cancel);
    show(*sureBtn, ButtonOpt::Sure);
    titleText->setText(title);
    contentText->setText(content);
    auto label = [](const XButton& button, const std::string& text)
    {
        if (auto* line = button.sceneObject()->GetComponentInChildren<Text>(true))
            line->setText(text);
    };
    label(*sureBtn, sureStr);
    label(*cancelBtn, cancelStr);
    isOpen = true;
}

bool DefaultAlertGUI::Load()
{
    m_view = LaunchView::Open(s_AssetName, "DefaultAlertGUI", transform());
    if (!m_view.object)
        return false;
    // The view stays in use after this, hence the false; clearing the pointer leaves no reference
    // to the unloaded bundle.
    m_view.bundle->Unload(false);
    m_view.bundle = nullptr;
    // If binding throws, the half-bound view is hidden and Show stops before it touches a widget.
    try
    {
        Bind();
        return true;
    }
    catch (const std::exception& error)
    {
        XLogger::WARNING_Format("DefaultAlertGUI::Load . {0}", error.what());
        Hide();
        return false;
    }
}

void DefaultAlertGUI::Bind()
{
    titleText = m_view.Get<Text>("child/Bg/Text");
    contentText = m_view.Get<Text>("child/Bg/context");
    closeBtn = AddButton("child/Bg/closeBtn", ButtonOpt::Close);
    cancelBtn = AddButton("child/Bg/layout/canel", ButtonOpt::Cancel);
    sureBtn = AddButton("child/Bg/layout/sure", ButtonOpt::Sure);
}

XButton* DefaultAlertGUI::AddButton(std::string_view path, ButtonOpt result)
{
    auto* object = m_view.Get<SceneObject>(path);
    auto* button = EngineExtension::TryAddComponent<XButton>(*object);
    button->setTransition(Selectable::Transition::None);
    EngineExtension::TryAddComponent<XGUI::XButtonScaleTween>(*object);
    // Leaves the listener below as the only one, so a press is reported once.
    button->onClick->RemoveAllListeners();
    button->onClick->AddListener(
        [this, result]
        {
            // The result and the count come before the callback, so a listener finds the box
            // closed and answered and may call Open again from there.
            btnResult = result;
            ++m_presses;
            Hide();
            onClick(std::int32_t(result));
        });
    return button;
}

void DefaultAlertGUI::Hide()
{
    if (m_view.object)
        m_view.Close(false);
    isOpen = false;
}

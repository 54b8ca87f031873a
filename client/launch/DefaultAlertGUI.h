#pragma once

#include "client/launch/LaunchView.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"

class Text;
namespace XGUI
{
class XButton;
}

/// The message box that works before the scripts and their screens exist; they may use it too. Its view lives only
/// while it is open.
class DefaultAlertGUI : public Component
{
    REGISTERED(DefaultAlertGUI)

public:
    /// Bits, so that a caller can show several buttons.
    enum class ButtonOpt : std::int32_t
    {
        None = 0,
        Close = 2,
        Sure = 4,
        Cancel = 8,
        All = -1
    };

    static constexpr const char* c_assetName = "gui_default_alert";
    static inline State<std::string> s_AssetName = c_assetName; ///< of the view's bundle

    /// Made at its first use.
    static DefaultAlertGUI* Instance();

    /// Empty texts become the usual ones. An open box takes over the new texts and buttons. `isOpen` stays false
    /// when there is no view to show: nobody can press a button then.
    static DefaultAlertGUI* Open(const std::string& title, const std::string& content,
                                 const std::string& sureStr = {}, const std::string& cancelStr = {},
                                 ButtonOpt opt = ButtonOpt::All);
    static void Close();
    static bool IsOpen();

    /// Until a button is pressed.
    Ref<Routine> Wait();

    ButtonOpt btnResult = ButtonOpt::None; ///< what closed it
    bool isOpen = false;
    Action<std::int32_t /*button*/> onClick; ///< after the box has closed, with the value of its ButtonOpt

protected:
    void Update() override;
    void OnDestroy() override { onClick = nullptr; }

private:
    void Show(const std::string& title, const std::string& content, const std::string& sureStr,
              const std::string& cancelStr, ButtonOpt opt);
    bool Load();
    void Bind();
    XGUI::XButton* AddButton(std::string_view path, ButtonOpt result);
    void Hide();

    static inline State<Ref<DefaultAlertGUI>> s_DefaultAlertGUI;

    std::int32_t m_presses = 0;
    LaunchView m_view;
    Ref<Text> titleText;
    Ref<Text> contentText;
    Ref<XGUI::XButton> closeBtn;
    Ref<XGUI::XButton> sureBtn;
    Ref<XGUI::XButton> cancelBtn;
};

ENUMERATION(DefaultAlertGUI::ButtonOpt)

constexpr DefaultAlertGUI::ButtonOpt operator|(DefaultAlertGUI::ButtonOpt a, DefaultAlertGUI::ButtonOpt b)
{
    return DefaultAlertGUI::ButtonOpt(std::int32_t(a) | std::int32_t(b));
}

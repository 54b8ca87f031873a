#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/Routine.h"

/// The message box that works before the scripts and their screens exist.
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

    /// Empty texts become the usual ones.
    static DefaultAlertGUI* Open(const std::string& title, const std::string& content,
                                 const std::string& sureStr = {}, const std::string& cancelStr = {},
                                 ButtonOpt opt = ButtonOpt::All);
    static void Close();
    static bool IsOpen();

    /// Until a button is pressed.
    Ref<Routine> Wait();

    ButtonOpt btnResult = ButtonOpt::None; ///< what closed it
    bool isOpen = false;
    Action<std::int32_t> onClick; ///< gets the pressed button after the box has closed
};

ENUMERATION(DefaultAlertGUI::ButtonOpt)

constexpr DefaultAlertGUI::ButtonOpt operator|(DefaultAlertGUI::ButtonOpt a, DefaultAlertGUI::ButtonOpt b)
{
    return DefaultAlertGUI::ButtonOpt(std::int32_t(a) | std::int32_t(b));
}

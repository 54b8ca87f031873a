#pragma once

#include "client/gui/messages/XAlert.h"

namespace XGUI
{

/// A column of short messages in colours of their own, which bounce.
class XSideAlert : public XAlert
{
    REGISTERED(XSideAlert)

public:
    /// Outline and shadow keep the colours that the template gives them.
    void ShowAlert(const std::string& context, Color topColor, Color bottomColor, Color outlineColor,
                   Color shadowColor);
    void OnDestroy() override;

protected:
    void checkShow() override;

private:
    struct XSideAlertItem
    {
        std::string context;
        Color topColor;
        Color bottomColor;
    };

    void Bounce(const Ref<AlertRenderer>& item);

    std::deque<XSideAlertItem> m_MsgQueue;
    // Of the newest message.
    Ref<Tween> m_fade;
    Ref<Tween> m_bounce;
};

} // namespace XGUI

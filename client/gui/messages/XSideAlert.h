#pragma once

#include "client/gui/messages/XAlert.h"

namespace XGUI
{

/// Column of short messages in individual colours that bounce.
class XSideAlert : public XAlert
{
    REGISTERED(XSideAlert)

public:
    /// Adds a message with a gradient. Outline and shadow keep the colours of the template.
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
    // Animation of the newest message.
    Ref<Tween> m_fade;
    Ref<Tween> m_bounce;
};

} // namespace XGUI

#pragma once

#include "client/gui/messages/XAlert.h"

namespace XGUI
{

/// Column of short messages that pop up.
class XMagicalAlert : public XAlert
{
    REGISTERED(XMagicalAlert)

public:
    void ShowAlert(const std::string& context);
    void OnDestroy() override;

protected:
    void checkShow() override;

private:
    std::deque<std::string> m_MsgQueue;
    // Animation of the newest message.
    Ref<Tween> m_fade;
    Ref<Tween> m_pop;
};

} // namespace XGUI

#pragma once

#include "client/gui/controls/XButton.h"

namespace XGUI
{

/// Button with a countdown in its label, after which it clicks itself.
class XButtonTime : public XButton
{
    REGISTERED(XButtonTime)

public:
    bool m_AutoClick = true;
    Action<> onTimeFinish; ///< replaces the automatic click

    const std::string& formatStr() const { return m_formatStr; }
    int timeCount() const { return m_timeCount; }
    /// Starts the countdown. The format has one placeholder, for the seconds left.
    void SetTime(const std::string& format, int time);
    void ClearTimer();

protected:
    void OnDisable() override;
    void OnDestroy() override;

private:
    void ShowLeft(int left);
    void WaitForSecond();
    void Tick();

    std::string m_formatStr;
    int m_timeCount = 0;
    std::int32_t m_TimeId = -1; ///< -1 for none
    double m_begin = 0;         ///< real time
};

} // namespace XGUI

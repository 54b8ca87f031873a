#pragma once

#include "client/gui/lists/XListView.h"

namespace XGUI
{

/// List that draws a random prize: a highlight moves through the items, slows down and stops at the winner.
class XSlipListView : public XListView
{
    REGISTERED(XSlipListView)

public:
    Action<> onFinishFun;

    /// Starts the animation. The winner's index starts at 1 and continues from the first item beyond the last. The
    /// duration is a minimum, in seconds.
    void PlayCheckAnim(std::int32_t selIdx, float time);
    void CloseCheckAnim();

protected:
    void OnEnable() override;

private:
    void Draw();
    Ref<Routine> Run(std::int32_t selIdx, float time);
    void Highlight(int index);

    float m_speed = 100;                                  ///< in percent
    std::optional<std::pair<std::int32_t, float>> m_draw; ///< winner and duration, while running
};

} // namespace XGUI

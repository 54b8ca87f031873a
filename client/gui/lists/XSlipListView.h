#pragma once

#include "client/gui/lists/XListView.h"

namespace XGUI
{

/// A list that draws lots: a highlight runs through the items, ever slower, and stops on the chosen one.
class XSlipListView : public XListView
{
    REGISTERED(XSlipListView)

public:
    Action<> onFinishFun;

    /// The item counts from 1; beyond the last it goes on from the first. Takes at least nearly so many seconds.
    void PlayCheckAnim(std::int32_t selIdx, float time);
    void CloseCheckAnim();

protected:
    void OnEnable() override;

private:
    void Draw();
    Ref<Routine> Run(std::int32_t selIdx, float time);
    void Highlight(int index);

    float m_speed = 100;                                  ///< percent
    std::optional<std::pair<std::int32_t, float>> m_draw; ///< item and seconds, until it has stopped there
};

} // namespace XGUI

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

private:
    Ref<Routine> Run(std::int32_t selIdx, float time);
    void Highlight(int index);

    float m_speed = 100; ///< percent
};

} // namespace XGUI

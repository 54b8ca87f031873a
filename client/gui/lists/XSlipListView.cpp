/*
 * Moves a highlight through the list items with growing pauses until it reaches the drawn one.
 * PlayCheckAnim stores the request in m_draw, and Draw starts the routine only while the object is
 * active. The request stays until the routine finishes or CloseCheckAnim drops it, so OnEnable can
 * start an interrupted draw again from the first item.
 */
#include "client/gui/lists/XSlipListView.h"

#include "client/gui/controls/XButton.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XSlipListView, XListView)
{
    c.Callback<&XSlipListView::onFinishFun>("onFinishFun");
    c.Field<&XSlipListView::m_speed>("m_speed");
    c.Operation<&XSlipListView::PlayCheckAnim>("PlayCheckAnim");
    c.Operation<&XSlipListView::CloseCheckAnim>("CloseCheckAnim");
}

static constexpr const char* c_routine = "CheckAnim";

void XSlipListView::PlayCheckAnim(std::int32_t selIdx, float time)
{
    // Run divides by the speed.
    if (m_speed == 0)
        m_speed = 100;
    m_draw = {selIdx, time};
    Draw();
}

void XSlipListView::Draw()
{
    if (!m_draw || !sceneObject()->activeInHierarchy())
        return;
    Ref<Routine> run = Run(m_draw->first, m_draw->second);
    run->name = c_routine;
    StartRoutine(run);
}

void XSlipListView::OnEnable()
{
    // The page may have been hidden since the request.
    StopRoutine(c_routine);
    Draw();
}

void XSlipListView::CloseCheckAnim()
{
    StopRoutine(c_routine);
    m_draw.reset();
}

Ref<Routine> XSlipListView::Run(std::int32_t selIdx, float time)
{
    const int count = dataCount();
    if (selIdx < 0)
        co_return;
    // With 10 items, 12 becomes 2. An empty list skips the loop and finishes at once.
    selIdx %= std::max(count, 1);
    const double begin = Clock::gameTime();
    double wait = 0;
    // The highlight stops one item before the index, since scripts count from 1.
    for (int index = 0; count > 0 && (index != selIdx || wait <= 0.8); index = (index + 1) % count)
    {
        // The pause grows from 0.1 to 0.9 seconds. With a time of 4, it passes 0.8 after 3.5
        // seconds, and only then may the loop end at the index.
        const double share = time > 0 ? (Clock::gameTime() - begin) / time : 1;
        wait = 0.1 + 0.8 * std::min(share, 1.0);
        ScrollToIndex(index, 0, false, 0, 0);
        const double due = Clock::gameTime() + wait * 100 / m_speed;
        do
        {
            Highlight(index); // again, since the item may only be visible now
            co_await NextFrame();
        } while (!Clock::HasCome(due));
    }
    // Reset first, so that a new draw requested by the callback is kept.
    m_draw.reset();
    onFinishFun();
}

void XSlipListView::Highlight(int index)
{
    for (const auto& [at, item] : Items(listItems()))
        if (auto* button =
                item->gameObject() ? item->gameObject()->GetComponentInChildren<XButton>(true) : nullptr)
            button->SetSelected(at == index, false);
}

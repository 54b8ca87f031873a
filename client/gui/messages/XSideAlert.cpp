/*
 * Shows queued messages in their own gradient colours on items that fade in and bounce. ShowAlert
 * queues a message and checkShow moves it to an item, unless the view is locked or no item is
 * available; then it stays queued. Fade and bounce run side by side, and the end of the bounce is
 * what returns the item.
 */
#include "client/gui/messages/XSideAlert.h"

#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;

REGISTER(XSideAlert, XAlert)
{
    c.Operation<&XSideAlert::ShowAlert>("ShowAlert");
}

void XSideAlert::ShowAlert(const std::string& context, Color topColor, Color bottomColor, Color, Color)
{
    m_MsgQueue.push_back({context, topColor, bottomColor});
    checkShow();
}

void XSideAlert::checkShow()
{
    const Ref<AlertRenderer> item = m_MsgQueue.empty() || m_IsAnimLock ? nullptr : CreateAlertItem();
    if (!item)
        return;
    // Copied, because removing the front entry destroys it while its text and colours are still
    // needed below.
    const XSideAlertItem message = m_MsgQueue.front();
    m_MsgQueue.pop_front();
    Begin(*item);
    item->canvasGroup->alpha = 0;
    m_fade = Fade(*item->canvasGroup, 0.2f, 0.6f, 0.5f);
    Bounce(item);
    // Without a label the item still runs its animation, so it is recycled like the others.
    if (!item->label)
        return;
    item->label->setText(message.context);
    item->label->setEnableVertexGradient(true);
    item->label->SetGradientColor(message.topColor, message.bottomColor);
}

// The four steps take 0.1 + 0.3 + 0.22 + 0.6 = 1.22 seconds, the fade 0.2 + 0.6 + 0.5 = 1.3. The
// bounce thus ends first and has to stop the fade, which would otherwise go on changing an item
// that was already returned.
void XSideAlert::Bounce(const Ref<AlertRenderer>& item)
{
    Ref<TweenSequence> bounce = Tweens::Sequence();
    bounce->unscaled = true;
    for (const auto& [scale, seconds] : {std::pair(2.0f, 0.1f), {1.1f, 0.3f}, {1.3f, 0.22f}, {1.0f, 0.6f}})
        bounce->Add(Tweens::Scale(*item->transform(), Vector3(scale), seconds));
    bounce->onComplete.Add(
        [view = Ref<XSideAlert>(this), item]
        {
            Tweens::Kill(item->canvasGroup); // it disappears before the fade is complete
            if (view)
                view->Recycle(item);
        });
    m_bounce = bounce;
}

void XSideAlert::OnDestroy()
{
    XAlert::OnDestroy();
    m_MsgQueue.clear();
    for (const Ref<Tween>& tween : {m_fade, m_bounce})
        if (tween)
            tween->Kill();
}

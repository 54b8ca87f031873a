/*
 * Shows queued messages one at a time as items that pop up and fade. ShowAlert appends to the
 * queue and tries to show the front message at once; a message leaves the queue only when an item
 * was obtained for it. The end of the fade returns the item through Recycle.
 */
#include "client/gui/messages/XMagicalAlert.h"

#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;

REGISTER(XMagicalAlert, XAlert)
{
    c.Operation<&XMagicalAlert::ShowAlert>("ShowAlert");
}

void XMagicalAlert::ShowAlert(const std::string& context)
{
    m_MsgQueue.push_back(context);
    checkShow();
}

void XMagicalAlert::checkShow()
{
    const Ref<AlertRenderer> item = m_MsgQueue.empty() || m_IsAnimLock ? nullptr : CreateAlertItem();
    if (!item)
        return;
    Begin(*item);
    item->canvasGroup->alpha = 1;
    m_fade = Fade(*item->canvasGroup, m_FadeTime, DelayTime, m_FadeTime);
    // The view may be gone when the fade ends, so it is checked first.
    m_fade->onComplete.Add(
        [view = Ref<XMagicalAlert>(this), item]
        {
            if (view)
                view->Recycle(item);
        });

    Transform& place = *item->transform();
    // Grows from half size to 1.3 in 0.15 seconds and settles at 1 after another 0.4, in unscaled
    // time.
    place.setLocalScale(Vector3(0.5f));
    Ref<TweenSequence> pop = Tweens::Sequence();
    pop->unscaled = true;
    pop->Add(Tweens::Scale(place, Vector3(1.3f), 0.15f));
    pop->Add(Tweens::Scale(place, c_one, 0.4f));
    m_pop = pop;

    if (item->label)
        item->label->setText(m_MsgQueue.front());
    m_MsgQueue.pop_front();
}

void XMagicalAlert::OnDestroy()
{
    XAlert::OnDestroy();
    m_MsgQueue.clear();
    for (const Ref<Tween>& tween : {m_fade, m_pop})
        if (tween)
            tween->Kill();
}

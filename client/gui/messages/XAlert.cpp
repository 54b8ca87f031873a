/*
 * Shows queued messages one after another in a rising column. `ShowAlert` queues a message, and
 * `checkShow` gives it an item from the pool or the template, places it at the start and begins
 * its fade. Each `Update` moves the column through `Rise` and shows the next message once the
 * newest has left the start. An item returns to the pool through `Recycle`, either when its fade
 * ends or when it reaches the exit position. `m_ListItems` must stay ordered from oldest to
 * newest, because `Rise` and `StopAnim` take its last entry for the newest message.
 */
#include "client/gui/messages/XAlert.h"

#include "client/gui/base/MakeItem.h"
#include "client/gui/base/TakeLiving.h"
#include "client/gui/images/XImageSequence.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;

REGISTER(XAlert, XView)
{
    c.Field<&XAlert::DelayTime>("m_DelayTime", "DelayTime");
    c.Field<&XAlert::Space>("m_Space", "Space");
    c.Field<&XAlert::VisibleNum>("m_VisibleNum", "VisibleNum");
    c.Field<&XAlert::m_Template>("m_Template", Marks::Content);
    c.Field<&XAlert::m_itemMask>("m_itemMask", Marks::Content);
    c.Field<&XAlert::m_StopPos>("m_StopPos", Marks::Content);
    c.Field<&XAlert::m_ExitPos>("m_ExitPos", Marks::Content);
    c.Field<&XAlert::m_StartPos>("m_StartPos", Marks::Content);
    c.Field<&XAlert::m_OffsetPos>("m_OffsetPos", Marks::Content);
    c.Field<&XAlert::m_FadeTime>("m_FadeTime", Marks::Content);
    c.Field<&XAlert::m_FadeOutTime>("m_FadeOutTime", Marks::Content);
    c.Field<&XAlert::m_RecycleDeActive>("m_RecycleDeActive", Marks::Content);
    c.Field<&XAlert::m_FastSpeed>("m_FastSpeed", Marks::Content);
    c.Field<&XAlert::m_MediumSpeed>("m_MediumSpeed", Marks::Content);
    c.Field<&XAlert::m_SlowSpeed>("m_SlowSpeed", Marks::Content);
    c.Field<&XAlert::m_DefaultSpeed>("m_DefaultSpeed", Marks::Content);
    c.Field<&XAlert::m_FastCount>("m_FastCount", Marks::Content);
    c.Field<&XAlert::m_MediumCount>("m_MediumCount", Marks::Content);
    c.Field<&XAlert::m_SlowCount>("m_SlowCount", Marks::Content);
    c.Property<&XAlert::onCloseFunLua>("onCloseFunLua");
    c.Operation<&XAlert::ShowAlert>("ShowAlert");
    c.Operation<&XAlert::StopAnim>("StopAnim");
}

void XAlert::OnCreate()
{
    // A `VisibleNum` of 4 gives the positions 0 to 3. Zero or less still leaves position 0.
    m_lastPoint = std::max(VisibleNum, 1) - 1;
}

Vector3 XAlert::point(std::int32_t index) const
{
    // Indices outside the column are clamped. With four positions, a start of 0 and an offset of
    // 48, index 2 is at 96 and index 5 at 144, like index 3.
    return m_StartPos + m_OffsetPos * static_cast<float>(std::clamp(index, 0, m_lastPoint));
}

void XAlert::ShowAlert(const std::string& context, bool checkClick, std::int32_t itemCode, bool sequence)
{
    if (checkClick && !Clock::HasCome(m_nextClick, Clock::unscaledTime()))
        return;
    // A message that was ignored does not extend the wait, and one without `checkClick` does not
    // start it.
    if (checkClick)
        m_nextClick = Clock::unscaledTime() + 0.2;
    m_MsgQueue.push_back({context, itemCode, sequence});
    checkShow();
}

void XAlert::checkShow()
{
    if (m_MsgQueue.empty() || m_IsAnimLock)
        return;
    Ref<AlertRenderer> item = CreateAlertItem();
    // The message is still in the queue at this point, so it is not lost when there is no item for
    // it.
    if (!item)
        return;
    const AlertData data = m_MsgQueue.front();
    m_MsgQueue.pop_front();
    Begin(*item);
    // Adds the last step of the message before it to the start position, so the gap between the
    // two is not larger by that step.
    item->transform()->setLocalPosition(point(0) + Vector3(0, appendY, 0));
    // The first part of the fade goes from 1 to 1 here, so it only takes its time.
    item->canvasGroup->alpha = 1;
    m_sequence = Fade(*item->canvasGroup, m_FadeTime, DelayTime, m_FadeOutTime);
    m_sequence->onComplete.Add(
        [view = Ref<XAlert>(this), item]
        {
            if (view)
                view->Recycle(item);
        });
    Fill(*item, data);
}

Ref<XAlert::AlertRenderer> XAlert::CreateAlertItem()
{
    Ref<AlertRenderer> item = TakeLiving(m_RecyclePool);
    SceneObject* object = nullptr;
    if (item)
        object = item->gameObject();
    else if (m_Template)
        object = MakeItem(m_Template, m_itemMask);
    if (!object)
        return nullptr;
    if (!item)
        item = New<AlertRenderer>();
    // `Recycle` may have deactivated it.
    object->SetActive(true);
    item->SetData(*object);
    m_ListItems.push_back(item);
    return item;
}

void XAlert::Begin(AlertRenderer& item)
{
    Tweens::Kill(item.gameObject());
    item.gameObject()->transform()->setLocalPosition(point(0));
    item.gameObject()->transform()->setLocalScale(c_one);
    // Keeps `checkShow` from placing another message on top of this one until `Rise` finds it
    // beyond position 1.
    m_IsAnimLock = true;
    m_IsUpdate = true;
    // With the default times, this is 2 seconds from now. Each new message moves the closing time
    // further.
    m_closing = Clock::unscaledTime() + m_FadeTime + DelayTime + m_FadeOutTime;
}

Ref<Tween> XAlert::Fade(CanvasGroup& group, float fadeIn, float stay, float fadeOut)
{
    Ref<TweenSequence> fade = Tweens::Sequence();
    fade->unscaled = true;
    fade->Add(Tweens::Alpha(group, 1, fadeIn));
    fade->Wait(stay);
    fade->Add(Tweens::Alpha(group, 0, fadeOut));
    return fade;
}

void XAlert::Recycle(AlertRenderer* item)
{
    // Both the end of the fade and the exit position lead here. The second call no longer finds
    // the item in the list and does nothing, so an item is not pooled twice.
    auto shown = std::ranges::find(m_ListItems, Ref<AlertRenderer>(item));
    if (!item || shown == m_ListItems.end())
        return;
    // Has to precede the erasure, as `item` is a plain pointer and the list may hold the last
    // reference to it.
    m_RecyclePool.push_back(*shown);
    m_ListItems.erase(shown);
    Ref<SceneObject> object = item->gameObject();
    if (object && m_RecycleDeActive)
        object->SetActive(false);
    else if (object)
        object->transform()->setLocalPosition({-999, -999, 0});
}

void XAlert::Fill(const AlertRenderer& item, const AlertData& data)
{
    if (item.label)
        item.label->setText(data.content);
    auto show = [](XImage* image, bool shown)
    {
        if (image)
            image->setVisible(shown);
    };
    auto load = [](XImage* image, const std::string& name)
    {
        if (image)
            image->setSpriteAssetName(name);
    };
    // Items are reused, so the images of an earlier message have to be hidden.
    if (data.itemCode == 0)
    {
        show(item.BackBoder, false);
        show(item.Icon, false);
        show(item.IconSequence, false);
        return;
    }
    // Fetched from the scripts at the first message with an item code, then kept until
    // `OnDestroy`.
    if (!CodeToImage)
        CodeToImage = LuaState::Get<ItemCodeToImage>("ItemCodeToImage");
    const LuaTable images = CodeToImage.Raise(data.itemCode);
    if (!images)
        return; // scripts have no images for it
    const auto icon = images.Get<std::string>("icon");
    show(item.BackBoder, true);
    show(item.Icon, !data.sequence);
    show(item.IconSequence, data.sequence);
    if (data.sequence && item.IconSequence)
    {
        item.IconSequence->groupName = "souleffect";
        item.IconSequence->setEnabled(true);
    }
    // For an icon named "sword", a sequence loads "sword_tx.png" and a still image "sword.png".
    if (data.sequence)
        load(item.IconSequence, icon + "_tx.png");
    else
        load(item.Icon, icon + ".png");
    load(item.BackBoder, images.Get<std::string>("backBoder") + ".png");
}

void XAlert::Update()
{
    if (!m_IsUpdate)
        return;
    // Released for each frame; `Rise` sets it again while the newest message is still near the
    // start. An empty column therefore stays unlocked.
    m_IsAnimLock = false;
    m_CurSpeed = speed();
    appendY = 0;
    Rise();
    if (!m_IsAnimLock)
        checkShow();
    // Checked after `checkShow`, which may just have begun a message and moved `m_closing` on.
    if (!Clock::HasCome(m_closing, Clock::unscaledTime()))
        return;
    // Cleared before the event, so that a listener can show a new message and start the movement
    // again.
    m_IsUpdate = false;
    if (m_OnCloseFunLua)
        m_OnCloseFunLua->Invoke();
}

/// The speed does not decrease while messages are waiting.
float XAlert::speed() const
{
    // With the default limits, 25 waiting messages give 450. When 12 are left, the speed stays at
    // 450 instead of falling to 300, and with none left it returns to 130.
    const auto waiting = static_cast<std::int32_t>(m_MsgQueue.size());
    if (waiting == 0)
        return m_DefaultSpeed;
    if (waiting >= m_FastCount)
        return std::max(m_CurSpeed, m_FastSpeed);
    if (waiting >= m_MediumCount)
        return std::max(m_CurSpeed, m_MediumSpeed);
    return std::max(m_CurSpeed, waiting < m_SlowCount ? m_DefaultSpeed : m_SlowSpeed);
}

/// Moves the newest message up, which pushes the ones above it.
void XAlert::Rise()
{
    Transform* last = nullptr; // the next newer one
    // Runs from newest to oldest, as each message is placed relative to the newer one. Going
    // backwards also allows erasing the current entry, since the indices still to come do not
    // shift.
    for (std::size_t i = m_ListItems.size(); i-- > 0;)
    {
        Ref<AlertRenderer> item = m_ListItems[i];
        Transform* moved = item->transform();
        if (!moved)
        {
            m_ListItems.erase(m_ListItems.begin() + static_cast<std::ptrdiff_t>(i)); // destroyed by a script
            continue;
        }
        Vector3 place = moved->localPosition();
        const float gap = last ? place.y - last->localPosition().y : 0;
        // Closes a gap that is too large by pulling the newer message up. With a `Space` of 48, an
        // older one at 150 moves the newer one from 90 to 102.
        if (gap > Space)
            last->setLocalPosition({0, place.y - Space, 0});
        if (i + 1 == m_ListItems.size())
        {
            m_IsAnimLock = m_IsAnimLock || place.y <= point(1).y;
            // With more than 3 messages waiting, the newest does not stop at `m_StopPos` but goes
            // on to the exit to make room.
            if (place.y <= point(m_MsgQueue.size() > 3 ? m_ExitPos : m_StopPos).y)
            {
                appendY = m_CurSpeed * static_cast<float>(Clock::unscaledDeltaTime());
                place.y += appendY;
            }
        }
        else if (appendY > 0 && gap <= Space)
        {
            // If the newest moves from 50 to 52 and this one is at 98, it is set to 52 + 48 = 100,
            // so rounding or uneven frames do not change the spacing.
            if (last && place.y + appendY > Space)
                place = last->localPosition() + Vector3(0, Space, 0);
            else
                place.y += appendY;
        }
        moved->setLocalPosition(place);
        last = moved;
        if (place.y >= point(m_ExitPos).y)
        {
            Recycle(item);
            // The next older message must not be measured against one that has left the column.
            last = nullptr;
        }
    }
}

void XAlert::StopAnim()
{
    // The others fade on their own.
    if (m_sequence && m_sequence->running())
    {
        m_sequence->Kill();
        // The item is recycled here because the completion of the killed animation is not relied
        // on. `m_sequence` belongs to the newest message, which is the last in the list.
        Recycle(m_ListItems.empty() ? nullptr : m_ListItems.back());
    }
    // `Update` now returns at once, so the close event is not raised for a column that was
    // stopped.
    m_IsUpdate = false;
    m_nextClick = 0;
    m_MsgQueue.clear();
    m_IsAnimLock = false;
    appendY = 0;
}

void XAlert::OnDestroy()
{
    StopAnim();
    // `StopAnim` ends only the newest animation. The fades of the older messages have to be killed
    // too, before their items are released.
    for (const Ref<AlertRenderer>& item : std::exchange(m_ListItems, {}))
        Tweens::Kill(item->canvasGroup);
    for (const Ref<AlertRenderer>& item : std::exchange(m_RecyclePool, {}))
        Tweens::Kill(item->canvasGroup);
    XView::OnDestroy();
    CodeToImage = nullptr;
    Drop(m_OnCloseFunLua);
}

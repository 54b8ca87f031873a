/*
 * Shows copies of effect templates over list items and reuses them. PlayAnim loads a missing
 * template first; PlayAnimEffect then starts the routine Play, which calls CreateItemAndPlay for
 * one index after another. Each copy is in the playing list of its effect until a timer or
 * StopAnim recycles it into the idle list, from which Take draws the next one. ClearAll destroys
 * the copies in both lists.
 */
#include "client/gui/lists/XListViewEffect.h"

#include "client/assets/AssetUtility.h"
#include "client/core/TimerManager.h"
#include "client/gui/base/TakeLiving.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/screen/XSortingOrder.h"
#include "engine/objects/MadeAtRuntime.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/LocalSpace.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER(XListViewEffect::EffectItem, Counted)
{
    c.Field<&XListViewEffect::EffectItem::TimeLife>("TimeLife", Marks::ReadWrite);
    c.Property<&XListViewEffect::EffectItem::go>("go");
    c.Property<&XListViewEffect::EffectItem::trans>("trans");
    c.Operation<&XListViewEffect::EffectItem::Init>("Init");
    c.Operation<&XListViewEffect::EffectItem::PlayAnim>("PlayAnim");
    c.Operation<&XListViewEffect::EffectItem::Recycle>("Recycle");
    c.Operation<&XListViewEffect::EffectItem::Destroy>("Destroy");
}

REGISTER(XListViewEffect, XView)
{
    c.Field<&XListViewEffect::m_EffectNameList>("m_EffectNameList", Marks::Content);
    c.Field<&XListViewEffect::isPrestrain>("isPrestrain");
    c.Field<&XListViewEffect::m_Template>("m_Template", Marks::Content);
    c.Property<&XListViewEffect::ListView>("ListView");
    c.Property<&XListViewEffect::EffectRoot>("EffectRoot");
    c.Operation<&XListViewEffect::PlayAnim>("PlayAnim");
    c.Operation<&XListViewEffect::StopAnim>("StopAnim");
    c.Operation<&XListViewEffect::LoadTemplateAsset>("LoadTemplateAsset", {nullptr});
    c.Operation<&XListViewEffect::ClearAll>("ClearAll");
    c.Operation<&XListViewEffect::Initialized>("Initialized");
    c.Operation<&XListViewEffect::PlayAnimEffect>("PlayAnimEffect");
    c.Operation<&XListViewEffect::CreateItemAndPlay>("CreateItemAndPlay");
}

void XListViewEffect::EffectItem::Init(SceneObject& copy)
{
    m_GameObject = &copy;
    m_Transform = copy.AddComponent<RectTransform>();
    // With anchors and pivot in the middle, the local position set by PlayAnim is that of the
    // copy's centre.
    for (auto set : {&RectTransform::setAnchorMin, &RectTransform::setAnchorMax, &RectTransform::setPivot})
        (m_Transform->*set)(Vector2(0.5f));
    m_Transform->SetLocal(m_Transform->localPosition(), c_identity, c_one);
    auto* order = copy.AddComponent<XSortingOrder>();
    order->setSortingOrder(1);
    order->UpdateSortingOrder();
}

void XListViewEffect::EffectItem::PlayAnim(float life, const RectTransform& item, const Transform& root,
                                           Action<EffectItem*> onRecycle)
{
    TimeLife = life;
    if (!m_GameObject)
        return;
    m_GameObject->SetActive(true);
    // Uses the centre of the item's rectangle, not its position, so the copy covers the item
    // whatever the item's pivot is.
    m_Transform->setLocalPosition(ConvertPoint({item.rect().center(), 0}, item, root));
    m_Transform->setSize(item.size());
    // The timer of an earlier run would otherwise recycle the copy in the middle of this one.
    TimerManager::DelTimer(m_TimeId);
    m_OnDelayRecycle = std::move(onRecycle);
    m_TimeId = TimerManager::AddTimer({this, &EffectItem::Recycle}, life, 1);
}

void XListViewEffect::EffectItem::Recycle()
{
    // The callback erases this item from the playing list before it adds it to the idle list. In
    // between, this may be the only reference to it.
    const Ref<EffectItem> self(this);
    m_OnDelayRecycle(this);
    if (m_GameObject)
        m_GameObject->SetActive(false);
}

void XListViewEffect::EffectItem::Stop()
{
    // Without this, the timer would recycle the item a second time and put it into the idle list
    // twice.
    TimerManager::DelTimer(m_TimeId);
    Recycle();
}

void XListViewEffect::EffectItem::Destroy()
{
    // Unlike Stop, this does not return the item to the idle list, so ClearAll can call it while
    // it walks through the lists.
    m_OnDelayRecycle = nullptr;
    TimerManager::DelTimer(m_TimeId);
    ::Destroy(m_GameObject);
}

void XListViewEffect::Start()
{
    Initialized();
}

void XListViewEffect::Initialized()
{
    if (isPrestrain)
        for (const std::string& name : m_EffectNameList)
            LoadTemplateAsset(name);
}

XListView* XListViewEffect::ListView()
{
    if (!m_ListView)
        m_ListView = GetComponent<XListView>();
    return m_ListView;
}

// Made on first use. Null as long as there is no list or the list has no content.
RectTransform* XListViewEffect::EffectRoot()
{
    RectTransform* content = ListView() ? ListView()->content() : nullptr;
    if (!m_EffectRoot && content)
    {
        m_EffectRoot = SceneObject::Make("__EffectRoot", content)->AddComponent<RectTransform>();
        m_EffectRoot->AddComponent<MadeAtRuntime>();
        // Opposite anchors without offsets stretch the root over the whole content, so it keeps up
        // when the content changes its size.
        m_EffectRoot->setAnchorMin({0, 0});
        m_EffectRoot->setAnchorMax({1, 1});
        m_EffectRoot->setOffsetMin({0, 0});
        m_EffectRoot->setOffsetMax({0, 0});
    }
    return m_EffectRoot;
}

void XListViewEffect::LoadTemplateAsset(const std::string& effectName, Action<> onLoaded)
{
    if (!effectName.empty())
        TimerManager::AddCoroutine(Load(effectName, std::move(onLoaded))); // hidden lists load, too
}

Ref<Routine> XListViewEffect::Load(std::string effectName, Action<> onLoaded)
{
    const Ref<XListViewEffect> self(this);
    // StopAnim raises m_stops. A load that began at 3 and finds 4 after its wait gives up: it
    // neither keeps the template nor calls onLoaded.
    const int stops = m_stops;
    const Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<SceneObject>(effectName);
    if (!loader)
        co_return;
    if (!loader->IsDone())
        co_await loader;
    if (!self || stops != m_stops)
        co_return;
    // It may have been requested twice.
    if (!m_DicEffect.contains(effectName))
    {
        // If the asset cannot be used, nothing is stored and onLoaded is not called, so a later
        // request tries again.
        const auto loaded = HeldAsset<SceneObject>::Of(*loader);
        if (!loaded)
            co_return;
        m_DicEffect[effectName].templateObject = loaded;
    }
    // Also reached when another request has stored the template in the meantime, so that each of
    // the two callers gets its call.
    onLoaded.Raise();
}

// With isPrestrain, a name that is not loaded yet is ignored. Otherwise the arguments are copied
// into the callback, as the load may end long after this call.
void XListViewEffect::PlayAnim(const std::string& effectName, const LuaTable& indexes, float lifeStep,
                               float timeStep)
{
    if (m_DicEffect.contains(effectName))
        PlayAnimEffect(effectName, indexes, lifeStep, timeStep);
    else if (!isPrestrain)
        LoadTemplateAsset(effectName, [=, this] { PlayAnimEffect(effectName, indexes, lifeStep, timeStep); });
}

void XListViewEffect::PlayAnimEffect(const std::string& effectName, const LuaTable& indexes, float lifeStep,
                                     float timeStep)
{
    std::vector<int> items;
    // Copies the indices out of the table, because the routine reads them over several frames.
    indexes.ForEach<int, int>([&](int, int index) { items.push_back(index); });
    StopRoutine(playCoroutine);
    // Kept even if the object is inactive and the routine cannot start yet; OnEnable starts it
    // then.
    playCoroutine = Play(effectName, std::move(items), lifeStep, timeStep);
    if (sceneObject()->activeInHierarchy())
        StartRoutine(playCoroutine);
}

void XListViewEffect::OnEnable()
{
    StartRoutine(playCoroutine); // requested while its page was hidden
}

Ref<Routine> XListViewEffect::Play(std::string effectName, std::vector<int> indexes, float lifeStep,
                                   float timeStep)
{
    for (const int index : indexes)
    {
        while (ListView() && ListView()->awaitsItem(index)) // the list has just been filled
            co_await NextFrame();
        CreateItemAndPlay(effectName, index, lifeStep);
        // An index without a visible item still takes its turn: for three indices and a step of
        // 0.1, the third starts after about 0.2 seconds even if the second showed nothing. With a
        // step of 0, items that are ready start in the same frame.
        if (timeStep != 0)
            co_await Seconds(timeStep);
    }
}

void XListViewEffect::CreateItemAndPlay(const std::string& effectName, int index, float lifeStep)
{
    auto effect = m_DicEffect.find(effectName);
    auto* shown = ListView() ? ListView()->GetItemRenderer(index) : nullptr;
    if (effect == m_DicEffect.end() || !shown || !shown->transform())
        return;
    const Ref<EffectItem> item = Take(effect->second);
    // Listed before it plays, so that StopAnim and ClearAll can find it from the start.
    effect->second.playing.push_back(item);
    item->PlayAnim(lifeStep, *shown->transform(), *EffectRoot(),
                   [this, effectName](EffectItem* ended)
                   {
                       Effect& from = m_DicEffect[effectName];
                       std::erase(from.playing, ended);
                       from.idle.emplace_back(ended);
                   });
}

Ref<XListViewEffect::EffectItem> XListViewEffect::Take(Effect& effect)
{
    // An idle copy is reused only if its object still exists. Otherwise a new one is instantiated
    // under the root.
    Ref<EffectItem> item = TakeLiving(effect.idle, [](const EffectItem& idle) { return idle.go(); });
    if (!item)
    {
        item = New<EffectItem>();
        item->Init(*Instantiate(effect.templateObject, EffectRoot()));
    }
    return item;
}

void XListViewEffect::StopAnim()
{
    StopAllRoutines();
    // Otherwise OnEnable would start the stopped animation again.
    playCoroutine = nullptr;
    ++m_stops;
    Tweens::Kill(transform());
    // Stop leads to the callback that erases the item from effect.playing, so the inner loop walks
    // over a copy of that list.
    for (const auto& [name, effect] : m_DicEffect)
        for (const Ref<EffectItem>& item : std::vector(effect.playing))
            item->Stop();
}

void XListViewEffect::ClearAll()
{
    if (m_Template && !m_Template->isTemplate()) // loaded templates are shared
        Destroy(m_Template);
    // The member is empty before the first copy is destroyed. The old map lives until the loop
    // ends, so the templates are released after their copies.
    for (const auto& [name, effect] : std::exchange(m_DicEffect, {}))
    {
        for (const Ref<EffectItem>& item : effect.playing)
            item->Destroy();
        for (const Ref<EffectItem>& item : effect.idle)
            item->Destroy();
    }
}

void XListViewEffect::OnDestroy()
{
    ClearAll();
    XView::OnDestroy();
}

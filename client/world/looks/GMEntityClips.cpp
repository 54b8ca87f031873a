// The clips that an entity's controllers lack are loaded when they are needed, and given back.

#include "client/assets/AssetUtility.h"
#include "client/assets/ClipSlot.h"
#include "client/avatar/parts/XAvatar.h"
#include "client/core/XLogger.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityDefine.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/OverrideController.h"
#include "engine/objects/Register.h"

using namespace RirUdero;
using AssetManagement::AssetUtility;
using AssetManagement::ClipSlot;

REGISTER(loadClipInfo)
{
    c.Field<&loadClipInfo::animator>("animator");
    c.Field<&loadClipInfo::clipName>("clipName");
    c.Field<&loadClipInfo::assetName>("assetName");
    c.Field<&loadClipInfo::action>("action");
    c.Field<&loadClipInfo::isNotClearLoad>("isNotClearLoad");
    c.Field<&loadClipInfo::isCache>("isCache");
}

REGISTER(cacheLoadClip)
{
    c.Field<&cacheLoadClip::animator>("animator");
    c.Field<&cacheLoadClip::clipName>("clipName");
    c.Field<&cacheLoadClip::clip>("clip");
}

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Operation<&E::Anim_LoadAnimationClipQueueAdd>("Anim_LoadAnimationClipQueueAdd");
    c.Operation<&E::LoadAnimatonClip>("LoadAnimatonClip");
    c.Operation<Overload<std::int32_t>(&E::Anim_GetAnimatorNameType)>("Anim_GetAnimatorNameType");
    c.Operation<[](E&, const AnimationController* controller)
                { return E::Anim_GetAnimatorNameType(controller); }>("Anim_GetAnimatorNameType");
}

// Clip names: a prefix for the character, the clip, ".anim"

/// Of the first filled slot, `slotName` or any for an empty one: its clip's name without that of the slot.
static std::string PrefixOf(const AnimationController* controller, std::string_view slotName)
{
    const auto* slots = controller ? dynamic_cast<OverrideController*>(controller->controller()) : nullptr;
    if (!slots)
        return {};
    for (const ClipOverride& slot : slots->GetOverrides())
    {
        if (!slot.clip || !slot.base || slot.base->name().empty() ||
            (!slotName.empty() && slot.base->name() != slotName))
            continue;
        std::string name = slot.clip->name();
        for (std::size_t at; (at = name.find(slot.base->name())) != name.npos;)
            name.erase(at, slot.base->name().size());
        return name;
    }
    return {};
}

std::string GMEntity::Anim_GetAnimatorNameType(const AnimationController* controller)
{
    return PrefixOf(controller, "base_stand");
}

std::string GMEntity::Anim_GetAnimatorNameType(std::int32_t partType) const
{
    return PrefixOf(Anim_GetAnimator(partType, 0), {});
}

// Clips that the body's controller needs after a trigger

void GMEntity::Anim_CheckAnimationClipIsNullEx(AnimationController& controller, Action<> retry,
                                               std::string lastName, float lastTime)
{
    m_clipCheck.Run(Anim_CheckClip(&controller, std::move(retry), std::move(lastName), lastTime));
}

Ref<Routine> GMEntity::Anim_CheckClip(Ref<AnimationController> controller, Action<> retry,
                                      std::string lastName, float lastTime)
{
    constexpr int c_frames = 50;
    for (int i = 0; i < c_frames; ++i)
    {
        co_await NextFrame();
        const std::string name = controller ? Anim_StateName(*controller, true) : std::string();
        if (name.empty())
            co_return;
        if (!Anim_GetAnimationClip(controller, name) && name != curLoadClipName)
        {
            Anim_LoadMissing(*controller, name, std::move(retry), lastName, lastTime);
            co_return;
        }
    }
}

void GMEntity::Anim_LoadMissing(AnimationController& controller, const std::string& clipName, Action<> retry,
                                const std::string& lastName, float lastTime)
{
    Uninstall_CacheLoadClips(cacheLoadClipArray);
    const std::optional<std::string> named = GMEntityDefine::GetEntityAnimationClipCfg(clipName);
    const std::string assetName = Anim_GetAnimatorNameType(&controller) + named.value_or(clipName) + ".anim";
    if ((!named && !AssetUtility::Contains(assetName)) ||
        (curLoadClipName == clipName && curLoadClipAssetName == assetName))
        return;
    m_clipLoad.Drop();
    controller.Play(lastName, 0, lastTime); // until it can go on
    curLoadClipName = clipName;
    curLoadClipAssetName = assetName;
    m_clipLoad.Run(LoadAnimatonClip(&controller, clipName, assetName, std::move(retry), false, true));
}

Ref<Routine> GMEntity::LoadAnimatonClip(Ref<AnimationController> animator, std::string clipName,
                                        std::string assetName, Action<> action, bool isQueue, bool isCache)
{
    std::string& currentClip = isQueue ? curLoadQueueClipName : curLoadClipName;
    std::string& currentAsset = isQueue ? curLoadQueueClipAssetName : curLoadClipAssetName;
    cacheLoadClip loaded{animator, clipName, {}};
    std::string error;
    co_await ClipSlot::Load(clipName, assetName, &loaded.clip, &error);
    if (!currentClip.empty() && currentClip != clipName && currentAsset != assetName)
        co_return; // another one is on its way by now
    currentClip.clear();
    currentAsset.clear();
    if (!error.empty())
        XLogger::WARNING_Format("XAvatarPart.LoadAnimatonClip load error name:{0}  loadAssetName:{1}  {2}",
                                clipName, assetName, error);
    if (!loaded.clip || !animator)
        co_return;
    AnimationClip* clip = loaded.clip;
    Clips& list = !isCache ? notCacheLoadClipArray : isQueue ? cacheLoadQueueClipArray : cacheLoadClipArray;
    const auto there =
        std::ranges::find_if(list, [&](const cacheLoadClip& entry)
                             { return entry.animator == animator && entry.clipName == clipName; });
    if (there == list.end())
        list.push_back(std::move(loaded));
    else
        *there = std::move(loaded);
    if (ClipSlot::Put(*animator, clipName, clip))
        action();
}

// Queue of clips that scripts load ahead

static std::int32_t s_number = 0; // of the last request

void GMEntity::Anim_LoadAnimationClipQueueAdd(AnimationController* animator, const std::string& clipName,
                                              const std::string& assetName, bool isNew, Action<> action,
                                              bool isCache, bool isNotClearLoad)
{
    if (!m_mainAvatar)
        return;
    if (isNew)
    {
        m_queueRunner.Drop();
        for (const std::string& name : std::vector(loadClipInfoQueue.mList))
            if (!loadClipInfoQueue[name].isNotClearLoad)
                loadClipInfoQueue.Remove(name);
        curLoadQueueClipAssetName.clear();
        curLoadQueueClipName.clear();
        if (isCache)
            Uninstall_CacheLoadClips(cacheLoadQueueClipArray);
    }
    AnimationController* body = Anim_GetAnimator(0, 0);
    if (!animator)
        animator = body;
    const bool isThere = animator && (animator != body || Anim_GetAnimationClip(animator, clipName));
    if (!isThere) // without a controller, the body that is still to come is meant
        loadClipInfoQueue.Set(clipName,
                              {animator, clipName, assetName, action, isNotClearLoad, isCache, ++s_number});
    if (!m_queueRunner.isRunning() && !loadClipInfoQueue.empty())
        m_queueRunner.Run(Anim_RunQueue());
    if (isThere)
        action();
}

Ref<Routine> GMEntity::Anim_RunQueue()
{
    while (!loadClipInfoQueue.empty())
    {
        loadClipInfo next = loadClipInfoQueue.GetValue(0);
        const bool isForBody = !next.animator;
        if (isForBody)
            next.animator = Anim_GetAnimator(0, 0);
        if (!next.animator)
        {
            co_await NextFrame();
            continue;
        }
        if (isForBody && Anim_GetAnimationClip(next.animator, next.clipName))
            next.action();
        else
        {
            curLoadQueueClipName = next.clipName;
            curLoadQueueClipAssetName = next.assetName;
            co_await LoadAnimatonClip(next.animator, next.clipName, next.assetName, next.action, true,
                                      next.isCache);
        }
        if (const loadClipInfo* there = loadClipInfoQueue.TryGet(next.clipName);
            there && there->number == next.number)
            loadClipInfoQueue.Remove(next.clipName);
    }
}

// Release of loaded clips

void GMEntity::Uninstall_CacheLoadClips(Clips& list)
{
    for (const cacheLoadClip& entry : std::exchange(list, {}))
        if (entry.animator)
            ClipSlot::Put(*entry.animator, entry.clipName, nullptr);
}

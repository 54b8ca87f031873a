/*
 * Loads and clears one level at a time, swaps animation clips into controllers, and repositions
 * the player. A level goes from LoadLevel through the loader's onComplete to OnLoadLevelDone,
 * where `s_loading` decides whether that completion still counts. Clips load in routines that run
 * on a component the caller names; a newer request for the same controller and slot stops the
 * older one, and `s_played` keeps the loaded clips held afterwards. Repositioning needs a
 * TinyGameManager instance that has a player.
 */
#include "client/minigame/TinyGameUtility.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/ClipSlot.h"
#include "client/core/XLogger.h"
#include "client/minigame/TBlockUtility.h"
#include "client/minigame/TPlayerEntity.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace TinyGame;
using namespace AssetManagement;

REGISTER(TinyGameUtility)
{
    using Utility = TinyGameUtility;
    c.Static<&Utility::onLoadLevelDone>("onLoadLevelDone");
    c.Static<&Utility::currentLevel>("currentLevel");
    c.Static<&Utility::currentNameLevel>("currentNameLevel");
    c.Static<&Utility::levelPositon>("levelPositon");
    c.Operation<&Utility::LoadLevel>("LoadLevel", {nullptr});
    c.Operation<&Utility::ClearLevel>("ClearLevel");
    c.Operation<&Utility::Log>("Log", {nullptr});
    c.Operation<&Utility::LoadAnimationClipAndAssignToOC>("LoadAnimationClipAndAssignToOC", {nullptr});
    // The four overloads share one script name; each `Overload` spells out the parameter types
    // because the bare method name would be ambiguous.
    c.Operation<Overload<>(&Utility::ResetPlayerPosition)>("ResetPlayerPosition");
    c.Operation<Overload<Vector2>(&Utility::ResetPlayerPosition)>("ResetPlayerPosition");
    c.Operation<Overload<Vector2, Vector2>(&Utility::ResetPlayerPosition)>("ResetPlayerPosition");
    c.Operation<Overload<float, Vector2, Vector2>(&Utility::ResetPlayerPosition)>("ResetPlayerPosition");
    c.Operation<&Utility::SetTranslationOffsetEx>("SetTranslationOffsetEx");
}

AssetInternalLoader* TinyGameUtility::LoadLevel(const std::string& relativePath, Action<> callback)
{
    // Must come before `s_loading` is set, since it resets that field. It also drops an older
    // pending load when the new one gives no loader.
    ClearLevel();
    onLoadLevelDone = std::move(callback);
    AssetInternalLoader* loader = AssetUtility::LoadAsset<SceneObject>(relativePath);
    s_loading = Ref(loader);
    if (loader) // others may wait for the same template
        loader->onComplete.Add(&TinyGameUtility::OnLoadLevelDone);
    else
        ::Log::Warning("[TinyGame][TinyGameUtility.OnLoadLevelDone]Fail to load level: " + relativePath);
    return loader;
}

// If level A is still loading when B is requested, `s_loading` holds B, so A's completion returns
// here without creating anything.
void TinyGameUtility::OnLoadLevelDone(AssetInternalLoader* loader)
{
    // Two levels could never both be cleared.
    if (s_loading != loader)
        return;
    // Cleared before the level is created: if the handler sits twice on the same loader, the
    // second call fails the comparison above and no second level appears.
    s_loading = nullptr;
    if (!loader->Error().empty())
        return ::Log::Warning("[TinyGame][TinyGameUtility.OnLoadLevelDone]Fail to load level: " +
                              loader->assetName());
    auto* level = loader->Instantiate<SceneObject>();
    if (!level)
        return ::Log::Warning("[TinyGame][TinyGameUtility.OnLoadLevelDone]Fail to load level: " +
                              loader->assetName());
    level->transform()->setPosition(levelPositon);
    currentLevel = Ref(level);
    currentNameLevel = loader->assetName();
    // Raised last, so the callback can already read the level, its name and its position. The
    // failure paths above return without raising it.
    onLoadLevelDone.Raise();
}

void TinyGameUtility::ClearLevel()
{
    s_loading = nullptr;
    if (currentLevel)
        AssetUtility::DestroyAsset(currentLevel);
    currentLevel = nullptr;
    currentNameLevel = std::string();
}

void TinyGameUtility::Log(const std::string& message, Object*)
{
    if (TinyGameManager::debug)
        ::Log::Info(message);
}

/// Clips that controllers play, by controller and slot: each is held for as long as its controller lives.
static State<
    std::map<std::pair<int, std::string>, std::pair<Ref<AnimationController>, HeldAsset<AnimationClip>>>>
    s_played;

// The parameters are taken by value because the routine outlives the call that creates it.
static Ref<Routine> LoadClip(Ref<AnimationController> animator, std::string clipName, std::string assetName,
                             Action<> callback)
{
    HeldAsset<AnimationClip> clip;
    std::string error;
    co_await ClipSlot::Load(clipName, assetName, &clip, &error);
    // The controller may have been destroyed during the wait. An empty or unknown asset name
    // leaves the slot as it is, but the callback below still runs.
    if (animator && !assetName.empty() && AssetUtility::Contains(assetName))
    {
        ClipSlot::Put(*animator, clipName, clip);
        std::erase_if(s_played, [](const auto& played) { return !played.second.first; });
        // Replaces the entry for this slot only after Put has installed the new clip, so the
        // previous clip stays held until then.
        s_played[{animator->id(), clipName}] = {animator, clip};
    }
    try
    {
        callback();
    }
    catch (const std::exception& problem)
    {
        XLogger::ERROR(std::string("TinyGame.TinyGameUtility.LoadAnimatonClip:") + problem.what());
    }
}

void TinyGameUtility::LoadAnimationClipAndAssignToOC(Component* coroutineTarget,
                                                     AnimationController* animator, std::string clipName,
                                                     std::string overrideClipName, Action<> callback)
{
    if (!TinyGameManager::instance || !coroutineTarget || !animator)
        return;
    // Finished routines go first, so an entry found below belongs to a load that has not ended.
    // Stopping it keeps an older clip from arriving late and replacing the newer one.
    std::erase_if(m_LoadingOverrideClip.stored(), [](const auto& known) { return known.second->done(); });
    Ref<Routine>& loading = m_LoadingOverrideClip[std::to_string(animator->id()) + clipName];
    if (loading)
        loading->Stop();
    loading = LoadClip(animator, std::move(clipName), std::move(overrideClipName), std::move(callback));
    coroutineTarget->StartRoutine(loading);
}

void TinyGameUtility::ResetPlayerPosition(float floorCheckRange, Vector2 floorCheckOffset, Vector2 offset)
{
    TinyGameManager* manager = TinyGameManager::instance;
    TPlayerEntity* player = manager ? manager->player() : nullptr;
    if (!player)
        return;
    player->ClearTweenerPosY();
    player->ResetCheckOutOfSight();

    const Vector3 position = player->transform()->position();
    // The ray starts above the player and reaches a tenth of the range below it. With range 100,
    // no check offset and the player at y = 3, it runs from 103 down to -7.
    const Vector2 from = Vector2(position) + Vector2(0, floorCheckRange) + floorCheckOffset;
    const RaycastHit2D floor =
        Physics2D::Raycast(from, {0, -1}, floorCheckRange * 1.1f, TBlockUtility::FloorLayer());
    // Used when the ray finds no floor or the player has no capsule: the camera's spot, or else
    // the player's present position.
    Vector2 target = manager->cameraSpot ? Vector2(manager->cameraSpot->position()) : Vector2(position);
    if (floor.collider && player->capsuleCollider2d)
        target = floor.point + player->capsuleCollider2d->offset() +
                 Vector2(0, player->capsuleCollider2d->size().y * 0.5f);
    // The caller's offset applies to the fallback too, and z becomes 0.
    const Vector3 place(target + offset, 0);
    player->transform()->setPosition(place);
    if (manager->cameraSpot)
        manager->cameraSpot->setPosition(place);
    player->CameraSpotOffset = place;
}

void TinyGameUtility::SetTranslationOffsetEx(ParentConstraint* parentConstraint, std::int32_t index,
                                             Vector3 value)
{
    if (parentConstraint && index >= 0 && index < parentConstraint->sourceCount())
        parentConstraint->SetPositionOffset(index, value);
}

/*
 * Each bar places itself over its target in LateUpdate, turns with the scene camera, and fades and
 * scales by distance. SetTarget also enters the bar in the manager's list or takes it out, so that
 * Start and Stop can show or hide the listed bars together. Separately, a shared map holds the
 * point from which floating texts rise for each fighting id; AddItem has to fill it before GetBone
 * can answer.
 */
#include "client/fight/texts/EntityHead.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;

REGISTER(EntityHead, Component)
{
    using H = EntityHead;
    c.Static<&H::FADE_DISTANCE>("FADE_DISTANCE");
    c.Static<&H::FADE_THRESHOLD>("FADE_THRESHOLD");
    c.Static<&H::sizeMax>("SIZE_MAX");
    c.Static<&H::SIZE_THRESHOLD>("SIZE_THRESHOLD");
    c.Field<&H::UICamera>("UICamera");
    c.Field<&H::SceneCamera>("SceneCamera");
    c.Field<&H::fill>("progress_img");
    c.Field<&H::trail>("progress_tween_img");
    c.Field<&H::marker>("progress_hit_img");
    c.Field<&H::bshow>("bshow");
    c.Field<&H::tweenSpeed>("tweenSpeed");
    c.Field<&H::offSet>("offSet");
    c.Field<&H::belongType>("belongType");
    c.Field<&H::duration>("duration");
    c.Field<&H::autoSize>("autoSize");
    c.Field<&H::minSize>("minSize");
    c.Field<&H::auSize>("auSize");
    c.Property<&H::target, &H::SetTarget>("target");
    c.Operation<&H::SetTarget>("SetTarget");
    c.Operation<&H::SetShare>("SetValue", {true});
    c.Operation<&H::SetCurMax>("SetCurMax", {true, false});
    c.Operation<&H::Hide>("Hide");
    c.Operation<&H::Show>("Show");
    c.Operation<&H::IsInSceneView>("IsInSceneView");
    c.Operation<&H::GetParentRTS>("GetParentRTS");
    // No effect: the camera is read in each frame, and the bar steps by itself.
    c.Operation<[](H&) {}>("ClearSceneCameraTs");
    c.Operation<[](H&, float, float) {}>("UpdateEx");
}

void EntityHead::OnCreate()
{
    mCanvasGroup = EngineExtension::TryAddComponent<CanvasGroup>(*sceneObject());
}

/// Anchor of the entity that a point belongs to.
static Transform* AnchorOf(const Transform& point)
{
    // The search starts at the point itself and climbs, so the nearest level that has an anchor
    // wins.
    for (const Transform* at = &point; at; at = at->parent())
        if (Transform* anchor = at->Find(EntityHeadBarBones::c_anchor))
            return anchor;
    return nullptr;
}

void EntityHead::SetTarget(Transform* targ)
{
    m_target = targ;
    // Looked up now, since a target that is gone has no parents left to climb.
    m_anchor = targ ? AnchorOf(*targ) : nullptr;
    if (targ)
        EntityHeadManager::instance()->AddItem(this);
    else
        EntityHeadManager::instance()->RmoveItem(this);
}

// LateUpdate leaves a hidden bar where it is, so it has to be moved out of sight here. Show only
// sets the flag; the next LateUpdate brings the bar back.
void EntityHead::Hide()
{
    constexpr Vector3 c_away(-5000, 0, 0);
    transform()->setLocalPosition(c_away);
    bshow = false;
}

RectTransform* EntityHead::GetParentRTS() const
{
    return dynamic_cast<RectTransform*>(transform()->parent());
}

void EntityHead::SetCurMax(float cur, float max, bool isTween, bool force)
{
    if (cur == curValue && max == maxValue)
        return;
    curValue = cur;
    maxValue = max;
    // This lies far outside 0 to 1, so the share that is set next differs from it.
    if (force)
        share = -1000;
    SetShare(max == 0 ? 0 : cur / max, isTween);
}

void EntityHead::LateUpdate()
{
    if (!bshow || !target() || !SceneCamera)
        return;
    const Vector3 place = target()->position();
    const Transform& eye = *SceneCamera->transform();
    Follow(tweenSpeed, static_cast<float>(Clock::deltaTime()));
    transform()->setPosition(place);
    // Has to follow the world position, which would overwrite it. The offset counts in the
    // parent's units.
    transform()->setLocalPosition(transform()->localPosition() + offSet);
    transform()->setRotation(LookRotation(eye.forward()));

    const float distance = glm::distance(eye.position(), place);
    // With 30.6 and 0.1, a bar at 35.6 units has alpha 0.5, and from 40.6 on it is invisible.
    mCanvasGroup->alpha = Clamp01(1 - FADE_THRESHOLD * std::max(0.0f, distance - FADE_DISTANCE));
    // Growth with distance offsets the perspective: 10 units give scale 1. From 18 units on it
    // stays at 1.8, and the bar looks smaller the farther it is.
    transform()->setLocalScale(Vector3(std::min<float>(sizeMax, distance * SIZE_THRESHOLD)));
}

bool EntityHead::IsInSceneView() const
{
    if (!target() || !SceneCamera)
        return false;
    // A point behind the camera can also fall between 0 and 1, hence the test of z.
    const Vector3 place = SceneCamera->WorldToViewportPoint(target()->position());
    return place.z > 0 && place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1;
}

// Manager of all heads

REGISTER(EntityHeadManager, Counted)
{
    using M = EntityHeadManager;
    c.Property<&M::instance>("instance");
    c.Operation<&M::Start>("Start");
    c.Operation<&M::Stop>("Stop");
    c.Operation<&M::AddItem>("AddItem");
    c.Operation<&M::RmoveItem>("RmoveItem");
    c.Operation<&M::RemoveAll>("RemoveAll");
    c.Operation<[](M&, float, float) {}>("UpdateEx"); // the bars step by themselves
}

EntityHeadManager* EntityHeadManager::instance()
{
    static State<Ref<EntityHeadManager>> s_instance;
    if (!s_instance)
        s_instance = New<EntityHeadManager>();
    return s_instance;
}

void EntityHeadManager::AddItem(EntityHead* bar)
{
    if (bar && std::ranges::find(totalBars, bar, &Ref<EntityHead>::get) == totalBars.end())
        totalBars.emplace_back(bar);
}

void EntityHeadManager::RmoveItem(EntityHead* bar)
{
    std::erase_if(totalBars, [&](const Ref<EntityHead>& known) { return !known || known == bar; });
}

void EntityHeadManager::RemoveAll()
{
    // Bars are only forgotten here, not hidden: they keep their targets and go on drawing, but
    // Start and Stop no longer reach them.
    std::erase_if(totalBars, [](const Ref<EntityHead>& bar) { return !bar || bar->belongType != 0; });
}

void EntityHeadManager::Start()
{
    for (const Ref<EntityHead>& bar : totalBars)
        if (bar)
            bar->Show();
}

void EntityHeadManager::Stop()
{
    for (const Ref<EntityHead>& bar : totalBars)
        if (bar)
            bar->Hide();
}

// Anchors of floating texts

State<std::unordered_map<std::string, EntityHeadBarBones::Point>> EntityHeadBarBones::totalBones;

void EntityHeadBarBones::AddItem(const std::string& combinedId, Transform* anchor, Transform* bone)
{
    // A new id gets an empty point, which is then filled. A point whose anchor is gone is replaced
    // together with its bone.
    Point& known = totalBones[combinedId];
    if (!known.anchor)
        known = {anchor, bone};
}

void EntityHeadBarBones::RemoveItem(const std::string& combinedId, const Transform* anchor)
{
    if (const auto found = totalBones.find(combinedId);
        found != totalBones.end() && found->second.anchor == anchor)
        totalBones.erase(found);
}

Transform* EntityHeadBarBones::GetBone(const std::string& combinedId)
{
    const auto found = totalBones.find(combinedId);
    if (found == totalBones.end())
        return nullptr;
    // The bone has to be below the anchor's parent. Without an anchor the result is null, even if
    // the bone still exists.
    const auto& [anchor, bone] = found->second;
    // A pooled skeleton may belong to another entity by now.
    return bone && anchor && bone->IsChildOf(anchor->parent()) ? bone : anchor;
}

/*
 * Keeps a display over an entity by following one of its bones, and drives the bar, distance text
 * and node fades of its template. Setting a bone stores an anchor and resolves it to a target;
 * Update resolves it again once the target has been destroyed, then places and scales the display
 * in the world or on the screen. A hidden display is not switched off but moved far away, and
 * Update does not place it until it is visible again. The bar's images are found when the template
 * has loaded, so they are null before that and after Dispose.
 */
#include "client/world/displays/EntityHUDObject.h"

#include "client/avatar/parts/XAvatar.h"
#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/ScreenPoints.h"

using namespace RirUdero;

REGISTER(EntityHUDObject, HUDObject)
{
    using E = EntityHUDObject;
    c.Constructor<std::string, std::int32_t, std::int32_t>();
    c.Static<&E::FADE_DISTANCE>("FADE_DISTANCE");
    c.Static<&E::FADE_THRESHOLD>("FADE_THRESHOLD");
    c.Static<&E::SIZE_THRESHOLD>("SIZE_THRESHOLD");
    c.Static<&E::sizeMax>("SIZE_MAX");
    c.Field<&E::autoSize>("autoSize");
    c.Field<&E::minSize>("minSize");
    c.Field<&E::entityId>("entityId");
    c.Field<&E::cacheTime>("cacheTime");
    c.Field<&E::is2DHUD>("is2DHUD");
    c.Field<&E::UICamera>("UICamera");
    c.Field<&E::SceneCamera>("SceneCamera");
    c.Field<&E::progressTweenSpeed>("progressTweenSpeed", Marks::Read);
    c.Property<&E::isVisible>("isVisible");
    c.Property<&E::isCullingVisible>("isCullingVisible");
    c.Property<&E::hpValue>("hpValue");
    c.Property<&E::progressImg>("progressImg");
    c.Property<&E::progressTweenImg>("progressTweenImg");
    c.Property<&E::progressHitImg>("progressHitImg");
    c.Property<&E::distanceTxt>("distanceTxt");
    c.Property<&E::progressHitTs>("progressHitTs");
    c.Property<&E::progressWidth>("progressWidth");
    c.Operation<&E::IsVisible>("IsVisible");
    c.Operation<&E::SetVisible>("SetVisible");
    c.Operation<&E::SetCullingVisible>("SetCullingVisible");
    c.Operation<&E::RefreshVisible>("RefreshVisible");
    c.Operation<&E::TryGetVaildHUDBone>("TryGetVaildHUDBone");
    c.Operation<&E::SetTargetBoneName>("SetTargetBoneName");
    c.Operation<&E::SetTargetBoneName2>("SetTargetBoneName2");
    c.Operation<&E::SethpBarValue>("SethpBarValue");
    c.Operation<&E::SethpBarAsset>("SethpBarAsset");
    c.Operation<&E::SetDistancetxt>("SetDistancetxt");
    c.Operation<&E::SetNodeAlpha>("SetNodeAlpha");
    c.Operation<&E::SetNodeFade>("SetNodeFade");
    c.Operation<&E::ReleasePool>("ReleasePool");
    c.Operation<&E::GetParentRTS>("GetParentRTS");
}

// The counter is raised before use, so the first display gets the number 1 and later ones do not
// repeat it.
EntityHUDObject::EntityHUDObject(std::string templateAsset, std::int32_t kind, std::int32_t slot)
    : HUDObject("EntityHUDObject", std::move(templateAsset), kind, slot, ++s_GUID.stored())
    , UICamera(XCamera::guiCamera())
    , SceneCamera(XCamera::mainCamera())
{
    fadeSpeed = 7;
}

// Template

void EntityHUDObject::OnLoadComplete()
{
    Transform& view = *viewTransform();
    // Gives null when the template has no node at the path, so a template without a bar still
    // loads.
    const auto bar = [&](const char* path)
    {
        Transform* node = view.Find(path);
        return node ? node->sceneObject()->GetComponent<XGUI::XImage>() : nullptr;
    };
    m_bar.fill = bar("bar/progress_img");
    m_bar.trail = bar("bar/progress_tween_img");
    const Transform* hit = view.Find("bar/progress_img/progress_hit_img");
    if (Image* marker = hit ? hit->sceneObject()->GetComponent<Image>() : nullptr)
    {
        // Keeps masks above the marker from cutting it off where it reaches over the edge of the
        // bar.
        marker->setMaskable(false);
        m_bar.marker = marker;
    }
    m_bar.Begin(m_bar.share); // scripts may have set it before
    // Templates made for fights have a bar that follows a target by itself.
    if (const Class* head = Class::Find("VIrad::Scene::EntityHead"))
        ::Destroy(view.sceneObject()->GetComponent(*head));
    // Comes last, so that the manager meets a display whose bar is already connected.
    GMEntityManager::HUD_OnLoadCompleteHUDObject(*this);
}

void EntityHUDObject::Dispose()
{
    // The references go before the base class disposes of the view they point into. Clearing the
    // distance text also lets SetDistancetxt search again in a later view.
    m_bar.fill = m_bar.trail = m_bar.marker = nullptr;
    m_distanceTxt = nullptr;
    HUDObject::Dispose();
}

// Returns the display to a neutral state for its next entity. The anchor is kept, but it is not
// looked up again: a target set to null has no handle, and Update calls FindBone just for a target
// that had one.
void EntityHUDObject::ReleasePool()
{
    target = nullptr;
    alpha = 1;
    m_bar.Begin(1);
    enabledNullOffset = false;
    m_Offset = c_zero;
    delayShowTime = 0;
    if (m_canvasGroup)
        m_canvasGroup->alpha = 0;
    entityId = -1;
    // Written directly rather than through SetVisible, so no refresh runs here.
    m_isVisible = true;
    DropLoad();
}

// Visibility

void EntityHUDObject::SetVisible(bool visible)
{
    // The exchange yields the old value, so setting the same state twice costs nothing.
    if (std::exchange(m_isVisible, visible) != visible)
        RefreshVisible();
}

void EntityHUDObject::SetCullingVisible(bool visible)
{
    if (std::exchange(m_isCullingVisible, visible) != visible)
        RefreshVisible();
}

// Works in one direction: it moves a display away that should not be seen. A display that becomes
// visible is brought back by the next Update that places it.
void EntityHUDObject::RefreshVisible()
{
    constexpr Vector3 c_away(-5000, 0, 0);
    if (!(IsVisible() && isTargetThere()) && transform())
        transform()->setLocalPosition(c_away);
}

/// Returns false without a target, and while the target is cached with its entity.
bool EntityHUDObject::isTargetThere() const
{
    // An inactive target still counts while the manager knows its entity. The anchor's id is used
    // instead of entityId, because SetTargetBoneName2 can follow a different entity.
    return target &&
           (target->sceneObject()->activeInHierarchy() || GMEntityManager::GetEntity(m_anchor.entityId));
}

// Target

Transform* EntityHUDObject::TryGetVaildHUDBone(GMEntity* entity, std::int32_t partType,
                                               const std::string& boneName)
{
    if (!entity)
        return nullptr;
    Transform* bone = entity->Utility_GetBoneByPart(partType, boneName, true);
    // A part that lacks the bone falls back to the default bone of part -1. For -1 and the body
    // type there is no second search, and the caller gets null.
    if (!bone && partType != -1 && partType != XAvatar::bodyType)
        bone = entity->Utility_GetBoneByPart(-1, GMEntityManager::defaultHUDBoneName, true);
    return bone;
}

void EntityHUDObject::SetTargetBoneName(std::optional<std::string> boneName, std::int32_t partType)
{
    // Uses the entityId held at this moment, so that has to be set first.
    SetTargetBoneName2(entityId, std::move(boneName), partType);
}

void EntityHUDObject::SetTargetBoneName2(std::int32_t otherId, std::optional<std::string> boneName,
                                         std::int32_t partType)
{
    GMEntity* entity = GMEntityManager::GetEntity(otherId);
    // An unknown entity leaves the former anchor and target in place.
    if (!entity)
        return;
    // No name and an empty name differ: no name asks for the default bone, while an empty one
    // follows the entity's own transform.
    m_anchor = {otherId, partType, boneName.value_or(GMEntityManager::defaultHUDBoneName)};
    Transform* bone = m_anchor.bone.empty() ? nullptr : TryGetVaildHUDBone(entity, partType, m_anchor.bone);
    // True when a bone was asked for but not found. Update_3D then uses the offset meant for a
    // missing bone, as the entity's transform is followed instead.
    enabledNullOffset = !bone && !m_anchor.bone.empty();
    target = bone ? bone : entity->transform();
}

void EntityHUDObject::FindBone()
{
    // The name is copied into the parameter before the anchor is overwritten, so passing the
    // anchor's own members is sound. If the entity is gone, the target stays destroyed and the
    // next Update tries again.
    SetTargetBoneName2(m_anchor.entityId, m_anchor.bone, m_anchor.partType);
}

// Frame update

void EntityHUDObject::Update()
{
    // A null target with a handle was destroyed, while one without a handle was never set or was
    // released.
    if (!target && target.handle()) // destroyed with the body or the entity
        FindBone();
    if (!isTargetThere())
        return RefreshVisible();
    if (!viewGameObject() || !IsVisible() || !transform())
        return;
    const GMEntity* entity = GMEntityManager::GetEntity(entityId);
    const auto hidden = std::int32_t(EntityVisibleTag::MaxCount) | std::int32_t(EntityVisibleTag::Shielding);
    // Implies that the entity exists. Update_2D and Update_3D rely on this when they use the
    // entity for a height above 0; a height of 0 means it is not hidden.
    const bool isHidden = entity && (entity->visibleTag() & hidden);
    if (is2DHUD)
        Update_2D(entity, isHidden ? GMEntityManager::headHud2d_onCull_posY.stored() : 0);
    else
        Update_3D(entity, isHidden ? GMEntityManager::headHud_onCull_posY.stored() : 0);
    Fade();
    UpdateProgress();
    CalculateDistance(entity);
}

// Stands the display at the target, or above the entity's own position while the entity is hidden,
// when its bones are not used. The offset for a missing bone goes before both other offsets.
void EntityHUDObject::Update_3D(const GMEntity* entity, float hiddenHeight)
{
    const Camera* seer = camera();
    if (!seer)
        return;
    const bool isHidden = hiddenHeight > 0;
    const Vector3 over = c_up * hiddenHeight;
    const Transform& at = isHidden ? *entity->transform() : *target;
    const Vector3 seen = isHidden ? entity->localPosition() + over : at.position();
    Place(at, enabledNullOffset ? m_TargetNullOffeset : isHidden ? over : m_Offset, *seer);
    const float depth = seer->transform()->InverseTransformPoint(seen).z;
    // Scaling with depth keeps the size on the screen constant up to the limit. With the initial
    // values, a depth of 10 gives 1.2, and from 27 on the scale stays at 3.24, so the display then
    // shrinks with distance.
    transform()->setLocalScale(Vector3(std::min<float>(sizeMax, depth * SIZE_THRESHOLD)));
}

void EntityHUDObject::Update_2D(const GMEntity* entity, float hiddenHeight)
{
    // Fetched again here because GetScreenPos uses this camera without a test of its own.
    if (!SceneCamera)
        SceneCamera = XCamera::mainCamera();
    const Camera* seer = camera();
    if (!SceneCamera || !seer)
        return;
    const Vector3 seen =
        hiddenHeight > 0 ? entity->localPosition() + c_up * hiddenHeight : target->position();
    transform()->setLocalPosition(GetScreenPos(seen));
    transform()->setLocalRotation(c_identity);

    // A little tolerance behind the camera plane; further back the size stays 0 and the display
    // vanishes.
    constexpr float c_behind = -0.1f;
    const float depth = seer->transform()->InverseTransformPoint(seen).z;
    float size = 0;
    if (depth >= c_behind)
    {
        size = GMEntityManager::headHud2d_Multipler;
        // Full size holds up to the depth at which the 3D scale would reach it, plus an offset.
        // With a size of 1.2, a threshold of 0.12, no offset and a multiplier of 1, that is 10
        // units; at 15 the size is 0.6 and at 20 it is 0.
        const float beyond = depth - (size / SIZE_THRESHOLD + GMEntityManager::headHud2d_DistanceOffset);
        size -= std::max(beyond, 0.0f) * SIZE_THRESHOLD * GMEntityManager::headHud2d_sizeThresholdMultipler;
    }
    transform()->setLocalScale(Vector3(std::max(size, 0.0f)));
}

RectTransform* EntityHUDObject::GetParentRTS() const
{
    return transform() ? dynamic_cast<RectTransform*>(transform()->parent()) : nullptr;
}

Vector3 EntityHUDObject::GetScreenPos(Vector3 pos) const
{
    const RectTransform* parent = GetParentRTS();
    // Without a camera or parent to convert with, the display gets a fixed place instead of a
    // wrong one.
    if (!UICamera || !parent)
        return {0, 1000, 0};
    // Goes through viewport coordinates, which run from 0 to 1, so the two cameras may cover
    // different pixel areas.
    const Vector3 viewport = SceneCamera->ScreenToViewportPoint(SceneCamera->WorldToScreenPoint(pos));
    Vector2 local(0);
    ScreenPoints::ToLocal(*parent, Vector2(UICamera->ViewportToScreenPoint(viewport)), UICamera, local);
    const Vector3 offset = Offset();
    return {offset.x + local.x, offset.y + local.y, 0};
}

// Bars

void EntityHUDObject::SethpBarValue(float value, bool isTween)
{
    m_bar.SetShare(value, isTween);
}

// An empty name keeps the present sprite. Before the template has loaded there are no images, and
// the names are not remembered for later.
void EntityHUDObject::SethpBarAsset(const std::string& assetName, const std::string& assetName2)
{
    if (progressImg() && !assetName.empty())
        progressImg()->setSpriteAssetName(assetName);
    if (progressTweenImg() && !assetName2.empty())
        progressTweenImg()->setSpriteAssetName(assetName2);
}

void EntityHUDObject::UpdateProgress()
{
    // Runs from Update after its early returns, so the second bar stands still while the display
    // is hidden.
    m_bar.Follow(progressTweenSpeed, static_cast<float>(Clock::deltaTime()));
}

// Other widgets of the template

Transform* EntityHUDObject::Node(const std::string& path) const
{
    return viewTransform() ? viewTransform()->Find(path) : nullptr;
}

void EntityHUDObject::SetDistancetxt(const std::string& txtpath)
{
    // The first text found is kept, and later paths are ignored until Dispose clears it.
    const Transform* node = txtpath.empty() || m_distanceTxt ? nullptr : Node(txtpath);
    if (node)
        m_distanceTxt = node->sceneObject()->GetComponent<XGUI::XTextMesh>();
}

void EntityHUDObject::CalculateDistance(const GMEntity* entity)
{
    const GMEntity* local = GMEntityManager::localEntity();
    // An inactive text is skipped, which saves building a string on each frame.
    if (m_distanceTxt && m_distanceTxt->sceneObject()->activeSelf() && entity && local)
        m_distanceTxt->setText(ToText(glm::distance(entity->worldPosition(), local->worldPosition())));
}

void EntityHUDObject::SetNodeAlpha(const std::string& path, float value)
{
    if (const Transform* node = Node(path))
        EngineExtension::TryAddComponent<CanvasGroup>(*node->sceneObject())->alpha = Clamp01(value);
}

void EntityHUDObject::SetNodeFade(const std::string& path, float value, float time)
{
    const Transform* node = Node(path);
    if (!node)
        return;
    const Ref<SceneObject> object = node->sceneObject();
    // Switched on before the fade starts, as an inactive node would not show it.
    if (value > 0)
        object->SetActive(true);
    auto* group = EngineExtension::TryAddComponent<CanvasGroup>(*object);
    // Has to come before the new tween is made: it stops an earlier fade from writing the same
    // alpha, and afterwards it would stop the new one too.
    Tweens::Kill(group);
    // The time is that of a full fade from 0 to 1, and a shorter way takes its share: from 0.75 to
    // 0.25 with a time of 2 lasts 1 second.
    const Ref<Tween> fade = Tweens::Alpha(*group, value, std::abs(group->alpha - value) * time);
    if (value <= 0)
        fade->onComplete.Add(
            [object]
            {
                // The node may have been destroyed while the fade ran.
                if (object)
                    object->SetActive(false);
            });
}

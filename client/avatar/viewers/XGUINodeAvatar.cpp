/*
 * Shows one character on a canvas by hanging it below the widget's own transform. Get has to come
 * first: it runs SetUp, which builds an XAvatar object with a Pivot below it and makes the
 * character there, and until then the placement calls return without effect. Parts arrive later
 * through OnPartComplete, which gives them light, layer, sorting order and animators and then
 * tells the callbacks. The order among the widgets is sortingOrder plus that of the canvas, and
 * animation values pass through m_Animators under the tag of the part's type.
 */
#include "client/avatar/viewers/XGUINodeAvatar.h"

#include "client/avatar/viewers/FigureMembers.h"
#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/gui/touch/XTouchClick.h"
#include "engine/animation/SpringManager.h"
#include "engine/device/Screen.h"
#include "engine/objects/Layers.h"
#include "engine/physics/Physics.h"

using namespace XGUI;
using RirUdero::PartControllers;

REGISTER(XGUINodeAvatar, XView)
{
    using Node = XGUINodeAvatar;
    RegisterFigure(c);
    c.Operation<&Node::Get>("Get");
    c.Field<&Node::isCustomRotation>("isCustomRotation");
    c.Field<&Node::sortingOrder>("sortingOrder");
    c.Field<&Node::avatarLightDir>("avatarLightDir");
    c.Field<&Node::isUseSpring>("isUseSpring");
    c.Field<&Node::uiCfgName>("uiCfgName");
    c.Property<[](const Node& self) { return self.iscombination; },
               [](Node& self, bool value) { self.iscombination = value; }>("iscombination");
    c.Property<&Node::isShadows, &Node::setIsShadows>("isShadows");
    c.Property<&Node::canvas>("canvas");
    c.Property<&Node::xTouchRotTarget>("xTouchRotTarget");
    c.Operation<&Node::SetAvatarInfo>("SetAvatarInfo", {""});
    c.Operation<&Node::SetOtherAvatarInfo>("SetOtherAvatarInfo");
    c.Operation<&Node::SetPartScale>("SetPartScale");
    c.Operation<&Node::SetPartPositionOffset>("SetPartPositionOffset");
    c.Operation<&Node::SetSaturation>("SetSaturation");
    c.Operation<&Node::ClearAvatar>("ClearAvatar");
    c.Operation<&Node::SetAvatarTransform>("SetAvatarTransform");
    c.Operation<&Node::SetAvatarPosition>("SetAvatarPosition");
    c.Operation<&Node::SetAvatarRotation>("SetAvatarRotation");
    c.Operation<&Node::SetAvatarScale>("SetAvatarScale");
    c.Operation<&Node::UpdatePartsOrder>("UpdatePartsOrder");
    c.Operation<&Node::SetDragTarget>("SetDragTarget");
    c.Operation<&Node::GetAnimations>("GetAnimations");
    c.Operation<&Node::Anim_PlayQueue>("Anim_PlayQueue");
    c.Operation<&Node::PlayActionAnim>("PlayActionAnim");
    c.Operation<&Node::Anim_SetFloat>("Anim_SetFloat");
    c.Operation<&Node::Anim_SetTrigger>("Anim_SetTrigger");
    c.Operation<&Node::Anim_IsAnimationClipExist>("Anim_IsAnimationClipExist");
    c.Operation<&Node::SetClickAvatar>("SetClickAvatar");
    c.Operation<&Node::SetSpringBoneLoadDone>("SetSpringBoneLoadDone");
    c.Operation<&Node::SpringBoneLoadDone>("SpringBoneLoadDone");
    // A second script name for the same method: it fires the callback and touches no bones.
    c.Operation<&Node::SpringBoneLoadDone>("UpdateSpringBone");
    c.Operation<&Node::DisableAvatarSpringBone>("DisableAvatarSpringBone");
    c.Callback<&Node::onBodyLoadDone>("onBodyLoadDone");
    c.Callback<&Node::onPartLoadDone>("onPartLoadDone");
    c.Callback<&Node::onSpringBoneLoadDone>("onSpringBoneLoadDone");
    c.Callback<&Node::onPosChange>("onPosChange");
    c.Callback<&Node::onAnimQueuePlayDone>("onAnimQueuePlayDone");
}

// Sets the view up on first use. The flag is raised before SetUp runs, so later calls return the
// same view without building again; ClearAvatar and OnDestroy lower it. A null object, or one
// without this component, gives null.
XGUINodeAvatar* XGUINodeAvatar::Get(SceneObject* obj)
{
    auto* view = obj ? obj->GetComponent<XGUINodeAvatar>() : nullptr;
    if (view && !std::exchange(view->m_IsSetUp, true))
        view->SetUp();
    return view;
}

void XGUINodeAvatar::SetUp()
{
    // Half a turn about the vertical axis makes the character face the player. The flag is read
    // only here, so it must be set before Get to have an effect.
    if (!isCustomRotation)
        transform()->setLocalRotation(FromEuler(0, 180, 0));
    const int models = Layers::Find("UIModel");
    // SetUp runs again after ClearAvatar, so the objects are made only when they are not there
    // yet.
    if (!m_XAvatarTs)
    {
        m_XAvatarTs = SceneObject::Make("XAvatar", transform())->transform();
        MakeAvatar(*SceneObject::Make("Pivot", m_XAvatarTs), models);
        // Part effects are reported separately, so that each gets its sorting order when it comes,
        // even if its part was sorted earlier.
        m_XAvatar->onPartParticle =
            Action<XAvatarPart*, bool>(this, &XGUINodeAvatar::OnPartEffectLoadComplete);
    }
    sceneObject()->SetLayer(models, true);
}

// Empties every callback, so that nothing bound by scripts is held or called once the view has
// gone.
void XGUINodeAvatar::OnDestroy()
{
    XView::OnDestroy();
    m_OnClickAvatar = nullptr;
    onBodyLoadDone = nullptr;
    onPartLoadDone = nullptr;
    onSpringBoneLoadDone = nullptr;
    onPosChange = nullptr;
    m_IsSetUp = false;
    m_Animators.Clear();
}

// Searches upwards once, inactive parents included, and keeps the result. While none is found,
// each call searches again.
Canvas* XGUINodeAvatar::canvas()
{
    if (!m_Canvas)
        m_Canvas = sceneObject()->GetComponentInParent<Canvas>(true);
    return m_Canvas;
}

// Placement among the widgets

void XGUINodeAvatar::UpdateOrder(Transform* ts)
{
    if (!ts)
        return;
    // With sortingOrder 5 on a canvas at 100, all renderers below get 105; without a canvas they
    // get 5.
    const int order = sortingOrder + (canvas() ? canvas()->sortingOrder() : 0);
    const auto moveUp = [&](Renderer& renderer)
    {
        renderer.sortingOrder = order;
        // Lifts materials past queue 3000 but keeps two groups: 2000 becomes 3001 and 3000 becomes
        // 3002, so what was drawn before the transparent ones still is. A second run finds both
        // above the limit and leaves them, so repeated calls do no harm.
        for (const Ref<Material>& material : renderer.sharedMaterials())
            if (material && material->renderQueue() <= 3000)
                material->setRenderQueue(material->renderQueue() < 3000 ? 3001 : 3002);
    };
    ts->sceneObject()->ForEachInChildren<Renderer>(true, moveUp);
}

// Writing sortingOrder moves nothing by itself; call this afterwards to bring loaded parts, their
// bone effects and the figure's effect to the new order.
void XGUINodeAvatar::UpdatePartsOrder()
{
    if (!m_XAvatar)
        return;
    const XAvatar::Parts& parts = m_XAvatar->avatarParts();
    for (const std::int32_t type : parts.mList)
    {
        UpdateOrder(parts[type]->transform());
        UpdateOrder(parts[type]->boneEffecTransform());
    }
    if (const SceneObject* effect = effectLoader() ? effectLoader()->loadGameObject() : nullptr)
        UpdateOrder(effect->transform());
}

void XGUINodeAvatar::setUiBoneName(const std::string& name)
{
    if (uiBoneName() == name)
        return;
    Figure::setUiBoneName(name);
    UpdatePivot();
}

// Layer and order reach the loader before the name is passed on, so they are in place when loading
// starts. The loader gets sortingOrder alone, without the canvas's own added as in UpdateOrder.
void XGUINodeAvatar::setEffectPrefab(const std::string& name)
{
    if (pivot())
    {
        // What it shows sorts everything on the pivot, the character as well.
        auto* loader = EngineExtension::TryAddComponent<PrefabLoader>(*pivot()->sceneObject());
        loader->layer = PrefabLoader::Layer::UIModel;
        loader->setChildLayer = true;
        if (loader->xOrder)
            loader->xOrder->setSortingOrder(sortingOrder);
        loader->setSortingOrder(sortingOrder);
    }
    Figure::setEffectPrefab(name);
}

// Does nothing without a bone name or a character, so setting an empty name places nothing anew.
void XGUINodeAvatar::UpdatePivot()
{
    if (uiBoneName().empty() || !m_XAvatar)
        return;
    UpdateLight();
    PlacePivot(false);
}

// The wanted direction is relative to the interface's camera, so it is combined with that camera
// before the materials get it as angles. A new avatarLightDir waits for the next call, for
// instance when a part completes. Without a bone name the materials keep their light.
void XGUINodeAvatar::UpdateLight()
{
    const Camera* camera = XCamera::guiCamera();
    if (uiBoneName().empty() || !m_XAvatar || !camera)
        return;
    const Vector3 angles = ToEuler(LightBefore(*camera, avatarLightDir));
    m_XAvatar->Material_SetLightDir(angles.x, angles.y, angles.z, true);
}

// Position, rotation and scale are local. All are checked before any is written: a single infinite
// or NaN number drops the whole call, onPosChange included.
void XGUINodeAvatar::SetAvatarTransform(Vector3 pos, Vector3 rot, Vector3 scale)
{
    if (!m_XAvatarTs || !IsFinite(pos) || !IsFinite(rot) || !IsFinite(scale))
        return;
    m_XAvatarTs->SetLocal(pos, FromEuler(rot), scale);
    onPosChange();
}

void XGUINodeAvatar::SetAvatarPosition(Vector3 pos)
{
    if (!m_XAvatarTs || !IsFinite(pos))
        return;
    m_XAvatarTs->setPosition(pos);
    onPosChange();
}

// Local degrees. Neither this nor SetAvatarScale raises onPosChange, as the position stays.
void XGUINodeAvatar::SetAvatarRotation(Vector3 rot)
{
    if (m_XAvatarTs && IsFinite(rot))
        m_XAvatarTs->setLocalEulerAngles(rot);
}

void XGUINodeAvatar::SetAvatarScale(Vector3 scale)
{
    if (m_XAvatarTs && IsFinite(scale))
        m_XAvatarTs->setLocalScale(scale);
}

// Parts of the character

void XGUINodeAvatar::SetAvatarInfo(const AvatarPartInfo& partInfo, const std::string&)
{
    // The flag is cleared in a copy; the caller's description stays as it was.
    AvatarPartInfo info = partInfo;
    info.isStaticUI = false; // nothing is pinned among widgets
    Figure::SetAvatarInfo(info);
}

// Sets the part's scale factor, the same on all axes. A part that has not loaded is skipped, and
// the number is not kept for it here.
void XGUINodeAvatar::SetPartScale(std::int32_t partType, float scale)
{
    if (XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr; part && part->transform())
        part->setScaleFactor(Vector3(scale));
}

// Despite the name nothing is moved: the number becomes the local scale on all axes, so 2 doubles
// a model that stood at 1.
void XGUINodeAvatar::SetPartPositionOffset(std::int32_t partType, float scale)
{
    const XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr;
    if (part && part->transform() && std::isfinite(scale))
        part->transform()->setLocalScale(Vector3(scale));
}

void XGUINodeAvatar::ClearAvatar()
{
    ClearEffect();
    // Makes the next Get run SetUp again, which uses the existing objects if they are still there.
    m_IsSetUp = false;
    ClearFigure();
}

// The callbacks come last, so that scripts find the part lit, sorted and animated. UpdatePivot
// sets the light too, so the body needs no separate call; other parts leave the pivot alone.
void XGUINodeAvatar::OnPartComplete(XAvatarPart* part)
{
    const bool isBody = part->partType() == 0;
    if (isBody)
        UpdatePivot();
    else
        UpdateLight();
    if (part->transform())
    {
        part->transform()->sceneObject()->SetLayer(Layers::Find("UIModel"), true);
        UpdateOrder(part->transform());
        if (AddAnimators(*part, true))
        {
            if (isBody)
                MakeQueues(Action<std::int32_t>(this, &XGUINodeAvatar::OnQueueStep));
            // Comes after the animators are added, because values may have been asked for before
            // the part was there.
            CatchUp(*part);
        }
    }
    if (isBody && part->transform())
    {
        onBodyLoadDone();
        // The transform is asked for again because a script called just above may have cleared the
        // character.
        if (auto* springs = part->transform() ? part->transform()->GetComponent<SpringManager>() : nullptr)
        {
            // The handler and the enabled state are set before waitForInit is lowered, so that the
            // springs cannot finish before someone listens.
            springs->onInitialised = Action<>(this, &XGUINodeAvatar::SpringBoneLoadDone);
            springs->setEnabled(isUseSpring);
            springs->waitForInit = false;
        }
    }
    // Raised even for a part without a transform, unlike onBodyLoadDone.
    onPartLoadDone(part->partType());
}

void XGUINodeAvatar::OnPartEffectLoadComplete(XAvatarPart* part, bool there)
{
    if (there)
        UpdateOrder(part->boneEffecTransform());
}

// Animation

std::string XGUINodeAvatar::GetAnimations(std::int32_t index) const
{
    // Scripts count from 1: of three names, 1 gives the first and 3 the last, while 0, 4 and
    // negative numbers give an empty string. The lower bound is tested first, so no negative
    // number reaches the cast.
    return index >= 1 && static_cast<std::size_t>(index) <= m_ActionNames.size()
               ? m_ActionNames[static_cast<std::size_t>(index - 1)]
               : std::string();
}

void XGUINodeAvatar::SetValue(std::int32_t partType, PartControllers::Matter matter, std::int32_t id,
                              double value)
{
    // Captures by value, since it may run after this method has returned, for a part still to
    // come. For the same reason the part is looked up inside it and not beforehand.
    const auto set = [=, this](AnimationController& animator)
    {
        const XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr;
        if (part && part->animator() == &animator) // those below play by themselves
            animator.Set(id, value);
    };
    // A part type without a tag drops the request.
    if (const auto tag = XAvatar::typeToTag.find(partType); tag != XAvatar::typeToTag.end())
        m_Animators.Tell(m_XAvatar, tag->second, matter, id, set);
}

// Makes two separate requests to the body, part type 0: the trigger as a motion, then the integer
// as a value.
void XGUINodeAvatar::PlayActionAnim(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue)
{
    Anim_SetTrigger(trigger);
    SetValue(0, PartControllers::Matter::Value, integer, integerValue);
}

void XGUINodeAvatar::Anim_SetFloat(std::int32_t id, float value, std::int32_t partType)
{
    SetValue(partType, PartControllers::Matter::Value, id, value);
}

void XGUINodeAvatar::Anim_SetTrigger(std::int32_t id)
{
    SetValue(0, PartControllers::Matter::Motion, id, 1);
}

// Compares the name of the base clip, not of the one replacing it. The first slot of that name
// decides: true if it is filled, false if it is empty.
bool XGUINodeAvatar::Anim_IsAnimationClipExist(std::int32_t partType,
                                               const std::string& overrideClipName) const
{
    const XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr;
    const auto* animator =
        part && part->transform() ? part->transform()->GetComponent<AnimationController>() : nullptr;
    // A controller without overrides fails the cast, and the answer is then false.
    const auto* controller = animator ? dynamic_cast<OverrideController*>(animator->controller()) : nullptr;
    if (!controller || overrideClipName.empty())
        return false;
    for (const ClipOverride& slot : controller->GetOverrides())
        if (slot.base && slot.base->name() == overrideClipName)
            return static_cast<bool>(slot.clip);
    return false;
}

// Picking a character by touch

void XGUINodeAvatar::SetClickAvatar(Action<std::string> callback, Transform* raycastGraphic)
{
    if (!raycastGraphic)
        return;
    m_OnClickAvatar = std::move(callback);
    // An empty callback switches picking off. The component is removed from the graphic passed in,
    // so pass the one it was switched on with.
    if (!m_OnClickAvatar)
        return EngineExtension::RemoveComponentIfExists(*raycastGraphic->sceneObject(),
                                                        ClassOf<XTouchClick>());
    EngineExtension::TryAddComponent<XTouchClick>(*raycastGraphic->sceneObject())->onClick =
        Action<Ref<PointerEvent>>(this, &XGUINodeAvatar::OnClick);
}

void XGUINodeAvatar::OnClick(Ref<PointerEvent> event)
{
    const Camera* camera = XCamera::guiCamera();
    RaycastHit hit;
    if (!camera || !event)
        return;
    // Turns pixels into shares of the screen: 960, 540 on 1920 by 1080 gives 0.5, 0.5, the centre.
    const Vector2 place = event->position / Screen::size();
    // Whatever the ray hits is reported by name, without testing that it belongs to this
    // character. A miss tells nothing.
    if (Physics::Raycast(camera->ViewportPointToRay(Vector3(place, 0)), hit))
        m_OnClickAvatar(hit.transform()->name());
}

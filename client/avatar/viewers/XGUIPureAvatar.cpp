/*
 * Keeps one character of a multi-character stage on an object of its own. Get builds that object,
 * with a Pivot for the character and an EffectNode for a separate effect, and enters it in a
 * shared list; Release clears it and takes it out again. As parts load, OnPartComplete adds their
 * animators, starts an animation that was waiting, and for the body also sets position, pivot,
 * queues and springs. The host, once set, supplies the light and hears of each queue step.
 */
#include "client/avatar/viewers/XGUIPureAvatar.h"

#include "client/assets/GopManager.h"
#include "client/assets/ObjectLoad.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/avatar/viewers/FigureMembers.h"
#include "client/avatar/viewers/XGUIMultiAvatar.h"
#include "client/core/EngineExtension.h"
#include "engine/animation/SpringManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Layers.h"

using namespace XGUI;

REGISTER_ENUM(XGUIPureAvatar::AnimParamType)
{
    using Kind = XGUIPureAvatar::AnimParamType;
    c.Value("Trigger", Kind::Trigger);
    c.Value("Float", Kind::Float);
    c.Value("Integer", Kind::Integer);
    c.Value("TriggerInteger", Kind::TriggerInteger);
    c.Value("TriggerFloat", Kind::TriggerFloat);
}

REGISTER(XGUIPureAvatar::BodyFinishAnimInfo)
{
    using Info = XGUIPureAvatar::BodyFinishAnimInfo;
    c.Field<&Info::type>("type");
    c.Field<&Info::trigger>("trigger");
    c.Field<&Info::integer>("integer");
    c.Field<&Info::value>("value");
}

REGISTER(XGUIPureAvatar, Component)
{
    using Slot = XGUIPureAvatar;
    RegisterFigure(c);
    RegisterAnimations(c);
    c.Operation<&Slot::Get>("Get");
    c.Operation<&Slot::Release>("Release");
    c.Static<&Slot::s_XGUIPureAvatars>("s_XGUIPureAvatars");
    c.Field<&Slot::m_index>("m_index", Marks::ReadWrite);
    c.Field<&Slot::isUseSpring>("isUseSpring", Marks::ReadWrite);
    c.Field<&Slot::finishAnimInfo>("finishAnimInfo", Marks::ReadWrite);
    c.Property<&Slot::xGUIMultiAvatar, &Slot::setXGUIMultiAvatar>("xGUIMultiAvatar");
    c.Property<&Slot::avatarTs>("avatarTs");
    c.Property<&Slot::pivotTs>("pivotTs");
    c.Property<&Slot::effectLoader>("effectLoader");
    c.Property<&Slot::uiPosistion, &Slot::setUiPosistion>("uiPosistion");
    c.Property<&Slot::uiRotation, &Slot::setUiRotation>("uiRotation");
    c.Property<&Slot::uiScale, &Slot::setUiScale>("uiScale");
    c.Property<&Slot::xTouchRotTarget, &Slot::setXTouchRotTarget>("xTouchRotTarget");
    c.Callback<&Slot::onPartLoadDone>("onPartLoadDone");
    c.Callback<&Slot::onSpringBoneLoadDone>("onSpringBoneLoadDone");
    c.Operation<&Slot::SetAvatarTransform>("SetTransform");
    c.Operation<&Slot::UpdateAvatarTransform>("UpdateAvatarTransform");
    c.Operation<&Slot::UpdateAvatarCustomLight>("UpdateAvatarCustomLight");
    c.Operation<&Slot::SetAvatarInfo>("SetAvatarInfo");
    c.Operation<&Slot::SetPartScale>("SetPartScale");
    c.Operation<&Slot::SetSaturation>("SetSaturation");
    c.Operation<&Slot::SetSaturationBodyPart>("SetSaturationBodyPart");
    c.Operation<&Slot::SetNodeEffect>("SetNodeEffect");
    c.Operation<&Slot::ClearNodeEffect>("ClearNodeEffect");
    c.Operation<&Slot::ClearAvatar>("ClearAvatar");
    c.Operation<&Slot::UpdateSpringBone>("UpdateSpringBone");
    c.Operation<&Slot::Anim_SetTriggerFloat>("Anim_SetTriggerFloat");
}

State<std::vector<Ref<XGUIPureAvatar>>> XGUIPureAvatar::s_XGUIPureAvatars;

// Makes a new object on each call, even for an index already in use; index 3 gives PureAvatar-3.
// SetUp runs before the entry joins the list, so readers of the list find its pivot and effect
// node in place.
XGUIPureAvatar* XGUIPureAvatar::Get(Transform* parent, std::int32_t index)
{
    SceneObject* object = SceneObject::Make(Format("PureAvatar-{0}", index), parent);
    auto* slot = object->AddComponent<XGUIPureAvatar>();
    slot->SetUp();
    slot->m_index = index;
    s_XGUIPureAvatars.emplace_back(slot);
    return slot;
}

void XGUIPureAvatar::Release(XGUIPureAvatar* slot)
{
    if (!slot)
        return;
    slot->ClearAvatar();
    std::erase(s_XGUIPureAvatars.stored(), slot);
    // Switching it off hides the character at once, whenever the destruction takes effect.
    slot->sceneObject()->SetActive(false);
    Destroy(slot->sceneObject());
}

void XGUIPureAvatar::SetUp()
{
    SceneObject* pivot = SceneObject::Make("Pivot", transform());
    MakeAvatar(*pivot, Layers::Find("ShadowsCast"));
    // Below the pivot, so the effect moves along when the pivot is placed or turned.
    m_EffectNode = SceneObject::Make("EffectNode", pivot->transform())->transform();
}

void XGUIPureAvatar::OnDestroy()
{
    // Needed for objects destroyed without Release, for instance together with their parent. After
    // Release the entry is already gone and nothing is erased.
    std::erase(s_XGUIPureAvatars.stored(), this);
    onPartLoadDone = nullptr;
    onSpringBoneLoadDone = nullptr;
}

void XGUIPureAvatar::setXGUIMultiAvatar(XGUIMultiAvatar* host)
{
    m_Host = host;
}

// Dragging acts on the pivot, while UpdateAvatarTransform writes to the object above it, so
// neither overwrites the other.
void XGUIPureAvatar::setXTouchRotTarget(XTouchRotTarget* target)
{
    m_XTouchRotTarget = target;
    if (target)
        target->target = pivot();
}

// Position and scale

void XGUIPureAvatar::UpdateAvatarTransform()
{
    // The present values go along as a fallback for what has not been chosen.
    Transform& self = *transform();
    self.setLocalPosition(Chosen(m_UIPosition, self.localPosition()));
    self.setLocalEulerAngles(Chosen(m_UIRotation, self.localEulerAngles()));
    self.setLocalScale(Chosen(m_UIScale, self.localScale()));
    // The interface's shadow has a single centre, so the character updated last takes it.
    if (XProjShadow* shadow = XProjShadow::gui())
        shadow->centerTransform = &self;
}

// One of the two bone names is enough; with neither, the pivot stays where it is.
void XGUIPureAvatar::UpdatePivot()
{
    if (!uiBoneName().empty() || !uiSpeciallyBoneName().empty())
        PlacePivot(iscombination);
}

// Zero angles mean that no light was chosen, and the materials then keep their own direction. The
// same holds without a host.
void XGUIPureAvatar::UpdateAvatarCustomLight()
{
    const Vector3 light = m_Host ? m_Host->lightDirAngles() : c_zero;
    if (m_XAvatar && light != c_zero)
        m_XAvatar->Material_SetLightDir(light.x, light.y, light.z, true);
}

// Parts of the character

void XGUIPureAvatar::SetAvatarInfo(const AvatarPartInfo& partInfo)
{
    // Both objects are switched on before loading begins, in case the character was hidden.
    EngineExtension::SetActive(pivot(), true);
    sceneObject()->SetActive(true);
    Figure::SetAvatarInfo(partInfo);
}

void XGUIPureAvatar::SetPartScale(std::int32_t partType, Vector3 scale)
{
    ScalePart(partType, scale);
}

void XGUIPureAvatar::SetSaturationBodyPart(std::int32_t saturation, std::int32_t bodyPart)
{
    if (m_XAvatar)
        m_XAvatar->Material_SetSaturation_BodyPart(saturation, bodyPart);
}

// The asset name is taken in any case. The placement is written only if all its numbers are
// finite; otherwise the node stays where it was.
void XGUIPureAvatar::SetNodeEffect(const std::string& assetName, Vector3 position, Vector3 rotation,
                                   Vector3 scale)
{
    if (!m_EffectNode)
        return;
    EngineExtension::TryAddComponent<PrefabLoader>(*m_EffectNode->sceneObject())->setAssetName(assetName);
    if (IsFinite(position) && IsFinite(rotation) && IsFinite(scale))
        m_EffectNode->SetLocal(position, FromEuler(rotation), scale);
}

// Looks for a loader without adding one, so clearing a node that never had an effect creates
// nothing.
void XGUIPureAvatar::ClearNodeEffect()
{
    if (auto* loader = m_EffectNode ? m_EffectNode->GetComponent<PrefabLoader>() : nullptr)
    {
        loader->setAssetName({});
        loader->Clear();
    }
}

void XGUIPureAvatar::ClearAvatar()
{
    ClearEffect();
    ClearFigure();
    ClearNodeEffect();
}

void XGUIPureAvatar::OnPartComplete(XAvatarPart* part)
{
    // A part without a transform is passed over entirely, so onPartLoadDone is not raised for it.
    if (!part->transform())
        return;
    const bool isMoved = AddAnimators(*part, true) || XAvatar::IsTagged(part->partType(), -1);
    // Takes the waiting animation and empties the field in one step, so that it plays once. A part
    // that does not move leaves it for the next one that does.
    const BodyFinishAnimInfo waiting = isMoved ? std::exchange(finishAnimInfo, {}) : BodyFinishAnimInfo();
    // The value is kept in one field for both kinds and loses its fraction for TriggerInteger: 2.0
    // is passed as 2. Stand is called only when nothing was waiting.
    if (waiting.type == AnimParamType::TriggerFloat)
        Anim_SetTriggerFloat(waiting.trigger, waiting.integer, waiting.value, 1);
    else if (waiting.type == AnimParamType::TriggerInteger)
        Anim_SetTriggerInteger(waiting.trigger, waiting.integer, static_cast<std::int32_t>(waiting.value), 1);
    else if (isMoved && waiting == BodyFinishAnimInfo())
        Stand();

    if (part->partType() == 0)
    {
        // The object is put in place before the pivot below it is fitted to the bone.
        UpdateAvatarTransform();
        UpdatePivot();
        MakeQueues(Action<std::int32_t>(this, &XGUIPureAvatar::OnQueueStep));
        if (auto* springs = part->transform()->GetComponent<SpringManager>())
        {
            springs->onInitialised = Action<>(this, &XGUIPureAvatar::UpdateSpringBone);
            springs->setEnabled(isUseSpring);
            // Lowered last, when the handler and the enabled state are set, so that the end of the
            // initialisation is not missed.
            springs->waitForInit = false;
        }
    }
    CatchUp(*part);
    UpdateAvatarCustomLight();
    // Pinning comes after the animation and the light have been applied, and listeners are told
    // last, when the part is ready.
    PinIfStatic(*part);
    onPartLoadDone(m_index, part->partType());
}

// Adds the index so that the host's listeners can tell the characters apart. Without a host the
// step is dropped.
void XGUIPureAvatar::OnQueueStep(std::int32_t step)
{
    if (m_Host)
        m_Host->onAnimQueuePlayDone(m_index, step);
}

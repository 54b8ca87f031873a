/*
 * Shows several characters on one stage, each in a numbered slot, and passes script calls on to
 * the slot with the given index. Calls that set a character up go through GetPureAvatar, which
 * makes the slot when it is missing; later changes go through With for one slot or WithAll for the
 * lot. The stage's hooks hand over its camera, water, bloom and light, to which the viewer applies
 * the settings it stores. m_IsAdapted records whether the camera now stands further back for a
 * narrow screen.
 */
#include "client/avatar/viewers/XGUIMultiAvatar.h"

#include "client/assets/XShader.h"
#include "client/avatar/viewers/XGUIAvatar.h"
#include "client/core/EngineExtension.h"
#include "client/gui/screen/ScreenOrientationComponent.h"
#include "client/scene/posteffects/BloomQuality.h"
#include "engine/device/Screen.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/ParticleRenderer.h"

using namespace XGUI;

REGISTER_ENUM(XGUIMultiAvatar::ECameraType)
{
    c.Value("Perspective", XGUIMultiAvatar::ECameraType::Perspective);
    c.Value("Orthographic", XGUIMultiAvatar::ECameraType::Orthographic);
}

REGISTER(XGUIMultiAvatar, AvatarStage)
{
    using Viewer = XGUIMultiAvatar;
    c.Operation<&Viewer::Get>("Get");
    c.Operation<&Viewer::Release>("Release");
    c.Operation<&Viewer::ReCalcAvatarBounds>("ReCalcAvatarBounds");
    c.Static<&Viewer::s_XGUIAvatars>("s_XGUIAvatars");

    c.Field<&Viewer::isTransparentBg>("isTransparentBg", Marks::ReadWrite);
    c.Field<&Viewer::isAdaptCamera>("isAdaptCamera", Marks::ReadWrite);
    c.Field<&Viewer::cameraOffect>("cameraOffect", Marks::ReadWrite);
    c.Field<&Viewer::cameraOldPosition>("cameraOldPosition", Marks::ReadWrite);
    c.Property<&Viewer::postProcessLayer>("postProcessLayer");
    c.Property<&Viewer::postProcessVolume>("postProcessVolume");
    c.Property<&Viewer::activeBloomPlusState, &Viewer::setActiveBloomPlusState>("activeBloomPlusState");
    c.Property<&Viewer::water, &Viewer::setWater>("water");
    c.Property<&Viewer::lightDirAngles, &Viewer::setLightDirAngles>("lightDirAngles");
    c.Operation<&Viewer::SetCameraType>("SetCameraType");
    c.Operation<&Viewer::UpdateAdaptPos>("UpdateAdaptPos");
    c.Operation<&Viewer::SetCameraLocalOffset>("SetCameraLocalOffset");
    c.Operation<&Viewer::HideRenderByShaderName>("HideRenderByShaderName");

    c.Operation<&Viewer::GetPureAvatar>("GetPureAvatar");
    c.Operation<&Viewer::SetPureAvatarInfo>("SetPureAvatarInfo");
    c.Operation<&Viewer::SetAvatarCombination>("SetAvatarCombination");
    c.Operation<&Viewer::SetAvatarTransform>("SetAvatarTransform");
    c.Operation<&Viewer::SetAvatarUiBoneName>("SetAvatarUiBoneName");
    c.Operation<&Viewer::SetAvatarSpeciallyUiBoneName>("SetAvatarSpeciallyUiBoneName");
    c.Operation<&Viewer::SetAvatarDragTarget>("SetAvatarDragTarget");
    c.Operation<&Viewer::GetAvatarCombination>("GetAvatarCombination");
    c.Operation<&Viewer::SetAvatarPartEffectVisible>("SetAvatarPartEffectVisible");
    c.Operation<&Viewer::SetAvatarMulityColors>("SetAvatarMulityColors");
    c.Operation<&Viewer::SetAvatarHairColors>("SetAvatarHairColors");
    c.Operation<&Viewer::SetAvatarSaturation>("SetAvatarSaturation");
    c.Operation<&Viewer::SetAvatarSaturationBodyPart>("SetAvatarSaturationBodyPart");
    c.Operation<&Viewer::SetAvatarPlayQueue>("SetAvatarPlayQueue");
    c.Operation<&Viewer::SetAvatarPlayAnimMixture>("SetAvatarPlayAnimMixture");
    c.Operation<&Viewer::SetAvatarAnimTrigger>("SetAvatarAnimTrigger");
    c.Operation<&Viewer::SetAvatarAnimFloat>("SetAvatarAnimFloat");
    c.Operation<&Viewer::SetAvatarAnimInteger>("SetAvatarAnimInteger");
    c.Operation<&Viewer::SetAvatarAnimTriggerInteger>("SetAvatarAnimTriggerInteger");
    c.Operation<&Viewer::SetAvatarAnimTriggerFloat>("SetAvatarAnimTriggerFloat");
    c.Operation<&Viewer::SetAvatarPartScale>("SetAvatarPartScale");
    c.Operation<&Viewer::SetAvatarPartFadeIn>("SetAvatarPartFadeIn");
    c.Operation<&Viewer::SetFresnel>("SetFresnel");
    c.Operation<&Viewer::SetAvatarNodeEffect>("SetAvatarNodeEffect");
    c.Operation<&Viewer::ClearAvatarNodeEffect>("ClearAvatarNodeEffect");
    c.Operation<&Viewer::ClearAvatar>("ClearAvatar");
    c.Operation<&Viewer::SetAllAvatarPartEffectVisible>("SetAllAvatarPartEffectVisible");
    c.Operation<&Viewer::SetAllAvatarLightDirAngles>("SetAllAvatarLightDirAngles");
    c.Operation<&Viewer::DisableAvatarSpringBone>("DisableAvatarSpringBone");
    c.Operation<&Viewer::ClearAllAvatar>("ClearAllAvatar");
    c.Operation<&Viewer::ReleaseAllAvatar>("ReleaseAllAvatar");
    c.Operation<&Viewer::SetAvatarIdxByIndex>("SetAvatarIdxByIndex");

    c.Callback<&Viewer::onAvatarPartLoadDone>("onAvatarPartLoadDone");
    c.Callback<&Viewer::onSpringBoneLoadDone>("onSpringBoneLoadDone");
    c.Callback<&Viewer::onAnimQueuePlayDone>("onAnimQueuePlayDone");
    c.Operation<&Viewer::SetSpringBoneLoadDone>("SetSpringBoneLoadDone");
    c.Operation<&Viewer::PureAvatarLoadDone>("PureAvatarLoadDone");
    c.Operation<&Viewer::SpringBoneLoadDone>("SpringBoneLoadDone");
}

State<std::vector<Ref<AvatarStage>>> XGUIMultiAvatar::s_XGUIAvatars;

/// The screen has another size.
static const AtStart s_fits = []
{
    // Runs at each change of fit. Passing false lets a viewer whose screen has become wide again
    // step its camera forward, which the first call for a camera has no need of.
    ScreenOrientationComponent::AddFit(
        []
        {
            // Walks a copy of the list, so that a viewer added or removed meanwhile does not upset
            // the loop.
            for (const Ref<AvatarStage>& viewer : std::vector(XGUIMultiAvatar::s_XGUIAvatars.stored()))
                if (viewer)
                    static_cast<XGUIMultiAvatar&>(*viewer).UpdateAdaptPos(false);
        });
};

XGUIMultiAvatar* XGUIMultiAvatar::Get()
{
    return static_cast<XGUIMultiAvatar*>(Make(ClassOf<XGUIMultiAvatar>(), c_kind));
}

void XGUIMultiAvatar::Release(XGUIMultiAvatar* viewer)
{
    if (viewer)
        viewer->End();
}

void XGUIMultiAvatar::ReCalcAvatarBounds()
{
    if (!s_XGUIAvatars.empty())
        s_XGUIAvatars.front()->PlaceViewers();
}

float XGUIMultiAvatar::firstPlace() const
{
    // The viewers of single characters begin at the same place, and each would see the other's.
    float widest = 0;
    // Takes the widest scenery among the single viewers, not their sum. With widths of 30 and 40
    // and a gap of 10 the result is 50. Viewers without scenery do not count, and with none at all
    // the place is 0.
    for (const Ref<AvatarStage>& single : XGUIAvatar::s_XGUIAvatars)
        if (single && single->SceneGameObject())
            widest = std::max(widest, single->scenerySize().x + c_kind.gap);
    return widest;
}

void XGUIMultiAvatar::OnDestroy()
{
    AvatarStage::OnDestroy();
    onAvatarPartLoadDone = nullptr;
    onSpringBoneLoadDone = nullptr;
}

// Camera and its texture

void XGUIMultiAvatar::DescribePicture(RenderDescription& description)
{
    // An opaque background keeps the format the description came with; only a transparent one asks
    // for another.
    if (isTransparentBg)
        description.format = RenderFormat::HalfFloat;
    description.mipmaps = false;
    description.depth = 16;
    description.samples = 1;
}

void XGUIMultiAvatar::OnCameraBound()
{
    // Either component may be missing from the camera, and the members are then null.
    m_PostProcessLayer = uiCamera()->GetComponent<PostProcessLayer>();
    m_PostProcessVolume = uiCamera()->GetComponent<PostProcessVolume>();
    if (m_PostProcessLayer)
        m_PostProcessLayer->keepsAlpha = isTransparentBg;
    // The angle is kept so that OnCameraReleased can put it back. A newly bound camera has not
    // been moved yet, so m_IsAdapted starts at false; a leftover true would make StepBack skip the
    // step this camera needs, or undo one it never took.
    m_FieldOfView = uiCamera()->fieldOfView;
    m_IsAdapted = false;
}

void XGUIMultiAvatar::OnCameraReleased()
{
    // Zero or less is no usable angle, so the camera then keeps the one it has.
    if (m_FieldOfView > 0)
        uiCamera()->fieldOfView = m_FieldOfView;
}

void XGUIMultiAvatar::OnCameraSwitched(bool on)
{
    // The soft material is set only when there is a picture to show and the shader has been found;
    // otherwise the image keeps its material.
    if (rawImage() && renderTexture() && isTransparentBg)
        if (Material* soft = XShader::GetMaterial("GUIAvatarSoft"))
            rawImage()->setMaterial(soft);
    // Scenery whose camera is off is moved far along x instead of being deactivated, and comes
    // back to the origin when the camera is switched on.
    if (sceneRoot())
        sceneRoot()->setLocalPosition(on ? c_zero : Vector3(10000, 0, 0));
}

void XGUIMultiAvatar::SetCameraType(std::int32_t value)
{
    // Any value other than Orthographic gives a perspective camera.
    if (uiCamera())
        uiCamera()->orthographic = value == static_cast<std::int32_t>(ECameraType::Orthographic);
}

// Moves the camera back on screens narrower than about 16:9. 1920 by 1080 gives 1.78 and counts as
// wide, 1024 by 768 gives 1.33 and counts as narrow. On the first call a wide screen needs
// nothing, as the camera stands where the scenery put it.
void XGUIMultiAvatar::UpdateAdaptPos(bool isFirst)
{
    constexpr float c_narrow = 1.76f;
    if (!uiCamera() || !cameraActive())
        return;
    // Both sides become floats first; whole numbers would turn 1920 / 1080 into 1 and make that
    // screen narrow.
    const bool isNarrow =
        static_cast<float>(Screen::width()) / static_cast<float>(Screen::height()) < c_narrow;
    if (isNarrow || !isFirst)
        StepBack(isNarrow);
}

// Needs a bound camera, which UpdateAdaptPos has checked.
void XGUIMultiAvatar::StepBack(bool back)
{
    // The step is relative, so it may be taken only when the state changes. Two narrow sizes in a
    // row move the camera once, by -2.63 along z with 100 more on the far plane, and the next wide
    // size takes off the same amounts.
    if (std::exchange(m_IsAdapted, back) == back)
        return;
    const float way = back ? 1 : -1;
    uiCamera()->farPlane += 100 * way;
    Transform& place = *uiCamera()->transform();
    place.setLocalPosition(place.localPosition() + Vector3(0.07f, 0, -2.63f) * way);
}

void XGUIMultiAvatar::HideRenderByShaderName(const std::string& ShaderName)
{
    if (SceneGameObject())
        SceneGameObject()->ForEachInChildren<ParticleRenderer>(
            true,
            [&](ParticleRenderer& particles)
            {
                // Particles without a material or shader are passed over. This only disables: a
                // later call with another name does not bring back what an earlier one has hidden.
                const Material* material = particles.sharedMaterial();
                if (material && material->shader() && material->shader()->name() == ShaderName)
                    particles.setEnabled(false);
            });
}

void XGUIMultiAvatar::setActiveBloomPlusState(std::int32_t state)
{
    // Setting the state it already has does not refresh the bloom.
    if (std::exchange(m_ActiveBloomPlusState, state) != state)
        UpdateUIBloomQuality();
}

void XGUIMultiAvatar::OnBloom(BloomQuality& quality)
{
    // The state is read from the member, so one set before there was a BloomQuality is applied as
    // soon as one is handed in.
    quality.setBloomPlusState(m_ActiveBloomPlusState);
}

void XGUIMultiAvatar::OnWater(ReflectiveWater& water)
{
    m_Water = &water;
    // The reflection is tied to this viewer's camera before the water's object is switched.
    // Switching the object affects everything on it, not the water component alone.
    water.firstCamera = uiCamera();
    water.sceneObject()->SetActive(useWater);
}

void XGUIMultiAvatar::OnLight(Vector3 degrees)
{
    // The slots are refreshed without being handed an angle, so the member has to be set before
    // the call.
    m_LightDirAngles = degrees;
    SetAllAvatarLightDirAngles();
}

void XGUIMultiAvatar::setLightDirAngles(Vector3 degrees)
{
    // An angle that is infinite or not a number is dropped and the former direction stays in
    // force.
    if (!IsFinite(degrees))
        return;
    m_LightDirAngles = degrees;
    UpdateAvatarCustomLight();
}

// Adding and removing characters

XGUIPureAvatar* XGUIMultiAvatar::GetPureAvatar(std::int32_t index)
{
    // An entry whose slot is gone counts as missing and is replaced under the same index.
    if (const Ref<XGUIPureAvatar>* there = m_Slots.TryGet(index); there && *there)
        return *there;
    XGUIPureAvatar* slot = XGUIPureAvatar::Get(transform(), index);
    // The new slot learns its viewer and gets its callbacks before anyone can load parts into it,
    // so that no report of a finished part is lost. Indices need not be consecutive: asking for 3
    // first makes slot 3 alone.
    slot->setXGUIMultiAvatar(this);
    slot->onPartLoadDone = Action<std::int32_t, std::int32_t>(this, &XGUIMultiAvatar::PureAvatarLoadDone);
    slot->onSpringBoneLoadDone = Action<>(this, &XGUIMultiAvatar::SpringBoneLoadDone);
    m_Slots.Set(index, slot);
    return slot;
}

void XGUIMultiAvatar::SetPureAvatarInfo(const AvatarPartInfo& partInfo, std::int32_t index)
{
    GetPureAvatar(index)->SetAvatarInfo(partInfo);
}

void XGUIMultiAvatar::SetAvatarCombination(std::int32_t index, bool iscombination)
{
    // Going through GetPureAvatar, this and the setters below can be called before the character
    // has any parts, as they make the slot themselves.
    GetPureAvatar(index)->iscombination = iscombination;
}

void XGUIMultiAvatar::SetAvatarTransform(std::int32_t index, Vector3 pos, Vector3 rot, Vector3 scale)
{
    GetPureAvatar(index)->SetAvatarTransform(pos, rot, scale);
}

void XGUIMultiAvatar::SetAvatarUiBoneName(std::int32_t index, const std::string& boneName)
{
    GetPureAvatar(index)->setUiBoneName(boneName);
}

void XGUIMultiAvatar::SetAvatarSpeciallyUiBoneName(std::int32_t index, const std::string& boneName)
{
    GetPureAvatar(index)->setUiSpeciallyBoneName(boneName);
}

void XGUIMultiAvatar::SetAvatarDragTarget(Transform* ts, std::int32_t index)
{
    // Without a target nothing changes: no slot is made, and the old drag target stays.
    if (!ts)
        return;
    // The viewer remembers only the target given last, while each slot keeps the one it was
    // handed. Two characters can therefore be turned by two different areas.
    m_RotTarget = EngineExtension::TryAddComponent<XTouchRotTarget>(*ts->sceneObject());
    GetPureAvatar(index)->setXTouchRotTarget(m_RotTarget);
}

bool XGUIMultiAvatar::GetAvatarCombination(std::int32_t index) const
{
    // Stays false when there is no slot to ask. Unlike the setter, the question does not make one.
    bool combined = false;
    With(index, [&](const XGUIPureAvatar& slot) { combined = slot.iscombination; });
    return combined;
}

void XGUIMultiAvatar::SetAvatarPartEffectVisible(std::int32_t index, std::int32_t partType, bool visible)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.xAvatar()->SetPartEffectVisible(partType, visible); });
}

void XGUIMultiAvatar::SetAvatarMulityColors(std::int32_t index, std::uint32_t colorNum1,
                                            std::uint32_t colorNum2, std::uint32_t colorNum3)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.SetMulityColors(colorNum1, colorNum2, colorNum3); });
}

void XGUIMultiAvatar::SetAvatarHairColors(std::int32_t index, std::uint32_t colorNum)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.SetHairColor(colorNum); });
}

void XGUIMultiAvatar::SetAvatarSaturation(std::int32_t index, std::int32_t saturation, std::int32_t part)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.SetSaturation(saturation, part); });
}

void XGUIMultiAvatar::SetAvatarSaturationBodyPart(std::int32_t index, std::int32_t saturation,
                                                  std::int32_t bodyPart)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.SetSaturationBodyPart(saturation, bodyPart); });
}

void XGUIMultiAvatar::SetAvatarPlayQueue(std::int32_t index, const std::string& str)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.Anim_PlayQueue(str, -1); });
}

void XGUIMultiAvatar::SetAvatarPlayAnimMixture(std::int32_t index, std::int32_t type, std::int32_t trigger,
                                               std::int32_t integer, std::int32_t value)
{
    With(index,
         [&](XGUIPureAvatar& slot)
         {
             // Nothing is played here; the slot just keeps the values for later. They are replaced
             // as a whole, so a second call overwrites the first. The value is kept as a float, so
             // 3 becomes 3.0, and type is cast without a check of its range.
             slot.finishAnimInfo = {static_cast<XGUIPureAvatar::AnimParamType>(type), trigger, integer,
                                    static_cast<float>(value)};
         });
}

void XGUIMultiAvatar::SetAvatarAnimTrigger(std::int32_t index, std::int32_t id, std::int32_t tag)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.Anim_SetTrigger(id, tag); });
}

void XGUIMultiAvatar::SetAvatarAnimFloat(std::int32_t index, std::int32_t id, float value, std::int32_t tag)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.Anim_SetFloat(id, value, tag); });
}

void XGUIMultiAvatar::SetAvatarAnimInteger(std::int32_t index, std::int32_t id, std::int32_t value,
                                           std::int32_t tag)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.Anim_SetInteger(id, value, tag); });
}

void XGUIMultiAvatar::SetAvatarAnimTriggerInteger(std::int32_t index, std::int32_t trigger,
                                                  std::int32_t integer, std::int32_t integerValue,
                                                  std::int32_t tag)
{
    With(index,
         [&](XGUIPureAvatar& slot) { slot.Anim_SetTriggerInteger(trigger, integer, integerValue, tag); });
}

void XGUIMultiAvatar::SetAvatarAnimTriggerFloat(std::int32_t index, std::int32_t trigger,
                                                std::int32_t integer, float floatValue, std::int32_t tag)
{
    // Takes its arguments in the same order as the integer form, but the value is a float and
    // keeps its fraction.
    With(index, [&](XGUIPureAvatar& slot) { slot.Anim_SetTriggerFloat(trigger, integer, floatValue, tag); });
}

void XGUIMultiAvatar::SetAvatarPartScale(std::int32_t index, std::int32_t partType, float scaleX,
                                         float scaleY, float scaleZ)
{
    // Each axis has its own factor here, whereas the viewer of a single character scales a part
    // evenly.
    With(index, [&](XGUIPureAvatar& slot) { slot.SetPartScale(partType, {scaleX, scaleY, scaleZ}); });
}

void XGUIMultiAvatar::SetAvatarPartFadeIn(std::int32_t index, std::int32_t partType)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.xAvatar()->SetAvatarPartFadeIn(partType); });
}

void XGUIMultiAvatar::SetFresnel(std::int32_t index, bool isOn, std::uint32_t fresnelColor,
                                 float fresnelPower, float fresnelWidth)
{
    With(index,
         [&](XGUIPureAvatar& slot) { slot.SetFresnel(isOn, fresnelColor, fresnelPower, fresnelWidth); });
}

void XGUIMultiAvatar::SetAvatarNodeEffect(std::int32_t index, const std::string& assetName, Vector3 position,
                                          Vector3 rotation, Vector3 scale)
{
    With(index, [&](XGUIPureAvatar& slot) { slot.SetNodeEffect(assetName, position, rotation, scale); });
}

void XGUIMultiAvatar::ClearAvatarNodeEffect(std::int32_t index)
{
    With(index, [](XGUIPureAvatar& slot) { slot.ClearNodeEffect(); });
}

void XGUIMultiAvatar::ClearAvatar(std::int32_t index)
{
    With(index, [](XGUIPureAvatar& slot) { slot.ClearAvatar(); });
}

void XGUIMultiAvatar::SetAllAvatarPartEffectVisible(std::int32_t partType, bool visible)
{
    // Reaches the slots there are now. The choice is not stored in the viewer, so a slot made
    // afterwards does not take it over.
    WithAll([&](XGUIPureAvatar& slot) { slot.xAvatar()->SetPartEffectVisible(partType, visible); });
}

void XGUIMultiAvatar::SetAllAvatarLightDirAngles()
{
    WithAll([](XGUIPureAvatar& slot) { slot.UpdateAvatarCustomLight(); });
}

void XGUIMultiAvatar::DisableAvatarSpringBone()
{
    // Only sets the flag on the present slots; GetPureAvatar does not pass it on to one made
    // later.
    WithAll([](XGUIPureAvatar& slot) { slot.isUseSpring = false; });
}

void XGUIMultiAvatar::ClearAllAvatar()
{
    // The slots stay in m_Slots with their callbacks, ready for new parts under the same indices.
    WithAll([](XGUIPureAvatar& slot) { slot.ClearAvatar(); });
}

void XGUIMultiAvatar::ReleaseAllAvatar()
{
    // The slots themselves are given up here, not just their characters. The map is emptied only
    // after the walk through it, and the next GetPureAvatar makes a new slot for its index.
    WithAll([](XGUIPureAvatar& slot) { XGUIPureAvatar::Release(&slot); });
    m_Slots.Clear();
}

void XGUIMultiAvatar::SetAvatarIdxByIndex(std::int32_t index, std::int32_t value)
{
    Ref<XGUIPureAvatar> slot;
    // Changes the number the slot carries, not its key in the map. After a call with 2 and 5, the
    // slot is still found under 2, and nothing has been added under 5. An index without a slot is
    // ignored.
    if (m_Slots.GetTryValue(index, slot) && slot)
        slot->m_index = value;
}

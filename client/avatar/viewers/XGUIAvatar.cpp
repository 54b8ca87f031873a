/*
 * Puts a single character on a stage of its own and keeps it where the scenery wants it. SetUp
 * builds the objects, OnSceneryBound picks the anchor and OnPartComplete finishes each loaded
 * part. These meet in UpdateAvatarTransform, which reads the anchor and the ui values, writes to
 * m_AvatarTs and then tells scripts through onPosChange. The animation queue sits on m_AvatarTs
 * from the arrival of the part of type 0 and serves whichever animator asked for it last.
 */
#include "client/avatar/viewers/XGUIAvatar.h"

#include "client/avatar/shadows/XProjShadow.h"
#include "client/avatar/viewers/FigureMembers.h"
#include "client/avatar/viewers/XGUIMultiAvatar.h"
#include "client/core/EngineExtension.h"
#include "engine/animation/SpringManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Layers.h"
#include "engine/rendering/renderers/ReflectiveWater.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(XGUIAvatar, AvatarStage)
{
    RegisterFigure(c);
    RegisterAnimations(c);
    c.Operation<&XGUIAvatar::Get>("Get");
    c.Operation<&XGUIAvatar::Release>("Release");
    c.Operation<&XGUIAvatar::ReCalcAvatarBounds>("ReCalcAvatarBounds");
    c.Operation<&XGUIAvatar::ReCalcAvatarNum>("ReCalcAvatarNum");
    c.Static<&XGUIAvatar::s_XGUIAvatars>("s_XGUIAvatars");
    c.Property<&XGUIAvatar::avatarTs>("avatarTs");
    c.Property<[](const XGUIAvatar& self) { return self.transform(); }>("CacheTransform");
    c.Property<&XGUIAvatar::artAvatarTs, &XGUIAvatar::setArtAvatarTs>("artAvatarTs");
    c.Property<&XGUIAvatar::uiPosistion, &XGUIAvatar::setUiPosistion>("uiPosistion");
    c.Property<&XGUIAvatar::uiRotation, &XGUIAvatar::setUiRotation>("uiRotation");
    c.Property<&XGUIAvatar::uiScale, &XGUIAvatar::setUiScale>("uiScale");
    c.Operation<&XGUIAvatar::SetAvatarTransform>("SetAvatarTransform");
    c.Operation<&XGUIAvatar::UpdateAvatarTransform>("UpdateAvatarTransform");
    c.Operation<&XGUIAvatar::SetAvatarInfo>("SetAvatarInfo", {""});
    c.Operation<&XGUIAvatar::SetPartScale>("SetPartScale");
    c.Operation<&XGUIAvatar::SetSaturation>("SetSaturation");
    c.Operation<&XGUIAvatar::ClearAvatar>("ClearAvatar");
    c.Operation<&XGUIAvatar::SetDragTarget>("SetDragTarget");
    c.Callback<&XGUIAvatar::onPartLoadDone>("onPartLoadDone");
    c.Callback<&XGUIAvatar::onPosChange>("onPosChange");
}

State<std::vector<Ref<AvatarStage>>> XGUIAvatar::s_XGUIAvatars;

XGUIAvatar* XGUIAvatar::Get()
{
    return static_cast<XGUIAvatar*>(Make(ClassOf<XGUIAvatar>(), c_kind));
}

void XGUIAvatar::Release(XGUIAvatar* viewer)
{
    if (viewer)
        viewer->End();
}

void XGUIAvatar::ReCalcAvatarBounds()
{
    if (!s_XGUIAvatars.empty())
        s_XGUIAvatars.front()->PlaceViewers();
}

std::int32_t XGUIAvatar::ReCalcAvatarNum()
{
    return static_cast<std::int32_t>(std::ranges::count_if(
        s_XGUIAvatars, [](const Ref<AvatarStage>& viewer)
        { return viewer && viewer->uiCamera() && viewer->uiCamera()->isActiveAndEnabled(); }));
}

void XGUIAvatar::SetUp()
{
    sceneObject()->setName(Format("UIAvatar-{0}", sceneObject()->id()));
    // Two objects are nested here. UpdateAvatarTransform writes to the outer one, so placing the
    // character anew leaves the local rotation of the inner Pivot as it is.
    m_AvatarTs = SceneObject::Make("XAvatar", transform())->transform();
    MakeAvatar(*SceneObject::Make("Pivot", m_AvatarTs), Layers::Find("ShadowsCast"));
}

void XGUIAvatar::ClearFigures()
{
    ClearEffect();
    ClearAvatar();
}

void XGUIAvatar::OnDestroy()
{
    AvatarStage::OnDestroy();
    onPartLoadDone = nullptr;
    onPosChange = nullptr;
}

// Position of the character

void XGUIAvatar::OnSceneryBound()
{
    Transform* anchor = SceneGameObject()->transform()->Find("Avatar");
    // Without an "Avatar" object in the scenery the character is its own anchor. Its world
    // position, taken back into the viewer's space, is the local position it already has, so the
    // anchor by itself moves nothing.
    setArtAvatarTs(anchor ? anchor : m_AvatarTs.get());
    XGUIMultiAvatar::ReCalcAvatarBounds(); // it may need room
}

void XGUIAvatar::setArtAvatarTs(Transform* anchor)
{
    m_ArtAvatarTs = anchor;
    UpdateAvatarTransform();
}

void XGUIAvatar::UpdateAvatarTransform()
{
    if (!m_ArtAvatarTs || !m_AvatarTs)
        return;
    // The anchor may hang anywhere in the scenery, so its world position is brought into the space
    // of this viewer, the parent of m_AvatarTs. Rotation and scale below are taken from the
    // anchor's local values without such a conversion.
    m_AvatarTs->setLocalPosition(
        Chosen(m_UIPosition, transform()->InverseTransformPoint(m_ArtAvatarTs->position())));
    m_AvatarTs->setLocalEulerAngles(Chosen(m_UIRotation, m_ArtAvatarTs->localEulerAngles()));
    // A combined figure keeps the scale it has; only position and rotation follow the anchor.
    if (!iscombination)
        m_AvatarTs->setLocalScale(Chosen(m_UIScale, m_ArtAvatarTs->localScale()));
    if (XProjShadow* shadow = XProjShadow::gui())
        shadow->centerTransform = m_AvatarTs;
    if (m_RotTarget)
        m_RotTarget->target = pivot();
    onPosChange();
}

// The shadow has one centre for all viewers. A viewer that loses the focus clears it only while it
// is still its own: if B has gained the focus before A hears of losing it, the centre is B's and A
// leaves it alone.
void XGUIAvatar::OnFocus(bool looked)
{
    XProjShadow* shadow = XProjShadow::gui();
    if (shadow && looked)
        shadow->centerTransform = m_AvatarTs;
    else if (shadow && shadow->centerTransform == m_AvatarTs)
        shadow->centerTransform = nullptr;
}

void XGUIAvatar::OnLight(Vector3 degrees)
{
    m_XAvatar->Material_SetLightDir(degrees.x, degrees.y, degrees.z, true);
}

void XGUIAvatar::OnWater(ReflectiveWater& water)
{
    water.setEnabled(useWater);
}

void XGUIAvatar::SetDragTarget(Transform* ts)
{
    Figure::SetDragTarget(ts);
    // Taken after the base call, so that m_RotTarget holds what that call left in
    // m_XTouchRotTarget. UpdateAvatarTransform later points it at the pivot.
    m_RotTarget = m_XTouchRotTarget;
}

// Parts of the character

void XGUIAvatar::SetAvatarInfo(const AvatarPartInfo& partInfo, const std::string&)
{
    // A rotation tween still running on the turned object would go on turning the new character,
    // so it is ended before the parts change.
    if (m_RotTarget && m_RotTarget->target)
        Tweens::Kill(m_RotTarget->target.get(), TweenedProperty::Rotation);
    Figure::SetAvatarInfo(partInfo);
}

void XGUIAvatar::SetPartScale(std::int32_t partType, float scale)
{
    ScalePart(partType, Vector3(scale));
}

void XGUIAvatar::OnPartComplete(XAvatarPart* part)
{
    // A part without a transform has nothing to place or animate, and onPartLoadDone is not raised
    // for it.
    if (!part->transform())
        return;
    if (part->partType() == 0)
    {
        UpdateAvatarTransform();
        // UpdateAvatarTransform has just raised onPosChange, and its handlers may clear the
        // character, so the test made at the top no longer holds.
        if (!part->transform()) // a script that heard of it has taken it away
            return;
        UpdatePivot();
        EngineExtension::TryAddComponent<XGUIAvatarAnimationQueue>(*m_AvatarTs->sceneObject())->animation =
            part->transform()->GetComponent<AnimationController>();
        if (auto* springs = part->transform()->GetComponent<SpringManager>())
            springs->setEnabled(true);
    }
    UpdateAvatarCustomLight();
    // Parts that bring no animators skip the standing pose and the catching up, but are still
    // pinned and reported below.
    if (AddAnimators(*part, false))
    {
        Stand();
        CatchUp(*part);
    }
    PinIfStatic(*part);
    // Comes last, so that handlers find the part lit, animated and pinned, and nothing here
    // touches the part after they have run.
    onPartLoadDone(part->partType());
}

XGUIAvatarAnimationQueue* XGUIAvatar::QueueFor(AnimationController& animator)
{
    // The queue is null until the part of type 0 has loaded. As there is one for all parts, asking
    // for it also points it at the given animator, and the next PlayAnimation plays there.
    auto* queue = m_AvatarTs ? m_AvatarTs->GetComponent<XGUIAvatarAnimationQueue>() : nullptr;
    if (queue)
        queue->animation = &animator;
    return queue;
}

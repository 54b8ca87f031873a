/*
 * Keeps a character's parts by type and loads them one after another in a single coroutine.
 * SetPartDirty puts a part into a queue sorted by type and starts LoadParts, which works on the
 * front entry until the queue is empty. Disabling stops the coroutine but leaves the queue, so
 * enabling resumes the work, while Clear drops both. Calls that take -1 for all parts go through
 * ForParts. A part's completion or removal passes through the quality code before the callbacks
 * hear of it.
 */
#include "client/avatar/parts/XAvatar.h"

#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER_ENUM(XAvatar::AvatarType)
{
    c.Value("UI", XAvatar::AvatarType::UI);
    c.Value("Scene", XAvatar::AvatarType::Scene);
}

// How it is drawn is registered in looks/.
REGISTER(XAvatar, Component)
{
    c.Static<&XAvatar::bodyType>("bodyType");
    c.Static<&XAvatar::mountType>("mountType");
    c.Static<&XAvatar::rWeapon>("rWeapon");
    c.Static<&XAvatar::lWeapon>("lWeapon");
    c.Static<&XAvatar::wingsType>("wingsType");
    c.Static<&XAvatar::ornamentType>("ornamentType");
    c.Static<&XAvatar::cloakType>("cloakType");
    c.Static<&XAvatar::waistType>("waistType");
    c.Static<&XAvatar::braceletType>("braceletType");
    c.Static<&XAvatar::horcruxType>("horcruxType");
    c.Static<&XAvatar::footprint>("footprint");
    c.Static<&XAvatar::soul>("soul");
    c.Static<&XAvatar::body2Type>("body2Type");
    c.Static<&XAvatar::scoopType>("scoopType");
    c.Static<&XAvatar::FootFormation>("FootFormation");
    c.Static<&XAvatar::Tail>("Tail");
    c.Static<&XAvatar::DeityDivelWing>("DeityDivelWing");
    c.Static<&XAvatar::SoulWeapon>("SoulWeapon");
    c.Static<&XAvatar::typeToTag>("typeToTag");

    c.Operation<&XAvatar::AddPart>("AddPart");
    c.Operation<&XAvatar::GetPart>("GetPart");
    c.Operation<&XAvatar::SetPartDirty>("SetPartDirty");
    c.Operation<&XAvatar::Clear>("Clear");
    c.Operation<&XAvatar::FakeClear>("FakeClear");
    c.Operation<&XAvatar::SortLoadingPart>("SortLoadingPart");
    c.Operation<&XAvatar::GetProjShadow>("GetProjShadow");
    c.Operation<&XAvatar::SetPartVisible>("SetPartVisible");
    c.Operation<&XAvatar::SetPartBoneEffect>("SetPartBoneEffect");
    c.Operation<&XAvatar::SetPartEffectVisible>("SetPartEffectVisible");
    c.Operation<&XAvatar::SetAvatarPartFadeIn>("SetAvatarPartFadeIn");
    c.Operation<&XAvatar::SetPartShadowVisible>("SetPartShadowVisible");
    c.Operation<&XAvatar::OnPartComplete>("OnPartComplete");
    c.Operation<&XAvatar::OnPartUninstall>("OnPartUninstall");
    c.Operation<&XAvatar::OnPartParticle>("OnPartParticle");

    c.Property<&XAvatar::avatarParts>("avatarParts");
    c.Property<&XAvatar::waitLoadParts>("waitLoadParts");
    c.Property<&XAvatar::cacheTransform>("cacheTransform");
    c.Property<&XAvatar::loadCoroutine>("loadCoroutine");
    c.Property<&XAvatar::instanceId>("instanceId");
    c.Field<&XAvatar::layer>("layer");
    c.Field<&XAvatar::avatarType>("avatarType");
    c.Callback<&XAvatar::onPartComplete>("onPartComplete");
    c.Callback<&XAvatar::onPartUninstall>("onPartUninstall");
    c.Callback<&XAvatar::onPartParticle>("onPartParticle");
}

// The bits must stay distinct, because masks are sums of them: 1 + 2 = 3 addresses the body (0)
// and the mount (3), 64 + 128 = 192 both weapons (4 and 5).
State<std::unordered_map<std::int32_t, std::int32_t>> XAvatar::typeToTag =
    std::unordered_map<std::int32_t, std::int32_t>{{0, 1},   {3, 2},  {6, 4},   {16, 8},   {17, 16},
                                                   {10, 32}, {4, 64}, {5, 128}, {27, 256}, {28, 512}};

bool XAvatar::IsTagged(std::int32_t partType, std::int32_t mask)
{
    // With mask 3, type 3 has bit 2 and passes, as 2 & ~3 is 0; type 6 has bit 4 and fails, as 4 &
    // ~3 is 4. A type without an entry fails even for -1.
    const auto tag = typeToTag.find(partType);
    return tag != typeToTag.end() && (mask == -1 || !(tag->second & ~mask));
}

// The dictionary holds the reference and the caller gets a plain pointer. The body has to be made
// as an XAvatarBodyPart, since bodyPart() and SetPartEffectVisible find it by a cast.
XAvatarPart* XAvatar::AddPart(std::int32_t type)
{
    if (XAvatarPart* part = GetPart(type))
        return part;
    Ref<XAvatarPart> part;
    if (type == bodyType)
        part = New<XAvatarBodyPart>(this, type);
    else
        part = New<XAvatarPart>(this, type);
    m_AvatarParts.Add(type, part);
    return part;
}

XAvatarPart* XAvatar::GetPart(std::int32_t type) const
{
    const Ref<XAvatarPart>* part = m_AvatarParts.TryGet(type);
    return part ? part->get() : nullptr;
}

XAvatarBodyPart* XAvatar::bodyPart() const
{
    return dynamic_cast<XAvatarBodyPart*>(GetPart(bodyType));
}

int XAvatar::drawnLayer() const
{
    return layer == -1 ? sceneObject()->layer() : layer;
}

void XAvatar::OnEnable()
{
    StartLoading();
}

void XAvatar::OnDisable()
{
    StopLoading();
}

void XAvatar::OnDestroy()
{
    Clear();
    onPartComplete = nullptr;
}

void XAvatar::SetPartDirty(std::int32_t type)
{
    XAvatarPart* part = GetPart(type);
    if (!part)
        return;
    // A part waits in the queue at most once. Sorting by type turns requests for 6, 0 and 3 into
    // 0, 3, 6, so the body comes first even if asked for late.
    if (!m_WaitLoadParts.ContainsKey(type))
    {
        m_WaitLoadParts.Add(type, part);
        m_WaitLoadParts.Sort([](std::int32_t x, std::int32_t y) { return SortLoadingPart(x, y) < 0; });
    }
    // Also needed for a part that was queued already, since the loader may not be running.
    StartLoading();
}

void XAvatar::StartLoading()
{
    // A set m_LoadCoroutine means that a loader is at work and will reach new entries by itself; a
    // second one would load the same front entry. On an inactive avatar the queue just waits for
    // OnEnable.
    if (isActiveAndEnabled() && !m_LoadCoroutine && !m_WaitLoadParts.empty())
        m_LoadCoroutine = StartRoutine(LoadParts());
}

void XAvatar::StopLoading()
{
    if (const Ref<Routine> loading = std::exchange(m_LoadCoroutine, nullptr))
        loading->Stop();
}

/// Once the body that it stands in for is seen.
static Ref<Routine> EndPlaceholder(Ref<XAvatar> avatar)
{
    // The body's load can finish while the entrance is still under way, so the placeholder is kept
    // until that is over.
    while (avatar && avatar->entrance().isUnderWay())
        co_await NextFrame();
    if (avatar)
        XAvatar::s_placeholderEnds(avatar->instanceId());
}

Ref<Routine> XAvatar::LoadParts()
{
    // What is asked for in one frame is sorted before the first part loads.
    co_await NextFrame();
    while (!m_WaitLoadParts.empty())
    {
        // Read afresh on each pass, because the queue can change during the waits. The reference
        // keeps the part alive while its asset loads.
        const std::int32_t type = m_WaitLoadParts.GetKey(0);
        const Ref<XAvatarPart> part = m_WaitLoadParts.GetValue(0);
        co_await part->LoadAsset();
        const bool isComplete = part->IsLoadComplete();
        // A part that has a model or a name keeps its place and is tried again in the next frame;
        // those behind it wait. Without the pause, a load that returns at once could spin within
        // one frame.
        if (!isComplete && (part->transform() || !part->assetName().empty()))
        {
            co_await NextFrame();
            continue;
        }
        // Removed by type, not by position: if the body is queued while type 6 loads, the body is
        // now at the front and 6 behind it.
        m_WaitLoadParts.Remove(type);
        if (!isComplete) // a name brings it back; until then others must not wait for it
            XLogger::WARNING_Format("XAvatarPart.LoadModel m_AssetName IsNullOrEmpty name:{0} type:{1}",
                                    name(), type);
        else if (type == bodyType && s_placeholderEnds)
            StartRoutine(EndPlaceholder(this));
    }
    // StartLoading does nothing while this is set, so it must be null before later requests can
    // start a new loader.
    m_LoadCoroutine = nullptr;
    m_entrance.End();
}

// The entrance begins only if no part has a model yet. It is handed a test that stays true as long
// as parts wait in the queue.
void XAvatar::OnFirstModel()
{
    bool isBare = true;
    ForParts(-1, [&](const XAvatarPart& part) { isBare = isBare && !part.transform(); });
    if (isBare)
        m_entrance.Begin([this] { return !m_WaitLoadParts.empty(); });
}

void XAvatar::Clear()
{
    StopAllRoutines();
    m_LoadCoroutine = nullptr;
    m_WaitLoadParts.Clear();
    m_lasting.clear();
    m_isHidden = false;
    ForParts(-1, [](XAvatarPart& part) { part.Clear(); });
    // StopAllRoutines may have ended EndPlaceholder before it could report, so the placeholder is
    // released here.
    if (s_placeholderEnds)
        s_placeholderEnds(instanceId());
    if (XProjShadow* shadow = XProjShadow::Made(isUI()))
        shadow->RemoveCast(instanceId());
}

// Unlike Clear, this keeps m_lasting and m_isHidden, so the models that come back are still
// subject to them. The queue is emptied first, as SetDirty then asks for each part anew.
void XAvatar::FakeClear()
{
    StopLoading();
    m_WaitLoadParts.Clear();
    ForParts(-1,
             [](XAvatarPart& part)
             {
                 part.ClearModel();
                 part.SetDirty();
             });
}

void XAvatar::SetPartVisible(std::int32_t partType, bool visible)
{
    NoteHidden(partType, !visible);
    ForParts(partType, [&](XAvatarPart& part) { part.SetVisible(visible); });
}

void XAvatar::setTooNear(bool tooNear)
{
    // Parts are told only when the value changes, and by then the new one is in place for them to
    // read.
    if (std::exchange(m_isTooNear, tooNear) != tooNear)
        ForParts(-1, [](const XAvatarPart& part) { part.FollowCamera(); });
}

void XAvatar::NoteHidden(std::int32_t partType, bool hidden)
{
    // Only a call for all parts can set the mark. Once set, showing the wings (6) leaves it, while
    // showing the body (0) clears it; hiding the body alone never sets it.
    m_isHidden = partType == -1 ? hidden : m_isHidden && (hidden || partType != bodyType);
}

void XAvatar::SetPartBoneEffect(std::int32_t partType, const std::string& assetName)
{
    // An exact lookup: -1 does not stand for all parts here, nor in SetAvatarPartFadeIn.
    if (XAvatarPart* part = GetPart(partType))
        part->setBoneEffAssetName(assetName);
}

void XAvatar::SetPartEffectVisible(std::int32_t partType, bool visible)
{
    ForParts(partType,
             [&](XAvatarPart& part)
             {
                 part.setBoneEffectActive(visible);
                 auto* body = part.partType() == bodyType ? dynamic_cast<XAvatarBodyPart*>(&part) : nullptr;
                 // The body carries further effects by slot, beside its own; a slot may be empty.
                 if (body)
                     for (const auto& [slot, effect] : body->bodyBoneEffects)
                         if (effect)
                             effect->setBoneEffectActive(visible);
             });
}

void XAvatar::SetAvatarPartFadeIn(std::int32_t partType)
{
    if (XAvatarPart* part = GetPart(partType))
        part->Material_ModelFadeIn("skin_body", false, false);
}

XProjShadow* XAvatar::GetProjShadow() const
{
    return isUI() ? XProjShadow::gui() : XProjShadow::scene();
}

void XAvatar::OnPartComplete(XAvatarPart* part)
{
    if (!part)
        return;
    // Comes before the callbacks, so listeners meet the part with the quality settings already
    // dealt with.
    Quality_OnPartComplete(part);
    onPartComplete.Raise(part);
}

void XAvatar::OnPartUninstall(XAvatarPart* part)
{
    if (!part)
        return;
    Quality_OnPartUninstall(part);
    onPartUninstall.Raise(part);
}

void XAvatar::OnPartParticle(XAvatarPart* part, bool value)
{
    if (!part)
        return;
    onPartParticle.Raise(part, value);
}

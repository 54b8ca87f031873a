/*
 * Builds the visible body of a fighter out of parts and keeps up to 100 models of it, one of them
 * shown. A part request goes through LoadPartAsync, which files its callback by part type in
 * m_waiting; events of the model lead to Report, which calls it once the awaited asset is there.
 * EtAvatarAnimAgent first loads a controller and clips, then requests the part and fits them to
 * it. It also moves followers, which are parts taken out of the model that a FightLateFrame event
 * leads in a circle around the entity.
 */
#include "client/fight/agents/EtAvatarAgent.h"

#include "client/assets/AssetUtility.h"
#include "client/core/Coordinates.h"
#include "client/core/EngineExtension.h"
#include "client/core/Split.h"
#include "client/fight/tick/MapFtingPro.h"
#include "engine/animation/AnimationController.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;
using namespace VIrad::Fight::Util;
using AssetManagement::AssetUtility;
using AssetManagement::HeldAsset;
using VIrad::Mapfting::MapFtingPro;

/// Passes a call on to the model that is shown, if there is one.
template <auto Call, class... P>
static constexpr auto Pass(void (XAvatar::*)(P...))
{
    // The arguments are copied, even where the model's method takes references.
    return [](EtAvatarAgent& agent, std::remove_cvref_t<P>... values)
    {
        if (XAvatar* model = agent.GetCurAvatar())
            (model->*Call)(values...);
    };
}
template <auto Call>
static constexpr auto c_toModel = Pass<Call>(Call);

REGISTER(EtAvatarAgent, Counted)
{
    using A = EtAvatarAgent;
    using I = std::int32_t;
    const std::int64_t none = -1;
    c.Constructor<Transform*, I>();
    c.Callback<&A::onPreSkeletonChange>("onPreSkeletonChange");
    c.Callback<&A::onMeshChanged>("onMeshChanged");
    c.Field<&A::entityName>("entityName");
    c.Field<&A::m_combineID>("m_combineID");
    c.Property<&A::entityType, &A::setEntityType>("entityType");
    c.Property<[](A& a) { return a.GetCurAvatar() && a.GetCurAvatar()->isCastShadow(); },
               [](A& a, bool casts)
               {
                   if (XAvatar* model = a.GetCurAvatar())
                       model->setIsCastShadow(casts);
               }>("isCastShadow");
    c.Property<[](A& a) {
        return a.GetCurAvatar() && a.GetCurAvatar()->extShaderName() == XMaterialComponent::c_xray;
    },
               c_toModel<&XAvatar::SetXray>>("isXray");
    c.Operation<[](A& a, float x, float y, float z)
                {
                    if (a.transform())
                        EngineExtension::LocalScaleEx(*a.transform(), x, y, z);
                }>("SetLocalScale");
    c.Operation<[](A& a, float x, float y, float z)
                {
                    if (a.transform())
                        EngineExtension::LocalPositionEx(*a.transform(), x, y, z);
                }>("SetLocalPosition");
    c.Operation<&A::ShowModel>("ShowModel");
    c.Operation<&A::LoadPartAsyncLua>("LoadPartAsyncLua", {none, std::string(), nullptr});
    c.Operation<&A::SetVisible>("SetVisible");
    c.Operation<&A::SetAvatarMaterialQualtiyAuto>("SetAvatarMaterialQualtiyAuto");
    c.Operation<[](A&, float, float, float) {}>("Fade"); // fighters do not fade
    c.Operation<c_toModel<&XAvatar::BoneEffectQualityChange>>("UpdateBoneEffQuality");
    c.Operation<c_toModel<&XAvatar::SetYinYang>>("SetYinYang");
    c.Operation<c_toModel<&XAvatar::SetReplacementShader>>("SetReplacementShader");
    c.Operation<&A::GetBone>("GetBone");
    c.Operation<&A::GetPart>("GetPart");
    c.Operation<&A::GetPartTransform>("GetPartTransform");
    c.Operation<[](A& a, I type)
                {
                    const XAvatarPart* part = a.GetPart(type);
                    return part ? part->transformSkeleton() : nullptr;
                }>("GetPartSkeleteon");
    c.Operation<&A::GetPartAnimator>("GetPartAnimator");
    c.Operation<&A::RemovePart>("RemovePart");
    c.Operation<&A::HadPart>("HadPart");
    c.Operation<&A::DonePart>("DonePart");
    c.Operation<&A::SetPartScale>("SetPartScale");
    c.Operation<[](A& a, I tParty, InOut<float> y, InOut<float> z) { return a.GetPartScale(tParty, y, z); }>(
        "GetPartScale", {0.0, 0.0});
    c.Operation<c_toModel<&XAvatar::SetHairColor>>("SetHairColor");
    c.Operation<&A::ChangeHairColor>("ChangeHairColor");
    c.Operation<&A::ResetEx>("ResetEx");
    c.Operation<&A::Reset>("Reset");
    c.Operation<c_toModel<&XAvatar::UpdateBones>>("UpdateBones");
    c.Operation<&A::GetCurAvatar>("GetCurAvatar");
    c.Operation<[](A& a) { return a.GetCurAvatar() ? a.GetCurAvatar()->transform() : nullptr; }>(
        "GetCurAvatarTransfrom");
    c.Operation<&A::Clean>("Clean");
}

EtAvatarAgent::EtAvatarAgent(Transform* pt, std::int32_t eyType) : parent(pt), m_entityType(eyType)
{
    // Model 1 is made at once. The call is qualified because a constructor would not reach an
    // override in a subclass anyway.
    EtAvatarAgent::ShowModel(1);
}

// Models of the fighter

Ref<XAvatar> EtAvatarAgent::MakeModel(std::size_t number)
{
    // Numbers count from 1 and places in avatars from 0: avatar_3 lies at avatars[2].
    SceneObject* object = SceneObject::Make("avatar_" + std::to_string(number), parent);
    auto* model = object->AddComponent<XAvatar>();
    // A model that is made late takes over what was set on the agent before.
    model->entityType = m_entityType;
    model->materialAutoQuality = m_isAutoQuality;
    model->onMeshChange.Add(this, &EtAvatarAgent::OnMeshDone);
    model->onSkeletonChange.Add(this, &EtAvatarAgent::OnSkeletonDone);
    model->onLoadFailed.Add(this, &EtAvatarAgent::Report);
    model->onPreSkeletionChange.Add(this, &EtAvatarAgent::OnPreSkeletionDone);
    // Only model 1 of entity type 0 becomes the main one here, and only if there is none yet.
    if (number == 1 && m_entityType == 0 && !XAvatar::main)
        XAvatar::main = model;
    return model;
}

// Makes the models up to this number that are lacking: 3 on a new agent, which has avatar_1, adds
// avatar_2 and avatar_3. Returns false for a number outside 1 to 100, without a parent, or if that
// model is shown already.
bool EtAvatarAgent::ShowModel(std::int32_t type)
{
    constexpr std::int32_t c_max = 100;
    // model_type is written only after the number and the parent have passed. The same number
    // still goes on if there is no current model.
    if (type < 1 || type > c_max || !parent || (std::exchange(model_type, type) == type && curAvatar))
        return false;
    // These callbacks wait for parts of the model that is being left, which is cleared below.
    m_waiting.clear();
    avatars.resize(std::max(avatars.size(), static_cast<std::size_t>(type)));
    for (std::size_t i = 0; i < avatars.size(); ++i)
    {
        if (!avatars[i]) // not there yet, or destroyed by a script
            avatars[i] = MakeModel(i + 1);
        const Ref<XAvatar> model = avatars[i];
        const bool isShown = static_cast<std::int32_t>(i) + 1 == type;
        if (isShown)
            curAvatar = model;
        else
            model->Clear();
        model->sceneObject()->SetActive(isShown && bVisible);
    }
    return true;
}

void EtAvatarAgent::setEntityType(std::int32_t type)
{
    m_entityType = type;
    for (const Ref<XAvatar>& model : avatars)
        if (model)
            model->entityType = type;
    // The main model follows the type: 0 makes the first model the main one, and any other type
    // withdraws it if it was.
    const Ref<XAvatar> first = avatars.empty() ? Ref<XAvatar>() : avatars.front();
    if (type == 0)
        XAvatar::main = first;
    else if (first && XAvatar::main == first) // it was the player
        XAvatar::main = nullptr;
}

void EtAvatarAgent::SetAvatarMaterialQualtiyAuto(bool automatic)
{
    m_isAutoQuality = automatic;
    for (const Ref<XAvatar>& model : avatars)
        if (model)
            model->materialAutoQuality = automatic;
}

void EtAvatarAgent::SetVisible(bool bol)
{
    // Remembered, so that ShowModel gives the next model the same state.
    bVisible = bol;
    if (curAvatar)
        curAvatar->sceneObject()->SetActive(bol);
}

void EtAvatarAgent::Reset()
{
    m_waiting.clear();
    ResetEx();
    onPreSkeletonChange = nullptr;
    onMeshChanged = nullptr;
    // The list is emptied first, and each model loses its callbacks before Clear, so that clearing
    // it does not report back to this agent.
    for (const Ref<XAvatar>& model : std::exchange(avatars, {}))
        if (model)
        {
            model->onMeshChange = nullptr;
            model->onSkeletonChange = nullptr;
            model->onLoadFailed = nullptr;
            model->onPreSkeletionChange = nullptr;
            model->Clear();
            ::Destroy(model->sceneObject());
        }
    curAvatar = nullptr;
    // This is no valid number, so LoadPartAsync cannot bring a model back by itself; ShowModel has
    // to be called first.
    model_type = -1;
}

// In contrast to Reset, the models stay. Script callbacks, quality, visibility and the local
// placement of the parent go back to their defaults.
void EtAvatarAgent::ResetLook()
{
    onPreSkeletonChange = nullptr;
    onMeshChanged = nullptr;
    m_isAutoQuality = false;
    SetVisible(true);
    if (parent)
        parent->SetLocal(c_zero, c_identity, c_one);
    for (const Ref<XAvatar>& model : avatars)
        if (model)
            model->ResetLook();
}

// Without a parent ShowModel refuses, so no more models are made.
void EtAvatarAgent::Clean()
{
    Reset();
    parent = nullptr;
}

// Parts of the models

void EtAvatarAgent::LoadPartAsyncLua(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                                     std::int32_t attachPartType, const std::string& attachBoneName,
                                     Action<> skeletoncomplete)
{
    // A load of clips and part for the same type would otherwise request its own part later and
    // replace this one.
    m_loads.erase(type);
    LoadPartAsync(type, skeleton, mesh, attachPartType, attachBoneName,
                  skeletoncomplete ? InThisLife(std::move(skeletoncomplete)) : Ready());
}

// The callback stays silent if the agent is gone or m_life has changed since: wrapped at life 4,
// it does nothing at life 5. The weak reference keeps a waiting callback from holding the agent
// alive.
EtAvatarAgent::Ready EtAvatarAgent::InThisLife(Action<> call)
{
    return [self = Weak<EtAvatarAgent>(this), life = m_life, call = std::move(call)]
    {
        if (self && self->m_life == life)
            call.Raise();
    };
}

void EtAvatarAgent::LoadPartAsync(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                                  std::int32_t attachPartType, const std::string& attachBoneName,
                                  Ready complete)
{
    // The qualified call leaves out the subclass's ShowModel, which would clear m_loads and with
    // it the routine that may be calling here.
    if ((skeleton.empty() && mesh.empty()) || (!curAvatar && !EtAvatarAgent::ShowModel(model_type)))
        return;
    // One missing asset ends the whole request before its callback is filed, so complete is not
    // called.
    for (const auto& [kind, name] : {std::pair("skeleton", skeleton), {"mesh", mesh}})
        if (!name.empty() && !AssetUtility::Contains(name))
            return Log::Info(Format("<color=#ff0000>[Entity] 实体 {2} 不存在 {0}  ==>> {1}</color>", name,
                                    entityName, kind));
    // Callbacks of an earlier request with other assets are dropped.
    EtACall& call = m_waiting[type];
    // The field needed names the asset to wait for. With skeleton S and mesh M it is S while the
    // part lacks S, and M once S is there. The same pair asked for again keeps its entry, and the
    // callbacks gather in it.
    if (call.skeleton != skeleton || call.mesh != mesh)
        call = {skeleton, mesh, skeleton.empty() || HadPart(type, skeleton) ? mesh : skeleton, {}};
    if (complete)
        call.funs.push_back(std::move(complete));
    // Whatever part comes back is reported at once; if it is still loading, Report leaves the
    // callbacks waiting.
    if (const Ref<XAvatarPart> part =
            curAvatar->AddPart(type, skeleton, mesh, attachPartType, attachBoneName))
        Report(part);
}

void EtAvatarAgent::Report(XAvatarPart* part)
{
    // A callback may drop the last reference to this agent; self keeps it alive until the end.
    const Ref<EtAvatarAgent> self = this;
    const auto found = m_waiting.find(part->partType());
    // Events for an earlier asset arrive here too. They do not count until the needed one is on
    // the part.
    if (found == m_waiting.end() || part->isLoading() ||
        (!found->second.needed.empty() && !HadPart(part->partType(), found->second.needed)))
        return;
    // The entry is taken out before the calls, so a callback can request the same part again
    // without changing the list that is being walked.
    const auto call = m_waiting.extract(found);
    for (const Ready& ready : call.mapped().funs)
        ready();
}

void EtAvatarAgent::OnMeshDone(XAvatarPart* part)
{
    const Ref<EtAvatarAgent> self = this;
    Report(part);
    onMeshChanged.Raise(part->partType());
}

void EtAvatarAgent::OnSkeletonDone(XAvatarPart* part)
{
    const Ref<EtAvatarAgent> self = this;
    // Raised before Report, so its listeners have dealt with the new skeleton when the requesters
    // are called.
    onSkeletonPlaced.Raise();
    Report(part);
}

void EtAvatarAgent::OnPreSkeletionDone(XAvatarPart* part)
{
    const Ref<EtAvatarAgent> self = this;
    if (!part->skeletonAsset().empty())
        onSkeletonReplaced.Raise(part->transformSkeleton());
    onPreSkeletonChange.Raise(part->partType());
}

void EtAvatarAgent::RemovePart(std::int32_t type)
{
    // The waiting callbacks are dropped without a call.
    m_waiting.erase(type);
    if (const Ref<XAvatarPart> part = GetPart(type))
        part->Clear();
}

// The name may be that of the skeleton or of the mesh, and it counts only when that asset is done.
// An empty name is never there.
bool EtAvatarAgent::HadPart(std::int32_t type, const std::string& pName) const
{
    const XAvatarPart* part = pName.empty() ? nullptr : GetPart(type);
    return part && (part->doneSkeletonPath() == pName || part->doneMeshPath() == pName);
}

bool EtAvatarAgent::DonePart(std::int32_t type) const
{
    return GetPartTransform(type);
}

Transform* EtAvatarAgent::GetPartTransform(std::int32_t type) const
{
    const XAvatarPart* part = GetPart(type);
    if (!part)
        return nullptr;
    // The mesh goes before the skeleton; the result is null while the part has neither.
    return part->transformMesh() ? part->transformMesh() : part->transformSkeleton();
}

Transform* EtAvatarAgent::GetBone(std::int32_t type, const std::string& boneName) const
{
    const XAvatarPart* part = GetPart(type);
    return part ? part->GetBone(boneName) : nullptr;
}

AnimationController* EtAvatarAgent::GetPartAnimator(std::int32_t type) const
{
    const XAvatarPart* part = GetPart(type);
    return part && part->root()
               ? EngineExtension::TryAddComponent<AnimationController>(*part->root()->sceneObject())
               : nullptr;
}

void EtAvatarAgent::SetPartScale(std::int32_t tParty, float x, float y, float z)
{
    const XAvatarPart* part = GetPart(tParty);
    Transform* root = part ? part->root() : nullptr;
    if (!root || !IsFinite(Vector3(x, y, z)))
        return;
    // The scale is set while the root hangs below entityParent, so x, y and z count relative to
    // that and not to the model. Afterwards the root returns to its former parent.
    Transform* before = root->parent();
    root->SetParent(MapFtingPro::instance()->entityParent());
    root->setLocalScale({x, y, z});
    root->SetParent(before);
}

// A part that is not there is measured as c_zero, not as unscaled.
float EtAvatarAgent::GetPartScale(std::int32_t tParty, float& y, float& z) const
{
    const Transform* part = GetPartTransform(tParty);
    return Coordinates(part ? part->localScale() : c_zero, y, z);
}

void EtAvatarAgent::ChangeHairColor(const std::string& color)
{
    // The colour is kept in the model even if it has no hair part yet. The same colour again does
    // nothing.
    if (!curAvatar || std::exchange(curAvatar->hairColor, color) == color)
        return;
    if (XAvatarPart* hair = GetPart(XAvatarPart::c_hair))
        hair->ChangeHairColor(color);
}

// Animation

REGISTER(EtAvatarAnimAgent, EtAvatarAgent)
{
    using A = EtAvatarAnimAgent;
    c.Constructor<Transform*, std::int32_t>();
    c.Field<&A::stateName>("stateName");
    c.Operation<&A::LoadAnimAndPartAsync>("LoadAnimAndPartAsync", {std::int64_t(-1), std::string(), nullptr});
    c.Operation<&A::FllowBone>("FllowBone", {2.0, 2.0});
    c.Operation<&A::SuspendFllow>("SuspendFllow", {2.0});
    c.Operation<&A::ImmediFllow>("ImmediFllow");
    c.Operation<[](A&) {}>("Update"); // loads go on by themselves
}

// The frame event captures this, so it has to be removed before the agent goes.
EtAvatarAnimAgent::~EtAvatarAnimAgent()
{
    StopFollowing();
}

void EtAvatarAnimAgent::LoadAnimAndPartAsync(const std::string& controPath, const std::string& anims,
                                             const std::string& aniPstr, std::int32_t type,
                                             const std::string& skeleton, const std::string& mesh,
                                             std::int32_t attachPartType, const std::string& attachBoneName,
                                             Action<> complete)
{
    std::vector<std::string> clips;
    // The text "hero_run+hero_idle+" gives two clips; the empty piece at its end is skipped.
    for (const std::string_view clip : Split(aniPstr, '+'))
        if (!clip.empty())
            clips.emplace_back(clip);
    // Loads are kept by part type, so one can be dropped without the others.
    m_loads[type].Run(LoadAll(controPath, anims, std::move(clips), type, skeleton, mesh, attachPartType,
                              attachBoneName, InThisLife(std::move(complete))));
}

/// Last word of a clip's name.
static std::string SlotOf(const std::string& clip)
{
    // A clip hero_run has the slot run. Without an underscore rfind gives npos, adding 1 wraps to
    // 0, and the whole name is the slot.
    return clip.substr(clip.rfind('_') + 1);
}

// Loads in turn the base controller, the pack, the clips if the pack gives none, and last the
// part. Without the base it ends early: no part is requested and complete is not called. The
// arguments are copies because the routine outlives the call.
Ref<Routine> EtAvatarAnimAgent::LoadAll(std::string controPath, std::string anims,
                                        std::vector<std::string> clips, std::int32_t type,
                                        std::string skeleton, std::string mesh, std::int32_t attachPartType,
                                        std::string attachBoneName, Ready complete)
{
    const Ref<Motions> motions = New<Motions>();
    co_await motions->base.Load(controPath);
    if (!motions->base)
        co_return;
    const Ref<OverrideController> slots = motions->slots =
        New<OverrideController>(Ref<ControllerAsset>(motions->base.get()));
    if (!anims.empty())
        co_await motions->pack.Load(anims);
    // A single clip is enough for the pack to be used. Names that it lacks are then not loaded
    // singly.
    if (motions->pack && motions->pack->Count() > 0)
        for (const std::string& clip : clips)
            slots->SetClip(SlotOf(clip), motions->pack->GetClip(clip));
    else
        for (const std::string& name : clips)
        {
            HeldAsset<AnimationClip> clip;
            co_await clip.Load(name + ".anim");
            if (!clip)
                continue;
            // The slot comes from the loaded clip's own name, not from the name that was asked
            // for.
            slots->SetClip(SlotOf(clip->name()), clip.get());
            motions->clips.push_back(std::move(clip));
        }
    // The animator sits on the root of the part, so it can be fitted only when the part is there.
    // The callback waits in m_waiting of this agent, which is why it may hold a plain this.
    LoadPartAsync(type, skeleton, mesh, attachPartType, attachBoneName,
                  [this, type, motions, complete]
                  {
                      if (AnimationController* animator = GetPartAnimator(type))
                      {
                          animator->setController(motions->slots);
                          animator->Rebind(); // now, since it may be hidden
                      }
                      // Replaces the motions the part had before, after the animator has been
                      // given the new slots.
                      m_motions[type] = motions;
                      complete();
                  });
}

bool EtAvatarAnimAgent::ShowModel(std::int32_t type)
{
    if (!EtAvatarAgent::ShowModel(type))
        return false;
    // Loads and followers belonged to the model before. If the base class refuses, they go on
    // undisturbed.
    m_loads.clear();
    StopFollowing();
    return true;
}

void EtAvatarAnimAgent::RemovePart(std::int32_t type)
{
    m_loads.erase(type);
    fllowBoneParts.erase(type);
    EtAvatarAgent::RemovePart(type);
    // Let go only after the part is cleared, since its animator may use them until then.
    m_motions.erase(type);
    if (fllowBoneParts.empty())
        StopFollowing();
}

void EtAvatarAnimAgent::SetVisible(bool bol)
{
    EtAvatarAgent::SetVisible(bol);
    // Followers do not lie below the model, so they have to be switched separately.
    for (auto& [type, part] : fllowBoneParts)
        if (part.client && std::exchange(part.isShown, bol) != bol)
            part.client->sceneObject()->SetActive(bol);
}

void EtAvatarAnimAgent::Reset()
{
    m_loads.clear();
    StopFollowing();
    EtAvatarAgent::Reset();
    // Comes last, when the models whose animators use them have been cleared.
    m_motions.clear();
}

void EtAvatarAnimAgent::ResetLook()
{
    for (const auto& [type, follower] : fllowBoneParts)
        if (XAvatarPart* part = follower.client ? GetPart(type) : nullptr)
        {
            // Puts the part back below its model. This has to happen before StopFollowing forgets
            // which parts were out.
            MapFtingPro::Place(follower.client->sceneObject(), curAvatar->transform());
            part->UpdateBones();
        }
    StopFollowing();
    EtAvatarAgent::ResetLook();
}

// Parts that circle the fighter

void EtAvatarAnimAgent::FllowBone(std::int32_t partType, std::int32_t fllowPartType,
                                  const std::string& fllowBoneName, float rotateSpeed, float distance)
{
    // An entry that exists keeps its angle and centre, so the circle goes on from where it is;
    // only the settings and the bone are renewed.
    EtFllowPart& part = fllowBoneParts[partType];
    part.fllowPartType = fllowPartType;
    part.fllowBoneName = fllowBoneName;
    part.rotateSpeed = rotateSpeed;
    part.distance = distance;
    part.targetBone = nullptr;
    CheckFollowers();
    // An id of 0 means that no event is registered. One event steps all followers.
    if (laterFrameid == 0)
        laterFrameid =
            FightLateFrame.AddEvent([this](float deltaTime, float) { StepFollowers(deltaTime); }, false);
}

void EtAvatarAnimAgent::StopFollowing()
{
    fllowBoneParts.clear();
    FightLateFrame.Remove(std::exchange(laterFrameid, 0));
}

// Runs again at each step because parts load at their own pace: a follower whose part or target is
// not ready is passed over and tried again later.
void EtAvatarAnimAgent::CheckFollowers()
{
    Transform* home = MapFtingPro::instance()->entityFllowPart();
    for (auto& [type, follower] : fllowBoneParts)
    {
        const XAvatarPart* part = GetPart(type);
        const XAvatarPart* target = GetPart(follower.fllowPartType);
        if (!part || !target || !part->root() || part->isLoading())
            continue;
        follower.client = part->root();
        if (follower.client->parent() != home) // it is new, or came back to the model with another skeleton
        {
            MapFtingPro::Place(follower.client->sceneObject(), home);
            follower.isShown = true;
        }
        if (!follower.targetBone)
            follower.targetBone = target->GetBone(follower.fllowBoneName);
        // Second choice if the target lacks the named bone. If this fails too, targetBone stays
        // null and Step does not move the part.
        if (!follower.targetBone)
            follower.targetBone = target->GetBone("xinxidian");
    }
}

// With bstop the part stands still until the time is over: asked at 10 with a time of 2, it waits
// until FtTime::time is past 12. Without bstop it goes on at once.
void EtAvatarAnimAgent::SuspendFllow(std::int32_t partType, bool bstop, float time)
{
    const auto found = fllowBoneParts.find(partType);
    if (found == fllowBoneParts.end())
        return;
    found->second.suspend = bstop;
    found->second.suspendTime = FtTime::time + time;
}

/// Position of the entity at the height of the bone.
static Vector3 Centre(const Transform& entity, const Transform& bone)
{
    const Vector3 place = entity.position();
    return {place.x, bone.position().y, place.z};
}

// Skips the gradual catching up: the centre of each circle is put on the entity at once.
void EtAvatarAnimAgent::ImmediFllow()
{
    const Transform* entity = parent ? parent->parent() : nullptr;
    for (auto& [type, part] : fllowBoneParts)
        if (entity && part.targetBone)
            part.centerPos = Centre(*entity, *part.targetBone);
}

void EtAvatarAnimAgent::StepFollowers(float deltaTime)
{
    CheckFollowers();
    // The models hang below parent, and the entity itself is one level above it.
    const Transform* entity = parent ? parent->parent() : nullptr;
    const bool isShown = bVisible && entity && entity->sceneObject()->activeInHierarchy();
    for (auto& [type, part] : fllowBoneParts)
    {
        if (part.client && std::exchange(part.isShown, isShown) != isShown)
            part.client->sceneObject()->SetActive(isShown); // it is not below the entity
        if (isShown)
            Step(part, *entity, deltaTime);
    }
}

void EtAvatarAnimAgent::Step(EtFllowPart& part, const Transform& entity, float deltaTime) const
{
    if (part.suspend)
    {
        // The step that finds the time over still does not move the part; the next one does.
        part.suspend = FtTime::time <= part.suspendTime;
        return;
    }
    if (!part.client || !part.targetBone)
        return;
    const Vector3 centre = Centre(entity, *part.targetBone);
    // A follower that has no centre yet starts from the entity.
    const Vector3 from = part.centerPos.value_or(entity.position());
    float speed = 1;
    if (stateName == "Run")
    {
        // The part falls behind and waits at a random angle.
        part.centerPos = Lerp(from, entity.position(), deltaTime * 5);
        // 0 means not drawn yet, a value that the range from 1 cannot give, so one angle is kept
        // for the whole run.
        if (part.stopAngle == 0)
            part.stopAngle = Random::Range(1, 360);
        part.dirNum = part.stopAngle > 180 ? -1.0f : 1.0f;
        // The part turns at double speed until its angle is less than a degree above a multiple of
        // stopAngle, then stands. With a stopAngle of 90, an angle of 100 leaves 10 and goes on,
        // while 180.4 leaves 0.4, which floors to 0 and stops it.
        speed = std::floor(std::fmod(part.curAngle, static_cast<float>(part.stopAngle))) == 0 ? 0 : 2;
    }
    else
    {
        const bool isJump = stateName == "Jump" || stateName == "Jump2";
        // In a jump the centre sticks to the entity. Otherwise it closes only a share of the gap,
        // a fiftieth at a deltaTime of 0.02, so the part trails behind.
        Vector3 next = isJump ? centre : Lerp(from, entity.position(), deltaTime);
        next.y = centre.y;
        part.centerPos = next;
        // Happens once after a run: the drawn angle is given back, and the part circles the other
        // way.
        if (std::exchange(part.stopAngle, 0) != 0)
            part.dirNum = -part.dirNum;
    }
    // Counted in degrees: with speed 1, rotateSpeed 2, deltaTime 0.5 and dirNum 1 a step adds 1.
    part.curAngle += speed * part.rotateSpeed * deltaTime * part.dirNum;
    const float angle = glm::radians(part.curAngle);
    // The circle is level: at 90 degrees and a distance of 2 the part lies 2 along z from the
    // centre.
    const Vector3 place = *part.centerPos + part.distance * Vector3(std::cos(angle), 0, std::sin(angle));
    // A result that is NaN or infinite is not passed on; the part then stays where it is.
    if (IsFinite(place))
        part.client->setPosition(place);
}

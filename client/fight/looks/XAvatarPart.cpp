#include "client/fight/looks/XAvatarPart.h"

#include "client/assets/GopManager.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/core/EngineExtension.h"
#include "client/fight/looks/BodyMaterials.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/scene/quality/QualityCtrlUtilty.h"
#include "engine/animation/SpringManager.h"
#include "engine/assets/Resources.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using AssetManagement::ObjectLoad;

REGISTER(XAvatarPart, Counted)
{
    using P = XAvatarPart;
    c.Constructor<XAvatar*, std::int32_t, std::int32_t, std::string>({std::int64_t(-1), std::string()});
    c.Static<&P::rootSk>("rootSk");
    c.Static<&P::globalEntityLightDir>("globalEntityLightDir");
    c.Property<&P::xAvatar>("xAvatar");
    c.Property<&P::partType>("partType");
    c.Field<&P::m_AttachPartType>("attachPartType");
    c.Property<&P::attachPartType>("AttachPartType");
    c.Property<&P::skeletonAsset, &P::setSkeletonAsset>("skeletonAsset");
    c.Property<&P::meshAsset, &P::setMeshAsset>("meshAsset");
    c.Property<&P::attachBoneName, &P::setAttachBoneName>("attachBoneName");
    c.Property<&P::attachBoneName>("AttachBoneName");
    c.Property<&P::doneSkeletonPath>("doneSkeletonPath");
    c.Property<&P::doneMeshPath>("doneMeshPath");
    c.Property<&P::transformSkeleton>("transformSkeleton");
    c.Property<&P::transformMesh>("transformMesh");
    c.Property<&P::allBones>("allBones");
    c.Property<&P::skinnedMeshRenderer>("skinnedMeshRenderer");
    c.Property<[](P&) { return false; }>("optimeizeGameObjects"); // skins always find their bones by name
    c.Property<&P::xMaterialComponent>("xMaterialComponent");
    c.Operation<&P::Clear>("Clear");
    c.Operation<&P::UpdateBones>("UpdateBones");
    c.Operation<[](P& part, P*) { part.UpdateBones(); }>("OnAttachSkeletionChange");
    c.Operation<[](P& part, P*) { part.LeaveTarget(); }>("OnAttachPreSkeletionChange");
    c.Operation<&P::GetAttachTargetPart>("GetAttachTargetPart");
    c.Operation<&P::GetBone>("GetBone");
    c.Operation<&P::UpdateShadow>("UpdateShadow");
    c.Operation<&P::ChangeHairColor>("ChangeHairColor");
    c.Operation<&P::MaterialQualityUpdate>("MaterialQualityUpdate");
    c.Operation<&P::UpdateMaterialLight>("UpdateMaterialLight");
    c.Operation<&P::UpdateMaterialShader>("UpdateMaterialShader");
    c.Operation<&P::ClearMaterialQuality>("ClearMaterialQuality");
    c.Operation<&P::DynamicBoneEnabled>("DynamicBoneEnabled");
    c.Operation<[](P&, float, float, float) {}>("Fade"); // fighters do not fade
    c.Operation<[](P&, SceneObject*) {}>("ClearMatEff");
    c.Operation<&P::ToString>("ToString");
}

XAvatarPart::XAvatarPart(XAvatar* avatar, std::int32_t type, std::int32_t attachPartType,
                         const std::string& attachBoneName)
    : m_XAvatar(avatar)
{
    SetPartData(type, attachPartType, attachBoneName);
}

XAvatarPart::~XAvatarPart() = default;

std::string XAvatarPart::ToString() const
{
    return Format("XAvatarPart: m_PartType={0} m_AttachPartType={1} m_AttachBoneName={2}", m_PartType,
                  m_AttachPartType, m_AttachBoneName);
}

// Assets and objects

void XAvatarPart::Load(Piece& piece, const char* pool, std::function<void(SceneObject*)> onReady)
{
    if (!isBuiltIn())
        return piece.load.Start({.name = piece.wanted, .pool = pool, .parent = avatarRoot(), .atOnce = true},
                                std::move(onReady));
    const SceneObject* built = Resources::Load<SceneObject>(piece.wanted);
    onReady(built ? Instantiate(built, avatarRoot()) : nullptr);
}

void XAvatarPart::Drop(Piece& piece, const char* pool)
{
    if (piece.object)
        piece.object->SetActive(false);
    ObjectLoad::GiveBack(piece.object, isBuiltIn() ? nullptr : pool, piece.done);
    piece.object = nullptr;
    piece.done.clear();
}

void XAvatarPart::Want(Piece& piece, const std::string& name)
{
    const std::string before = std::exchange(piece.wanted, name);
    if (before == name)
        return;
    piece.load.Drop();
    if (&piece == &m_Skeleton)
        m_motionsAhead.Drop();
    ObjectLoad::GiveBack(std::exchange(piece.arrived, nullptr), isBuiltIn() ? nullptr : GopManager::Avatar,
                         before);
    piece.isRemoved = name.empty();
    if (name.empty() || name == piece.done)
        return PutOnArrived();
    if (m_XAvatar)
        m_XAvatar->OnRequest();
    Load(piece, GopManager::Avatar,
         [this, &piece, name](SceneObject* object)
         {
             piece.arrived = object;
             if (object && &piece == &m_Skeleton && m_Skeleton.object)
                 m_motionsAhead.Run(LoadMotionsAhead());
             if (object)
                 return PutOnArrived();
             const std::string& error = piece.load.error();
             if (&piece == &m_Mesh && !error.empty() &&
                 error != AssetManagement::AssetInternalLoader::NonExist)
                 Log::Info(name + " 下载错误!" + error);
             PutOnArrived();
             if (m_XAvatar && &piece == &m_Mesh)
                 m_XAvatar->UpdateBones(); // others have waited for it
             if (m_XAvatar)
                 m_XAvatar->onLoadFailed.Raise(this);
         });
}

void XAvatarPart::SetAssets(const std::string& skeleton, const std::string& mesh)
{
    m_isAsking = true;
    Want(m_Mesh, mesh);
    Want(m_Skeleton, skeleton);
    m_isAsking = false;
    PutOnArrived();
}

void XAvatarPart::PutOnArrived(bool hasMotions)
{
    const bool waits =
        m_isAsking || (m_Skeleton.object && (!hasLoaded() || (m_motionsAhead.isRunning() && !hasMotions)));
    if (!waits && m_Skeleton.arrived)
        if (const auto* old =
                m_Skeleton.object ? m_Skeleton.object->GetComponent<AnimationController>() : nullptr)
            m_before = old->progress();
    if (!waits && hasLoaded())
        for (Piece* piece : {&m_Mesh, &m_Skeleton})
            if (std::exchange(piece->isRemoved, false))
                Leave(*piece);
    for (Piece* piece : {&m_Skeleton, &m_Mesh})
        if (waits && piece->arrived)
            piece->arrived->SetActive(false);
        else if (const Ref<SceneObject> came = std::exchange(piece->arrived, nullptr))
            Arrive(*piece, came, piece->wanted);
    m_before.reset();
}

void XAvatarPart::UseObjects(SceneObject* skeleton, SceneObject* mesh)
{
    if (skeleton)
        Arrive(m_Skeleton, skeleton, skeleton->name());
    if (mesh)
        Arrive(m_Mesh, mesh, "");
}

void XAvatarPart::Arrive(Piece& piece, SceneObject* object, const std::string& name)
{
    const std::string wanted = piece.wanted;
    const Ref<SceneObject> came = object;
    Leave(piece);
    // Listeners to the old object's end may have requested another one, or ended the fighter.
    if (!came || piece.wanted != wanted || piece.object)
        return ObjectLoad::GiveBack(came, isBuiltIn() ? nullptr : GopManager::Avatar, name);
    piece.done = name;
    PutOn(piece.object, *came);
}

void XAvatarPart::Join(SceneObject& object)
{
    const bool isSkeleton = &object == m_Skeleton.object;
    if (!isSkeleton || isWhole())
        SetUpMaterial(object);
    if (!isSkeleton)
        QualityCtrlUtilty::AvatarEffectQualityCtrl(m_XAvatar, &object, false);
}

void XAvatarPart::Tell(bool isSkeleton)
{
    if (m_XAvatar && isSkeleton)
        m_XAvatar->OnSkeletionChange(*this);
    else if (m_XAvatar)
        m_XAvatar->OnMeshChange(*this);
}

void XAvatarPart::Finish(SceneObject& object)
{
    const bool isSkeleton = &object == m_Skeleton.object;
    if (!isSkeleton || isWhole())
    {
        LoadBoneEffect(object);
        if (m_XAvatar && m_XAvatar->isCastShadow())
            UpdateShadow(false);
    }
    else
    {
        HangBoneEffect();
        DynamicBoneEnabled(false);
    }
    if (isSkeleton)
        SetUpAnimation();
}

void XAvatarPart::Leave(Piece& piece)
{
    if (!piece.object)
        return;
    const bool isSkeleton = &piece == &m_Skeleton;
    const auto isOn = [&](const Component* component)
    { return component && component->transform()->IsChildOf(piece.object->transform()); };
    if (isSkeleton && m_Mesh.object)
        TakeOffBones(); // it comes back on the next skeleton
    else
        ClearBoneEffect();
    ClearAnimBoneEffect();
    if (isSkeleton)
        ClearBoneAnimation();
    if (isOn(m_material))
        m_material = nullptr;
    if (isOn(m_shadow))
        UpdateShadow(true);
    const Ref<SceneObject> leaving = piece.object;
    const std::string wanted = piece.wanted;
    if (isSkeleton && m_XAvatar && !std::exchange(piece.isLeaving, true))
    {
        m_XAvatar->OnPreSkeletionChange(*this);
        piece.isLeaving = false;
        if (piece.object != leaving) // a listener has seen to it
            return;
    }
    Drop(piece, GopManager::Avatar);
    if (isSkeleton)
        ForgetSkeleton();
    if (piece.wanted != wanted && !piece.wanted.empty() && !piece.load.isLoading())
        Want(piece, std::exchange(piece.wanted, "")); // a listener has requested the removed asset again
}

void XAvatarPart::Clear()
{
    SetAssets("", "");
    Leave(m_Mesh); // objects that were handed in have no names
    Leave(m_Skeleton);
    m_awaitedMotion.clear();
}

// Bone attachment

void XAvatarPart::setAttachBoneName(const std::string& name)
{
    if (std::exchange(m_AttachBoneName, name) != name)
        UpdateBones();
}

BoneMap XAvatarPart::FindBones(Transform& skeleton) const
{
    BoneMap bones;
    AddBones(bones, skeleton);
    bones.try_emplace(skeleton.name(), &skeleton); // with its "(Clone)", for what hangs on the root
    return bones;
}

void XAvatarPart::UpdateBones()
{
    const XAvatarPart* target = GetAttachTargetPart();
    if (target && target->partType() == c_body && target->isSkinComing())
        return Show(false); // it comes with the body
    if (m_AttachBoneName == rootSk && target && target->transformSkeleton())
        m_AttachBoneName = target->transformSkeleton()->name();
    CharacterPart::UpdateBones();
}

SkinnedMeshRenderer* XAvatarPart::skinnedMeshRenderer() const
{
    if (m_Mesh.object)
        return CharacterPart::skinnedMeshRenderer();
    if (!m_Skeleton.object || !m_Mesh.wanted.empty())
        return nullptr;
    for (const Transform* child : transformSkeleton()->children())
        if (auto* skin = child->sceneObject()->GetComponent<SkinnedMeshRenderer>())
            return skin;
    return nullptr;
}

void XAvatarPart::DynamicBoneEnabled(bool enabled)
{
    SpringManager* springs = m_Mesh.wanted.empty() || !m_Skeleton.object
                                 ? nullptr
                                 : m_Skeleton.object->GetComponent<SpringManager>();
    if (springs)
        springs->setEnabled(enabled);
}

// Materials and shadow

void XAvatarPart::UpdateShadow(bool isRemove)
{
    XProjShadow* shadows = !m_XAvatar || m_XAvatar->isUI ? XProjShadow::gui() : XProjShadow::scene();
    if (m_shadow && shadows)
        shadows->RemoveCast(m_shadow);
    m_shadow = isRemove ? nullptr : skinnedMeshRenderer();
    if (m_shadow && shadows)
        shadows->AddCast(m_shadow);
}

void XAvatarPart::SetUpMaterial(SceneObject& object)
{
    m_material = EngineExtension::TryAddComponent<XMaterialComponent>(object);
    m_material->Initialize();
    UpdateMaterialShader();
    MaterialQualityUpdate();
}

void XAvatarPart::UpdateMaterialShader()
{
    if (!m_material || !m_XAvatar)
        return;
    const bool isXray = m_XAvatar->extShaderName() == XMaterialComponent::c_xray;
    if (isXray && m_PartType != 0 && m_PartType != c_body)
        return;
    if (m_material->UpdateMaterialShader(m_XAvatar->repShaderName(), m_XAvatar->extShaderName()))
        MaterialQualityUpdate();
}

void XAvatarPart::MaterialQualityUpdate()
{
    if (!m_material || !m_XAvatar)
        return;
    m_material->uiShow = m_XAvatar->isUI;
    m_material->foceLowQuality = m_XAvatar->materialAutoQuality;
    m_material->UpdateMaterialKeyword();
    if (m_XAvatar->isUI || !m_XAvatar->materialAutoQuality)
        UpdateMaterialLight(m_XAvatar->m_CustomLightEnabled, m_XAvatar->m_CustomLigthDirction,
                            m_XAvatar->m_CustomLightColor);
    else
        UpdateMaterialLight(true, globalEntityLightDir, c_white);
}

void XAvatarPart::UpdateMaterialLight(bool enabled, Vector3 dir, Color color)
{
    if (m_material)
        m_material->UpdateMaterialLight(enabled, dir, color);
}

void XAvatarPart::ClearMaterialQuality()
{
    if (m_material)
        m_material->Reset();
    m_material = nullptr;
}

void XAvatarPart::ResetLook()
{
    // Its objects stay, but not what scripts have made of them.
    m_seenPlace = c_zero;
    for (const Piece* piece : {&m_Skeleton, &m_Mesh})
        if (const Ref<SceneObject> object = piece->object)
        {
            const bool isAway = m_isAway && piece == &m_Skeleton;
            object->transform()->SetLocal(isAway ? c_away : c_zero, c_identity, c_one);
            object->SetActive(true);
        }
    if (const Ref<XMaterialComponent> material = m_material)
    {
        ClearMaterialQuality();
        SetUpMaterial(*material->sceneObject());
    }
}

void XAvatarPart::ChangeHairColor(const std::string& color)
{
    const Color parsed = XGUI::XTextMesh::ToColor(color);
    SkinnedMeshRenderer* skin = parsed.a > 0 ? skinnedMeshRenderer() : nullptr;
    if (!skin)
        return;
    for (const Ref<Material>& own : BodyMaterials::Of(*skin))
        if (own && own->name().find("hair") != std::string::npos)
            return own->setColor(parsed);
}

// The body of an entity: an avatar on a holder below its object.

#include "client/avatar/looks/MeshRendererOutline.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/core/EngineExtension.h"
#include "client/world/effects/XProjBornEntity.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/looks/Riders.h"
#include "engine/animation/SpringManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/ScriptLine.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Static<&E::onCreateEvent>("onCreateEvent");
    c.Static<&E::onDestroyEvent>("onDestroyEvent");
    c.Static<&E::onPartChangeEvent>("onPartChangeEvent");
    c.Static<&E::onPartParticleChangeEvent>("onPartParticleChangeEvent");
    c.Field<&E::skinLeaveClearTime>("skinLeaveClearTime");
    c.Field<&E::skinLeaveTime>("skinLeaveTime");
    c.Field<&E::colliderInitialized>("colliderInitialized");
    c.Field<&E::onCreateEventCall>("onCreateEventCall");
    c.Field<&E::onPartChangeEventCall>("onPartChangeEventCall");
    c.Property<&E::skinNode>("skinNode");
    c.Property<&E::mainAvatar>("mainAvatar");
    c.Property<&E::sparedAvatar>("sparedAvatar");
    c.Property<[](E&) -> Transform* { return nullptr; }>("simpleShadow"); // no longer created
    c.Property<&E::skinCapsuleCollider>("skinCapsuleCollider");
    c.Property<&E::collider>("collider");
    c.Property<&E::skinInitialized>("skinInitialized");
    c.Property<&E::skinInitFrameCount>("skinInitFrameCount");
    c.Operation<&E::Skin_CreateAvatar>("Skin_CreateAvatar");
    c.Operation<&E::Skin_SetAvatarPart>("Skin_SetAvatarPart");
    c.Operation<&E::Skin_Release>("Skin_Clear");

    // Forwarded to the avatar or to one of its parts.
    c.Operation<[](E& e, std::uint8_t partType, bool isMain)
                {
                    if (XAvatarPart* part = e.Utility_GetPartByType(partType, isMain))
                        part->UpdateParentConstraint();
                }>("Skin_UpdateAvatarPart_ParentConstraint");
    c.Operation<[](E& e, std::uint8_t partType, float x, float y, float z, bool isMain)
                {
                    if (XAvatarPart* part = e.Utility_GetPartByType(partType, isMain))
                        part->setScaleFactor({x, y, z});
                }>("Skin_SetAvatarPartScale");
    c.Operation<[](E& e, float x, float y, float z, bool isMain)
                {
                    // Moves the whole avatar relative to its holder, not a single part; a position
                    // that IsPlace rejects is ignored.
                    if (isMain && e.mainAvatar() && IsPlace({x, y, z}))
                        e.mainAvatar()->transform()->setLocalPosition({x, y, z});
                }>("Skin_SetAvatarPartPosition");
    c.Operation<[](E& e, std::int32_t partType, bool visible, bool isMain)
                {
                    if (isMain && e.mainAvatar())
                        e.mainAvatar()->SetPartVisible(partType, visible);
                }>("Skin_SetAvatarPartVisible");
    c.Operation<[](E& e, const std::string& assetName, std::int32_t partType)
                {
                    if (e.mainAvatar())
                        e.mainAvatar()->SetPartBoneEffect(partType, assetName);
                }>("Skin_SetAvatarBoneEffect");
    c.Operation<[](E& e, bool value, std::int32_t partType)
                {
                    if (e.mainAvatar())
                        e.mainAvatar()->SetPartEffectVisible(partType, value);
                }>("Skin_SetAVatarBoneEffectVisible");
    // Multiplies the present radius, so repeated calls build on each other: 0.5 scaled by 2 twice
    // ends at 2.
    c.Operation<[](E& e, float scale)
                {
                    if (CapsuleCollider* capsule = e.skinCapsuleCollider())
                        capsule->setRadius(capsule->radius() * scale);
                }>("Skin_SetColliderRadiusScaling");
    c.Operation<[](E& e, float scale)
                {
                    if (CapsuleCollider* capsule = e.skinCapsuleCollider())
                        capsule->setRadius(scale);
                }>("Skin_SetColliderRadiusScalingNotMultiply");
    c.Operation<[](E&) { return XProjBornEntity::scene(); }>("GetProjBornEntity");
}

XAvatar* GMEntity::mainAvatar() const
{
    return m_mainAvatar;
}

// Players answer with their character controller even if a skin capsule exists, because
// Skin_CreateCollider disables the capsule for them. Others fall back to the controller while they
// have no capsule; the result may be null.
Component* GMEntity::collider() const
{
    if (IsPlayer() || !m_skinCapsuleCollider)
        return m_Move_CharacterController;
    return m_skinCapsuleCollider;
}

bool GMEntity::Skin_IsCollider(const Collider& collider) const
{
    return this->collider() == &collider;
}

void GMEntity::ShowAvatar(bool visible)
{
    if (m_mainAvatar)
        m_mainAvatar->setTooNear(!visible);
}

// Lifetime

void GMEntity::Skin_CreateAvatar(bool isMain)
{
    // Repeated calls are allowed: holder, collider and avatar are created once, while levels and
    // visibility are applied and onCreateEvent is raised each time. Without a game object nothing
    // happens.
    if (!m_gameObject)
        return;
    // Set before Skin_SetVisible runs below, which starts the leave time only for an initialized
    // skin and records the frame count only for one that is not.
    m_skinInitialized = true;
    if (!m_skinNode)
        m_skinNode = SceneObject::Make("skins", transform())->transform();
    Skin_CreateCollider();
    if (!m_gameObject->activeSelf())
        m_gameObject->SetActive(true);
    if (isMain && !m_mainAvatar)
    {
        m_mainAvatar = SceneObject::Make("MainAvatar", m_skinNode)->AddComponent<XAvatar>();
        // Connected before the first part can be added, so that no completion is missed, and
        // inside the check, so that a second call doesn't connect the listeners twice.
        m_mainAvatar->onPartComplete.Add(this, &GMEntity::Skin_OnMainAvatarPartComplete);
        m_mainAvatar->onPartUninstall.Add(this, &GMEntity::Skin_OnMainAvatarPartUninstall);
        m_mainAvatar->onPartParticle.Add(this, &GMEntity::Skin_OnPartParticle);
    }
    Skin_UpdateAvatarQuality(); // applies earlier requests
    Skin_UpdateHairMaterialQuality();
    Skin_UpdateAvatarCulling();
    Skin_SetVisible(m_visibleTag == 0);
    if (m_gameObject->layer() != GMEntityDefine::entityLayer)
        EngineExtension::SetLayer(*transform(), GMEntityDefine::entityLayer, true);
    // Comes last, so that listeners find the avatar set up and can dress it with
    // Skin_SetAvatarPart.
    onCreateEvent.Raise(m_entityId);
}

// Players collide by their character controller, others by a capsule on the entity's object. An
// existing capsule is kept, and is switched off for a player.
void GMEntity::Skin_CreateCollider()
{
    if (m_skinCapsuleCollider)
        m_skinCapsuleCollider->setEnabled(!IsPlayer());
    else if (IsPlayer())
        moveCharacterController()->setEnabled(true);
    else
    {
        m_skinCapsuleCollider = EngineExtension::TryAddComponent<CapsuleCollider>(*m_gameObject);
        m_skinCapsuleCollider->setEnabled(true);
    }
}

// Empties the body once the entity has been hidden for skinLeaveClearTime. With a value of 10 and
// hiding at game time 100, nothing happens at 109 and FakeClear runs at 110. A clear time of 0 or
// less turns this off.
void GMEntity::Skin_Update()
{
    HeadLook_Update();
    if (skinLeaveClearTime <= 0 || skinLeaveTime <= 0 || m_visibleTag == 0 ||
        Clock::gameTime() - skinLeaveTime < skinLeaveClearTime)
        return;
    // Zero disarms the timer, so the body is cleared once and not again until Skin_SetVisible
    // hides the entity anew.
    skinLeaveTime = 0;
    if (m_mainAvatar)
        m_mainAvatar->FakeClear();
}

// Hides the body by moving its holder far away instead of deactivating it, and keeps animators,
// avatar, riders and leave time in step with that.
void GMEntity::Skin_SetVisible(bool visible)
{
    constexpr Vector3 c_away(0, -99999, 0);
    if (!m_skinInitialized)
        m_skinInitFrameCount = visible ? Clock::frameCount() : 0;
    if (!m_skinNode)
        return;
    if (visible)
        m_skinNode->setLocalPosition(c_zero);
    else
        m_skinNode->setPosition(c_away);
    // Has to follow the move of the holder, because the seats on the mount move with it.
    SeatRiders(*this);
    mainAvatarAnimators.ForEach(-1,
                                [&](AnimationController& controller) {
                                    controller.cullingMode = visible ? AnimationCulling::AlwaysAnimate
                                                                     : AnimationCulling::SkipTransforms;
                                });
    if (m_mainAvatar)
        m_mainAvatar->setEnabled(visible);
    // Showing stores 0, which stops the countdown in Skin_Update; hiding starts it from the
    // present game time.
    if (skinLeaveClearTime > 0 && m_skinInitialized)
        skinLeaveTime = visible ? 0 : static_cast<float>(Clock::gameTime());
    // Reads m_visibleTag rather than the parameter, so the tag has to be up to date before this
    // method is called.
    Skin_UpdateShadowQuality();
}

void GMEntity::Skin_Release()
{
    if (m_outline)
        m_outline->isOn = false;
    Renew<Appearance>();
    SeatRiders(*this);
    if (m_mainAvatar)
        m_mainAvatar->Clear();
    onDestroyEvent.Raise(m_entityId);
    // Drops parts that a listener has requested meanwhile, so that the next user of the body doesn't get them.
    if (m_mainAvatar && !m_mainAvatar->waitLoadParts().empty())
        m_mainAvatar->Clear();
}

// Parts

void GMEntity::Skin_SetAvatarPart(std::uint8_t partType, PartName skl, PartName body, PartName face,
                                  PartName hair, PartName hand, PartName leg, PartName armor,
                                  std::uint8_t parentType, PartName parentBoneName, bool isMain)
{
    XAvatar* avatar = isMain ? mainAvatar() : nullptr;
    if (isMain && !avatar)
        ScriptLine::Warn("The entity has no body yet: dress it from onCreateEvent on");
    if (!avatar)
        return;
    const Ref<XAvatarPart> part = avatar->AddPart(partType);
    // A null name means unchanged, while an empty name is a value of its own. The parent type has
    // no such null and is written on each call.
    part->setParentPartType(parentType);
    if (parentBoneName)
        part->setParentBoneName(*parentBoneName);
    auto* dressed = dynamic_cast<XAvatarBodyPart*>(part.get());
    // The comparison needs the old asset name, so it comes before setAssetName. An empty name
    // takes the cast away; a new name adds one only while the part has no model. Both use the
    // avatar's instance id as the key.
    if (skl)
    {
        if (dressed && skl->empty())
            XProjBornEntity::RemoveCast(avatar->instanceId());
        else if (dressed && *skl != part->assetName() && !part->transform())
            BronEntityAddCast(avatar->instanceId()); // otherwise the present body stays visible meanwhile
        part->setAssetName(*skl);
    }
    if (!dressed)
        return;
    using Skin = XAvatarPart::BodyPartSkinType;
    const std::pair<Skin, PartName*> skins[] = {{Skin::Body, &body}, {Skin::Face, &face},
                                                {Skin::Hair, &hair}, {Skin::Hand, &hand},
                                                {Skin::Leg, &leg},   {Skin::Armor, &armor}};
    for (const auto& [skin, name] : skins)
        if (*name)
            dressed->SetSkinName(skin, **name);
}

void GMEntity::BronEntityAddCast(std::int32_t instanceId)
{
    constexpr float c_size = 4;
    if (!GMEntityDefine::IsShieldingBronEntity(m_entityType))
        XProjBornEntity::AddCast(instanceId, transform(), m_entityId, c_size);
}

// Connects a freshly loaded part with the rest of the entity. Work for the body alone comes first,
// then animators and riders, and the event last, so that listeners see the part after all these
// steps.
void GMEntity::Skin_OnMainAvatarPartComplete(XAvatarPart* part)
{
    const std::int32_t type = part->partType();
    if (type == XAvatar::bodyType)
    {
        if (part->transform())
            Skin_InitCollider(*part->transform());
        HeadLook_InitController(*part);
        if (autoSyncBodyHotRadius)
            Utility_SyncHotRadiusByPart(type, 0, true);
        // The uninstall of the former body has reset m_springManager, so this searches the new
        // model.
        Skin_UpdateSpringBoneQuality();
        if (auto* outline = m_mainAvatar->GetComponent<MeshRendererOutline>())
            outline->Find();
    }
    if (type == XAvatar::bodyType || type == XAvatar::mountType)
        Skin_UpdateFurMaterialQuality();
    Anim_InitPartAnimator(*part);
    if (m_entityType == 1)
        for (const std::int32_t group : {0, 1})
            m_mainAvatar->Quality_OnDecorateQualityChange(group, type);
    GMEntityManager::FindBonesOfHeads(m_entityId);
    SeatRiders(*this);
    // The third argument tells a completed part from an uninstalled one, for which
    // Skin_OnMainAvatarPartUninstall passes false.
    onPartChangeEvent.Raise(m_entityId, type, true, true);
}

void GMEntity::Skin_OnMainAvatarPartUninstall(XAvatarPart* part)
{
    const std::int32_t type = part->partType();
    if (type == XAvatar::bodyType)
    {
        // Switched off before the pointer is dropped, since the entity can't reach the component
        // through it afterwards. The null makes Skin_UpdateSpringBoneQuality search again on the
        // next body.
        if (m_springManager)
            m_springManager->setEnabled(false);
        m_springManager = nullptr;
        HeadLook_Clear();
    }
    Anim_UnInitPartAnimator(type);
    SeatRiders(*this);
    onPartChangeEvent.Raise(m_entityId, type, false, true);
}

void GMEntity::Skin_OnPartParticle(XAvatarPart* part, bool isAttach)
{
    onPartParticleChangeEvent.Raise(m_entityId, part->partType(), isAttach, true);
}

void GMEntity::Skin_InitCollider(const Transform& model)
{
    // Set even if the model has no capsule: it tells that a body has arrived, not that measures
    // were found.
    colliderInitialized = true;
    CapsuleCollider* measure = model.sceneObject()->GetComponent<CapsuleCollider>();
    if (!measure)
        return;
    // The model's capsule only serves as a measure, so it is switched off and doesn't collide
    // beside the entity's own collider; Utility_SyncColliderByPart can still read it.
    measure->setEnabled(false);
    const float scale = measure->transform()->localScale().y;
    Vector3 center = measure->center() * scale;
    // The comparison is exact and follows the scaling: a center of 1 at scale 1 and one of 0.5 at
    // scale 2 both become 1.08, while 1.01 stays.
    if (IsPlayer() && center.y == 1)
        center.y = 1.08f; // keeps the feet of characters of the usual size on the ground
    RoundCollider* own = m_skinCapsuleCollider;
    if (IsPlayer())
        own = moveCharacterController();
    if (!own)
        return;
    own->setCenter(center);
    own->setRadius(measure->radius() * scale);
    own->setHeight(measure->height() * scale);
    if (IsPlayer())
        moveCharacterController()->slopeLimit = 50;
}

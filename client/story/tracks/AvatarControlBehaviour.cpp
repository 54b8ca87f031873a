/*
 * Builds a character from a list of parts and changes single parts while it is shown. UpdateAvatar
 * starts a new character and takes each entry through Dress, HandOverAnimation and the loading of
 * effects, in that order, since the animation needs the model that dressing provides. OnAddPart
 * takes one part the same way and also records it in the list, from which the next UpdateAvatar
 * builds. Parts without an anchor of their own belong to the parent object.
 */
#include "client/story/tracks/AvatarControlBehaviour.h"

#include "client/story/actors/XStoryAvatarBodyPart.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"

using PartType = AvatarControlBehaviour::AvatarPartType;

REGISTER_ENUM(AvatarControlBehaviour::AvatarPartType)
{
    c.Value("Body", PartType::Body);
    c.Value("Face", PartType::Face);
    c.Value("Hair", PartType::Hair);
    c.Value("Mount", PartType::Mount);
    c.Value("RWeapon", PartType::RWeapon);
    c.Value("LWeapon", PartType::LWeapon);
    c.Value("Wing", PartType::Wing);
    c.Value("HeadBar", PartType::HeadBar);
    c.Value("Chest", PartType::Chest);
    c.Value("Ornament", PartType::Ornament);
    c.Value("Cloak", PartType::Cloak);
    c.Value("Waist", PartType::Waist);
    c.Value("Bracelet", PartType::Bracelet);
    c.Value("Horcrux", PartType::Horcrux);
    c.Value("Footprint", PartType::Footprint);
    c.Value("Soul", PartType::Soul);
    c.Value("Body2", PartType::Body2);
    c.Value("Scoop", PartType::Scoop);
}

REGISTER(AvatarControlBehaviour::AvatarPartInfo, Counted)
{
    using Info = AvatarControlBehaviour::AvatarPartInfo;
    c.Field<&Info::ptype>("ptype");
    c.Field<&Info::attType>("attType");
    c.Field<&Info::attBoneName>("attBoneName");
    c.Field<&Info::sklPrefab>("sklPrefab");
    c.Field<&Info::bodyPrefab>("bodyPrefab");
    c.Field<&Info::hairPrefab>("hairPrefab");
    c.Field<&Info::facePrefab>("facePrefab");
    c.Field<&Info::boneEffectPrefab>("boneEffectPrefab");
}

REGISTER(AvatarControlBehaviour, ClipBehaviour)
{
    using B = AvatarControlBehaviour;
    c.Field<&B::avatarParts>("avatarParts", Marks::Read);
    c.Field<&B::parent>("parent", Marks::Read);
    c.Field<&B::director>("director", Marks::Read);
    c.Property<&B::Avatar>("Avatar");
    c.Operation<&B::UpdateAvatar>("UpdateAvatar");
    c.Operation<&B::OnAddPart>("OnAddPart");
}

// Takes the loaded objects and not the asset names, so the request must have its templates by now.
AvatarControlBehaviour::AvatarPartInfo::AvatarPartInfo(const StoryPartRequest& request)
    : ptype(static_cast<AvatarPartType>(request.ptype))
    , attType(static_cast<AvatarPartType>(request.attType))
    , attBoneName(request.attBoneName)
    , sklPrefab(request.assetPrefab)
    , bodyPrefab(request.bodyAssetPrefab)
    , hairPrefab(request.hairAssetPrefab)
    , facePrefab(request.faceAssetPrefab)
    , boneEffectPrefab(request.boneEffectAssetPrefab)
{
}

// An anchor that is registered but null counts as none, and the parent is used.
Transform* AvatarControlBehaviour::AnchorOf(AvatarPartType type) const
{
    const auto own = partParent.find(type);
    if (own != partParent.end() && own->second)
        return own->second;
    return parent ? parent->transform() : nullptr;
}

void AvatarControlBehaviour::UpdateAvatar()
{
    // Always a new character, even without a parent; in that case it has no parts.
    m_Avatar = New<XStoryAvatarNew>();
    m_Avatar->director = director;
    if (!parent)
        return;
    m_Avatar->mTransform = parent->transform();
    // The layer changes only if it exists and there is something to wear; otherwise the parent
    // keeps its own.
    if (const int layer = Layers::Find("UIModel"); layer >= 0 && !avatarParts.empty())
        parent->setLayer(layer);
    for (const Ref<AvatarPartInfo>& info : avatarParts)
    {
        const Ref<XStoryAvatarPartNew> part = Dress(*info);
        HandOverAnimation(*part);
        part->LoadModelEffect();
    }
}

Ref<XStoryAvatarPartNew> AvatarControlBehaviour::Dress(const AvatarPartInfo& info)
{
    const Ref<XStoryAvatarPartNew> part = m_Avatar->AddPart(static_cast<std::int32_t>(info.ptype));
    part->m_ParentPartType = static_cast<std::int32_t>(info.attType);
    part->m_ParentBoneName = info.attBoneName;
    // Null means no change: a request that brings only hair leaves the part's body and face as
    // they are.
    const auto take = [](Ref<SceneObject>& place, const Ref<SceneObject>& object)
    {
        if (object)
            place = object;
    };
    take(part->assetPrefab, info.sklPrefab);
    take(part->boneEffectAssetPrefab, info.boneEffectPrefab);
    // Only a body part has places for these three, so they are ignored for other types.
    if (auto* body = dynamic_cast<XStoryAvatarBodyPart*>(part.get()))
    {
        take(body->bodyAssetPrefab, info.bodyPrefab);
        take(body->faceAssetPrefab, info.facePrefab);
        take(body->hairAssetPrefab, info.hairPrefab);
    }
    part->SetDirty();
    return part;
}

/// The character, or what holds the part, is animated; the model follows.
void AvatarControlBehaviour::HandOverAnimation(const XStoryAvatarPartNew& part) const
{
    if (!part.transform())
        return;
    const auto type = static_cast<AvatarPartType>(part.partType);
    // Unlike AnchorOf, this does not fall back to the parent: the parent's controller is for the
    // body alone, and a part without an anchor keeps its own animation.
    const auto anchor = partParent.find(type);
    AnimationController* holder = nullptr;
    if (type == AvatarPartType::Body)
        holder = parent->GetComponent<AnimationController>();
    else if (anchor != partParent.end() && anchor->second)
        holder = anchor->second->GetComponent<AnimationController>();
    auto* own = part.transform()->GetComponent<AnimationController>();
    // Nothing to hand over if no controller holds the part or the model's own is the holder. A
    // body without a controller is still posed by the parent's; other parts without one are left
    // as they are.
    if (!holder || holder == own || (!own && type != AvatarPartType::Body))
        return;
    if (own)
    {
        // The holder takes over the model's skeleton and the model's controller is switched off,
        // so that the two do not both animate it.
        holder->setSkeleton(own->skeleton());
        own->setEnabled(false);
    }
    holder->PoseInstead(*part.transform());
}

XStoryAvatarPartNew* AvatarControlBehaviour::OnAddPart(const AvatarPartInfo& item)
{
    // Parts can be added only after UpdateAvatar has made the character.
    if (!m_Avatar)
        return nullptr;
    // Entries are matched by type, so adding a second weapon of one type updates the first entry
    // instead of making another.
    const auto known =
        std::ranges::find(avatarParts, item.ptype, [](const auto& info) { return info->ptype; });
    if (known == avatarParts.end())
        avatarParts.push_back(New<AvatarPartInfo>(item));
    else
    {
        AvatarPartInfo& info = **known;
        info.hairPrefab = item.hairPrefab;
        info.facePrefab = item.facePrefab;
        info.bodyPrefab = item.bodyPrefab;
        info.boneEffectPrefab = item.boneEffectPrefab;
        if (item.sklPrefab) // else the body stays, and only its skins change
        {
            // The replaced object is hidden if it stands in the scene itself. A template is left
            // active, and so is an object that is handed in again.
            const Ref<SceneObject> before = std::exchange(info.sklPrefab, item.sklPrefab);
            if (before && before != item.sklPrefab && !before->isTemplate())
                before->SetActive(false);
        }
    }
    const Ref<XStoryAvatarPartNew> part = Dress(item);
    // Without a new skeleton object the model is not replaced, so its animation is not handed over
    // again.
    if (item.sklPrefab)
        HandOverAnimation(*part);
    part->LoadModelEffect();
    return part;
}

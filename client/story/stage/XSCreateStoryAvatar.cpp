/*
 * Builds a character on its own object from a list of parts. For each part it makes instances of
 * the templates and hands them to the XStoryAvatar, after swapping in the player's templates where
 * the part asks for a copy. Templates taken from the player are noted in m_taken and given back on
 * destruction.
 */
#include "client/story/stage/XSCreateStoryAvatar.h"

#include "client/core/EngineExtension.h"
#include "client/story/stage/StoryScene.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"

REGISTER(XSCreateStoryAvatar, Component)
{
    using A = XSCreateStoryAvatar;
    c.Field<&A::isUI>("isUI");
    c.Field<&A::isShadows>("isShadows");
    c.Field<&A::avatarParts>("avatarParts");
    c.Property<&A::Avatar>("Avatar");
    c.Operation<&A::OnAddPart>("OnAddPart", {"", -1, ""});
}

void XSCreateStoryAvatar::OnCreate()
{
    m_Avatar = EngineExtension::TryAddComponent<XStoryAvatar>(*sceneObject());
    m_Avatar->isUI = isUI;
    m_Avatar->setIsCastShadow(isShadows);
    for (const Ref<StoryAvatarPart>& part : avatarParts)
        if (part)
            AddPart(*part);
}

void XSCreateStoryAvatar::AddPart(StoryAvatarPart& info)
{
    // If the player has no part of this type, the listed templates stay. If there is one, both are
    // replaced, even where one of them is null.
    if (info.isCopyMain && XSInterface::gameInterface)
        if (const auto worn =
                XSInterface::gameInterface->GetMainAvatarPart(static_cast<std::int32_t>(info.ptype)))
        {
            info.sklPrefab = worn->sklPrefab;
            info.meshPrefab = worn->meshPrefab;
            // A template that is taken for two parts is entered twice, so it is given back once
            // for each taking.
            m_taken.push_back(info.sklPrefab);
            m_taken.push_back(info.meshPrefab);
        }
    const auto make = [this](const SceneObject* prefab) { return StoryScene::Show(*this, prefab, nullptr); };
    const Ref<SceneObject> effect = make(info.boneEffect);
    const Ref<XStoryAvatarPart> part =
        m_Avatar->AddPart(static_cast<std::int32_t>(info.ptype), make(info.sklPrefab), make(info.meshPrefab),
                          static_cast<std::int32_t>(info.attType), info.attBoneName);
    part->LoadBoneEffect(effect);
    // The controller animates the skeleton, so a part without one is finished here.
    if (!info.controller || !part->skeletonGameObject())
        return;
    auto* animator = EngineExtension::TryAddComponent<AnimationController>(*part->skeletonGameObject());
    animator->cullingMode = AnimationCulling::AlwaysAnimate;
    animator->setController(info.controller);
}

void XSCreateStoryAvatar::OnDestroy()
{
    // The avatar is cleared before the templates that its parts were made from are given back.
    if (m_Avatar)
        m_Avatar->Clear();
    // The exchange empties the list, so nothing is given back twice. Templates that the cache no
    // longer holds are skipped.
    for (const Ref<SceneObject>& one : std::exchange(m_taken, {}))
        if (one && XSInterface::gameInterface &&
            XSInterface::gameInterface->CacheContainsRawObject(one.get()))
            XSInterface::gameInterface->DestroyAsset(one.get());
}

void XSCreateStoryAvatar::OnAddPart(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                                    std::int32_t attachPartType, const std::string& attachBoneName)
{
    if (m_Avatar)
        m_Avatar->AddPart(type, skeleton, mesh, attachPartType, attachBoneName);
}

#pragma once

#include "client/story/actors/HeadLookController.h"
#include "client/story/actors/StoryPart.h"
#include "engine/animation/SpringManager.h"
#include "engine/animation/TimelinePlayer.h"

class XStoryAvatarPartPlayable;

/// A story's character whose parts stay where they are in the scene, tied to each other by constraints.
class XStoryAvatarPlayable : public Counted, public Character<XStoryAvatarPartPlayable>
{
    REGISTERED(XStoryAvatarPlayable)

public:
    XStoryAvatarPlayable() : Character(false) {}

    Ref<Transform> m_Transform; ///< the character's root, set by who makes it
    Ref<TimelinePlayer> director;
    Ref<SceneObject> parent; ///< whose layer the parts take

    XStoryAvatarPartPlayable* AddPart(std::int32_t type, SceneObject* skeleton, SceneObject* mesh = nullptr,
                                      std::int32_t attachPartType = -1,
                                      const std::string& attachBoneName = {});
};

class XStoryAvatarPartPlayable : public Counted, public StoryPart
{
    REGISTERED(XStoryAvatarPartPlayable)

public:
    explicit XStoryAvatarPartPlayable(XStoryAvatarPlayable* avatar = nullptr) : m_xStoryAvatar(avatar) {}

    XStoryAvatarPlayable* xStoryAvatar() const { return m_xStoryAvatar; }
    XStoryAvatarPartPlayable* attachTargetPart() const;
    Transform* headBone() const { return GetBone("Bip001 Head"); }
    // Set by the code that creates the character.
    Ref<HeadLookController> headLookController;
    Ref<SpringManager> springManager;

    void ShowPart(bool shown);
    /// Ties what is in the effect to the bones after which it is called.
    void LoadBoneEffect(SceneObject* effect);

protected:
    CharacterPart* attachTarget() const override { return attachTargetPart(); }
    Transform* avatarRoot() const override
    {
        return m_xStoryAvatar ? m_xStoryAvatar->m_Transform.get() : nullptr;
    }
    SceneObject* layerSource() const override
    {
        return m_xStoryAvatar ? m_xStoryAvatar->parent.get() : nullptr;
    }
    bool isUI() const override { return m_xStoryAvatar && m_xStoryAvatar->isUI; }
    bool castsShadow() const override { return m_xStoryAvatar && m_xStoryAvatar->isCastShadow(); }
    void Tell(bool isSkeleton) override;
    void Hang(Transform& object, Transform& parent) override;

private:
    Weak<XStoryAvatarPlayable> m_xStoryAvatar;
};

#pragma once

#include "client/core/XSInterface.h"
#include "client/story/actors/XStoryAvatar.h"

/// Puts a character together out of templates; some may be what the player wears.
class XSCreateStoryAvatar : public Component
{
    REGISTERED(XSCreateStoryAvatar)

public:
    bool isUI = false;
    bool isShadows = false;
    std::vector<Ref<StoryAvatarPart>> avatarParts;

    XStoryAvatar* Avatar() const { return m_Avatar; }
    /// Takes the names of the assets.
    void OnAddPart(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                   std::int32_t attachPartType, const std::string& attachBoneName);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void AddPart(StoryAvatarPart& part);

    Ref<XStoryAvatar> m_Avatar;
    std::vector<Ref<SceneObject>> m_taken; ///< templates of the player's, to be given back
};

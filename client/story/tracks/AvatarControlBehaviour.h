#pragma once

#include "client/core/XSInterface.h"
#include "client/story/actors/XStoryAvatarNew.h"
#include "engine/animation/Playable.h"

/// The character that a clip has dressed for one playing of the timeline.
class AvatarControlBehaviour : public ClipBehaviour
{
    REGISTERED(AvatarControlBehaviour)

public:
    enum class AvatarPartType : std::int32_t
    {
        Body = 0,
        Face = 1,
        Hair = 2,
        Mount = 3,
        RWeapon = 4,
        LWeapon = 5,
        Wing = 6,
        HeadBar = 7,
        Chest = 8,
        Ornament = 9,
        Cloak = 10,
        Waist = 11,
        Bracelet = 12,
        Horcrux = 13,
        Footprint = 14,
        Soul = 15,
        Body2 = 16,
        Scoop = 17
    };

    /// Objects of one part: templates in a clip, instances once it is dressed.
    class AvatarPartInfo : public Counted
    {
        REGISTERED(AvatarPartInfo)

    public:
        AvatarPartInfo() = default;
        /// Takes the templates of a finished request.
        explicit AvatarPartInfo(const StoryPartRequest& request);

        AvatarPartType ptype = AvatarPartType::Body;
        AvatarPartType attType = AvatarPartType::Mount; ///< the part that it follows
        std::string attBoneName;
        Ref<SceneObject> sklPrefab;
        Ref<SceneObject> bodyPrefab, hairPrefab, facePrefab; ///< of the body only
        Ref<SceneObject> boneEffectPrefab;
    };
    using Anchors = std::map<AvatarPartType, Ref<Transform>>;

    std::vector<Ref<AvatarPartInfo>> avatarParts;
    Ref<SceneObject> parent; ///< the character's root
    Ref<TimelinePlayer> director;
    Anchors partParent; ///< below which parts stand that have a place of their own

    XStoryAvatarNew* Avatar() const { return m_Avatar; }
    void UpdateAvatar();
    /// Takes what the record has. What it lacks stays as it is.
    XStoryAvatarPartNew* OnAddPart(const AvatarPartInfo& item);
    /// Parent of a part's objects.
    Transform* AnchorOf(AvatarPartType type) const;

private:
    Ref<XStoryAvatarPartNew> Dress(const AvatarPartInfo& info);
    void HandOverAnimation(const XStoryAvatarPartNew& part) const;

    Ref<XStoryAvatarNew> m_Avatar;
};

ENUMERATION(AvatarControlBehaviour::AvatarPartType)

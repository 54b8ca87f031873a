#pragma once

#include "client/story/tracks/AvatarControlBehaviour.h"

/// Dresses a character when the timeline is built. What it has made it keeps for the next time. Several players may show
/// the same timeline at once, as when a story fades out while the next one begins: each has its own people.
class AvatarControlClip : public ClipAsset
{
    REGISTERED(AvatarControlClip)

public:
    using AvatarPartInfo = AvatarControlBehaviour::AvatarPartInfo;
    using AvatarPartType = AvatarControlBehaviour::AvatarPartType;

    ExposedReference parent; ///< the character's root, unless there is a path
    std::string parentPath;  ///< below the timeline player's object
    PostPlayback postPlayback = PostPlayback::Revert;
    std::vector<Ref<AvatarPartInfo>> parts;

    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;

    /// The behaviour of the last build.
    AvatarControlBehaviour* m_control() const { return m_behaviour; }
    XStoryAvatarNew* Avatar() const { return m_behaviour ? m_behaviour->Avatar() : nullptr; }
    /// The character that this player shows; null before its first build.
    XStoryAvatarNew* AvatarOf(TimelinePlayer* player) const;

    /// Changes the character that is dressed now, until the next build.
    void ChangePart(const AvatarPartInfo& part);
    /// Takes effect with the next build, for the player that built last, or for the first one.
    void RepalceParts(const AvatarPartInfo& part);
    void RepalceParts(const AvatarPartInfo& part, TimelinePlayer* player);
    bool ContainPartType(std::int32_t type) const
    {
        return FindPart(static_cast<AvatarPartType>(type)) != nullptr;
    }
    /// Object that was created for a template's name.
    SceneObject* GetPrefab(const std::string& name, std::int32_t type) const;
    /// Lets the head turn towards others.
    void AddHeadLock();
    void ClearPart();

    /// Names from below the root of the hierarchy down to the object.
    static std::string copyPath(const SceneObject* object);

private:
    using Wardrobe = std::map<std::string, Ref<SceneObject>>; ///< by template
    /// State of one timeline player.
    struct Showing
    {
        std::vector<Ref<AvatarPartInfo>>
            parts; ///< in place of the clip's own, once some of them were replaced
        AvatarControlBehaviour::Anchors partParent;
        std::map<AvatarPartType, Wardrobe> prefabList;
        Ref<AvatarControlBehaviour> behaviour; ///< of its last build
    };

    AvatarPartInfo* FindPart(AvatarPartType type) const;
    SceneObject* FindRoot(const TimelinePlayer& player) const;
    static void FindAnchors(AvatarControlBehaviour::Anchors& anchors, const Transform& root);
    /// State of that player, with the parts requested before there was one.
    Showing& ShowingOf(TimelinePlayer* player);
    TimelinePlayer* lastPlayer() const { return m_behaviour ? m_behaviour->director.get() : nullptr; }
    Ref<AvatarPartInfo> Make(const AvatarPartInfo& from, Graph& graph, PostPlayback after);
    Ref<SceneObject> Instance(Wardrobe& wardrobe, SceneObject* source, Transform* anchor, Graph& graph,
                              PostPlayback after);
    static Ref<SceneObject> Skin(Wardrobe& wardrobe, SceneObject* source);

    Ref<AvatarControlBehaviour> m_behaviour;
    std::map<Ref<TimelinePlayer>, Showing> m_showings;
};

class AvatarControlTrack : public Track
{
    REGISTERED(AvatarControlTrack)
};

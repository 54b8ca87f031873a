#pragma once

#include "client/story/actors/StoryPart.h"

class XStoryAvatarPart;

/// A character that a story puts together out of parts, which it is given or loads by name.
class XStoryAvatar : public Component, public Character<XStoryAvatarPart>
{
    REGISTERED(XStoryAvatar)

public:
    XStoryAvatar() : Character(false) {}

    /// The part of that type, which keeps what it is attached to if it is there already.
    XStoryAvatarPart* AddPart(std::int32_t type, SceneObject* skeleton, SceneObject* mesh = nullptr,
                              std::int32_t attachPartType = -1, const std::string& attachBoneName = {});
    XStoryAvatarPart* AddPart(std::int32_t type, const std::string& skeleton, const std::string& mesh = {},
                              std::int32_t attachPartType = -1, const std::string& attachBoneName = {});

protected:
    void OnDestroy() override { Clear(); }

private:
    XStoryAvatarPart* Obtain(std::int32_t type, std::int32_t attachPartType,
                             const std::string& attachBoneName);
};

/// Part of the character, on the character's own object.
class XStoryAvatarPart : public Component, public StoryPart
{
    REGISTERED(XStoryAvatarPart)

public:
    XStoryAvatar* xStoryAvatar() const { return m_xStoryAvatar; }
    XStoryAvatarPart* attachTargetPart() const;

    const std::string& skeletonAsset() const { return m_Skeleton.wanted; }
    void setSkeletonAsset(const std::string& name) { SetAssets(name, {}); }
    const std::string& meshAsset() const { return m_Mesh.wanted; }
    void setMeshAsset(const std::string& name) { SetAssets({}, name); }
    /// Those that are not empty. The old ones are seen until both have come.
    void SetAssets(const std::string& skeleton, const std::string& mesh);
    /// Something that it is to have is still on its way.
    bool isLoading() const { return m_Skeleton.isLoading || m_Mesh.isLoading; }

    /// Instances from elsewhere become its own.
    void UseSkeleton(SceneObject* skeleton) { Use(m_Skeleton, skeleton); }
    void UseMesh(SceneObject* mesh) { Use(m_Mesh, mesh); }
    /// Hangs what is in the effect on the bones after which it is called.
    void LoadBoneEffect(SceneObject* effect);
    void Clear();

protected:
    CharacterPart* attachTarget() const override { return attachTargetPart(); }
    Transform* avatarRoot() const override { return transform(); }
    Entrance* entrance() const override;
    SceneObject* layerSource() const override { return sceneObject(); }
    bool isUI() const override { return m_xStoryAvatar && m_xStoryAvatar->isUI; }
    bool castsShadow() const override { return m_xStoryAvatar && m_xStoryAvatar->isCastShadow(); }
    void Tell(bool isSkeleton) override;
    void Join(SceneObject& object) override;

private:
    friend class XStoryAvatar;

    /// Skeletons or skins, each made once and kept for when it is wanted again.
    struct Wardrobe
    {
        Ref<SceneObject>& shown;
        std::string wanted{};
        std::map<std::string, Ref<SceneObject>> objects{}; ///< by asset
        Ref<SceneObject> arrived{};                        ///< hidden until all has come that goes with it
        bool isLoading = false;                            ///< what is wanted is loading
    };

    void Want(Wardrobe& wardrobe, const std::string& name);
    void Arrive(Wardrobe& wardrobe, const std::string& name, Object* loaded);
    void PutOnArrived();
    void Use(Wardrobe& wardrobe, SceneObject* object);
    static void Empty(Wardrobe& wardrobe);
    void ClearMesh();
    void ClearSkeleton();

    Ref<XStoryAvatar> m_xStoryAvatar;
    Wardrobe m_Skeleton{m_SkeletonGameObject};
    Wardrobe m_Mesh{m_MeshGameObject};
};

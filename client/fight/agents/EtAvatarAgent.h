#pragma once

#include "client/assets/AnimationPack.h"
#include "client/core/LatestRequest.h"
#include "client/fight/looks/XAvatarPart.h"

class AnimationController;

namespace VIrad::Scene
{

/// Models of an entity, of which one is shown. Loads their parts for scripts, and calls back when they are in place.
class EtAvatarAgent : public Counted
{
    REGISTERED(EtAvatarAgent)

public:
    EtAvatarAgent(Transform* pt, std::int32_t eyType);

    /// Counts from 1. False when that model is shown already.
    virtual bool ShowModel(std::int32_t type);
    /// Parts as `XAvatar::AddPart` takes them. The callback comes once what was asked for is in place.
    void LoadPartAsyncLua(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                          std::int32_t attachPartType, const std::string& attachBoneName,
                          Action<> skeletoncomplete);
    virtual void RemovePart(std::int32_t type);
    bool HadPart(std::int32_t type, const std::string& pName) const;
    bool DonePart(std::int32_t type) const;
    XAvatarPart* GetPart(std::int32_t type) const { return curAvatar ? curAvatar->GetPart(type) : nullptr; }
    Transform* GetPartTransform(std::int32_t type) const;
    Transform* GetBone(std::int32_t type, const std::string& boneName) const;
    AnimationController* GetPartAnimator(std::int32_t type) const;
    /// Scale in the space of the entities' parent, not of the model.
    void SetPartScale(std::int32_t tParty, float x, float y, float z);
    float GetPartScale(std::int32_t tParty, float& y, float& z) const;

    virtual void SetVisible(bool bol);
    void ChangeHairColor(const std::string& color);
    void SetAvatarMaterialQualtiyAuto(bool automatic);
    XAvatar* GetCurAvatar() const { return curAvatar; }
    Transform* transform() const { return parent; }
    std::int32_t entityType() const { return m_entityType; }
    void setEntityType(std::int32_t type);

    /// Drops the callbacks of all requests so far.
    void ResetEx() { ++m_life; }
    /// Restores the looks of a new agent with the same parts.
    virtual void ResetLook();
    virtual void Reset();
    void Clean();

    std::string entityName;
    std::string m_combineID;
    Action<std::int32_t /*partType*/> onPreSkeletonChange; ///< a part's skeleton is about to go
    Action<std::int32_t /*partType*/> onMeshChanged;       ///< a part's mesh has come
    // For the entity: a skeleton is about to make place for another one, and that one is there.
    Action<Transform*> onSkeletonReplaced;
    Action<> onSkeletonPlaced;

protected:
    using Ready = std::function<void()>;

    /// The script's callback, if no reset comes before.
    Ready InThisLife(Action<> call);
    void LoadPartAsync(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                       std::int32_t attachPartType, const std::string& attachBoneName, Ready complete);

    Ref<Transform> parent;
    Ref<XAvatar> curAvatar;
    bool bVisible = true;
    std::map<std::int32_t, LatestRequest> m_loads; ///< by part, of what comes with its animation

private:
    /// Request for a part, with its callbacks.
    struct EtACall
    {
        std::string skeleton, mesh;
        std::string needed; ///< the one without which there is no part
        std::vector<Ready> funs;
    };

    Ref<XAvatar> MakeModel(std::size_t number);
    void OnMeshDone(XAvatarPart* part);
    void OnPreSkeletionDone(XAvatarPart* part);
    void OnSkeletonDone(XAvatarPart* part);
    /// Calls back once nothing of the part is loading any more.
    void Report(XAvatarPart* part);

    std::vector<Ref<XAvatar>> avatars;
    std::map<std::int32_t, EtACall> m_waiting; ///< by part
    std::int32_t m_life = 0;                   ///< counts the resets
    std::int32_t m_entityType = -1;
    std::int32_t model_type = -1; ///< the one that is shown
    bool m_isAutoQuality = false; ///< materials follow the quality level
};

/// Also animates the parts, and lets some of them circle around a bone.
class EtAvatarAnimAgent : public EtAvatarAgent
{
    REGISTERED(EtAvatarAnimAgent)

public:
    using EtAvatarAgent::EtAvatarAgent;
    ~EtAvatarAnimAgent() override;

    std::string stateName; ///< of the entity

    /// `aniPstr` has the clips' names without their ending, with "+" between; the last word of each is its slot.
    void LoadAnimAndPartAsync(const std::string& controPath, const std::string& anims,
                              const std::string& aniPstr, std::int32_t type, const std::string& skeleton,
                              const std::string& mesh, std::int32_t attachPartType,
                              const std::string& attachBoneName, Action<> complete);

    void FllowBone(std::int32_t partType, std::int32_t fllowPartType, const std::string& fllowBoneName,
                   float rotateSpeed, float distance);
    void SuspendFllow(std::int32_t partType, bool bstop, float time);
    void ImmediFllow();

    bool ShowModel(std::int32_t type) override;
    void RemovePart(std::int32_t type) override;
    void SetVisible(bool bol) override;
    void Reset() override;
    void ResetLook() override;

private:
    /// A part that circles.
    struct EtFllowPart
    {
        std::int32_t fllowPartType;
        std::string fllowBoneName;
        float rotateSpeed; ///< degrees a second
        float distance;
        Ref<Transform> client;
        Ref<Transform> targetBone;
        std::optional<Vector3> centerPos;
        float curAngle = 0;
        std::int32_t stopAngle = 0; ///< at which it waits while the entity runs
        float dirNum = 1;
        bool isShown = true; ///< with the entity; scripts may hide it besides
        bool suspend = false;
        double suspendTime = 0;
    };

    /// Controller and clips of a part.
    struct Motions : Counted
    {
        AssetManagement::HeldAsset<ControllerAsset> base;
        AssetManagement::HeldAsset<AnimationPack> pack;
        std::vector<AssetManagement::HeldAsset<AnimationClip>> clips;
        Ref<OverrideController> slots;
    };

    Ref<Routine> LoadAll(std::string controPath, std::string anims, std::vector<std::string> clips,
                         std::int32_t type, std::string skeleton, std::string mesh,
                         std::int32_t attachPartType, std::string attachBoneName, Ready complete);
    /// Moves parts that have loaded out of the model.
    void CheckFollowers();
    void StepFollowers(float deltaTime);
    void Step(EtFllowPart& part, const Transform& entity, float deltaTime) const;
    void StopFollowing();

    std::map<std::int32_t, EtFllowPart> fllowBoneParts;
    std::int32_t laterFrameid = 0;
    std::map<std::int32_t, Ref<Motions>> m_motions; ///< by part
};

} // namespace VIrad::Scene

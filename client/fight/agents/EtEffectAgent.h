#pragma once

#include "client/assets/ObjectLoad.h"

namespace VIrad::Scene
{

/// Effects of an entity, by key: the path, or path and number for those that may repeat.
class EtEffectAgent : public Counted
{
    REGISTERED(EtEffectAgent)

public:
    explicit EtEffectAgent(Transform* trans) : mtransform(trans) {}
    ~EtEffectAgent() override { Reset(); }

    std::int32_t m_belongType = -1; ///< kind of the entity, for the quality

    /// Attaches it to the object, or to the entity when that is null. In world space it stays where the entity is now. With
    /// `breapt` there may be several of the same path.
    std::string LoadEtfRes(const std::string& path, Transform* boneObje, Action<> compleFun, bool worldSpace,
                           bool breapt);
    SceneObject* GetEffect(const std::string& path) const;
    void RemoveEtfRes(const std::string& etKey);
    void RePlay(const std::string& etKey);
    /// Keeps the effects on a skeleton that is about to end, and hangs them on the next one.
    void LeaveSkeleton(Transform* skeleton);
    void FindBones();
    /// Bone of the entity's present body; without one of that name, the entity itself.
    static Transform* BoneOf(Transform& entity, const std::string& name);
    void Reset();
    void Clean();

private:
    struct EtEffect : Counted
    {
        std::string path;
        Weak<Transform> parent;
        std::string bone;        ///< its name, when it is one of the entity's
        bool isHomeless = false; ///< the bone has ended
        Action<> onShown;
        Ref<SceneObject> object;
        AssetManagement::ObjectLoad load{this};
    };

    void Hang(EtEffect& effect, Transform* parent) const;
    Transform* PlaceOf(const EtEffect& effect) const;
    static void GiveBack(EtEffect& effect);

    Ref<Transform> mtransform;
    std::unordered_map<std::string, Ref<EtEffect>> totaoEfts;
    std::int32_t etCount = 0;
};

} // namespace VIrad::Scene

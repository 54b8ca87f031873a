#pragma once

#include "engine/animation/AnimationClip.h"

/// Animation clips by name, for the entities of the fight scene.
class AnimationPack : public Asset
{
    REGISTERED(AnimationPack)

public:
    struct AnimaData
    {
        std::string key;
        Ref<AnimationClip> clip;

        REGISTERED_VALUE(AnimaData)
    };

    int Count() const { return static_cast<int>(m_list.size()); }
    /// Created at its first use, with the first clip of each name. Later changes of the list have no effect.
    const std::map<std::string, Ref<AnimationClip>>& clipMap();
    /// Null for an unknown name.
    AnimationClip* GetClip(const std::string& name);
    /// Adds a clip at the end of the list, and removes the first one of that name.
    void AddClip(std::string name, Ref<AnimationClip> clip);
    void Clean();

private:
    std::vector<AnimaData> m_list;
    std::optional<std::map<std::string, Ref<AnimationClip>>> m_clipMap;
};

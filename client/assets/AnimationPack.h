#pragma once

#include "engine/animation/AnimationClip.h"

/// Clips by name, as the fight scene's entities load them.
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
    /// Made at first use; the first clip of a key counts. Later changes of the list do not reach it.
    const std::map<std::string, Ref<AnimationClip>>& clipMap();
    /// None for an unknown name.
    AnimationClip* GetClip(const std::string& name);
    /// Takes the place of the first one of that name, at the end of the list.
    void AddClip(std::string name, Ref<AnimationClip> clip);
    void Clean();

private:
    std::vector<AnimaData> m_list;
    std::optional<std::map<std::string, Ref<AnimationClip>>> m_clipMap;
};

/*
 * Holds clips in a list, which is what gets registered as data and edited, and finds them through
 * a map that is made from the list at the first lookup. AddClip touches the list alone, while
 * Clean empties both. So a pack has to be filled before somebody asks it for a clip.
 */
#include "client/assets/AnimationPack.h"

#include "engine/objects/Register.h"

REGISTER(AnimationPack::AnimaData)
{
    c.Field<&AnimaData::key>("key");
    c.Field<&AnimaData::clip>("clip");
}

REGISTER(AnimationPack, Asset)
{
    c.Constructor<>();
    c.Field<&AnimationPack::m_list>("m_list");
    c.Property<&AnimationPack::Count>("Count");
    c.Property<&AnimationPack::clipMap>("clipMap");
    c.Operation<&AnimationPack::GetClip>("GetClip");
    c.Operation<&AnimationPack::AddClip>("AddClip");
    c.Operation<&AnimationPack::Clean>("Clean");
}

const std::map<std::string, Ref<AnimationClip>>& AnimationPack::clipMap()
{
    if (!m_clipMap)
    {
        m_clipMap.emplace();
        // emplace leaves a key alone that is already there: of two entries named "run", the
        // earlier one stays.
        for (const AnimaData& one : m_list)
            m_clipMap->emplace(one.key, one.clip);
    }
    return *m_clipMap;
}

// The pointer holds no reference of its own; the pack's do.
AnimationClip* AnimationPack::GetClip(const std::string& name)
{
    auto found = clipMap().find(name);
    return found == clipMap().end() ? nullptr : found->second.get();
}

void AnimationPack::AddClip(std::string name, Ref<AnimationClip> clip)
{
    auto same =
        std::find_if(m_list.begin(), m_list.end(), [&](const AnimaData& one) { return one.key == name; });
    if (same != m_list.end())
        m_list.erase(same);
    m_list.push_back({std::move(name), std::move(clip)});
}

void AnimationPack::Clean()
{
    // The map is emptied in place, so references handed out by clipMap() remain valid.
    if (m_clipMap)
        m_clipMap->clear();
    m_list.clear();
}

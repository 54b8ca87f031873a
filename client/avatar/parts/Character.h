#pragma once

#include "client/avatar/parts/Entrance.h"
#include "client/core/DictionaryExt.h"
#include "engine/objects/Action.h"
#include "engine/objects/Object.h"

/// A character: its parts by number, in the order in which they came. `Part` derives from `CharacterPart`.
template <class Part>
class Character
{
public:
    using Parts = DictionaryExt<std::int32_t, Ref<Part>>;

    bool isUI = false; ///< stands in the interface
    Action<Part*> onSkeletonChange;
    Action<Part*> onMeshChange;
    Action<Part*> onPreSkeletionChange; ///< the old skeleton is about to go

    const Parts& avatarParts() const { return m_AvatarParts; }
    Part* GetPart(std::int32_t type) const
    {
        const Ref<Part>* part = m_AvatarParts.TryGet(type);
        return part ? part->get() : nullptr;
    }
    void Clear()
    {
        ForParts([](Part& part) { part.Clear(); }); // they still find each other while they go
        m_AvatarParts.Clear();
    }

    bool isCastShadow() const { return m_IsCastShadow; }
    void setIsCastShadow(bool casts)
    {
        if (std::exchange(m_IsCastShadow, casts) != casts)
            ForParts([&](Part& part) { part.UpdateShadow(!casts); });
    }

    /// By which the parts show and hide their objects.
    Entrance& entrance() { return m_entrance; }

    // The parts tell what happens to them.
    void OnRequest() ///< something is about to load for one
    {
        if (!m_entrance.isUnderWay() && !AnyPart([](const Part& part) { return part.root(); }))
            m_entrance.Begin([this] { return AnyPart([](const Part& part) { return part.isLoading(); }); });
    }
    void OnPreSkeletionChange(Part& changed)
    {
        ForAttached(changed, [](Part& part) { part.LeaveTarget(); });
        onPreSkeletionChange.Raise(&changed);
    }
    void OnSkeletionChange(Part& changed)
    {
        ForAttached(changed, [](Part& part) { part.UpdateBones(); });
        onSkeletonChange.Raise(&changed);
    }
    void OnMeshChange(Part& changed) { onMeshChange.Raise(&changed); }

protected:
    explicit Character(bool castsShadow) : m_IsCastShadow(castsShadow) {}

    /// Parts may come and go meanwhile.
    template <class F>
    void ForParts(F&& act) const
    {
        for (std::size_t i = 0; i < m_AvatarParts.size(); ++i)
            if (const Ref<Part> part = m_AvatarParts.GetValue(static_cast<int>(i)))
                act(*part);
    }
    template <class F>
    void ForAttached(const Part& to, F&& act) const
    {
        ForParts(
            [&](Part& part)
            {
                if (&part != &to && part.attachPartType() == to.partType())
                    act(part);
            });
    }

    Parts m_AvatarParts;

private:
    template <class F>
    bool AnyPart(F&& is) const
    {
        bool found = false;
        ForParts([&](const Part& part) { found = found || is(part); });
        return found;
    }

    Entrance m_entrance;
    bool m_IsCastShadow;
};

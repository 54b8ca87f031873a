/*
 * Plays the state machine of a base controller with some of its clips exchanged. The list of
 * overrides has one entry for each slot of that machine, in slot order, with the base clip and its
 * replacement or null. Setting a base rebuilds the list, and the other methods only fill in or
 * look up replacements. A slot without one is passed on to the base, which can be an override
 * controller itself.
 */
#include "engine/animation/OverrideController.h"

#include "engine/animation/StateMachine.h"
#include "engine/assets/AssetKinds.h"
#include "engine/objects/Register.h"

REGISTER(ClipOverride)
{
    c.Field<&ClipOverride::base>("base");
    c.Field<&ClipOverride::clip>("clip");
}

REGISTER(OverrideController, ControllerAsset)
{
    c.Constructor<>();
    c.Constructor<Ref<ControllerAsset>>();
    c.Field<&OverrideController::m_base>("base", Marks::Content);
    c.Field<&OverrideController::m_overrides>("overrides", Marks::Content);
    c.Property<&OverrideController::base, &OverrideController::setBase>("base");
    c.Property<&OverrideController::overridesCount>("overridesCount");
    c.Operation<&OverrideController::GetOverrides>("GetOverrides");
    c.Operation<&OverrideController::ApplyOverrides>("ApplyOverrides");
    c.Operation<&OverrideController::FindOverride>("FindOverride");
    c.Operation<&OverrideController::GetClip>("GetClip");
    c.Operation<&OverrideController::SetClip>("SetClip");
}

[[maybe_unused]] static const bool s_kind = AssetKinds::Add<OverrideController>(".overridecontroller");

void OverrideController::setBase(Ref<ControllerAsset> base)
{
    // Walks the whole chain of bases, since a circle would make ClipAt call itself without end. It
    // throws before anything is changed, so the previous base stays.
    for (const ControllerAsset* at = base; at;)
    {
        if (at == this)
            throw std::invalid_argument("An override controller cannot be its own base");
        auto* next = dynamic_cast<const OverrideController*>(at);
        at = next ? next->base() : nullptr;
    }
    m_base = std::move(base);
    // All replacements are lost with a new base, so a caller that wants to keep them must apply
    // them again, as OnAfterRead does.
    m_overrides.clear();
    if (const StateMachine* states = machine())
        for (const Ref<AnimationClip>& clip : states->slots)
            m_overrides.push_back({clip, nullptr});
}

void OverrideController::OnAfterRead()
{
    // Taken out first because setBase clears the list. The stored entries are then fitted to the
    // slots that the base has now.
    std::vector<ClipOverride> read = std::move(m_overrides);
    setBase(std::exchange(m_base, {})); // a refused one is gone
    ApplyOverrides(read);
}

void OverrideController::ApplyOverrides(const std::vector<ClipOverride>& overrides)
{
    for (std::size_t i = 0; i < overrides.size(); ++i)
    {
        // The list is most often the one that was read from here.
        const ClipOverride wanted = overrides[i];
        // Matching by position lets two slots with the same base clip keep different replacements.
        // Otherwise the clip decides: an entry for A at index 0 goes to both A slots of B, A, A.
        if (i < m_overrides.size() && m_overrides[i].base == wanted.base)
            m_overrides[i].clip = wanted.clip;
        else
            for (ClipOverride& slot : m_overrides)
                if (wanted.base && slot.base == wanted.base)
                    slot.clip = wanted.clip;
    }
}

AnimationClip* OverrideController::FindOverride(std::string_view baseName) const
{
    for (const ClipOverride& slot : m_overrides)
        if (slot.base && slot.base->name() == baseName)
            return slot.clip;
    // Null can mean an unknown name or a clip that is not replaced; GetClip returns the base clip
    // in the second case.
    return nullptr;
}

AnimationClip* OverrideController::GetClip(std::string_view baseName) const
{
    for (const ClipOverride& slot : m_overrides)
        if (slot.base && slot.base->name() == baseName)
            return slot.clip ? slot.clip : slot.base;
    return nullptr;
}

void OverrideController::SetClip(std::string_view baseName, Ref<AnimationClip> clip)
{
    for (ClipOverride& slot : m_overrides)
        if (slot.base && slot.base->name() == baseName)
        {
            // Only the first slot with this name changes. A null clip brings the base clip back,
            // and an unknown name is ignored.
            slot.clip = std::move(clip);
            return;
        }
}

AnimationClip* OverrideController::ClipAt(int slot) const
{
    // A negative slot turns into a huge index, fails the range check and is left to the base.
    auto index = static_cast<std::size_t>(slot);
    if (index < m_overrides.size() && m_overrides[index].clip)
        return m_overrides[index].clip;
    return m_base ? m_base->ClipAt(slot) : nullptr;
}

#pragma once

#include "engine/animation/ControllerAsset.h"

/// A slot of an override controller.
struct ClipOverride
{
    Ref<AnimationClip> base;
    Ref<AnimationClip> clip; ///< none leaves the slot empty, and the base clip plays

    REGISTERED_VALUE(ClipOverride)
};

/// A state machine with other clips in its slots. Everyone who plays it sees a changed slot.
class OverrideController : public ControllerAsset
{
    REGISTERED(OverrideController)

public:
    OverrideController() = default;
    explicit OverrideController(Ref<ControllerAsset> base) { setBase(std::move(base)); }

    ControllerAsset* base() const { return m_base; }
    /// A new one starts without overrides.
    void setBase(Ref<ControllerAsset> base);

    int overridesCount() const { return static_cast<int>(m_overrides.size()); }
    /// One for each clip of the base, in slot order.
    const std::vector<ClipOverride>& GetOverrides() const { return m_overrides; }
    /// Sets the slots that the list names.
    void ApplyOverrides(const std::vector<ClipOverride>& overrides);

    /// By the base clip's name: the override, or none when its slot is empty.
    AnimationClip* FindOverride(std::string_view baseName) const;
    /// By the base clip's name: the override, else the base clip, else none. Hides that a slot is empty.
    AnimationClip* GetClip(std::string_view baseName) const;
    void SetClip(std::string_view baseName, Ref<AnimationClip> clip);

    const StateMachine* machine() const override { return m_base ? m_base->machine() : nullptr; }
    AnimationClip* ClipAt(int slot) const override;

    void OnAfterRead() override;

private:
    Ref<ControllerAsset> m_base;
    std::vector<ClipOverride> m_overrides;
};

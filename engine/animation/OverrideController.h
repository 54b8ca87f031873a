#pragma once

#include "engine/animation/ControllerAsset.h"

/// Clip that replaces one of the base.
struct ClipOverride
{
    Ref<AnimationClip> base;
    Ref<AnimationClip> clip; ///< null: the base clip plays

    REGISTERED_VALUE(ClipOverride)
};

/// Override controller: a state machine with other clips. A changed slot affects everything that plays it.
class OverrideController : public ControllerAsset
{
    REGISTERED(OverrideController)

public:
    OverrideController() = default;
    explicit OverrideController(Ref<ControllerAsset> base) { setBase(std::move(base)); }

    ControllerAsset* base() const { return m_base; }
    /// Sets the base and clears all overrides.
    void setBase(Ref<ControllerAsset> base);

    int overridesCount() const { return static_cast<int>(m_overrides.size()); }
    /// One entry for each clip of the base, in slot order.
    const std::vector<ClipOverride>& GetOverrides() const { return m_overrides; }
    /// Sets the overrides in the list and keeps all others.
    void ApplyOverrides(const std::vector<ClipOverride>& overrides);

    /// Finds the override by the base clip's name; null when its slot is empty.
    AnimationClip* FindOverride(std::string_view baseName) const;
    /// Finds the clip that plays for a base clip: the override, or the base clip itself. Null if unknown.
    AnimationClip* GetClip(std::string_view baseName) const;
    void SetClip(std::string_view baseName, Ref<AnimationClip> clip);

    const StateMachine* machine() const override { return m_base ? m_base->machine() : nullptr; }
    AnimationClip* ClipAt(int slot) const override;

    void OnAfterRead() override;

private:
    Ref<ControllerAsset> m_base;
    std::vector<ClipOverride> m_overrides;
};

#pragma once

#include "engine/objects/SceneObject.h"

/// A part of an effect that can be hidden, and where it belongs meanwhile.
class VSTransform : public Counted
{
    REGISTERED(VSTransform)

public:
    Ref<Transform> transform;
    bool hideScene = false; ///< shown only where the effect has no owner

    // Set when it is hidden.
    Ref<Transform> parent;
    std::int32_t iHideLv = -1; ///< the level at which it last was
    Vector3 localPosition{0}, localScale{0};
    Quaternion localRotation = c_identity;
};

/// Shows the parts of an effect that suit a quality level. Hidden ones wait below an inactive object.
class XEffectVisible : public Component
{
    REGISTERED(XEffectVisible)

public:
    using Nodes = std::vector<Ref<VSTransform>>;

    Nodes Shigh_nodes, High_nodes, Middle_nodes, Low_nodes,
        Slow_nodes;                ///< by the lowest level that shows them
    std::int32_t entityType = -1;  ///< of the effect's owner; -1 shows everything
    std::int32_t curQuaLevel = -1; ///< applied last
    Ref<Transform> disableNods;    ///< holds what is hidden

    void UpdateQaulity(std::int32_t curQulv);
    /// For effects on characters: each part is shown from one level lower on.
    void UpdateAvatarQaulity(std::int32_t curQulv);
    void VisibleNodes(const Nodes& nodes, bool bvisible, std::int32_t cuQulv);

private:
    void Apply(std::int32_t level, std::int32_t lowest);
    static void Show(VSTransform& node);
    void Hide(VSTransform& node, std::int32_t level);
};

#pragma once

#include "client/story/stage/XStoryAvatarChangeControl.h"
#include "engine/animation/Constraint.h"
#include "engine/rendering/renderers/LineRenderer.h"

/// Draws lines from the nodes of an effect to bones of the shown character.
class XStoryLineEffect : public Component
{
    REGISTERED(XStoryLineEffect)

public:
    class EffecstNode : public Counted
    {
        REGISTERED(EffecstNode)

    public:
        Ref<Transform> end; ///< the bone; found by its name unless set
        std::string boneName;
        Ref<ParentConstraint> cons;                 ///< keeps the node's child "target" at the bone
        Ref<Transform> tran;                        ///< the node
        std::vector<Ref<LineRenderer>> lineRenders; ///< those below it, unless set
    };

    Ref<XStoryAvatarChangeControl> control;
    std::vector<Ref<EffecstNode>> listNode;

protected:
    void Update() override;

private:
    void Draw(EffecstNode& node) const;
};

/*
 * Each frame, ties every node's "target" child to a bone of the character "player" and stretches
 * the node's lines to it. What is looked up (bone, constraint, lines) is stored in the node, so a
 * search is repeated only while its result is missing.
 */
#include "client/story/stage/XStoryLineEffect.h"

#include "engine/objects/Register.h"

REGISTER(XStoryLineEffect::EffecstNode, Counted)
{
    using N = XStoryLineEffect::EffecstNode;
    c.Field<&N::end>("end");
    c.Field<&N::boneName>("boneName");
    c.Field<&N::cons>("cons");
    c.Field<&N::tran>("tran");
    c.Field<&N::lineRenders>("lineRenders");
}

REGISTER(XStoryLineEffect, Component)
{
    c.Field<&XStoryLineEffect::control>("control");
    c.Field<&XStoryLineEffect::listNode>("listNode");
}

void XStoryLineEffect::Update()
{
    for (const Ref<EffecstNode>& node : listNode)
        if (node && node->tran)
            Draw(*node);
}

void XStoryLineEffect::Draw(EffecstNode& node) const
{
    // The character may not be dressed yet; the node then stays undrawn and tries again in the
    // next frame.
    if (!node.end && control && control->HasCharacter("player"))
        node.end = control->GetSklPart("player", node.boneName);
    if (!node.end)
        return;
    if (!node.cons)
        if (const Transform* target = node.tran->Find("target"))
            node.cons = target->GetComponent<ParentConstraint>();
    if (!node.cons)
        return;
    if (node.cons->sourceCount() == 0 ||
        !node.cons->GetSource(0).transform) // none yet, or that of an earlier body
        node.cons->SetTarget(node.end);
    if (node.lineRenders.empty())
        node.tran->sceneObject()->ForEachInChildren<LineRenderer>(true, [&](LineRenderer& line)
                                                                  { node.lineRenders.emplace_back(&line); });
    // The points are local: a target at (0, 2, 0) gives a line from there to the origin of the
    // node.
    for (const Ref<LineRenderer>& line : node.lineRenders)
        if (line)
            line->SetPositions({node.cons->transform()->localPosition(), c_zero});
}

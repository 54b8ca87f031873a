/*
 * Shows and hides the parts of an effect by quality level. Both update methods go through Apply,
 * which hands the five lists to VisibleNodes, and that sends each part to Show or Hide. Hide
 * records where a part belongs before it moves it away, and Show puts it back from that record.
 */
#include "client/scene/quality/XEffectVisible.h"

#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

REGISTER(VSTransform, Counted)
{
    c.Field<&VSTransform::transform>("transform");
    c.Field<&VSTransform::hideScene>("hideScene");
    c.Field<&VSTransform::parent>("parent");
    c.Field<&VSTransform::iHideLv>("iHideLv");
    c.Field<&VSTransform::localPosition>("localPosition");
    c.Field<&VSTransform::localScale>("localScale");
    c.Field<&VSTransform::localRotation>("localRotation");
}

REGISTER(XEffectVisible, Component)
{
    c.Field<&XEffectVisible::Shigh_nodes>("Shigh_nodes");
    c.Field<&XEffectVisible::High_nodes>("High_nodes");
    c.Field<&XEffectVisible::Middle_nodes>("Middle_nodes");
    c.Field<&XEffectVisible::Low_nodes>("Low_nodes");
    c.Field<&XEffectVisible::Slow_nodes>("Slow_nodes");
    c.Field<&XEffectVisible::entityType>("entityType");
    c.Field<&XEffectVisible::curQuaLevel>("curQuaLevel");
    c.Field<&XEffectVisible::disableNods>("disableNods");
    c.Operation<&XEffectVisible::UpdateQaulity>("UpdateQaulity");
    c.Operation<&XEffectVisible::UpdateAvatarQaulity>("UpdateAvatarQaulity");
    c.Operation<&XEffectVisible::VisibleNodes>("VisibleNodes");
}

void XEffectVisible::UpdateQaulity(std::int32_t curQulv)
{
    // An unchanged level is skipped, so parts added to the lists later wait for the next change.
    if (curQulv != curQuaLevel)
        Apply(curQulv, 1);
}

void XEffectVisible::UpdateAvatarQaulity(std::int32_t curQulv)
{
    Apply(curQulv, 0);
}

// For an effect with an owner, level 3 and lowest 1 show Middle, Low and Slow, since 3 > 2 but not
// 3 > 3. With lowest 0, the same level shows High too.
void XEffectVisible::Apply(std::int32_t level, std::int32_t lowest)
{
    curQuaLevel = level;
    VisibleNodes(Shigh_nodes, level > lowest + 3, level);
    VisibleNodes(High_nodes, level > lowest + 2, level);
    VisibleNodes(Middle_nodes, level > lowest + 1, level);
    VisibleNodes(Low_nodes, level > lowest, level);
    VisibleNodes(Slow_nodes, true, level);
}

void XEffectVisible::VisibleNodes(const Nodes& nodes, bool bvisible, std::int32_t cuQulv)
{
    for (const Ref<VSTransform>& node : Nodes(nodes)) // what is switched may change the list
    {
        if (!node || !node->transform)
            continue;
        // Without an owner nothing is hidden here, not even what the level rules out.
        if (entityType != -1 && (!bvisible || node->hideScene))
        {
            Hide(*node, cuQulv);
            continue;
        }
        // The thresholds only let a part appear above the level that hid it. One hidden at 4 and
        // due at 2 is thus taken for a duplicate, and the rest of the list stays as it is.
        if (node->iHideLv > cuQulv)
        {
            XLogger::WARNING(node->transform->name() + " 挂件重复 !");
            return;
        }
        Show(*node);
    }
}

void XEffectVisible::Show(VSTransform& node)
{
    if (node.parent)
    {
        // The parent comes first, since the recorded values are relative to it.
        node.transform->SetParent(node.parent, false);
        node.transform->SetLocal(node.localPosition, node.localRotation, node.localScale);
    }
    node.transform->sceneObject()->SetActive(true);
}

void XEffectVisible::Hide(VSTransform& node, std::int32_t level)
{
    const Ref<Transform> part = node.transform;
    // Recorded only once; hiding a hidden part again would otherwise store the holder as its
    // parent.
    if (!node.parent)
    {
        node.parent = part->parent();
        node.localPosition = part->localPosition();
        node.localRotation = part->localRotation();
        node.localScale = part->localScale();
    }
    if (!disableNods)
    {
        // One holder serves all parts; it is made on first need and switched off before a part
        // moves in.
        SceneObject* holder = SceneObject::Make("disable_temp", transform());
        holder->SetActive(false);
        disableNods = holder->transform();
    }
    node.iHideLv = level;
    part->SetParent(disableNods);
    if (part) // out of sight, it may end
        part->sceneObject()->SetActive(false);
}

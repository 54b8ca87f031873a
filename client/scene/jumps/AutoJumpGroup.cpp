/*
 * Keeps a shared count of started groups and names a nameless group after it, so the third one
 * becomes group_3.
 */
#include "client/scene/jumps/AutoJumpGroup.h"

#include "client/scene/jumps/AutoJumpLinks.h"
#include "engine/objects/Register.h"
#include "engine/objects/WrappingSum.h"

REGISTER(AutoJumpGroup, Component)
{
    c.Static<&AutoJumpGroup::count>("count");
    c.Field<&AutoJumpGroup::groupName>("groupName");
    c.Field<&AutoJumpGroup::jumpstep>("jumpstep", Marks::ReadWrite);
    c.Field<&AutoJumpGroup::m_jumps>("m_jumps", Marks::Read);
    c.Property<&AutoJumpGroup::jumpFinish>("jumpFinish");
}

void AutoJumpGroup::Start()
{
    count = WrappingSum(count, 1);
    m_isCounted = true;
    if (groupName.empty())
        groupName = "group_" + std::to_string(count);
}

void AutoJumpGroup::OnDestroy()
{
    // A group can be destroyed before its Start ran; it never raised the count, so it mustn't
    // lower it.
    if (m_isCounted)
        count = WrappingSum(count, -1);
}

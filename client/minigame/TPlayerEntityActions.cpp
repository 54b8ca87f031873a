// The player's timed actions. Scripts are notified of all kinds, and carry out those that are not here.

#include "client/minigame/AfterImageEffects.h"
#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TPlayerEntity.h"
#include "client/minigame/TTriggerEntity.h"

using namespace TinyGame;

void TPlayerEntity::AddAction(TActionEvent& record)
{
    ExtraActionExtension::ExtraActionMapAdd(this, record.playerActionType, record.duration)->tActionEvent =
        &record;
}

void TPlayerEntity::GhostSwitch(bool enabled)
{
    if (!spriteGhostCreator)
        spriteGhostCreator = GetComponent<AfterImageEffects>();
    if (!spriteGhostCreator)
        spriteGhostCreator = AddComponent<AfterImageEffects>();
    if (enabled)
        spriteGhostCreator->Init();
    spriteGhostCreator->_OpenAfterImage = enabled;
}

void TPlayerEntity::OnActionControlBegin(ExtraAction& extraAction)
{
    onActionControlBegin.Raise(&extraAction);
    if (destroyed())
        return;
    const TActionEvent* record = extraAction.tActionEvent;
    if (extraAction.actionType == std::int32_t(TPlayerActionType::AddForce) && record)
        ExtraVelocityExtension::ExtraVelocityMapAdd(this, "AddForce", Vector2(record->force()),
                                                    record->duration, record->damp);
    else if (extraAction.actionType == std::int32_t(TPlayerActionType::CreateGhost))
        GhostSwitch(true);
}

void TPlayerEntity::OnActionControlUpdate(ExtraAction& extraAction)
{
    onActionControlUpdate.Raise(&extraAction);
    const TActionEvent* record = extraAction.tActionEvent;
    if (!IsVaild() || destroyed() || !record)
        return;
    if (extraAction.actionType == std::int32_t(TPlayerActionType::AttractBonus))
        AttractBonuses(*record);
    else if (extraAction.actionType == std::int32_t(TPlayerActionType::TweeningPosY))
    {
        const float share = std::clamp(1 - extraAction.counterNormalize(), 0.0f, 1.0f);
        const Vector3 at = transform()->position();
        transform()->setPosition({at.x, at.y + (record->floatValue - at.y) * share, at.z});
    }
}

void TPlayerEntity::AttractBonuses(const TActionEvent& record)
{
    for (const Ref<TBlockRoot>& root : TinyGameManager::instance->platformBlockRoots)
    {
        if (!root)
            continue;
        for (const Ref<TBlock>& block : root->ActiveBlocks)
        {
            if (!block)
                continue;
            for (const Ref<TEntity>& entity : block->entitys)
            {
                auto* trigger = dynamic_cast<TTriggerEntity*>(entity.get());
                if (trigger && trigger->attractable && !trigger->attracting &&
                    trigger->distanceFromPlayer() <= record.attractBonusDistance)
                    trigger->DOAttract(record.attractBonusSmoothness);
            }
        }
    }
}

void TPlayerEntity::OnActionControlComplete(ExtraAction& extraAction)
{
    onActionControlComplete.Raise(&extraAction);
    if (!destroyed() && extraAction.actionType == std::int32_t(TPlayerActionType::CreateGhost))
        GhostSwitch(false);
}

void TPlayerEntity::OnActionControlRemove(ExtraAction& extraAction)
{
    onActionControlRemove.Raise(&extraAction);
}

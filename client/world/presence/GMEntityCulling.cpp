// Members of GMEntity for the culling group.

#include "client/world/entities/GMEntity.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Field<&E::cullingGroupEnabled>("cullingGroupEnabled");
    c.Field<&E::cullingRadius>("cullingRadius");
    c.Property<&E::cullingVisible>("cullingVisible");
    c.Property<&E::cullingLod>("cullingLod");
    c.Property<&E::cullingGroup, &E::setCullingGroup>("cullingGroup");
    c.Operation<&E::CullGroup_Update>("CullGroup_Update");
    c.Operation<&E::OnXCullingVisible>("OnXCullingVisible");
    c.Operation<&E::OnXCullingDistance>("OnXCullingDistance");
}

void GMEntity::CullGroup_Init()
{
    cullingGroupEnabled = true;
    if (!m_cullingGroup) // a new entity joins the group afterwards
        return;
    m_cullingLod = m_cullingGroup->GetDistance(this);
    m_cullingVisible = m_cullingGroup->IsVisible(this);
    SetVisible(EntityVisibleTag::Culling, m_cullingVisible);
    Skin_UpdateAvatarCulling();
}

void GMEntity::CullGroup_Update(float)
{
    if (!cullingGroupEnabled || !m_cullingGroup)
        return;
    // The sphere stands on the ground like the body: around the feet, it would leave the view before the head does.
    m_cullingGroup->UpdateBoundingSphere(this, worldPosition() + c_up * cullingRadius, cullingRadius);
}

void GMEntity::OnXCullingVisible(bool visible)
{
    // Cached entities keep their slot in the group, but ignore its events.
    if (!cullingGroupEnabled || m_entityId < 0)
        return;
    m_cullingVisible = visible;
    SetVisible(EntityVisibleTag::Culling, visible);
}

void GMEntity::OnXCullingDistance(std::int32_t lod, std::int32_t)
{
    if (cullingGroupEnabled && m_entityId >= 0)
        Skin_OnXCullingDistance(lod, std::exchange(m_cullingLod, lod));
}

// What decides which entities are shown and who is near stands on the manager's object.

#include "client/avatar/shadows/XProjShadow.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/presence/GMEntityHotRadiusComponet.h"
#include "client/world/presence/GMEntityNGridComponent.h"
#include "client/world/presence/GMEntityVisibleComponet.h"
#include "client/world/presence/GMEntityZoneComponet.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

EXTEND(GMEntityManager)
{
    using M = GMEntityManager;
    c.Static<&M::entityVisibleComponet>("entityVisibleComponet", Marks::Read);
    c.Static<&M::entityHUDVisibleComponet>("entityHUDVisibleComponet", Marks::Read);
    c.Static<&M::entityHotRadiusComponet>("entityHotRadiusComponet", Marks::Read);
    c.Static<&M::entityZoneComponet>("entityZoneComponet", Marks::Read);
    c.Static<&M::entityNGridComponet>("entityNGridComponet", Marks::Read);
}

State<Ref<GMEntityVisibleComponet>> GMEntityManager::entityVisibleComponet;
State<Ref<GMEntityVisibleHUDComponet>> GMEntityManager::entityHUDVisibleComponet;
State<Ref<GMEntityHotRadiusComponet>> GMEntityManager::entityHotRadiusComponet;
State<Ref<GMEntityZoneComponet>> GMEntityManager::entityZoneComponet;
State<Ref<GMEntityNGridComponent>> GMEntityManager::entityNGridComponet;

void GMEntityManager::AddPresence(SceneObject& root)
{
    entityVisibleComponet = Ref(root.AddComponent<GMEntityVisibleComponet>());
    entityHUDVisibleComponet = Ref(root.AddComponent<GMEntityVisibleHUDComponet>());
    entityHotRadiusComponet = Ref(root.AddComponent<GMEntityHotRadiusComponet>());
    entityZoneComponet = Ref(root.AddComponent<GMEntityZoneComponet>());
    entityNGridComponet = Ref(root.AddComponent<GMEntityNGridComponent>());
    entityNGridComponet->totalSize = GMEntityDefine::ngridMaxSize;
    entityNGridComponet->setCellSize(GMEntityDefine::ngridCellSize);
}

void GMEntityManager::PausePresence(bool pause)
{
    entityNGridComponet->setEnabled(!pause);
    entityHotRadiusComponet->pauseLock = pause;
}

void GMEntityManager::PointPresenceAt(Transform* local)
{
    if (!entityNGridComponet)
        return;
    if (XProjShadow* shadows = XProjShadow::scene())
        shadows->centerTransform = local;
    entityNGridComponet->setReferenceTarget(local);
    if (local)
        return;
    entityNGridComponet->setEnabled(false);
    entityNGridComponet->Clear();
}

void GMEntityManager::AdmitEntity(GMEntity& entity, bool visible)
{
    if (!entityVisibleComponet)
        return;
    if (visible)
        entityVisibleComponet->AddMaxCountEntity(entity);
    else
        entityVisibleComponet->RemoveMaxCountEntity(entity);
}

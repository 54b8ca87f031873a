#include "client/scene/camera/ClickRayCaster.h"

#include "engine/device/Input.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/physics/Physics.h"

REGISTER(ClickRayCaster, Component)
{
    c.Field<&ClickRayCaster::camera>("camera");
    c.Field<&ClickRayCaster::onHitNameLua>("onHitNameLua", Marks::ReadWrite);
    c.Field<&ClickRayCaster::rayCastLayer>("rayCastLayer");
    c.Field<&ClickRayCaster::mouseDown>("mouseDown", Marks::ReadWrite);
    c.Field<&ClickRayCaster::ray>("ray", Marks::Read);
    c.Operation<&ClickRayCaster::SetCamera>("SetCamera");
    c.Operation<&ClickRayCaster::SetRayCastLayer>("SetRayCastLayer");
}

void ClickRayCaster::SetRayCastLayer(const std::vector<std::string>& layerNames)
{
    rayCastLayer = 0;
    for (const std::string& name : layerNames)
        if (const int layer = Layers::Find(name); layer >= 0)
            rayCastLayer |= Layers::Bit(layer);
}

void ClickRayCaster::Update()
{
    if (!camera)
        return;
    if (Input::GetMouseButtonDown(0))
    {
        Log::Info("GetMouseButtonDown");
        mouseDown = true;
    }
    if (!Input::GetMouseButtonUp(0))
        return;
    Log::Info("GetMouseButtonUp");
    mouseDown = false;
    ray = camera->ScreenPointToRay({Input::mousePosition(), 0});
    RaycastHit hit;
    if (onHitNameLua && Physics::Raycast(ray, hit))
        onHitNameLua->Invoke(hit.collider->name());
}

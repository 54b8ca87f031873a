/*
 * Builds the world that movement tests share and makes the entities that walk in it. SetUp lays
 * the floor and places the camera before it initialises the entity manager, then lets one frame
 * pass, so a derived SetUp has to call it first. Entities stand on the floor from the start.
 */
#pragma once

#include "client/scene/world/WorldGround.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Layers.h"
#include "engine/physics/BoxCollider.h"
#include "engine/rendering/camera/Camera.h"
#include "tests/client/avatar/AvatarFixture.h"

/// A shared world with a wide floor at height 10, seen from above and behind its middle.
class WorldTest : public AvatarTest
{
protected:
    using GMEntity = RirUdero::GMEntity;
    using Manager = RirUdero::GMEntityManager;

    static constexpr float c_floor = 10;

    void SetUp() override
    {
        AvatarTest::SetUp();
        // The box is 1 thick and centred half a unit lower, so its upper face lies at 9.5 + 0.5 =
        // 10, exactly c_floor.
        Box("floor", "Floor", {0, c_floor - 0.5f, 0}, {400, 1, 400});
        SceneObject* eye = SceneObject::Make("Main Camera");
        eye->tag = "MainCamera";
        eye->AddComponent<Camera>();
        eye->transform()->setPosition({0, c_floor + 10, -20});
        eye->transform()->LookAt({0, c_floor, 0});
        Manager::Initialize();
        Step();
    }

    static BoxCollider& Box(const char* name, const char* layer, Vector3 center, Vector3 size)
    {
        SceneObject* object = SceneObject::Make(name);
        object->setLayer(Layers::Find(layer));
        object->transform()->setPosition(center);
        auto& box = *object->AddComponent<BoxCollider>();
        box.setSize(size);
        return box;
    }
    GMEntity& Add(float x, float z, std::int32_t type = 2)
    {
        GMEntity& entity = *Manager::CreateEntity(type);
        entity.SetPosition(x, c_floor, z);
        entity.moveSpeed = 5;
        return entity;
    }
    /// The player's own figure, steered by a stick.
    GMEntity& AddPlayer(float x = 0, float z = 0)
    {
        // Type 1 instead of the default 2, and made known to the manager as the local entity,
        // which replaces the one set before.
        GMEntity& player = Add(x, z, 1);
        Manager::setLocalEntity(&player);
        return player;
    }
};

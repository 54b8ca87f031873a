/*
 * Starts a fight on top of the test world and makes entities that are alive in it. SetUp names the
 * Lua namespaces first, because the calls that awaken the fight use them, and runs one step before
 * the test begins.
 */
#pragma once

#include "client/fight/entities/GameEntity.h"
#include "client/fight/tick/MapFtingPro.h"
#include "tests/client/world/WorldFixture.h"

/// A fight under way on the wide floor of the world.
class FightTest : public WorldTest
{
protected:
    using GameEntity = VIrad::Scene::GameEntity;

    void SetUp() override
    {
        WorldTest::SetUp();
        Lua("Scene, Fight, Map = native.VIrad.Scene, native.VIrad.Fight, native.VIrad.Mapfting");
        Lua("Map.MapFtingPro.instance:AwakeFight() Map.MapFtingPro.instance:AwakeEntity()");
        Step();
    }
    // Unless told otherwise this is a fighter of type 2, standing on the floor.
    Ref<GameEntity> Fighter(float x, float z, std::int32_t type = 2, const std::string& id = "2_7")
    {
        Ref<GameEntity> entity = New<GameEntity>("fighter");
        entity->InitByLua("fighter", type, id);
        entity->Live(true);
        entity->SetPosition(x, c_floor, z, false);
        return entity;
    }
    static Vector3 PlaceOf(const Ref<GameEntity>& entity) { return entity->transform()->position(); }
};

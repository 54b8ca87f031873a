/*
 * Puts entities through creation, scripted use, caching, reuse and deletion, and checks that
 * nothing keeps hold of a deleted one and that a reused one starts without its old activity. Weak
 * references watch the deleted entities without prolonging their lives. Lua's global e holds a
 * strong one, so it has to be cleared and collected before they can be expected to be gone.
 */
#include "tests/client/world/WorldFixture.h"

#include <random>

using namespace RirUdero;

namespace
{
class RecyclingTest : public WorldTest
{
protected:
    // Each script acts on the global e, and some also need M or E, so all three must be set first.
    // Neighbouring literals without a comma between them join into one script.
    static constexpr const char* c_uses[] = {
        "e:Move_PathPoint(30, 10, 30, false)",
        "e.joystickEnabled = true e.useAxisYMove = true e.onJoystickEvent = function() return true end",
        "e:SetVisible(E.EntityVisibleTag.Behaviour, false) e:SetVisible(E.EntityVisibleTag.Shielding, false)",
        "e.runAnimationSpeed = 3 e:Anim_StandRunBlendIndex(2, 3)",
        "e.avatarShadowQualityIndex = 2 e.shadowVisible = false e.avatarCullingIndex = 3",
        "e:Tween_SetScale(3, 3, 3, 0.5, native.Ease.Linear)",
        "e.entityName = 'x' e.moveSpeed = 99 e.movecallLevel = 2 e.nativeCtrlAnim = true e.rotactionSpeed = "
        "1",
        "e:MoveFollow_SetTarget(1, 3, 0, 1, 5, 0) e.m_FollowSafeDis = 77",
        "e.isCheck3D = true e.isCheckWater = true e.isCheckFly = true",
        "M.HUD_CreateHeadHUDObject(0, e.entityId, 'a_body_skin.prefab', 0, 0, false)",
        "local j = native.RirUdero.JumpVo() j.dir = native.Vector3(0, 0, 1) j.speedV = 5 j.upAcceleraV = -9 "
        "j.dropAcceleraV = -9 e:Move_Jump(j, true)",
        "e:Move_Pause(false) e:DirLimit_Actived(true, native.Vector2(1, 1), native.Vector2(1, 1))",
        "e:Skin_SetAvatarPart(0, 'hero_tpose.prefab', 'a_body_skin.prefab', nil, nil, nil, nil, nil, 3, nil, "
        "true)"};
};

TEST_F(RecyclingTest, AThousandLivesLeaveNothingBehind)
{
    Offer(files);
    Lua("M, E = native.RirUdero.GMEntityManager, native.RirUdero.GMEntity");
    Step();
    for (const char* use : c_uses)
    {
        const Weak<GMEntity> used = &Add(1, 1);
        Steps(3);
        LuaState::Set("e", Ref<GMEntity>(used.get()));
        Lua(use);
        Steps(2);
        Manager::DeleteEntity(used->entityId());
        // Lua frees an object that has a finalizer in a later cycle than the one that finalizes
        // it, hence two collections.
        Lua("e = nil collectgarbage() collectgarbage()");
        Steps(2);
        EXPECT_TRUE(used.isGone()) << use;
    }
    // The fixed seed lets a failing run be repeated.
    std::mt19937 chance(5);
    std::vector<std::int32_t> alive, cached;
    std::vector<Weak<GMEntity>> ended;
    // Removes a random id and returns it. The list must not be empty, since the remainder by its
    // size would be undefined.
    const auto take = [&](std::vector<std::int32_t>& from)
    {
        const std::size_t at = chance() % from.size();
        const std::int32_t id = from[at];
        from.erase(from.begin() + static_cast<std::ptrdiff_t>(at));
        return id;
    };
    const auto end = [&](std::int32_t id)
    {
        // The weak reference is taken while the id can still be looked up.
        ended.emplace_back(Manager::GetEntity(id));
        EXPECT_TRUE(Manager::DeleteEntity(id));
    };
    for (int made = 0; made < 1000;)
    {
        // There is room for 512 at a time.
        const unsigned what = alive.size() > 150 ? 5 : cached.size() > 150 ? 7 : chance() % 8;
        // Creating when nobody is alive also guarantees the branches below a living entity to
        // pick.
        if (what < 3 || alive.empty())
        {
            alive.push_back(
                Add(float(chance() % 40), float(chance() % 40), 1 + int(chance() % 4)).entityId());
            ++made;
        }
        else if (what < 5)
        {
            LuaState::Set("e", Ref(Manager::GetEntity(alive[chance() % alive.size()])));
            Lua(c_uses[chance() % std::size(c_uses)]);
        }
        else if (what == 5)
            end(take(alive));
        else if (what == 6)
        {
            cached.push_back(take(alive));
            Manager::CacheEntity(cached.back());
        }
        else if (!cached.empty())
            alive.push_back(Manager::CreateCacheEntity(2, take(cached))->entityId());
        // Stepping on about one turn in three lets several changes fall between two steps, such as
        // a creation and a deletion.
        if (chance() % 3 == 0)
            Step();
    }
    for (const std::int32_t id : alive)
        end(id);
    // Ids still in the cached list have not been deleted here, yet the map must be empty: cached
    // entities do not count in it.
    EXPECT_TRUE(Manager::entityMap().empty());
    Lua("e = nil collectgarbage() collectgarbage()");
    Steps(5);
    EXPECT_EQ(std::ranges::count_if(ended, [](const auto& entity) { return !entity.isGone(); }), 0);
}

TEST_F(RecyclingTest, OnePutAwayKeepsWhatItIsButNotWhatItDid)
{
    Offer(files);
    Lua("M, E = native.RirUdero.GMEntityManager, native.RirUdero.GMEntity");
    GMEntity& entity = Add(0, 0);
    StepUntil([&] { return entity.skinInitialized(); }, 10);
    LuaState::Set("e", Ref(&entity));
    Lua(R"(e.entityName, e.moveSpeed, e.rotactionSpeed, e.m_Follow_SpeedScale = 'wolf', 7, 3, 2
        e.avatarEffectQualityIndex, e.shadowVisible = 0, false
        e:Move_PathPoint(0, 10, 30, false)
        e.movecallLevel, e.joystickEnabled = 2, true)");
    Steps(5);
    const std::int32_t id = entity.entityId();
    Manager::CacheEntity(id);
    // The same object comes back, so both the reference and Lua's e still apply to it.
    EXPECT_EQ(Manager::CreateCacheEntity(2, id), &entity);
    StepUntil([&] { return entity.skinInitialized(); }, 10);
    // The speeds print as 7.0 because they come back as floats; booleans need tostring, since
    // table.concat takes just strings and numbers.
    EXPECT_EQ(Lua("return table.concat({e.entityName, e.moveSpeed, e.rotactionSpeed, e.m_Follow_SpeedScale, "
                  "e.avatarEffectQualityIndex, tostring(e.shadowVisible)}, ' ')"),
              "wolf 7.0 3.0 2.0 0 false");
    EXPECT_EQ(
        Lua("return table.concat({tostring(e.moveing), e.movecallLevel, tostring(e.joystickEnabled)}, ' ')"),
        "false 0 false");
    entity.SetPosition(0, c_floor, 0);
    // The path begun before caching led to z 30, so coming to rest near 10 shows it was not taken
    // up again.
    entity.movement.Move_PathPoint(0, c_floor, 10, false);
    Steps(100);
    EXPECT_NEAR(entity.localPosition().z, 10, 0.1f);

    // What is told to one that has been deleted is not for whom a script makes of it.
    const Ref<GMEntity> ended = &entity;
    Manager::DeleteEntity(id);
    ended->movement.Move_PathPoint(0, c_floor, 30, false);
    ended->SetBaseData(4711, 2, SceneObject::Make("next"));
    ended->Update(0.1f);
    EXPECT_EQ(ended->movement.moveMode(), MoveMode::NONE);
    EXPECT_TRUE(ended->movement.points.empty());
    ended->Dispose();
}
} // namespace

/*
 * Plays forty seeded rounds in which careless listeners and random calls disturb two dressed
 * entities, and checks after the steps that positions are still finite numbers. The Lua function
 * live makes the entities and hangs the listeners on the events, then arm hands objects of many
 * kinds to the helpers that strike at them. Both work on the globals e, other and last, which the
 * callbacks look up when they run, so they meet the current round's entities. Each round ends by
 * removing its entities and emptying the log for the next one.
 */
#include "tests/client/Absurd.h"
#include "tests/client/world/WorldFixture.h"

/// Servers and scripts send all sorts of things: none may end the program, or leave an entity where nobody is.
using AbsurdWorldTest = WorldTest;

TEST_F(AbsurdWorldTest, EntitiesSurviveIt)
{
    // Offered before the first round because arm plays it as an effect on e.
    files.push_back({"spark.prefab", R"({"children": [{"name": "Hand_boneeff"}]})"});
    Offer(files);
    Absurd::Learn();
    // The seed chooses the cast: seed 1 gives e type 2 and makes other the local entity, seed 2
    // gives e type 3 and makes e the local one. A listener acts in about one call of four, and may
    // raise an error, delete, cache or dress an entity in the midst of the event that called it.
    // The id is kept in last so that a cached e can be asked for again.
    Lua(R"(
        R = native.RirUdero
        M, E = R.GMEntityManager, R.GMEntity
        local function dress(entity)
            entity:Skin_SetAvatarPart(0, 'hero_tpose.prefab', any({'a_body_skin.prefab', 'b_body_skin.prefab'}), nil, nil,
                nil, nil, nil, 3, nil, true)
        end
        callbacks = {function() end, function() error('careless') end, function() M.DeleteEntity(e.entityId) end,
            function() M.CacheEntity(e.entityId) end, function() M.CreateCacheEntity(2, last) end,
            function() dress(e) end, function() e.mainAvatar:Clear() end, function() M.DeleteEntity(other.entityId) end}
        function live(seed)
            begin(seed)
            local function make(type)
                local entity = M.CreateEntity(type)
                entity:SetPosition(0, 10, 0)
                entity:WaitCreate()
                dress(entity)
                return entity
            end
            e, other = make(1 + seed % 3), make(2)
            last = e.entityId
            M.localEntity = seed % 2 == 0 and e or other
            native.XProjBornEntity.isActive = true
            for _, event in ipairs({'onVisibleEvent', 'onCreateEvent', 'onDestroyEvent', 'onPartChangeEvent', 'onMoveEvent',
                'onJumpEvent', 'onJumpStateChange', 'onZoneAreaEvent', 'onPartParticleChangeEvent'}) do
                E[event] = function() if math.random(4) == 1 then any(callbacks)() end end
            end
        end
        function arm()
            M.headHudContainer = native.SceneObject('plates').transform
            for _ = 1, 4 do add(e, 'RirUdero::GMEntity') end
            add(e.mainAvatar, 'RirUdero::XAvatar')
            add(e.mainAvatar and e.mainAvatar:GetPart(0), 'RirUdero::XAvatarBodyPart')
            add(e.mainAvatar and e.mainAvatar:AddPart(4), 'RirUdero::XAvatarPart')
            add(R.PEffectManager.PlayEffect('spark.prefab', e.entityId), 'RirUdero::PEffect')
            add(M.HUD_CreateHeadHUDObject(0, e.entityId, 'sword.prefab', 0, 0, false), 'RirUdero::EntityHUDObject')
            add(M.HUD_CreateSceneHUDObject(1, 1, 'sword.prefab', 0, 0), 'RirUdero::SceneHUDObject')
            add(e.entityTargetDraw, 'RirUdero::EntityTargetDraw')
            add(native.SceneObject('follows'):AddComponent(R.EntityFollow), 'RirUdero::EntityFollow')
            add(native.SceneObject('gate'):AddComponent(R.AutoJumpPoint), 'RirUdero::AutoJumpPoint')
            add(M.entityVisibleComponet, 'RirUdero::GMEntityVisibleComponet')
            add(M.entityHotRadiusComponet, 'RirUdero::GMEntityHotRadiusComponet')
            add(M.entityZoneComponet, 'RirUdero::GMEntityZoneComponet')
            add(M.entityNGridComponet, 'RirUdero::GMEntityNGridComponent')
            add(native.XProjShadow.scene, 'XProjShadow')
            add(native.XProjBornEntity.scene, 'XProjBornEntity')
            for _, name in ipairs({'GMEntityManager', 'PEffectManager', 'RirUderoUtility', 'RirUderoAreaUtility'}) do
                add(R[name], 'RirUdero::' .. name)
            end
            know(other, 'RirUdero::GMEntity') know(other.transform, 'Transform') know(other.gameObject, 'SceneObject')
            know(R.JumpVo(), 'RirUdero::JumpVo') know(R.CurveJumpVo(), 'RirUdero::CurveJumpVo')
        end)");
    constexpr int c_rounds = 40;
    int armed = 0;
    for (int seed = 1; seed <= c_rounds; ++seed)
    {
        // Names the round in a failure, so that the same seed can be played again.
        SCOPED_TRACE(seed);
        Lua("live(" + std::to_string(seed) + ")");
        Steps(4);
        // Listeners have had four steps to delete or cache e, and arm raises an error on a missing
        // one. Then pcall gives false and the round goes on with whatever was added before.
        armed += Lua("return pcall(arm)") == "true"; // unless the listeners have ended it by now
        for (int i = 0; i < 12; ++i)
        {
            Lua("strike(20)");
            // One long frame of 2 among eleven of 0.02, so timers and movements also meet a big
            // jump in time.
            Step(i == 5 ? 2 : 0.02);
            for (const std::int32_t id : Manager::entityMap().mList)
                if (const GMEntity* entity = Manager::GetEntity(id))
                {
                    // A position that is not finite would spread to whatever is computed from it.
                    // The message shows up to 41 of the latest calls, from #history - 40 to the
                    // end.
                    EXPECT_TRUE(IsFinite(entity->worldPosition()))
                        << Lua("return table.concat(history, ' ', math.max(1, #history - 40))");
                }
        }
        // Without this the listeners could create or delete entities while the round is being
        // cleared away.
        Lua("for _, event in ipairs({'onDestroyEvent', 'onVisibleEvent', 'onPartChangeEvent'}) do E[event] = "
            "nil end");
        // A copy is walked, since deleting takes ids out of the map's own list.
        for (const std::int32_t id : std::vector(Manager::entityMap().mList))
            Manager::DeleteEntity(id);
        // The count is read once at the start, because the log shrinks as lines are taken.
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
    // At least 21 rounds must have been armed fully, or the test would pass while hardly striking
    // at anything.
    EXPECT_GT(armed, c_rounds / 2);
}

/*
 * Builds a fighter with its agents, effects and screen objects in Lua, hands them over to be
 * struck, and does so again for sixty seeds. The Lua function fight sets up one round and leaves
 * the fighter in the global e, which the C++ loop reads after each step to see that its place
 * still consists of finite numbers. A fighter without a transform passes too, since a strike may
 * have ended it. After each round the fighter is cleaned up, the tick unlocked and the log
 * emptied, so that one round does not weigh on the next.
 */
#include "tests/client/Absurd.h"
#include "tests/client/fight/FightFixture.h"

/// Servers and scripts send all sorts of things: none may end the program, or leave a fighter where nobody is.
using AbsurdFightTest = FightTest;

TEST_F(AbsurdFightTest, FightersSurviveIt)
{
    files.push_back({"spark.prefab", R"({"children": [{"name": "light"}]})"});
    Offer(files);
    Absurd::Learn();
    // The callbacks look up the global e when they are called, so they reach the fighter of the
    // running round although they are made before there is one. Except for the empty one and the
    // one that raises an error, they end or reset the fighter from inside whatever called them.
    // The seed picks the variant: seed 4 gives type 4 % 3 = 1, with the sword because 4 is even.
    Lua(R"(
        callbacks = {function() end, function() error("careless") end, function() e:CSClean() end,
                    function() e:Dispose() end, function() e:LuaReset() end, function() e:Dead() end}
        function fight(seed)
            begin(seed)
            e = Scene.GameEntity("fighter")
            e:InitByLua("fighter", seed % 3, "2_7")
            e:Live()
            e:SetPosition(0, 10, 0)
            e.avatarAgent:LoadPartAsyncLua(1, "hero_tpose.prefab", seed % 2 == 0 and "sword.prefab" or "", -1, "")
            add(e, "VIrad::Scene::GameEntity")
            add(e.moveAgent, "VIrad::Scene::EtMoveAgent")
            add(e.motionAgent, "VIrad::Scene::FTMotionsAgent")
            for kind, name in ipairs({"BeatBackMotion", "BeatFlyMotion", "BuryDecayMotion", "HitFlyMotion", "RotateFloat", "DropMotion"}) do
                add(e.motionAgent:GetScript(kind), "VIrad::Fight::" .. name)
            end
            add(e.avatarAgent, "VIrad::Scene::EtAvatarAnimAgent")
            add(e.avatarAgent:GetCurAvatar(), "XAvatar")
            add(e.avatarAgent:GetPart(1), "XAvatarPart")
            add(e.aimAgent, "VIrad::Scene::EtAnimAgent")
            add(e.bundAgent, "VIrad::Scene::ETBoundAgent")
            add(e.triggerAgent, "VIrad::Scene::EtTriggerAgent")
            add(e.effectAgent, "VIrad::Scene::EtEffectAgent")
            add(e.constraintAgent, "VIrad::Scene::EtConstraintAgent")
            add(e.reflectiveAgent, "VIrad::Scene::EtReflectiveAgent")
            add(e.deadDissolveAgent, "VIrad::Scene::EtDeadDissolveAgent")
            add(e.stoneAgent, "VIrad::Scene::EtStoneAgent")
            add(e:GetSkipAgent(nil, nil), "VIrad::Scene::EtAutoJumpAgent")
            for _, name in ipairs({"AloneEffect", "BezierFlyEffect", "MoreEffect", "BaseBuff", "CfgBlowyInfo", "FightMathf2"}) do
                add(name == "FightMathf2" and Fight[name] or Fight[name](), "VIrad::Fight::" .. name)
            end
            add(Scene.MapftingAssets.instance, "VIrad::Scene::MapftingAssets")
            add(Scene.SceneUtil, "VIrad::Scene::SceneUtil")
            add(Fight.Util.BezierUtil, "VIrad::Fight::Util::BezierUtil")
            add(native.MathTool, "MathTool")
            add(Scene.EntityHeadManager.instance, "VIrad::Scene::EntityHeadManager")
            add(native.MapftingEffectsAssets.instance, "MapftingEffectsAssets")
            add(native.FightDebugDraw.Instance, "FightDebugDraw")
            for _, name in ipairs({"VIrad::Scene::EntityHead", "Ft_HUDTextManager", "Ft_HUDText", "Ft_Text", "Ft_ExpShow", "Ft_ExpText",
                "XMaterialComponent", "XAvatarPartMaterialQuality",
                "VIrad::Scene::EtAnimAgentAtOnce", "VIrad::Fight::ETQualityAgent"}) do
                local object = native.SceneObject(name)
                add(object:AddComponent(name), name)
            end
            know(e.transfrom, "Transform") know(e.gameObject, "SceneObject")
            know(native.XCamera.mainCamera, "Camera") know(native.SceneObject("other").transform, "Transform")
        end)");
    constexpr int c_rounds = 60;
    for (int seed = 1; seed <= c_rounds; ++seed)
    {
        SCOPED_TRACE(seed);
        Lua("fight(" + std::to_string(seed) + ")");
        for (int i = 0; i < 12; ++i)
        {
            Lua("strike(20)");
            Step();
            // For a finite x, x - x is 0. For NaN or an infinity it is NaN, which equals nothing,
            // so one comparison for each axis finds both.
            const std::string place = Lua(R"(
                if not e.transfrom then return "gone" end
                local place = e.transfrom.position
                return place.x - place.x == 0 and place.y - place.y == 0 and place.z - place.z == 0 and "somewhere" or "nowhere")");
            // Shows the last 41 entries at most: of 100 entries those from 60 to 100, and of a
            // shorter history all from 1 on.
            EXPECT_NE(place, "nowhere")
                << Lua("return table.concat(history, ' ', math.max(1, #history - 40))");
            if (place == "nowhere")
                break;
        }
        // A strike may have ended e already, and pcall keeps that error from skipping the rest of
        // the line. LockTick must be released, or the next round would run with its fight standing
        // still.
        Lua("pcall(function() e:CSClean() end) Map.MapFtingPro.instance.fightProgram.LockTick = false");
        Step();
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
}

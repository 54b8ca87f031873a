#include "engine/objects/Class.h"
#include "tests/client/fight/FightFixture.h"

namespace
{
/// Servers and scripts send all sorts of things: none may end the program, or leave a fighter where nobody is.
class AbsurdFightTest : public FightTest
{
protected:
    static std::string KindOf(const Type& type)
    {
        switch (type.kind)
        {
        case Kind::Bool:
            return "bool";
        case Kind::Text:
        case Kind::TextView:
        case Kind::OptionalText:
            return "text";
        case Kind::Vector:
        case Kind::Reference:
        case Kind::Pointer:
        case Kind::Backward:
        case Kind::Record:
            return type.classRecord ? std::string(type.classRecord().name()) : "";
        case Kind::Callback:
            return "callback";
        case Kind::List:
            return "list " + KindOf(*type.element);
        default:
            return "number";
        }
    }
    /// {name = {{"number", "Vector3"}, ...}}, and what can be written.
    static std::string MembersOf(const Class& first)
    {
        std::string operations, properties;
        for (const Class* kind = &first; kind && kind != &ClassOf<Component>() && kind != &ClassOf<Counted>();
             kind = kind->base())
        {
            for (const Operation& operation : kind->operations())
            {
                operations += "{'" + std::string(operation.name) + "'";
                for (const Parameter& parameter : operation.parameters)
                    operations += ", '" + KindOf(*parameter.type) + "'";
                operations += "}, ";
            }
            for (const Property& property : kind->properties())
                if ((property.marks & Marks::Write) && !property.isStatic && property.type)
                    properties +=
                        "{'" + std::string(property.name) + "', '" + KindOf(*property.type) + "'}, ";
        }
        return "{operations = {" + operations + "}, properties = {" + properties + "}}";
    }
};
} // namespace

TEST_F(AbsurdFightTest, FightersSurviveIt)
{
    files.push_back({"spark.prefab", R"({"children": [{"name": "light"}]})"});
    Offer(files);
    Lua("members = {}");
    for (const Class* kind : Class::All())
        if (kind->name().starts_with("VIrad::") || kind->name().starts_with("Ft_") ||
            kind->name().starts_with("XAvatar") || kind->name().starts_with("Mapfting") ||
            kind->name() == "XMaterialComponent" || kind->name() == "FightDebugDraw" ||
            kind->name() == "MathTool")
            Lua("members['" + std::string(kind->name()) + "'] = " + MembersOf(*kind));
    Lua(R"(
        local numbers = {0, 1, -1, 0.02, 3, 0 / 0, 1 / 0, -1 / 0, 1e38, 2147483647, -2147483648}
        local texts = {"", "no such thing", "spark.prefab", "hero_tpose.prefab", "sword.prefab", "Hand", "[1,1,4,2]", "a;b+c", "2_7"}
        local function any(list) return list[math.random(#list)] end
        local things = {}
        function give(kind)
            if kind == "number" then return any(numbers) end
            if kind == "bool" then return math.random(2) == 1 end
            if kind == "text" then return any(texts) end
            if kind == "callback" then
                return any({function() end, function() error("careless") end, function() e:CSClean() end,
                    function() e:Dispose() end, function() e:LuaReset() end, function() e:Dead() end})
            end
            if kind:sub(1, 5) == "list " then
                local list = {}
                for i = 1, math.random(0, 3) do list[i] = give(kind:sub(6)) end
                return list
            end
            if kind == "Vector2" then return native.Vector2(any(numbers), any(numbers)) end
            if kind == "Vector3" then return native.Vector3(any(numbers), any(numbers), any(numbers)) end
            if kind == "Vector4" or kind == "Color" or kind == "Quaternion" then
                return native[kind](any(numbers), any(numbers), any(numbers), any(numbers))
            end
            return things[kind] and any(things[kind]) or nil
        end
        function know(thing, name)
            if thing ~= nil then
                things[name] = things[name] or {}
                table.insert(things[name], thing)
            end
            return {thing = thing, members = members[name]}
        end
        function attack(victim)
            local m, thing = victim.members, victim.thing
            if math.random(3) == 1 and #m.properties > 0 then
                local property = any(m.properties)
                said = property[1]
                pcall(function() thing[property[1]] = give(property[2]) end)
                return
            end
            if #m.operations == 0 then return end
            local operation, arguments = any(m.operations), {}
            for i = 2, #operation do arguments[i - 1] = give(operation[i]) end
            said = operation[1]
            pcall(function() thing[operation[1]](thing, table.unpack(arguments, 1, #operation - 1)) end)
            pcall(function() thing[operation[1]](table.unpack(arguments, 1, #operation - 1)) end)
        end
        function fight(seed)
            math.randomseed(seed)
            things, history = {}, {}
            local all = {}
            local function add(thing, name) if thing ~= nil then table.insert(all, know(thing, name)) end end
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
            victims = all
        end
        function strike(count)
            for i = 1, count do
                attack(any(victims))
                history[#history + 1] = said
            end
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
            const std::string place = Lua(R"(
                if not e.transfrom then return "gone" end
                local place = e.transfrom.position
                return place.x - place.x == 0 and place.y - place.y == 0 and place.z - place.z == 0 and "somewhere" or "nowhere")");
            EXPECT_NE(place, "nowhere")
                << Lua("return table.concat(history, ' ', math.max(1, #history - 40))");
            if (place == "nowhere")
                break;
        }
        Lua("pcall(function() e:CSClean() end) Map.MapFtingPro.instance.fightProgram.LockTick = false");
        Step();
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
}

-- The arena: ten fighters meet in pairs on the meadow. The agents of their entities dress, move, throw and dissolve them.
local Scene, Fight, Vector3 = native.VIrad.Scene, native.VIrad.Fight, native.Vector3
local M = native.RirUdero.GMEntityManager
local views = require("game.views")

local arena = {}

local BODY, SWORD = 1, 3 -- parts of a fighter
local BACK, UP = 1, 2 -- motions that a blow begins
local FIGURES = { "z_zs", "n_bh", "z_qs_yysz", "n_blxr", "z_qs_wlsz", "n_ce", "z_zs", "n_blxr", "z_qs_yysz", "n_bh" }
local X, Z = 28, 2 -- the middle of the arena
local BAR = "GUI_Arena_Bar.prefab"
local EMBER = native.Color(1, 0.5, 0.1, 1)

local function wait(seconds)
    local stop = native.Clock.time + seconds
    while native.Clock.time < stop do
        coroutine.yield()
    end
end

local function start(act)
    native.TimerManager.AddCoroutine(native.util.routine(act))
end

--- Somebody with a sword, and a bar that hangs over the head as soon as there is one.
local function call(number, x, z, bars)
    local id = "2_" .. number
    local entity = Scene.GameEntity(id)
    local fighter = { id = id, entity = entity, health = 100 }
    entity:InitByLua(id, 2, id)
    entity:Live()
    entity:SetPosition(x, Scene.SceneUtil.GetTerrainHeight(x, z, true), z)
    local look = entity.avatarAgent
    look:LoadPartAsyncLua(BODY, FIGURES[number] .. "_tpose.prefab", "", -1, "", function()
        fighter.animator = look:GetPartAnimator(BODY)
        entity:UpdateHUDTextBone(BODY, "ftTextPos")
        look:LoadPartAsyncLua(SWORD, "w_jian_tpose.prefab", "", BODY, "Bip001 Prop1")
        Scene.MapftingAssets.instance:GetEntityHPBar(id, BAR, function(bar)
            bar:SetParent(bars)
            fighter.bar = bar:GetComponent("VIrad::Scene::EntityHead")
            fighter.bar.SceneCamera = native.XCamera.mainCamera
            fighter.bar.target = look:GetBone(BODY, "xinxidian")
            fighter.bar:SetCurMax(100, 100, false, true)
            fighter.bar:Show()
        end)
    end)
    return fighter
end

--- From one to the other, level.
local function between(fighter, other)
    local way = other.entity.transfrom.position - fighter.entity.transfrom.position
    return Vector3(way.x, 0, way.z)
end

--- Runs up to another one.
local function approach(fighter, other)
    local move, way = fighter.entity.moveAgent, between(fighter, other)
    if way.magnitude > 1.5 then
        local goal = other.entity.transfrom.position - way.normalized * 1.2
        move.m_moveSpeed, move.MoveSpeed = 5, 5
        fighter.animator:SetInteger("move", 1)
        move:PathPointMove(goal.x, goal.y, goal.z)
        while move.IsMoveing do
            coroutine.yield()
        end
        fighter.animator:SetInteger("move", 0)
    end
    move:FaceToDir(way)
end

--- One blow. It throws back, or up if it comes `fromBelow`.
local function strike(fighter, other, damage, fromBelow)
    approach(fighter, other)
    fighter.animator:Play("attack_1")
    wait(0.35)
    other.health = math.max(other.health - damage, 0)
    other.bar:SetCurMax(other.health, 100)
    other.animator:Play("hit")
    other.entity.reflectiveAgent:PlayHitWither(1.2, 0.15)
    native.Ft_HUDTextManager.instance:Create(fromBelow and "launch" or "hit", "-" .. damage, other.id)
    if fromBelow then
        local blow = Fight.CfgBlowyInfo()
        blow.upSpeed, blow.gravity, blow.maxHeight, blow.floatTime, blow.downSpeed = 8, 14, 2.4, 0.3, 1
        other.entity.motionAgent:GetScript(UP):SetData(blow)
    else
        other.entity.motionAgent:GetScript(BACK):BeatBack(between(fighter, other).normalized, 0.15, 5)
    end
    wait(0.45)
end

--- Falls and dissolves: the body by the entity's own agent, hair and face by one each.
local function die(fighter)
    local entity = fighter.entity
    fighter.animator:Play("dead")
    wait(1)
    entity.avatarAgent:RemovePart(SWORD)
    fighter.bar:Hide()
    local agents, body = {}, entity.deadDissolveAgent
    body:PlayDissovle(EMBER)
    for _, skin in pairs(fighter.animator.sceneObject:GetComponentsInChildren("SkinnedMeshRenderer")) do
        if skin ~= body.renderer then
            local agent = Scene.EtDeadDissolveAgent()
            agent.renderer = skin
            agent:PlayDissovle(EMBER)
            table.insert(agents, agent)
        end
    end
    local stop = native.Clock.time + 2.1
    while native.Clock.time < stop do
        for _, agent in pairs(agents) do
            agent:Update(native.Clock.deltaTime, native.Clock.time)
        end
        coroutine.yield()
    end
    entity:SetVisiblely(false, false)
    for _, agent in pairs(agents) do
        agent:Clean()
    end
end

--- The last blow of the pair in the middle is seen slowly.
local function duel(one, other, isSlow)
    strike(one, other, 17)
    strike(other, one, 12)
    strike(one, other, 21)
    if isSlow then
        start(function()
            wait(0.4)
            native.Clock.timeScale = 0.3
            wait(0.4)
            native.Clock.timeScale = 1
        end)
    end
    strike(one, other, 62, true)
    wait(0.4)
    one.animator:Play("greet")
    die(other)
end

--- Fights once through before the camera, and calls `done`.
function arena.start(rig, done)
    local fight = native.VIrad.Mapfting.MapFtingPro.instance
    if not fight.fightProgram then
        fight:AwakeFight()
        fight:AwakeEntity()
    end
    local bars = native.SceneObject("Bars")
    bars:AddComponent("Canvas").renderMode = native.RenderMode.World
    bars.transform.localScale = Vector3(0.006, 0.006, 0.006)
    local middle, distance = native.SceneObject("Arena"), rig.currentDist
    middle.transform.position = Vector3(X, Scene.SceneUtil.GetTerrainHeight(X, Z, true), Z)
    rig.Target = middle.transform
    local before = native.XCamera.mainCamera.transform.eulerAngles
    rig:SetControllValuesImmediately(14, 90, 7)

    views.open("GUI_Arena_View.prefab", function(view)
        local fighters, fighting = {}, 5
        local function finish()
            for _, fighter in pairs(fighters) do
                fighter.bar.target = nil
                Scene.MapftingAssets.instance:PushHP(BAR, fighter.bar.transform)
                fighter.entity:CSClean()
            end
            native.Object.Destroy(bars)
            native.Object.Destroy(middle)
            views.close(view)
            rig.Target = M.localEntity.transform
            rig:SetControllValuesImmediately(before.x, before.y, distance)
            done()
        end
        for pair = 1, 5 do
            -- In two rows, of which each is driven another way.
            local row = pair % 2
            local x, z, side = X + row * 2.4, Z + (pair - 3) * 2.4, row * 4 - 2
            local one = call(pair * 2 - 1, x, z - side, bars.transform)
            local other = call(pair * 2, x, z + side, bars.transform)
            table.insert(fighters, one)
            table.insert(fighters, other)
            start(function()
                while not (one.bar and other.bar) do
                    coroutine.yield()
                end
                wait(pair * 0.2)
                duel(one, other, pair == 3)
                fighting = fighting - 1
                if fighting == 0 then
                    finish()
                end
            end)
        end
    end)
end

return arena

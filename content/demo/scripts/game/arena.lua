-- The arena: ten fighters leap in over stones and meet in pairs, in two rounds.
local Vector3, Clock = native.Vector3, native.Clock
local M = native.RirUdero.GMEntityManager
local AssetUtility, SceneUtil = native.AssetManagement.AssetUtility, native.VIrad.Scene.SceneUtil
local fighter = require("game.fighter")
local routines = require("game.routines")
local views = require("game.views")
local start, wait, strike = fighter.bout.run, routines.wait, fighter.strike

local arena = {}

local X, Z = 28, 2 -- the middle
local PITCH, DISTANCE, YAWS = 18, 10.8, { 90, 60 } -- from where each round is seen
local EMBER, DUST = native.Color(1, 0.5, 0.1, 1), native.Color(0.9, 0.9, 0.8, 1)
local BLUE, RED = 0xFF2F6E9E, 0xFFA8362C

local function ground(x, z)
    return Vector3(x, SceneUtil.GetTerrainHeight(x, z, true), z)
end

--- Runs `act` with each number up to that one, all at once, and waits for the last.
local function together(count, act)
    local running = count
    for i = 1, count do
        start(function()
            act(i)
            running = running - 1
        end)
    end
    while running > 0 do
        coroutine.yield()
    end
end

--- Where number 1 to 10 fights: pairs side by side, in two rows.
local function placeOf(number)
    local pair = (number + 1) // 2
    local row, side = pair % 2 * 2 - 1, number % 2 * 2 - 1
    return ground(X - row * 1.6, Z + (pair - 3) * 2.6 + side * 1.4), row
end

--- And where it comes from.
local function originOf(number)
    local place, row = placeOf(number)
    return ground(place.x - row * 4.4, place.z)
end

--- A stone behind each place, to leap over.
local function build(loader, root)
    local gates = {}
    for number = 1, 10 do
        local place, row = placeOf(number)
        local gate = loader:Instantiate(root)
        gate.transform.position = ground(place.x - row * 2.4, place.z)
        gate.transform.eulerAngles = Vector3(0, row * 90, 0)
        for _, name in ipairs({ "Start", "End" }) do
            local point = gate.transform:Find(name)
            point.position = ground(point.position.x, point.position.z)
        end
        gate:GetComponent("AutoJumpLinks").configCode = number
        gates[number] = gate
    end
    native.VIrad.Scene.MapftingAssets.instance:RelaseJumplinks() -- so that it finds these
    return gates
end

--- Turns the camera to somebody, within that time.
local function look(rig, target, pitch, distance, seconds)
    rig:SetTweenFollow(seconds)
    rig.Target = target
    rig:SetControllValues(YAWS[1], pitch, distance)
end

--- Looks at somebody from there at once. By itself the rig would come from where it was.
local function cut(rig, target, pitch, yaw, distance)
    rig:SetTweenFollow(0)
    rig.Target = target
    rig:SetControllValuesImmediately(pitch, yaw, distance)
    rig.WallCollisionEnable, rig.ZoomTime = false, 0.001
    rig:UpdateFunc(0, Clock.time)
    rig.WallCollisionEnable, rig.ZoomTime = true, 0.2
end

--- A blow that is seen slowly and from near.
local function linger(rig, whom)
    local middle = rig.Target
    look(rig, whom.entity.transfrom, 6, 5, 0.3)
    wait(0.45)
    Clock.timeScale = 0.25
    wait(0.35)
    Clock.timeScale = 1
    look(rig, middle, PITCH, DISTANCE, 0.6)
end

--- Lies down once it has landed, and dissolves.
local function fall(whom)
    wait(1)
    whom.animator:Play("dead")
    wait(0.8)
    fighter.dissolve(whom, EMBER)
end

--- How each pair of the first round ends.
local endings = {
    function(one, other)
        fighter.petrify(other)
        wait(0.7)
        strike(one, other, 71)
        fighter.dissolve(other, DUST)
    end,
    function(one, other)
        strike(one, other, 71, "far")
        fall(other)
    end,
    function(one, other, rig)
        start(function() linger(rig, one) end)
        strike(one, other, 71, "up")
        fall(other)
    end,
    function(one, other)
        fighter.pass(one, other)
        strike(one, other, 71, "far")
        fall(other)
    end,
}
endings[5] = endings[1]

--- Everybody leaps in, and each pair fights.
local function fight(round, fighters, gates, rig)
    together(10, function(number)
        wait(number % 5 * 0.12)
        fighter.enter(fighters[number], gates[number])
    end)
    native.Ft_HUDTextManager.instance:Show() -- numbers stay hidden once their view was
    together(5, function(pair)
        local one, other = fighters[pair * 2 - 1], fighters[pair * 2]
        wait(pair * 0.15)
        strike(one, other, 17)
        strike(other, one, 12)
        if round == 1 then
            endings[pair](one, other, rig)
        else
            strike(other, one, 25)
            other.animator:Play("greet")
        end
        one.animator:Play("greet")
    end)
end

--- Shows two rounds, unless the player leaves before. `ready` is called when they begin, and `done` at the end.
function arena.start(rig, done, ready)
    local root = native.VIrad.Mapfting.MapFtingPro.instance
    if not root.fightProgram then
        root:AwakeFight()
        root:AwakeEntity()
    end
    native.VIrad.Scene.MapftingAssets.instance:PreLoadFightText("GUI_Arena_Number.prefab") -- for the first blow
    local middle, before = native.SceneObject("Arena").transform, rig.RotateAngles
    middle.position = ground(X, Z)
    local bars = native.SceneObject("Bars")
    bars:AddComponent("Canvas").renderMode = native.RenderMode.World
    bars.transform.localScale = Vector3(0.006, 0.006, 0.006)
    native.AudioManager.Follow(native.XCamera.mainCamera.transform)

    local fighters, view, isLeaving = {}, nil, false

    local function leave()
        for _, self in ipairs(fighters) do
            fighter.go(self)
            self.entity:CSClean()
        end
        native.MapftingEffectsAssets.instance:DeleteAll()
        native.Object.Destroy(bars)
        native.Object.Destroy(middle.sceneObject)
        views.close(view)
        cut(rig, M.localEntity.transform, before.x, before.y, before.z)
        done()
    end

    --- Nobody is left half dressed: what belongs to them comes out of pools.
    local function skip()
        if isLeaving then
            return
        end
        isLeaving = true
        routines.start(function()
            for _, self in ipairs(fighters) do
                while self.isComing do
                    coroutine.yield()
                end
            end
            fighter.bout.stop()
            Clock.timeScale = 1 -- a blow may have been seen slowly
            leave()
        end)
    end

    local function play(widgets, loader)
        local gates, crew
        for round = 1, 2 do
            local last = crew
            crew = {}
            for number = 1, 10 do
                crew[number] = fighter.new(number, "2_" .. #fighters + 1)
                fighters[#fighters + 1] = crew[number]
            end
            together(10, function(number)
                fighter.come(crew[number], originOf(number), number % 2 == 1 and BLUE or RED, bars.transform)
            end)
            if not last then
                gates = build(loader, middle)
                ready()
                view:SetActive(true)
            end
            for _, self in ipairs(last or {}) do
                fighter.go(self)
            end
            for _, self in ipairs(crew) do
                fighter.appear(self)
            end
            cut(rig, middle, PITCH, YAWS[round], DISTANCE)
            widgets.title.text = get_lan(99 + round)
            start(function()
                wait(2)
                widgets.title.text = ""
            end)
            fight(round, crew, gates, rig)
            widgets.title.text = round == 2 and get_lan(102) or ""
            wait(1.2)
        end
        skip()
    end
    views.open("GUI_Arena_View.prefab", function(opened, widgets)
        view = opened
        view:SetActive(false)
        widgets.skip.label = get_lan(138)
        widgets.skip.onClick:AddListener(skip)
        local loader = AssetUtility.LoadAsset("arena_gate.prefab", native.SceneObject)
        loader.onComplete = fighter.bout.only(function()
            if loader.Error ~= "" then
                return skip()
            end
            start(function() play(widgets, loader) end)
        end)
    end, skip)
end

return arena

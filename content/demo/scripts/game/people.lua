-- Those who live in the valley: a warrior at practice, a healer who greets whoever looks, another one who waits at the
-- pavilion, and a rider on his way round the lake.
local M, Vector3 = native.RirUdero.GMEntityManager, native.Vector3
local routines = require("game.routines")
local session = require("game.session")
local world = require("game.world")
local ground = world.ground

local people = {}
local figures = {} -- all of them, with what they hold

local ROOM = 1.3 -- between somebody who stands and the player

--- Makes a figure by its name. `done` gets it.
local function call(name, at, turn, done)
    world.load(name .. "_tpose", function(figure)
        figure.transform.position = at
        figure.transform.eulerAngles = Vector3(0, turn, 0)
        figures[#figures + 1] = figure
        done(figure)
    end)
end

local function bone(transform, name)
    if transform.sceneObject.name == name then
        return transform
    end
    for i = 0, transform.childCount - 1 do
        local found = bone(transform:GetChild(i), name)
        if found then
            return found
        end
    end
end

--- Hangs a thing on a bone of someone.
local function hang(thing, figure, name)
    local constraint = thing:AddComponent("ParentConstraint")
    local source = native.ConstraintSource()
    source.transform = bone(figure.transform, name)
    constraint:AddSource(source)
    constraint.active = true
end

--- Takes them all away while something else plays there, and brings them back.
function people.show(isShown)
    for _, figure in ipairs(figures) do
        figure:SetActive(isShown)
    end
end

local function every(seconds, act)
    session.run(function()
        while true do
            act()
            routines.wait(seconds)
        end
    end)
end

--- Whether nobody is near that place: neither the player nor whoever looks at the player.
local function isClear(place)
    local player, eye = M.localEntity, native.XCamera.mainCamera
    for share = 0, player and eye and 1 or -1, 0.5 do
        if (Vector3.Lerp(player.transform.position, eye.transform.position, share) - place).magnitude < 6 then
            return false
        end
    end
    return true
end

--- Round the lake, and round a player who stands in the way, where the camera does not look from.
local function ride(mount)
    local angle, aside, side = 0, 0, 1
    local function away(transform)
        return (transform.position - Vector3(0, transform.position.y, 0)).magnitude
    end
    local function place(ahead, further)
        return ground((25 + further) * math.sin(angle + ahead), (23 + further) * math.cos(angle + ahead))
    end
    mount:GetComponent("AnimationController"):SetInteger("move", 1)
    session.each(function()
        local step, player = native.Clock.deltaTime, M.localEntity
        local isFree = isClear(place(0.15, 0))
        if aside == 0 and not isFree then
            side = away(native.XCamera.mainCamera.transform) > away(player.transform) and -1 or 1
        end
        aside = isFree and math.max(aside - step * 4, 0) or math.min(aside + step * 4, 4)
        angle = angle + step * 0.28
        local at = place(0, aside * side)
        local way = at - mount.transform.position
        mount.transform.position = at
        mount.transform.eulerAngles = Vector3(0, math.deg(math.atan(way.x, way.z)), 0)
    end)
end

--- Stays at its place, and steps aside for a player who comes too close: to the left or the right of the player, so
--- that the camera sees both.
local function stand(figure)
    local body, controller = figure.transform, figure:GetComponent("AnimationController")
    local home, turn = body.position, body.eulerAngles
    local goal = home
    local function isFree(place)
        return not M.localEntity or (M.localEntity.transform.position - place).magnitude > ROOM - 0.1
    end
    session.each(function()
        if isFree(home) then
            goal = home
        elseif not isFree(goal) then
            local player, aside = M.localEntity.transform.position, native.XCamera.mainCamera.transform.right * ROOM
            local left, right = player - aside, player + aside
            goal = (left - home).magnitude < (right - home).magnitude and left or right
        end
        local way = goal - body.position
        if way.magnitude > 0.01 then
            body.position = Vector3.MoveTowards(body.position, goal, native.Clock.deltaTime * 2.5)
            body.eulerAngles = Vector3(0, math.deg(math.atan(way.x, way.z)), 0)
            controller:SetInteger("move", 1)
        elseif controller:GetInteger("move") ~= 0 then
            body.eulerAngles = turn
            controller:SetInteger("move", 0)
        end
    end)
end

local function greet(healer)
    stand(healer)
    every(7, function()
        healer:GetComponent("AnimationController"):SetTrigger("greetTrigger")
    end)
end

function people.come()
    figures = {}
    call("z_zs", ground(14.5, -17.2), -60, function(warrior)
        call("w_jian", Vector3(0, 0, 0), 0, function(sword)
            hang(sword, warrior, "Bip001 Prop1")
        end)
        stand(warrior)
        local controller = warrior:GetComponent("AnimationController")
        every(3.2, function()
            controller:SetBool("next", true)
            controller:SetTrigger("attackTrigger")
        end)
    end)
    call("n_ce", ground(11.4, -19.6), -30, greet)
    call("n_ce", Vector3(16.2, 10.35, 6.1), -90, greet) -- where the story has her
    call("m_1jzq", ground(0, 23), 90, function(mount)
        call("n_bh", Vector3(0, 0, 0), 0, function(rider)
            hang(rider, mount, "zuoqidian1")
            rider:GetComponent("AnimationController"):Play("base_ride")
        end)
        ride(mount)
    end)
end

return people

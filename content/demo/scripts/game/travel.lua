-- The ways to get about: on foot, riding a deer, flying on a cloud, swimming and diving. The client says when its
-- player enters water or leaves the ground; the scripts choose pose, mount and speed for it.
local M, StateType = native.RirUdero.GMEntityManager, native.RirUdero.StateType
local GMEntity, Utility = native.RirUdero.GMEntity, native.RirUdero.RirUderoUtility
local JumpState = native.RirUdero.JumpState
local notices = require("game.notices")
local routines = require("game.routines")
local session = require("game.session")
local sound = require("game.sound")

local travel = {}

local WAYS = {
    walk = { pose = "base_stand", speed = 5 },
    jump = { pose = "base_jump", speed = 5 },
    strike = { pose = "attack_1", speed = 5 },
    ride = { pose = "base_ride", speed = 10, mount = "m_1jzq" },
    fly = { pose = "base_stand", speed = 9, mount = "m_cloud" },
    swim = { pose = "base_swim", speed = 3 },
    dive = { pose = "base_swim", speed = 3 },
}
local BODY, MOUNT = 0, 3 -- parts
local SEAT, FADE = "zuoqidian1", 0.3 -- the bone that carries the rider, and how many seconds a mount comes and goes for
local BODY_TAG, MOUNT_TAG = 1, 2 -- whom an animation is for
local STICK = 4 -- the direction that the stick leads in, as `GetVector` counts
local DEEP, AFLOAT = 1, 0.85 -- where nobody can stand any more, and how deep swimmers lie in the water
local DIP = 1.2 -- how deep every dive leads
local FALL = 8 -- units a second
local RISE = 4 -- units above the ground where a flight begins
local SOON = 0.25 -- seconds before the landing from which on a tap means the next jump
-- Nobody leaves the valley. So far from the lake, and so high, the wind begins; it holds everybody WIND units further on.
local EDGE, CEILING, WIND = 68, 62, 12

-- How far each step or stroke leads, and what it sounds like.
local STEPS = {
    walk = { 1.5, "step.wav" }, ride = { 2.6, "step.wav" }, swim = { 2.2, "stroke.wav" }, dive = { 2.2, "stroke.wav" },
}

local player, way, depth = nil, "walk", 0
local isRising, wantsDown
local afterJump -- what was asked for in mid-air
local runsOn = false -- after the jump
local again = 0 -- until when a landing begins the next jump
local landing = 0 -- until when a flight that ends is on its way down
local glides = 0 -- ways up and down that have begun
local struck = 0 -- until when a blow is told of
local walked, lastX, lastZ = 0, 0, 0 -- since the last step, and where the player was then
local isTold = false -- why it goes no further
local height, above = 0, 0 -- of the player in the last frame, and of the body over where it belongs
local sunk = 0 -- how far the body is below the player, who is on the water's surface

local ways, mounts = {}, {} -- how they go on, and on what, by the numbers of the entities
local fading = {} -- mounts that somebody has just got off
local upright = {} -- others who go straight up or down, which takes no legs

--- Whoever has a mount leaves the running to it.
local function legs(entity)
    return mounts[entity.entityId] and MOUNT_TAG or BODY_TAG
end

--- Plays a motion from its beginning, also while it still plays.
function travel.play(entity, name, tag)
    entity:Anim_PlayAnim(name, tag)
    local controller = entity:Anim_GetAnimator(tag == MOUNT_TAG and MOUNT or BODY, 0)
    if controller then
        controller:Play(name, 0, 0)
    end
end

local function isRunning(entity)
    return entity.moveing and not upright[entity.entityId]
end

--- Whose legs carry the player run while it moves; a rider's are still.
function travel.stride(entity)
    local runner, runs = legs(entity), isRunning(entity)
    if runner == MOUNT_TAG or not runs then
        entity:Anim_PlayStand(BODY_TAG)
    end
    if runs then
        entity:Anim_PlayRun(runner)
    else
        entity:Anim_PlayStand(runner)
    end
end

--- Tells whether another player goes ahead, or only up and down.
function travel.goAhead(entity, isAhead)
    if isAhead == (upright[entity.entityId] or false) then
        upright[entity.entityId] = not isAhead
        travel.stride(entity)
    end
end

local function pose(entity)
    travel.stride(entity)
    local way = ways[entity.entityId]
    if way == WAYS.strike or way == WAYS.jump then
        travel.play(entity, way.pose, BODY_TAG)
    else
        entity:Anim_PlayAnim(way == WAYS.walk and isRunning(entity) and "base_run" or way.pose, BODY_TAG)
    end
end

local function load(entity, name)
    if entity.mainAvatar then -- else `show` is called again with the body
        local asset = name and name .. "_tpose.prefab" or ""
        entity:Skin_SetAvatarPart(MOUNT, asset, nil, nil, nil, nil, nil, nil, BODY, nil, true)
    end
end

--- Seats the player on a mount that is there, or puts it on its feet.
local function seat(entity, name)
    mounts[entity.entityId] = name
    entity:Skin_SetAvatarPart(BODY, nil, nil, nil, nil, nil, nil, nil, MOUNT, name and SEAT or "", true)
    entity:Skin_UpdateAvatarPart_ParentConstraint(BODY, true)
    pose(entity)
end

--- Has any player look as that way demands. Who mounts goes on foot until the mount is there.
function travel.show(entity, name)
    local id, chosen = entity.entityId, WAYS[name] or WAYS.walk
    local isOverBlow = ways[id] == WAYS.strike and chosen == WAYS.walk -- which swings to its end
    local wanted, present, leaving = chosen.mount, mounts[id], fading[id]
    ways[id] = chosen
    entity.moveSpeed = chosen.speed
    if present and not wanted then
        fading[id] = present
        entity:Skin_SetFade(0, FADE, 0, MOUNT, true, false)
        seat(entity, nil)
    elseif wanted and wanted == leaving then -- it turns back
        fading[id] = nil
        entity:Skin_SetFade(1, 0, 0, MOUNT, false, true)
        seat(entity, wanted)
    else
        if wanted and leaving then
            load(entity, nil) -- else the next one would go in its place
        end
        if wanted or not leaving then
            load(entity, wanted)
        end
        if isOverBlow then
            travel.stride(entity)
        elseif mounts[id] == wanted then
            pose(entity)
        end
    end
end

--- A mount has come, or has gone.
function travel.carry(entity, isThere)
    local id = entity.entityId
    local name = isThere and ways[id].mount or nil
    mounts[id], fading[id] = name, nil
    if name then
        entity:Skin_SetFade(1, FADE, -FADE / 3, MOUNT, false, false) -- seen at once, so that nobody sits in the air
        seat(entity, name)
    elseif isThere then
        load(entity, nil) -- the player has changed its mind
    end
end

function GMEntity.onMoveEvent(id)
    travel.stride(M.GetEntity(id))
end

--- Tells of every change of way.
function travel.onChange() end

local function change(name)
    if name ~= way then
        if name == "swim" and way ~= "dive" or name == "dive" and way ~= "swim" then
            sound.near("splash.wav")
        end
        way = name
        wantsDown = wantsDown and not travel.isOnGround() -- the button goes, and nobody tells that it is let go
        travel.show(player, name)
        print_info(("The player goes on by: %s, at %.2f, %.2f, %.2f"):format(name, player:GetPosition()))
        travel.onChange(name)
    end
end

--- The player's way and place, as others are to see them.
function travel.place()
    local x, y, z = player:GetPosition()
    local state = way == "walk" and (player.jumping and "jump" or native.Clock.time < struck and "strike") or way
    return state, x, y - depth, z
end

--- Strikes, for all to see.
function travel.strike()
    struck = native.Clock.time + 0.3
    travel.play(player, "attack_1", BODY_TAG)
end

--- Whether a jump has not come down yet.
local function isInTheAir()
    return player.jumping and player.CurrentJumpState ~= JumpState.Reach
end

--- Out there slopes are steep and the wind blows towards the lake, the harder the further away.
local function turnBack()
    local x, y, z = player:GetPosition()
    local isFlying, away = way == "fly", math.sqrt(x * x + z * z)
    local back = math.max(away - EDGE, 0) / WIND
    local down = isFlying and math.max(y - CEILING, 0) / WIND or 0
    if back + down == 0 then
        isTold = false
    elseif isFlying or player.moveing or player.jumping then
        local step = WAYS[way].speed * native.Clock.deltaTime
        x, y, z = x - x / away * back * step, y - down * step, z - z / away * back * step
        if not isInTheAir() then
            local _, floor = Utility.GetFloorHeight(x, y, z)
            y = isFlying and math.max(y, floor) or floor
        end
        player:SetPosition(x, y, z)
        if back + down > 0.5 and not isTold then
            notices.show(get_lan(isFlying and 44 or 45))
            isTold = true
        end
    end
end

--- Each step and each stroke is heard.
local function makeSteps()
    local x, _, z = player:GetPosition()
    walked = walked + math.sqrt((x - lastX) ^ 2 + (z - lastZ) ^ 2)
    lastX, lastZ = x, z
    local step = not player.jumping and STEPS[way]
    if step and walked > step[1] then
        sound.near(step[2])
    end
    if not step or walked > step[1] then
        walked = 0
    end
end

--- The client puts down at once who has come close to the ground. The body falls all the way.
local function settle()
    local _, y = player:GetPosition()
    local fall, step = height - y, FALL * native.Clock.deltaTime
    local isAloft = way == "fly" or way == "dive" or isInTheAir()
    if not isAloft and fall > step + 0.1 and fall < 3 then -- boulders are so high at most
        above = fall
    end
    height, above = y, math.max(above - step, 0)
    sunk = math.max(depth, sunk - step / 2) -- who takes off from shallow water is not on the surface at once
    player:Skin_SetAvatarPartPosition(0, above - sunk, 0, true)
end

--- The ground or the water below that place.
local function below(x, y, z)
    y = y + 0.01 -- also for who is on it already
    local _, floor = Utility.GetFloorHeight(x, y, z)
    local isOverWater, water = Utility.GetWaterSurfaceHeight(x, y, z)
    return isOverWater and math.max(floor, water) or floor
end

--- Moves the player up or down in so many seconds, while the stick goes on steering, unless something else begins
--- meanwhile. `heightAt` gets the share of the time and the place.
local function glide(seconds, heightAt)
    local began, share, mode = native.Clock.time, 0, way
    glides = glides + 1
    local mine = glides
    while share < 1 do
        coroutine.yield()
        if mine ~= glides or way ~= mode then
            return
        end
        share = math.min((native.Clock.time - began) / math.max(seconds, 0.01), 1)
        local x, y, z = player:GetPosition()
        player:SetPosition(x, heightAt(share, x, y, z), z)
    end
end

--- However short the thumb was on the button, a dive leads below the surface, and the camera with it.
local function submerge()
    local _, from = player:GetPosition()
    glide(0.4, function(share, x, y, z)
        local _, floor = Utility.GetFloorHeight(x, y, z)
        return math.min(y, math.max(from - DIP * share, floor + AFLOAT))
    end)
end

--- Each frame: where the player is decides how it moves on.
local function follow()
    if afterJump and not player.jumping then
        local act = afterJump
        afterJump = nil
        act()
    elseif not player.jumping and native.Clock.time < again then
        travel.jump()
    end
    turnBack()
    makeSteps()
    if player.jumping then
        return -- where it lands decides
    end
    local now, x, y, z = player.curEnvstate, player:GetPosition()
    local _, floor = Utility.GetFloorHeight(x, y, z)
    if way == "fly" and not isRising and (now == StateType.NORMAL or now == StateType.SWIM) then
        y = below(x, y, z) -- the client ends a flight a little above it
        player:SetPosition(x, y, z)
    end
    depth = 0
    if isRising then
        isRising = now ~= StateType.FLY
    elseif now == StateType.DIVING then
        depth = AFLOAT
        if y < floor + depth then
            player:SetPosition(x, floor + depth, z) -- above the bottom, and so does the camera
        end
        if way ~= "dive" then
            change("dive")
            session.run(submerge)
        end
    elseif way == "dive" then -- up again
        local _, water = Utility.GetWaterSurfaceHeight(x, y, z)
        player:SetPosition(x, water, z)
        change("swim")
    elseif now == StateType.SWIM then
        depth = math.max(y - floor, 0)
        change(depth < (way == "swim" and AFLOAT or DEEP) and "walk" or "swim") -- not to and fro on an uneven bottom
        depth = math.min(depth, AFLOAT)
    elseif now == StateType.NORMAL and way ~= "ride" then
        change("walk")
    end
    player.isCheckFly = way == "fly"
    player.useAxisYMove = way == "fly" or way == "dive" or way == "swim" and wantsDown
end

function travel.start(entity)
    player, way, depth, isRising, wantsDown, afterJump = entity, "walk", 0, false, false, nil
    height, above, sunk, struck, again = 0, 0, 0, 0, 0
    local x, _, z = entity:GetPosition()
    walked, lastX, lastZ = 0, x, z
    player.isCheck3D, player.isCheckWater = true, true
    player:InitJumpGateEnterEvent()
    player.move_AxisY_Vector3 = native.Vector3(1, 0, 1) -- ahead is level, wherever the camera looks
    GMEntity.upFloorDis, GMEntity.upWaterDis = 1, 1 -- so low a flight ends
    function GMEntity.onMinFlyHeightEvent(_, isDown)
        if isDown and native.Clock.time > landing then -- told in each frame that the button is held
            travel.fly()
        end
    end
    session.each(function()
        follow()
        settle()
    end)
end

--- Mounts the deer, or gets off it.
function travel.ride()
    if player.jumping then
        afterJump = travel.ride
    elseif not travel.isOnGround() or way == "walk" and player.curEnvstate == StateType.SWIM then -- in shallow water
        notices.show(get_lan(197))
    else
        change(way == "walk" and "ride" or "walk")
    end
end

function travel.isOnGround()
    return way == "walk" or way == "ride"
end

--- Gets ready for a blow: riders get off. False for who is in the air or in the water.
function travel.stand()
    if way == "ride" then
        change("walk")
    end
    return way == "walk" and not player.jumping
end

local function land()
    local x, from, z = player:GetPosition()
    local seconds = (from - below(x, from, z)) / 8
    landing = native.Clock.time + seconds
    player.flyGoDown = true
    session.run(function()
        glide(seconds, function(share, x, y, z) return from + (below(x, y, z) - from) * share ^ 2 end)
    end)
end

--- Takes off on the cloud, or lands.
function travel.fly()
    if player.jumping then
        afterJump = travel.fly
    elseif way == "dive" then
        notices.show(get_lan(198))
    elseif way ~= "fly" then
        isRising, landing = true, 0
        change("fly")
        session.run(function()
            routines.await(function() return mounts[player.entityId] == WAYS.fly.mount end, 3)
            local _, from = player:GetPosition()
            glide(0.8, function(share) return from + RISE * share * (2 - share) end)
        end)
    elseif not isRising and native.Clock.time > landing then -- who taps again falls on
        land()
    end
end

--- While this holds, a swimmer dives.
function travel.down(isHeld)
    wantsDown = isHeld
    if isHeld and way == "swim" then
        player.useAxisYMove = true -- a tap may last for this frame alone
    end
end

--- Whether the stick is held without leading anywhere.
function travel.isResting() end

--- Where the stick leads, if anywhere.
local function steering()
    local way = native.Vector3(player:GetVector(STICK))
    return way.magnitude > 0 and not travel.isResting() and way.normalized or nil
end

function travel.isSteered()
    return steering() ~= nil
end

--- Jumps on the spot, or on the way: whoever has just landed does not move yet, but the stick tells.
function travel.jump()
    again = player.jumping and native.Clock.time + SOON or 0
    if player.jumping or way ~= "walk" and way ~= "ride" then
        return
    end
    local jump, ahead = native.RirUdero.JumpVo(), steering()
    runsOn = player.moveing or ahead ~= nil
    jump.dir = ahead or player.transform.forward
    jump.speedH, jump.speedV = runsOn and WAYS[way].speed or 0, 7 -- ahead and up, in units a second
    jump.upAcceleraV, jump.dropAcceleraV = -14, -18
    jump.startTime, jump.shiftGlideTime, jump.dropTime = 0.2, 0.3, 0.1
    jump.attachTime = runsOn and -1 or 0.1 -- below 0 it runs on in the frame that it lands in
    player:Move_Jump(jump, true)
    travel.play(player, "base_jump", legs(player))
end

--- The gates at the two ends of the lake lead across it, to whoever walks or rides into one.
function GMEntity.onContactJumpTrigger(_, _, isCurve)
    if not isCurve or player.jumping or way ~= "walk" and way ~= "ride" then
        return
    end
    runsOn = false
    local jump = native.RirUdero.CurveJumpVo()
    jump.totalTime, jump.animStep = 2.4, 1
    jump.shiftGlideTime, jump.dropTime, jump.attachTime = { 0.3 }, { 0.3 }, 0.3
    player:Move_CurveJump(jump)
    travel.play(player, "base_jump", legs(player))
    print_info("The player leaps over the lake")
end

function GMEntity.onJumpStateChange(id, state)
    if state ~= JumpState.Reach.value then
        return
    end
    local entity = M.GetEntity(id)
    if not runsOn then
        return entity:Anim_PlayAnim("base_land", legs(entity))
    end
    entity:Anim_PlayAnim("base_run", legs(entity))
    entity:Anim_PlayRun(legs(entity))
    session.run(function()
        routines.wait(0.1) -- until it moves again
        travel.stride(entity)
    end)
end

return travel

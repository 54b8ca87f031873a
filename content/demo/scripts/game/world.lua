-- Everybody in the valley: the player, other players, beasts, and things that lie about. The game server says who is
-- there, and where.
local M, GMEntity = native.RirUdero.GMEntityManager, native.RirUdero.GMEntity
local Utility, MoveMode = native.RirUdero.RirUderoUtility, native.RirUdero.MoveMode
local AssetUtility = native.AssetManagement.AssetUtility
local connection = require("game.connection")
local looks = require("game.looks")
local notices = require("game.notices")
local plates = require("game.plates")
local routines = require("game.routines")
local session = require("game.session")
local sound = require("game.sound")
local travel = require("game.travel")

local world = {}
local beings, byEntity = {}, {} -- by the server's number, and by that of the entity
local own
local chosen, circle -- who was touched last, and what shows it
local chased -- up to whom the player runs
local rested = 0 -- when the next blow may follow
local isHidden = false -- everybody, while something else plays

local BODY, MOUNT = 0, 3 -- parts
local BODY_TAG = 1 -- whom an animation is for
local HURT, HEALED = 0, 1 -- the styles in GUI_Float_Texts, in their order
local FALLEN = GMEntity.EntityVisibleTag.DeathCulling
local THUMB = 45 -- half its width, of 720 from the lower to the upper edge of the screen
local REACH, SIGHT = 2.5, 12 -- of a blow, and how far off a beast is that one runs up to
local SWING, HIT = 0.5, 0.25 -- seconds that a blow takes, and after which it meets
local TURN = 15 -- how quickly one faces whom one strikes at; 10 is usual

--- Skeleton, skins and motions. Beasts have their skins on.
local function dress(being)
    local entity, body, hair = being.entity, being.looks, nil
    entity.mainAvatar.lodGroupFactor = 0.05 -- seen from the other side of the valley too
    if being.kind == "player" then
        body, hair = looks.read(being.looks)
        entity:Skin_SetAvatarPart(BODY, body .. "_skl.prefab", body .. "_skin.prefab", body .. "_lian_skin.prefab",
            hair .. "_tou_skin.prefab", nil, nil, nil, MOUNT, "zuoqidian1", true)
    else
        entity:Skin_SetAvatarPart(BODY, body .. "_tpose.prefab", nil, nil, nil, nil, nil, nil, MOUNT, nil, true)
    end
    entity:Anim_SetAnimationController(body .. "_oc.overrideController", BODY)
end

function GMEntity.onCreateEvent(id)
    local being = byEntity[id]
    if being then
        dress(being)
        plates.add(being)
        local capsule = being.entity.skinCapsuleCollider -- that of the player itself is another
        if capsule then
            capsule.center, capsule.radius, capsule.height = native.Vector3(0, 1, 0), 0.7, 2.2 -- where touches meet it
        end
    end
end

--- A body has its dyes, and the plate hangs over its head. A mount runs along.
function GMEntity.onPartChangeEvent(id, part, isThere)
    local being = byEntity[id]
    if not being then
        return
    end
    if part == BODY and isThere then
        being.isDressed = true
        plates.hang(being)
        if being.kind == "player" then
            local _, _, dye, shade = looks.read(being.looks)
            being.entity:Skin_SetBodyColors(table.unpack(dye))
            being.entity:Skin_SetHairColor(shade)
            travel.show(being.entity, being.state)
        end
    elseif part == MOUNT then
        travel.carry(being.entity, isThere)
    end
end

--- Makes a copy of a template in the scene. `done` gets it; when it does not come, nobody is called.
function world.load(name, done)
    local loader = AssetUtility.LoadAsset(name .. ".prefab", native.SceneObject)
    -- All who want the same one meanwhile share the loader.
    loader.onComplete = native.util.combine(loader.onComplete, session.only(function()
        if loader.Error == "" then
            done(loader:Instantiate(native.SceneObject.Find("XScene").transform))
        end
    end))
end

--- The point of the ground at x and z.
function world.ground(x, z)
    local _, height = Utility.GetFloorHeight(x, 50, z)
    return native.Vector3(x, height, z)
end

--- Makes an entity of a player or a beast.
local function call(being, x, y, z)
    local isPlayer = being.kind == "player"
    local entity = M.CreateEntity(being.number == own and 1 or 2)
    being.entity, byEntity[entity.entityId] = entity, being
    entity:SetPosition(x, isPlayer and y > 0 and y or world.ground(x, z).y, z)
    entity.nativeCtrlAnim, entity.movecallLevel = not isPlayer, 1 -- of players, travel.lua moves the legs
    entity.avatarShadowQualityIndex, entity.shadowCullingDistance = 2, 5 -- its own shape, also far away
    if being.number == own then
        M.localEntity = entity
        entity.joystickEnabled = true
        travel.start(entity)
        world.onPlayer(entity)
    else
        entity.useAxisYMove = isPlayer -- beasts keep to the ground by themselves
    end
end

--- Something that lies on the ground, for whoever comes first.
local function lay(being, x, z)
    world.load(being.looks, function(thing)
        if beings[being.number] ~= being then
            return AssetUtility.DestroyAsset(thing) -- it was gone before it came
        end
        being.thing = thing
        thing.transform.position = world.ground(x, z)
        thing:SetActive(being.health > 0)
    end)
end

local function add(number, kind, look, x, y, z, health, title)
    local being = { number = number, kind = kind, looks = look, name = title, health = health, state = "walk", hit = 0 }
    beings[number] = being
    if kind == "thing" then
        lay(being, x, z)
    else
        call(being, x, y, z)
        being.entity:SetVisible(FALLEN, health > 0)
        being.entity:SetVisible(GMEntity.EntityVisibleTag.Other, not isHidden)
    end
    return being
end

--- A circle lies at the feet of the chosen one, if there is any.
local function choose(being)
    chosen = being
    circle:SetActive(being ~= nil)
    circle.transform:SetParent(being and being.entity.transform or nil, false)
    circle.transform.localPosition = native.Vector3(0, 0.2, 0)
end

function world.chosen()
    return chosen
end

local function mayChoose(being)
    return being and being.entity and being.number ~= own and being.health > 0 and not isHidden
end

--- Who stands at that point of the screen, or next to it: a thumb is wider than whoever is far away or runs.
local function find(point)
    Utility.GetClickEntityIds(point.x, point.y, 0)
    for _, id in pairs(Utility.clickEntityIds) do
        if mayChoose(byEntity[id]) then
            return byEntity[id]
        end
    end
    local nearest, distance = nil, THUMB * native.Screen.height / 720
    for _, being in pairs(beings) do
        if mayChoose(being) then
            local middle = being.entity.transform.position + native.Vector3(0, 1, 0)
            local seen = native.XCamera.mainCamera:WorldToScreenPoint(middle)
            local away = (native.Vector2(seen.x, seen.y) - point).magnitude
            if seen.z > 0 and away < distance then
                nearest, distance = being, away
            end
        end
    end
    return nearest
end

--- Whoever is touched there is the one to strike at from now on.
function world.touch(point)
    local being = find(point)
    if being then
        choose(being)
        print_info("Chosen: " .. being.name)
    end
end

local function remove(being)
    if being == chosen then
        choose(nil)
    end
    beings[being.number] = nil
    if being.thing then
        AssetUtility.DestroyAsset(being.thing)
    elseif being.entity then
        plates.remove(being) -- it would hang there for ever
        byEntity[being.entity.entityId] = nil
        M.DeleteEntity(being.entity.entityId)
    end
end

--- Falls where it stands, lies there for a while, and fades away.
local function fall(being)
    local entity = being.entity
    entity:Move_Stop()
    entity:Anim_PlayAnim("dead", BODY_TAG)
    if not isHidden and M.localEntity:Utility_Distance(entity.entityId) < SIGHT then
        sound.near("fight_land.wav")
    end
    plates.fade(being, false, 0.6)
    session.run(function()
        routines.wait(1.6)
        if being.health == 0 then
            entity:Skin_SetFade(0, 1.2, 0.8, BODY, false, false)
        end
    end)
end

--- Is there again, where the server has it.
local function rise(being)
    local entity = being.entity
    entity:SetVisible(FALLEN, true)
    entity:Anim_PlayAnim("base_stand", BODY_TAG)
    entity:Skin_SetFade(1, 0.8, 0, BODY, false, false)
    plates.fade(being, true, 0.8)
end

--- Health that has changed floats off as a number and shows on the bar.
local function hurt(being, health)
    if health == being.health then
        return
    end
    local change = health - being.health
    local hasRisen = being.health == 0
    being.health = health
    if being.thing then
        being.thing:SetActive(health > 0)
    elseif being.entity then
        if hasRisen then
            rise(being)
        else
            M.HUDFloat_Create(change < 0 and HURT or HEALED, ("%+d"):format(change), being.entity.entityId, 1, 0, 0)
        end
        plates.health(being)
        if change < 0 and health > 0 and not being.entity.moveing then
            travel.play(being.entity, "hit", BODY_TAG)
        end
        if health == 0 then
            fall(being)
            if being == chosen then
                choose(nil)
            end
        end
    end
end

--- Others walk to where the server has them, unless they are there `atOnce`.
local function move(being, state, x, y, z, atOnce)
    local entity = being.entity
    if state ~= being.state then
        being.state = state
        travel.show(entity, state)
        print_info(("%s goes on by: %s"):format(being.name, state))
    end
    local px, py, pz = entity:GetPosition()
    if being.kind == "beast" or y <= 0 then
        y = py -- the server knows no ground, nor the height of a player who has told nothing yet
    end
    local way = math.sqrt((x - px) ^ 2 + (y - py) ^ 2 + (z - pz) ^ 2)
    if way > 20 or atOnce then
        entity:Move_Stop()
        entity:SetPosition(x, being.kind == "beast" and world.ground(x, z).y or y, z)
    elseif way > 0.2 then
        entity.moveSpeed = way / 0.3 -- the next place is known before this one is reached, also when it comes late
        travel.goAhead(entity, math.abs(x - px) + math.abs(z - pz) > 0.1)
        entity:Move_PathPoint(x, y, z, false)
    end
end

--- The latest from the server: number, kind, looks, state, place, health and name of everybody.
local function update(text)
    local seen, now = {}, native.Clock.time
    for number, kind, look, state, x, y, z, health, title in
        text:gmatch("(%d+) (%S+) (%S+) (%S+) (%S+) (%S+) (%S+) (%d+) ([^;]*)") do
        number, x, y, z = tonumber(number), tonumber(x), tonumber(y), tonumber(z)
        seen[number] = true
        local being = beings[number] or add(number, kind, look, x, y, z, tonumber(health), title)
        local hasFallen = being.health == 0
        if now >= being.hit then -- the player's blow shows when it meets
            hurt(being, tonumber(health))
        end
        if number ~= own and being.entity and being.health > 0 then
            move(being, state, x, y, z, hasFallen)
        end
    end
    for number, being in pairs(beings) do
        if not seen[number] and number ~= own then
            remove(being)
        end
    end
end

--- Hears of each thing that the player finds, and of how many when they are several.
function world.onGather() end

local function found(thing)
    print_info("Found: " .. thing)
    world.onGather(thing)
end

--- Tells the server where the player is.
local function report()
    connection.call("IValley", "move", ("%s %.2f %.2f %.2f"):format(travel.place()), function(things)
        for thing in things:gmatch("[^;]+") do
            found(thing)
        end
    end)
end

--- Enters with those looks under that name. `world.onPlayer` gets the player's entity.
function world.enter(look, title)
    M.Initialize()
    M.entityCullingGroup.targetCamera = native.XCamera.mainCamera -- a player who comes back has another
    plates.start()
    world.load("chosen", function(object)
        circle = object
        choose(nil)
    end)
    connection.call("IValley", "enter", look .. " " .. title, function(answer)
        local number, x, z, name = answer:match("(%S+) (%S+) (%S+) (.*)")
        own = tonumber(number)
        add(own, "player", look, tonumber(x), 0, tonumber(z), 100, name)
        local told = 0 -- when the last report went
        local function tell(pause)
            if native.Clock.time > told + pause then
                told = native.Clock.time
                report()
            end
        end
        connection.on("valley", function(text)
            update(text)
            tell(0) -- once for each push, so that others see the player go on evenly
        end)
        session.each(function()
            tell(0.3) -- also when the server is slow
        end)
    end)
end

function world.leave()
    for _, being in pairs(beings) do
        remove(being)
    end
    own, chased, isHidden = nil, nil, false
    plates.stop()
    if circle then -- it has left the scene with those who were chosen
        AssetUtility.DestroyAsset(circle)
        circle = nil
    end
end

--- Takes everybody away while something else plays there, and brings them back.
function world.show(isShown)
    isHidden = not isShown
    for _, being in pairs(beings) do
        if being.entity then
            being.entity:SetVisible(GMEntity.EntityVisibleTag.Other, isShown)
        end
    end
end

--- The player's own number, by which the server names who says or does something.
function world.number()
    return own
end

--- The player's own name, as others see it.
function world.name()
    return beings[own] and beings[own].name
end

--- Whether the player stands there, body and all.
function world.isThere()
    return beings[own] and beings[own].isDressed
end

--- How that player looks, as long as they are here.
function world.looks(number)
    return beings[number] and beings[number].looks or ""
end

--- The beast nearest to the player within so many units.
function world.nearest(distance)
    local found
    for _, being in pairs(beings) do
        if being.kind == "beast" and being.health > 0 then
            local away = M.localEntity:Utility_Distance(being.entity.entityId)
            if away < distance then
                found, distance = being, away
            end
        end
    end
    return found
end

--- Runs up to a beast. Gives whether the player is there, and did not turn away meanwhile or towards another one.
local function approach(being)
    local player = M.localEntity
    while being == chased and being.health > 0 and beings[being.number] do
        if player:Utility_Distance(being.entity.entityId) <= REACH then
            player:Move_Stop()
            return true
        end
        local way = travel.place()
        if way == "fly" or way == "dive" then -- no way to a beast
            player:Move_Stop()
            return false
        end
        player:Move_NavMeshFind(being.entity:GetPosition())
        if player.moveMode ~= MoveMode.PATH then
            notices.show(get_lan(40))
            return false
        end
        routines.wait(0.15)
        if player.moveMode ~= MoveMode.PATH and player.moveMode ~= MoveMode.NONE then
            return false
        end
    end
end

--- Whoever strikes stands, whatever the stick says.
function world.isStriking()
    return native.Clock.time < rested
end

local function swing()
    rested = native.Clock.time + SWING
    travel.strike()
    sound.near("fight_swing.wav")
end

--- Hears whom a blow of the player's has met, and of the damage. One that fell has the health 0.
function world.onStrike() end

--- Follows no beast any more, because something else plays.
function world.halt()
    if chased then
        chased = nil
        M.localEntity:Move_Stop()
    end
end

--- Strikes at the chosen beast, or else at the nearest one, and runs up to it first, unless the stick leads elsewhere.
function world.strike()
    if not travel.stand() then
        return notices.show(get_lan(39))
    end
    local player, being = M.localEntity, chosen and chosen.kind == "beast" and chosen or world.nearest(SIGHT)
    if world.isStriking() or being and being == chased then
        return -- at it, or on the way
    end
    if not being then
        swing()
        return notices.show(get_lan(38))
    elseif travel.isSteered() and player:Utility_Distance(being.entity.entityId) > REACH then
        return swing()
    end
    chased = being
    session.run(function()
        local isThere = approach(being)
        if chased == being then
            chased = nil
        end
        if isThere and not world.isStriking() and travel.stand() then -- it may have mounted or jumped on the way
            swing()
            being.hit = native.Clock.time + HIT
            player:Tween_FaceToEntity(being.entity.entityId, TURN, true)
            report() -- so that the server has the player where the blow falls
            connection.call("IValley", "strike", tostring(being.number), function(answer)
                local damage, left, spoils = answer:match("(%d+) (%d+) ?(%S*)")
                session.run(function()
                    routines.wait(being.hit - native.Clock.time)
                    hurt(being, math.min(tonumber(left), being.health)) -- others may have struck since
                    world.onStrike(being, tonumber(damage))
                    if spoils ~= "" then
                        routines.wait(0.9) -- until it lies
                        found(spoils)
                    end
                end)
            end)
        end
    end)
end

return world

-- Everybody in the valley: the player, other players and beasts. The game server says who is there, and where.
local M, GMEntity = native.RirUdero.GMEntityManager, native.RirUdero.GMEntity
local connection = require("game.connection")

local world = {}
local beings, byEntity, byPlate = {}, {}, {} -- by the server's number, and by those of the entity and its name plate
local own, plates

--- The player has found a thing. Others may do more with it.
function world.onGather(name)
    print_info("Found: " .. name)
end

local BODY, MOUNT = 0, 3
local HURT, HEALED = 0, 1 -- the styles in GUI_Float_Texts, in their order
local FIGURES = { player = "z_zs" } -- what others wear who do not say it

--- Skeleton, skins and motions of one figure. Beasts have their skins on.
local function dress(being)
    local figure, entity = FIGURES[being.kind], being.entity
    if figure then
        entity:Skin_SetAvatarPart(BODY, figure .. "_skl.prefab", figure .. "_skin.prefab", figure .. "_lian_skin.prefab",
            figure .. "_tou_skin.prefab", nil, nil, nil, MOUNT, nil, true)
    else
        entity:Skin_SetAvatarPart(BODY, being.kind .. "_tpose.prefab", nil, nil, nil, nil, nil, nil, MOUNT, nil, true)
    end
    entity:Anim_SetAnimationController((figure or being.kind) .. "_oc.overrideController", BODY)
end

--- A name over the head, and a bar below it for those who can be struck.
local function name(being)
    local plate = M.HUD_CreateHeadHUDObject(0, being.entity.entityId, "GUI_Name_Plate.prefab", 0, 0, true)
    plate.UICamera = native.XCamera.guiCamera
    being.plate, byPlate[plate.guid] = plate, being
end

function GMEntity.onCreateEvent(id)
    local being = byEntity[id]
    if being then
        dress(being)
        name(being)
    end
end

--- The plate hangs over the head as soon as there is one.
function GMEntity.onPartChangeEvent(id, part, isThere)
    local being = byEntity[id]
    if being and being.plate and part == BODY and isThere then
        being.plate:SetTargetBoneName("xinxidian", BODY)
    end
end

function M.onHUDCompleteEvent(guid)
    local being = byPlate[guid]
    if being then
        local view = being.plate.viewTransform
        view:Find("name"):GetComponent("XGUI::XTextMesh").text = being.name
        view:Find("bar").sceneObject:SetActive(being.kind ~= "player")
    end
end

local function add(number, kind, x, z, title)
    local entity = M.CreateEntity(number == own and 1 or 2)
    local being = { number = number, kind = kind, name = title, entity = entity, health = 100 }
    beings[number], byEntity[entity.entityId] = being, being
    local _, height = native.RirUdero.RirUderoUtility.GetFloorHeight(x, 50, z)
    entity:SetPosition(x, height, z)
    entity.moveSpeed = kind == "player" and 5 or 1.6
    entity.nativeCtrlAnim = true
    entity.avatarShadowQualityIndex, entity.shadowCullingDistance = 2, 5 -- its own shape, also far away
    if number == own then
        M.localEntity = entity
        entity.joystickEnabled = true
        world.onPlayer(entity)
    end
    return being
end

--- Something that lies on the ground, for whoever comes first.
local function lay(number, kind, x, z, title)
    local being = { number = number, kind = kind, name = title, health = 100 }
    beings[number] = being
    local loader = native.AssetManagement.AssetUtility.LoadAsset(title .. ".prefab", native.SceneObject)
    loader.onComplete = function()
        local _, height = native.RirUdero.RirUderoUtility.GetFloorHeight(x, 50, z)
        being.thing = loader:Instantiate(native.SceneObject.Find("XScene").transform)
        being.thing.transform.position = native.Vector3(x, height, z)
        being.thing:SetActive(being.health > 0)
    end
    return being
end

local function remove(being)
    byEntity[being.entity.entityId], beings[being.number] = nil, nil
    M.DeleteEntity(being.entity.entityId)
end

--- Health that has changed floats off as a number and shows on the bar. One without any is gone until it has some
--- again.
local function hurt(being, health)
    if health == being.health then
        return
    end
    local change = health - being.health
    being.health = health
    if being.kind == "thing" then
        return being.thing and being.thing:SetActive(health > 0)
    end
    M.HUDFloat_Create(change < 0 and HURT or HEALED, ("%+d"):format(change), being.entity.entityId, 1, 0, 0)
    if being.plate then
        being.plate:SethpBarValue(health / 100, true)
    end
    being.entity:SetVisible(GMEntity.EntityVisibleTag.DeathCulling, health > 0)
end

--- The latest from the server: number, kind, state, place, health and name of everybody.
local function update(text)
    local seen = {}
    for number, kind, _, x, _, z, health, title in
        text:gmatch("(%d+) (%S+) (%S+) (%S+) (%S+) (%S+) (%d+) ([^;]*)") do
        number, x, z = tonumber(number), tonumber(x), tonumber(z)
        seen[number] = true
        local being = beings[number] or (kind == "thing" and lay or add)(number, kind, x, z, title)
        hurt(being, tonumber(health))
        if number ~= own and being.entity then
            local px, _, pz = being.entity:GetPosition()
            if (x - px) ^ 2 + (z - pz) ^ 2 > 0.04 then
                being.entity:Move_PathPoint(x, 0, z, false)
            end
        end
    end
    for number, being in pairs(beings) do
        if not seen[number] and number ~= own then
            remove(being)
        end
    end
end

--- Tells the server where the player is, a few times a second.
local function report()
    while true do
        local x, y, z = M.localEntity:GetPosition()
        connection.call("IValley", "move", ("walk %.2f %.2f %.2f"):format(x, y, z), function(found)
            for name in found:gmatch("[^;]+") do
                world.onGather(name)
            end
        end)
        local stop = native.Clock.time + 0.2
        repeat
            coroutine.yield()
        until native.Clock.time > stop
    end
end

--- Enters under that name, at x and z. `world.onPlayer` gets the player's entity.
function world.enter(title, x, z)
    M.Initialize()
    plates = native.XGUIManager.Instance:LuaInitLayer(1, "Plates", -1, 1)
    M.headHudContainer_2D = plates.transform
    M.HUD_SetCamera(native.XCamera.mainCamera, 0)
    M.HUDFloat_Initialize(plates.transform, "GUI_Float_Texts.prefab")
    connection.call("IValley", "enter", title, function(number)
        own = tonumber(number)
        add(own, "player", x, z, title)
        connection.on("valley", update)
        native.TimerManager.AddCoroutine(native.util.routine(report))
    end)
end

function world.showPlates(isShown)
    plates.sceneObject:SetActive(isShown)
end

--- The being nearest to the player within so many units, but for players.
function world.nearest(distance)
    local found
    for _, being in pairs(beings) do
        if being.entity and being.kind ~= "player" and being.health > 0 then
            local away = M.localEntity:Utility_Distance(being.entity.entityId)
            if away < distance then
                found, distance = being, away
            end
        end
    end
    return found
end

--- Jumps the way that the player looks.
function world.jump()
    local player, jump = M.localEntity, native.RirUdero.JumpVo()
    jump.dir = player.transform.forward
    jump.speedH, jump.speedV = 4, 7 -- ahead and up, in units a second
    jump.upAcceleraV, jump.dropAcceleraV = -14, -18
    jump.startTime, jump.shiftGlideTime, jump.dropTime, jump.attachTime = 0.2, 0.3, 0.1, 0.1
    player:Move_Jump(jump, true)
    player:Anim_PlayAnim("base_jump", BODY)
end

--- Strikes at who is nearest. `done` gets the damage.
function world.strike(done)
    local player, being = M.localEntity, world.nearest(5)
    player:Anim_PlayAnim("attack_1", BODY)
    if being then
        player:Tween_FaceToEntity(being.entity.entityId, 0.1, true)
        connection.call("IValley", "strike", tostring(being.number), function(damage)
            done(being, tonumber(damage))
        end)
    end
end

return world

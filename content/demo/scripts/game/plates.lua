-- The names over people's heads, with a bar below for beasts. Where they would cover each other, they move up. Over those
-- whom something hides they fade away.
local M, Vector3 = native.RirUdero.GMEntityManager, native.Vector3
local routines = require("game.routines")
local session = require("game.session")
local sight = require("game.sight")
local sky = require("game.sky")
local travel = require("game.travel")

local plates = {}

local BODY = 0 -- a part
local WIDTH, HEIGHT = 96, 34 -- of a plate at its full size, in units of the screen
local MOST = 12 -- plates that make way for each other; in a crowd the others stay where they are
local ASKED, OFTEN = 8, 0.3 -- of how many it is found out in a frame whether they are seen, and how often of each at most

local layer
local covers = {} -- rectangles of the layer that lie below widgets; no plate shows there
local beings = {} -- by the number of the plate

--- `being` has a name, a kind and an entity.
function plates.add(being)
    local plate = M.HUD_CreateHeadHUDObject(0, being.entity.entityId, "GUI_Name_Plate.prefab", 0, 0, true)
    plate.UICamera = native.XCamera.guiCamera
    plate:SetVisible(false) -- until there is a head to hang over
    being.plate, being.size, beings[plate.guid] = plate, 0, being
end

function plates.remove(being)
    if being.plate then
        beings[being.plate.guid] = nil
        M.HUD_RemoveHeadHUDObject(0, being.entity.entityId)
        being.plate, being.label, being.lift = nil, nil, nil
    end
end

function plates.hang(being)
    being.plate:SetVisible(true)
    being.plate:SetTargetBoneName("xinxidian", BODY)
end

--- How large its plate is on the screen; 0 when it is not there.
local function sizeOf(being)
    return being.label and being.health > 0 and being.plate:IsVisible() and being.label.localScale.x or 0
end

--- Whether the camera sees its head or its legs. The player's own plate always shows.
local function isSeen(being)
    local x, y, z = being.entity:GetPosition()
    return being.entity == M.localEntity or sight.reaches(Vector3(x, y + 1.6, z))
        or sight.reaches(Vector3(x, y + 0.6, z))
end

function M.onHUDCompleteEvent(guid)
    local being = beings[guid]
    if being then
        local view = being.plate.viewTransform
        view:Find("name"):GetComponent("XGUI::XTextMesh").text = being.name
        view:Find("bar").sceneObject:SetActive(being.kind == "beast")
        being.label = being.plate.transform
        being.plate:SethpBarValue(being.health / 100, false)
        being.size, being.isUnseen = sizeOf(being), not isSeen(being)
        plates.fade(being, being.health > 0, 0)
    end
end

--- The bar follows the being's health.
function plates.health(being)
    if being.plate then
        being.plate:SethpBarValue(being.health / 100, true)
    end
end

--- Shows a plate or takes it away, within that time.
function plates.fade(being, isShown, seconds)
    if being.plate then
        local share = isShown and not being.isCovered and not being.isUnseen and 1 or 0
        being.plate:SetNodeFade("name", share, seconds)
        if being.kind == "beast" then
            being.plate:SetNodeFade("bar", share, seconds)
        end
    end
end

--- Those of them that are on the screen, the nearest first, which are the largest.
local function seen(among)
    local found = {}
    for _, being in ipairs(among) do
        local size = sizeOf(being)
        if size > 0 then
            found[#found + 1] = { being = being, size = size }
        end
    end
    table.sort(found, function(a, b) return a.size > b.size end)
    return found
end

--- How far a plate moves up so that it covers none of those before it.
local function room(plate, others, count)
    local x, y, half = plate.x, plate.y, plate.size / 2
    local places, heights, found = {}, {}, 0 -- of those in its column, as it would have to lift for each
    for i = 1, count do
        local other = others[i]
        local size, way = half + other.size / 2, x - other.x
        local width = WIDTH * size
        if way < width and way > -width then
            found = found + 1
            places[found], heights[found] = other.y + other.lift - y, HEIGHT * size - 0.5
        end
    end
    local lift, isFree = 0, false
    while not isFree do
        isFree = true
        for i = 1, found do
            local above, height = lift - places[i], heights[i]
            if above < height and above > -height then
                lift, isFree = places[i] + height + 0.5, false
            end
        end
    end
    return lift
end

local function isCovered(x, y, size)
    for _, cover in ipairs(covers) do
        if math.abs(x - cover.x) < cover.width + WIDTH / 2 * size
            and math.abs(y - cover.y) < cover.height + HEIGHT / 2 * size then
            return true
        end
    end
    return false
end

--- The beings that make way for each other. In a crowd it would take long to sort everybody.
local function nearest()
    local near, sizes = {}, {}
    for _, being in pairs(beings) do
        if being.size > 0 then
            sizes[#sizes + 1] = being.size
        end
    end
    table.sort(sizes)
    local least = sizes[#sizes - MOST + 1] or 0
    for _, being in pairs(beings) do
        if being.size > 0 and being.size >= least and #near < MOST then
            near[#near + 1] = being
        end
    end
    return near
end

--- Whoever lies in the water has the point above the head before the face.
local function isAfloat(being)
    local state = being.entity == M.localEntity and travel.place() or being.state
    return state == "swim" or state == "dive"
end

--- Finds out how far each of them is to move up.
local function spread(near)
    local found = seen(near)
    for i, plate in ipairs(found) do
        local being, at = plate.being, plate.being.label.localPosition
        local least = isAfloat(being) and HEIGHT * plate.size or 0
        plate.x, plate.y = at.x, at.y - (being.lift or 0) + least
        plate.lift = room(plate, found, i - 1)
        being.room = plate.lift + least
        local covered = isCovered(at.x, at.y, plate.size)
        if covered ~= (being.isCovered or false) then
            being.isCovered = covered
            plates.fade(being, true, 0.2)
        end
    end
end

--- Moves them on their way there.
local function rise(near)
    local share = math.min(native.Clock.deltaTime * 8, 1)
    for _, being in ipairs(near) do
        local lift = being.lift or 0
        local way = (being.room or 0) - lift
        if being.plate and math.abs(way) > 0.1 then
            being.lift = lift + way * share
            being.plate:SetOffset(0, being.lift, 0)
        end
    end
end

--- Finds out whether one is seen. At the edge of a tree or behind a post that changes from step to step, so only what
--- several looks in a row tell counts.
local function look(being)
    local isUnseen = not isSeen(being)
    being.doubts = isUnseen ~= being.isUnseen and (being.doubts or 0) + 1 or 0
    if being.doubts >= (isUnseen and 3 or 2) then
        being.isUnseen, being.doubts = isUnseen, 0
        plates.fade(being, true, 0.3)
    end
end

--- Asks all of them in turn, a few in each frame. Those whose plate is not on the screen cost little.
local function watch()
    while true do
        local due, turn, asked = native.Clock.time + OFTEN, {}, 0
        for _, being in pairs(beings) do
            turn[#turn + 1] = being
        end
        for _, being in ipairs(turn) do
            being.size = sizeOf(being)
            if being.size > 0 then
                look(being)
            end
            asked = asked + (being.size > 0 and 1 or 0.2)
            if asked >= ASKED then
                asked = 0
                coroutine.yield()
            end
        end
        routines.wait(due - native.Clock.time)
    end
end

--- The camera has dipped into the lake or come out of it: that is different at once for everybody.
local function lookAgain()
    for _, being in pairs(beings) do
        if being.label then
            being.isUnseen, being.doubts = not isSeen(being), 0
            plates.fade(being, being.health > 0, 0.2)
        end
    end
end

--- From now on plates keep clear of these widgets.
function plates.avoid(widgets)
    covers = {}
    for i, rect in ipairs(widgets) do
        local corners = rect.worldCorners
        local low = layer.transform:InverseTransformPoint(corners[0])
        local high = layer.transform:InverseTransformPoint(corners[2])
        covers[i] = { x = (low.x + high.x) / 2, y = (low.y + high.y) / 2, width = (high.x - low.x) / 2,
            height = (high.y - low.y) / 2 }
    end
end

function plates.show(isShown)
    layer.sceneObject:SetActive(isShown)
end

--- Plates, and the numbers that float off, have a layer of their own. It shows with the valley.
function plates.start()
    layer = native.XGUIManager.Instance:LuaInitLayer(1, "Plates", -1, 1)
    M.headHudContainer_2D = layer.transform
    M.HUD_SetCamera(native.XCamera.mainCamera, 0)
    M.HUDFloat_Initialize(layer.transform, "GUI_Float_Texts.prefab")
    plates.show(false)
    session.run(watch)
    local near, looks, due, wasUnderWater = {}, 0, 0, false
    session.each(function()
        if (sky.surface() < math.huge) ~= wasUnderWater then
            wasUnderWater = not wasUnderWater
            lookAgain()
        end
        if native.Clock.time >= due then
            due = native.Clock.time + 0.1
            near = looks % 3 == 0 and nearest() or near
            looks = looks + 1
            spread(near)
        end
        rise(near)
    end)
end

function plates.stop()
    if layer then
        M.HUD_DelCamera(0)
        layer.sceneObject:Destroy()
        layer = nil
    end
end

return plates

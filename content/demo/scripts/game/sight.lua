-- What the camera sees. Whatever stands between it and the player, or fills much of its picture before the player, makes
-- way for their sight; and `reaches` tells whether somebody else is to be seen.
local Clock, Physics, Vector3 = native.Clock, native.Physics, native.Vector3
local M = native.RirUdero.GMEntityManager
local session = require("game.session")
local sky = require("game.sky")

local sight = {}

local TAG = "SeeThrough" -- of the colliders of all that may make way; its renderer is that of their parent
local GHOST = 0.2 -- how much of it is drawn then; nothing at all when it would lie over much of the picture
local PACE = 4 -- shares that come or go in a second
local OFTEN, PATIENCE = 0.1, 0.4 -- seconds from look to look, and how long something must be out of the way to be whole again
local HEIGHTS = { 0.4, 1.5 } -- of the player's legs and head
local COLUMNS, ROWS, FULL = 5, 4, 4 -- points of the picture, and how many of them are much of it
local DEFAULT = 1 -- the layer of most things, as a mask

local isOn = true -- else something else plays
local looksWide = false -- at the whole picture, as every second time
local inWay = {} -- when each renderer was last seen to be in the way
local filling = {} -- when each was last seen to fill much of the picture
local shares = {} -- of the renderers that are not drawn whole
local solid -- the layers of all that hides somebody, as a mask
local eye, far = Vector3(0, 0, 0), 0 -- where the camera is, and how far it sees

--- The renderer of what was hit, if it may make way.
local function rendererOf(hit)
    return hit.collider.tag == TAG and hit.transform.parent:GetComponent("MeshRenderer") or nil
end

--- Finds what is in the way now.
local function look()
    local camera, player, now = native.XCamera.mainCamera, M.localEntity, Clock.time
    if not (camera and player) then
        return
    end
    local from = camera.transform.position
    local function find(hits, when)
        for _, hit in pairs(hits) do
            local renderer = rendererOf(hit)
            if renderer then
                inWay[renderer], when[renderer] = now, now
            end
        end
    end
    local distance
    for _, height in ipairs(HEIGHTS) do
        local way = player.transform.position + Vector3(0, height, 0) - from
        distance = math.max(way.magnitude - 0.3, 0)
        find(Physics.SphereCastAll(from, 0.3, way, distance, solid), inWay)
    end
    find(Physics.SphereCastAll(from + Vector3(0, 4, 0), 0.3, Vector3(0, -4, 0), 4, solid), filling) -- hangs over the camera
    looksWide = not looksWide
    if not looksWide then
        return
    end
    local filled, low = {}, player.transform.position.y + 1 -- the player looks over what is lower
    for i = 0, COLUMNS * ROWS - 1 do
        local ray = camera:ViewportPointToRay(Vector3((i % COLUMNS + 0.5) / COLUMNS, (i // COLUMNS + 0.5) / ROWS, 0))
        for _, hit in pairs(Physics.RaycastAll(ray.origin, ray.direction, distance, solid)) do
            local renderer = rendererOf(hit)
            if renderer and hit.point.y > low then
                filled[renderer] = (filled[renderer] or 0) + 1
                if filled[renderer] == FULL then
                    inWay[renderer], filling[renderer] = now, now
                end
            end
        end
    end
end

--- Draws only that share of a renderer's pixels.
local function thin(renderer, share)
    local block, now, long = native.PropertyBlock(), Clock.realtimeSinceStartup, 1e6
    renderer:GetPropertyBlock(block)
    -- The shader lets things appear between two times. So far apart they stay as they are.
    block:SetVector("_DitherFadeAnimaParams",
        share < 1 and native.Vector4(now - share * long, now + (1 - share) * long, 1, 0) or native.Vector4(0, 0, 0, 0))
    renderer:SetPropertyBlock(block)
end

--- Moves all of them on by that share.
local function fade(step)
    for renderer, last in pairs(inWay) do
        local share = shares[renderer] or 1
        local isInWay = isOn and Clock.time - last < PATIENCE
        local goal = not isInWay and 1 or Clock.time - (filling[renderer] or -1) < PATIENCE and 0 or GHOST
        local away = goal == 0 and step * 3 or step -- nobody is to run blind
        local next = share < goal and math.min(share + step, goal) or math.max(share - away, goal)
        if native.util.isNull(renderer) then
            next = 1
        elseif next ~= share then
            thin(renderer, next)
        end
        shares[renderer] = next < 1 and next or nil
        if next == 1 and not isInWay then
            inWay[renderer], filling[renderer] = nil, nil
        end
    end
end

--- Whether the camera sees that place, past what makes way.
function sight.reaches(place)
    local way = place - eye
    local distance = way.magnitude
    if distance > far or place.y > sky.surface() then -- from below, it sees nobody on land
        return false
    end
    for _, hit in pairs(Physics.RaycastAll(eye, way, distance, solid)) do
        local renderer = rendererOf(hit)
        if not (renderer and shares[renderer]) then
            return false
        end
    end
    return true
end

--- Something else plays, before a camera of its own, and all is drawn whole at once; or the valley is back.
function sight.show(isShown)
    isOn = isShown
    if isOn then
        looksWide = false
        look()
    end
    fade(1)
end

--- Begins with the valley.
function sight.start()
    isOn, inWay, filling, shares = true, {}, {}, {}
    solid = DEFAULT | 1 << native.SceneObject.Find("XScene/Floor").layer
    local due = 0
    session.each(function()
        local camera = native.XCamera.mainCamera
        if camera then
            eye, far = camera.transform.position, native.Environment.current.fogEnd * 0.9
        end
        if isOn and Clock.time >= due then
            due = Clock.time + OFTEN
            look()
        end
        fade(Clock.deltaTime * PACE)
    end)
end

return sight

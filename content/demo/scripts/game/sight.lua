-- What the camera sees. Whatever stands between it and the player, or fills much of its picture before the player, makes
-- way for their sight; and `reaches` tells whether somebody else is to be seen.
local Clock, Physics, Vector3 = native.Clock, native.Physics, native.Vector3
local M = native.RirUdero.GMEntityManager
local session = require("game.session")

local sight = {}

local TAG = "SeeThrough" -- of the colliders of all that may make way; its renderer is that of their parent
local GHOST = 0.2 -- how much of it is drawn then
local PACE = 4 -- shares that come or go in a second
local OFTEN, PATIENCE = 0.1, 0.4 -- seconds from look to look, and how long something must be out of the way to be whole again
local HEIGHTS = { 0.4, 1.5 } -- of the player's legs and head
local COLUMNS, ROWS, FULL = 5, 4, 4 -- points of the picture, and how many of them are much of it
local DEFAULT = 1 -- the layer of most things, as a mask

local isOn = true -- else something else plays
local looksWide = false -- at the whole picture, as every second time
local inWay = {} -- when each renderer was last seen to be in the way
local shares = {} -- of the renderers that are not drawn whole
local solid, surface -- the layers of all that hides somebody, and of the lake's surface, as masks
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
    local function find(hits)
        for _, hit in pairs(hits) do
            local renderer = rendererOf(hit)
            if renderer then
                inWay[renderer] = now
            end
        end
    end
    local before
    for _, height in ipairs(HEIGHTS) do
        local way = player.transform.position + Vector3(0, height, 0) - from
        before = math.max(way.magnitude - 0.3, 0)
        find(Physics.SphereCastAll(from, 0.3, way, before, solid))
    end
    find(Physics.SphereCastAll(from + Vector3(0, 4, 0), 0.3, Vector3(0, -4, 0), 4, solid)) -- hangs over the camera
    looksWide = not looksWide
    if not looksWide then
        return
    end
    local filled, low = {}, player.transform.position.y + 1 -- the player looks over what is lower
    for i = 0, COLUMNS * ROWS - 1 do
        local ray = camera:ViewportPointToRay(Vector3((i % COLUMNS + 0.5) / COLUMNS, (i // COLUMNS + 0.5) / ROWS, 0))
        for _, hit in pairs(Physics.RaycastAll(ray.origin, ray.direction, before, solid)) do
            local renderer = rendererOf(hit)
            if renderer and hit.point.y > low then
                filled[renderer] = (filled[renderer] or 0) + 1
                if filled[renderer] == FULL then
                    inWay[renderer] = now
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
        local next = isInWay and math.max(share - step, GHOST) or math.min(share + step, 1)
        if native.util.isNull(renderer) then
            next = 1
        elseif next ~= share then
            thin(renderer, next)
        end
        shares[renderer] = next < 1 and next or nil
        if next == 1 and not isInWay then
            inWay[renderer] = nil
        end
    end
end

--- Whether the camera sees that place, past what makes way. From below the lake's surface, it sees nobody on land.
--- `from` is where the camera will be, if it moves there at once.
function sight.reaches(place, from)
    local high, low = from or eye, place
    local distance = (high - low).magnitude
    if distance > far then
        return false
    end
    if high.y < low.y then
        high, low = low, high -- ground and water are hit from above alone
    end
    for _, hit in pairs(Physics.RaycastAll(high, low - high, distance, solid | surface)) do
        local renderer = rendererOf(hit)
        local isWater = 1 << hit.transform.sceneObject.layer == surface
        if isWater and place.y - hit.point.y > 0.7 or not isWater and not (renderer and shares[renderer]) then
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
    isOn, inWay, shares = true, {}, {}
    solid = DEFAULT | 1 << native.SceneObject.Find("XScene/Floor").layer
    surface = 1 << native.SceneObject.Find("XScene/Surface").layer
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

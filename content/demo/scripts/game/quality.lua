-- The picture is as good as the device draws it quickly.
local Clock = native.Clock

local quality = {}

local LEVELS = { { 4, 4 }, { 0, 3 }, { 0, 2 } } -- samples a pixel for smooth edges; the level for water and figures
local SLOW, PATIENCE = 1 / 18, 5 -- seconds that a frame may take, and how long they may take longer

local function isSlow()
    local start, frames = Clock.realtimeSinceStartup, 0
    while Clock.realtimeSinceStartup - start < PATIENCE do
        coroutine.yield()
        frames = frames + 1
    end
    return (Clock.realtimeSinceStartup - start) / frames > SLOW
end

--- Begins with the best, and takes the next as soon as frames come too slowly.
function quality.start()
    native.TimerManager.AddCoroutine(native.util.routine(function()
        for _, level in ipairs(LEVELS) do
            native.RenderQuality.antiAliasing = level[1]
            native.QualityManager.SetQuality(level[2], true, false)
            while not isSlow() do
                -- all is well
            end
        end
    end))
end

return quality

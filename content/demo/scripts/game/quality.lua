-- The picture is as good as the device draws it quickly, until the player chooses.
local Clock, Manager, Cache = native.Clock, native.QualityManager, native.LocalCacheUtility
local session = require("game.session")

local quality = {}

local LEVELS = { { 4, 4 }, { 0, 3 }, { 0, 2 } } -- samples a pixel for smooth edges; the level for water and figures
local SLOW, PATIENCE = 1 / 18, 5 -- seconds that a frame may take, and how long they may take longer
local KEPT = 7 -- days until a device that was slow begins with the best again

local reached = 1 -- of the levels: whoever comes back goes on with the one that the device can draw
local isChosen = false

local function isSlow()
    local passed, frames = 0, 0
    while passed < PATIENCE do
        coroutine.yield()
        passed, frames = passed + math.min(Clock.unscaledDeltaTime, 0.25), frames + 1 -- the app may have rested
    end
    return passed / frames > SLOW
end

local function samplesOf(level)
    return level >= 4 and 4 or 0
end

local function keyOf(number)
    return "picture." .. number
end

--- Called once, when the game starts. What is loaded from now on is made ready for being drawn like that.
function quality.prepare()
    for number = 2, #LEVELS do
        if Cache.GetDay(keyOf(number)) then
            reached = number
        end
    end
    local isKept = Cache.HasKey(Manager.CACHEKEY)
    native.RenderQuality.antiAliasing = isKept and samplesOf(Manager.currentLevelInt) or LEVELS[reached][1]
end

--- A level that the player wants, from 1 to 5. It is there again at the next start.
function quality.choose(level)
    isChosen = true
    native.RenderQuality.antiAliasing = samplesOf(level)
    Manager.SetQuality(level, true, true)
end

--- Begins with the best, and takes the next as soon as frames come too slowly, once `isShown` holds.
function quality.start(isShown)
    if Cache.HasKey(Manager.CACHEKEY) then
        return quality.choose(Manager.currentLevelInt)
    end
    session.run(function()
        while not isChosen do
            native.RenderQuality.antiAliasing = LEVELS[reached][1]
            Manager.SetQuality(LEVELS[reached][2], true, false)
            while not isShown() do
                coroutine.yield()
            end
            repeat until isSlow() and reached < #LEVELS
            reached = reached + 1
            Cache.SaveDay(keyOf(reached), KEPT)
        end
    end)
end

return quality

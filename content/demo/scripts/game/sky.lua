-- Weather and the time of day over the valley. The scene holds the look of each, and the client blends them.
local Setting, Weather = native.XEnvironmentSetting, native.WeatherManager.Weather
local Utility = native.RirUdero.RirUderoUtility
local Time, Falling = Setting.DayandNightType, Setting.WeatherType
local connection = require("game.connection")
local session = require("game.session")
local sound = require("game.sound")

local sky = {}

-- What the sky button goes through: time of day, what falls, and the same to the client's weather.
local MOODS = {
    { Time.Day, Falling.NONE, Weather.Default }, { Time.Day, Falling.WATER, Weather.Wetness },
    { Time.Day, Falling.SNOW, Weather.Snow }, { Time.Night, Falling.NONE, Weather.Default },
}
local UNDER_WATER = { Time.Water, Falling.NONE, Weather.Default } -- there it neither rains nor snows

local mood, isUnderWater, isEvening = 1, false, false
local level = 0 -- of the lake, from the moment when the camera went below it
local isAway = false -- where the sky is always clear
local pace -- at which the scene blends its look
local asked = 0 -- changes that the server has not heard of yet
local fallen = Weather.Default -- what the client's weather was told last

local NEAR = 1.5 -- units between the camera and the lake's surface

local function look()
    return table.unpack(isAway and MOODS[1] or isUnderWater and UNDER_WATER or MOODS[mood])
end

--- What lies on the ground comes and goes by and by, unless it is to be there at once.
local function fall(isAtOnce)
    local _, _, weather = look()
    local manager = native.WeatherManager.Instance
    if weather ~= fallen then
        fallen = weather
        manager:SetWeather(isAtOnce and weather or weather.value)
    end
    if not isAway then -- it goes on falling before the valley's camera
        manager:ChangeCameraEffect()
    end
end

--- Clouds take the shadows away, and rain is heard.
local function accompany()
    local _, falling = look()
    native.XProjShadow.scene:SetStrength(falling == Falling.NONE and 0.5 or 0.25)
    sound.weather(falling == Falling.WATER and "rain.wav" or nil)
end

--- What falls in the valley. The scene keeps it while the camera is below the lake, where nothing is seen of it.
local function kind()
    return isAway and Falling.NONE or MOODS[mood][2]
end

local function light()
    local setting = Setting.current
    setting.dayandNightType, setting.weatherType = isEvening and Time.Nightfall or look(), kind()
end

local function show()
    light()
    accompany()
    fall()
end

--- Shows all of it at once, in the next frame, and nothing before. For routines.
local function cut()
    local setting, _, falling = Setting.current, look()
    if falling ~= Falling.NONE and kind() ~= setting.weatherType then -- from a clear sky: it is taken up dry
        setting.weatherType, setting.weatherFadeSpeed, setting.weatherFadeValue = kind(), 0, 0
        coroutine.yield()
    end
    light()
    setting.weatherFadeSpeed, setting.weatherFadeValue = 1e6, falling == Falling.NONE and 0 or 1
    coroutine.yield()
    setting.weatherFadeSpeed = pace
    accompany()
    fall(true)
end

--- For a change of scene: `done` is called in the frame that sees the new sky.
local function change(done)
    session.run(function()
        coroutine.yield() -- the scene blends its look before the routines of a frame have their turn
        cut()
        done()
    end)
end

local function set(number, isAtOnce)
    if MOODS[number] and number ~= mood then
        mood = number
        if isAtOnce then
            session.run(cut)
        else
            show()
        end
    end
end

--- For everybody in the valley.
function sky.next()
    set(mood % #MOODS + 1)
    asked = asked + 1
    connection.call("IValley", "sky", tostring(mood), function()
        asked = asked - 1
    end)
end

--- All is blue as long as the camera is below the lake's surface.
local function dip()
    local water = native.SceneObject.Find("Water").transform -- which rises and falls
    local height = 0 -- of the camera in the last frame
    while true do
        coroutine.yield(native.Wait.EndOfFrame()) -- it has moved, and the scene blends its look before it does so again
        local eye = native.XCamera.mainCamera
        if eye and not isAway and not isEvening then
            local at = eye.transform.position
            local isOverWater, surface = Utility.GetWaterSurfaceHeight(at.x, at.y, at.z)
            -- Where it will be in the next frame, unless it swoops down and stays above.
            local ahead = math.max(math.min(at.y - height, 0.5), -0.5)
            local isBelow = isOverWater and at.y + ahead < water.position.y
            height = at.y
            -- Just above the surface, the camera would else see the bottom between itself and its near plane.
            eye.nearPlane = isOverWater and math.abs(at.y - surface) < NEAR and 0.03 or 0.3
            if isBelow ~= isUnderWater then
                isUnderWater, level = isBelow, surface
                cut()
            end
        end
    end
end

--- The height of the lake's surface; endless while the camera is not below it.
function sky.surface()
    return isUnderWater and level or math.huge
end

--- The player is somewhere else for a while, or back. `done` is called in the frame that sees the sky there.
function sky.leave(isGone, done)
    if isGone == isAway then
        return done()
    end
    isAway = isGone
    change(done)
end

--- The sun sets, or it is as it was before. `done` is called in the frame that sees all of it.
function sky.evening(isOn, done)
    isEvening = isOn
    change(done)
end

--- All players see the same weather and time of day: the game server says which.
function sky.start()
    mood, asked, isUnderWater, isEvening, isAway = 1, 0, false, false, false
    pace = Setting.current.weatherFadeSpeed
    show()
    -- People's shadows fall the way that those of the trees do, which are baked.
    native.XProjShadow.scene:SetDiraction(native.SceneObject.Find("XScene/Sun").transform)
    local function hear(number, isAtOnce)
        if asked == 0 then
            set(tonumber(number), isAtOnce)
        end
    end
    session.run(dip)
    connection.on("sky", hear)
    connection.call("IValley", "sky", "", function(number) hear(number, true) end) -- nobody sees the valley yet
end

--- No snow lies where the player goes next.
function sky.stop()
    mood, isUnderWater, isAway = 1, false, false
    fall()
end

return sky

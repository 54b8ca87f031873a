-- Weather and the time of day over the valley. The scene holds the look of each, and the client blends them.
local Setting, Weather = native.XEnvironmentSetting, native.WeatherManager.Weather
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
local isAway = false -- where nothing falls, so that no rain is heard
local pace -- at which the scene blends its look
local asked = 0 -- changes that the server has not heard of yet
local fallen = Weather.Default -- what the client's weather was told last

local function fall(weather)
    if weather ~= fallen then -- each call changes the sky for a while
        fallen = weather
        native.WeatherManager.Instance:SetWeather(weather.value)
        native.WeatherManager.Instance:ChangeCameraEffect()
    end
end

local function show()
    local time, falling, weather = table.unpack(isUnderWater and UNDER_WATER or MOODS[mood])
    time = isEvening and Time.Nightfall or time
    local setting = Setting.current
    setting.dayandNightType, setting.weatherType = time, falling
    fall(weather)
    native.XProjShadow.scene:SetStrength(falling == Falling.NONE and 0.5 or 0.25) -- clouds take the shadows away
    sound.weather(falling == Falling.WATER and not isAway and "rain.wav" or nil)
end

local function set(number)
    if MOODS[number] and number ~= mood then
        mood = number
        show()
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

--- All is blue below the lake's surface.
function sky.dive(isBelow)
    if isBelow ~= isUnderWater then
        isUnderWater = isBelow
        show()
    end
end

--- The player is somewhere else for a while, or back.
function sky.leave(isGone)
    if isGone ~= isAway then
        isAway = isGone
        show()
    end
end

--- The sun sets, or it is as it was before. `done` is called in the frame that sees all of it, for a change of scene.
function sky.evening(isOn, done)
    session.run(function()
        coroutine.yield() -- the scene blends its look before the routines of a frame have their turn
        isEvening = isOn
        show()
        local setting = Setting.current
        setting.weatherFadeSpeed = 1e6
        coroutine.yield()
        setting.weatherFadeSpeed = pace
        done()
    end)
end

--- All players see the same weather and time of day: the game server says which.
function sky.start()
    mood, asked, isUnderWater, isEvening, isAway = 1, 0, false, false, false
    pace = Setting.current.weatherFadeSpeed
    show()
    -- People's shadows fall the way that those of the trees do, which are baked.
    native.XProjShadow.scene:SetDiraction(native.SceneObject.Find("XScene/Sun").transform)
    local function hear(number)
        if asked == 0 then
            set(tonumber(number))
        end
    end
    connection.on("sky", hear)
    connection.call("IValley", "sky", "", hear)
end

--- No snow lies where the player goes next.
function sky.stop()
    fall(Weather.Default)
end

return sky

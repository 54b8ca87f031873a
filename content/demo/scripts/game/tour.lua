-- Plays the player when nobody is there: for ./run without a display, and for tests. It goes through all that there is
-- to see, and says where it is, so that pictures can be taken.
local Input, Vector2, Key = native.Input, native.Vector2, native.Key
local M = native.RirUdero.GMEntityManager

local tour = {}

local function wait(seconds)
    local stop = native.Clock.time + seconds
    while native.Clock.time < stop do
        coroutine.yield()
    end
end

local function press(rect)
    local point = native.XCamera.guiCamera:WorldToScreenPoint(rect.position)
    Input.PostMousePosition(Vector2(point.x, point.y))
    wait(0.1)
    Input.PostMouseButton(0, true)
    wait(0.1)
    Input.PostMouseButton(0, false)
end

--- Moves a finger across the screen and tells by how many degrees the camera has turned.
local function swipe()
    local camera, Phase = native.XCamera.mainCamera.transform, native.TouchPhase
    local before = camera.eulerAngles.y
    Input.PostTouch(0, Phase.Began, Vector2(700, 400))
    for x = 695, 600, -5 do
        coroutine.yield()
        Input.PostTouch(0, Phase.Moved, Vector2(x, 400))
    end
    Input.PostTouch(0, Phase.Ended, Vector2(600, 400))
    wait(0.5)
    return (camera.eulerAngles.y - before + 180) % 360 - 180
end

--- Holds the keys that lead to that place, as the camera sees it.
local function walk(x, z)
    local held = {}
    local function hold(key, isDown)
        if isDown ~= (held[key] or false) then
            Input.PostKey(key, isDown)
            held[key] = isDown
        end
    end
    local stop = native.Clock.time + 20
    repeat
        local px, _, pz = M.localEntity:GetPosition()
        local way = native.XCamera.mainCamera.transform:InverseTransformDirection(native.Vector3(x - px, 0, z - pz))
        hold(Key.W, way.z > 0.3)
        hold(Key.S, way.z < -0.3)
        hold(Key.D, way.x > 0.3)
        hold(Key.A, way.x < -0.3)
        coroutine.yield()
    until (x - px) ^ 2 + (z - pz) ^ 2 < 1 or native.Clock.time > stop
    for key in pairs(held) do
        hold(key, false)
    end
end

local function play(button, valley, isShort)
    while native.DefaultLoaderGUI.GetIsInit() or not button() do
        coroutine.yield()
    end
    wait(1)
    print_info("The tour is at the login screen")
    press(button().transform)
    while not valley.widgets do
        coroutine.yield()
    end
    wait(2)
    print_info(("The tour has turned by %.0f degrees"):format(swipe()))
    local music = native.AudioManager.GetGroup("Music"):GetAuidoByName("BGM_Meadow.wav")
    print_info("The tour hears " .. (music and music.audioSource.playing and music.assetName or "nothing"))
    print_info("The tour is in the valley")
    if isShort then
        wait(0.5)
        return native.Application.Quit()
    end

    local world = require("game.world")
    native.TimerManager.AddCoroutine(native.util.routine(function()
        wait(1.2)
        print_info("The tour walks")
    end))
    local beast = world.nearest(100)
    while beast and beast.health > 0 do
        local x, _, z = beast.entity:GetPosition()
        walk(x - 1, z - 1)
        press(valley.widgets.strike.transform)
        wait(0.4)
        if beast.health < 100 and beast.health > 25 then
            print_info("The tour is in a fight")
        end
    end
    wait(1)
    print_info("The tour has won")
    press(valley.widgets.jump.transform)
    wait(0.45)
    print_info("The tour jumps")
    wait(1.5)

    local story = require("game.story")
    press(valley.widgets.talk.transform)
    wait(4)
    for i = 1, 3 do
        print_info("The tour hears line " .. i)
        press(story.widgets.skip.transform.parent:Find("Panel"))
        wait(3)
    end
    wait(3)
    print_info("The tour is back")

    press(valley.widgets.arena.transform)
    wait(3)
    print_info("The tour is in the arena")
    while not valley.view.activeSelf do
        coroutine.yield()
    end
    wait(1)

    local race = require("game.race")
    press(valley.widgets.race.transform)
    local start = native.Clock.time
    while valley.view.activeSelf or not race.widgets do
        coroutine.yield()
    end
    wait(1)
    for i = 1, 60 do
        local game = native.TinyGame.TinyGameManager.instance
        if not game or valley.view.activeSelf then
            break
        end
        local x = game:GetPlayerPos().x - 2000
        Input.PostKey(Key.Space, true)
        wait(0.1)
        Input.PostKey(Key.Space, false)
        wait(0.9)
        if i % 4 == 1 then
            print_info(("The tour races %d at %.1f"):format(i, x))
        end
    end
    wait(2)
    print_info("The tour has raced")
    walk(24, 2)
    press(valley.widgets.sky.transform)
    wait(4)
    print_info("The tour is in the rain")
    wait(0.5)
    press(valley.widgets.sky.transform)
    wait(8)
    print_info("The tour is in the snow")
    wait(0.5)
    native.Application.Quit()
end

--- `button` gives the login screen's button once it is there. A short tour ends in the valley.
function tour.start(button, valley, isShort)
    native.TimerManager.AddCoroutine(native.util.routine(function()
        play(button, valley, isShort)
    end))
end

return tour

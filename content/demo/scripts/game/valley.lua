-- The valley: the player walks it by stick or keys, and turns the camera with mouse or finger.
local Input, XScene = native.Input, native.XScene
local arena = require("game.arena")
local people = require("game.people")
local race = require("game.race")
local sound = require("game.sound")
local story = require("game.story")
local views = require("game.views")
local world = require("game.world")

local distance = 9 -- of the camera from the player, from 4 to 30

local valley = {} -- with `widgets` once it is open

local function makeCamera()
    local rig = native.MMOCamera.CreateCamera()
    rig.ZoomRangeMin, rig.ZoomRangeMax = 4, 30
    rig.ZoomRotateXMin, rig.ZoomRotateXMax = 5, 70
    rig:SetPivot(0, 1.5, 0, false, 0)
    rig:SetControllValuesImmediately(14, 310, distance)
    rig.transform.sceneObject:AddComponent("MultipleFingerScaleTouch").onPinch = function(amount)
        rig:SimpleControllZ(-amount * 2)
    end
    local weather = native.SceneObject("Weather") -- rain and snow fall around the camera
    weather.transform:SetParent(rig.transform:Find("Pivot/Camera"), false)
    weather:AddComponent("PrefabLoader")
    return rig
end

--- Follows the pointer while it is held down, but not on a button or the stick.
local function look(rig)
    local water = native.SceneObject.Find("Water").transform
    while true do
        if Input.GetMouseButton(0) and not native.EventSystem.current:IsPointerOver() then
            rig:SimpleControll(Input.GetAxis("Mouse X") * 2.5, -Input.GetAxis("Mouse Y") * 1.5, 0)
        end
        water.position = native.Vector3(0, 10.1 + math.sin(native.Clock.time) * 0.06, 0)
        coroutine.yield()
    end
end

--- Opens the scene, with what the game server has answered in a corner.
function valley.open(account, answer, done)
    XScene.onComplete = function()
        done()
        sound.music("BGM_Meadow.wav")
        local rig = makeCamera()
        native.TimerManager.AddCoroutine(native.util.routine(function() look(rig) end))
        function world.onPlayer(entity)
            rig.Target = entity.transform
        end
        world.enter(account, 24, 2)
        people.come()
        views.open("GUI_Valley_View.prefab", function(view, widgets)
            valley.view, valley.widgets = view, widgets
            widgets.answer.text = get_lan(11):format(answer)
            widgets.hint.text = get_lan(12)
            widgets.strike.onClick:AddListener(function()
                world.strike(function(being, damage)
                    print_info(("%s takes %d"):format(being.name, damage))
                end)
            end)
            widgets.jump.onClick:AddListener(world.jump)
            local weather = 0
            widgets.sky.onClick:AddListener(function()
                weather = (weather + 1) % 3 -- clear, rain, snow
                native.WeatherManager.Instance:SetWeather(weather)
                native.WeatherManager.Instance:ChangeCameraEffect()
            end)
            for _, name in ipairs({ "bag", "chat", "settings" }) do
                widgets[name].onClick:AddListener(require("game." .. name).open)
            end
            widgets.talk.onClick:AddListener(function()
                valley.leave(story.play)
            end)
            widgets.race.onClick:AddListener(function()
                valley.leave(race.start)
            end)
            widgets.arena.onClick:AddListener(function()
                valley.leave(function(back) arena.start(rig, back) end)
            end)
        end)
        print_info("The valley is open")
    end
    XScene.LoadScene("valley.scene", native.LoadSceneMode.Single)
end

--- Hides what lies on the screen while something else plays.
function valley.leave(play)
    local function show(isShown)
        valley.view:SetActive(isShown)
        world.showPlates(isShown)
    end
    show(false)
    play(function(result)
        show(true)
        print_info("Back in the valley" .. (result and " with " .. result .. " coins" or ""))
    end)
end

return valley

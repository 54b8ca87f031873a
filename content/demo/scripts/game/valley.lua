-- The first scene: a camera that the player turns around the lake with mouse or finger.
local Input, XScene = native.Input, native.XScene
local people = require("game.people")
local sound = require("game.sound")
local views = require("game.views")

local distance = 30 -- of the camera from the middle of the lake, from 12 to 45

local valley = {}
local isOpen = false

local function makeCamera()
    local rig = native.MMOCamera.CreateCamera()
    rig.Target = native.SceneObject.Find("XScene").transform
    rig.ZoomRangeMin, rig.ZoomRangeMax = 12, 45
    rig.ZoomRotateXMin, rig.ZoomRotateXMax = 5, 70
    rig:SetPivot(0, 12, 0, false, 0)
    rig:SetControllValuesImmediately(14, 25, distance)
    rig.transform.sceneObject:AddComponent("MultipleFingerScaleTouch").onPinch = function(amount)
        rig:SimpleControllZ(-amount * 2)
    end
    return rig
end

--- Follows the pointer while it is held down, and drifts on slowly when it is not.
local function look()
    local rig, water = makeCamera(), native.SceneObject.Find("Water").transform
    while true do
        if Input.GetMouseButton(0) then
            rig:SimpleControll(Input.GetAxis("Mouse X") * 2.5, -Input.GetAxis("Mouse Y") * 1.5, 0)
        else
            rig:SimpleControll(native.Clock.deltaTime * 1.5, 0, 0)
        end
        water.position = native.Vector3(0, 10.1 + math.sin(native.Clock.time) * 0.06, 0)
        coroutine.yield()
    end
end

--- Opens the scene, with what the game server has answered in a corner.
function valley.open(answer, done)
    XScene.onComplete = function()
        isOpen = true
        done()
        sound.music("BGM_Meadow.wav")
        native.TimerManager.AddCoroutine(native.util.routine(look))
        people.come()
        views.open("GUI_Valley_View.prefab", function(_, widgets)
            widgets.answer.text = get_lan(11):format(answer)
            widgets.hint.text = get_lan(7)
        end)
        print_info("The valley is open")
    end
    XScene.LoadScene("valley.scene", native.LoadSceneMode.Single)
end

function valley.isOpen()
    return isOpen
end

return valley
